#include "ai/rival_turn.h"

#include "engine/core/check.h"

Rival *RivalTurn::of(int32_t player) const {
    for (const Seat &seat : seats)
        if (seat.player == player) return seat.rival.get();
    return nullptr;
}

void RivalTurn::join(int32_t player, std::unique_ptr<Rival> rival) {
    ASSERT(rival, "a seat without a rival stays out of the turn");
    if (thinking() && waiting[next] == player) in_thought = false;  // the new one begins afresh
    kept.clear();
    for (Seat &seat : seats)
        if (seat.player == player) return void(seat.rival = std::move(rival));
    seats.push_back({player, std::move(rival)});
}

void RivalTurn::begin(const SnapshotPtr &ended) {
    snapshot = ended;
    const std::vector<uint8_t> &out = snapshot->match.out;
    std::erase_if(seats, [&](const Seat &seat) { return size_t(seat.player) < out.size() && out[size_t(seat.player)]; });
    waiting.clear();
    for (const Seat &seat : seats) waiting.push_back(seat.player);
    next = 0;
    in_thought = false;
    kept.clear();
}

bool RivalTurn::think(const Rival::Pause &pause) {
    for (; next < waiting.size(); ++next) {
        Rival *rival = of(waiting[next]);
        in_thought = !(in_thought ? rival->resume(pause) : rival->completed(snapshot, channel, pause));
        if (in_thought) return false;
        if (save_due) kept[waiting[next]] = rival->save();
    }
    snapshot = nullptr;  // its buffers can be used again
    return true;
}

void RivalTurn::forget() {
    waiting.clear();
    next = 0;
    in_thought = false;
    kept.clear();
    snapshot = nullptr;
}

std::string RivalTurn::saved(const Seat &seat) const {
    const std::string *known = kept.find(seat.player);
    return known ? *known : seat.rival->save();
}
