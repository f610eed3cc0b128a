#include "play/match.h"

#include <algorithm>
#include <cmath>

#include "engine/core/check.h"
#include "engine/platform/clock.h"
#include "mapgen/generator.h"

Match::Match() { name = "match"; }
Match::~Match() = default;

static int64_t whole(const Value::Dict &parameters, const char *name, int64_t fallback) {
    const Value *given = parameters.find(name);
    return given ? std::strtoll(given->text().c_str(), nullptr, 10) : fallback;
}

void Match::initialize_match() {
    MapSettings asked;
    asked.seed = whole(parameters, "seed", asked.seed);
    asked.size = int32_t(whole(parameters, "size", asked.size));
    asked.sides = int32_t(whole(parameters, "sides", asked.sides));
    if (const Value *kind = parameters.find("map")) asked.map = kind->text();
    const std::optional<MapData> made = Generator::generate(asked);
    if (!made) stop("No map of this kind, size and number of sides: " + asked.map + ", " + std::to_string(asked.size) + ", " + std::to_string(asked.sides));
    WorldSettings settings;
    settings.seed = asked.seed;
    if (const Value *reveal = parameters.find("reveal")) settings.reveal = reveal->text();
    for (int32_t seat = 0; seat < asked.sides; ++seat) {
        SeatEntry entry;
        entry.kind = seat == local_player ? "human" : "computer";
        entry.colour = entry.team = seat;
        settings.players.push_back(entry);
    }
    turbo = whole(parameters, "turbo", 0);
    start(*made, World::create(*made, settings));
}

void Match::start(MapData ground, World simulation) {
    map = std::move(ground);
    world = std::make_unique<World>(std::move(simulation));
    content = world->shared_content();
    previous = current = world->snapshot();
    accumulator = dropped_seconds = 0.0;
    active = false;
}

void Match::begin_step() {
    world->begin_step();
    active = true;
}

void Match::finish_step() {
    active = false;
    previous = current;
    current = world->snapshot();
    update_camera_context();
    if (orders) orders->set_snapshot(current);
    presentation.completed();
    completed_step.emit(current);
}

void Match::advance_frame(double elapsed_seconds) {
    const double delta = std::isfinite(elapsed_seconds) ? std::max(0.0, elapsed_seconds) : 0.0;
    const int64_t began = microseconds();
    if (!paused && turbo > 0) {
        for (int64_t i = 0; i < turbo && !paused; ++i) {
            if (!active) begin_step();
            while (!world->run_slice(SLICE_WORK)) {}
            finish_step();
        }
    } else if (!paused) {
        accumulator += delta;
        while (microseconds() - began < FRAME_WORK_USEC) {
            if (!active) {
                if (accumulator + 1e-9 < STEP_SECONDS) break;
                begin_step();
                if (microseconds() - began >= FRAME_WORK_USEC) break;
            }
            if (!world->run_slice(SLICE_WORK)) continue;
            finish_step();
            accumulator = std::max(0.0, accumulator - STEP_SECONDS);
        }
        if (accumulator > MAX_BACKLOG_SECONDS) {
            dropped_seconds += accumulator - MAX_BACKLOG_SECONDS;
            accumulator = MAX_BACKLOG_SECONDS;
        }
    }
    presentation.present(turbo > 0 ? 1.0 : std::clamp(accumulator / STEP_SECONDS, 0.0, 1.0));
}
