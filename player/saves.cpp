#include "player/saves.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <map>
#include <mutex>
#include <thread>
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

// The third is where an older version left a save when it was ended at the wrong moment.
static constexpr const char *AUTOMATIC[] = {"tolvar_autosave.dat", "tolvar_autosave_earlier.dat", "tolvar_autosave.dat.new"};
static constexpr const char *SLOTS[] = {"tolvar_save.dat", "tolvar_save_2.dat", "tolvar_save_3.dat"};

std::string Saves::auto_path() { return user_path(AUTOMATIC[0]); }
std::string Saves::slot_path(int32_t slot) { return user_path(SLOTS[slot]); }

// Nothing where no file lies.
using FileTime = fs::file_time_type;
static std::optional<FileTime> written_at(const std::string &path) {
    std::error_code fault;
    const FileTime time = fs::last_write_time(path, fault);
    if (fault || !fs::is_regular_file(path, fault)) return std::nullopt;
    return time;
}

// The newest first, places without a save last.
static std::vector<std::string> automatic_paths() {
    std::vector<std::pair<std::optional<FileTime>, std::string>> places;
    for (const char *name : AUTOMATIC) places.emplace_back(written_at(user_path(name)), user_path(name));
    std::stable_sort(places.begin(), places.end(), [](const auto &a, const auto &b) { return a.first > b.first; });
    std::vector<std::string> paths;
    for (const auto &place : places) paths.push_back(place.second);
    return paths;
}

static std::vector<std::string> all_paths() {
    std::vector<std::string> paths = automatic_paths();
    for (const char *name : SLOTS) paths.push_back(user_path(name));
    return paths;
}

bool Saves::any() {
    const std::vector<std::string> paths = all_paths();
    return std::any_of(paths.begin(), paths.end(), written_at);
}

std::string Saves::info_path(const std::string &path) { return fs::path(path).replace_extension(".json").string(); }

static void write_document(const std::string &path, const Saves::Info &info) {
    write_file(Saves::info_path(path), write_json(Value::Dict{{"saved_at", info.saved_at},
                                                              {"map", info.map},
                                                              {"size", int64_t(info.size)},
                                                              {"sides", int64_t(info.sides)},
                                                              {"age", int64_t(info.age)},
                                                              {"seconds", info.seconds},
                                                              {"ages", SaveMigration::AGES},
                                                              {"match", info.match},
                                                              {"ended", info.ended}}));
}

