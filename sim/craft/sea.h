#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Ships, what they carry, fishing boats and submarines. Off until the first ship is born.
//
//   sea.cpp          ships, boarding and landing
//   sea_fishing.cpp  fishing boats and submarines
class Sea {
public:
    struct Cargo {
        int32_t transport = -1;
        std::vector<int32_t> kinds;  // in boarding order
    };
    struct View {
        std::vector<Cargo> cargo;               // by rising transport
        OrderedMap<int32_t, int32_t> transport;  // of each who is on his way aboard
    };

    bool active = false;
    // Per unit kind.
    std::vector<uint8_t> ship, fisher, submarine;
    std::vector<int32_t> capacity;
    std::vector<float> fish_rate;  // food a second

    void configure(World &w);
    void spawned(World &w, int32_t kind) { active = active || ship_kind(w, kind); }
    bool ship_kind(const World &w, int32_t kind) const;
    bool is_ship(const World &w, int32_t slot) const;
    bool is_transport(const World &w, int32_t slot) const;
    bool is_fishing_boat(const World &w, int32_t slot) const;
    Domain domain_of(const World &w, int32_t slot) const { return is_ship(w, slot) ? WATER : LAND; }
    void enter(World &w, int32_t slot);  // switches the domain for the work on this unit
    void leave(World &w);
    bool open_at(const World &w, Domain domain, Vec2 point, int32_t player) const;
    int32_t berth_near(const World &w, int32_t ship, int32_t water) const;  // where no other ship lies or is going to
    int32_t carried(int32_t transport) const;
    std::vector<int32_t> slots_aboard() const;
    bool ferries(int32_t slot) const;  // a passenger or a transport that isn't done with boarding or landing
    bool has_work(int32_t slot) const { return fishing.contains(slot) || ferries(slot); }
    void count_aboard(const World &w, std::vector<int32_t> &population) const;  // added to each side's

    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    std::string_view fish_reason(const World &w, const Command &command) const;
    void fish(World &w, std::span<const int32_t> boats, int32_t site);

    // An order for the unit: whoever is sent elsewhere no longer comes aboard, and nobody walks after a ship that is.
    void ordered(World &w, int32_t slot, Action action);
    void release(World &w, int32_t slot);
    void died(World &w, int32_t slot);
    void fired(World &w, int32_t slot);
    void hide_submarines(const World &w, std::vector<int32_t> &masks) const;
    void complete_step(World &w);
    View snapshot() const;
    std::string fault(const World &w) const;

    struct Passenger {
        int32_t kind = -1;
        float health = 0.0f;  // when it went aboard
        int32_t slot = -1;    // that waits for it; -1 in older saves
        MEMBERS(kind, health, slot)
    };
    std::vector<Passenger *> aboard(const World &w, int32_t player);

    struct Boarding {
        int32_t generation = 0;
        Ref transport;
        MEMBERS(generation, transport)
    };
    struct Landing {
        int32_t generation = 0;
        Vec2 toward;
        int32_t cell = -1;
        int32_t formation = 0;  // in which the army lines up on the beach
        MEMBERS(generation, toward, cell, formation)
    };
    struct Fishing {
        enum class State : uint8_t { OUTWARD, FISHING, HOMEWARD };
        int32_t generation = 0;
        int32_t site = -1;
        State state = State::OUTWARD;
        double catch_aboard = 0.0;
        Ref dock{-1, 0};
        int32_t cell = -1;  // that it heads for
        MEMBERS(generation, site, state, catch_aboard, dock, cell)
    };

    MEMBERS(active, ship, fisher, submarine, capacity, fish_rate, cargo, boarding, landing, fishing, fired_step)

private:
    int32_t sailing_cell(const World &w, Vec2 point) const;
    int32_t landing_cell(const World &w, Vec2 point, int32_t player) const;
    void sail(World &w, int32_t transport, int32_t cell);
    void walk_to_shore(World &w, int32_t unit, int32_t water);
    std::vector<int32_t> waiting_for(int32_t transport) const;
    std::vector<int32_t> with_a_place(const World &w) const;
    void converge(World &w, int32_t transport, std::span<const int32_t> units);
    void meet_again(World &w, int32_t unit, int32_t transport);
    void embark(World &w, int32_t unit, int32_t transport);
    bool disembark(World &w, int32_t transport, const Landing &order);  // false: no shore within reach
    void board(World &w);
    void land(World &w);

    void to_fish(World &w, int32_t boat, Fishing &work);
    void to_dock(World &w, int32_t boat, Fishing &work);
    std::pair<int32_t, int32_t> home_dock(const World &w, int32_t boat) const;  // building and cell
    void fishing_step(World &w);
    bool fishing_step(World &w, int32_t boat, Fishing &work);  // false: it has ended
    bool detects(const World &w, int32_t player, Vec2 at) const;

    OrderedMap<int32_t, std::vector<Passenger>> cargo;  // by transport
    OrderedMap<int32_t, Boarding> boarding;             // by passenger
    OrderedMap<int32_t, Landing> landing;               // by transport
    OrderedMap<int32_t, Fishing> fishing;               // by boat
    Unhashed<OrderedMap<int32_t, int64_t>> fired_step;  // by submarine
};
