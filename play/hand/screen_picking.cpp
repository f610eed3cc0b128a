#include "play/hand/screen_picking.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "mapgen/geometry.h"
#include "sim/work/single_animal.h"
#include "view/draw_scale.h"
#include "view/fog_policy.h"
#include "view/height_field.h"
#include "view/landscape/tree_assets.h"
#include "view/units/unit_table.h"

static constexpr double CELL = 4.0;    // of the buckets
static constexpr double ASIDE = 4.0, ASIDE_IN_AIR = 18.0;  // how far beside its place a unit may be drawn, at most
static constexpr double SLACK = 1.0;   // metres beside and before the trace of the pointer on the ground
static constexpr double SITE_HEIGHT = 2.0;  // metres: a bush is clicked on its berries, not on the grass in front
static constexpr double SITE_BODY = 2.0;    // how far a mine or bush itself reaches round its middle
static constexpr Vec3 RIDER{3.4, 3.0, 1.2}, ENGINE{4.8, 2.0, 1.9};  // length, height and width, nearly the same for all of them
static constexpr double INFINITE = std::numeric_limits<double>::infinity();

double site_pick_radius(int32_t kind, double full_amount) {
    constexpr double RADIUS[] = {2.5, 7.0, 2.0, 3.6, 3.6, 3.6};
    if (kind == MapData::HERD && is_single_animal(full_amount)) return 1.36;
    return RADIUS[std::clamp(kind, 0, 5)];
}

void ScreenPicking::configure(int32_t local, CameraProjection &projection, const MapData &ground, std::shared_ptr<const Content> tables) {
    player = local;
    camera = &projection;
    map = &ground;
    content = std::move(tables);
    sizes.clear();
}

void ScreenPicking::set_snapshot(SnapshotPtr next) {
    snapshot = std::move(next);
    filled = false;
    asked_at.reset();
}

const ScreenPicking::Size &ScreenPicking::size_of(int32_t slot) {
    const int32_t type = snapshot->type[size_t(slot)];
    const auto known = sizes.find(type);
    if (known != sizes.end()) return known->second;
    Size &size = sizes[type];
    if (!content) return size;
    const std::string_view id = UnitTable::art_of(*content, content->units().ids[size_t(type)]);
    const std::string &rig = content->units().text(type, "rig_kind");
    Vec3 box;
    if (const Hulls::Item *hull = Hulls::item(id)) {
        box = hull->dims * (DrawScale::DRAW_SCALE * Hulls::hull_scale(id));
        if (hull->rig_kind == Hulls::PLANE) size.above = UnitTable::FLIGHT_M;
    } else if (rig == "mounted") box = RIDER;
    else if (rig == "vehicle") box = ENGINE;
    else return size;
    size.length = box.x;
    size.width = std::max(BODY_WIDTH, box.z);
    size.height = std::max(1.2, box.y);
    size.reach += std::hypot(box.x, box.z) / 2;
    return size;
}

// The ray ends at this point of the ground. This is the point that it passed so many metres higher. A nearly level ray counts
// as a steeper one, or the answer would lie far off the map.
static Vec2 under_ray(Vec2 ground, const Ray &ray, double height) {
    return ground + ray.direction.ground() * (height / std::min(-0.25, double(ray.direction.y)));
}

static int64_t bucket(double x, double z) { return int64_t(std::floor(x / CELL)) * 65536 + int64_t(std::floor(z / CELL)); }

void ScreenPicking::fill_buckets() {
    if (filled) return;
    filled = true;
    tallest = BODY_HEIGHT;
    long_ones.clear();
    for (auto &entry : buckets) entry.second.clear();
    for (int32_t slot = 0; slot < snapshot->unit_count(); ++slot) {
        if (!sees(slot)) continue;
        const Size &size = size_of(slot);
        tallest = std::max(tallest, size.above + size.height);
        if (size.reach > 0.0) long_ones.push_back(slot);
        else buckets[bucket(snapshot->x[size_t(slot)], snapshot->z[size_t(slot)])].push_back(slot);
    }
}

