/*
 * Spreads a group of citizens over the wanted resource site and, where that has no room, over
 * others of its kind nearby. The request is first cut down to living citizens. Each then gets a
 * place in turn, while a local tally follows the places that the ones before him took or left. The
 * world is only read: the caller gets the plan, or a reason with both lists empty.
 */
#include "sim/work/site_admission.h"

#include <algorithm>

#include "engine/core/distinct.h"
#include "sim/world.h"

SiteAdmission::Plan SiteAdmission::plan(const World &w, std::span<const int32_t> units, int32_t site) {
    const MatchState &m = w.match_state;
    const Economy &e = w.economy;
    const int32_t sites = int32_t(m.site_kind.size());
    if (site < 0 || site >= sites) return {"invalid_command", {}, {}};
    std::vector<int32_t> actors;
    for (const int32_t unit : units)
        if (unit >= 0 && unit < w.slot_count() && w.alive[unit] && e.is_citizen(w, unit)) actors.push_back(unit);
    // A unit named twice would otherwise be tallied twice and take two places.
    make_distinct(actors);
    if (actors.empty()) return {"invalid_command", {}, {}};

    // How many would work at each site if the plan were carried out. Only sites in reach of the wanted one matter; the
    // places that its actors leave elsewhere count too.
    std::vector<int32_t> workers(size_t(sites), -1);
    // Minus one means not asked yet. The entry is returned by reference, so the increments and
    // decrements below stay in the tally.
    const auto count = [&](int32_t at) -> int32_t & {
        if (workers[at] < 0) workers[at] = e.room(SourceKind::SITE, at);
        return workers[at];
    };
    const int32_t most = e.maximum(w, SourceKind::SITE, site);
    const double radius_squared = e.rules.retarget_radius * e.rules.retarget_radius + 0.00001;
    const auto has_room = [&](int32_t at) { return e.available(w, SourceKind::SITE, at) && count(at) < most; };

    Plan plan;
    for (const int32_t actor : actors) {
        // He gives up his old place before he looks for one. At a site with a limit of 5 and 5 at
        // work, one of those five brings the tally to 4 and so may stay.
        if (e.source_kind[actor] == SourceKind::SITE) --count(e.source[actor]);
        int32_t picked = has_room(site) ? site : -1;
        float nearest = 0.0f;
        for (int32_t other = 0; picked != site && other < sites; ++other) {
            if (other == site || m.site_kind[other] != m.site_kind[site]) continue;
            if (double(m.site_position[other].distance_squared_to(m.site_position[site])) > radius_squared) continue;
            const float distance = m.site_position[other].distance_squared_to(w.position(actor));
            // A later site must be strictly nearer, so the lowest index wins a tie. The reach
            // options are asked for last, only for a site that would win.
            if ((picked >= 0 && distance >= nearest) || !has_room(other)) continue;
            if (e.reach.options(w, actor, SourceKind::SITE, other).empty()) continue;
            picked = other;
            nearest = distance;
        }
        if (picked < 0) return {"no_space", {}, {}};
        ++count(picked);
        plan.ids.push_back(actor);
        plan.sites.push_back(picked);
    }
    return plan;
}
