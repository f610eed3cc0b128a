#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/command.h"
#include "sim/types.h"

// Ships, what they carry, fishing boats and submarines. Off until the first ship is born.
class Sea {
public:
    struct Cargo {
        int32_t transport = -1;
        std::vector<int32_t> kinds;  // in boarding order
    };
    struct View {
        std::vector<Cargo> cargo;  // by rising transport
    };
    View snapshot() const;
    bool active = false;
    std::vector<uint8_t> ship, fisher, submarine;  // per unit kind
    std::vector<int32_t> capacity;

    void configure(World &w);
    bool ship_kind(const World &w, int32_t kind) const;
    bool is_ship(const World &w, int32_t slot) const;
    Domain domain_of(const World &w, int32_t slot) const;
    void enter(World &w, int32_t slot);
    void leave(World &w);
    void spawned(World &w, int32_t kind);
    bool open_at(const World &w, Domain domain, Vec2 point, int32_t player) const;
    bool is_transport(const World &w, int32_t slot) const;
    bool is_fishing_boat(const World &w, int32_t slot) const;
    int32_t carried(int32_t transport) const;
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    std::string_view fish_reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void fish(World &w, std::span<const int32_t> boats, int32_t site);
    void fired(World &w, int32_t slot);
    void died(World &w, int32_t slot);
    void release(World &w, int32_t slot);
    void hide_submarines(const World &w, std::vector<int32_t> &masks) const;
    void complete_step(World &w);

    MEMBERS(active, ship, fisher, submarine, capacity)
};
