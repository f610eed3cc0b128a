#include "player/keys.h"

#include "engine/core/contains.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "player/prefs.h"

struct Row {
    const char *action;
    const char *group;
    int32_t key;
};

static constexpr int32_t CTRL = Key::CTRL_FLAG;
static const Row ACTIONS[] = {
    {"menu", "game", Key::F(10)},
    {"pause", "game", Key::PAUSE},
    {"home", "find", Key::HOME},
    {"alert", "find", Key::SPACE},
    {"idle_citizen", "find", Key::PERIOD},
    {"idle_soldier", "find", Key::COMMA},
    {"all_soldiers", "find", 'I'},
    {"pan_left", "camera", 'A'},
    {"pan_right", "camera", 'D'},
    {"pan_up", "camera", 'W'},
    {"pan_down", "camera", 'S'},
    {"zoom_in", "camera", Key::PAGE_UP},
    {"zoom_out", "camera", Key::PAGE_DOWN},
    {"attack_move", "orders", 'F'},
    {"patrol", "orders", 'P'},
    {"explore", "orders", 'O'},
    {"guard", "orders", 'J'},
    {"stop", "orders", 'H'},
    {"delete", "orders", Key::DELETE},
    {"move_in", "orders", 'G'},
    {"repair", "orders", 'M'},
    {"unload", "orders", 'U'},
    {"rally", "orders", 'L'},
    {"bell", "orders", 'K'},
    {"advance", "orders", 'N'},
    {"grid_0", "grid", 'Q'},
    {"grid_1", "grid", 'E'},
    {"grid_2", "grid", 'R'},
    {"grid_3", "grid", 'T'},
    {"grid_4", "grid", 'Y'},
    {"grid_5", "grid", 'Z'},
    {"grid_6", "grid", 'X'},
    {"grid_7", "grid", 'C'},
    {"grid_8", "grid", 'V'},
    {"grid_9", "grid", 'B'},
    {"find_barracks", "buildings", CTRL | 'B'},
    {"find_archery_range", "buildings", CTRL | 'A'},
    {"find_stable", "buildings", CTRL | 'S'},
    {"find_siege_workshop", "buildings", CTRL | 'K'},
    {"find_dock", "buildings", CTRL | 'D'},
    {"find_tank_factory", "buildings", CTRL | 'E'},
    {"find_airfield", "buildings", CTRL | 'F'},
    {"find_naval_yard", "buildings", CTRL | 'Y'},
};

// Their meaning is built in elsewhere: menus, control groups, panning and zooming that always work.
static constexpr int32_t FIXED[] = {Key::ESCAPE, Key::ENTER, Key::KEYPAD_ENTER, Key::TAB, Key::SHIFT, Key::CTRL,
                                    Key::ALT, Key::META, Key::CAPS_LOCK, Key::KEYPAD_PLUS, Key::KEYPAD_MINUS,
                                    Key::EQUAL, Key::MINUS, Key::LEFT, Key::RIGHT, Key::UP, Key::DOWN};

const Keys::Bindings &Keys::defaults() {
    static const Bindings made = [] {
        Bindings map;
        for (const Row &row : ACTIONS) map[row.action] = row.key;
        return map;
    }();
    return made;
}

std::string_view Keys::group_of(std::string_view action) {
    for (const Row &row : ACTIONS)
        if (action == row.action) return row.group;
    return "";
}

std::vector<std::string> Keys::actions_in(std::string_view group) {
    std::vector<std::string> found;
    for (const Row &row : ACTIONS)
        if (group == row.group) found.push_back(row.action);
    return found;
}

bool Keys::clash(std::string_view a, std::string_view b) {
    const std::string_view one = group_of(a), other = group_of(b);
    const auto shares = [](std::string_view group) { return group == "orders" || group == "grid"; };
    return one == other || !shares(one) || !shares(other);
}

bool Keys::fixed(int32_t key) {
    key &= ~CTRL;
    return key == Key::NONE || (key >= '0' && key <= '9') || contains(FIXED, key);
}

bool Keys::valid(const Bindings &map) {
    for (const auto &a : map) {
        if (fixed(a.value)) return false;
        for (const auto &b : map)
            if (&a != &b && a.value == b.value && clash(a.key, b.key)) return false;
    }
    return true;
}

// What the player changed, over the defaults. One entry that doesn't fit is undone alone; a set that still doesn't hold
// together is ignored whole.
static Keys::Bindings merged(const Value &stored) {
    Keys::Bindings map = Keys::defaults();
    std::vector<std::string> changed;
    for (const Value::Entry &entry : stored.dict())
        if (int32_t *key = map.find(entry.key); key && entry.value.is_number() && std::abs(entry.value.number()) < 1e9) {
            *key = int32_t(entry.value.number());
            changed.push_back(entry.key);
        }
    const auto is_changed = [&](const std::string &action) { return contains(changed, action); };
    for (const std::string &action : changed) {
        int32_t &key = *map.find(action);
        bool fits = !Keys::fixed(key);
        for (const auto &other : map) fits = fits && (other.value != key || is_changed(other.key) || !Keys::clash(action, other.key));
        if (!fits) key = *Keys::defaults().find(action);
    }
    return Keys::valid(map) ? map : Keys::defaults();
}

