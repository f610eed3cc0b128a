#include "sim/realm/trade.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "sim/buildings/building_population.h"
#include "sim/world.h"

namespace {

constexpr int32_t INTERVAL = 5, TRIES = 8;
constexpr double ARRIVE_M = 3.5, CROWD_M = 4.5, LANE_M = 1.8, RALLY_M = 2.5;

const Value &rules(const World &w) { return w.content().source["economy"]["trade"]; }

int32_t market_kind(const World &w) {
    const Value &id = w.content().source["economy"]["market"]["building"];
    return w.content().buildings().index_of(id.is_null() ? std::string_view("market") : std::string_view(id.text()));
}

double body(const World &w, int32_t slot) {
    return w.combat_tables.body.empty() ? 0.9 : double(w.combat_tables.body[w.type[slot]]);
}

// Of the side itself or of an ally.
bool open_market(const World &w, int32_t player, int32_t slot, int32_t generation = -1) {
    const Buildings &b = w.building_state;
    if (slot < 0 || slot >= b.count() || !b.working(slot)) return false;
    if (generation >= 0 && b.generation[slot] != generation) return false;
    return b.type[slot] >= 0 && b.type[slot] == market_kind(w) && !w.hostile(player, b.owner[slot]);
}

bool means_market(const World &w, Vec2 rally, int32_t market) {
    const Buildings &b = w.building_state;
    return double(b.position[market].distance_to(rally)) <= double(b.radius[market]) + RALLY_M;
}

bool gets_to(const World &w, int32_t cart, int32_t market) {
    const SinglePaths::Start start = w.single_paths.start_of(w, cart);
    const std::span<const int32_t> beside = w.economy.points.beside(w, market);
    return std::any_of(beside.begin(), beside.end(), [&](int32_t cell) { return start.reaches(cell); });
}

// The side's own market nearest to the cart.
int32_t home_for(const World &w, int32_t player, int32_t cart, int32_t skip) {
    const Buildings &b = w.building_state;
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    for (int32_t i = 0; i < b.count(); ++i) {
        if (i == skip || b.owner[i] != player || !open_market(w, player, i) || !gets_to(w, cart, i)) continue;
        const float distance = b.position[i].distance_squared_to(w.position(cart));
        if (distance < nearest) best = i, nearest = distance;
    }
    return best;
}

}  // namespace

bool Trade::is_trader(const World &w, int32_t slot) {
    return w.content_mode && slot >= 0 && slot < w.slot_count() && w.alive[slot] &&
           w.content().units().text(w.type[slot], "role") == rules(w)["role"].text("trader");
}

double Trade::gold_between(const World &w, int32_t home, int32_t far) {
    const double distance = w.building_state.position[home].distance_to(w.building_state.position[far]);
    if (distance < rules(w)["minimum_m"].number(20)) return 0.0;
    return std::floor(rules(w)["gold_per_m2"].number(0.00265) * distance * std::min(distance, rules(w)["cap_m"].number(120)));
}

std::string_view Trade::reason(const World &w, int32_t player, const Command &command) const {
    const std::vector<Ref> &units = command.unit_refs();
    if (units.empty()) return "invalid_command";
    for (const Ref unit : units)
        if (!is_trader(w, unit.slot)) return "not_implemented";
    if (command.queue) return "not_implemented";
    if (!command.target.right() || command.target->kind != TargetRef::Kind::BUILDING) return "invalid_command";
    const Ref far = command.target->ref;
    if (!MatchApi::valid_ref(w, far, true)) return "stale_ref";
    if (!open_market(w, player, far.slot)) return "need_market";
    bool too_close = false;
    for (const Ref unit : units) {
        if (!gets_to(w, unit.slot, far.slot)) return "unreachable";
        const int32_t home = home_for(w, player, unit.slot, far.slot);
        if (home < 0) return "need_second_market";
        too_close = too_close || gold_between(w, home, far.slot) < 1.0;
    }
    return too_close ? "markets_too_close" : "";
}

void Trade::start(World &w, int32_t player, std::span<const int32_t> units, int32_t far) {
    for (const int32_t slot : units) {
        if (!is_trader(w, slot)) continue;
        const int32_t home = home_for(w, player, slot, far);
        if (home < 0 || gold_between(w, home, far) < 1.0) continue;
        w.order_queue.direct(w, slot);
        begin(w, slot, player, home, far);
    }
}

bool Trade::takes_rally(const World &w, int32_t building, Vec2 at) {
    const int32_t player = w.building_state.owner[building];
    if (!open_market(w, player, building)) return false;
    for (int32_t i = 0; i < w.building_state.count(); ++i)
        if (i != building && open_market(w, player, i) && means_market(w, at, i)) return true;
    return false;
}

