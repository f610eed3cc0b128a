#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "ai/rival_turn.h"
#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "engine/core/value.h"

class World;

// A whole running match, world and rivals, as bytes for a peer whose own has drifted away.
namespace NetState {
struct Pack {
    std::string data;
    int64_t size = 0;  // unpacked
};
Pack capture(const Value::Dict &settings, const World &world, const RivalTurn &rivals);

// What it holds.
struct Shared {
    int32_t version = 2;
    Value settings;
    std::string world;
    OrderedMap<int32_t, std::string> rivals;  // by seat, in the order in which they think
    MEMBERS(version, settings, world, rivals)
};
std::string unpack(Shared &match, std::string_view data, int64_t size);  // "" or what is wrong with it

// Takes it over, or says what is wrong with it and has changed nothing: the bytes come from another machine, which says
// how many steps that match has done. The rivals are then exactly those of the pack, in its order. `make_rival` makes one
// for a seat that has none here.
std::string restore(World &world, RivalTurn &rivals, std::string_view data, int64_t size, int64_t steps,
                    const std::function<std::unique_ptr<Rival>(int32_t seat)> &make_rival);
}  // namespace NetState
