#pragma once
#include <optional>

#include "ai/war/at_sea.h"

// Mines beyond the water: finds out which nobody reaches on foot, ships a crew to them and lets it work there.
class Colonies {
public:
    bool wants_ship() const { return voyage || !overseas.empty(); }
    Ref ship() const { return voyage ? voyage->ship : Ref{}; }  // of the voyage under way

    // Nobody else gives its people orders, or spends what a colony needs for its settlement: until it has one, they stand
    // there with full hands.
    void reserve(RivalEconomy &host, const RivalView &view);
    void go_on(const AtSea &sea);  // who has left home, whatever has become of the docks
    void learn(const AtSea &sea);
    void decide(const AtSea &sea, const Soldiers &free, const std::vector<Ref> &invaders);

    MEMBERS(overseas, voyage, colonies, next_step, receipt_seen_step, prospect_step, prospected, prospector, savings)

private:
    struct Mine {
        Vec2 position;
        SiteKind kind = STONE_SITE;
        MEMBERS(position, kind)
    };
    struct Voyage {
        bool sails = false;            // before that, the crew boards
        int32_t site = -1;
        Vec2 position;
        std::vector<Ref> crew;
        Ref ship;
        int64_t step = 0;
        MEMBERS(sails, site, position, crew, ship, step)
    };
    struct Colony {
        int32_t site = -1;
        Vec2 position;
        std::vector<Ref> people;
        int64_t build_step = -100000;  // when a settlement was last ordered
        MEMBERS(site, position, people, build_step)
    };
    struct Prospector {
        Ref ref;
        int32_t site = -1;
        Mine mine;
        int64_t step = 0;
        MEMBERS(ref, site, mine, step)
    };
    void claim(RivalEconomy &host) const;
    void save_up(RivalEconomy &host, const RivalView &view);
    void work(const AtSea &sea);
    void judge_prospector(const AtSea &sea);
    void prospect(const AtSea &sea);
    void embark(const AtSea &sea, Ref transport);
    void sail(const AtSea &sea);
    void end_voyage(const AtSea &sea);
    std::vector<Ref> pick_colonists(const AtSea &sea) const;
    bool is_colonist(Ref citizen) const;

    OrderedMap<int32_t, Mine> overseas;  // by site
    std::optional<Voyage> voyage;
    std::vector<Colony> colonies;
    int64_t next_step = 0;               // no voyage before
    int64_t receipt_seen_step = -1;
    int64_t prospect_step = -100000;
    OrderedMap<int32_t, bool> prospected;
    std::optional<Prospector> prospector;
    PutAside savings;
};
