#include "sim/craft/sea.h"

#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "engine/core/distinct.h"
#include "engine/core/numbers.h"
#include "sim/movement/idle_settle.h"
#include "sim/ways/cells_near.h"
#include "sim/world.h"

namespace {
constexpr double BOARD_REACH = 3.5, LAND_REACH = 6.0, ARRIVED_M = 2.5;
constexpr double BERTH_METRES = 20.0;  // how far along the shore several ships may lie at once
constexpr double BEACH_METRES = 40.0;    // and how far several armies may spread
constexpr int32_t AGAIN_STEPS = 20;  // between two tries of the same unit

// Whether there is open land beside the water: for a passenger, land that he comes to.
bool lies_at_shore(const World &w, int32_t water, int32_t player, const SinglePaths::Start &passenger) {
    const int32_t *land = w.topology.mask_of(w, LAND);
    const int32_t column = water % w.width, row = water / w.width;
    for (int32_t z = std::max(0, row - 1); z <= std::min(w.width - 1, row + 1); ++z)
        for (int32_t x = std::max(0, column - 1); x <= std::min(w.width - 1, column + 1); ++x)
            if (const int32_t cell = z * w.width + x; Topology::lets_in(land[cell], player) && passenger.reaches(cell)) return true;
    return false;
}

bool comes_to(const World &w, int32_t passenger, int32_t water) {
    return lies_at_shore(w, water, w.owner[passenger], w.single_paths.start_of(w, passenger));
}

// Passengers who get to the same places on foot: what holds for one holds for all.
struct Company {
    SinglePaths::Start walks;
    std::vector<Vec2> people;
};

std::vector<Company> companies(const World &w, std::span<const int32_t> passengers) {
    std::vector<Company> all;
    for (const int32_t unit : passengers) {
        const SinglePaths::Start walks = w.single_paths.start_of(w, unit);
        auto own = std::find_if(all.begin(), all.end(), [&](const Company &company) {
            return company.walks.reaches(walks.cell) && walks.reaches(company.walks.cell);
        });
        if (own == all.end()) own = all.insert(own, {walks, {}});
        own->people.push_back(w.position(unit));
    }
    return all;
}

// The water at whose shore most of them can meet the ship, and there with the least way for all; -1 none. A ship is faster than
// those who walk: their way counts double.
int32_t meeting_water(const World &w, int32_t transport, std::span<const int32_t> passengers) {
    const SinglePaths::Start sails = w.single_paths.start_of(w, transport);
    const std::vector<Company> army = companies(w, passengers);
    const int32_t player = w.owner[transport];
    const double all = double(passengers.size());
    int32_t best = -1;
    size_t most = 0;
    double least = 0.0, seen = -1.0;  // square of the cells' distance
    const auto look = [&](int32_t water, int32_t distance) {
        if (double(distance) <= seen || !sails.reaches(water)) return;
        const Vec2 at = w.centre(water);
        size_t come = 0;
        double way = all * CELL_SIZE * std::sqrt(double(distance));
        for (const Company &company : army) {
            if (!lies_at_shore(w, water, player, company.walks)) continue;
            come += company.people.size();
            for (const Vec2 man : company.people) way += 2.0 * double(man.distance_to(at));
        }
        if (come > most || (come == most && come > 0 && way < least)) best = water, most = come, least = way;
    };
    for (double metres = BERTH_METRES; metres < 3.0 * w.map_size; metres *= 2.0) {
        cells_near(w.width, w.cell_at(w.position(transport)), metres, look);
        if (most == passengers.size() && least <= all * metres) break;  // from here on the voyage alone is longer
        seen = metres * metres / (CELL_SIZE * CELL_SIZE);
    }
    return best;
}

// The point, or the water nearest to it that the ship comes to.
Vec2 sails_to(const World &w, int32_t ship, Vec2 point) {
    const Ref unit = w.ref(ship);
    return w.on_map(point) ? w.single_paths.nearest_reachable(w, std::span(&unit, 1), point) : point;
}

bool clear_of(const std::vector<Vec2> &others, Vec2 place, double metres) {
    return std::none_of(others.begin(), others.end(), [&](Vec2 other) { return double(other.distance_to(place)) < metres; });
}

// The land round a ship where people can go ashore, the nearest to where they are to go first. Of a river it is the bank that
// leads there, and never what lies behind a wall.
std::vector<int32_t> bank(const World &w, Vec2 at, Vec2 toward, int32_t player, double metres = LAND_REACH) {
    std::vector<uint8_t> seen(size_t(w.cell_count()));
    const auto visit_beside = [&](int32_t cell, double reach, auto &&visit) {
        const int32_t x = cell % w.width;
        for (const int32_t next : {cell - w.width, x > 0 ? cell - 1 : -1, x + 1 < w.width ? cell + 1 : -1, cell + w.width})
            if (w.topology.is_open(w, next, player) && double(w.centre(next).distance_to(at)) <= reach && !std::exchange(seen[size_t(next)], 1))
                visit(next);
    };
    const auto nearer = [&](int32_t a, int32_t b) {
        const float near = w.centre(a).distance_squared_to(toward), far = w.centre(b).distance_squared_to(toward);
        return near != far ? near < far : a < b;
    };
    std::vector<int32_t> best;
    cells_near(w.width, w.cell_at(at), LAND_REACH + CELL_SIZE, [&](int32_t water, int32_t) {
        if (!w.topology.sails(w, water)) return;
        visit_beside(water, LAND_REACH, [&](int32_t edge) {
            std::vector<int32_t> land{edge};
            for (size_t i = 0; i < land.size(); ++i) visit_beside(land[i], metres, [&](int32_t next) { land.push_back(next); });
            std::sort(land.begin(), land.end(), nearer);
            if (best.empty() || nearer(land.front(), best.front())) best = std::move(land);
        });
    });
    return best;
}

// Where a ship can lie: the nearest cell that suits it and where no other ship lies or is heading.
template <class F> int32_t free_berth(const World &w, int32_t ship, int32_t water, F &&suits) {
    const SinglePaths::Start sails = w.single_paths.start_of(w, ship);
    const double room = 2.0 * w.movement.kind_of(w, ship).span;
    std::vector<Vec2> others;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (i != ship && w.alive[i] && w.sea.is_ship(w, i)) others.push_back(w.goal[i] < 0 ? w.position(i) : w.centre(w.goal[i]));
    const int32_t berth = nearest_near(w.width, water, BERTH_METRES, [&](int32_t cell) {
        return sails.reaches(cell) && suits(cell) && clear_of(others, w.centre(cell), room);
    });
    return berth < 0 ? water : berth;
}

// Where a transport lands people: at the bank that was meant.
int32_t landing_berth(const World &w, int32_t transport, int32_t water, Vec2 toward) {
    const std::vector<int32_t> ashore = bank(w, w.centre(water), toward, w.owner[transport], BERTH_METRES);
    return free_berth(w, transport, water, [&](int32_t cell) {
        return std::any_of(ashore.begin(), ashore.end(), [&](int32_t land) { return w.centre(land).distance_to(w.centre(cell)) < 1.5 * CELL_SIZE; });
    });
}

// Where a group that has come ashore gathers: near the ship, but beside those who landed before it.
Vec2 free_beach(const World &w, std::span<const int32_t> army, int32_t shore) {
    double widest = 0.0;
    for (const int32_t i : army) widest = std::max(widest, double(w.movement.kind_of(w, i).span));
    const double radius = 2.0 * widest * (1.0 + std::sqrt(double(army.size())));
    std::vector<Vec2> others;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.owner[i] == w.owner[army.front()] && w.domain_of(i) == LAND && !contains(army, i))
            others.push_back(w.goal[i] >= 0 ? w.movement.destination[i] : w.position(i));
    const int32_t beach = nearest_near(w.width, shore, BEACH_METRES, [&](int32_t cell) {
        return w.single_paths.reaches(w, army.front(), cell) && clear_of(others, w.centre(cell), radius);
    });
    return w.centre(beach < 0 ? shore : beach);
}
}  // namespace

