#include "engine/core/contains.h"
#include "player/keys.h"
#include "ui/menus/shell_overlays.h"

static std::string key_action_name(const std::string &action) {
    constexpr std::string_view GRID = "grid_";
    if (action.starts_with(GRID)) return Strings::format_text("key_action_grid", std::stoi(action.substr(GRID.size())) + 1);
    return Strings::text("key_action_" + action);
}

void ShellOverlays::build_keys(Panel &card) {
    constexpr float COLUMN = 250, PITCH = 30;
    constexpr const char *COLUMNS[4][2] = {{"game", "find"}, {"camera"}, {"orders"}, {"buildings"}};
    const float width = card.size().x - 2 * EDGE, foot = card.size().y - 46;
    title(card, "keys_title").place({{EDGE, 8}, {300, 34}});
    label(card, {{EDGE + 310, 16}, {width - 310, 20}}, words("keys_hint"), 12, DIM).set_align(Align::END);
    for (int column = 0; column < 4; ++column) {
        Point at{EDGE + COLUMN * float(column), 46};
        for (const char *group : COLUMNS[column]) {
            if (!group) continue;
            label(card, {at, {240, 22}}, words(std::string("keys_") + group), 14);
            at.y += 24;
            for (const std::string &action : Keys::actions_in(group)) {
                fit(label(card, {at, {132, 26}}, key_action_name(action), 13)).set_align(Align::START, Align::MIDDLE);
                key_button(card, {at + Point{136, 0}, {94, 26}}, action);
                at.y += PITCH;
            }
            at.y += 8;
        }
    }
    const Point grid{EDGE + COLUMN, 270};
    label(card, {grid, {240, 22}}, words("keys_grid"), 14);
    for (int32_t slot = 0; slot < Keys::GRID_SLOTS; ++slot)
        key_button(card, {grid + Point{46 * float(slot % 5), 24 + 40 * float(slot / 5)}, {40, 34}}, "grid_" + std::to_string(slot));
    label(card, {grid + Point{0, 106}, {236, 40}}, words("keys_grid_note"), 12, DIM).set_wrap(true);

    Label &note = target("keys_note", label(card, {{EDGE, foot - 24}, {width, 20}}, keys_card.note, 12, accent_text()));
    note.set_shortened(true);
    target("keys_reset", plaque(card, {{EDGE, foot}, {236, 34}}, words("keys_reset"))).clicked.connect([this] {
        Keys::reset();
        keys_card.waiting.clear();
        keys_card.note = words("keys_were_reset");
        refresh();
    });
    back_button(card).place({{EDGE + COLUMN, foot}, {width - COLUMN, 34}});
}

void ShellOverlays::key_button(Panel &card, Rect at, const std::string &action) {
    const bool waits = keys_card.waiting == action;
    Button &made = target("key_" + action, button(card, at, waits ? words("keys_press") : Keys::label(Keys::code(action))));
    if (waits) made.set_inks({accent_text(), accent_text(), accent_text(), {}});
    made.clips = true;
    fit_button(made, 9);
    made.clicked.connect([this, action] {
        keys_card.waiting = keys_card.waiting == action ? "" : action;
        keys_card.note.clear();
        refresh();
    });
}

// The next key becomes that of the action that waits for one.
bool ShellOverlays::take_key(const InputEvent &event) {
    constexpr int32_t ALONE[] = {Key::SHIFT, Key::CTRL, Key::ALT, Key::META};
    if (overlay != MenuCard::KEYS || keys_card.waiting.empty() || !event.is_key_press()) return false;
    const int32_t plain = Keys::of(event);
    if (contains(ALONE, plain)) return false;
    const std::string action = std::exchange(keys_card.waiting, "");
    keys_card.note.clear();
    if (plain == Key::ESCAPE) return true;

    const int32_t key = Keys::group_of(action) == "buildings" ? Keys::chord(event) : plain;
    const Keys::Assigned result = Keys::assign(action, key);
    if (result.ok) {
        keys_card.note = Strings::format_text("keys_done", key_action_name(action), Keys::label(key));
        for (const std::string &moved : result.moved)
            keys_card.note += "  " + Strings::format_text("keys_moved", key_action_name(moved), Keys::label(Keys::code(moved)));
    } else if (result.reason == "keys_taken" && !result.moved.empty()) {
        keys_card.note = Strings::format_text("keys_taken", Keys::label(key), key_action_name(result.moved[0]));
    } else {
        keys_card.note = Strings::format_text("keys_fixed", Keys::label(key));
    }
    return true;
}
