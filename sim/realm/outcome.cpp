#include "sim/realm/outcome.h"

#include "sim/world.h"

bool has_won(const World &world, const Snapshot &now, int32_t seat) {
    const MatchState &m = now.match;
    const bool out = size_t(seat) < m.out.size() && m.out[size_t(seat)];
    // The winner may have fallen together with his last enemy.
    return m.winner >= 0 && (seat == m.winner || (!out && !world.hostile(m.winner, seat)));
}

std::vector<Outcome> outcomes(const World &world, const Snapshot &now, int32_t local_player, const MatchStats &stats) {
    std::vector<Outcome> rows;
    for (int32_t seat = 0; seat < int32_t(now.match.players.size()); ++seat) {
        const SeatEntry &entry = now.match.players[size_t(seat)];
        if (entry.kind == "wild") continue;
        Outcome row;
        row.seat = seat;
        row.name = seat == local_player ? "You" : "Rival " + std::to_string(seat + 1);
        row.level = entry.level;
        row.out = size_t(seat) < now.match.out.size() && now.match.out[size_t(seat)];
        row.winner = has_won(world, now, seat);
        row.ally = seat != local_player && !world.hostile(local_player, seat);
        const std::string told = size_t(seat) < stats.seats.size() ? stats.seats[size_t(seat)].why_out : "";
        row.reason = row.winner ? "winner" : !row.out ? "running" : told.empty() ? "conquest" : told == "resign" ? "resignation" : told;
        rows.push_back(std::move(row));
    }
    return rows;
}