static Saves::Info read_document(const std::string &path) {
    const Value known = parse_json(read_file(Saves::info_path(path)).value_or("")).value_or(Value());
    const auto whole = [&](const char *key, int64_t fallback, int64_t most = INT32_MAX) {
        return known[key].is_number() ? trunc_clamped(known[key].number(), -1, most) : fallback;
    };
    Saves::Info info;
    info.saved_at = whole("saved_at", 0, int64_t(1) << 40);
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

// A save as it is found by reading it whole. That is remembered until the file is another one.
namespace {
struct Look {
    FileTime written{};
    uintmax_t size = 0;
    std::string fault{};
    Saves::Info info{};  // older saves know only their map and their time
};
constexpr const char *UNREAD = "save_unread";  // the file may be readable the next time
std::map<std::string, Look> looks;
std::mutex looks_mutex;  // a save is also written in the background
}  // namespace

constexpr size_t MOST_BYTES = 16 << 20;  // of memory beside the world and the rivals, which stand in it as texts

// Of the saved world only its time, and what it takes from the program's content. All other members are passed over.
struct SavedTables {
    int64_t step_index = 0;
    CombatTables combat_tables;
    MEMBERS(step_index, combat_tables)
};

static void look_into(const std::string &bytes, Look &look) {
    SavedGame game;
    game.version = 0;
    if (!load_state(game, bytes, MOST_BYTES).empty()) return void(look.fault = "save_damaged");
    SavedTables saved;
    const CombatTables &tables = saved.combat_tables;
    const bool wild = game.settings["wildlife"].text() == "on";
    const std::shared_ptr<const Content> today = wild ? Wildlife::with_animals(Content::shipped()) : Content::shipped();
    const bool fits = load_state(saved, game.world, MOST_BYTES).empty() && tables.kinds() == today->units().count() &&
                      tables.building_count == today->buildings().count();
    if (game.version != 1 && !(game.version == SavedGame::VERSION && fits)) look.fault = "save_foreign";
    look.info = game.info;
    if (look.info.match.empty()) look.info.map = game.settings["map"].text(), look.info.seconds = saved.step_index / 10;
}

static Look dated_look(const std::string &path) {
    std::error_code ignored;
    return {.written = fs::last_write_time(path, ignored), .size = fs::file_size(path, ignored)};
}

static void remember(const std::string &path, Look look) {
    const std::lock_guard lock(looks_mutex);
    looks[path] = std::move(look);
}

static Look read_look(const std::string &path) {
    Look look = dated_look(path);
    {
        const std::lock_guard lock(looks_mutex);
        const auto known = looks.find(path);
        if (known != looks.end() && known->second.written == look.written && known->second.size == look.size) return known->second;
    }
    const std::optional<std::string> bytes = read_file(path);
    if (!bytes) return look.fault = UNREAD, look;
    look_into(*bytes, look);
    remember(path, look);
    return look;
}

// With what the document beside it says. Nothing where no save lies.
static std::optional<Look> look_at(const std::string &path) {
    if (!written_at(path)) return std::nullopt;
    Look look = read_look(path);
    const Saves::Info told = read_document(path);
    Saves::Info &info = look.info;
    const bool is_old = info.match.empty();
    if (told.seconds == info.seconds && told.map == info.map && (is_old || told.match == info.match)) {
        if (is_old) info = told;
        info.ended |= told.ended;
    }
    const auto ago = std::chrono::duration_cast<std::chrono::seconds>(FileTime::clock::now() - look.written);
    if (info.saved_at == 0) info.saved_at = int64_t(std::time(nullptr)) - ago.count();
    return look;
}

void Saves::refuse(const std::string &path) {
    Look look = look_at(path).value_or(Look());
    look.fault = "save_foreign";
    remember(path, look);
}

std::optional<Saves::Info> Saves::read_info(const std::string &path) {
    const std::optional<Look> look = look_at(path);
    return look ? std::optional(look->info) : std::nullopt;
}

std::vector<Saves::Entry> Saves::entries(bool with_auto) {
    std::vector<Entry> rows;
    const auto add = [&](const std::string &path, const std::string &slot) {
        const std::optional<Look> look = look_at(path);
        if (look) rows.push_back({path, slot, look->info, look->fault});
        else if (slot != "earlier" && slot != "oldest") rows.push_back({path, slot, std::nullopt, ""});
    };
    const std::vector<std::string> automatic = automatic_paths();
    constexpr const char *NAMES[] = {"auto", "earlier", "oldest"};
    for (size_t i = 0; with_auto && i < automatic.size(); ++i) add(automatic[i], NAMES[i]);
    for (int32_t slot = 0; slot < 3; ++slot) add(slot_path(slot), std::to_string(slot + 1));
    return rows;
}

// Copies a save into the browser's store: a page's files are gone when it is closed.
static Saves::Receipt hand_over(const std::string &path) {
    return std::atoi(Page::evaluate("Module.keep(" + write_json(Value::List{path, Saves::info_path(path)}) + ")", "0").c_str());
}

std::optional<bool> Saves::kept(Receipt receipt) {
    if (receipt == FAILED) return false;
    const std::string answer = Page::evaluate("Module.isKept(" + std::to_string(receipt) + ")", "true");
    return answer.empty() ? std::nullopt : std::optional(answer == "true");
}

// Where a match's own save may go, the best place first: over the one before, then where the least is missed. None when that
// can't be told.
static std::vector<std::string> automatic_places(int64_t begun_at, const Saves::Own &own) {
    constexpr int64_t SHORT = 300;  // seconds: a match of a moment mustn't cost the player a long one
    enum Missed : int { OWN, NOT_AT_ALL, HARDLY, MUCH };
    const auto missed = [&](const Look &save) {
        if (own(save.info)) return OWN;
        if (save.info.ended || !save.fault.empty()) return NOT_AT_ALL;
        // One that was saved since this match began is played in another window.
        return save.info.seconds < SHORT && save.info.saved_at <= begun_at ? HARDLY : MUCH;
    };
    std::multimap<std::pair<Missed, FileTime>, std::string> places;
    for (const std::string &path : automatic_paths()) {
        const std::optional<Look> save = look_at(path);
        std::error_code fault;
        if (!save && fs::status(path, fault).type() != fs::file_type::not_found) return {};
        if (save && save->fault == UNREAD) continue;
        places.emplace(save ? std::pair(missed(*save), save->written) : std::pair(NOT_AT_ALL, FileTime::max()), path);
    }
    std::vector<std::string> paths;
    for (const auto &place : places) paths.push_back(place.second);
    return paths;
}

void Saves::take_place(int64_t begun_at, const Own &own) {
    if (!Page::exists()) return;
    Value::List places;
    for (std::string &path : automatic_places(begun_at, own)) places.emplace_back(std::move(path));
    Page::evaluate("Module.takePlace(" + write_json(places) + ")");
}

static std::string automatic_place(int64_t begun_at, const Saves::Own &own, const std::string &spared) {
    const std::string taken = Page::evaluate("Module.place");
    if (!taken.empty() && taken != spared) return taken;
    for (const std::string &path : automatic_places(begun_at, own))
        if (path != spared) return path;
    return "";
}

// Locks the folder of saves, so that two running games don't choose the same place. A slow disk may need seconds for a save;
// after twenty without the lock the next one is written all the same.
namespace {
class Turn {
public:
    Turn() {
#ifndef __EMSCRIPTEN__
        std::error_code ignored;
        fs::create_directories(user_path(""), ignored);
        folder = open(user_path("").c_str(), O_RDONLY | O_CLOEXEC);
        for (int tries = 0; tries < 2000 && flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
#endif
    }
    ~Turn() {
        if (folder >= 0) close(folder);
    }
    Turn(const Turn &) = delete;

private:
    int folder = -1;
};
}  // namespace

// After the clock was set back, the newest save still has to be the one that was written last.
static void date_after_others(const std::string &path) {
    const std::optional<FileTime> own = written_at(path);
    std::optional<FileTime> newest = own;
    for (const std::string &other : all_paths()) newest = std::max(newest, written_at(other));
    std::error_code ignored;
    if (newest != own) fs::last_write_time(path, *newest + std::chrono::seconds(1), ignored);
}

static Saves::Receipt write_packed(const std::string &path, const std::string &packed, const Saves::Info &info, const Saves::Own &own,
                                   const std::string &spared = "") {
    const Turn turn;
    const std::string place = path == Saves::auto_path() ? automatic_place(info.begun_at, own, spared) : path;
    if (place.empty() || !write_file(place, packed)) {
        warn("The match couldn't be saved: " + path + " can't be written. A save that was there before is untouched");
        return Saves::FAILED;
    }
    date_after_others(place);
    Look look = dated_look(place);
    look.info = info;
    remember(place, look);
    write_document(place, info);
    return hand_over(place);
}

Saves::Receipt Saves::write(const std::string &path, SavedGame game, const Info &info, const Own &own, const std::string &spared) {
    game.info = info;
    return write_packed(path, save_state(game), info, own, spared);
}

void Saves::end_match(const Own &own) {
    for (const std::string &path : automatic_paths()) {
        std::optional<Info> info = read_info(path);
        if (!info || info->ended || !own(*info)) continue;
        info->ended = true;
        write_document(path, *info);
        hand_over(path);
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
    if (!written_at(path)) {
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
    const std::optional<Look> look = look_at(path);
    if (!game || !game->settings.is<Value::Dict>() || !look || !look->fault.empty()) return {};
    Value::Dict parameters = game->settings.dict();
    parameters["load_from"] = path;
    return parameters;
}

std::string Saves::latest() {
    std::vector<std::string> paths = all_paths();
    const auto second = [](const std::string &path) {
        return std::chrono::floor<std::chrono::seconds>(written_at(path).value_or(FileTime::min()).time_since_epoch());
    };
    std::stable_sort(paths.begin(), paths.end(), [&](const auto &a, const auto &b) { return second(a) > second(b); });
    for (const std::string &path : paths)
        if (const std::optional<Look> look = look_at(path); look && look->fault.empty() && !look->info.ended) return path;
    return "";
}

Value::Dict Saves::continue_parameters() { return parameters_for(latest()); }

// A save that is written down a few milliseconds at a time.
class BackgroundSave::Work {
public:
    Work(std::string path, SavedGame game, std::unique_ptr<World> world, Saves::Own own)
        : path(std::move(path)), game(std::move(game)), world(std::move(world)), own(std::move(own)) {}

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
            receipt = write_packed(path, packed, game.info, own);
            return true;
        }
        return false;
    }
    Saves::Receipt receipt = Saves::FAILED;

private:
    std::string path;
    SavedGame game;
    std::unique_ptr<World> world;
    Saves::Own own;
    state::Writer writer;
    int next = 0;  // member of the world
    std::string packed;
};

BackgroundSave::BackgroundSave() = default;
BackgroundSave::~BackgroundSave() { finish(); }

void BackgroundSave::start(const std::string &path, SavedGame game, std::unique_ptr<World> world, const Saves::Info &info,
                           Saves::Own own) {
    finish();
    game.info = info;
    work = std::make_unique<Work>(path, std::move(game), std::move(world), std::move(own));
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
    else while (work && !work->go_on()) {}
    work = nullptr;
}
