/*
 * Turns match settings into one entry a side and decides which of the map's start places each side
 * gets. The entries come first, since the seating reads their teams; start_places then works out a
 * permutation and seat_starts applies it to the map. No clock or global generator is used, so
 * equal input gives equal seating.
 */
#include "sim/setup/seat_setup.h"

#include <numeric>

#include "mapgen/generator.h"
#include "sim/setup/match_settings.h"

std::vector<SeatEntry> SeatSetup::build_players(const MatchSettings &s) {
    // The colour that a player chose for himself is known to his own machine alone: with several people only the list
    // of all colours counts.
    const int32_t wish = s.humans.size() > 1 ? -1 : s.colour;
    std::vector<SeatEntry> players(size_t(s.sides));
    for (int32_t seat = 0; seat < s.sides; ++seat) {
        SeatEntry &entry = players[size_t(seat)];
        const bool human = s.is_human(seat);
        entry.kind = human ? "human" : "computer";
        entry.level = human ? "standard" : s.levels[size_t(seat)];
        entry.team = s.teams.empty() ? seat : s.teams[size_t(seat)];
        entry.start_age = s.start_age;
        entry.end_age = s.end_age;
        // A full list of colours goes before the single wish. Otherwise, with human 0 wishing for
        // 3, seat 0 gets 3 and seat 3 gets 0.
        if (!s.colours.empty()) entry.colour = s.colours[size_t(seat)];
        else if (wish >= 0 && wish < MatchSettings::COLOURS && seat == s.human) entry.colour = wish;
        else if (wish == seat) entry.colour = s.human;  // the two swap
        else entry.colour = seat;
    }
    return players;
}

std::vector<int32_t> SeatSetup::start_places(const std::vector<SeatEntry> &players, const std::string &mode, int64_t seed) {
    std::vector<int32_t> order;
    const int32_t count = int32_t(players.size());
    if (mode == "random") {
        constexpr int64_t PRIME = 2147483647;  // of a plain multiplicative generator: the same draws on every machine
        order.resize(players.size());
        std::iota(order.begin(), order.end(), 0);
        // Multiplying unsigned lets a huge seed wrap instead of overflowing. The result is brought
        // into 1 to PRIME - 1, since a state of 0 would stay 0 for ever.
        int64_t state = int64_t(uint64_t(seed) * 7919 + 17) % (PRIME - 1);
        if (state < 0) state += PRIME - 1;
        ++state;
        for (int32_t i = count - 1; i > 0; --i) {
            // For four places fair is 2147483644, so the states 2147483645 and 2147483646 are
            // drawn again.
            const int64_t fair = (PRIME - 1) / (i + 1) * (i + 1);  // what is above would favour the low places
            do state = state * 48271 % PRIME;
            while (state > fair);
            std::swap(order[size_t(i)], order[size_t((state - 1) % (i + 1))]);
        }
    } else {
        std::vector<uint8_t> seated(players.size());
        for (int32_t first = 0; first < count; ++first)
            for (int32_t seat = first; seat < count; ++seat)
                if (!seated[size_t(seat)] && players[size_t(seat)].team == players[size_t(first)].team) {
                    seated[size_t(seat)] = 1;
                    order.push_back(seat);
                }
    }
    // The inverse of order, which lists seats by place: teams 1, 2, 2, 1 give order 0, 3, 1, 2 and
    // places 0, 2, 3, 1.
    std::vector<int32_t> places(players.size());
    for (int32_t place = 0; place < count; ++place) places[size_t(order[size_t(place)])] = place;
    return places;
}

void SeatSetup::seat_starts(MapData &map, const std::vector<SeatEntry> &players, const std::string &mode, int64_t seed) {
    if (map.starts.size() < players.size()) return;
    // A copy, because the loop overwrites starts that later seats may still have to read.
    const std::vector<Vec2> made = map.starts;
    const std::vector<int32_t> places = start_places(players, mode, seed);
    for (size_t seat = 0; seat < places.size(); ++seat) map.starts[seat] = made[size_t(places[seat])];
}

std::vector<int32_t> SeatSetup::island_teams(const MatchSettings &s) {
    std::vector<int32_t> teams = s.teams;
    if (teams.empty()) {
        teams.resize(size_t(s.sides));
        std::iota(teams.begin(), teams.end(), 0);
    }
    return Generator::team_sizes(teams);
}
