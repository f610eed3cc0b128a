// Pictures of buildings, to judge them and to see that nothing is missing.
//   SDL_VIDEODRIVER=offscreen build/release/tools/buildings_board ages board.png          every kind in every age
//   ... walls, life, fields, sites, town, land                                            other boards
//   ... ages board.png 60 100 80 40                                                 from 60 m, at (100, 80), after 40 steps
//   ... life board.png 60 100 80 40 8 0.5                                            8 pictures, half a step apart: board.png1.png...
#include <cstdio>
#include <cstdlib>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/ui/stage.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/scenario.h"
#include "view/buildings/building_table.h"
#include "view/height_field.h"
#include "view/match_view.h"
#include "view/rts_camera.h"

static int32_t build(World &w, std::string_view id, int32_t x, int32_t z, int look, int32_t owner = 0) {
    const int32_t slot = w.add_content_building(owner, id, z * w.width + x);
    const Value &cells = w.content().buildings().row(w.building_state.type[size_t(slot)])["cells"];
    w.building_state.position[size_t(slot)] += Vec2{float(cells.at(0).number(1) - 1), float(cells.at(1).number(1) - 1)};
    w.building_state.look[size_t(slot)] = look;
    return slot;
}

// Every kind in a column, every age in a row.
static void ages(World &w) {
    int32_t x = 6;
    for (const BuildingTable::Row &row : BuildingTable::rows()) {
        if (row.id == "wheat_plot" || row.id == "wall") continue;
        for (int look = 0; look < BuildingTable::LOOKS; ++look)
            if (row.id == "farm_plot" || !BuildingTable::binding(row.id, look).path.empty()) build(w, row.id, x, 8 + look * 8, look, look % 2);
        x += int32_t(row.width / 2) + 2;
    }
}

// A corner, a crossing, a free end and a gate, in every age that has walls.
static void walls(World &w) {
    for (int look = 2; look < BuildingTable::LOOKS; ++look) {
        const int32_t x = 10 + (look - 2) % 4 * 18, z = 12 + (look - 2) / 4 * 14;
        for (int32_t i = 0; i < 13; ++i)
            if (i < 3 || i > 5) build(w, "wall", x + i, z, look);
        build(w, "gate", x + 3, z, look);
        for (int32_t i = -4; i < 7; ++i)
            if (i != 0) build(w, "wall", x + 9, z + i, look);
        for (int32_t i = 1; i < 7; ++i) build(w, "wall", x, z + i, look);
    }
}

// One barracks from its foundation to its ruin, in two ages.
static void life(World &w) {
    for (const int look : {1, 4, 7})
        for (int32_t i = 0; i < 7; ++i) {
            const int32_t slot = build(w, "barracks", 8 + i * 7, 10 + look / 3 * 8, look);
            const size_t s = size_t(slot);
            constexpr float PROGRESS[] = {0.02f, 0.3f, 0.6f, 0.9f, 1, 1, 1}, HEALTH[] = {1, 1, 1, 1, 1, 0.5f, 0.2f};
            w.building_state.progress[s] = PROGRESS[i];
            w.building_state.health[s] = w.building_state.max_health[s] * HEALTH[i];
        }
}

static void fields(World &w) {
    build(w, "granary", 20, 20, 3);
    for (int32_t i = 0; i < 8; ++i) {
        const size_t s = size_t(build(w, "farm_plot", 12 + i % 4 * 4, i < 4 ? 16 : 24, 3));
        w.building_state.progress[s] = i < 4 ? float(i) * 0.3f : 1.0f;
        w.building_state.health[s] *= i < 4 ? 1.0f : 1.0f - 0.25f * float(i - 4);
    }
}

// A town of twenty that comes into a new age at step 10.
static void town(World &w) {
    constexpr const char *KINDS[] = {"town_centre", "house", "barracks", "house", "market", "archery_range", "house", "stable", "tower", "granary"};
    for (int32_t i = 0; i < 20; ++i) build(w, KINDS[i % 10], 8 + i % 5 * 7, 8 + i / 5 * 7, 3);
}

