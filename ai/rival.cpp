#include "ai/rival.h"

#include "mapgen/v2_maps.h"
#include "sim/setup/match_settings.h"

std::vector<RivalSeat> rival_seats(const MatchSettings &s) {
    std::vector<RivalSeat> seats;
    for (int32_t player = 0; player < s.sides; ++player) {
        if (s.is_human(player) || s.levels[size_t(player)] == "none") continue;
        RivalSeat seat;
        seat.player = player;
        seat.level = s.levels[size_t(player)];
        seat.first_step = 1 + int64_t(seats.size());
        seat.seed = s.seed;
        if (size_t(player) < s.personalities.size()) {
            const std::string &asked = s.personalities[size_t(player)];
            seat.personality = asked.empty() ? "none" : asked;
        }
        seat.map = V2Maps::resolve_type(s.map, s.seed);
        seat.start_age = s.start_age;
        seats.push_back(std::move(seat));
    }
    return seats;
}
