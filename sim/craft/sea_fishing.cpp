#include <algorithm>
#include <limits>

#include "data/lists.h"
#include "sim/craft/sea.h"
#include "sim/world.h"

namespace {
constexpr double REACH_M = 5.0, HOLD = 20.0, NOTHING = 0.000001;
constexpr int32_t AGAIN_STEPS = 20;
constexpr double DETECT_M = 12.0;
constexpr int64_t SEEN_STEPS = 30;  // after it has fired

// A boat's work reads like a citizen's.
void show_work(World &w, int32_t boat, const Sea::Fishing &work) {
    const bool fishes = work.state != Sea::Fishing::State::HOMEWARD;
    if (fishes) w.set_task(boat, Task::GATHER, TargetKind::SITE, work.site);
    else if (work.dock.slot >= 0) w.set_task(boat, Task::CARRY_BACK, TargetKind::BUILDING, work.dock.slot);
    else w.set_task(boat, Task::CARRY_BACK);
    w.match_state.carried_kind[boat] = work.catch_aboard > 0.0 ? FOOD : -1;
    w.match_state.carried_amount[boat] = float(work.catch_aboard);
}

void show_rest(World &w, int32_t boat) {
    w.set_task(boat, Task::IDLE);
    w.match_state.carried_kind[boat] = -1;
    w.match_state.carried_amount[boat] = 0.0f;
}

// The water at the site or nearest to it that the boat comes to.
int32_t fishing_cell(const World &w, int32_t boat, int32_t site) {
    const Ref unit = w.ref(boat);
    return w.cell_at(w.single_paths.nearest_reachable(w, std::span(&unit, 1), w.match_state.site_position[site]));
}
}  // namespace

std::string_view Sea::fish_reason(const World &w, const Command &command) const {
    if (!command.site.right()) return "invalid_command";
    const MatchState &m = w.match_state;
    const int64_t site = *command.site;
    if (site < 0 || site >= int64_t(m.site_kind.size()) || m.site_kind[size_t(site)] != MapData::FISH) return "cannot_fish_here";
    if (!(m.site_amount[size_t(site)] > 0.0f)) return "site_empty";
    if (sailing_cell(w, m.site_position[size_t(site)]) < 0) return "cannot_fish_here";
    const std::vector<Ref> &boats = command.unit_refs();
    const bool fished = std::any_of(boats.begin(), boats.end(), [&](Ref boat) {
        const int32_t cell = fishing_cell(w, boat.slot, int32_t(site));
        return double(w.centre(cell).distance_to(m.site_position[size_t(site)])) <= REACH_M && w.single_paths.reaches(w, boat.slot, cell);
    });
    return fished ? "" : "unreachable";
}

void Sea::fish(World &w, std::span<const int32_t> boats, int32_t site) {
    for (const int32_t boat : boats) {
        const Fishing *before = fishing.find(boat);
        Fishing work;
        work.generation = w.generation[boat];
        work.site = site;
        if (before && before->generation == work.generation) work.catch_aboard = before->catch_aboard;
        release(w, boat);
        if (work.catch_aboard >= HOLD - NOTHING) to_dock(w, boat, work);
        else to_fish(w, boat, work);
        fishing[boat] = work;
    }
}

void Sea::to_fish(World &w, int32_t boat, Fishing &work) {
    work.state = Fishing::State::OUTWARD;
    work.cell = fishing_cell(w, boat, work.site);
    if (work.cell >= 0 && w.cell_at(w.position(boat)) != work.cell) sail(w, boat, work.cell);
}

void Sea::to_dock(World &w, int32_t boat, Fishing &work) {
    const std::pair<int32_t, int32_t> home = home_dock(w, boat);
    work.state = Fishing::State::HOMEWARD;
    work.dock = {home.first, home.first < 0 ? 0 : w.building_state.generation[home.first]};
    work.cell = home.second;
    if (work.cell >= 0 && w.cell_at(w.position(boat)) != work.cell) sail(w, boat, work.cell);
}

