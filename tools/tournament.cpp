// Rivals play whole matches against each other, without a window and several at a time:
//
//     tournament --levels=hard,standard --seeds=1-10 --swap --jobs=3
//     tournament --map=islands,plains --size=384 --levels=standard,standard,easy --age=bronze --minutes=90
//     tournament --mixed=100 --jobs=4
//     tournament --mixed=100 --seeds=1016,1029,1050-1059 --saves
//
// A match is a line: who won after how many minutes, how often somebody moved farther in a step than he can run, when each
// side reached its ages, what its army did, and what looks stuck. The last line sums them up. With --swap each seed is played
// twice, with the seats exchanged; with --mixed kind, size, sides, levels and age change from match to match, and --seeds
// plays only some of them. With --saves each match is saved every half a minute, and has to go on alike once loaded.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <sstream>
#include <string>
#include <vector>

#include <sys/wait.h>
#include <unistd.h>

#include "ai/match_rivals.h"
#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "engine/core/json.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/match_settings.h"
#include "sim/world.h"

namespace {

constexpr int64_t MINUTE = 600;  // steps
constexpr int64_t SAME_AGE_MINUTES = 25, IDLE_ARMY_MINUTES = 15, STILL_SHIP_MINUTES = 15, IDLE_CITIZEN_MINUTES = 5;

struct Game {
    std::string map;
    int64_t size = 256, seed = 1;
    std::vector<std::string> levels;
    std::string age = "stone";
    int64_t minutes = 90;
    bool digest = false, saves = false;
};

std::vector<std::string> split(const std::string &text) {
    std::vector<std::string> parts;
    std::stringstream stream(text);
    for (std::string part; std::getline(stream, part, ',');) parts.push_back(part);
    return parts;
}

// "3,7-9": 3, 7, 8, 9.
std::vector<int64_t> numbers(const std::string &text) {
    std::vector<int64_t> all;
    for (const std::string &part : split(text)) {
        const size_t dash = part.find('-');
        const int64_t first = std::atoll(part.c_str()), last = dash == std::string::npos ? first : std::atoll(part.c_str() + dash + 1);
        for (int64_t number = first; number <= last; ++number) all.push_back(number);
    }
    return all;
}

std::vector<Game> mixed_games(int64_t count, const Game &pattern) {
    static constexpr std::string_view MAPS =
        "continental,islands,highlands,team_islands,coast,plains,mediterranean,forest,great_rivers,arena,nomad,black_forest,gold_rush";
    static constexpr std::string_view SIDES[] = {"hard,standard", "standard,easy",     "standard,hard,easy",
                                                 "hard,hard",     "standard,standard", "hard,standard,hard,standard",
                                                 "easy,hard",     "easy,easy",         "easy,standard,standard"};
    const std::vector<std::string> maps = split(std::string(MAPS)), &ages = Content::shipped()->ages().ids;
    std::vector<Game> games;
    for (int64_t i = 0; i < count; ++i) {
        Game game = pattern;
        game.seed = 1000 + i;
        game.map = maps[size_t(i) % maps.size()];
        game.levels = split(std::string(SIDES[size_t(i) % std::size(SIDES)]));
        game.size = game.levels.size() > 2 || i % 4 == 0 ? 384 : 256;
        game.age = ages[size_t(i + i / int64_t(ages.size())) % ages.size()];
        games.push_back(game);
    }
    return games;
}

// Watches one side, a look a minute, for what a player would shake his head at.
class Watch {
public:
    void look(const Snapshot &s, const RivalEconomy &rival) {
        const int32_t player = rival.player;
        const Content::Table &units = rival.content().units();
        int32_t citizens = 0, idle_citizens = 0, hidden = 0, soldiers = 0, idle_soldiers = 0, ships = 0;
        Vec2 ship_places;
        for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
            if (!s.alive[slot] || s.owner[slot] != player) continue;
            const std::string &role = units.text(s.type[slot], "role");
            const bool idle = s.idle[slot];  // soldiers keep the task of their last order
            if (role == "citizen") ++citizens, idle_citizens += idle, hidden += s.match.task[slot] == Task::SHELTER;
            else if (role == "transport" || role == "warship") ++ships, ship_places += s.position(slot);
            else if (role != "scout" && role != "fishing_boat") ++soldiers, idle_soldiers += idle;
        }
        most_soldiers = std::max(most_soldiers, soldiers);
        int64_t buildings = 0;
        for (int32_t slot = 0; slot < s.buildings.count(); ++slot) buildings += s.buildings.alive[slot] && s.buildings.owner[slot] == player;
        left = {{"citizens", int64_t(citizens)}, {"soldiers", int64_t(soldiers)}, {"idle", int64_t(idle_soldiers)}, {"ships", int64_t(ships)}, {"buildings", buildings}};
        if (s.step % (5 * MINUTE) == 0) growth.push_back(Value::List{int64_t(citizens), int64_t(soldiers)});
        const int32_t age = s.match.age[size_t(player)];
        if (ages.empty() || age != reached) {
            ages.push_back(int64_t(s.step / MINUTE));
            reached = age;
        }
        const bool last_age = age + 1 >= rival.content().ages().count();
        if (!last_age && s.step / MINUTE - ages.back() == SAME_AGE_MINUTES) note(s, "stays in " + rival.content().ages().ids[size_t(age)]);
        count(s, idle_army, soldiers >= 12 && idle_soldiers * 10 >= soldiers * 9, IDLE_ARMY_MINUTES, "idle army");
        count(s, still_ships, ships > 0 && ship_places == last_places, STILL_SHIP_MINUTES, "ships lie still");
        count(s, idle_people, citizens >= 6 && idle_citizens * 3 >= citizens, IDLE_CITIZEN_MINUTES, "idle citizens");
        last_places = ship_places;
        hiding += citizens > 0 && hidden * 2 >= citizens;
        by_sea += rival.sea_invasion;
        turtles += rival.controller.turtle.active;
    }

