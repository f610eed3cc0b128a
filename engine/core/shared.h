#pragma once
#include <algorithm>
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

template <class T> std::vector<T> joined(const std::vector<Shared<T>> &blocks) {
    std::vector<T> values;
    for (const Shared<T> &block : blocks) values.insert(values.end(), block.begin(), block.end());
    return values;
}
template <class T> uint64_t fast_hash_of(const std::vector<Shared<T>> &blocks) { return fast_hash_of(joined(blocks)); }

// A large column of which a few places change in every step, as the wood of a whole map: an edit copies the block around
// its place, not all of it. Readers pass over the blocks that are still the same.
//
//     wood.set(cell, 80.0f);
template <class T> class SharedBlocks {
public:
    using value_type = T;
    static constexpr size_t BLOCK = 1024;

    SharedBlocks() = default;
    SharedBlocks(const std::vector<T> &values) : count(values.size()) {
        std::vector<Shared<T>> made;
        for (size_t at = 0; at < count; at += BLOCK)
            made.push_back(std::vector<T>(values.begin() + ptrdiff_t(at), values.begin() + ptrdiff_t(std::min(at + BLOCK, count))));
        blocks = std::move(made);
    }

    size_t size() const { return count; }
    const T &operator[](size_t i) const { return blocks[i / BLOCK][i % BLOCK]; }
    void set(size_t i, T value) { blocks.edit()[i / BLOCK].edit()[i % BLOCK] = value; }
    std::vector<T> values() const { return joined(blocks.values()); }

    // Calls `visit(from, to)` for each block of places in which something may have changed since `before`.
    template <class Visit> void each_change(const SharedBlocks &before, Visit &&visit) const {
        for (size_t b = 0; b < blocks.size(); ++b)
            if (before.count != count || !blocks[b].same_as(before.blocks[b])) visit(b * BLOCK, std::min((b + 1) * BLOCK, count));
    }

    uint64_t hash() const { return blocks.hash(); }  // as that of a column in one piece
    bool same_as(const SharedBlocks &other) const { return blocks.same_as(other.blocks); }
    const void *identity() const { return blocks.identity(); }

private:
    Shared<Shared<T>> blocks;
    size_t count = 0;
};