// A town on real ground, with its docks, a little of everything.
static void land(World &w) {
    for (float &stock : w.match_state.resources) stock = 1e6f;
    std::fill(w.match_state.age.begin(), w.match_state.age.end(), 7);
    const int32_t home = w.generated_map->cell_at(w.generated_map->starts[0]);
    // The docks where there is room for them, told for whoever wants to look there.
    for (int32_t cell = 0, docks = 0; cell < w.width * w.width && docks < 12; ++cell) {
        const int32_t slot = w.structures.placement.place(w, 0, docks % 3 ? "dock" : "naval_yard", cell);
        if (slot < 0) continue;
        ++docks;
        w.building_state.progress[size_t(slot)] = 1;
        w.building_state.look[size_t(slot)] = 7;
        w.building_state.health[size_t(slot)] = w.building_state.max_health[size_t(slot)];
        std::printf("dock at %g %g\n", double(w.building_state.position[size_t(slot)].x), double(w.building_state.position[size_t(slot)].z));
        cell += w.width * 12;
    }
    int wanted = 0;
    constexpr const char *KINDS[] = {"town_centre", "house", "barracks", "house", "market",   "archery_range", "house",
                                     "stable",      "tower", "granary",  "house", "fortress", "house"};
    for (int ring = 0; ring < 2000 && wanted < 60; ++ring) {
        const double angle = ring * 2.399, away = 1.1 * std::sqrt(double(ring) * 3);
        const int32_t x = home % w.width + int32_t(std::cos(angle) * away), z = home / w.width + int32_t(std::sin(angle) * away);
        if (x < 0 || z < 0 || x >= w.width || z >= w.width) continue;
        for (int k = 0; k < 13; ++k) {
            const int32_t slot = w.structures.placement.place(w, 0, KINDS[(wanted + k) % 13], z * w.width + x);
            if (slot < 0) continue;
            w.building_state.progress[size_t(slot)] = 1;
            w.building_state.health[size_t(slot)] = w.building_state.max_health[size_t(slot)];
            ++wanted;
            break;
        }
    }
}

static void sites(World &w) {
    constexpr float LEFT[] = {1, 0.7f, 0.4f, 0.1f};
    for (size_t i = 0; i < w.match_state.site_amount.size(); ++i) w.match_state.site_amount[i] *= i / 4 == 1 && i % 4 < 1 ? 1 : LEFT[i % 4];
}

int main(int count, char **given) {
    const std::map<std::string, std::pair<void (*)(World &), Vec3>> BOARDS{
        {"ages", {ages, {105, 0, 100}}}, {"walls", {walls, {80, 0, 60}}}, {"life", {life, {62, 0, 40}}}, {"fields", {fields, {42, 0, 44}}}, {"sites", {sites, {34, 0, 34}}}, {"town", {town, {50, 0, 42}}}, {"land", {land, {}}}};
    const auto board = count > 2 ? BOARDS.find(given[1]) : BOARDS.end();
    if (board == BOARDS.end()) stop("buildings_board ages|walls|life|fields|sites|town|land FILE.png [metres [x z [steps [pictures apart]]]]");
    const auto number = [&](int i, double fallback) { return count > i ? std::atof(given[i]) : fallback; };
    const bool is_land = board->first == "land";

    Value::Dict ground{{"flat", 128}};
    if (board->first == "sites") {  // fuller ones to the left
        Value::List all;
        const char *kinds[] = {"forage", "herd", "stone", "gold", "iron", "fish"};
        for (int i = 0; i < 6; ++i)
            for (int k = 0; k < 4; ++k) all.push_back(Value::List{kinds[i], 20 + 9 * k, 14 + 8 * i, i == 1 && k > 1 ? 900 : 150});
        ground["sites"] = all;
    }
    const MatchSettings match = MatchSettings::normalised({{"map", "islands"}, {"seed", 7}, {"size", 256}});
    const MapData map = is_land ? *make_map(match) : flat_map(ground);
    WorldSettings settings;
    settings.players.resize(2);
    for (int32_t seat = 0; seat < 2; ++seat) settings.players[size_t(seat)].kind = "computer", settings.players[size_t(seat)].colour = seat;
    settings.bare = true;
    settings.reveal = "visible";
    World world = World::create(map, settings);
    world.progression.conquest_enabled = false;
    board->second.first(world);

    Window::Options options;
    options.width = 1600, options.height = 900;
    Window window(options);
    Stage stage(window);
    MatchView &view = stage.root().make<MatchView>();
    view.preview = PreviewFlags::whole_match();
    view.setup(map, 0);
    RtsCamera &camera = stage.root().make<RtsCamera>();
    stage.camera = Weak<Camera>(&camera);
    camera.distance = camera.wanted_distance = number(3, 110);
    const Vec3 middle = is_land ? on_ground(map.starts[0]) : board->second.second;
    const Vec2 looked_at{float(number(4, middle.x)), float(number(5, middle.z))};
    camera.focus_position(Height::on_ground(map, looked_at));

    int step = 0;
    const auto play_to = [&](double moment) {
        for (; step < int(moment); view.present(world.snapshot(), 1.0)) {
            if (++step == 10 && board->first == "life")  // the last of each row fall
                for (int32_t slot = 0; slot < world.building_state.count(); ++slot)
                    if (slot % 7 >= 4) world.hurt(building_target(slot), 1e6, -1);
            if (step == 10 && board->first == "town") std::fill(world.building_state.look.begin(), world.building_state.look.end(), 4);
            world.step();
        }
        view.present(world.snapshot(), moment - step);
    };
    const int pictures = int(number(7, 1));
    for (int i = 0; i < pictures; ++i) {
        play_to(number(6, 0.5) + i * number(8, 1));
        const std::string file = given[2] + (i ? std::to_string(i) + ".png" : "");
        if (!write_file(file, stage.picture().png())) stop("Can't write " + file);
    }
    std::printf("%s\n", write_json(view.component_metrics(), 1).c_str());
}