const Keys::Bindings &Keys::bindings() {
    static Bindings map;
    static int64_t revision = -1;
    static bool active = false;
    if (revision != Prefs::keys_revision() || active != Prefs::active()) {
        map = merged(Prefs::keys());
        revision = Prefs::keys_revision();
        active = Prefs::active();
    }
    return map;
}

int32_t Keys::code(std::string_view action) { return bindings().get(std::string(action), Key::NONE); }
int32_t Keys::grid(int32_t slot) { return code("grid_" + std::to_string(slot)); }

int32_t Keys::of(const InputEvent &event) { return event.key != Key::NONE ? event.key : event.letter; }
int32_t Keys::chord(const InputEvent &event) { return of(event) | (event.ctrl || event.meta ? CTRL : 0); }
bool Keys::held_modifier(const InputEvent &event) { return event.ctrl || event.meta || event.alt; }

std::string Keys::find_action(const InputEvent &event) {
    const int32_t key = chord(event);
    for (const std::string &action : actions_in("buildings"))
        if (code(action) == key) return action;
    return "";
}

std::string_view Keys::found_building(std::string_view find_action) {
    return group_of(find_action) == "buildings" ? find_action.substr(5) : std::string_view();
}

static void store(const Keys::Bindings &map) {
    Value::Dict changed;
    for (const auto &entry : map)
        if (entry.value != *Keys::defaults().find(entry.key)) changed[entry.key] = entry.value;
    Prefs::set_keys(std::move(changed));
}

Keys::Assigned Keys::assign(std::string_view name, int32_t key) {
    Bindings map = bindings();
    const std::string action(name);
    int32_t *own = map.find(action);
    if (!own) return {false, "keys_unknown", {}};
    if (fixed(key)) return {false, "keys_fixed", {}};
    if (*own == key) return {true, "", {}};
    Assigned result;
    const int32_t former = *own;
    for (auto &entry : map)
        if (entry.key != action && entry.value == key && clash(entry.key, action)) {
            result.moved.push_back(entry.key);
            entry.value = former;
        }
    *own = key;
    if (!valid(map)) return {false, "keys_taken", result.moved};
    store(map);
    result.ok = true;
    return result;
}

void Keys::reset() { store(defaults()); }

bool Keys::is_default() {
    for (const auto &entry : bindings())
        if (entry.value != *defaults().find(entry.key)) return false;
    return true;
}

std::string Keys::label(int32_t key) {
    if (key & CTRL) return "Ctrl+" + label(key & ~CTRL);
    if (key == Key::PAGE_UP) return "PgUp";
    if (key == Key::PAGE_DOWN) return "PgDn";
    constexpr int32_t NAMED[] = {Key::PERIOD, Key::COMMA, Key::SPACE, Key::DELETE, Key::LEFT, Key::RIGHT,
                                 Key::UP, Key::DOWN, Key::BACKSPACE, Key::INSERT, Key::END};
    const bool named = contains(NAMED, key);
    // A browser doesn't tell what the player's keyboard prints on its keys.
    const std::string printed = named || Page::exists() ? "" : Key::label(key);
    return printed.empty() ? Key::name(key) : printed;
}

std::vector<std::string> Keys::help_labels() {
    const auto joined = [](const std::vector<std::string> &actions, size_t from, size_t to) {
        std::string text;
        for (size_t i = from; i < to; ++i) text += (i > from ? " " : "") + label(code(actions[i]));
        return text;
    };
    std::vector<std::string> labels{label(code("menu")), label(code("pause")),
                                    joined({"pan_up", "pan_left", "pan_down", "pan_right"}, 0, 4),
                                    joined({"zoom_in", "zoom_out"}, 0, 2)};
    for (const char *action : {"home", "alert", "all_soldiers", "idle_citizen", "idle_soldier", "delete", "attack_move",
                               "patrol", "explore", "guard", "stop", "move_in", "repair", "rally", "bell", "advance"})
        labels.push_back(label(code(action)));
    const std::vector<std::string> grid = actions_in("grid"), finders = actions_in("buildings");
    labels.push_back(joined(grid, 0, 5) + " / " + joined(grid, 5, 10));
    std::string found = label(code(finders[0]));
    for (size_t i = 1; i < 5; ++i) {
        const std::string next = label(code(finders[i]));
        found += " " + (next.starts_with("Ctrl+") ? next.substr(5) : next);
    }
    labels.push_back(found);
    return labels;
}
