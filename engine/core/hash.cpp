/*
 * Turns bytes into a quick 64-bit fingerprint or into a SHA-256 digest. The fast functions differ
 * in how they present their input to hash_words: each hands it a way to fetch word i, and those
 * for floats and doubles replace NaNs on the way. Sha256 works as a stream: add cuts its input
 * into blocks of 64 bytes and keeps a remainder in open, take mixes one block into hash, and
 * finish sends the padding through add as well. sha256_hex runs that whole course for a single
 * text.
 */
#include "engine/core/hash.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr uint64_t LANE = 0x9E3779B97F4A7C15ull;
constexpr uint64_t END = 0xD6E8FEB86659FD93ull;

// The factor is odd, so the multiplication loses nothing: with the same lane, two different words
// give two different results. It carries changes only toward the high bits, and the rotation
// brings those down for the next word.
uint64_t stirred(uint64_t lane, uint64_t word) { return std::rotl((lane ^ word) * LANE, 29); }

// Four lanes side by side, so that the processor needn't wait for one multiplication before it begins the next.
// `word(i)` gives the i-th eight bytes.
template <class Word> uint64_t hash_words(size_t count, uint64_t size, Word &&word) {
    uint64_t a = 1, b = 2, c = 3, d = 4;
    size_t i = 0;
    for (; i + 4 <= count; i += 4) {
        a = stirred(a, word(i));
        b = stirred(b, word(i + 1));
        c = stirred(c, word(i + 2));
        d = stirred(d, word(i + 3));
    }
    // Up to three leftover words go into lane a. With a count of 7, words 0 to 3 fill the four
    // lanes, then 4, 5 and 6 follow one another into a.
    for (; i < count; ++i) a = stirred(a, word(i));
    // The size has to count because a short last word is filled up with zeros: 5 bytes, and the
    // same 5 with three zero bytes behind them, give the same word.
    uint64_t hash = size * END;
    for (const uint64_t lane : {a, b, c, d}) {
        // Multiplying between two lanes makes their order matter, which a plain xor of all four
        // would not.
        hash = (hash ^ lane ^ lane >> 32) * END;
        hash ^= hash >> 29;
    }
    return hash == 0 ? 1 : hash;  // 0 stands for "not reckoned yet"
}

uint64_t load(const uint8_t *from) {
    // Copied, since the bytes may start at an address that isn't aligned for a uint64_t.
    uint64_t word;
    std::memcpy(&word, from, 8);
    return word;
}

// Without its sign bit, a NaN is any pattern above that of infinity, so both infinities pass
// unchanged. So do 0.0 and -0.0, which stay different words although they compare equal.
uint64_t plain(uint64_t bits) { return (bits & ~(1ull << 63)) > 0x7FF0000000000000ull ? DOUBLE_NAN : bits; }
uint64_t plain_pair(uint64_t bits) {
    const auto one = [](uint32_t half) { return (half & 0x7FFFFFFFu) > 0x7F800000u ? FLOAT_NAN : half; };
    return uint64_t(one(uint32_t(bits >> 32))) << 32 | one(uint32_t(bits));
}

}  // namespace

uint64_t fast_hash(const void *bytes, size_t size) {
    const uint8_t *from = static_cast<const uint8_t *>(bytes);
    const size_t whole = size / 8;
    uint64_t rest = 0;
    // 13 bytes make one whole word and a second one from the last 5, so nothing is read past the
    // end.
    if (size % 8 != 0) std::memcpy(&rest, from + 8 * whole, size % 8);
    return hash_words(whole + (size % 8 != 0), size, [&](size_t i) { return i < whole ? load(from + 8 * i) : rest; });
}

uint64_t fast_hash_floats(const float *values, size_t count) {
    const uint8_t *from = reinterpret_cast<const uint8_t *>(values);
    const size_t whole = count / 2;
    uint64_t rest = 0;
    // An odd last float shares its word with four zero bytes, which plain_pair leaves as they are.
    if (count % 2 != 0) std::memcpy(&rest, from + 8 * whole, 4);
    return hash_words(whole + count % 2, 4 * count, [&](size_t i) { return plain_pair(i < whole ? load(from + 8 * i) : rest); });
}