    Value::Dict account(const Snapshot &s, const RivalEconomy &rival) const {
        const Controller &plans = rival.controller;
        Value::List reached_at, notes, waves;
        for (const int64_t minute : ages) reached_at.push_back(minute);
        for (const std::string &text : stuck) notes.push_back(text);
        int64_t gathered = 0;
        for (const Waves::Report &wave : plans.waves.departures) {
            gathered += wave.arrived * 10 >= wave.size * 9;
            waves.push_back(Value::List{wave.step / MINUTE, int64_t(wave.size)});
        }
        return {{"level", rival.level}, {"character", rival.personality}, {"out", s.match.out[size_t(rival.player)] != 0},
                {"age", rival.content().ages().ids[size_t(reached)]}, {"ages_at", reached_at}, {"growth", growth}, {"people", int64_t(s.match.population[size_t(rival.player)])},
                {"most_soldiers", int64_t(most_soldiers)}, {"waves", waves}, {"gathered", gathered}, {"turned_home", int64_t(plans.waves.retreats.size())},
                {"raids", int64_t(plans.raids.sent)}, {"bells", int64_t(plans.defence.bells)}, {"all_clears", int64_t(plans.defence.all_clears)},
                {"minutes_by_sea", by_sea}, {"minutes_turtling", turtles}, {"minutes_hiding", hiding},
                {"landings", int64_t(plans.naval.invasion.landings)}, {"left", left}, {"stuck", notes}};
    }

private:
    void note(const Snapshot &s, const std::string &what) { stuck.push_back(what + " at " + std::to_string(s.step / MINUTE)); }
    void count(const Snapshot &s, int64_t &minutes, bool so, int64_t most, const char *what) {
        minutes = so ? minutes + 1 : 0;
        if (minutes == most) note(s, what);
    }

    std::vector<int64_t> ages;
    Value::Dict left;    // at the last look
    Value::List growth;  // citizens and soldiers, every five minutes
    std::vector<std::string> stuck;
    int32_t reached = -1, most_soldiers = 0;
    int64_t by_sea = 0, turtles = 0, hiding = 0, idle_army = 0, still_ships = 0, idle_people = 0;
    Vec2 last_places;
};

// Finds who moved farther in a step than he can run.
class Hops {
public:
    int64_t count = 0;
    Value::List farthest;  // minute, kind, metres more than it can go