void Sea::configure(World &w) {
    const Content::Table &units = w.content().units();
    const size_t kinds = size_t(units.count());
    ship.assign(kinds, 0);
    fisher.assign(kinds, 0);
    submarine.assign(kinds, 0);
    capacity.assign(kinds, 0);
    fish_rate.assign(kinds, 0.0f);
    for (size_t k = 0; k < kinds; ++k) {
        const Value &row = units.row(int32_t(k));
        ship[k] = row["rig_kind"].text() == "ship";
        fisher[k] = ship[k] && row["role"].text() == "fishing_boat";
        submarine[k] = row["armour_class"].text() == "submarine";
        capacity[k] = ship[k] ? int32_t(row["transport_capacity"].number()) : 0;
        fish_rate[k] = float(row["gather_rate"].number());
    }
}

bool Sea::ship_kind(const World &w, int32_t kind) const {
    return w.content_mode && kind >= 0 && size_t(kind) < ship.size() && ship[kind];
}
bool Sea::is_ship(const World &w, int32_t slot) const {
    return active && slot >= 0 && slot < w.slot_count() && ship[w.type[slot]];
}
bool Sea::is_transport(const World &w, int32_t slot) const { return is_ship(w, slot) && capacity[w.type[slot]] > 0; }
bool Sea::is_fishing_boat(const World &w, int32_t slot) const { return is_ship(w, slot) && fisher[w.type[slot]]; }

