// Pictures of drawn units: who looks how, and how they move.
//   unit_parade a.png --units=hoplite,archer,forager --steps=20     two rows of each, marching toward the camera
//                     --rows=5 for more; --metres, --pitch, --yaw, --z for the camera; --alpha for the share of the step
//   unit_parade a.png --units=galleon,trireme --sea --metres=40
//   unit_parade a.png --units=forager,forager,forager --work --steps=90
//   unit_parade a.png --units=hoplite,axeman --fight --steps=80     the two rows against each other
//   unit_parade a.png --units=medium_tank --stand --town=7 --metres=76   with a few houses of the eighth age behind them;
//                     --landscape=winter, as everywhere
//   unit_parade a.png --units=hoplite --stand --alone               without the land
//   unit_parade a.png --units=battering_ram --without=machines/    what is drawn until files with this in their path have come
//   unit_parade a.png --units=archer --bundle=FOLDER/ --ram=FILE.glb    art that is still being made; --pilots for two bodies alone,
//                     --stiff for riders without their clips; --hold="kit-pike:0,0,15,0.1;kit-pike:0,0,30,0.1" for pikes that are
//                     held otherwise, a picture for each; --falls=attacked throws down who is hit, or by another event
//                     --tell for the clips that people play and what they hold, in words
//   unit_parade --stand-ins     tells what is drawn of each unit until its own art is there, and which plain figures are missing
//   unit_parade a.png --units=hoplite,archer --stand --clip=stagger --steps=3    one clip of people's moves, whatever they do;
//                     --motion=FOLDER/ for moves that are still being made, --motion=none for the few that come with the bodies
#include <sstream>

#include "board.h"
#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/portions.h"
#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"
#include "player/launch.h"
#include "player/selection.h"
#include "sim/setup/scenario.h"
#include "sim/setup/wildlife.h"
#include "view/buildings/building_table.h"
#include "view/match_view.h"
#include "view/rts_camera.h"
#include "view/units/fight_moves.h"
#include "view/units/hint_models.h"
#include "view/units/source_models.h"
#include "view/units/unit_motion.h"
#include "view/units/unit_props.h"
#include "view/units/unit_table.h"
#include "view/units/units_layer.h"

