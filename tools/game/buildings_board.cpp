// Pictures of buildings, to judge them and to see that nothing is missing.
//   SDL_VIDEODRIVER=offscreen build/release/tools/buildings_board ages board.png          every kind in every age
//   ... walls, life, fields, sites, town                                            other boards
//   ... ages board.png 60 100 80 40                                                 from 60 m, at (100, 80), after 40 steps
#include <cstdio>
#include <cstdlib>
#include <functional>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"
#include "sim/setup/scenario.h"
#include "view/buildings/building_table.h"
#include "view/landscape/match_lighting.h"
#include "view/rts_camera.h"
#include "world/match/buildings_layer.h"
#include "world/match/height_field.h"
#include "world/match/sites_layer.h"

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

static void sites(World &w) {
    constexpr float LEFT[] = {1, 0.7f, 0.4f, 0.1f};
    for (size_t i = 0; i < w.match_state.site_amount.size(); ++i) w.match_state.site_amount[i] *= i / 4 == 1 && i % 4 < 1 ? 1 : LEFT[i % 4];
}

int main(int count, char **given) {
    const std::map<std::string, std::pair<void (*)(World &), Vec3>> BOARDS{
        {"ages", {ages, {105, 0, 100}}}, {"walls", {walls, {80, 0, 60}}}, {"life", {life, {62, 0, 40}}}, {"fields", {fields, {42, 0, 44}}}, {"sites", {sites, {34, 0, 34}}}, {"town", {town, {50, 0, 42}}}};
    const auto board = count > 2 ? BOARDS.find(given[1]) : BOARDS.end();
    if (board == BOARDS.end()) stop("buildings_board ages|walls|life|fields|sites|town FILE.png [metres [x z [steps]]]");
    const auto number = [&](int i, double fallback) { return count > i ? std::atof(given[i]) : fallback; };

    Value::Dict ground{{"flat", 128}};
    if (board->first == "sites") {  // fuller ones to the left
        Value::List all;
        const char *kinds[] = {"forage", "herd", "stone", "gold", "iron", "fish"};
        for (int i = 0; i < 6; ++i)
            for (int k = 0; k < 4; ++k) all.push_back(Value::List{kinds[i], 20 + 9 * k, 14 + 8 * i, i == 1 && k > 1 ? 900 : 150});
        ground["sites"] = all;
    }
    const MapData map = flat_map(ground);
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
    Node3D &scene = stage.root().make<Node3D>();
    scene.make<MatchLighting>();
    auto grass = std::make_shared<Material>("shaders/engine/plain");
    grass->set("albedo", Colour::hex("7f8a48"));
    scene.make<Model>(Shapes::plane(600, 600), grass).transform.origin = Height::on_ground(map, {128, 128});
    BuildingsLayer &layer = scene.make<BuildingsLayer>();
    layer.setup(map, Content::shipped(), 0);
    SitesLayer &sites = scene.make<SitesLayer>();
    sites.setup(map, Content::shipped(), 0);
    RtsCamera &camera = scene.make<RtsCamera>();
    stage.camera = Weak<Camera>(&camera);
    camera.distance = camera.wanted_distance = number(3, 110);
    camera.focus_position({number(4, board->second.second.x), map.height[0], number(5, board->second.second.z)});

    for (int step = 0; step <= int(number(6, 0)); ++step) {
        if (step == 10 && board->first == "life")  // the last of each row falls
            for (int32_t slot = 0; slot < world.building_state.count(); ++slot)
                if (slot % 7 >= 4) world.hurt(building_target(slot), 1e6, -1);
        if (step == 10 && board->first == "town") std::fill(world.building_state.look.begin(), world.building_state.look.end(), 4);
        if (step > 0) world.step();
        layer.consume_snapshot(world.snapshot());
        sites.consume_snapshot(world.snapshot());
    }
    layer.set_interpolation(nullptr, 0.5);
    layer.render(double(world.step_index) * DT, &camera);
    sites.render(double(world.step_index) * DT, &camera);
    if (!write_file(given[2], stage.picture().png())) stop(std::string("Can't write ") + given[2]);
    std::printf("%s\n", write_json(layer.metrics(), 1).c_str());
}
