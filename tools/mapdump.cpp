// Shows the map that the game would make from these settings:
//
//     mapdump --map=plains --size=384 --sides=4 --seed=2026      all fields as JSON, with the checks of every attempt
//     mapdump ... --teams=0,0,1,1 --png=map.png                  also drawn from above
//     mapdump ... --brief                                        without the long columns
//     mapdump --sweep=20 --map=plains                            20 seeds on every size for every number of sides:
//                                                                how many maps pass their checks, and what fails
//     mapdump --map_version=1 ...                                the game's first maps
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include "engine/core/check.h"
#include "engine/core/json.h"
#include "engine/core/ordered_map.h"
#include "mapgen/generator.h"
#include "mapgen/v1_maps.h"

namespace {

struct Options {
    MapSettings settings;
    std::string png;
    int sweep = 0;
    bool brief = false, digests = false, one_map = false, one_size = false, one_sides = false;
};

std::vector<int32_t> numbers(const char *text) {
    std::vector<int32_t> found;
    for (char *end = nullptr; *text; text = *end ? end + 1 : end) {
        found.push_back(int32_t(std::strtol(text, &end, 10)));
        if (end == text) stop(std::string("No number: ") + text);
    }
    return found;
}

Options read_options(int count, char **words) {
    Options options;
    MapSettings &s = options.settings;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const size_t equals = std::min(word.find('='), word.size());
        const std::string name = word.substr(0, equals);
        const char *value = words[i] + std::min(equals + 1, word.size());
        if (name == "--map") s.map = value, options.one_map = true;
        else if (name == "--size") s.size = std::atoi(value), options.one_size = true;
        else if (name == "--sides") s.sides = std::atoi(value), options.one_sides = true;
        else if (name == "--seed") s.seed = std::atoll(value);
        else if (name == "--map_version") s.map_version = std::atoi(value);
        else if (name == "--teams") s.team_sizes = Generator::team_sizes(numbers(value));
        else if (name == "--landscape") s.landscape = value;
        else if (name == "--png") options.png = value;
        else if (name == "--brief") options.brief = true;
        else if (name == "--digests") options.digests = true;
        else if (name == "--sweep") options.sweep = std::max(1, std::atoi(value));
        else stop("Unknown option: " + word);
    }
    return options;
}

// Of the processor's time: what else runs on the machine doesn't count.
double seconds_now() { return double(std::clock()) / CLOCKS_PER_SEC; }

// Every field of the map under its name.
Value fields_of(const MapData &map, bool brief) {
    Value::Dict fields;
    MapData::members(map, [&](const char *name, const auto &member) {
        using T = std::remove_cvref_t<decltype(member)>;
        if constexpr (std::is_same_v<T, int32_t>) fields[name] = int64_t(member);
        else if constexpr (requires { member.size(); typename T::allocator_type; } && !std::is_same_v<T, std::string>) {
            if (!brief || member.size() < 100) fields[name] = member;
            else fields[name] = std::to_string(member.size()) + " values";
        } else fields[name] = member;
    });
    return fields;
}

struct Colour {
    int r, g, b;
};

void draw(const MapData &map, const std::string &path) {
    constexpr Colour TERRAIN[] = {{112, 142, 70}, {146, 134, 88}, {214, 196, 142}, {44, 82, 42},
                                  {104, 164, 178}, {40, 92, 138}, {122, 116, 110}};
    constexpr Colour SITES[] = {{206, 40, 70}, {110, 60, 20}, {240, 250, 255}, {200, 200, 200}, {255, 210, 30}, {60, 40, 110}};
    constexpr Colour SIDES[] = {{40, 90, 240}, {230, 40, 30}, {240, 220, 40}, {40, 180, 60},
                                {160, 50, 200}, {250, 140, 20}, {40, 210, 220}, {250, 120, 190}};
    const int scale = map.width > 256 ? 3 : 4, side = map.width * scale;
    std::vector<uint8_t> pixels(size_t(side) * side * 3);
    const auto put = [&](int x, int y, Colour c) {
        if (x < 0 || y < 0 || x >= side || y >= side) return;
        uint8_t *at = &pixels[(size_t(y) * side + x) * 3];
        at[0] = uint8_t(std::clamp(c.r, 0, 255)), at[1] = uint8_t(std::clamp(c.g, 0, 255)), at[2] = uint8_t(std::clamp(c.b, 0, 255));
    };
    const auto disc = [&](Vec2 p, double metres, Colour c) {
        const double x = p.x / 2.0 * scale, y = p.z / 2.0 * scale, r = metres / 2.0 * scale;
        for (int py = int(y - r); py <= int(y + r); ++py)
            for (int px = int(x - r); px <= int(x + r); ++px)
                if (std::hypot(px + 0.5 - x, py + 0.5 - y) <= r) put(px, py, c);
    };
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const int32_t x = c % map.width, z = c / map.width;
        const int32_t west = x > 0 ? c - 1 : c, north = z > 0 ? c - map.width : c;
        const bool wet = map.terrain[c] == MapData::SHALLOW || map.terrain[c] == MapData::DEEP;
        // Light from the north-west; high land is paler.
        const double light = wet ? 0.0 : 90.0 * (2.0 * map.height[c] - map.height[west] - map.height[north]) + 5.0 * (map.height[c] - 11.0);
        const int shade = int(std::clamp(light, -50.0, 60.0)) + (map.terrain[c] == MapData::FOREST ? (x * 7 + z * 13) % 5 * 4 : 0);
        const Colour ground = TERRAIN[map.terrain[c]];
        for (int py = 0; py < scale; ++py)
            for (int px = 0; px < scale; ++px)
                put(x * scale + px, z * scale + py, {ground.r + shade, ground.g + shade, ground.b + shade});
    }
    for (const Vec2 p : map.crossings) disc(p, 2.0, {255, 255, 255});
    for (size_t s = 0; s < map.starts.size(); ++s) {
        disc(map.starts[s], 7.0, {255, 255, 255});
        disc(map.starts[s], 5.5, SIDES[s % 8]);
    }
    for (size_t i = 0; i < map.resource_position.size(); ++i) {
        disc(map.resource_position[i], 3.0, {20, 20, 20});
        disc(map.resource_position[i], 2.2, SITES[map.resource_kind[i]]);
    }
    if (!stbi_write_png(path.c_str(), side, side, 3, pixels.data(), side * 3)) stop("Can't write " + path);
}

