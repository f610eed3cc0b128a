#include "ai/war/shores.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

static constexpr int32_t PROBES_PER_DECISION = 32, CELLS_PER_PROBE = 8, LAST_RING = 48, AVOID_CELLS = 4;
static constexpr int64_t SEARCH_REST_STEPS = 3000, STUCK_STEPS = 1800;

static bool only_lacks_money(std::string_view reason) { return reason.empty() || reason.starts_with("not_enough_"); }

// A dock puts aside what there is of its price; a yard all of it or nothing.
void Shores::reserve(RivalEconomy &host) {
    if (wanted < 0 || searches[size_t(wanted)].cell < 0) return;
    const Price price = PutAside::price_of(host, IDS[wanted]);
    if (wanted == NAVAL_YARD)
        for (size_t r = 0; r < RESOURCES; ++r)
            if (host.budget[r] < price[r]) return;
    savings.take(host, price);
}

bool Shores::tend_foundations(RivalEconomy &host, const RivalView &view) {
    bool deleted = false;
    OrderedMap<UnitKey, Foundation> still;
    for (const RivalView::Building &building : view.buildings) {
        const auto id = std::find(std::begin(IDS), std::end(IDS), building.id);
        if (building.finished() || id == std::end(IDS)) continue;
        const UnitKey key = key_of(building.ref);
        const Foundation *before = foundations.find(key);
        if (!before || std::abs(building.progress - before->progress) > 0.0001) {
            still[key] = {building.progress, view.step, false};
            continue;
        }
        Foundation foundation = *before;
        const int64_t waited = view.step - foundation.step;
        bool give_up = waited >= STUCK_STEPS;
        if (!give_up && waited >= STUCK_STEPS / 2 && !foundation.helped) {
            foundation.helped = true;
            if (const RivalView::Unit *worker = host.perils.at(building.position) ? nullptr : host.builder_for(building.position)) {
                Command help = units_order(Action::HELP, {worker->ref});
                help.building = building.ref;
                give_up = !host.send(help);
                if (!give_up) host.mark(worker->ref);
            }
        }
        if (!give_up) {
            still[key] = foundation;
        } else if (host.send(building_order(Action::DELETE, building.ref))) {
            Search &search = searches[size_t(id - std::begin(IDS))];
            search.avoid.push_back(building.cell);
            search.cell = -1;
            deleted = true;
        }
    }
    foundations = std::move(still);
    return deleted;
}

void Shores::seek(const AtSea &sea, Kind kind, Vec2 centre, int32_t first_ring, bool for_fish) {
    RivalEconomy &host = sea.host;
    Search &search = searches[size_t(kind)];
    const std::array<int32_t, 3> from{int32_t(centre.x / 2), int32_t(centre.z / 2), first_ring};
    if (search.from != from) {
        search.from = from;
        search.ring = first_ring;
        search.turn = 0;
        search.cell = -1;
    }
    if (search.cell < 0 && sea.step() >= search.rest_until) probe(sea, IDS[kind], search, for_fish);
    if (search.cell < 0) return;
    if (host.perils.at(sea.view.centre(search.cell))) {
        search.avoid.push_back(search.cell);
        search.cell = -1;
        return;
    }
    const std::string_view refusal = host.asked->refusal_at(IDS[kind], search.cell);
    if (refusal.empty()) host.construct_cell(IDS[kind], search.cell, host.builder_for(sea.home));
    else if (!only_lacks_money(refusal)) search.cell = -1;
}

void Shores::probe(const AtSea &sea, std::string_view id, Search &search, bool for_fish) {
    const RivalView &view = sea.view;
    std::vector<int32_t> fishing_grounds;
    for (const RivalView::Site &site : sea.fish)
        if (for_fish) fishing_grounds.push_back(sea.islands.water_at(site.position));
    int32_t questions = PROBES_PER_DECISION;
    for (int32_t visited = 0; questions > 0 && visited < PROBES_PER_DECISION * CELLS_PER_PROBE; ++visited) {
        // Round the ring: along its upper edge, down its right one, back along the lower, up the left.
        const int32_t r = search.ring, along = search.turn % (2 * r);
        int32_t x = search.from[0], z = search.from[1];
        switch (search.turn / (2 * r)) {
            case 0: x += along - r, z -= r; break;
            case 1: x += r, z += along - r; break;
            case 2: x += r - along, z += r; break;
            default: x -= r, z += r - along; break;
        }
        if (++search.turn >= 8 * r) {
            search.turn = 0;
            if (++search.ring > LAST_RING) {
                search.ring = search.from[2];
                search.rest_until = view.step + SEARCH_REST_STEPS;
            }
        }
        if (x < 0 || z < 0 || x >= view.width || z >= view.width) {
            --questions;
            continue;
        }
        const int32_t cell = z * view.width + x;
        const auto known = std::lower_bound(search.inland.begin(), search.inland.end(), cell);
        if (known != search.inland.end() && *known == cell) continue;
        if (std::any_of(search.avoid.begin(), search.avoid.end(), [&](int32_t bad) {
                return std::abs(bad % view.width - x) <= AVOID_CELLS && std::abs(bad / view.width - z) <= AVOID_CELLS;
            }))
            continue;
        const Vec2 corner = view.centre(cell);
        if (sea.islands.at(corner) != sea.islands.at(sea.home)) continue;  // no builder gets there
        const int32_t water = sea.islands.water_at(corner + Vec2{3, 3});
        if (!sea.islands.leads_out(water) && !contains(fishing_grounds, water)) continue;
        --questions;
        const std::string_view refusal = sea.host.asked->refusal_at(id, cell);
        if (only_lacks_money(refusal)) {
            search.cell = cell;
            return;
        }
        if (refusal == "need_shore") search.inland.insert(known, cell);
    }
}

std::string Shores::fault() const {
    if (wanted < -1 || wanted >= KINDS) return "it wants an unknown harbour";
    for (const Search &search : searches)
        if (search.ring < 1 || search.ring > LAST_RING || search.turn < 0 || search.turn >= 8 * search.ring || search.cell < -1)
            return "it looks for a shore nowhere";
    return "";
}