float ScreenPicking::Body::distance_to(Point at) const {
    bool inside = false;
    float nearest = std::numeric_limits<float>::infinity();
    for (size_t i = 0; i < count; ++i) {
        const Point a = points[i], b = points[(i + 1) % count], way = b - a;
        const float along = way.dot(way) > 0.0f ? std::clamp((at - a).dot(way) / way.dot(way), 0.0f, 1.0f) : 0.0f;
        nearest = std::min(nearest, (a + way * along).distance_to(at));
        if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
    }
    return inside ? 0.0f : nearest;
}

static bool cross(Point a, Point b, Point c, Point d) {
    const auto apart = [](float a, float b, float c, float d) { return std::max(a, b) < std::min(c, d) || std::max(c, d) < std::min(a, b); };
    if (apart(a.x, b.x, c.x, d.x) || apart(a.y, b.y, c.y, d.y)) return false;  // also when all lie on one line
    const auto side = [](Point p, Point q, Point r) { return (q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x); };
    return side(a, b, c) * side(a, b, d) <= 0 && side(c, d, a) * side(c, d, b) <= 0;
}

bool ScreenPicking::Body::touches(Rect area) const {
    const Point low = area.position, high = area.end();
    for (const Point p : corners())
        if (p.x >= low.x && p.x <= high.x && p.y >= low.y && p.y <= high.y) return true;
    const Point edges[] = {low, {high.x, low.y}, high, {low.x, high.y}};
    for (size_t i = 0; i < 4; ++i) {
        if (contains(edges[i])) return true;
        for (size_t k = 0; k < count; ++k)
            if (cross(points[k], points[(k + 1) % count], edges[i], edges[(i + 1) % 4])) return true;
    }
    return false;
}

// Keeps of these points those that lie all round the others, and says how many.
static size_t outline(std::array<Point, 8> &points) {
    const auto turn = [](Point a, Point b, Point c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); };
    std::sort(points.begin(), points.end(), [](Point a, Point b) { return std::tie(a.x, a.y) < std::tie(b.x, b.y); });
    std::array<Point, 16> round;
    size_t count = 0;
    for (const bool back : {false, true}) {
        const size_t first = count;
        for (size_t i = 0; i < points.size(); ++i) {
            const Point next = points[back ? points.size() - 1 - i : i];
            while (count >= first + 2 && turn(round[count - 2], round[count - 1], next) <= 0.0f) --count;
            round[count++] = next;
        }
        --count;  // the other half begins there
    }
    std::copy_n(round.begin(), count, points.begin());
    return count;
}

std::optional<ScreenPicking::Body> ScreenPicking::body(int32_t slot) {
    if (slot < 0 || slot >= snapshot->unit_count() || !sees(slot) || !camera->camera()) return {};
    const std::optional<Vec3> feet = camera->unit_position(slot);
    if (!feet) return {};
    const Size &size = size_of(slot);
    const Vec3 head = *feet + Vec3{0, size.height, 0};
    Camera &eye = *camera->camera();
    if (eye.is_behind(*feet) || eye.is_behind(head)) return {};
    Body body;
    const auto add = [&](Vec3 place) { body.points[body.count++] = camera->screen_of(place); };
    if (size.length > 0.0) {
        const double facing = camera->unit_facing(slot).value_or(snapshot->facing[size_t(slot)]);
        const Vec3 ahead = Vec3{std::sin(facing), 0, std::cos(facing)} * (size.length / 2),
                   side = Vec3{std::cos(facing), 0, -std::sin(facing)} * (size.width / 2);
        for (const Vec3 middle : {*feet, head})
            for (const Vec3 end : {middle - ahead, middle + ahead}) add(end - side), add(end + side);
    } else {
        const Vec3 side = eye.world_transform().x.normalised() * (size.width / 2);
        add(*feet - side), add(*feet + side), add(head + side), add(head - side);
    }
    for (const Point p : body.corners())
        if (!p.is_finite()) return {};
    if (size.length > 0.0) body.count = outline(body.points);
    body.depth = eye.depth((*feet + head) * 0.5);
    return body;
}