void Sea::enter(World &w, int32_t slot) {
    if (is_ship(w, slot)) w.topology.domain = WATER;
}
void Sea::leave(World &w) { w.topology.domain = LAND; }

bool Sea::open_at(const World &w, Domain domain, Vec2 point, int32_t player) const {
    return w.on_map(point) && Topology::lets_in(w.topology.mask_of(w, domain)[w.cell_at(point)], player);
}

int32_t Sea::carried(int32_t transport) const {
    const std::vector<Passenger> *aboard = cargo.find(transport);
    return aboard ? int32_t(aboard->size()) : 0;
}

std::vector<int32_t> Sea::slots_aboard() const {
    std::vector<int32_t> slots;
    for (const auto &load : cargo)
        for (const Passenger &passenger : load.value)
            if (passenger.slot >= 0) slots.push_back(passenger.slot);
    return slots;
}

// A water cell at the point or near it, -1 none.
int32_t Sea::sailing_cell(const World &w, Vec2 point) const {
    if (!w.on_map(point)) return -1;
    const int32_t here = w.cell_at(point);
    if (w.topology.sails(w, here)) return here;
    const int32_t near = w.movement.nearest_open(w, point, -1, WATER);
    return w.topology.sails(w, near) ? near : -1;
}

int32_t Sea::landing_cell(const World &w, Vec2 point, int32_t player) const {
    const int32_t cell = sailing_cell(w, point);
    return cell < 0 || bank(w, w.centre(cell), point, player).empty() ? -1 : cell;
}

std::string_view Sea::reason(const World &w, int32_t player, const Command &command) const {
    const std::vector<Ref> &units = command.unit_refs();
    if (units.empty()) return "invalid_command";
    if (command.type == Action::LOAD) {
        if (!command.ship.right() || !MatchApi::valid_ref(w, *command.ship)) return "stale_ref";
        const int32_t transport = command.ship->slot;
        if (w.owner[transport] != player) return "not_yours";
        if (!is_transport(w, transport)) return "not_a_transport";
        std::vector<int32_t> passengers;
        for (const Ref unit : units) {
            if (w.domain_of(unit.slot) != LAND) return "cannot_board";  // ships, and planes too
            passengers.push_back(unit.slot);
        }
        if (carried(transport) >= capacity[w.type[transport]]) return "transport_full";
        return meeting_water(w, transport, passengers) < 0 ? "unreachable" : "";
    }
    int32_t aboard = 0;
    for (const Ref unit : units) {
        if (!is_transport(w, unit.slot)) return "not_a_transport";
        aboard += carried(unit.slot);
    }
    if (aboard == 0) return "nothing_aboard";
    if (!command.position.right()) return "invalid_command";
    const bool lands = std::any_of(units.begin(), units.end(), [&](Ref ship) {
        return carried(ship.slot) > 0 && landing_cell(w, sails_to(w, ship.slot, *command.position), player) >= 0;
    });
    return lands ? "" : "no_shore";
}

