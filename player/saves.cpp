#include "player/saves.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/numbers.h"
#include "engine/core/state.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "sim/setup/match_settings.h"
#include "sim/setup/save_migration.h"
#include "sim/world.h"

namespace fs = std::filesystem;

std::string Saves::auto_path() { return user_path(AUTOSAVE); }
std::string Saves::slot_path(int32_t slot) { return user_path(SLOTS[slot]); }

std::vector<std::string> Saves::all_paths() {
    std::vector<std::string> paths{auto_path()};
    for (const char *slot : SLOTS) paths.push_back(user_path(slot));
    return paths;
}

static bool exists(const std::string &path) {
    std::error_code ignored;
    return !path.empty() && fs::is_regular_file(path, ignored);
}

// To the second.
using FileTime = std::chrono::time_point<fs::file_time_type::clock, std::chrono::seconds>;
static std::optional<FileTime> written_at(const std::string &path) {
    std::error_code fault;
    const fs::file_time_type time = fs::last_write_time(path, fault);
    if (fault || !exists(path)) return std::nullopt;
    return std::chrono::time_point_cast<std::chrono::seconds>(time);
}

bool Saves::any() { return !latest().empty(); }

std::string Saves::info_path(const std::string &path) { return fs::path(path).replace_extension(".json").string(); }

void Saves::write_info(const std::string &path, const Info &info) {
    write_file(info_path(path), write_json(Value::Dict{{"saved_at", info.saved_at},
                                                       {"map", info.map},
                                                       {"size", int64_t(info.size)},
                                                       {"sides", int64_t(info.sides)},
                                                       {"age", int64_t(info.age)},
                                                       {"seconds", info.seconds},
                                                       {"ages", SaveMigration::AGES}}));
}

std::optional<Saves::Info> Saves::read_info(const std::string &path) {
    const std::optional<FileTime> written = written_at(path);
    if (!written) return std::nullopt;
    const std::optional<Value> document = parse_json(read_file(info_path(path)).value_or(""));
    const Value known = document.value_or(Value());
    Info info;
    const auto ago = std::chrono::duration_cast<std::chrono::seconds>(fs::file_time_type::clock::now() - *written);
    const auto whole = [&](const char *key, int64_t fallback, int64_t most = INT32_MAX) {
        return known[key].is_number() ? trunc_clamped(known[key].number(), -1, most) : fallback;
    };
    info.saved_at = whole("saved_at", int64_t(std::time(nullptr)) - ago.count(), int64_t(1) << 40);
    info.map = known["map"].text();
    info.size = int32_t(whole("size", 0));
    info.sides = int32_t(whole("sides", 0));
    info.seconds = whole("seconds", -1);
    info.age = int32_t(whole("age", -1));
    if (SaveMigration::counts_old_ages(known)) info.age = SaveMigration::age(info.age);
    return info;
}

std::vector<Saves::Entry> Saves::entries(bool with_auto) {
    std::vector<Entry> rows;
    if (with_auto) rows.push_back({auto_path(), "auto", read_info(auto_path())});
    for (int32_t slot = 0; slot < 3; ++slot)
        rows.push_back({slot_path(slot), std::to_string(slot + 1), read_info(slot_path(slot))});
    return rows;
}

static bool write_packed(const std::string &path, const std::string &packed, const Saves::Info &info) {
    if (!write_file(path, packed)) {
        warn("The match couldn't be saved: " + path + " can't be written. A save that was there before is untouched");
        return false;
    }
    Saves::write_info(path, info);
    Page::evaluate("Module.keepUserFolder()");  // only the browser's database outlives the page
    return true;
}

bool Saves::write(const std::string &path, const SavedGame &game, const Info &info) { return write_packed(path, save_state(game), info); }