static void add_town(World &world, int32_t age) {
    constexpr const char *KINDS[] = {"house", "barracks", "house", "town_centre", "house", "market", "stable", "siege_workshop", "house"};
    for (int32_t i = 0; i < 9; ++i) {
        if (BuildingTable::binding(KINDS[i], age).path.empty()) continue;  // not built in this age
        const int32_t x = 17 + i % 5 * 7 + i / 5 * 3, z = i < 5 ? 23 : 17;
        const size_t slot = size_t(world.add_content_building(i % 2, KINDS[i], z * world.width + x));
        world.building_state.look[slot] = age;
    }
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    const Value::Dict given = Launch::requested_parameters();
    if (Launch::has_flag("--stand-ins")) {
        const Content &content = *Content::shipped();
        for (const Value::List &units : {UnitTable::stand_in_manifest(content, true), UnitTable::sea_manifest(content)})
            for (const Value &unit : units) std::printf("%s\n", write_json(unit).c_str());
        for (const std::string &path : SourceModels::missing_paths()) std::printf("no %s\n", path.c_str());
        return 0;
    }
    const auto text = [&](const char *name, const char *fallback) { return given.contains(name) ? given.find(name)->text() : std::string(fallback); };
    const auto number = [&](const char *name, const char *fallback) { return std::atof(text(name, fallback).c_str()); };
    const bool fight = Launch::has_flag("--fight");
    if (const std::string held = text("without", ""); !held.empty())
        Portions::hold_back([held](std::string_view path) { return path.find(held) != path.npos; });

    const bool work = Launch::has_flag("--work");
    MapData map = flat_map(Value::Dict{
        {"flat", 64}, {"sites", work ? Value::List{Value::List{"gold", 60, 68, 800}, Value::List{"forage", 66, 68, 800}} : Value::List()}});
    map.landscape = text("landscape", "temperate");
    if (work)
        for (int x = 34; x < 40; ++x) map.terrain[size_t(33 * 64 + x)] = MapData::FOREST;
    if (Launch::has_flag("--hills"))
        for (size_t i = 0; i < map.height.size(); ++i) map.height[i] += float(1.5 * std::sin(double(i % 64) * 0.7) + std::cos(double(i / 64) * 0.6));
    if (Launch::has_flag("--sea")) {
        std::fill(map.terrain.begin(), map.terrain.end(), MapData::DEEP);
        map.water_surface = map.height;
        for (float &bottom : map.height) bottom -= 4;
    }
    WorldSettings settings;
    settings.players.resize(2);
    for (int32_t seat = 0; seat < 2; ++seat) {
        settings.players[size_t(seat)].kind = "computer";
        settings.players[size_t(seat)].colour = settings.players[size_t(seat)].team = seat;
    }
    settings.bare = true;
    const bool has_wolves = text("units", "").find("wolf") != std::string::npos;
    if (has_wolves) Wildlife::join(settings);
    World world = World::create(map, settings);
    world.progression.conquest_enabled = false;

    if (given.contains("town")) add_town(world, int32_t(number("town", "0")));

    std::vector<std::string> ids;
    std::istringstream list(text("units", "forager,clubman,hoplite,archer,swordsman,musketeer"));
    for (std::string id; std::getline(list, id, ',');) {
        if (world.content().units().index_of(id) < 0) stop("No such unit: " + id);
        ids.push_back(id);
    }
    const double apart = number("apart", "3");
    UnitDiagnostics diagnostics{Launch::has_flag("--pilots"), text("bundle", ""), text("ram", "")};
    diagnostics.motion_enabled = text("motion", "") != "none";
    if (const std::string event = text("falls", ""); !event.empty()) {
        FightMoves::knock_events.clear();
        for (int kind = 0; kind <= int(EventKind::HIT); ++kind)
            if (name_of(EventKind(kind)) == event) FightMoves::knock_events.push_back(EventKind(kind));
    }
    diagnostics.rigged_enabled = !Launch::has_flag("--stiff");
    if (diagnostics.motion_enabled) diagnostics.motion_root = text("motion", "");
    const UnitMotion motion = UnitMotion::load(diagnostics.motion_root.empty() ? UnitMotion::ROOT : diagnostics.motion_root);
    for (int32_t seat = 0; seat < 2; ++seat) {
        Value::List units;
        const float z = float(seat ? 58 : 70);
        for (size_t k = 0; k < ids.size() * size_t(number("rows", "1")); ++k) {
            const size_t i = k % ids.size(), row = k / ids.size();
            const int32_t slot =
                world.spawn(seat, ids[i], {float(64 + (double(i) - double(ids.size() - 1) / 2) * apart), z + float(row) * (seat ? -2 : 2)});
            units.push_back(Value::Dict{{"slot", slot}, {"generation", world.generation[size_t(slot)]}});
            if (!given.contains("clip")) continue;
            const MotionSpec *moves = motion.of(Hints::role_index(ids[i] == "forager" ? "citizen" : ids[i]));
            const int clip = moves ? moves->slot(text("clip", "")) : -1;
            if (clip < 0) stop(ids[i] + " has no such clip");
            diagnostics.motion_sheet[slot] = clip;
        }
        const Vec2 to{64, fight ? (seat ? 70.0f : 58.0f) : z + 30};
        if (work) {
            for (size_t i = 0; i < units.size(); ++i) {
                Value::Dict command{{"type", "gather"}, {"units", Value::List{units[i]}}};
                if (i % 3 == 0) command["forest_cell"] = 33 * 64 + 34 + int(i) / 3;
                else command["site"] = int(i % 3) - 1;
                world.order(seat, Command::parse(command));
            }
        } else if (!Launch::has_flag("--stand"))
            world.order(seat, Command::parse(Value::Dict{{"type", fight ? "attack_move" : "move"}, {"units", units}, {"position", to}}));
    }
    world.fog.refresh(world);

    Window window({"", int(number("width", "1280")), int(number("height", "720")), false});
    Stage stage(window);
    Camera &camera = stage.root().make<Camera>();
    const double metres = number("metres", "24"), pitch = radians(number("pitch", "40")), yaw = radians(number("yaw", "0"));
    camera.transform = Transform::turned_y(yaw) * Transform::turned_x(-pitch);
    camera.transform.origin = Vec3{64, map.water_surface_metres(0) + 1.2, number("z", fight ? "64" : "67")} + camera.transform.z * metres;
    camera.focus = metres;
    if (given.contains("town")) camera.lens = RtsCamera::LENS;  // as players see it
    stage.camera = Weak<Camera>(&camera);
    MatchView &view = stage.root().make<MatchView>();
    view.preview = PreviewFlags::whole_match(has_wolves);
    view.preview.terrain_preview = !Launch::has_flag("--alone");
    view.diagnostics = diagnostics;
    view.setup(map, 0);
    if (Launch::has_flag("--select")) {
        Selection all;
        for (int32_t slot = 0; slot < world.slot_count(); ++slot) all.units.push_back({slot, world.generation[size_t(slot)]});
        view.set_selection(all);
    }

    const int steps = int(number("steps", "10"));
    SnapshotPtr shown = world.snapshot();
    view.present(shown, 1.0);
    for (int step = 0; step < steps; ++step) {
        world.step();
        view.present(shown = world.snapshot(), 1.0);
    }
    UnitsLayer &drawn = *view.find<UnitsLayer>();
    std::istringstream trials(text("hold", "") + ";");
    std::vector<Image> pictures;
    while (std::getline(trials, Props::TRIAL_OVERRIDE, ';')) {
        drawn.clear_prop_batches();
        view.present(shown, number("alpha", "0.5"));
        pictures.push_back(stage.picture());
    }
    if (Launch::has_flag("--tell"))
        for (int32_t slot = 0; slot < world.slot_count(); ++slot)
            std::printf("%d %s %s\n", slot, write_json(drawn.motion_of(slot)).c_str(), drawn.prop_for(slot).c_str());
    Board board(pictures.front().width, pictures.front().height, int(pictures.size()), int(pictures.size()));
    for (const Image &picture : pictures) board.add(picture);
    board.write(arguments[1]);
}
