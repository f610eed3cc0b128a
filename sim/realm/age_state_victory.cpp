#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "sim/realm/age_state.h"
#include "sim/world.h"

namespace {

constexpr const char *COSTED_PIECES[] = {"wall", "gate"};
// What a side that is out loses in a step; all such sides together.
constexpr int32_t UNITS_A_STEP = 20, BUILDINGS_A_STEP = 2;

}  // namespace

int64_t AgeState::score_of(int32_t age, int32_t population, int32_t buildings, double stock) {
    return int64_t(100) * age + int64_t(2) * population + int64_t(10) * buildings + int64_t(std::floor(stock / 100.0));
}

std::vector<AgeState::Worth> AgeState::building_parts(const Content &content, const Buildings &b, int32_t seats) {
    std::vector<double> pieces(size_t(content.buildings().count()), -1.0);  // what a wall or gate cost; others: below 0
    for (const char *id : COSTED_PIECES) {
        const int32_t kind = content.buildings().index_of(id);
        if (kind < 0) continue;
        double sum = 0.0;
        for (const Value::Entry &amount : content.buildings().row(kind)["cost"].dict()) sum += amount.value.number();
        pieces[size_t(kind)] = sum;
    }
    std::vector<Worth> worth(static_cast<size_t>(seats));
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.working(i) || b.owner[i] < 0 || b.owner[i] >= seats) continue;
        const double price = b.type[i] < 0 ? -1.0 : pieces[size_t(b.type[i])];
        Worth &side = worth[size_t(b.owner[i])];
        if (price < 0.0) ++side.buildings;
        else side.pieces += price;
    }
    return worth;
}

int64_t AgeState::seat_score(const World &w, int32_t player) {
    const MatchState &m = w.match_state;
    const Worth worth = building_parts(w.content(), w.building_state, w.player_count)[size_t(player)];
    double stock = worth.pieces;
    for (int32_t r = 0; r < RESOURCES; ++r) stock += double(m.resources[player * RESOURCES + r]);
    return score_of(m.age[player], m.population[player], worth.buildings, stock);
}

void AgeState::eliminate(World &w, int32_t player, std::string_view why) {
    if (w.match_state.out[player]) return;
    w.match_state.out[player] = 1;
    w.emit({.kind = EventKind::PLAYER_OUT, .player = player, .reason = std::string(why)});
    check_winner(w);
}

// A settlement, or a building that trains units: but no harbour.
bool AgeState::is_keep(const World &w, int32_t building) const {
    const Content::Table &kinds = w.content().buildings();
    if (keeps->empty())
        for (int32_t kind = 0; kind < kinds.count(); ++kind) {
            const Value &row = kinds.row(kind);
            keeps->push_back(kinds.ids[kind] == "settlement" ||
                             (!row["trains"].list().empty() && row["placement"].text() != "shore"));
        }
    const Buildings &b = w.building_state;
    return b.working(building) && b.type[building] >= 0 && (*keeps)[size_t(b.type[building])];
}

bool AgeState::lost_without(const World &w, int32_t player, std::span<const Ref> buildings) const {
    if (!conquest_enabled) return false;
    bool held = false;
    for (int32_t i = 0; i < w.building_state.count(); ++i) {
        if (w.building_state.owner[i] != player || !is_keep(w, i)) continue;
        const bool goes = std::any_of(buildings.begin(), buildings.end(), [&](Ref building) { return building.slot == i; });
        if (!goes) return false;
        held = true;
    }
    return held;
}

void AgeState::conquest_tick(World &w) {
    remove_assets(w);
    if (!conquest_enabled) return;
    if (score_limit_steps > 0 && !winner_sent && w.step_index >= score_limit_steps) decide_by_score(w);

    const Buildings &b = w.building_state;
    uint32_t holds_keep = 0, owns_something = 0;  // bits of seats
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.alive[i]) continue;
        owns_something |= 1u << b.owner[i];
        if (is_keep(w, i)) holds_keep |= 1u << b.owner[i];
    }
    for (int32_t i = 0; i < w.slot_count(); ++i) owns_something |= uint32_t(w.alive[i]) << w.owner[i];

    had_keep.resize(size_t(w.player_count), 0);
    for (int32_t p = 0; p < w.player_count; ++p) {
        if (w.match_state.out[p] || p == w.wild_player) continue;
        // Who began without a town has time to found one, as long as anything is left.
        if (holds_keep >> p & 1) had_keep[size_t(p)] = 1;
        else if (had_keep[size_t(p)] || !(owns_something >> p & 1)) eliminate(w, p, "conquest");
    }
    check_winner(w);
}

void AgeState::remove_assets(World &w) {
    const std::vector<uint8_t> &out = w.match_state.out;
    if (!contains(out, 1)) return;
    int32_t units = UNITS_A_STEP, buildings = BUILDINGS_A_STEP;
    for (int32_t p = 0; p < w.player_count; ++p) {
        if (!out[p]) continue;
        for (int32_t i = 0; i < w.slot_count() && units > 0; ++i) {
            if (!w.alive[i] || w.owner[i] != p) continue;
            w.hurt(i, double(w.health[i]));
            --units;
        }
        for (int32_t i = 0; i < w.building_state.count() && buildings > 0; ++i) {
            if (!w.building_state.alive[i] || w.building_state.owner[i] != p) continue;
            w.structures.retire(w, i, false);
            --buildings;
        }
    }
}

// The best team stays; of equal ones the first.
void AgeState::decide_by_score(World &w) {
    const auto playing = [&](int32_t p) { return p != w.wild_player && !w.match_state.out[p]; };
    std::vector<uint8_t> placed(size_t(w.player_count)), best;
    int64_t best_total = 0;
    for (int32_t p = 0; p < w.player_count; ++p) {
        if (!playing(p) || placed[size_t(p)]) continue;
        std::vector<uint8_t> team(size_t(w.player_count));
        int64_t total = 0;
        for (int32_t q = p; q < w.player_count; ++q) {
            if (!playing(q) || w.hostile(p, q)) continue;
            team[size_t(q)] = placed[size_t(q)] = 1;
            total += seat_score(w, q);
        }
        if (best.empty() || total > best_total) best = team, best_total = total;
    }
    for (int32_t p = 0; p < w.player_count; ++p)
        if (p != w.wild_player && !best.empty() && !best[size_t(p)]) eliminate(w, p, "score");
}

void AgeState::check_winner(World &w) {
    if (winner_sent) return;
    int32_t last = -1, enemies = 0;
    for (int32_t p = 0; p < w.player_count; ++p) {
        if (p == w.wild_player || w.match_state.out[p]) continue;
        enemies += last < 0 || w.hostile(last, p);
        last = p;
    }
    if (enemies >= 2) return;
    winner_sent = true;
    w.match_state.winner = last;
    w.emit({.kind = EventKind::MATCH_OVER, .player = last});
}
