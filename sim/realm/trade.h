#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Trade carts: from the market at home to one far away and back, for gold that grows with the distance.
class Trade {
public:
    struct Route {
        int32_t generation = 0;  // the cart's
        int32_t player = -1;
        Ref home, far;           // markets
        bool homeward = false;
        bool loaded = false;
        int32_t tries = 0;       // sent again since the last arrival
        MEMBERS(generation, player, home, far, homeward, loaded, tries)
    };
    struct Link {  // for the interface
        int32_t cart = -1;
        int32_t home = -1, far = -1;
        bool homeward = false, loaded = false;
        double gold = 0.0;
    };

    static bool is_trader(const World &w, int32_t slot);
    static double gold_between(const World &w, int32_t home, int32_t far);
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> units, int32_t market);
    void stop(int32_t slot) { routes.erase(slot); }
    bool has(int32_t slot) const { return routes.contains(slot); }
    void tick(World &w);
    // Whether a rally point there sends the carts of this market to another one.
    static bool takes_rally(const World &w, int32_t building, Vec2 at);
    bool born(World &w, int32_t building, int32_t unit);  // true: the new cart has its route already
    std::vector<Link> links(const World &w) const;
    std::string fault(const World &w) const;

    MEMBERS(routes, trips)

private:
    void begin(World &w, int32_t slot, int32_t player, int32_t home, int32_t far);
    void send(World &w, int32_t slot, const Route &route);
    void check(World &w, int32_t slot, Route &route);
    void arrive(World &w, int32_t slot, Route &route);
    void lose(World &w, int32_t slot);

    OrderedMap<int32_t, Route> routes;  // by cart
    int64_t trips = 0;                  // that paid
};
