/*
 * Turns each new snapshot into batches of bushes, animals, mines and fish. consume_snapshot() goes
 * through the sites that the fog lets the player know and lets the add functions fill `batches`
 * between begin() and show(); render() then only moves the shaders' clock. `animals` and
 * `gathered` live on from step to step and are indexed by the site's place in the list, so that
 * place must stay the same during a match. setup() has to come first, since it supplies map and
 * models.
 */
#include "view/sites/sites_layer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/platform/clock.h"
#include "sim/types.h"
#include "sim/work/single_animal.h"
#include "view/fog_policy.h"
#include "view/height_field.h"
#include "view/units/headings.h"


void SitesLayer::setup(const MapData &given, std::shared_ptr<const Content>, int32_t local_player) {
    // Only the address is kept, so the map must outlive its use here.
    map = &given;
    player = std::max(local_player, 0);
    batches.clear();
    if (!models) models = std::make_unique<SiteModels>();
    // Below any real step, so that a new match may begin at 0 again.
    step = last_step = -1;
    animals.clear();
    gathered.clear();
}

void SitesLayer::add(int shape, Vec2 at, double height, double turn, double own, double second) {
    Transform place = Transform::turned_y(turn);
    place.origin = on_ground(at, height);
    const float custom[] = {float(frac(own)), float(second), 0, 1};
    batches.add(shape, place, {}, custom);
}

// Works out how an animal gets from its last place to `to`. Only one that was drawn in the
// previous step has a way to go; one that is new, or was out of sight in between, simply stands
// there with a heading made from its number.
SitesLayer::Animal::Move SitesLayer::Animal::go(int64_t step, int64_t last_step, Vec2 to, bool is_down, int32_t number) {
    constexpr double MOST_TURN = 0.35, FALLS = 0.2;  // a step
    const bool known = seen >= 0 && seen == last_step;
    const int64_t steps = known ? step - last_step : 0;
    Move move;
    if (!known) {
        heading = wrapped(number * 2.399);
        // Past 10 steps it neither turns nor walks, but appears at the new place.
        fall = is_down ? 1.0 : 0.0;  // it fell before we came
    } else if (steps <= 10) {
        const Vec2 way = to - at;
        if (steps == 1) move.back = at - to;
        // The direction of a shorter way would be little more than noise.
        if (way.length() > 0.005f) {
            const double most = MOST_TURN * double(steps);
            // Heading 0 looks along +z. A turn of 1.0 takes three single steps: 0.35, 0.35 and
            // 0.30.
            move.turn = std::clamp(wrapped(std::atan2(way.x, way.z) - heading), -most, most);
            heading = wrapped(heading + move.turn);
        }
    }
    // The 0.01 marks the start of the fall, as a value of 0 would begin anew each time. Then it
    // goes 0.21, 0.41, 0.61, 0.81 and 1.
    if (known) fall = !is_down ? 0.0 : fall <= 0.0 ? 0.01 : std::min(fall + FALLS * double(steps), 1.0);
    at = to;
    seen = step;
    return move;
}

void SitesLayer::add_animal(int32_t number, Vec2 at, bool is_down) {
    constexpr double SCALE = 1.45;
    constexpr double RUNS_M = 0.4;  // a step
    Animal &animal = animals[size_t(number)];
    if (way_out && !is_down) {
        // The callback gives the whole offset that is wanted, from which only 0.4 is taken at a
        // time. A fallen animal keeps the offset it had.
        const Vec2 more = way_out(at, animal.aside) - animal.aside;
        animal.aside += more.length() > RUNS_M ? more.normalised() * RUNS_M : more;
    }
    at += animal.aside;
    // However far the wanted place has jumped, an animal seen last time covers at most 0.4 a step
    // from where it was drawn.
    if (animal.seen >= 0 && animal.seen == last_step) {
        const Vec2 way = at - animal.at;
        const double most = RUNS_M * double(step - last_step);
        if (way.length() > most) at = animal.at + way.normalised() * most;
    }
    const Animal::Move move = animal.go(step, last_step, at, is_down, number);
    // Only after go(), which has just changed the heading.
    Transform place = Transform::turned_y(animal.heading) * Transform::scaled({SCALE, SCALE, SCALE});
    place.origin = Height::on_ground(*map, at);
    const float custom[] = {float(frac(0.618034 * number)), float(animal.fall), move.back.x, move.back.z};
    batches.add(SiteModels::ANIMAL, place, {float(move.turn), 0, 0}, custom);
}

// One thicket, around which people find room. Its bushes are emptied one after the other.
void SitesLayer::add_bushes(const Snapshot &s, int32_t site, Vec2 at, double ratio) {
    const int bushes = 5 + site % 3;
    for (int i = 0; i < bushes; ++i) {
        // With 5 bushes and a ratio of 0.5 there are 2.5 to fill: two full ones, one at 0.5 that
        // is drawn half picked, and then the loop ends.
        const double fill = std::clamp(ratio * bushes - i, 0.0, 1.0);
        if (fill <= 0.0001) break;
        // Made from the site's number alone, so that the bushes stay where they are from step to
        // step. They stand 0.25, 0.70 or 1.15 from the middle.
        const double angle = 2.399 * i + 0.37 * site, away = 0.25 + 0.45 * (i % 3);
        Vec2 spot = at + Vec2{float(std::cos(angle) * away), float(std::sin(angle) * away)};
        if (map->water_depth(map->cell_at(spot)) > 0.05) spot = at + (spot - at) * 0.3f;  // none in the sea
        // Goes on to the next instead of ending, as another bush may stand on explored ground.
        if (s.fog_memory && Fog::sight_at(s, player, spot) == Fog::UNEXPLORED) continue;
        add(SiteModels::BUSH + depletion_stage(fill), spot, Height::height_at(*map, spot), angle, 0.137 * (7 * site + i));
    }
}

