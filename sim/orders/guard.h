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

// Units that follow a friend in a fan behind him, strike what comes near him, and come back.
class Guard {
public:
    static constexpr double LEASH_M = 16.0;  // from his ward he follows nobody farther
    struct Post {
        int32_t generation = 0;  // the guard's
        int32_t player = -1;     // who gave the order
        Ref ward;
        Vec2 at;                 // the place behind the ward that it was last sent to; infinite: none
        MEMBERS(generation, player, ward, at)
    };

    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> units, int32_t ward);
    void stop(int32_t slot) { posts.erase(slot); }
    bool has(int32_t slot) const { return posts.contains(slot); }
    void tick(World &w);
    std::vector<std::pair<int32_t, int32_t>> links(const World &w) const;  // guard and ward, by rising guard
    std::string fault(const World &w) const;

    MEMBERS(posts, near)

private:
    static bool can_guard(const World &w, int32_t slot);
    int32_t threat(const World &w, int32_t slot, int32_t ward);
    void act(World &w, int32_t slot, Post &post);
    Vec2 place_at(World &w, int32_t slot, int32_t ward) const;
    void follow(World &w, int32_t slot, Post &post, bool now);

    OrderedMap<int32_t, Post> posts;  // by guard
    Memo<std::vector<int32_t>> near;
};
