#pragma once
#include <gtest/gtest.h>

#include "sim/setup/scenario.h"
#include "sim/snapshot.h"
#include "view/units/units_layer.h"

// A layer is made ready when it joins a view, which then sets it up in three steps.
struct JoinedUnits : UnitsLayer {
    explicit JoinedUnits(const UnitDiagnostics &diagnostics = {}) : UnitsLayer(diagnostics) { entered(); }
    void set_up(const MapData &map, const std::shared_ptr<const Content> &content) {
        setup(map, content, 0);
        enable_step2_roster(content);
        enable_step3_sea_roster(content);
    }
};

// Units told by snapshots alone, on a level map of 64 m of which seat 0 sees the eastern half. Each step() is shown to
// whoever is tested.
struct DrawnUnits : testing::Test {
    MapData map = flat_map(Value::Dict{{"flat", 32}});
    std::shared_ptr<const Content> content = Content::shipped();
    Snapshot next;

    DrawnUnits() {
        next.match.players.resize(2);
        next.match.players[1].colour = 1;
        next.match.sight_width = 16;
        std::vector<uint8_t> tiles(256);
        for (size_t i = 0; i < tiles.size(); ++i) tiles[i] = i % 16 < 8 ? 1 : 2;
        next.match.sight = {tiles, std::vector<uint8_t>(256)};
        next.match.sight_revision = {1, 1};
    }
    int32_t add(const char *id, Vec2 at, int32_t owner = 0) {
        next.alive.push_back(1), next.generation.push_back(1), next.owner.push_back(owner);
        next.type.push_back(content->units().index_of(id));
        next.x.push_back(at.x), next.z.push_back(at.z), next.facing.push_back(0);
        next.animation.push_back(Anim::IDLE), next.animation_start_step.push_back(0);
        next.health_fraction.push_back(1), next.unit_order.push_back(NO_ORDER), next.target.push_back(-1);
        next.charging.push_back(0);
        for (std::vector<float> *column : {&next.motion_speed, &next.motion_accel, &next.motion_turn}) column->push_back(0);
        MatchState &m = next.match;
        m.task.push_back(Task::IDLE), m.task_target_kind.push_back(TargetKind::NONE);
        m.task_target.push_back(-1), m.task_target_generation.push_back(0);
        m.carried_kind.push_back(0), m.carried_amount.push_back(0), m.visible_to.push_back(1);
        return next.unit_count() - 1;
    }
    void does(int32_t slot, Anim animation) {
        if (next.animation[size_t(slot)] != animation) next.animation_start_step[size_t(slot)] = int32_t(next.step) + 1;
        next.animation[size_t(slot)] = animation;
    }
    void kill(int32_t slot) {
        next.alive[size_t(slot)] = 0, next.health_fraction[size_t(slot)] = 0;
        does(slot, Anim::DIE);
    }
    void happens(EventKind kind, int32_t slot, TargetCode target = -1, int64_t due = -1) {
        StepEvent event;
        event.raw.kind = kind, event.raw.slot = slot, event.raw.target = target, event.raw.due_step = int32_t(due);
        if (target >= 0) event.target = {target, next.generation[size_t(target)]};
        next.events.push_back(event);
    }
    // The next step as it was set up; its events are gone afterwards.
    SnapshotPtr step() {
        ++next.step;
        auto made = std::make_shared<Snapshot>(next);
        next.events.clear();
        return made;
    }
};
