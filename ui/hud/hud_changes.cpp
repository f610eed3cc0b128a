#include "ui/hud/hud_changes.h"

#include <algorithm>

template <class A, class B, class Same> static bool alike(const A &a, const B &b, Same same) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), same);
}

static bool same_queue(const SelectionCard &a, const SelectionCard &b) {
    return alike(a.queue, b.queue, [](const auto &x, const auto &y) { return x.index == y.index && x.id == y.id; });
}

static bool same_card(const SelectionCard &a, const SelectionCard &b) {
    const auto built = [](const SelectionCard &card) { return card.progress < 0.0 || card.progress >= 1.0; };
    return a.kind == b.kind && a.name == b.name && a.title == b.title && a.hint == b.hint && a.max_hp == b.max_hp && a.stats == b.stats &&
           a.dynamic_task == b.dynamic_task && (a.dynamic_task || a.task == b.task) && a.beats == b.beats && a.weak == b.weak &&
           a.beats_text == b.beats_text && a.weak_text == b.weak_text && a.portrait == b.portrait && a.cargo_text == b.cargo_text &&
           a.groups == b.groups && built(a) == built(b) && a.rally == b.rally && a.inside_tip == b.inside_tip && same_queue(a, b) &&
           a.count == b.count && a.full == b.full && a.endless == b.endless && a.bonus_text == b.bonus_text && a.capacity == b.capacity &&
           a.summary == b.summary && a.producers == b.producers;
}

// The seconds that an improvement still takes are shown by nobody.
static bool same_improvements(const HudImprovements &a, const HudImprovements &b) {
    return a.attributes == b.attributes && a.types == b.types && a.points == b.points && a.max_points == b.max_points &&
           alike(a.queue, b.queue, [](const auto &x, const auto &y) { return x.unit == y.unit && x.attribute == y.attribute; });
}

static bool same_notices(const HudSnapshot &a, const HudSnapshot &b) {
    return alike(a.notifications, b.notifications, [](const HudNotice &x, const HudNotice &y) {
        return x.text == y.text && x.values == y.values && x.subject == y.subject && x.position.has_value() == y.position.has_value();
    });
}

HudChanges HudChanges::between(const HudSnapshot &a, const HudSnapshot &b) {
    HudChanges c;
    c.all = a.real_adapter != b.real_adapter || a.team_color != b.team_color || a.menu != b.menu || a.winner != b.winner || a.tribute != b.tribute;
    const bool aged = a.age != b.age;
    c.top = aged || a.score_clock.has_value() != b.score_clock.has_value() || a.paused != b.paused || a.out != b.out ||
            a.fingers.has_value() != b.fingers.has_value();
    c.commands = aged || a.commands != b.commands || a.tabs != b.tabs || a.tab != b.tab || a.page != b.page ||
                 a.selection.kind != b.selection.kind || a.selection.hint != b.selection.hint ||
                 a.selection.queued != b.selection.queued || !same_queue(a.selection, b.selection);
    c.selection = aged || !same_card(a.selection, b.selection) || a.orders != b.orders || a.advance != b.advance ||
                  !same_improvements(a.improvements, b.improvements);
    c.tooltip = c.commands || c.selection || a.awaits != b.awaits;
    c.notifications = !same_notices(a, b) || !(a.placement == b.placement) || a.reason != b.reason || a.fixture != b.fixture;
    return c;
}
