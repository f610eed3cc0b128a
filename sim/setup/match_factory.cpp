#include "sim/setup/match_factory.h"

#include "mapgen/generator.h"
#include "mapgen/map_pack.h"
#include "sim/setup/seat_setup.h"
#include "sim/setup/wildlife.h"

WorldSettings world_settings(const MatchSettings &s, const std::shared_ptr<const Content> &content) {
    WorldSettings result;
    result.players = SeatSetup::build_players(s);
    result.seed = s.seed;
    result.start_age = s.start_age;
    result.end_age = s.end_age;
    result.population_cap = s.population_cap;
    result.resource_level = s.resource_level;
    result.reveal = s.reveal;
    result.victory = s.victory;
    result.content = content;
    if (s.wildlife) Wildlife::join(result);
    return result;
}

std::optional<MapData> generate_map(const MatchSettings &s) {
    MapSettings asked;
    asked.seed = s.seed;
    asked.map = s.map;
    asked.size = s.size;
    asked.sides = s.sides;
    asked.map_version = s.map_version;
    asked.team_sizes = SeatSetup::island_teams(s);
    return Generator::generate(asked);
}

std::optional<MapData> make_map(const MatchSettings &s) {
    std::optional<MapData> map = s.map_data.empty() ? generate_map(s) : unpack_map(s.map_data, s.map_data_size, s.size, s.sides);
    if (!map) return std::nullopt;
    map->landscape = s.landscape;
    SeatSetup::seat_starts(*map, SeatSetup::build_players(s), s.team_places, s.seed);
    return map;
}

NewMatch create_match(const MatchSettings &s, const std::shared_ptr<const Content> &content) {
    NewMatch made;
    made.reason = s.validate(content->ages().count()).reason;
    if (!made.ok()) return made;
    std::optional<MapData> map = make_map(s);
    if (!map) {
        made.reason = "map_unavailable";
        return made;
    }
    made.map = std::move(*map);
    made.world = std::make_unique<World>(World::create(made.map, world_settings(s, content)));
    return made;
}