// Everybody who may stand under these points of the screen: a unit's feet lie between the ground under the pointer and
// where a body as tall as the tallest would have to stand to reach up to it.
std::vector<int32_t> ScreenPicking::candidates(const std::vector<Point> &corners, bool owned, bool narrow) {
    fill_buckets();
    const auto wanted = [&](int32_t slot) { return !owned || snapshot->owner[size_t(slot)] == player; };
    std::vector<Segment> trace;
    // Toward the sides of the screen the rays run more and more askew, so each has a line of its own on the ground.
    const Vec3 eye = camera->camera()->world_transform().origin;
    const auto look_back = [&](Vec3 hit, double slope) {
        const Vec2 way = eye.ground() - hit.ground();
        const double pitch = (eye.y - hit.y) / std::max(0.001, double(way.length()));
        const Vec2 toward = way.normalised(), at = hit.ground();
        trace.push_back({at - toward * SLACK, at + toward * (tallest / std::max(0.25, pitch - slope))});
    };
    for (const Point corner : corners) {
        const std::optional<Vec3> ground = camera->ground_point(corner);
        if (!ground) {  // the sky: everybody may be there
            std::vector<int32_t> all;
            for (int32_t slot = 0; slot < snapshot->unit_count(); ++slot)
                if (wanted(slot)) all.push_back(slot);
            return all;
        }
        look_back(*ground, std::tan(radians(30)));  // the land may rise toward the eye
        const Ray ray = camera->camera()->ray(corner);
        const std::optional<double> level = ray.direction.y < -0.0001 ? ray.hit_level(0.0) : std::nullopt;
        if (level) look_back(ray.at(*level), 0.0);
    }
    double low_x = INFINITE, low_z = INFINITE, high_x = -INFINITE, high_z = -INFINITE;
    for (const Segment &s : trace)
        for (const Vec2 p : {s.from, s.to}) {
            low_x = std::min(low_x, p.x - SLACK), high_x = std::max(high_x, p.x + SLACK);
            low_z = std::min(low_z, p.z - SLACK), high_z = std::max(high_z, p.z + SLACK);
        }
    const auto in_area = [&](Vec2 p, double reach) {
        return p.x >= low_x - reach && p.x <= high_x + reach && p.z >= low_z - reach && p.z <= high_z + reach;
    };
    // Units in a fight are drawn beside their places, and planes circle. Where they are drawn takes long to find out, so only
    // those are asked whose places are near enough.
    const auto near_trace = [&](int32_t slot, const Size &size) {
        const double reach = size.reach;
        if (!in_area(snapshot->position(slot), reach + (size.above > 0.0 ? ASIDE_IN_AIR : ASIDE))) return false;
        const std::optional<Vec3> feet = camera->unit_position(slot);
        const Vec2 p = feet ? feet->ground() : snapshot->position(slot);
        if (!narrow) return in_area(p, reach);
        return std::any_of(trace.begin(), trace.end(), [&](const Segment &s) { return segment_distance(p, s.from, s.to) <= SLACK + reach; });
    };
    std::vector<int32_t> found;
    for (int64_t x = int64_t(std::floor((low_x - ASIDE) / CELL)); x <= int64_t(std::floor((high_x + ASIDE) / CELL)); ++x)
        for (int64_t z = int64_t(std::floor((low_z - ASIDE) / CELL)); z <= int64_t(std::floor((high_z + ASIDE) / CELL)); ++z) {
            const auto known = buckets.find(x * 65536 + z);
            if (known == buckets.end()) continue;
            for (const int32_t slot : known->second)
                if (wanted(slot) && near_trace(slot, size_of(slot))) found.push_back(slot);
        }
    for (const int32_t slot : long_ones)
        if (wanted(slot) && near_trace(slot, size_of(slot))) found.push_back(slot);
    std::sort(found.begin(), found.end());
    return found;
}

std::vector<Ref> ScreenPicking::units_in(Rect area, int32_t type) {
    std::vector<Ref> units;
    if (!snapshot || !camera->camera()) return units;
    const Point low = area.position, high = area.end();
    for (const int32_t slot : candidates({low, {high.x, low.y}, high, {low.x, high.y}}, true, false)) {
        if (type >= 0 && snapshot->type[size_t(slot)] != type) continue;
        const std::optional<Body> seen = body(slot);
        if (seen && seen->touches(area)) units.push_back({slot, snapshot->generation[size_t(slot)]});
    }
    return units;
}