bool Trade::born(World &w, int32_t building, int32_t unit) {
    const int32_t player = w.owner[unit];
    const Buildings &b = w.building_state;
    if (!is_trader(w, unit) || b.owner[building] != player || !open_market(w, player, building)) return false;
    const bool rallies = b.rally_kind[building] != RallyKind::NONE;
    int32_t best = -1;
    double most = 0.0;
    for (int32_t i = 0; i < b.count(); ++i) {
        if (i == building || !open_market(w, player, i) || !gets_to(w, unit, i)) continue;
        if (rallies ? !means_market(w, b.rally_position[building], i) : b.owner[i] != player) continue;
        const double gold = gold_between(w, building, i);
        if (gold > most) best = i, most = gold;
    }
    if (best < 0) return false;
    begin(w, unit, player, building, best);
    return true;
}

void Trade::begin(World &w, int32_t slot, int32_t player, int32_t home, int32_t far) {
    const std::vector<int32_t> &generation = w.building_state.generation;
    const Route route{w.generation[slot], player, {home, generation[home]}, {far, generation[far]}, false, false, 0};
    routes[slot] = route;
    send(w, slot, route);
}

// To a place just before the market, on the side of the other one, in one of three lanes: carts that meet pass by.
void Trade::send(World &w, int32_t slot, const Route &route) {
    const Buildings &b = w.building_state;
    const int32_t to = route.homeward ? route.home.slot : route.far.slot, from = route.homeward ? route.far.slot : route.home.slot;
    const Vec2 road = b.position[from] - b.position[to];
    const float length = road.length();
    const Vec2 along = length <= 0.001f ? Vec2{1, 0} : road / length;
    const Vec2 across{-along.z, along.x};
    const double lane = (slot % 3 - 1) * LANE_M;
    Vec2 place = b.position[to] + along * (double(b.radius[to]) + body(w, slot) + 1.0) + across * lane;
    const float edge = float(w.map_size - 0.5);
    place = {std::clamp(place.x, 0.5f, edge), std::clamp(place.z, 0.5f, edge)};
    place = w.single_paths.nearest_reachable(w, std::vector{w.ref(slot)}, place);
    if (w.command(route.player, std::span(&slot, 1), Action::MOVE, place)) w.standstill.wake(slot);
}

void Trade::tick(World &w) {
    if (routes.empty()) return;
    for (const int32_t slot : routes.sorted_keys()) {
        Route &route = *routes.find(slot);
        if (!MatchApi::valid_ref(w, {slot, route.generation}) || w.owner[slot] != route.player) {
            routes.erase(slot);
            continue;
        }
        const bool home = open_market(w, route.player, route.home.slot, route.home.generation) &&
                          w.building_state.owner[route.home.slot] == route.player;
        if (!home || !open_market(w, route.player, route.far.slot, route.far.generation)) {
            lose(w, slot);
            continue;
        }
        if ((w.step_index + slot) % INTERVAL == 0) check(w, slot, route);
    }
}

void Trade::check(World &w, int32_t slot, Route &route) {
    const Buildings &b = w.building_state;
    const int32_t to = route.homeward ? route.home.slot : route.far.slot;
    const double away = double(w.position(slot).distance_to(b.position[to])) - double(b.radius[to]) - body(w, slot);
    const bool walking = w.unit_order[slot] == MOVE;
    if (away <= ARRIVE_M || (!walking && away <= ARRIVE_M + CROWD_M)) return arrive(w, slot, route);
    if (walking) return;
    if (++route.tries > TRIES) lose(w, slot);
    else send(w, slot, route);
}

void Trade::arrive(World &w, int32_t slot, Route &route) {
    route.tries = 0;
    if (route.homeward && route.loaded) {
        const double gold = gold_between(w, route.home.slot, route.far.slot);
        if (gold >= 1.0) {
            Price income{};
            income[GOLD] = float(gold);
            BuildingPopulation::transfer(w, route.player, income, +1);
            ++trips;
            w.emit({.kind = EventKind::TRADE_INCOME, .slot = slot, .player = route.player, .gold = gold});
        }
    }
    route.homeward = !route.homeward;
    route.loaded = route.homeward;
    send(w, slot, route);
}

void Trade::lose(World &w, int32_t slot) {
    const int32_t player = routes.find(slot)->player;
    routes.erase(slot);
    if (w.unit_order[slot] == MOVE) w.command(player, std::span(&slot, 1), Action::STOP);
    w.emit({.kind = EventKind::TRADE_ROUTE_LOST, .slot = slot, .player = player});
}

std::vector<Trade::Link> Trade::links(const World &w) const {
    std::vector<Link> result;
    if (routes.empty()) return result;
    for (const int32_t slot : routes.sorted_keys()) {
        const Route &route = *routes.find(slot);
        if (!MatchApi::valid_ref(w, {slot, route.generation})) continue;
        result.push_back({slot, route.home.slot, route.far.slot, route.homeward, route.loaded,
                          gold_between(w, route.home.slot, route.far.slot)});
    }
    return result;
}

std::string Trade::fault(const World &w) const {
    for (const auto &entry : routes) {
        const Route &route = entry.value;
        if (entry.key < 0 || entry.key >= w.slot_count() || route.player < 0 || route.player >= w.player_count) return "a cart is nobody's";
        for (const Ref market : {route.home, route.far})
            if (market.slot < 0 || market.slot >= w.building_state.count()) return "a route leads to no market";
    }
    return "";
}