void Sea::apply(World &w, int32_t player, const Command &command) {
    std::vector<int32_t> slots;
    for (const Ref unit : command.unit_refs()) slots.push_back(unit.slot);
    make_distinct(slots);
    if (command.type == Action::LOAD && command.queue) {  // it takes those for whom the ships called before have no room
        const std::vector<int32_t> placed = with_a_place(w);
        std::erase_if(slots, [&](int32_t slot) { return std::binary_search(placed.begin(), placed.end(), slot); });
        if (slots.empty()) return;
    }
    for (const int32_t slot : slots) w.order_queue.direct(w, slot);
    if (command.type == Action::LOAD) {
        const int32_t transport = command.ship->slot;
        landing.erase(transport);  // or it would put the army ashore where it picks up the rest
        w.guard.stop(transport);
        w.order_queue.direct(w, transport);  // a patrol would lead it away from the shore again
        for (const int32_t slot : slots) boarding[slot] = {w.generation[slot], w.ref(transport)};
        return converge(w, transport, waiting_for(transport));
    }
    for (const int32_t transport : slots) {
        if (carried(transport) == 0) continue;
        const int32_t nearest = landing_cell(w, sails_to(w, transport, *command.position), player);
        if (nearest < 0) continue;
        const int32_t cell = landing_berth(w, transport, nearest, *command.position);
        const int32_t formation = int32_t(std::clamp<int64_t>(command.formation.or_else(0), 0, 2));
        landing[transport] = {w.generation[transport], *command.position, cell, formation};
        sail(w, transport, cell);
    }
}

void Sea::ordered(World &w, int32_t slot, Action action) {
    if (!active) return;
    if (action != Action::LOAD) boarding.erase(slot);
    if (!is_transport(w, slot) || (action == Action::UNLOAD && carried(slot) == 0)) return;  // an empty one goes on waiting
    for (const int32_t passenger : waiting_for(slot)) boarding.erase(passenger);
}

bool Sea::ferries(int32_t slot) const {
    for (const auto &entry : boarding)
        if (entry.key == slot || entry.value.transport.slot == slot) return true;
    return landing.contains(slot);
}

std::vector<int32_t> Sea::waiting_for(int32_t transport) const {
    std::vector<int32_t> passengers = boarding.sorted_keys();
    std::erase_if(passengers, [&](int32_t passenger) { return boarding.find(passenger)->transport.slot != transport; });
    return passengers;
}

// Of all who are on their way aboard, those for whom their ship has room.
std::vector<int32_t> Sea::with_a_place(const World &w) const {
    std::vector<int32_t> placed;
    OrderedMap<int32_t, int32_t> taken;  // by transport
    for (const int32_t passenger : boarding.sorted_keys()) {
        const int32_t transport = boarding.find(passenger)->transport.slot;
        if (carried(transport) + taken[transport]++ < capacity[w.type[transport]]) placed.push_back(passenger);
    }
    return placed;
}

int32_t Sea::berth_near(const World &w, int32_t ship, int32_t water) const {
    return free_berth(w, ship, water, [](int32_t) { return true; });
}

void Sea::sail(World &w, int32_t transport, int32_t cell) {
    DomainSwitch at_sea(w.topology, WATER);
    w.route_unit(transport, cell);
    w.combat_state.ordered(w, transport);
    w.set_task(transport, Task::MOVE);
}

void Sea::walk_to_shore(World &w, int32_t unit, int32_t water) {
    const Ref passenger = w.ref(unit);
    const int32_t cell = w.cell_at(w.single_paths.nearest_reachable(w, std::span(&passenger, 1), w.centre(water)));
    if (w.goal[unit] == cell) return;
    w.economy.release(w, unit, true);
    w.route_unit(unit, cell);
    w.combat_state.ordered(w, unit);
    w.set_task(unit, Task::MOVE);
}

// Ship and passengers meet at one shore. Who can't come there waits until the ship comes for him.
void Sea::converge(World &w, int32_t transport, std::span<const int32_t> units) {
    const int32_t nearest = meeting_water(w, transport, units);
    if (nearest < 0) {
        for (const int32_t unit : units) {
            boarding.erase(unit);
            w.emit({.kind = EventKind::REFUSED, .slot = unit, .player = w.owner[unit], .reason = "unreachable"});
        }
        return;
    }
    const int32_t first = *std::find_if(units.begin(), units.end(), [&](int32_t unit) { return comes_to(w, unit, nearest); });
    const int32_t water = free_berth(w, transport, nearest, [&](int32_t cell) { return comes_to(w, first, cell); });
    const int32_t bound_for = w.goal[transport] >= 0 ? w.goal[transport] : w.cell_at(w.position(transport));
    if (bound_for != water) sail(w, transport, water);
    for (const int32_t unit : units)
        if (comes_to(w, unit, water)) walk_to_shore(w, unit, water);
}

