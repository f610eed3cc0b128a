#include "player/saves.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <map>
#include <utility>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/numbers.h"
#include "engine/core/state.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "sim/setup/match_settings.h"
#include "sim/setup/save_migration.h"
#include "sim/setup/wildlife.h"
#include "sim/world.h"

namespace fs = std::filesystem;

std::string Saves::auto_path() { return user_path(AUTOSAVE); }
std::string Saves::slot_path(int32_t slot) { return user_path(SLOTS[slot]); }

std::vector<std::string> Saves::all_paths() {
    std::vector<std::string> paths{auto_path(), user_path(EARLIER)};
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

bool Saves::any() {
    const std::vector<std::string> paths = all_paths();
    return std::any_of(paths.begin(), paths.end(), exists);
}

std::string Saves::info_path(const std::string &path) { return fs::path(path).replace_extension(".json").string(); }

void Saves::write_info(const std::string &path, const Info &info) {
    const Value::Dict document{{"saved_at", info.saved_at},
                               {"map", info.map},
                               {"size", int64_t(info.size)},
                               {"sides", int64_t(info.sides)},
                               {"age", int64_t(info.age)},
                               {"seconds", info.seconds},
                               {"ages", SaveMigration::AGES},
                               {"match", info.match},
                               {"ended", info.ended}};
    // The old one would tell of another save.
    if (!write_file(info_path(path), write_json(document))) std::remove(info_path(path).c_str());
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
    info.match = known["match"].text();
    info.ended = known["ended"].boolean();
    return info;
}

// Whether a save can be loaded is found by reading it, and remembered until the file is another one.
namespace {
struct Known {
    fs::file_time_type time;
    uintmax_t size;
    std::string fault;
};
std::map<std::string, Known> known_faults;
}  // namespace

static Known seen(const std::string &path, std::string fault) {
    std::error_code ignored;
    return {fs::last_write_time(path, ignored), fs::file_size(path, ignored), std::move(fault)};
}

constexpr size_t MOST_BYTES = 16 << 20;  // of memory beside the world and the rivals, which stand in it as texts

// Of the saved world only what it takes from the program's content. All other members are passed over.
struct SavedTables {
    CombatTables combat_tables;
    MEMBERS(combat_tables)
};

static std::string found_fault(const std::string &path) {
    SavedGame game;
    game.version = 0;
    if (!load_state(game, read_file(path).value_or(""), MOST_BYTES).empty()) return "save_damaged";
    if (game.version == 1) return "";
    SavedTables saved, today;
    const bool wild = game.settings["wildlife"].text() == "on";
    today.combat_tables.compile(*(wild ? Wildlife::with_animals(Content::shipped()) : Content::shipped()), true);
    const bool fits = load_state(saved, game.world, MOST_BYTES).empty() && saved.combat_tables.kinds() == today.combat_tables.kinds() &&
                      saved.combat_tables.building_count == today.combat_tables.building_count;
    return game.version == SavedGame::VERSION && fits ? "" : "save_foreign";
}

static std::string fault_of(const std::string &path) {
    const auto known = known_faults.find(path);
    const Known now = seen(path, "");
    if (known != known_faults.end() && known->second.time == now.time && known->second.size == now.size) return known->second.fault;
    return (known_faults[path] = seen(path, found_fault(path))).fault;
}

void Saves::refuse(const std::string &path) { known_faults[path] = seen(path, "save_foreign"); }

std::vector<Saves::Entry> Saves::entries(bool with_auto) {
    std::vector<Entry> rows;
    const auto add = [&](const std::string &path, const std::string &slot) {
        rows.push_back({path, slot, read_info(path), exists(path) ? fault_of(path) : ""});
    };
    if (with_auto) add(auto_path(), "auto");
    if (with_auto && exists(user_path(EARLIER))) add(user_path(EARLIER), "earlier");
    for (int32_t slot = 0; slot < 3; ++slot) add(slot_path(slot), std::to_string(slot + 1));
    return rows;
}

// Only the browser's own store outlives a page. It gets these saves as they are now, or hears that they are gone.
static Saves::Receipt hand_over(const std::vector<std::string> &saves) {
    Value::List files;
    for (const std::string &path : saves) files.insert(files.end(), {path, Saves::info_path(path)});
    return std::atoi(Page::evaluate("Module.keep(" + write_json(files) + ")", "0").c_str());
}

std::optional<bool> Saves::kept(Receipt receipt) {
    if (receipt == FAILED) return false;
    const std::string answer = Page::evaluate("Module.isKept(" + std::to_string(receipt) + ")", "true");
    return answer.empty() ? std::nullopt : std::optional(answer == "true");
}

// A match of a few seconds mustn't cost the player a long one: that goes to the earlier place, if no other is there yet
// that has lasted as long. A damaged one takes no sound one's place. True when the earlier place has changed.
static bool make_room(const Saves::Outdated &outdated) {
    constexpr int64_t SHORT = 300;  // seconds
    const std::string now = Saves::auto_path(), earlier = user_path(Saves::EARLIER);
    const std::optional<Saves::Info> there = Saves::read_info(now), before = Saves::read_info(earlier);
    const auto is_needed = [&](const std::optional<Saves::Info> &info) { return info && !info->ended && !outdated(*info); };
    const auto is_sound = [](const std::string &path) { return found_fault(path).empty(); };  // reads it: asked last
    std::error_code ignored;
    if (is_needed(there) && (!is_needed(before) || !is_sound(earlier) || (there->seconds >= SHORT && is_sound(now)))) {
        fs::rename(now, earlier, ignored);
        fs::rename(Saves::info_path(now), Saves::info_path(earlier), ignored);
        return true;
    }
    if (!before || is_needed(before)) return false;
    fs::remove(earlier, ignored);
    fs::remove(Saves::info_path(earlier), ignored);
    return true;
}

// After the clock was set back, the newest save still has to be the one that was written last.
static void date_after_others(const std::string &path) {
    std::optional<FileTime> newest = written_at(path);
    const std::optional<FileTime> own = newest;
    for (const std::string &other : Saves::all_paths())
        if (other != path) newest = std::max(newest, written_at(other));
    std::error_code ignored;
    if (newest != own) fs::last_write_time(path, *newest + std::chrono::seconds(1), ignored);
}

// Which saves have changed, the new one last; none when it can't be written.
static std::vector<std::string> write_packed(const std::string &path, const std::string &packed, const Saves::Info &info,
                                             const Saves::Outdated &outdated) {
    const bool automatic = path == Saves::auto_path();
    const std::string fresh = automatic ? path + ".new" : path;  // nothing makes room for it before it is there
    bool written = write_file(fresh, packed), moved = false;
    if (automatic && written) {
        moved = make_room(outdated);
        written = std::rename(fresh.c_str(), path.c_str()) == 0;
    }
    if (!written) {
        warn("The match couldn't be saved: " + path + " can't be written. A save that was there before is untouched");
        return {};
    }
    date_after_others(path);
    Saves::write_info(path, info);
    if (moved) return {user_path(Saves::EARLIER), path};
    return {path};
}

Saves::Receipt Saves::write(const std::string &path, const SavedGame &game, const Info &info, const Outdated &outdated) {
    const std::vector<std::string> changed = write_packed(path, save_state(game), info, outdated);
    return changed.empty() ? FAILED : hand_over(changed);
}

void Saves::end_match(const Outdated &of_match) {
    for (const std::string &path : {auto_path(), user_path(EARLIER)}) {
        std::optional<Info> info = read_info(path);
        if (!info || info->ended || !of_match(*info)) continue;
        info->ended = true;
        write_info(path, *info);
        hand_over({path});
    }
}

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
    if (!game || !game->settings.is<Value::Dict>() || !fault_of(path).empty()) return {};
    Value::Dict parameters = game->settings.dict();
    parameters["load_from"] = path;
    return parameters;
}

