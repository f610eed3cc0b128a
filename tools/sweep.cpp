// Digests of our own arithmetic over dense ranges of arguments, and of a picture of noise. The desktop and the page
// must print the same lines: tools/compare_builds.sh compares them.
#include <cmath>
#include <cstdio>
#include <vector>

#include "engine/core/det_math.h"
#include "engine/core/hash.h"
#include "engine/core/noise.h"

static Sha256 everything;

static void print(const char *name, const std::vector<double> &results) {
    const uint64_t hash = fast_hash_of(results);
    everything.add({reinterpret_cast<const char *>(&hash), sizeof hash});
    std::printf("%-12s %016llx\n", name, static_cast<unsigned long long>(hash));
}

template <class Function> static void sweep(const char *name, double from, double to, Function function) {
    const int count = 400000;
    std::vector<double> results;
    results.reserve(count);
    for (int i = 0; i < count; ++i) results.push_back(function(from + (to - from) * i / count));
    print(name, results);
}

static void noise_picture(const char *name, const NoiseField &field, const NoiseWarp &warp) {
    const int width = 384;
    std::vector<double> heights;
    heights.reserve(width * width);
    for (int row = 0; row < width; ++row) {
        for (int column = 0; column < width; ++column) {
            double x = column * 2.0 - 300.0, z = row * 2.0 - 300.0;
            warp.bend(x, z);
            heights.push_back(field.at(x, z));
        }
    }
    print(name, heights);
}

int main() {
    sweep("sine", -50.0, 50.0, DetMath::sine);
    sweep("sine, far", -3e12, 3e12, DetMath::sine);
    sweep("cosine", -50.0, 50.0, DetMath::cosine);
    sweep("cosine, far", -3e12, 3e12, DetMath::cosine);
    sweep("arctangent", -20.0, 20.0, DetMath::arctangent);
    sweep("arctan2", 0.0, 40.0, [](double t) { return DetMath::arctan2(std::fmod(t * 7.3, 5.0) - 2.5, t - 20.0); });
    sweep("heading", -50.0, 50.0, [](double a) {
        const Vec2 direction = DetMath::sin_cos(a);
        return DetMath::angle(DetMath::rotated(direction, a * 0.7));
    });
    sweep("exponential", -750.0, 715.0, DetMath::exponential);
    sweep("logarithm", 0.0, 1000.0, DetMath::logarithm);
    sweep("power", 0.001, 30.0, [](double x) { return DetMath::power(x, 10.0 - x); });
    noise_picture("hills", {.seed = 7, .frequency = 1.0 / 60.0}, {.amplitude = 0.0});
    noise_picture("crests", {.seed = 2026, .frequency = 0.02, .octaves = 5, .ridged = true}, {.seed = 3});

    const auto digest = everything.finish();
    std::printf("%s\n", hex(digest.data(), digest.size()).c_str());
}
