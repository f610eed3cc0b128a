// Two pictures, from the usual 76 m and from 40 m, of a town with its army in front of it: a match in the age that is asked
// for, which a rival has played for some minutes. Soldiers of the age whom he didn't train join the ranks.
//   SDL_VIDEODRIVER=offscreen town_and_army a --start_age=3       writes a-76.png and a-40.png
//                     --minutes=12 of play; --each=4 soldiers of a kind at least; any parameter of the game, such as --colour=4
//                     --keep=FILE saves the match, to be played on: by_hand --scene=match --load_from=FILE
#include <algorithm>
#include <cstdio>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "player/launch.h"

static constexpr int32_t SIDE = 0;

static void let_play(Stage &stage, Match &match, int64_t steps) {
    stage.draws = false;
    for (const int64_t until = match.current->step + steps; match.current->step < until;) {
        match.turbo = std::min<int64_t>(100, until - match.current->step);
        stage.run_frame(1.0 / 60);
        if (const auto &state = match.world->match_state; state.winner >= 0 || state.out[SIDE])
            stop("The match was over after " + std::to_string(match.current->step / 600) + " minutes");
    }
    match.turbo = 0;
    stage.draws = true;
}

static std::vector<Vec2> buildings_near(const World &world, Vec2 home) {
    std::vector<Vec2> found;
    for (int32_t i = 0; i < world.building_state.count(); ++i) {
        const size_t b = size_t(i);
        const Vec2 at = world.building_state.position[b];
        if (world.building_state.alive[b] && world.building_state.owner[b] == SIDE && (at - home).length() < 30) found.push_back(at);
    }
    return found;
}

// South of the town's middle, where the camera sees both: the nearest place with room for an army.
static Vec2 room_before(const World &world, const std::vector<Vec2> &houses, Vec2 middle) {
    Vec2 best;
    float nearest = 1e9f;
    for (float x = middle.x - 24; x <= middle.x + 24; x += 2)
        for (float z = middle.z; z < middle.z + 70; z += 2) {
            const float away = std::abs(x - middle.x) + 1.5f * std::abs(z - middle.z);
            bool free = away < nearest;
            for (float dx = -13; free && dx <= 13; dx += 2)
                for (float dz = -6; free && dz <= 8; dz += 2) free = world.passable(Vec2{x + dx, z + dz}, SIDE);
            for (const Vec2 &house : houses) free = free && (house - Vec2{x, z}).length() > 13;
            if (free) best = {x, z}, nearest = away;
        }
    if (nearest == 1e9f) stop("No room before the town: try another --seed");
    return best;
}

// Everybody who fights on land, and so many of each kind that the age brings.
static Value::List army_of(World &world, Vec2 place, int each) {
    const Content::Table &kinds = world.content().units();
    const std::string &age = world.content().table("ages").ids[size_t(world.match_state.age[SIDE])];
    const auto fights = [&](int32_t kind) {
        const std::string &role = kinds.text(kind, "role"), &from = kinds.text(kind, "building");
        return role != "citizen" && role != "trader" && from != "dock" && from != "naval_yard" && from != "airfield";
    };
    std::vector<int> has(size_t(kinds.count()));
    Value::List army;
    const auto join = [&](int32_t slot) {
        ++has[size_t(world.type[size_t(slot)])];
        army.push_back(Value::Dict{{"slot", slot}, {"generation", world.generation[size_t(slot)]}});
    };
    for (int32_t slot = 0; slot < world.slot_count(); ++slot)
        if (world.alive[size_t(slot)] && world.owner[size_t(slot)] == SIDE && fights(world.type[size_t(slot)])) join(slot);
    for (int32_t kind = 0; kind < kinds.count(); ++kind)
        while (kinds.text(kind, "age") == age && fights(kind) && has[size_t(kind)] < each) {
            const Vec2 at{place.x + float(has[size_t(kind)]) * 3 - 6, place.z - 5 + float(kind % 8) * 1.5f};
            const int32_t slot = world.spawn(SIDE, kinds.ids[size_t(kind)], at);
            if (slot < 0) break;  // the side is full
            join(slot);
        }
    return army;
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    const Value::Dict given = Launch::requested_parameters();
    const auto number = [&](const char *name, int fallback) { return Launch::number(given, name, fallback); };
    const std::string age = std::to_string(number("start_age", 3));
    Value::Dict parameters{{"sides", "2"}, {"size", "256"}, {"map", "plains"}, {"seed", "7"}, {"start_age", age}, {"end_age", age},
                           {"resource_level", "high"}, {"rival", "none"}, {"wildlife", "off"}, {"reveal", "visible"}, {"hud", "0"}};
    for (const Value::Entry &entry : given) parameters[entry.key] = entry.value;

    Window window({"Velkorin", number("width", 1920), number("height", 1080), false});
    Stage stage(window);
    auto made = std::make_unique<Match>();
    made->parameters = parameters;
    Match &match = stage.root().add(std::move(made));
    stage.run_frame(1.0 / 60);
    if (!match.world) stop("No match");
    RivalSeat seat;
    seat.player = SIDE;
    seat.level = "standard";
    seat.map = match.settings.map;
    match.rivals.join(SIDE, make_rival(seat, match.content));
    let_play(stage, match, number("minutes", 12) * 600);
    match.rivals.seats.clear();  // who would send the army away again
    match.end_running_step();

    const std::vector<Vec2> houses = buildings_near(*match.world, match.map.starts[SIDE]);
    if (houses.empty()) stop("The town has fallen");
    Vec2 middle;
    for (const Vec2 &house : houses) middle = middle + house / float(houses.size());
    const Vec2 place = room_before(*match.world, houses, middle);
    const Value::List army = army_of(*match.world, place, number("each", 4));
    match.world->order(SIDE, Command::parse(Value::Dict{{"type", "move"}, {"units", army}, {"position", place}}));
    std::printf("%d buildings, %d soldiers\n", int(houses.size()), int(army.size()));
    let_play(stage, match, 400);
    if (given.contains("keep")) match.save_game(given.find("keep")->text(), false);

    for (const int metres : {76, 40}) {
        match.camera->focus_position(match.camera_world_point(place + (middle - place) * (metres > 50 ? 0.3f : 0.15f)));
        match.camera->set_zoom(metres);
        match.camera->distance = match.camera->wanted_distance;
        match.camera->update_pose();
        stage.run_frame(1.0 / 60);
        const std::string path = arguments[1] + ("-" + std::to_string(metres) + ".png");
        if (!write_file(path, stage.picture().png())) stop("Can't write " + path);
    }
}
