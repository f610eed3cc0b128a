#include "play/match.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>

#include "audio/audio_layer.h"
#include "engine/core/portions.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/ui/stage.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "sim/step_phase.h"
#include "ui/hud/age_banner.h"
#include "ui/hud/shell.h"
#include "ui/menus/menus.h"
#include "ui/title/loading_card.h"
#include "view/age_celebration.h"

Match::Match() {
    name = "match";
    saved_as = std::to_string(std::random_device()()) + "-" + std::to_string(began);
}
Match::~Match() = default;

int64_t Match::now() const { return microseconds(); }

void Match::frame(double) {
    if (!world) return;
    if (!view && Portions::come() == 1.0) build_scene();
    if (!view) return;
    hear_of_saves();
    const int64_t now = microseconds();
    const double elapsed = last_frame < 0 ? 0.0 : double(now - last_frame) * 1e-6;
    last_frame = now;
    // Nobody loses the first seconds of a match behind the loading card.
    const bool covered = !net && !tree()->group(LoadingCard::GROUP).empty();
    advance_frame(covered ? 0.0 : elapsed);
    // Else a fight's first blows would wait for their sounds.
    constexpr int64_t COVERED_USEC = 30000, QUIET_USEC = 1000;
    if (MatchSound *sound = MatchSound::of(*this))
        while (this->now() - now < (covered ? COVERED_USEC : QUIET_USEC) && sound->effects->prepare_next()) {}
}

void Match::advance_frame(double elapsed_seconds) {
    const double delta = std::isfinite(elapsed_seconds) ? std::max(0.0, elapsed_seconds) : 0.0;
    frame_start = now();
    think_usec = view_usec = hud_usec = 0;
    autosave();
    if (net) net->frame_began(delta);
    else poll_lobby(delta);
    run_steps(delta, frame_start);
    const int64_t worked = now();
    const int64_t game_usec = worked - frame_start - think_usec - view_usec;
    ++frames_seen;
    if (draw_enabled) presentation.present(draw_origin ? 1.0 : fraction());
    view_usec += now() - worked;
    refresh_hud();
    frame_stats.frame(delta, game_usec, think_usec, view_usec, hud_usec);
    metrics_due -= delta;
    if (metrics_due <= 0.0) publish_metrics();
}

// The clock is looked at after each slice, which takes as long as moving a unit does: so several are moved in one.
bool Match::run_slice(int64_t allowance) {
    constexpr int64_t TOGETHER = 8;
    return world->run_slice(world->phase == StepPhase::UNITS ? TOGETHER * allowance : allowance);
}

// A step has ended. The order in which the rest of the game hears of it is a promise: whoever comes later may rely on
// those before.
void Match::finish_step() {
    previous = std::move(current);
    current = world->snapshot();
    // The other peers: before anybody here can change something.
    if (net) net->after_step();
    // What the player hears of it: the music, the narrator and what happens near the camera.
    MatchSound *sound = MatchSound::of(*this);
    if (sound) sound->consume(current);
    // Where the player's home is, and where something has happened to him.
    update_camera_context();
    // What can be chosen and ordered.
    if (orders) orders->set_snapshot(current);
    if (placement) placement->set_snapshot(current);
    // What the interface says of it.
    if (provider) provider->set_snapshot(current);
    // The picture.
    const int64_t shown = now();
    if (draw_enabled) presentation.completed();
    view_usec += now() - shown;
    // The numbers of the end card.
    stats.consume(*current);
    // A save would miss what the rivals make of this step: it waits for them.
    autosave_due |= current->step > 0 && current->step % AUTOSAVE_STEPS == 0 && autosaves;
    // Whether it is over.
    check_end();
    // What will be needed in the page for the age after this one.
    for (const StepEvent &event : current->events)
        if (event.kind == EventKind::AGE_REACHED) bring_ages();
    // What the interface shows of it: once a frame, however many steps that had.
    hud_due = true;
    for (const StepEvent &event : current->events)
        if (age_banner && event.kind == EventKind::AGE_REACHED && event.player == local_player) {
            const auto &ages = content->ages();
            const int32_t age = current->match.age[size_t(local_player)];
            age_banner->ends_above = hud ? hud->open_until() : INFINITY;
            age_banner->show_age(ages.ids[size_t(age)], ages.row(age)["name"].text());
            if (draw_enabled && view) view->make<AgeCelebration>(towns());
        }
    // The interface's own sounds, and those who were trained answer.
    if (cues) cues->consume(*current, local_player, double(frame_start) * 1e-6);
    if (sound) sound->hear_trained();
    // The rivals, and when the last of them is done, everybody who waits for a completed step.
    rivals.begin(current);
    rivals.save_due = autosave_due;
    step_open = true;
    const bool spread = turbo == 0 && (spread_thinking > 0 || (spread_thinking < 0 && !watched()));
    const bool is_behind = accumulator >= 2 * STEP_SECONDS;  // the next step is due already
    if (!spread || is_behind) resume_thinking(!spread);
}