int show(const Options &options) {
    Value::List attempts;
    double since = seconds_now();
    const std::optional<MapData> map =
        Generator::generate(options.settings, [&](const MapData &tried, const MapCheck &found) {
            const double now = seconds_now();
            attempts.push_back(Value::Dict{{"attempt_seed", tried.attempt_seed},
                                           {"seconds", std::round((now - since) * 1e4) / 1e4},
                                           {"problems", Value::List(found.failures.begin(), found.failures.end())},
                                           {"counts", found.report}});
            since = now;
        });
    if (!map) stop("No map: these settings don't go together");
    Value fields = fields_of(*map, options.brief);
    Value::Dict &dict = *fields.as<Value::Dict>();
    dict["digest"] = map->state_hash();
    dict["attempts"] = std::move(attempts);
    std::puts(write_json(fields, 2).c_str());
    if (!options.png.empty()) draw(*map, options.png);
    return map->validated ? 0 : 2;
}

std::vector<const char *> kinds_of(const MapSettings &settings) {
    if (settings.map_version < V2Maps::VERSION) return {std::begin(V1Maps::TYPES), std::end(V1Maps::TYPES)};
    std::vector<const char *> kinds;
    for (const V2Maps::Recipe &recipe : V2Maps::RECIPES) kinds.push_back(recipe.type);
    return kinds;
}

int sweep(const Options &options) {
    int short_of = 0;
    const bool first_maps = options.settings.map_version < V2Maps::VERSION;
    for (const char *kind : kinds_of(options.settings)) {
        if (options.one_map && options.settings.map != kind) continue;
        for (const int32_t size : V2Maps::SIZES) {
            if (options.one_size && options.settings.size != size) continue;
            for (int32_t sides = 2; sides <= 8; ++sides) {
                if (!(first_maps ? V1Maps::supports(size, sides) : V2Maps::supports(size, sides))) continue;
                if (options.one_sides && options.settings.sides != sides) continue;
                int good = 0, attempts = 0;
                std::map<std::string, int> texts;
                const double since = seconds_now();
                for (int k = 0; k < options.sweep; ++k) {
                    MapSettings settings = options.settings;
                    settings.map = kind, settings.size = size, settings.sides = sides;
                    settings.seed += 7919 * k;
                    const auto map = Generator::generate(settings, [&](const MapData &, const MapCheck &found) {
                        ++attempts;
                        for (const std::string &problem : found.failures) ++texts[problem];
                    });
                    good += map->validated;
                }
                const bool enough = good * 10 >= options.sweep * 9;
                short_of += !enough;
                std::printf("%s %s %d m, %d sides: %d of %d maps pass, %d attempts of %.3f s\n", enough ? "ok  " : "FEW ",
                            kind, size, sides, good, options.sweep, attempts, (seconds_now() - since) / attempts);
                for (const auto &[text, count] : texts) std::printf("       %4d x %s\n", count, text.c_str());
                std::fflush(stdout);
            }
        }
    }
    return short_of ? 2 : 0;
}

int digests(MapSettings settings) {
    for (const char *kind : kinds_of(settings)) {
        settings.map = kind;
        settings.size = 256, settings.sides = 2;
        const std::string small = Generator::generate(settings)->state_hash();
        settings.size = 512, settings.sides = settings.map_version < V2Maps::VERSION ? 4 : 5;
        std::printf("%-14s %s %s\n", kind, small.c_str(), Generator::generate(settings)->state_hash().c_str());
    }
    return 0;
}

}  // namespace

int main(int count, char **words) {
    const Options options = read_options(count, words);
    if (options.digests) return digests(options.settings);
    return options.sweep ? sweep(options) : show(options);
}
