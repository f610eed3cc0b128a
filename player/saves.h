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

namespace Saves {
// What a list of saves tells.
struct Info {
    int64_t saved_at = 0;                    // seconds of the system's clock
    int64_t begun_at = 0;                    // when its player began this match, or went on with it
    std::string map;                         // its kind; empty when nothing is known
    int32_t size = 0, sides = 0;
    int32_t age = -1;                        // of the local side
    int64_t seconds = -1;                    // of game time
    std::string match;                       // the same for all saves of one match
    bool ended = false;                      // it was won or lost: nobody wants to continue it
    bool operator==(const Info &) const = default;
    MEMBERS(saved_at, begun_at, map, size, sides, age, seconds, match, ended)
};
}  // namespace Saves

// A match as it lies in a file.
struct SavedGame {
    static constexpr int32_t VERSION = 2;
    int32_t version = VERSION;
    Saves::Info info;
    Value settings;                            // the launch parameters that make this match again
    std::string world;                         // as World::save() gives it, with its map
    OrderedMap<int32_t, std::string> rivals;   // by seat
    MatchStats stats;
    ControlGroups groups;                      // of the local player
    MEMBERS(version, info, settings, world, rivals, stats, groups)
};

// The files in which matches wait: three slots for the player, and three places that the game fills by itself.
//
// A save is one file, which says itself what is in it and is replaced in one move. The game's own save of a match goes over
// the one before, that of a new match to the place that is missed least. Nothing is ever moved aside or removed. So whatever
// fails, and whenever the program is ended, each place holds the old save or the new one.
//
// The document beside a save repeats what the save says of itself. Only that a match has ended stands in the document alone,
// since the save is written by then; it is ignored when the document belongs to another save than the one beside it.
namespace Saves {
std::string auto_path();                     // the first of the game's own places
std::string slot_path(int32_t slot);         // 0 to 2
bool any();

std::string info_path(const std::string &path);
std::optional<Info> read_info(const std::string &path);  // nothing when there is no such save

struct Entry {
    std::string path, slot;                  // "auto", "earlier", "oldest", "1", "2", "3"
    std::optional<Info> info;
    std::string fault;                       // the text that says why it can't be loaded, "" when it can
    bool exists() const { return info.has_value(); }
    bool loads() const { return exists() && fault.empty(); }
};
std::vector<Entry> entries(bool with_auto);  // the game's own first: the newest, and others where there are some

// What has become of a save. In a page the browser needs a moment to keep it, and nothing else outlives the page.
using Receipt = int32_t;
inline constexpr Receipt FAILED = -1;
std::optional<bool> kept(Receipt receipt);   // nothing as long as nobody knows

// A whole save, or FAILED with all as it was. For auto_path() a place is chosen, which isn't the `spared` one; `own` knows the
// saves that this one makes needless: of the same match, or the one from which it went on.
using Own = std::function<bool(const Info &)>;
Receipt write(const std::string &path, SavedGame game, const Info &info, const Own &own, const std::string &spared = "");
// A match begins. In a page it takes its place now: windows that are closed in the same instant can't agree any more.
void take_place(int64_t begun_at, const Own &own);
std::optional<SavedGame> read(const std::string &path);
void refuse(const std::string &path);        // its match turned out to be unplayable
void end_match(const Own &own);              // its automatic saves aren't continued any more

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
    void start(const std::string &path, SavedGame game, std::unique_ptr<World> world, const Saves::Info &info, Saves::Own own);
    std::optional<Saves::Receipt> poll();  // every frame: goes on, and tells when it is done
    void finish();                         // waits for it

private:
    class Work;
    std::unique_ptr<Work> work;
    std::future<void> running;
};
