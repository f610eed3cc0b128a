// Breaks single values of matches in full swing, as a damaged disk or a hostile host might, and gives each to a running
// match: it is refused with one line, or plays on for 100 steps and can be saved and loaded again.
//   broken_states [count=300] [first=0]     tells what did harm, with the broken member; equal numbers break equal things
// After a change of what a match saves, let some thousand be tried by a build with sanitizers.
#include <sys/resource.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>

#include "ai/match_rivals.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/state.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/scenario.h"

namespace {

// Breaks one member somewhere in an object: a number out of range, a column too short, an entry too many.
class Breaker {
public:
    explicit Breaker(uint32_t seed) : random(seed * 0x9E3779B97F4A7C15ull + 1) { salt = draw(1u << 30); }

    // "sea.cargo.units: shorter"
    template <class T> std::string break_one(T &root) {
        walk(root);  // counts the members
        chosen = draw(uint32_t(members));
        members = 0;
        walk(root);
        return what;
    }

private:
    uint32_t draw(uint32_t below) {
        random = random * 6364136223846793005ull + 1442695040888963407ull;
        return uint32_t(random >> 33) % below;
    }
    // A number near the old one, which the checks may well let through.
    template <class T> T near(T value) {
        if constexpr (std::is_floating_point_v<T>) return value * T(draw(5)) / 2 + T(draw(3)) - 1;
        else return T(uint64_t(value) + draw(7) - 3);
    }
    // The entry of a list that is walked into: the same in both walks.
    size_t one_of(size_t size) const { return salt % size; }
    void told(const std::string &how) { what = place + ": " + how; }

    template <class T> static std::string text_of(T value) {
        if constexpr (std::is_same_v<T, Vec2>) return text_of(value.x) + " " + text_of(value.z);
        else if constexpr (std::is_enum_v<T>) return std::to_string(int64_t(value));
        else return std::to_string(value);
    }

    template <class T> void spoil(T &value) {
        using Limits = std::numeric_limits<T>;
        if constexpr (std::is_same_v<T, bool>) {
            value = !value;
        } else if constexpr (std::is_enum_v<T>) {
            value = T(draw(draw(2) ? 12 : 256));
        } else if constexpr (std::is_same_v<T, Vec2>) {
            spoil(draw(2) == 0 ? value.x : value.z);
        } else if (draw(2) == 0) {
            value = near(value);
        } else if constexpr (std::is_floating_point_v<T>) {
            const T values[] = {0, -1, T(1e9), -Limits::max(), Limits::infinity(), Limits::quiet_NaN(), value + 1, -value,
                                T(draw(1000)), value * 1000, T(-1e-30), T(3e4)};
            value = values[draw(std::size(values))];
        } else {
            const T values[] = {T(0), T(-1), T(1), T(-2), T(100000), Limits::max(), Limits::min(), T(uint64_t(value) + 1), T(draw(10)),
                                T(draw(300)), T(draw(20000)), T(-int64_t(draw(100000))), T(1000000000)};
            value = values[draw(std::size(values))];
        }
    }

    template <class Column> void spoil_column(Column &column) {
        if (column.empty()) return column.emplace_back(), told("no longer empty");
        switch (draw(12)) {
            case 0: return column.pop_back(), told("shorter");
            case 1: return column.clear(), told("empty");
            case 2: return column.push_back(column.back()), told("longer");
        }
        const size_t at = draw(uint32_t(column.size())), other = draw(uint32_t(column.size()));
        if constexpr (state::plain<typename Column::value_type>) {
            if (draw(4) == 0) column[at] = column[other];
            else spoil(column[at]);
            const bool all = draw(8) == 0;
            if (all) column.assign(column.size(), typename Column::value_type(column[at]));
            told((all ? "all entries " : "entry " + std::to_string(at) + " ") + text_of(column[at]));
        } else {
            column[at] = column[other];
            told("entry " + std::to_string(at) + " is now the one at " + std::to_string(other));
        }
    }

