#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "ai/war/at_sea.h"

class RivalEconomy;
struct AtSea;

// Where the dock and the naval yard go. The search walks in square rings round a point and asks about a few cells in each
// decision; what it found to be inland it never asks about again.
class Shores {
public:
    enum Kind : int32_t { DOCK, NAVAL_YARD, KINDS };
    static constexpr std::string_view IDS[KINDS] = {"dock", "naval_yard"};
    static constexpr int32_t RING_AT_FISH = 2, RING_AT_HOME = 6;  // where the search begins

    int32_t wanted = -1;  // a kind
    PutAside savings;     // for it

    void reserve(RivalEconomy &host);
    bool tend_foundations(RivalEconomy &host, const RivalView &view);  // true when it gave one up
    // On a sea; with `for_fish` also on a pond or river where fish are known.
    void seek(const AtSea &sea, Kind kind, Vec2 centre, int32_t first_ring, bool for_fish);

    bool searched_all(Kind kind) const { return searches[size_t(kind)].rest_until > 0; }  // once at least, and in vain

    std::string fault() const;

    MEMBERS(wanted, savings, searches, foundations)

private:
    struct Search {
        int32_t cell = -1;                      // found, and waiting for its price
        int32_t ring = RING_AT_HOME, turn = 0;  // the next cell to ask about
        std::array<int32_t, 3> from{-1, -1, -1};  // the cell in the middle, and the first ring
        int64_t rest_until = 0;
        std::vector<int32_t> avoid;             // where a foundation was given up
        std::vector<int32_t> inland;            // sorted
        MEMBERS(cell, ring, turn, from, rest_until, avoid, inland)
    };
    struct Foundation {
        double progress = 0.0;
        int64_t step = 0;                       // when it last grew
        bool helped = false;
        MEMBERS(progress, step, helped)
    };
    static void probe(const AtSea &sea, std::string_view id, Search &search, bool for_fish);

    std::array<Search, KINDS> searches;
    OrderedMap<UnitKey, Foundation> foundations;
};