// Only hunters whom the player sees, too: a herd out of sight tells nothing of them.
bool SitesLayer::is_hunted(const Snapshot &s, int32_t site, Vec2 at) {
    if (s.fog_memory && Fog::sight_at(s, player, at) != Fog::IN_SIGHT) return false;
    // Counted at most once for each snapshot, and not at all when no herd is in sight;
    // consume_snapshot() clears the flag.
    if (!std::exchange(counted, true)) {
        hunters.assign(s.match.site_kind.size(), 0);
        for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
            const size_t i = size_t(slot);
            const int32_t target = s.match.task_target[i];
            // The cast makes a negative target huge, so the comparison refuses it too.
            if (s.alive[i] && s.match.task_target_kind[i] == TargetKind::SITE && size_t(target) < hunters.size()) ++hunters[size_t(target)];
        }
    }
    return hunters[size_t(site)] > 0;
}

void SitesLayer::add_herd(const Snapshot &s, int32_t site, Vec2 at, double ratio) {
    constexpr float GATHERS = 0.05f;  // a step
    const float wanted = is_hunted(s, site, at) ? 1.0f : 0.0f;
    float &close = gathered[size_t(site)];
    // From scattered to gathered takes 20 snapshots, and as many back.
    close += std::clamp(wanted - close, -GATHERS, GATHERS);
    // Rounded up, so half a herd shows 3 animals, and the last one stays until the site is empty.
    const int left = std::max(1, int(std::ceil(HERD * ratio)));
    for (int i = 0; i < left; ++i) {
        // Gathering shortens each way to 45 percent: the fifth animal comes from 4.9 to about 2.2.
        const double angle = 2.399 * i + site, away = (1.3 + 0.9 * i) * (1.0 - 0.55 * double(close));
        // Six numbers belong to each site: 12 is the single animal of site 2, and 13 to 17 are its
        // herd.
        add_animal(site * (HERD + 1) + 1 + i, at + Vec2{float(std::cos(angle) * away), float(std::sin(angle) * away)}, false);
    }
}

void SitesLayer::consume_snapshot(const SnapshotPtr &snapshot) {
    const Snapshot &s = *snapshot;
    // A snapshot that is repeated or older would spoil the step differences by which animals move.
    if (s.step <= step) return;
    const int64_t began = microseconds();
    last_step = std::exchange(step, s.step);
    batches.begin();
    drawn = 0;
    counted = false;
    const auto shown = Fog::sites(s, player);
    animals.resize(shown->size() * (HERD + 1));
    gathered.resize(shown->size());
    for (size_t i = 0; i < shown->size(); ++i) {
        const Fog::ShownSite &site = (*shown)[i];
        const int32_t number = int32_t(i);
        const double ratio = site.full_amount > 0 ? std::clamp(site.amount / site.full_amount, 0.0, 1.0) : 0.0;
        // Written this way round, it refuses a ratio that is not a number as well as 0.
        if (!(ratio > 0) || !site.position.is_finite()) continue;
        ++drawn;
        const Vec2 at = site.position;
        switch (site.kind) {
        case MapData::FORAGE: add_bushes(s, number, at, ratio); break;
        case MapData::HERD:
            // It lies down as soon as something has been taken from it; the 0.001 allows for
            // rounding.
            if (is_single_animal(site.full_amount)) add_animal(number * (HERD + 1), at, site.amount < site.full_amount - 0.001);
            else add_herd(s, number, at, ratio);
            break;
        case MapData::FISH: {
            // The higher of ground and water surface, so that the school never sinks below the
            // ground.
            const double water = std::max(Height::height_at(*map, at), double(map->water_surface_metres(map->cell_at(at))));
            add(SiteModels::SCHOOL, at, water + 0.06, 0, 0.17 * number, 7 - 2 * depletion_stage(ratio));
            add(SiteModels::LEAPING_FISH, at, water, 0, 0.17 * number);
            break;
        }
        default:
            if (site.kind >= MapData::STONE && site.kind <= MapData::IRON)
                add(SiteModels::STONE + site.kind - MapData::STONE, at, Height::height_at(*map, at), 2.399 * number, 0.173 * number);
        }
    }
    batches.show(*this, [this](int shape) { return models->kind(shape); });
    consume_usec = microseconds() - began;
}

// The same moment as the units: between the last two steps.
void SitesLayer::render(double seconds, Camera *) {
    const int64_t began = microseconds();
    // With a fraction of 0.25 the clock stands three quarters of a step back, in keeping with the
    // places drawn.
    models->set_seconds(seconds - (1.0 - fraction) * DT, fraction);
    render_usec = microseconds() - began;
}

Value::Dict SitesLayer::metrics() const {
    // In the order of SiteModels::Shape, by which it is indexed; a new shape needs its name here.
    constexpr std::string_view SHAPES[] = {"forage0", "forage1", "forage2", "animal", "stone", "gold", "iron", "ripple", "fish"};
    const std::map<int, ChunkedBatches::Count> counts = batches.counts();
    const ChunkedBatches::Count all = ChunkedBatches::sum(counts);
    Value::Dict shapes;
    for (const auto &[shape, count] : counts) shapes[SHAPES[shape]] = Value::Dict{{"triangles", count.triangles}, {"instances", count.instances}};
    return {{"component", "sites"}, {"sites", drawn}, {"instances", all.instances}, {"batches", all.batches}, {"rebuilt_batches", batches.rebuilt},
            {"triangles", all.triangles}, {"models", std::move(shapes)}, {"consume_usec", consume_usec}, {"render_usec", render_usec}};
}