// Both stand still and haven't met. The ship comes up to whoever is near; from farther away he comes to the ship. It leaves its
// shore for others only when nobody is left who can come there.
void Sea::meet_again(World &w, int32_t unit, int32_t transport) {
    const int32_t water = w.cell_at(w.position(transport));
    const auto comes = [&](int32_t passenger) { return comes_to(w, passenger, water); };
    if (double(w.position(unit).distance_to(w.position(transport))) <= BERTH_METRES) return converge(w, transport, std::span(&unit, 1));
    if (comes(unit)) return walk_to_shore(w, unit, water);
    const std::vector<int32_t> waiting = waiting_for(transport);
    if (std::none_of(waiting.begin(), waiting.end(), comes)) converge(w, transport, waiting);
}

void Sea::embark(World &w, int32_t unit, int32_t transport) {
    cargo[transport].push_back({w.type[unit], w.health[unit], unit});
    w.economy.release(w, unit, true);
    w.halt(unit);
    w.emit({.kind = EventKind::BOARDED, .slot = unit, .generation = w.generation[unit], .target = transport});
    w.remove_unit(unit);
    w.combat_state.died(w, unit);
}

// They come ashore where the ship lies, and spread out there as after any march.
bool Sea::disembark(World &w, int32_t transport, const Landing &order) {
    if (carried(transport) == 0) return true;
    const int32_t owner = w.owner[transport];
    const std::vector<int32_t> shore = bank(w, w.position(transport), order.toward, owner);
    if (shore.empty()) return false;
    const std::vector<Passenger> aboard = *cargo.find(transport);
    cargo.erase(transport);
    std::vector<int32_t> army;
    for (const Passenger &passenger : aboard) {
        const Vec2 at = w.centre(shore[army.size() % shore.size()]);
        int32_t unit = passenger.slot;
        if (unit >= 0) {
            w.type[unit] = passenger.kind;  // his side may have rearmed his kind while he was aboard
            w.bring_back(unit, at);
        } else {
            unit = w.spawn(owner, passenger.kind, at);
            // spawn() counts him as new, but he was counted while aboard.
            w.match_state.population[owner] -= w.economy.population_cost[passenger.kind];
        }
        w.health[unit] = std::min(passenger.health, w.health[unit]);
        w.pending_events.back().landed = true;
        w.move_last_spawn();
        army.push_back(unit);
    }
    const Vec2 beach = free_beach(w, army, shore.front());
    IdleSettle::spread(w, army, beach, order.formation, beach - w.position(transport));
    return true;
}

void Sea::died(World &w, int32_t slot) {
    if (const int32_t lost = carried(slot); lost > 0) {
        w.emit({.kind = EventKind::LOST_AT_SEA, .slot = slot, .generation = w.generation[slot], .amount = double(lost)});
        for (const Passenger &passenger : *cargo.find(slot))
            if (passenger.slot >= 0) w.free_slot(passenger.slot);
        cargo.erase(slot);
    }
    boarding.erase(slot);
    landing.erase(slot);
}

void Sea::release(World &w, int32_t slot) {
    if (fishing.erase(slot)) {  // the catch goes overboard
        w.match_state.carried_kind[slot] = -1;
        w.match_state.carried_amount[slot] = 0.0f;
    }
    boarding.erase(slot);
    landing.erase(slot);
}

void Sea::complete_step(World &w) {
    fishing_step(w);
    board(w);
    land(w);
}

void Sea::count_aboard(const World &w, std::vector<int32_t> &population) const {
    for (const auto &load : cargo)
        for (const Passenger &passenger : load.value)
            population[size_t(w.owner[load.key])] += w.economy.population_cost[passenger.kind];
}

std::vector<Sea::Passenger *> Sea::aboard(const World &w, int32_t player) {
    std::vector<Passenger *> found;
    for (auto &load : cargo)
        for (Passenger &passenger : load.value)
            if (w.owner[load.key] == player) found.push_back(&passenger);
    return found;
}

