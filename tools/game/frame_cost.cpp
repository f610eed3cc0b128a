// What the program itself does in a frame, with a graphics card that costs nothing: 10,000 boxes in one batch, 3,200
// units on the move in the flat and in the full view, the pointer over a fight of 1,000, and the interface above it.
#include <cstdio>

#include "engine/gfx/shapes.h"
#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/sim_adapter.h"
#include "sim/setup/scenario.h"
#include "ui/hud/shell.h"
#include "view/units/units_layer.h"

// Prints the mean time of many drawing, picking and interface calls. The boxes come first, then a
// units layer by itself, fed with snapshots recorded beforehand so that the simulation's steps
// stay out of the figures. A paused match on a stage comes last, and the web build returns before
// it. Each crowd is spawned for seats 0 and 1 in turn; the marching orders and the selection go
// through the slots in twos and count on that order.
static World crowd(const MapData &map, int units, const char *kind = "axeman") {
    WorldSettings settings;
    settings.players.resize(2);
    for (int32_t seat = 0; seat < 2; ++seat) settings.players[size_t(seat)].kind = "computer", settings.players[size_t(seat)].team = seat;
    settings.bare = true;
    World world = World::create(map, settings);
    // Rows of 64, two apart both ways: unit 200 goes to seat 0 and stands at 60 + 8 * 2 = 76, 60 +
    // 3 * 2 = 66.
    for (int i = 0; i < units; ++i) world.spawn(i % 2, kind, {float(60 + i % 64 * 2), float(60 + i / 64 * 2)});
    world.fog.refresh(world);
    return world;
}

// The call gets the number of its pass, so that it can change something each time. The clock is
// read only around the whole loop: 300 passes in 600,000 microseconds print as 2.000 ms.
template <class F> static void measure(const char *what, int times, F &&call) {
    const int64_t began = microseconds();
    for (int i = 0; i < times; ++i) call(i);
    std::printf("%-36s %7.3f ms\n", what, double(microseconds() - began) * 1e-3 / times);
}

static void measure_boxes(Window &window) {
    constexpr int BOXES = 10000;
    Stage stage(window);
    stage.camera = Weak<Camera>(&stage.root().make<Camera>());
    stage.root().make<Sun>();
    Batch &batch = stage.root().make<Batch>(Shapes::box({1, 1, 1}));
    const auto place = [&](double shift) {
        batch.stream->rewrite();
        // The depth keeps its fraction, so each box stands a little behind the last: box 250 is at
        // x 50, z 2.5.
        for (int i = 0; i < BOXES; ++i) batch.stream->add(Transform::at({i % 100 + shift, 0, i / 100.0}), Colour::hex("7e9b58"));
    };
    place(0.0);
    stage.draw();  // compiles its shaders
    std::printf("%d boxes in one batch\n", BOXES);
    measure("  a frame in which they stand", 300, [&](int) { stage.draw(); });
    measure("  a frame in which all move", 300, [&](int i) { place(i * 0.01), stage.draw(); });
}

