#pragma once
#include "data/content.h"
#include "sim/snapshot.h"

inline const Content &rules() { return *Content::shipped(); }

// What a match tells after a step, with a few units in a row.
struct Heard {
    Snapshot now;
    Heard() {
        now.match.players.resize(3);
        now.match.players[0].team = now.match.players[2].team = 1;  // the local player and his ally
        now.match.age = {2, 0, 0};
        now.match.out = {0, 0, 0};
        now.match.idle_citizens = {0, 0, 0};
    }
    int32_t unit(const char *id, Vec2 at = {}) {
        now.type.push_back(rules().units().index_of(id));
        now.alive.push_back(1);
        now.generation.push_back(0);
        now.x.push_back(at.x);
        now.z.push_back(at.z);
        return int32_t(now.type.size()) - 1;
    }
    StepEvent &event(EventKind kind, int32_t subject = -1, TargetCode target = -1, Vec2 at = {}) {
        StepEvent &event = now.events.emplace_back();
        event.kind = kind;
        event.subject.slot = subject;
        event.target.slot = is_building_target(target) ? building_of(target) : target;
        event.raw.target = target;
        event.position = at;
        return event;
    }
    Snapshot &step(int64_t step) {
        now.step = step;
        now.events.clear();
        return now;
    }
};
