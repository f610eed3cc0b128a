#pragma once
#include <array>
#include <optional>
#include <string_view>

#include "ai/war/troops.h"

class RivalEconomy;
class Value;
class World;

// Which land hangs together, and which water: whoever is put ashore must get to his goal on foot, and a ship stays in its lake.
class Islands {
public:
    void survey(const World &world);
    bool empty() const { return labels.empty(); }
    // Of the land at a point, or of the nearest where a ship would land; -1 far out at sea.
    int32_t at(Vec2 point) const;
    bool is_sea(Vec2 point) const;
    bool has_room(Vec2 point) const;  // on this land somebody could live
    bool holds_town(Vec2 point, Vec2 home) const;  // at least a quarter as large as our island: no islet with a mine
    int32_t water_at(Vec2 point) const;            // the nearest that a building on the shore would touch; -1 inland
    // From this water ships get somewhere: to other land, or along a coast. Ponds and rivers are for fishing.
    bool leads_out(int32_t water) const { return water >= 0 && open[size_t(water)]; }

private:
    int32_t nearest(const std::vector<int32_t> &numbers, Vec2 point) const;

    std::vector<int32_t> labels;  // per cell, -1 for water
    std::vector<int32_t> sizes;   // per island, in cells
    std::vector<int32_t> waters;  // per cell, -1 for land
    std::vector<uint8_t> open;    // per water
    int32_t width = 0;
};

// What a ship or a dock costs, out of reach of everybody who spends before the naval plan. Soldiers are cheap: they would
// always take the wood first.
class PutAside {
public:
    void take(RivalEconomy &host, const Price &price);  // or what there is of it
    static Price price_of(const RivalEconomy &host, std::string_view building);
    void give_back(RivalEconomy &host);

    MEMBERS(held)

private:
    std::array<double, RESOURCES> held{};
};

// The sea in one decision, as all parts of the naval plan need it.
struct AtSea {
    RivalEconomy &host;
    const RivalView &view;
    const Value &age_row;
    Vec2 home;
    const Islands &islands;
    std::vector<RivalView::Building> docks = {}, yards = {};  // finished ones
    std::vector<RivalView::Building> ports = {};              // those docks from which ships get somewhere
    Soldiers boats = {}, transports = {}, warships = {};
    Soldiers army = {};                                       // on land
    std::vector<RivalView::Site> fish = {};
    std::vector<RivalView::KnownBuilding> far = {};           // enemy buildings, but for outposts on our island
    bool by_land = false;                                     // an enemy's town can be reached on foot
    bool shore_known = false;                                 // of an island beyond the water where their town may stand
    bool by_sea = false;                                      // the war goes over the water
    std::optional<Vec2> hideout = {};                         // nobody knows where they live, and there nobody has looked for long
    bool met = false;                                         // an enemy ship, ever

    int64_t step() const { return view.step; }
    int32_t aboard(Ref transport) const { return view.cargo.get(transport.slot); }
    int32_t capacity() const;                                 // of a transport
    int32_t first_wave() const;
};

namespace Ships {

int32_t queued(const RivalEconomy &host, const RivalView::Building &building, std::string_view role);
const Price *price(RivalEconomy &host, const RivalView::Building &building, std::string_view role);  // null: it trains none
// The first kind with this role that the building can train now.
bool train(RivalEconomy &host, const RivalView::Building &building, std::string_view role);
// From a goal back toward home, every ten metres: ships get as near as the water goes.
std::vector<Vec2> way_back(Vec2 goal, Vec2 home);
// Puts ashore whom the transport carries: on the goal's island, as near to it as can be.
bool land(const AtSea &sea, Ref transport, Vec2 goal);
const std::vector<Vec2> &landing_offsets();

}  // namespace Ships