// Saves of the first version count eight ages. Their world is moved when a match takes it over.
static void move_ages(SavedGame &game) {
    const auto moved = [](double old) { return SaveMigration::age(int32_t(trunc_clamped(old, -1, 100))); };
    Value::Dict settings = game.settings.dict();
    for (const char *key : {"start_age", "end_age"}) {
        if (!settings.contains(key) && std::string_view(key) == "end_age") continue;
        settings[key] = int64_t(moved(double(whole_number(settings[key]).value_or(0))));
    }
    game.settings = std::move(settings);
    for (MatchStats::Seat &seat : game.stats.seats) {
        for (std::pair<int32_t, int32_t> &reached : seat.ages) reached.first = moved(reached.first);
        for (float &age : seat.samples[MatchStats::AGE]) age = float(moved(age));
    }
}

constexpr size_t MOST_BYTES = 16 << 20;  // of memory beside the world and the rivals, which stand in it as texts

std::optional<SavedGame> Saves::read(const std::string &path) {
    if (!exists(path)) {
        if (!path.empty()) warn("There is no saved game " + path);
        return std::nullopt;
    }
    SavedGame game;
    game.version = 0;
    const std::string fault = load_state(game, read_file(path).value_or(""), MOST_BYTES);
    if (fault.empty() && game.version == 1) move_ages(game);
    if (fault.empty() && (game.version == 1 || game.version == SavedGame::VERSION)) return game;
    warn("Saved game refused: " + path + ": " + (fault.empty() ? "of another version" : fault));
    return std::nullopt;
}

Value::Dict Saves::parameters_for(const std::string &path) {
    const std::optional<SavedGame> game = read(path);
    if (!game || !game->settings.is<Value::Dict>()) return {};
    Value::Dict parameters = game->settings.dict();
    parameters["load_from"] = path;
    return parameters;
}

std::string Saves::latest() {
    std::string newest;
    std::optional<FileTime> newest_time;
    for (const std::string &path : all_paths()) {
        const std::optional<FileTime> time = written_at(path);
        if (!time || (newest_time && *time <= *newest_time)) continue;
        newest = path;
        newest_time = time;
    }
    return newest;
}

Value::Dict Saves::continue_parameters() { return parameters_for(latest()); }

// A save that is written down a few milliseconds at a time.
class BackgroundSave::Work {
public:
    Work(std::string path, SavedGame game, std::unique_ptr<World> world, Saves::Info info)
        : path(std::move(path)), game(std::move(game)), world(std::move(world)), info(std::move(info)) {}

    // True when it is done.
    bool go_on() {
        constexpr int64_t PART_USEC = 3000;
        const int64_t began = microseconds();
        if (world) {
            if (writer.write_some(*world, next, [&] { return microseconds() - began >= PART_USEC; })) world = nullptr;
        } else if (game.world.empty()) {
            game.world = state::sealed(writer.finish());
        } else if (packed.empty()) {
            packed = save_state(game);
        } else {
            write_packed(path, packed, info);
            return true;
        }
        return false;
    }

private:
    std::string path;
    SavedGame game;
    std::unique_ptr<World> world;
    Saves::Info info;
    state::Writer writer;
    int next = 0;        // member of the world
    std::string packed;
};

BackgroundSave::BackgroundSave() = default;
BackgroundSave::~BackgroundSave() { finish(); }

void BackgroundSave::start(const std::string &path, SavedGame game, std::unique_ptr<World> world, const Saves::Info &info) {
    finish();
    work = std::make_unique<Work>(path, std::move(game), std::move(world), info);
#ifndef __EMSCRIPTEN__
    running = std::async(std::launch::async, [this] {
        while (!work->go_on()) {}
    });
#endif
}

void BackgroundSave::poll() {
    if (!work) return;
    const bool done = running.valid() ? running.wait_for(std::chrono::seconds(0)) == std::future_status::ready : work->go_on();
    if (done) running = {}, work = nullptr;
}

void BackgroundSave::finish() {
    if (running.valid()) running.get();
    else
        while (work && !work->go_on()) {}
    work = nullptr;
}