uint64_t fast_hash_doubles(const double *values, size_t count) {
    const uint8_t *from = reinterpret_cast<const uint8_t *>(values);
    return hash_words(count, 8 * count, [&](size_t i) { return plain(load(from + 8 * i)); });
}

void Sha256::take(const uint8_t *block) {
    static constexpr uint32_t ROUND[64] = {
        0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
        0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
        0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
        0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
        0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
        0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
        0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
        0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2};
    uint32_t w[64];
    for (int i = 0; i < 16; ++i)
        w[i] = uint32_t(block[4 * i]) << 24 | uint32_t(block[4 * i + 1]) << 16 | uint32_t(block[4 * i + 2]) << 8 |
               block[4 * i + 3];
    for (int i = 16; i < 64; ++i) {
        const uint32_t near = std::rotr(w[i - 15], 7) ^ std::rotr(w[i - 15], 18) ^ w[i - 15] >> 3;
        const uint32_t far = std::rotr(w[i - 2], 17) ^ std::rotr(w[i - 2], 19) ^ w[i - 2] >> 10;
        w[i] = w[i - 16] + near + w[i - 7] + far;
    }
    // These are copies: hash must keep its old values through the rounds, because the outcome is
    // added to them at the end.
    auto [a, b, c, d, e, f, g, h] = hash;
    for (int i = 0; i < 64; ++i) {
        const uint32_t turned_e = std::rotr(e, 6) ^ std::rotr(e, 11) ^ std::rotr(e, 25);
        const uint32_t turned_a = std::rotr(a, 2) ^ std::rotr(a, 13) ^ std::rotr(a, 22);
        const uint32_t first = h + turned_e + ((e & f) ^ (~e & g)) + ROUND[i] + w[i];
        const uint32_t second = turned_a + ((a & b) ^ (a & c) ^ (b & c));
        // The order matters: each variable is handed on before it is overwritten, and d goes into
        // e before it takes the value of c.
        h = g, g = f, f = e, e = d + first, d = c, c = b, b = a, a = first + second;
    }
    const uint32_t added[8] = {a, b, c, d, e, f, g, h};
    for (size_t i = 0; i < 8; ++i) hash[i] += added[i];
}

// The number of bytes waiting in open is total % 64, so total and open must change together. After
// 100 bytes, 36 wait; 40 more fill the block with 28 and leave 12.
void Sha256::add(std::string_view bytes) {
    if (bytes.empty()) return;
    const uint8_t *from = reinterpret_cast<const uint8_t *>(bytes.data());
    size_t left = bytes.size();
    const size_t waiting = size_t(total % 64);
    total += left;
    if (waiting != 0) {
        const size_t taken = std::min(left, 64 - waiting);
        std::memcpy(open.data() + waiting, from, taken);
        from += taken, left -= taken;
        if (waiting + taken < 64) return;
        take(open.data());
    }
    for (; left >= 64; from += 64, left -= 64) take(from);
    if (left > 0) std::memcpy(open.data(), from, left);
}

std::array<uint8_t, 32> Sha256::finish() {
    // Taken before the padding goes through add, which raises total.
    const uint64_t bits = total * 8;
    // One byte 0x80, zeros up to 56 in the block, then the length in eight bytes, highest first. A
    // message of 3 bytes gets 61 more and fills one block; one of 60 gets 68 and needs two.
    // Nothing is reset afterwards, so a new message needs a new Sha256.
    std::string end(1, '\x80');
    while ((total + end.size()) % 64 != 56) end += '\0';
    for (int shift = 56; shift >= 0; shift -= 8) end += char(bits >> shift);
    add(end);
    std::array<uint8_t, 32> result;
    for (size_t i = 0; i < 32; ++i) result[i] = uint8_t(hash[i / 4] >> (24 - 8 * (i % 4)));
    return result;
}

std::string hex(const uint8_t *bytes, size_t size) {
    static constexpr char DIGITS[] = "0123456789abcdef";
    std::string result;
    for (size_t i = 0; i < size; ++i) result += {DIGITS[bytes[i] >> 4], DIGITS[bytes[i] & 15]};
    return result;
}

std::string sha256_hex(std::string_view bytes) {
    Sha256 sha;
    sha.add(bytes);
    const std::array<uint8_t, 32> result = sha.finish();
    return hex(result.data(), result.size());
}