    template <class Map> void spoil_map(Map &map) {
        auto key = map.empty() ? std::remove_cvref_t<decltype(map.begin()->key)>{} : map.keys()[one_of(size_t(map.size()))];
        if (draw(3) == 0) return map.erase(key), told("an entry less");
        auto value = map.get(key);
        if constexpr (state::plain<decltype(key)>) spoil(key);
        map[key] = std::move(value);
        told("another entry");
    }

    template <class T> void walk(T &value) {
        using I = state::Is<T>;
        if constexpr (I::memo || std::is_empty_v<T>) {
            return;
        } else if constexpr (I::unhashed) {
            walk(value.value);
        } else if constexpr (I::pair) {
            walk(value.first);
            walk(value.second);
        } else if constexpr (Listed<T>) {
            T::members(value, [&](const char *name, auto &member) {
                const size_t had = place.size();
                place += (place.empty() ? "" : ".") + std::string(name);
                walk(member);
                place.resize(had);
            });
        } else {
            const bool mine = members++ == chosen;
            if constexpr (state::plain<T>) {
                if (mine) spoil(value), told("now " + text_of(value));
            } else if constexpr (std::is_same_v<T, std::string>) {
                if (mine) value += "?", told("another text");
            } else if constexpr (std::is_same_v<T, Value>) {
                if (mine) value = Value::List{1.5, "?", -7}, told("another value");
            } else if constexpr (I::shared) {
                if (!mine) return;
                auto column = value.values();
                spoil_column(column);
                value = std::move(column);
            } else if constexpr (I::map) {
                if (mine) spoil_map(value);
                if (!value.empty()) walk(*value.find(value.keys()[one_of(size_t(value.size()))]));
            } else if constexpr (I::optional) {
                if (mine) value ? value.reset() : void(value.emplace()), told("there or not");
                if (value) walk(*value);
            } else {
                if constexpr (I::vector)
                    if (mine) spoil_column(value);
                if (!value.empty()) {
                    auto &entry = value[one_of(value.size())];
                    if constexpr (!state::plain<typename T::value_type>) walk(entry);
                    else if (I::array && mine) spoil(entry), told("another entry " + text_of(entry));
                }
            }
        }
    }

