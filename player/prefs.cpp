#include "player/prefs.h"

#include <cmath>
#include <optional>
#include <span>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "sim/setup/save_migration.h"

namespace {

constexpr const char *FILE_NAME = "tolvar_prefs.json";
constexpr const char *PAGE_KEY = "velkorin.prefs.v1";

struct Row {
    const char *key;
    Value fallback;
    std::span<const double> steps;
};
const Row OPTIONS[] = {
    {"ui_scale", 1.25, Prefs::UI_SCALES},     {"music", 1.0, Prefs::VOLUMES},
    {"effects", 1.0, Prefs::VOLUMES},         {"voices", 1.0, Prefs::VOLUMES},
    {"fullscreen", false, {}},                {"window_size", 0.0, Prefs::WINDOW_SIZES},
    {"edge_pan", true, {}},                   {"camera_speed", 1.0, Prefs::CAMERA_SPEEDS},
    {"graphics", "auto", {}},                 {"show_fps", false, {}},
    {"frame_cap", 0.0, Prefs::FRAME_CAPS},    {"safe_colours", false, {}},
    {"primer_fog", true, {}},
};
constexpr const char *CHOICES[] = {"sides",          "human",  "levels", "map", "size",           "start_age",
                                   "end_age",        "population_cap",   "colour", "resource_level", "teams"};

std::optional<Value> document, testing;  // as last read or written
int64_t revision = 0;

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

// Nothing for a value of another kind than the option's.
std::optional<Value> fitting(const Row &row, const Value &value) {
    if (row.fallback.is<double>()) {
        if (!value.is_number()) return {};
        double nearest = row.steps[0];
        for (const double step : row.steps)
            if (std::abs(value.number() - step) < std::abs(value.number() - nearest)) nearest = step;
        return nearest;
    }
    if (row.fallback.is<std::string>()) {
        for (const char *level : Prefs::GRAPHICS)
            if (value == Value(level)) return value;
        return {};
    }
    const bool details = std::string_view(row.key) == "show_fps" && value == Value("details");
    return value.is<bool>() || details ? std::optional(value) : std::nullopt;
}

}  // namespace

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
    for (const Row &row : OPTIONS) result[row.key] = fitting(row, stands_for(row.key)).value_or(row.fallback);
    return result;
}

Value Prefs::set_option(std::string_view key, const Value &value) {
    Value::Dict next = options().dict();
    if (Value *known = next.find(key)) *known = value;
    write("options", next);
    return options();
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