void Sea::board(World &w) {
    for (const int32_t unit : boarding.sorted_keys()) {
        if (!boarding.contains(unit)) continue;  // refused together with one before him
        const Boarding entry = *boarding.find(unit);
        const int32_t transport = entry.transport.slot;
        if (!MatchApi::valid_ref(w, {unit, entry.generation}) || !MatchApi::valid_ref(w, entry.transport) ||
            carried(transport) >= capacity[w.type[transport]]) {
            boarding.erase(unit);
        } else if (double(w.position(unit).distance_to(w.position(transport))) <= BOARD_REACH + w.movement.kind_of(w, unit).half) {
            embark(w, unit, transport);
            boarding.erase(unit);
        } else if (w.unit_order[unit] == NO_ORDER && w.goal[transport] < 0 && (w.step_index + unit) % AGAIN_STEPS == 0) {
            // A ship under way isn't called again: where an army waits, it would turn from one man to the next for ever.
            meet_again(w, unit, transport);
        }
    }
}

void Sea::land(World &w) {
    for (const int32_t transport : landing.sorted_keys()) {
        Landing &entry = *landing.find(transport);
        if (!MatchApi::valid_ref(w, {transport, entry.generation})) {
            landing.erase(transport);
        } else if (w.unit_order[transport] == NO_ORDER ||
                   double(w.position(transport).distance_to(w.centre(entry.cell))) <= ARRIVED_M) {
            if (disembark(w, transport, entry)) {
                landing.erase(transport);
            } else if ((w.step_index + transport) % AGAIN_STEPS == 0) {  // others kept it from the shore
                entry.cell = landing_berth(w, transport, entry.cell, entry.toward);
                sail(w, transport, entry.cell);
            }
        }
    }
}

Sea::View Sea::snapshot() const {
    View view;
    for (const int32_t transport : cargo.sorted_keys()) {
        Cargo load{transport, {}};
        for (const Passenger &passenger : *cargo.find(transport)) load.kinds.push_back(passenger.kind);
        if (!load.kinds.empty()) view.cargo.push_back(std::move(load));
    }
    for (const auto &entry : boarding) view.transport[entry.key] = entry.value.transport.slot;
    return view;
}

std::string Sea::fault(const World &w) const {
    const size_t kinds = size_t(w.combat_tables.kinds());
    const auto unit = [&](int32_t slot) { return slot >= 0 && slot < w.slot_count(); };
    if (w.content_mode && (ship.size() != kinds || fisher.size() != kinds || submarine.size() != kinds ||
                           capacity.size() != kinds || fish_rate.size() != kinds))
        return "ships of other kinds";
    for (size_t k = 0; w.content_mode && k < kinds; ++k) {
        if ((ship[k] != 0) != (w.content().units().text(int32_t(k), "rig_kind") == "ship")) return "ships of other kinds";
        if (capacity[k] < 0 || capacity[k] > 1000 || !within(fish_rate[k], 0.0, 1000.0)) return "a ship that carries or fishes like none";
    }
    for (int32_t i = 0; w.content_mode && !active && i < w.slot_count(); ++i)
        if (w.alive[i] && ship[size_t(w.type[i])]) return "ships on a sea that isn't there";
    for (const auto &load : cargo) {
        if (!unit(load.key)) return "cargo without a ship";
        for (const Passenger &passenger : load.value)
            if (passenger.kind < 0 || size_t(passenger.kind) >= kinds || ship_kind(w, passenger.kind) || w.sky.kind_is_plane(w, passenger.kind))
                return "a passenger who can't go ashore";
    }
    for (const auto &entry : boarding)
        if (!unit(entry.key) || !unit(entry.value.transport.slot)) return "a passenger without a ship";
    for (const auto &entry : landing)
        if (!unit(entry.key) || entry.value.cell < 0 || entry.value.cell >= w.cell_count() || !entry.value.toward.is_finite() ||
            entry.value.formation < 0 || entry.value.formation > 2)
            return "a landing nowhere";
    for (const auto &entry : fishing) {
        const Fishing &work = entry.value;
        if (!unit(entry.key) || work.site < 0 || work.site >= int32_t(w.match_state.site_kind.size()) ||
            work.state > Fishing::State::HOMEWARD || work.cell < -1 || work.cell >= w.cell_count() ||
            work.dock.slot < -1 || work.dock.slot >= w.building_state.count() || !within(work.catch_aboard, 0.0, 1000.0))
            return "a boat that fishes nowhere";
        if (MatchApi::valid_ref(w, {entry.key, work.generation}) && !is_fishing_boat(w, entry.key)) return "somebody fishes without a boat";
    }
    return "";
}