// The water cell nearest to the boat at any of its side's harbours that take food.
std::pair<int32_t, int32_t> Sea::home_dock(const World &w, int32_t boat) const {
    const Buildings &b = w.building_state;
    std::pair<int32_t, int32_t> best{-1, -1};
    float nearest = std::numeric_limits<float>::infinity();
    for (int32_t i = 0; i < b.count(); ++i) {
        if (b.owner[i] != w.owner[boat] || b.type[i] < 0 || !b.working(i)) continue;
        const Value &row = w.content().buildings().row(b.type[i]);
        if (row["placement"].text() != "shore" || !lists(row["dropoff"], "food")) continue;
        std::vector<int32_t> cells = w.structures.placement.facing_cells(w, b.cells(i));
        if (cells.empty()) cells = w.structures.placement.shore_cells(w, b.cells(i));
        for (const int32_t cell : cells) {
            const float distance = w.centre(cell).distance_squared_to(w.position(boat));
            if (distance > nearest || (distance == nearest && cell >= best.second) || !w.single_paths.reaches(w, boat, cell)) continue;
            best = {i, cell};
            nearest = distance;
        }
    }
    return best;
}

void Sea::fishing_step(World &w) {
    if (fishing.empty()) return;
    for (const int32_t boat : fishing.sorted_keys()) {
        Fishing &work = *fishing.find(boat);
        const bool lives = MatchApi::valid_ref(w, {boat, work.generation});
        if (lives && fishing_step(w, boat, work)) {
            show_work(w, boat, work);
            continue;
        }
        if (lives) show_rest(w, boat);
        fishing.erase(boat);
    }
}

bool Sea::fishing_step(World &w, int32_t boat, Fishing &work) {
    MatchState &m = w.match_state;
    const Vec2 here = w.position(boat);
    const auto within_reach = [&](Vec2 at) { return double(here.distance_to(at)) <= REACH_M; };
    const bool tries_again = (w.step_index + boat) % AGAIN_STEPS == 0;
    const bool stands = w.unit_order[boat] == NO_ORDER;
    float &shown = m.site_amount[work.site];
    switch (work.state) {
        case Fishing::State::OUTWARD:
            if (!(shown > 0.0f)) {
                if (!(work.catch_aboard > 0.0)) return false;
                to_dock(w, boat, work);
            } else if (within_reach(m.site_position[work.site])) {
                work.state = Fishing::State::FISHING;
            } else if (stands && tries_again) {
                to_fish(w, boat, work);
            }
            return true;
        case Fishing::State::FISHING: {
            double &left = w.economy.site_remaining[work.site];
            const double amount = std::min(double(fish_rate[w.type[boat]]) * DT, std::min(HOLD - work.catch_aboard, left));
            work.catch_aboard += amount;
            left = std::max(0.0, left - amount);
            shown = float(left);
            if (left < NOTHING) {
                left = 0.0;
                shown = 0.0f;
                w.emit({.kind = EventKind::SITE_EMPTY, .player = w.owner[boat], .site = work.site});
            }
            if (work.catch_aboard >= HOLD - NOTHING || !(shown > 0.0f)) to_dock(w, boat, work);
            return true;
        }
        case Fishing::State::HOMEWARD: break;
    }
    const bool docked = MatchApi::valid_ref(w, work.dock, true) && w.building_state.owner[work.dock.slot] == w.owner[boat];
    if (docked && work.cell >= 0 && within_reach(w.centre(work.cell))) {
        w.economy.write_stock(w, w.owner[boat], FOOD, work.catch_aboard, false);
        work.catch_aboard = 0.0;
        if (!(shown > 0.0f)) return false;
        to_fish(w, boat, work);
    } else if (tries_again && (!docked || stands)) {
        to_dock(w, boat, work);
    }
    return true;
}

void Sea::fired(World &w, int32_t slot) {
    if (submarine[w.type[slot]]) (*fired_step)[slot] = w.step_index;
}

// Whoever has a ship or a building close by finds it, and for a while after its shot everybody does.
void Sea::hide_submarines(const World &w, std::vector<int32_t> &masks) const {
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || !submarine[w.type[i]]) continue;
        if (w.step_index - fired_step->get(i, -1000000) <= SEEN_STEPS) continue;
        for (int32_t p = 0; p < w.player_count; ++p)
            if (p != w.owner[i] && (masks[i] >> p & 1) && !detects(w, p, w.position(i))) masks[i] &= ~(1 << p);
    }
}

bool Sea::detects(const World &w, int32_t player, Vec2 at) const {
    constexpr float REACH_SQUARED = float(DETECT_M * DETECT_M);
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.owner[i] == player && ship[w.type[i]] && w.position(i).distance_squared_to(at) <= REACH_SQUARED)
            return true;
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i] && b.owner[i] == player && b.position[i].distance_squared_to(at) <= REACH_SQUARED) return true;
    return false;
}