    uint32_t salt = 0;
    uint64_t random;
    int64_t members = 0, chosen = -1;
    std::string place, what;
};

// A match whose states are broken, with its rivals.
struct Running {
    std::unique_ptr<World> world;
    MatchRivals rivals;
    MatchSettings settings;
    std::string saved;
};

Running battle(int steps) {
    Value document = parse_json(read_file("tests/scenarios/all_at_once.json").value()).value();
    (*document.as<Value::Dict>())["steps"] = steps;
    Scenario scenario(document, [](const Value &) {});
    if (const std::string fault = scenario.run(); !fault.empty()) std::exit((std::puts(fault.c_str()), 2));
    Running made{std::make_unique<World>(std::move(*scenario.world)), {}, {}, {}};
    made.saved = made.rivals.save(*made.world);
    return made;
}

Running town(const Value::Dict &settings, int steps) {
    Running made;
    made.settings = MatchSettings::normalised(settings);
    made.settings.humans.clear();
    NewMatch match = create_match(made.settings, Content::shipped());
    if (!match.ok()) std::exit((std::puts("no match"), 2));
    made.world = std::move(match.world);
    made.rivals.join(*made.world, made.settings);
    for (int i = 0; i < steps; ++i) made.world->step(), made.rivals.completed(made.world->snapshot());
    made.saved = made.rivals.save(*made.world);
    return made;
}

constexpr int KINDS = 8;

// The later ones take their time.
Running match(int kind) {
    const auto rivals = [](const char *map, int start_age, int sides, const char *landscape, const char *reveal) {
        return Value::Dict{{"map", map}, {"sides", sides}, {"size", sides > 2 ? 384 : 256}, {"seed", 3 + start_age}, {"start_age", start_age}, {"end_age", 9},
                           {"levels", Value::List{"hard", "standard", "easy", "hard"}}, {"landscape", landscape}, {"reveal", reveal}, {"wildlife", "on"}};
    };
    switch (kind) {
        case 0: return battle(120);
        case 1: return town(rivals("continental", 1, 2, "temperate", "normal"), 700);
        case 2: return town(rivals("islands", 7, 2, "winter", "explored"), 700);
        case 3: return battle(613);
        case 4: return town(rivals("continental", 5, 2, "winter", "normal"), 9000);
        case 5: return town(rivals("islands", 9, 2, "temperate", "normal"), 9000);
        case 6: return town(rivals("highlands", 8, 3, "temperate", "visible"), 7000);
        default: return town(rivals("nomad", 0, 2, "temperate", "normal"), 5000);
    }
}

// Between a case's process and the one that started it.
struct Board {
    char what[300];
    int at, refused, harm;
};

std::string try_one(const Running &running, int number, Board &board) {
    const auto note = [&](const std::string &what) { std::snprintf(board.what, sizeof board.what, "%s", what.c_str()); };
    Breaker breaker(uint32_t(number) * 7919);
    World w = *running.world;
    MatchRivals rivals;
    if (!running.settings.levels.empty()) rivals.join(w, running.settings), rivals.restore(w, running.saved);
    std::string what, fault;
    if (number % 8 == 0 && !rivals.seats.empty()) {
        RivalEconomy broken = *rivals.seats[0].rival;
        note(what = "rival: " + breaker.break_one(broken));
        fault = rivals.seats[0].rival->restore(broken.save());
    } else {
        World broken = w;
        for (int more = number % 5 == 0 ? 3 : 1; more > 0; --more) what += (what.empty() ? "" : "; ") + breaker.break_one(broken);
        note(what);
        fault = w.restore(save_state(broken));
    }
    if (!fault.empty()) {
        ++board.refused;
        return fault.find('\n') == std::string::npos ? "" : "refused in several lines: " + fault;
    }
    note(what + " [it plays]");
    for (int step = 0; step < 100; ++step) {
        w.step();
        const SnapshotPtr now = w.snapshot();
        if (number % 4 == 0) rivals.completed(now);
    }
    w.state_hash();
    if (World again = w; !(fault = again.restore(w.save())).empty()) return "can't be loaded again: " + fault;
    for (const MatchRivals::Seat &seat : rivals.seats)
        if (!(fault = seat.rival->restore(seat.rival->save())).empty()) return "a rival can't be loaded again: " + fault;
    return "";
}

// Tries them one after the other in a process of its own, and begins another one behind a case that ended it.
void try_all(const Running &running, int first, int end, Board &board) {
    constexpr itimerval LONGEST{{0, 0}, {20, 0}};  // seconds of work
    for (board.at = first; board.at < end; ++board.at) {
        std::fflush(stdout);
        const pid_t child = fork();
        if (child == 0) {
            for (; board.at < end; ++board.at) {
                setitimer(ITIMER_PROF, &LONGEST, nullptr);
                const std::string harm = try_one(running, board.at, board);
                if (harm.empty()) continue;
                ++board.harm;
                std::printf("%d: %s: %s\n", board.at, board.what, harm.c_str());
                std::fflush(stdout);
            }
            std::_Exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (status == 0) return;
        ++board.harm;
        const bool endless = WIFSIGNALED(status) && WTERMSIG(status) == SIGPROF;
        std::printf("%d: %s: %s\n", board.at, board.what, endless ? "plays without end" : "ended the program");
    }
}

}  // namespace

int main(int count, char **arguments) {
    const int cases = count > 1 ? std::atoi(arguments[1]) : 300, first = count > 2 ? std::atoi(arguments[2]) : 0;
    const int kinds = cases > 1000 ? KINDS : 3;
    Board &board = *static_cast<Board *>(mmap(nullptr, sizeof(Board), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int kind = 0; kind < kinds; ++kind) try_all(match(kind), first + cases * kind / kinds, first + cases * (kind + 1) / kinds, board);
    std::printf("%d broken states: %d refused, %d did harm\n", cases, board.refused, board.harm);
    return board.harm > 0;
}
