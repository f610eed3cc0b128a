#include "sim/sea.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
Sea::View Sea::snapshot() const { return {}; }
void Sea::configure(World &w) {}
bool Sea::ship_kind(const World &w, int32_t kind) const { return {}; }
bool Sea::is_ship(const World &w, int32_t slot) const { return {}; }
Domain Sea::domain_of(const World &w, int32_t slot) const { return {}; }
void Sea::enter(World &w, int32_t slot) {}
void Sea::leave(World &w) {}
void Sea::spawned(World &w, int32_t kind) {}
bool Sea::open_at(const World &w, Domain domain, Vec2 point, int32_t player) const {
    return w.on_map(point) && Topology::lets_in(w.topology.mask_of(w, domain)[w.cell_at(point)], player);
}
bool Sea::is_transport(const World &w, int32_t slot) const { return {}; }
bool Sea::is_fishing_boat(const World &w, int32_t slot) const { return {}; }
int32_t Sea::carried(int32_t transport) const { return {}; }
std::string_view Sea::reason(const World &w, int32_t player, const Command &command) const { return {}; }
std::string_view Sea::fish_reason(const World &w, int32_t player, const Command &command) const { return {}; }
void Sea::apply(World &w, int32_t player, const Command &command) {}
void Sea::fish(World &w, std::span<const int32_t> boats, int32_t site) {}
void Sea::fired(World &w, int32_t slot) {}
void Sea::died(World &w, int32_t slot) {}
void Sea::release(World &w, int32_t slot) {}
void Sea::hide_submarines(const World &w, std::vector<int32_t> &masks) const {}
void Sea::complete_step(World &w) {}