std::string Saves::latest() {
    std::string newest;
    std::optional<FileTime> newest_time;
    for (const std::string &path : all_paths()) {
        const std::optional<FileTime> time = written_at(path);
        if (!time || (newest_time && *time <= *newest_time) || read_info(path).value_or(Info()).ended || !fault_of(path).empty()) continue;
        newest = path;
        newest_time = time;
    }
    return newest;
}

Value::Dict Saves::continue_parameters() { return parameters_for(latest()); }

// A save that is written down a few milliseconds at a time.
class BackgroundSave::Work {
public:
    Work(std::string path, SavedGame game, std::unique_ptr<World> world, Saves::Info info, Saves::Outdated outdated)
        : path(std::move(path)), game(std::move(game)), world(std::move(world)), info(std::move(info)), outdated(std::move(outdated)) {}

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
        } else if (!written) {
            changed = write_packed(path, packed, info, outdated);
            written = true;
            return changed.empty();
        } else if (in_a_hurry || changed.size() == 1) {
            receipt = hand_over(changed);
            return true;
        } else if (receipt == Saves::FAILED) {  // a page takes ten milliseconds for each: first the one that made room
            receipt = hand_over({changed.front()});
        } else if (const std::optional<bool> safe = Saves::kept(receipt)) {
            if (!*safe) return true;  // else the new one would take the place of the only one there
            changed.erase(changed.begin());
        }
        return false;
    }
    Saves::Receipt receipt = Saves::FAILED;
    bool in_a_hurry = false;  // nobody waits for the browser's answers

private:
    std::string path;
    SavedGame game;
    std::unique_ptr<World> world;
    Saves::Info info;
    Saves::Outdated outdated;
    state::Writer writer;
    int next = 0;        // member of the world
    std::string packed;
    bool written = false;
    std::vector<std::string> changed;  // saves that the page's store lacks
};

BackgroundSave::BackgroundSave() = default;
BackgroundSave::~BackgroundSave() { finish(); }

void BackgroundSave::start(const std::string &path, SavedGame game, std::unique_ptr<World> world, const Saves::Info &info,
                           Saves::Outdated outdated) {
    finish();
    work = std::make_unique<Work>(path, std::move(game), std::move(world), info, std::move(outdated));
#ifndef __EMSCRIPTEN__
    running = std::async(std::launch::async, [this] {
        while (!work->go_on()) {}
    });
#endif
}

std::optional<Saves::Receipt> BackgroundSave::poll() {
    if (!work) return std::nullopt;
    const bool done = running.valid() ? running.wait_for(std::chrono::seconds(0)) == std::future_status::ready : work->go_on();
    if (!done) return std::nullopt;
    running = {};
    return std::exchange(work, nullptr)->receipt;
}

void BackgroundSave::finish() {
    if (running.valid()) running.get();
    else if (work) {
        work->in_a_hurry = true;
        while (!work->go_on()) {}
    }
    work = nullptr;
}
