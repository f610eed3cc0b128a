#pragma once
#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "engine/core/value.h"
#include "player/selection.h"
#include "sim/realm/match_stats.h"

class World;

// A match as it lies in a file.
struct SavedGame {
    static constexpr int32_t VERSION = 2;
    int32_t version = VERSION;
    Value settings;                            // the launch parameters that make this match again
    std::string world;                         // as World::save() gives it, with its map
    OrderedMap<int32_t, std::string> rivals;   // by seat
    MatchStats stats;
    ControlGroups groups;                      // of the local player
    MEMBERS(version, settings, world, rivals, stats, groups)
};

// The files in which matches wait: three slots for the player, and two that the game fills by itself. Beside each lies a
// small document that says what is in it, so that a list of saves needs no save to be read.
namespace Saves {
inline constexpr const char *AUTOSAVE = "tolvar_autosave.dat";
inline constexpr const char *EARLIER = "tolvar_autosave_earlier.dat";  // of another match, until the new one has lasted
inline constexpr const char *SLOTS[] = {"tolvar_save.dat", "tolvar_save_2.dat", "tolvar_save_3.dat"};

std::string auto_path();
std::string slot_path(int32_t slot);         // 0 to 2
std::vector<std::string> all_paths();        // those of the game first
bool any();

struct Info {
    int64_t saved_at = 0;                    // seconds of the system's clock
    std::string map;                         // its kind; empty when nothing is known
    int32_t size = 0, sides = 0;
    int32_t age = -1;                        // of the local side
    int64_t seconds = -1;                    // of game time
    std::string match;                       // the same for all saves of one match
    bool ended = false;                      // it was won or lost later: nobody wants to continue it
    bool operator==(const Info &) const = default;
};
std::string info_path(const std::string &path);
void write_info(const std::string &path, const Info &info);
std::optional<Info> read_info(const std::string &path);  // nothing when there is no such save

struct Entry {
    std::string path, slot;                  // "auto", "earlier", "1", "2", "3"
    std::optional<Info> info;
    std::string fault;                       // the text that says why it can't be loaded, "" when it can
    bool exists() const { return info.has_value(); }
    bool loads() const { return exists() && fault.empty(); }
};
std::vector<Entry> entries(bool with_auto);  // that of an earlier match only when there is one

// What has become of a save. In a page the browser needs a moment to keep it, and nothing else outlives the page.
using Receipt = int32_t;
inline constexpr Receipt FAILED = -1;
std::optional<bool> kept(Receipt receipt);   // nothing as long as nobody knows

// A whole save, or FAILED with the old one untouched. The game's own save goes over that of another match only when that
// one is outdated; else the other is kept as the earlier one.
using Outdated = std::function<bool(const Info &)>;
Receipt write(const std::string &path, const SavedGame &game, const Info &info, const Outdated &outdated);
std::optional<SavedGame> read(const std::string &path);
void refuse(const std::string &path);        // its match turned out to be unplayable
void end_match(const Outdated &of_match);    // its own saves aren't continued any more

// The launch parameters that play a save on; empty when there is none, or none that loads.
Value::Dict parameters_for(const std::string &path);
std::string latest();                        // the newest save that can be continued, or ""
Value::Dict continue_parameters();
}  // namespace Saves

// Writes saves beside the running match, one at a time: in a thread, or in a page a little in every frame.
class BackgroundSave {
public:
    BackgroundSave();
    ~BackgroundSave();
    // The world is the save's own copy.
    void start(const std::string &path, SavedGame game, std::unique_ptr<World> world, const Saves::Info &info, Saves::Outdated outdated);
    std::optional<Saves::Receipt> poll();  // every frame: goes on, and tells when it is done
    void finish();                         // waits for it

private:
    class Work;
    std::unique_ptr<Work> work;
    std::future<void> running;
};
