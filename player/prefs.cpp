#include "player/prefs.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/scene/signal.h"
#include "sim/setup/save_migration.h"

namespace {

constexpr const char *FILE_NAME = "tolvar_prefs.json";
constexpr const char *PAGE_KEY = "velkorin.prefs.v1";

constexpr const char *CHOICES[] = {"sides",          "human",  "levels", "map", "size",           "start_age",
                                   "end_age",        "population_cap",   "colour", "resource_level", "teams"};

std::optional<Value> document, testing;  // as last read or written
int64_t revision = 0;
Signal<std::string_view, const Value &> chosen;

Value parsed(std::string_view text) {
    std::optional<Value> value = text.empty() ? std::nullopt : parse_json(text);
    return value && value->is<Value::Dict>() ? std::move(*value) : Value(Value::Dict());
}

const Value &read() {
    static const Value EMPTY{Value::Dict()};
    if (!Prefs::active()) return EMPTY;
    if (document) return *document;
    return *(document = parsed(Page::exists() ? Page::stored(PAGE_KEY) : read_file(user_path(FILE_NAME)).value_or("")));
}

void write(std::string_view member, Value value) {
    if (!Prefs::active()) return;
    Value::Dict next = read().dict();
    next[member] = std::move(value);
    document = Value(std::move(next));
    if (testing) return;
    const std::string text = write_json(*document);
    if (Page::exists()) Page::store(PAGE_KEY, text);
    else write_file(user_path(FILE_NAME), text);
}

// The choice that a stored value means: a number the nearest, anything else itself. Nothing when it is of another kind.
std::optional<Value> fitting(const Prefs::Setting &setting, const Value &value) {
    if (!setting.first.is<double>()) return contains(setting.values, value) ? std::optional(value) : std::nullopt;
    if (!value.is_number()) return {};
    const auto away = [&](const Value &choice) { return std::abs(value.number() - choice.number()); };
    return *std::min_element(setting.values.begin(), setting.values.end(), [&](const Value &a, const Value &b) { return away(a) < away(b); });
}

template <class T> std::vector<Value> listed(const T &values) { return std::vector<Value>(std::begin(values), std::end(values)); }

}  // namespace

// In the order in which they are offered. The title of each is a text of its own: "opt_ui_scale".
const std::vector<Prefs::Setting> &Prefs::settings() {
    static const std::vector<Value> SWITCHED{false, true}, LEVELS = listed(VOLUMES);
    static const std::vector<std::string> OFF_ON{"off", "on"}, LOUD{"volume_0", "volume_25", "volume_50", "volume_75", "volume_100"};
    static const std::vector<Setting> ROWS{
        {"ui_scale", 1.25, listed(UI_SCALES), {"ui_scale_100", "ui_scale_125", "ui_scale_150"}, Setting::BESIDES_PHONES},
        {"music", 1.0, LEVELS, LOUD},
        {"effects", 1.0, LEVELS, LOUD},
        {"voices", 1.0, LEVELS, LOUD},
        {"fullscreen", false, SWITCHED, OFF_ON},
        {"window_size", 0.0, listed(WINDOW_SIZES), {"window_0", "window_1", "window_2", "window_3"}, Setting::ON_THE_DESKTOP},
        {"edge_pan", true, SWITCHED, OFF_ON, Setting::BESIDES_PHONES},
        {"camera_speed", 1.0, listed(CAMERA_SPEEDS), {"camera_60", "camera_100", "camera_150"}},
        {"graphics", "auto", listed(GRAPHICS), {"graphics_auto", "graphics_low", "graphics_medium", "graphics_high"}},
        {"frame_cap", 0.0, listed(FRAME_CAPS), {"frame_cap_0", "frame_cap_60", "frame_cap_120", "frame_cap_unlimited"}},
        {"show_fps", false, {false, true, "details"}, {"off", "on", "fps_details"}},
        {"safe_colours", false, SWITCHED, OFF_ON},
        {"primer_fog", true, {true, false}, {"fog_primer", "fog_dark"}},
    };
    return ROWS;
}

int Prefs::Setting::selected(const Value &options) const {
    // The browser may have left the full screen by itself.
    const Value now = key == "fullscreen" && Page::exists() ? Value(Page::is_fullscreen()) : options[key];
    const auto at = std::find(values.begin(), values.end(), now);
    return at == values.end() ? 0 : int(at - values.begin());
}

bool Prefs::active() { return testing || Window::has_display(); }

Value Prefs::options() {
    const Value &stored = read()["options"];
    const auto stands_for = [&](std::string_view key) -> const Value & {
        if (!stored[key].is_null()) return stored[key];
        const bool old = stored["music"].is_null() && stored["effects"].is_null();
        if (old && (key == "music" || key == "effects")) return stored["volume"];
        return key == "voices" ? stored["effects"] : stored[key];
    };
    Value::Dict result;
    for (const Setting &row : settings()) result[row.key] = fitting(row, stands_for(row.key)).value_or(row.first);
    return result;
}

Value Prefs::set_option(std::string_view key, const Value &value) {
    Value::Dict next = options().dict();
    if (Value *known = next.find(key)) *known = value;
    write("options", next);
    const Value now = options();
    chosen.emit(key, now);
    return now;
}

void Prefs::follow(const Node &node, std::vector<std::string_view> keys, std::function<void(const Value &)> act) {
    act(options());
    chosen.connect(node, [keys = std::move(keys), act = std::move(act)](std::string_view key, const Value &now) {
        if (contains(keys, key)) act(now);
    });
}

const Value &Prefs::keys() {
    static const Value NONE{Value::Dict()};
    const Value &stored = read()["keys"];
    return stored.is<Value::Dict>() ? stored : NONE;
}

int64_t Prefs::keys_revision() { return revision; }

void Prefs::set_keys(Value::Dict changed) {
    ++revision;
    write("keys", std::move(changed));
}

// A whole number cut from any number; nothing for the rest.
static std::optional<int64_t> whole(const Value &value) {
    if (!value.is_number() || !(std::abs(value.number()) < 1e15)) return {};
    return int64_t(value.number());
}

Value Prefs::choices() {
    const Value &stored = read()["choices"];
    const bool old = SaveMigration::counts_old_ages(stored);
    Value::Dict result;
    for (const std::string_view key : CHOICES) {
        const Value &value = stored[key];
        if (value.is_null()) continue;
        if (key == "map" || key == "resource_level") {
            result[key] = value.is<std::string>() ? value : Value(write_json(value));
        } else if (key == "levels" || key == "teams") {
            if (!value.is<Value::List>()) continue;
            Value::List list;
            for (const Value &entry : value.list()) list.push_back(key == "teams" ? Value(whole(entry).value_or(0)) : Value(entry.text()));
            result[key] = std::move(list);
        } else if (std::optional<int64_t> number = whole(value)) {
            const bool age = key == "start_age" || key == "end_age";
            if (age && old && *number >= 0 && *number < SaveMigration::AGES) number = SaveMigration::age(int32_t(*number));
            result[key] = *number;
        }
    }
    return result;
}

void Prefs::set_choices(const Value &settings) {
    Value::Dict kept;
    for (const char *key : CHOICES)
        if (!settings[key].is_null()) kept[key] = settings[key];
    kept["ages"] = SaveMigration::AGES;
    write("choices", std::move(kept));
}

void Prefs::use_document(std::string_view text) {
    testing = document = parsed(text);
    ++revision;
}

std::string Prefs::written() { return document ? write_json(*document) : ""; }
