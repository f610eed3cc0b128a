#pragma once
#include <cstdint>

// The dice of map making: a small generator whose values are the same everywhere. Each part of the generator owns a
// stream of its own, and the order in which it draws is part of the map. So every draw is a statement of its own:
// C++ doesn't say which argument of a call is evaluated first.
class RandomStream {
public:
    // Whose dice: parts that share a seed must not roll alike.
    enum Owner { GENERATOR, V2_MAPS, CONTINENTAL, HIGHLANDS, FORESTS, RESOURCES, ISLANDS };

    RandomStream(Owner owner, int64_t seed);

    // Within 1 ... 2147483646.
    int64_t next() { return state = state * 48271 % 2147483647; }
    int64_t choice(int64_t count) { return next() % count; }
    double between(double low, double high) { return low + (high - low) * (double(next()) / 2147483647.0); }

private:
    int64_t state;
};

// The seed of a further try at a map whose first one failed its checks.
int64_t attempt_seed(int64_t seed, int32_t attempt);