void Match::refresh_hud() {
    if (!hud || !hud_due || !draw_enabled) return;
    hud_due = false;
    const int64_t began = now();
    hud->refresh_step();
    hud_usec += now() - began;
}

bool Match::resume_thinking(bool at_once) {
    const int64_t began = now();
    const bool done = rivals.think([this, at_once] { return !at_once && now() - frame_start >= THINK_USEC; });
    think_usec += now() - began;
    if (!done || !step_open) return done;
    step_open = false;
    completed_step.emit(current);
    return true;
}

// A step and its copy are too much for one frame: it waits for the next one, or until a new step is about to begin.
void Match::autosave() {
    if (autosave_due && !rivals.thinking() && !step_open) save_game(Saves::auto_path(), true);
}

void Match::finish_thinking() {
    if (rivals.thinking() || step_open) resume_thinking(true);
}

bool Match::watched() const {
    if (is_watched) return *is_watched;
    constexpr const char *SIGNS[] = {"metrics",           "mouse_probe", "tour",            "ui_fixture",
                                     "placement_fixture", "bench",       "drawing_control", "turbo"};
    const auto given = [&](const char *sign) {
        const Value *value = parameters.find(sign);
        return value && !value->is_null() && *value != Value("");
    };
    is_watched = tree()->window.is_headless() || std::any_of(std::begin(SIGNS), std::end(SIGNS), given) ||
                 Page::evaluate("navigator.webdriver === true") == "true";
    return *is_watched;
}

void Match::check_end() {
    const bool decided = current->match.winner >= 0;
    if (unattended()) {
        if (decided) tell_end();
        return;
    }
    if (!is_over()) return;
    if (MatchSound *sound = MatchSound::of(*this)) sound->end(has_won(*world, *current, local_player));
    paused |= decided || !others_play();
    if (menu == Menu::END) {
        // Who watches the others play on reads on his card which of them is beaten.
        const auto &events = current->events;
        const bool news = std::any_of(events.begin(), events.end(), [](const StepEvent &event) { return event.kind == EventKind::PLAYER_OUT; });
        if (hud && news) hud->refresh();
        return;
    }
    background_save.finish();
    Saves::end_match(own_saves());
    menu = Menu::END;
    menu_changed();
}

// A match that plays for itself, without a window.
bool Match::unattended() const { return tree()->window.is_headless() && const_cast<Match *>(this)->nearest<SceneHost>(); }

void Match::tell_end() {
    std::string winners;
    int32_t count = 0;
    for (const Outcome &row : outcomes())
        if (row.winner) winners += (count++ ? " and " : "") + (row.name == "You" ? "Player " + std::to_string(row.seat + 1) : row.name);
    std::printf("The match is over after %s: %s %s.\n", Menus::clock_text(current->step / 10).c_str(),
                count ? winners.c_str() : "nobody", count > 1 ? "win" : "wins");
    paused = true;
    tree()->quit = true;
}
