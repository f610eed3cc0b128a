#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/vec2.h"

// A NaN has many bit patterns, and which one comes out of a division differs between machines. Written and hashed it
// is always this one.
inline constexpr uint32_t FLOAT_NAN = 0x7FC00000u;
inline constexpr uint64_t DOUBLE_NAN = 0x7FF8000000000000ull;

// A fast hash of our own for large columns: some 10 GB a second. Equal on every machine.
uint64_t fast_hash(const void *bytes, size_t size);
uint64_t fast_hash_floats(const float *values, size_t count);    // with every NaN alike
uint64_t fast_hash_doubles(const double *values, size_t count);

template <class T> uint64_t fast_hash_of(const std::vector<T> &values) {
    static_assert(std::is_arithmetic_v<T> || std::is_same_v<T, Vec2>);
    if constexpr (std::is_same_v<T, float>) return fast_hash_floats(values.data(), values.size());
    else if constexpr (std::is_same_v<T, double>) return fast_hash_doubles(values.data(), values.size());
    else if constexpr (std::is_same_v<T, Vec2>)
        return fast_hash_floats(reinterpret_cast<const float *>(values.data()), 2 * values.size());
    else return fast_hash(values.data(), values.size() * sizeof(T));
}

// SHA-256 in portions. About 270 MB a second.
class Sha256 {
public:
    void add(std::string_view bytes);
    std::array<uint8_t, 32> finish();

private:
    void take(const uint8_t *block);
    std::array<uint32_t, 8> hash = {0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                    0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
    std::array<uint8_t, 64> open{};
    uint64_t total = 0;
};

std::string hex(const uint8_t *bytes, size_t size);
std::string sha256_hex(std::string_view bytes);