std::optional<Point> ScreenPicking::beside(Point at, float reach, bool own) {
    std::optional<Point> nearest;
    if (!snapshot || !camera->camera()) return nearest;
    const Point low = at - Point{reach, reach}, high = at + Point{reach, reach};
    for (const int32_t slot : candidates({low, {high.x, low.y}, high, {low.x, high.y}}, own, false)) {
        const std::optional<Body> seen = own || snapshot->owner[size_t(slot)] != player ? body(slot) : std::nullopt;
        if (!seen || seen->distance_to(at) > reach) continue;
        reach = seen->distance_to(at);
        nearest = std::accumulate(seen->corners().begin(), seen->corners().end(), Point()) * (1.0f / float(seen->count));
    }
    return nearest;
}

bool ScreenPicking::is_in_sight(Vec2 place) const { return Fog::sight_at(*snapshot, player, place) == Fog::IN_SIGHT; }

const std::vector<ScreenPicking::Thing> &ScreenPicking::under(Point at) {
    if (!snapshot || !camera->camera()) return found;
    const Transform eye = camera->camera()->world_transform();
    if (asked_at == at && asked_eye == std::array{eye.origin, eye.z}) return found;
    asked_at = at;
    asked_eye = {eye.origin, eye.z};
    const Ray ray = camera->camera()->ray(at);
    const std::optional<Vec3> ground = camera->ground_point(at);
    const Look look{ray, ground.value_or(Vec3()), ground ? ray.origin.distance_to(*ground) / ray.direction.length() : INFINITE};

    std::vector<Thing> met;  // at equal depth the first found comes first
    for (const int32_t slot : candidates({at}, false, true))
        if (const std::optional<Body> seen = body(slot); seen && seen->contains(at))
            met.push_back({{Kind::UNIT, slot, snapshot->generation[size_t(slot)]}, seen->depth / camera->camera()->depth(ray.at(1.0))});
    const std::optional<Thing> site = ground ? find_site(look) : std::nullopt;
    if (site) met.push_back(*site);
    find_buildings(look, met);
    std::optional<Thing> tree = ground ? find_tree(look, site.has_value(), true) : std::nullopt;
    if (ground && !tree) tree = find_tree(look, site.has_value(), false);
    if (tree) met.push_back(*tree);
    std::stable_sort(met.begin(), met.end(), [](const Thing &a, const Thing &b) { return a.depth < b.depth; });
    found.clear();
    for (const Thing &thing : met)
        if (std::none_of(found.begin(), found.end(), [&](const Thing &before) { return hides(before, thing); })) found.push_back(thing);
    return found;
}

// Units are drawn through all else. A roof is wide, and what is built or dug behind it is often half in view.
bool ScreenPicking::hides(const Thing &before, const Thing &behind) const {
    const Buildings &b = snapshot->buildings;
    const size_t slot = size_t(behind.what.slot);
    if (!before.in_sight) return false;
    switch (before.what.kind) {
    case Kind::SITE: return behind.what.kind == Kind::BUILDING || behind.what.kind == Kind::FOREST;
    case Kind::FOREST: return behind.what.kind == Kind::SITE;
    case Kind::BUILDING:
        if (behind.what.kind == Kind::BUILDING) return b.owner[slot] != player || b.finished(behind.what.slot) || b.plot_granary[slot] >= 0;
        return behind.what.kind == Kind::FOREST;
    default: return false;
    }
}

// The nearest one to the last metres of the ray. Its surroundings count as the site, but don't hide what stands there.
std::optional<ScreenPicking::Thing> ScreenPicking::find_site(const Look &look) const {
    const Vec2 ground = look.ground.ground(), above = under_ray(ground, look.ray, SITE_HEIGHT);
    const std::shared_ptr<const std::vector<Fog::ShownSite>> sites = Fog::sites(*snapshot, player);
    int32_t nearest = -1;
    double distance = INFINITE;
    for (size_t i = 0; i < sites->size(); ++i) {
        const Fog::ShownSite &site = (*sites)[i];
        const double away = segment_distance(site.position, ground, above);
        if (site.amount <= 0.0 || site.full_amount <= 0.0 || away > site_pick_radius(site.kind, site.full_amount) || away >= distance) continue;
        distance = away;
        nearest = int32_t(i);
    }
    if (nearest < 0) return {};
    const Vec2 place = (*sites)[size_t(nearest)].position;
    const Vec3 middle = on_ground(place, look.ground.y);
    const double passes = (middle - look.ray.origin).dot(look.ray.direction) / look.ray.direction.dot(look.ray.direction);
    const bool is_touched = look.ray.at(passes).distance_to(middle) <= SITE_BODY;
    return Thing{{Kind::SITE, nearest}, is_touched ? std::min(passes, look.end) : look.end, is_in_sight(place)};
}

