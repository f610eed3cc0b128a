#include "play/hand/hover_cue.h"

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "play/hand/orders.h"
#include "ui/art/ui_theme.h"
#include "ui/cursors.h"

static constexpr Point BESIDE{16, 18};        // points from the pointer's tip
static constexpr double CURSOR_SECONDS = 0.12;

HoverCue::HoverCue(Orders &hand) : Label("", 15.0f), orders(hand) {
    name = "cue";
    visible = false;
    set_outline({0, 0, 0, 0.75f}, 2.0f);
}

void HoverCue::input(InputEvent &event) {
    if (event.is_pointer()) at = event.position, due = true;
    if (event.kind == InputEvent::Kind::MOUSE_LEFT) at.reset();
}

void HoverCue::frame(double seconds) {
    const bool on_map = at && !(covered && covered(*at));
    set_visible(on_map);
    if (on_map && std::exchange(due, false)) refresh();
    cursor_due -= seconds;
    if (cursor_due > 0.0 || tree()->window.is_headless()) return;
    cursor_due = CURSOR_SECONDS;
    Cursors::apply(tree()->window, on_map ? orders.hover_cursor(*at) : "pointer");
}

void HoverCue::leaving() { Cursors::apply(tree()->window, "pointer"); }

void HoverCue::refresh() {
    set_text(orders.hover_text(*at));
    scale = UiTheme::screen_density(tree()->window);
    const Point size = minimum() * scale, after = *at + BESIDE * scale, before = *at - size - BESIDE * (scale / 2);
    const Rect window{{}, tree()->window.size()};
    const auto is_seen = [&](Point corner) { return window.contains(corner) && !(covered && covered(corner)); };
    Point corner = after;
    for (const Point free : {after, Point{after.x, before.y}, Point{before.x, after.y}, before}) {
        if (!is_seen(free) || !is_seen(free + size) || !is_seen({free.x + size.x, free.y}) || !is_seen({free.x, free.y + size.y})) continue;
        corner = free;
        break;
    }
    place({corner, minimum()});
}