    void look(const World &w) {
        for (int32_t i = 0; i < w.slot_count(); ++i) {
            if (i >= int32_t(before.size()) || !w.alive[i] || before[size_t(i)].generation != w.generation[i]) continue;
            const Place &was = before[size_t(i)];  // he may have got a slower weapon since
            const double more = double(w.position(i).distance_to(was.at)) - std::max(was.speed, w.movement.walking_speed(w, i)) * DT;
            if (more < 0.01) continue;
            ++count;
            if (more <= most) continue;
            most = more;
            farthest = {w.step_index / MINUTE, w.content().units().ids[size_t(w.type[i])], more};
        }
        before.resize(size_t(w.slot_count()));
        for (int32_t i = 0; i < w.slot_count(); ++i) before[size_t(i)] = {w.alive[i] ? w.generation[i] : -1, w.position(i), w.movement.walking_speed(w, i)};
    }

private:
    struct Place {
        int32_t generation = -1;
        Vec2 at;
        double speed = 0.0;
    };
    std::vector<Place> before;
    double most = 0.0;
};

// What is wrong with a match that was saved now: it isn't loaded, or goes on otherwise.
std::string wrong_save(const World &world) {
    constexpr int STEPS = 40;
    World played = world, loaded = world;
    const std::string fault = loaded.restore(world.save());
    if (!fault.empty()) return fault;
    for (int i = 0; i < STEPS; ++i) {
        played.step();
        loaded.step();
        if (played.state_hash() == loaded.state_hash()) continue;
        std::string wrong = "after " + std::to_string(i + 1) + " steps these differ:";
        const std::vector<World::Part> parts = played.state_parts(), others = loaded.state_parts();
        for (size_t k = 0; k < parts.size(); ++k)
            if (parts[k].digest != others[k].digest) wrong += " " + parts[k].name;
        return wrong;
    }
    return "";
}

Value play(const Game &game) {
    const std::shared_ptr<const Content> &content = Content::shipped();
    Value::List levels;
    for (const std::string &level : game.levels) levels.push_back(level);
    MatchSettings settings = MatchSettings::normalised(
        {{"map", game.map}, {"size", game.size}, {"seed", game.seed}, {"sides", int64_t(levels.size())}, {"levels", levels}, {"wildlife", "on"},
         {"start_age", int64_t(content->ages().index_of(game.age))}, {"end_age", int64_t(content->ages().count() - 1)}});
    if (const std::string_view reason = settings.validate(content->ages().count()).reason; !reason.empty())
        stop("The game refuses such a match: " + std::string(reason));
    settings.humans.clear();
    const std::optional<MapData> map = make_map(settings);
    if (!map) stop("No such map: " + game.map);

    World world = World::create(*map, world_settings(settings, content));
    MatchRivals rivals;
    rivals.join(world, settings);
    std::vector<Watch> watches(rivals.seats.size());
    Hops hops;
    Value::List wrong_saves;
    SnapshotPtr snapshot;
    do {
        world.step();
        hops.look(world);
        snapshot = world.snapshot();
        rivals.completed(snapshot);
        if (game.saves && snapshot->step % (MINUTE / 2) == 0)
            if (const std::string wrong = wrong_save(world); !wrong.empty()) wrong_saves.push_back(std::to_string(snapshot->step) + ": " + wrong);
        if (snapshot->step % MINUTE == 0)
            for (size_t i = 0; i < watches.size(); ++i)
                if (!snapshot->match.out[i]) watches[i].look(*snapshot, *rivals.seats[i].rival);
    } while (snapshot->match.winner < 0 && snapshot->step < game.minutes * MINUTE);

    const int32_t winner = snapshot->match.winner;
    Value::List sides;
    for (size_t i = 0; i < watches.size(); ++i) sides.push_back(watches[i].account(*snapshot, *rivals.seats[i].rival));
    Value::Dict line{{"map", game.map}, {"size", game.size}, {"seed", game.seed}, {"age", game.age}, {"winner", int64_t(winner)},
                     {"level", winner < 0 ? "" : game.levels[size_t(winner)]}, {"minutes", snapshot->step / MINUTE}, {"hops", hops.count}, {"farthest_hop", hops.farthest}, {"sides", std::move(sides)}};
    if (game.digest) line["digest"] = world.state_hash();
    if (game.saves) line["wrong_saves"] = std::move(wrong_saves);
    return line;
}

