/*
 * Gives each owner its own sequence of numbers from one map seed. The constructor folds the seed
 * into a valid state, shifts it by the owner and throws the first draws away; attempt_seed derives
 * other seeds for repeated tries.
 */
#include "mapgen/random_stream.h"

#include "engine/core/numbers.h"

// States run from 1 to this number. Zero is kept out because next() multiplies, and would return
// zero for good.
static constexpr int64_t RANGE = 2147483646;

static int64_t first_state(RandomStream::Owner owner, int64_t seed) {
    const int64_t folded = positive_modulo(seed, RANGE);
    switch (owner) {
        case RandomStream::GENERATOR:
        case RandomStream::V2_MAPS: return folded + 1;
        case RandomStream::CONTINENTAL: return (folded + 2654435761) % RANGE + 1;
        case RandomStream::HIGHLANDS: return (folded + 1013904223) % RANGE + 1;
        case RandomStream::FORESTS: return (folded + 2654435731) % RANGE + 1;  // 731 at the end: no slip for the 761 above
        case RandomStream::RESOURCES: return (folded + 442177261) % RANGE + 1;
        case RandomStream::ISLANDS: break;
    }
    // Unsigned arithmetic wraps, which this mixing relies on; signed overflow would be undefined.
    uint32_t x = uint32_t(uint64_t(seed) * 31 + 7919);
    x = (x ^ x >> 16) * 2146121005u;
    x = (x ^ x >> 15) * 2221713035u;
    x ^= x >> 16;
    return int64_t(x) % RANGE + 1;
}

RandomStream::RandomStream(Owner owner, int64_t seed) : state(first_state(owner, seed)) {
    // The first values of neighbouring seeds lie close together.
    const int discarded = owner == GENERATOR || owner == V2_MAPS || owner == ISLANDS ? 8 : 4;
    for (int i = 0; i < discarded; ++i) next();
}

int64_t attempt_seed(int64_t seed, int32_t attempt) {
    // The first try keeps the seed exactly as given, even a negative one. Later tries are folded
    // into 1 ... RANGE.
    if (attempt <= 0) return seed;
    int64_t mixed = positive_modulo(seed, RANGE);
    mixed = (mixed + attempt * int64_t(2654435761)) % RANGE;
    mixed = (mixed * 1664525 + 1013904223) % RANGE;
    return mixed + 1;
}
