#include "ai/town/foraging.h"

#include <algorithm>

#include "ai/economy.h"

static constexpr double CAMP_DISTANCE = 35.0, CLUSTER_RADIUS = 16.0, CAMP_FOOD = 600.0, PLACE_RADIUS = 10.0;
static constexpr int32_t FAR_WORKERS = 3;
static constexpr size_t MOST_CENTRES = 4;
static constexpr int64_t RETRY_STEPS = 300;

using Site = RivalView::Site;

std::optional<Vec2> Foraging::camp_spot(RivalEconomy &host, const RivalView &view, Vec2 home) {
    std::vector<const Site *> sites;
    for (const Site &site : view.sites)
        if (site.kind <= HERD && !host.source_failed({FOOD, RivalEconomy::Job::Field::SITE, site.slot}))
            sites.push_back(&site);
    std::optional<Vec2> best;
    double best_score = 0.0;
    for (const Site *centre : sites) {
        if (RivalEconomy::drop_distance(centre->position, host.food_drops(), home) <= CAMP_DISTANCE) continue;
        double food = 0, x = 0, z = 0;
        for (const Site *site : sites) {
            if (site->position.distance_to(centre->position) > CLUSTER_RADIUS) continue;
            food += site->amount;
            x += site->amount * site->position.x;
            z += site->amount * site->position.z;
        }
        const double score = food / std::max(20.0, double(centre->position.distance_to(home)));
        if (food < CAMP_FOOD || score <= best_score) continue;
        best_score = score;
        best = Vec2{float(x / food), float(z / food)};
    }
    return best;
}

void Foraging::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    due = false;
    if (host.saving || !host.opening_plan || host.opening() || host.granary_ready() || host.unfinished("settlement"))
        return;
    const std::vector<Vec2> &drops = host.food_drops();
    if (host.buildings("settlement").size() + host.buildings("town_centre").size() >= MOST_CENTRES || drops.empty()) return;
    const Vec2 home = drops.front();
    const auto is_far = [&](const Site *site) {
        return site && site->kind <= FISH && RivalEconomy::drop_distance(site->position, drops, home) > CAMP_DISTANCE;
    };
    const auto workers = std::count_if(view.units.begin(), view.units.end(), [&](const RivalView::Unit &citizen) {
        return citizen.gathering() && citizen.target_kind == TargetKind::SITE && is_far(view.site(citizen.target));
    });
    if (workers < FAR_WORKERS && !is_far(host.best_food(home))) return;

    const std::optional<Vec2> spot = camp_spot(host, view, home);
    const Value &row = host.content().buildings().row("settlement");
    if (!spot || row.is_null()) return;
    due = true;
    if (view.step - tried < RETRY_STEPS) return;
    if (host.budget[WOOD] - row["cost"]["wood"].number() <
        ArmyPlan::reserve_floor(ArmyPlan::citizen_row(age_row))[WOOD])
        return;
    tried = view.step;
    host.construct("settlement", *spot, PLACE_RADIUS, host.builder_for(*spot));
}
