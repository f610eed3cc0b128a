#include <algorithm>
#include <cmath>

#include "audio/music.h"
#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "play/trials/mouse_probe.h"
#include "ui/hud/shell.h"
#include "view/match_view.h"

void Match::publish_metrics() {
    metrics_due = 0.2;
    if (!readout) return;
    const double frame_ms = std::max(1.0, FrameStats::mean(frame_stats.frame_ms));
    int64_t alive = 0;
    for (const uint8_t lives : current->alive) alive += lives;
    readout->publish({{"scene", "match"}, {"ready", true}, {"steps", current->step}, {"paused", paused}, {"units", current->unit_count()},
                      {"units_alive", alive}, {"fps", 1000.0 / frame_ms}, {"frame_ms", frame_ms}, {"details", frame_stats.details_text()}});
    if (watched()) readout->publish(full_metrics());
}

static Value place(Vec3 at) { return Value::List{at.x, at.z}; }

static Value::List shown(const std::vector<Verdict> &verdicts) {
    Value::List all;
    for (const Verdict verdict : verdicts) all.push_back(Value::Dict{{"ok", verdict.ok()}, {"reason", verdict.reason}});
    return all;
}

static Value::Dict shown(const PlacementPreview &placing) {
    Value::Dict preview;
    preview["id"] = placing.id;
    preview["cell"] = placing.cell;
    preview["cells"] = placing.cells;
    preview["verdicts"] = shown(placing.verdicts);
    preview["ok"] = placing.ok;
    preview["reason"] = placing.reason;
    preview["from"] = placing.from;
    preview["to"] = placing.cell;
    preview["dragging"] = placing.from >= 0;
    preview["count"] = int64_t(placing.cells.size());
    preview["valid_count"] = placing.valid_count;
    preview["cost"] = Value::List(placing.cost.begin(), placing.cost.end());
    preview["plot_cells"] = placing.plot_cells;
    preview["plot_verdicts"] = shown(placing.plot_verdicts);
    preview["plot_count"] = int64_t(placing.plot_cells.size());
    preview["plot_valid_count"] = placing.plot_valid_count;
    preview["plot_reason"] = placing.plot_reason;
    return preview;
}

// Each match has its own, also one that was restarted with the same seed.
static std::string new_session() {
    static int64_t count = 0;
    return std::to_string(microseconds()) + "-" + std::to_string(++count);
}

Value::Dict Match::full_metrics() const {
    if (session.empty()) session = new_session(), map_hash = map.state_hash();
    const Buildings &b = current->buildings;
    Value::List foundations;
    for (size_t i = 0; i < size_t(b.count()); ++i)
        if (b.alive[i] && b.owner[i] == local_player && b.progress[i] < 1.0f)
            foundations.push_back(
                Value::Dict{{"slot", int64_t(i)}, {"generation", b.generation[i]}, {"cell", b.cell[i]}, {"progress", double(b.progress[i])}});
    std::vector<double> times = step_times;
    std::sort(times.begin(), times.end());
    double sum = 0.0;
    for (const double time : times) sum += time;
    const MatchView *full = ViewBridge::canonical(view);
    const PlacementPreview none, &placing = provider ? provider->placement_preview : none;
    Value::Dict all{{"seed", settings.seed},
                    {"size", settings.size},
                    {"rival_level", effective_parameters()["rival"]},
                    {"turbo", turbo},
                    {"view", full ? "world" : "flat"},
                    {"provisional_empty_match", current->unit_count() == 0 && b.count() == 0},
                    {"world_components", full ? Value(full->component_metrics()) : Value(Value::Dict{})},
                    {"own_foundations", std::move(foundations)},
                    {"camera_target", place(camera->target)},
                    {"camera_focus_height", camera->target.y},
                    {"camera_distance", camera->distance},
                    {"camera_home", place(camera->home_position)},
                    {"placement_fixture", parameter("placement_fixture")},
                    {"placement_preview", shown(placing)},
                    {"step_mean_ms", sum / double(std::max(size_t(1), times.size()))},
                    {"step_p95_ms", times.empty() ? 0.0 : times[size_t(std::ceil(double(times.size()) * 0.95)) - 1]},
                    {"sim_frame_max_ms", sim_frame_max_ms},
                    {"dropped_seconds", dropped_seconds},
                    {"game_seconds", double(current->step) * STEP_SECONDS},
                    {"map_hash", map_hash},
                    {"ui_fixture", parameter("ui_fixture")},
                    {"ui_provider", "sim_adapter"},
                    {"session", session},
                    {"state_hash", active ? std::string() : world->state_hash()},
                    {"music", MatchSound::of(*this)->music->metrics()},
                    {"shadow_mode", full ? "world_owned" : "sun"},
                    {"draw_calls", frame_stats.sample().draws}};
    all["mouse_probe"] = parameter("mouse_probe") == "1" ? MouseProbe::collect(*this) : Value::Dict();
    Value::List ghost;
    if (placement)
        for (const Point at : placement->ghost_screen(*camera)) ghost.push_back(Value::List{at.x, at.y});
    all["placement_ghost_screen"] = std::move(ghost);
    return all;
}

void Match::set_drawing(bool on) {
    draw_enabled = on;
    if (Stage *stage = Stage::of(*this)) stage->draws = on;
}

// A whole number, however the page wrote it.
static std::optional<int64_t> whole(const Value *value, int64_t fallback) {
    if (!value) return fallback;
    if (const int64_t *number = value->as<int64_t>()) return *number;
    const double *real = value->as<double>();
    if (!real || !(std::abs(*real) < 1e15) || *real != std::floor(*real)) return {};
    return int64_t(*real);
}

Value::Dict Match::drawing_control(const Value::Dict &payload) {
    const auto refused = [](const char *reason) { return Value::Dict{{"ok", false}, {"reason", reason}}; };
    if (parameter("tour") != "1") return refused("tour_requires_url_flag");
    const Value *wanted = payload.find("mode");
    const std::string mode = wanted ? wanted->text() : "";
    const auto take_over = [&](int64_t steps, bool hold) {
        if (!draw_origin) draw_origin = DrawOrigin{turbo, paused, menu};
        turbo = steps;
        paused = hold;
        menu = Menu::NONE;
    };
    if (mode == "fast") {
        const std::optional<int64_t> steps = whole(payload.find("turbo"), 0), last = whole(payload.find("stop_step"), -1);
        if (!steps || *steps < 1 || *steps > DRAW_TEST_TURBO_MAX) return refused("invalid_turbo");
        if (!last || *last < -1) return refused("invalid_stop_step");
        take_over(*steps, false);
        stop_step = *last;
        set_drawing(false);
    } else if (mode == "capture") {
        const bool blind = !draw_enabled;
        take_over(0, true);
        set_drawing(true);
        if (blind) presentation.completed(), presentation.present(1.0);
        if (hud) hud->refresh();
        publish_metrics();
    } else if (mode == "normal") {
        if (draw_origin) {
            turbo = draw_origin->turbo;
            paused = draw_origin->paused;
            menu = draw_origin->menu;
            draw_origin.reset();
        }
        stop_step = -1;
        set_drawing(true);
        if (hud) hud->refresh();
    } else {
        return refused("invalid_mode");
    }
    return {{"ok", true},   {"mode", mode},     {"steps", current->step},         {"game_seconds", double(current->step) * STEP_SECONDS},
            {"turbo", turbo}, {"paused", paused}, {"draw_enabled", draw_enabled}, {"frame", frames_seen}};
}