// What the drawn units cost apart from all else: a step that is new, a camera that moves, and frames between.
static void measure_army(const MapData &map, int units, const char *kind) {
    constexpr int STEPS = 100;
    World world = crowd(map, units, kind);
    for (int32_t seat = 0; seat < 2; ++seat) {
        std::vector<Ref> army;
        for (int32_t slot = seat; slot < world.slot_count(); slot += 2) army.push_back({slot, world.generation[size_t(slot)]});
        Command march;
        march.type = Action::MOVE, march.units = army, march.position = Vec2{124, 140};
        if (const Verdict verdict = world.order(seat, march); !verdict.ok())
            std::printf("they don't march: %s\n", std::string(verdict.reason).c_str());
    }
    // One snapshot more than there are passes: pass i consumes steps[i + 1] after steps[i], so the
    // last pass reads steps[100].
    std::vector<SnapshotPtr> steps{world.snapshot()};
    while (steps.size() <= STEPS) world.step(), steps.push_back(world.snapshot());
    // This layer is never added to a stage's tree, so it has to call entered() itself.
    struct Joined : UnitsLayer {
        Joined() { entered(); }
    } layer;
    Camera camera;
    // From 140 up, a view 60 degrees down meets the ground 140 / tan 60, about 81, farther on: at
    // z 109, the middle of 3,200 units in rows from 60 to 158.
    camera.transform = Transform::turned_x(radians(-60));
    camera.transform.origin = {124, 140, 190};
    layer.setup(map, Content::shipped(), 0);
    layer.enable_step2_roster(Content::shipped());
    layer.enable_step3_sea_roster(Content::shipped());
    std::printf("%d of %s, all in the picture\n", units, kind);
    const int64_t began = microseconds();
    layer.consume_snapshot(steps[0]);
    layer.set_interpolation(steps[0], 1.0);
    layer.render(0.0, &camera);
    std::printf("%-36s %7.3f ms\n", "  the first time, with their art", double(microseconds() - began) * 1e-3);
    measure("  a new step on the march", STEPS, [&](int i) {
        layer.consume_snapshot(steps[size_t(i) + 1]);
        layer.set_interpolation(steps[size_t(i)], 0.0);
        layer.render(0.1, &camera);
    });
    measure("  writing them anew", 200, [&](int i) {
        // Even passes go 4 to one side and odd ones 4 back, so the view differs from the last each
        // time. An even number of passes leaves the camera where it began.
        camera.transform.origin.x += i % 2 ? 4 : -4;
        layer.render(0.1, &camera);
    });
    measure("  a frame in which nothing changes", 1000, [&](int) { layer.render(0.1, &camera); });
}

int main() {
    Window window({"", 1920, 1080, true});
#ifndef __EMSCRIPTEN__
    Card::start();
#endif
    measure_boxes(window);
    const MapData map = flat_map(Value::Dict{{"flat", 128}});
    measure_army(map, 3200, "axeman");
    measure_army(map, 400, "medium_tank");  // that are drawn side by side
#ifdef __EMSCRIPTEN__
    return 0;  // node has no page that a match could be in
#endif
    for (const int units : {3200, 1000}) {
        Stage stage(window);
        auto made = std::make_unique<Match>();
        made->start(map, crowd(map, units));
        Match &match = stage.root().add(std::move(made));
        match.paused = true;
        match.camera->focus_position({120, 0, 90});
        stage.camera = Weak<Camera>(match.camera);
        stage.draw();
        std::printf("%d units\n", units);
        measure("  a frame of the flat view", 300, [&](int i) { match.presentation.present(i % 10 / 10.0); });
        measure("  a whole frame of all nodes", 300, [&](int) { stage.frame(1.0 / 60); });
        measure("  and its picture", 300, [&](int) { stage.draw(); });
        Selection all;
        // Only seat 0's half is selected: 1,600 of 3,200 units.
        for (int32_t slot = 0; slot < units; slot += 2) all.units.push_back({slot, match.current->generation[size_t(slot)]});
        match.orders->select(all);
        // Each pass points at a new pixel, so none repeats the place before it: pass 120 is at
        // 820, 420.
        measure("  a motion of the pointer", 300, [&](int i) {
            stage.handle({.kind = InputEvent::Kind::MOTION, .position = {float(700 + i), float(400 + i % 50)}});
        });
        measure("  what a click there would do", 300, [&](int i) { match.orders->intent({float(700 + i), float(400 + i % 50)}); });
        // Made only now, so that the figures above are without the interface.
        Shell &shell = stage.root().make<Layer>(10).make<Shell>(match.provider.get());
        measure("  the interface after a step", 300, [&](int) { shell.refresh_step(); });
        measure("  and a picture with it", 300, [&](int) { shell.refresh_step(), stage.draw(); });
    }
}