// Each match in a process of its own: one that crashes takes no other with it.
struct Running {
    pid_t process = -1;
    std::FILE *file = nullptr;
    const Game *game = nullptr;
};

Value result_of(const Running &running, bool well) {
    std::string text;
    std::rewind(running.file);
    for (int c; (c = std::fgetc(running.file)) != EOF;) text += char(c);
    std::fclose(running.file);
    if (const std::optional<Value> line = parse_json(text); line && well) return *line;
    return Value::Dict{{"map", running.game->map}, {"seed", running.game->seed}, {"crashed", true}};
}

template <class Tell> void play_all(const std::vector<Game> &games, size_t jobs, Tell &&tell) {
    std::vector<Running> running;
    for (size_t next = 0; next < games.size() || !running.empty();) {
        if (next < games.size() && running.size() < jobs) {
            const Game &game = games[next++];
            Running one{-1, std::tmpfile(), &game};
            one.process = fork();
            if (one.process < 0) {  // the page's build has but one process
                tell(play(game));
                std::fclose(one.file);
                continue;
            }
            if (one.process == 0) {
                std::fputs(write_json(play(game)).c_str(), one.file);
                std::fflush(one.file);
                _exit(0);
            }
            running.push_back(one);
            continue;
        }
        int status = 0;
        const pid_t ended = wait(&status);
        const auto at = std::find_if(running.begin(), running.end(), [&](const Running &each) { return each.process == ended; });
        if (at == running.end()) continue;
        tell(result_of(*at, WIFEXITED(status) && WEXITSTATUS(status) == 0));
        running.erase(at);
    }
}

}  // namespace

int main(int count, char **words) {
    std::string maps = "continental", levels = "hard,standard", seeds;
    Game pattern;
    bool swap = false;
    size_t jobs = 1;
    int64_t mixed = 0;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const size_t equals = word.find('=');
        const std::string name = word.substr(0, equals), value = equals == std::string::npos ? "" : word.substr(equals + 1);
        if (name == "--map") maps = value;
        else if (name == "--size") pattern.size = std::atoll(value.c_str());
        else if (name == "--levels") levels = value;
        else if (name == "--seeds") seeds = value;
        else if (name == "--age") pattern.age = value;
        else if (name == "--minutes") pattern.minutes = std::atoll(value.c_str());
        else if (name == "--jobs") jobs = size_t(std::max(1, std::atoi(value.c_str())));
        else if (name == "--mixed") mixed = std::atoll(value.c_str());
        else if (name == "--digest") pattern.digest = true;
        else if (name == "--saves") pattern.saves = true;
        else if (name == "--swap") swap = true;
        else stop("tournament doesn't know " + word);
    }
    std::vector<Game> games = mixed_games(mixed, pattern);
    if (const std::vector<int64_t> some = numbers(seeds); !some.empty())
        std::erase_if(games, [&](const Game &game) { return !contains(some, game.seed); });
    for (const std::string &map : split(mixed > 0 ? "" : maps))
        for (const int64_t seed : numbers(seeds.empty() ? "1-10" : seeds)) {
            pattern.seed = seed;
            pattern.map = map;
            pattern.levels = split(levels);
            games.push_back(pattern);
            std::reverse(pattern.levels.begin(), pattern.levels.end());
            if (swap) games.push_back(pattern);
        }

    OrderedMap<std::string, int64_t> wins;
    int64_t undecided = 0, crashed = 0, stuck = 0, minutes = 0;
    play_all(games, jobs, [&](const Value &line) {
        std::puts(write_json(line).c_str());
        std::fflush(stdout);
        minutes += line["minutes"].integer();
        if (line["crashed"].boolean()) ++crashed;
        else if (line["winner"].integer(-1) < 0) ++undecided;
        else ++wins[line["level"].text()];
        for (const Value &side : line["sides"].list()) stuck += int64_t(side["stuck"].list().size());
    });
    Value::Dict won;
    for (const auto &entry : wins) won[entry.key] = entry.value;
    std::puts(write_json(Value::Dict{{"matches", int64_t(games.size())}, {"won", won}, {"undecided", undecided}, {"crashed", crashed},
                                     {"stuck", stuck}, {"mean_minutes", minutes / std::max<int64_t>(1, int64_t(games.size()))}}).c_str());
}