void ScreenPicking::find_buildings(const Look &look, std::vector<Thing> &met) const {
    const BuildingBoxes *boxes = camera->building_boxes();
    if (!boxes || !(look.ray.direction.y < -0.0001)) return;
    Thing beside;  // above the slope of its roof, a building is meant only when nothing else is seen there
    double nearest = INFINITE;
    for (size_t i = 0; i < boxes->entries.size(); ++i) {
        const BuildingBoxes::Entry &entry = boxes->entries[i];
        const std::optional<double> box = look.ray.hit(entry.box);
        if (!box || !Fog::shows(*snapshot, player, {entry.slot, entry.generation})) continue;
        const std::optional<double> wall = boxes->hit ? boxes->hit(i, look.ray) : box;
        const Thing building{{Kind::BUILDING, entry.slot, entry.generation}, wall.value_or(look.end)};
        if (wall) met.push_back(building);
        else if (*box < nearest) beside = building, nearest = *box;
    }
    if (nearest < INFINITE) met.push_back(beside);
}

// The first tree that the ray meets, or the wood in which it ends: of those in sight, or of those that are remembered.
std::optional<ScreenPicking::Thing> ScreenPicking::find_tree(const Look &look, bool over_site, bool in_sight) const {
    constexpr double TALLEST = 13.0, REACH = 5.0;  // of a tree, from the middle of its cell
    const Ray &ray = look.ray;
    const Vec2 ground = look.ground.ground();
    const SharedBlocks<float> &wood = in_sight ? snapshot->match.forest_wood : Fog::remembered_wood(*snapshot, player);
    const auto tree_at = [&](Vec2 place) {
        const int32_t cell = map->cell_at(place);
        return size_t(cell) < wood.size() && wood[size_t(cell)] > 0.0f && is_in_sight(place) == in_sight ? cell : -1;
    };
    int32_t tree = -1;
    double depth = look.end;
    if (const BuildingBoxes *boxes = camera->building_boxes(); boxes && boxes->hit) {  // the flat view draws no crowns
        // The thin edges of crowns don't hide a mine or a bush, of which little may be left in view.
        const double size = over_site ? 0.6 : 1.0;
        const Vec2 begin = under_ray(ground, ray, TALLEST), reach{REACH, REACH};
        const int32_t first = map->cell_at(Vec2{std::min(begin.x, ground.x), std::min(begin.z, ground.z)} - reach);
        const int32_t last = map->cell_at(Vec2{std::max(begin.x, ground.x), std::max(begin.z, ground.z)} + reach);
        Vec2 leaf_at = ground;  // what stands behind it needn't be looked at
        for (int32_t z = last / map->width; z >= first / map->width; --z)
            for (int32_t x = first % map->width; x <= last % map->width; ++x) {
                const int32_t cell = map->cell({x, z});
                const Vec2 place = map->position(cell);
                if (segment_distance(place, begin, leaf_at) > REACH || tree_at(place) < 0) continue;
                const std::shared_ptr<Mesh> shape = TreeAssets::shape(TreeAssets::tree(*map, cell, map->width));
                const Transform to_model = (TreeAssets::place(*map, cell) * Transform::scaled({size, size, size})).inverse();
                const std::optional<double> leaf =
                    shape ? shape->hit({to_model.point(ray.origin), to_model.direction(ray.direction)}) : std::nullopt;
                if (leaf && *leaf < depth) tree = cell, depth = *leaf, leaf_at = ray.at(depth).ground();
            }
    }
    if (tree < 0) tree = tree_at(ground);
    if (tree < 0) {  // a gap with trees on three sides is part of the wood
        int32_t sides = 0;
        for (const Vec2 side : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, 1}, Vec2{0, -1}}) {
            const int32_t near = std::max(tree_at(ground + side * 2), tree_at(ground + side * 4));
            if (near >= 0) tree = near, ++sides;
        }
        if (sides < 3) return {};
    }
    return Thing{{Kind::FOREST, -1, 0, tree}, depth, in_sight};
}
