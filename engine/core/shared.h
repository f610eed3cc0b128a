#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/core/hash.h"

// A large column that a snapshot, a save and the world may hold together. Reading is free; `edit()` makes the buffer
// ours alone (copying it when somebody else holds it), so it is called once a phase and never once a cell:
//
//     std::vector<uint8_t> &cells = blocked.edit();
//     for (const int32_t cell : footprint) cells[cell] = 1;
template <class T> class Shared {
public:
    using value_type = T;

    Shared() = default;
    Shared(std::vector<T> values) : buffer(std::make_shared<Buffer>(std::move(values))) {}

    size_t size() const { return buffer ? buffer->values.size() : 0; }
    bool empty() const { return size() == 0; }
    const T &operator[](size_t i) const { return buffer->values[i]; }
    const T *data() const { return buffer ? buffer->values.data() : nullptr; }
    const T *begin() const { return data(); }
    const T *end() const { return data() + size(); }
    const std::vector<T> &values() const {
        static const std::vector<T> NONE;
        return buffer ? buffer->values : NONE;
    }

    std::vector<T> &edit() {
        if (!buffer) buffer = std::make_shared<Buffer>();
        else if (buffer.use_count() > 1) buffer = std::make_shared<Buffer>(buffer->values);
        else std::atomic_thread_fence(std::memory_order_acquire);  // a save in the background has read its last of it
        buffer->hash = 0;
        return buffer->values;
    }

    // Remembered until the next edit.
    uint64_t hash() const {
        if (!buffer) return fast_hash_of(std::vector<T>());
        if (buffer->hash == 0) buffer->hash = fast_hash_of(buffer->values);
        return buffer->hash;
    }
    // The same buffer, not merely the same values: "is this new?" for readers of snapshots.
    bool same_as(const Shared &other) const { return buffer == other.buffer; }
    const void *identity() const { return buffer.get(); }

private:
    struct Buffer {
        Buffer() = default;
        explicit Buffer(std::vector<T> values) : values(std::move(values)) {}
        std::vector<T> values;
        uint64_t hash = 0;
    };
    std::shared_ptr<Buffer> buffer;
};
