#include "play/hand/screen_picking.h"

#include <algorithm>
#include <cmath>
#include <limits>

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
// A bush is clicked on its berries and a tree on its crown, not on the grass in front. In metres.
static constexpr double SITE_HEIGHT = 2.0, TREE_HEIGHT = 10.0, CROWN_WIDTH = 1.4;
static constexpr double SITE_BODY = 2.0;  // how far a mine or bush reaches round its middle
static constexpr Vec3 RIDER{3.4, 3.0, 1.2}, ENGINE{4.8, 2.0, 1.9};  // length, height and width as drawn; they differ little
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
    picked_at.reset();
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

// Above which ground the ray was so many metres higher, on its way to this point. Flat rays would run for ever.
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

bool ScreenPicking::Body::contains(Point at) const {
    bool inside = false;
    for (size_t i = 0; i < count; ++i) {
        const Point a = points[i], b = points[(i + 1) % count], way = b - a;
        const float along = way.dot(way) > 0.0f ? std::clamp((at - a).dot(way) / way.dot(way), 0.0f, 1.0f) : 0.0f;
        if ((a + way * along).distance_to(at) <= 0.001f) return true;
        if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
    }
    return inside;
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
    hits.clear();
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
        hits.push_back(ground->ground());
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
    // Fighters are drawn apart and planes in circles: only where they are seen tells. That is asked of those who may be there.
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

PickResult ScreenPicking::pick(const InputWorld &world, Point at) {
    if (!snapshot || !camera->camera()) return {};
    const Transform eye = camera->camera()->world_transform();
    if (picked_at == at && picked_eye == std::array{eye.origin, eye.z}) return picked;
    PickResult found;
    double nearest = INFINITE;
    for (const int32_t slot : candidates({at}, false, true)) {
        const std::optional<Body> seen = body(slot);
        if (!seen || !seen->contains(at) || seen->depth >= nearest) continue;
        nearest = seen->depth;
        found = {};
        found.kind = PickResult::Kind::UNIT;
        found.slot = slot;
        found.generation = snapshot->generation[size_t(slot)];
    }
    if (found.kind == PickResult::Kind::NONE) found = drawn_building(world, at);
    if (found.kind == PickResult::Kind::NONE) found = below(world, at);
    picked_at = at;
    picked_eye = {eye.origin, eye.z};
    return picked = found;
}

PickResult ScreenPicking::below(const InputWorld &world, Point at) {
    PickResult found;
    if (hits.empty()) return found;
    const Vec2 ground = hits.front();
    const Ray ray = camera->camera()->ray(at);
    const PickResult near = world.pick(player, ground, 1.5);
    if (near.kind != PickResult::Kind::UNIT) found = near;  // units are found on the screen only
    if (found.kind == PickResult::Kind::NONE || found.kind == PickResult::Kind::FOREST)
        if (const PickResult site = drawn_site(world, ground, ray, SITE_HEIGHT, false); site.kind != PickResult::Kind::NONE) found = site;
    if (found.kind == PickResult::Kind::SITE && hidden_by_tree(world, ground, ray, snapshot->match.site_position[size_t(found.slot)]))
        found = {};
    // A crown hides the trees behind it: people shall begin at the side of the wood that was clicked.
    if (found.kind == PickResult::Kind::NONE || found.kind == PickResult::Kind::FOREST)
        if (const PickResult tree = drawn_tree(world, ground, ray); tree.kind != PickResult::Kind::NONE) found = tree;
    if (found.kind == PickResult::Kind::NONE) found = clearing(world, ground);
    return found;
}

PickResult ScreenPicking::source(const InputWorld &world, Point at) {
    if (!snapshot || !camera->camera()) return {};
    candidates({at}, false, true);  // finds the ground, too
    const PickResult found = below(world, at);
    return found.kind == PickResult::Kind::SITE || found.kind == PickResult::Kind::FOREST ? found : PickResult{};
}

PickResult ScreenPicking::drawn_building(const InputWorld &world, Point at) {
    const BuildingBoxes *boxes = camera->building_boxes();
    const Ray ray = camera->camera()->ray(at);
    if (!boxes || !(ray.direction.y < -0.0001)) return {};
    const Buildings &b = snapshot->buildings;
    struct Met {
        double distance;
        size_t entry;
    };
    std::vector<Met> met;
    for (size_t i = 0; i < boxes->entries.size(); ++i) {
        const BuildingBoxes::Entry &entry = boxes->entries[i];
        if (entry.slot >= b.count() || b.generation[size_t(entry.slot)] != entry.generation) continue;
        if (const std::optional<double> enter = ray.hit(entry.box)) met.push_back({*enter, i});
    }
    if (met.empty()) return {};
    std::stable_sort(met.begin(), met.end(), [](const Met &a, const Met &b) { return a.distance < b.distance; });
    Met first = met.front();
    // Above a roof's slope the box of one building is in front of what is seen of the next.
    if (met.size() > 1 && boxes->hit) {
        double seen = INFINITE;
        for (const Met &box : met)
            if (box.distance < seen)
                if (const std::optional<double> wall = boxes->hit(box.entry, ray); wall && *wall < seen) first = {seen = *wall, box.entry};
    }
    // Nor does a bush beside a tent's slope mean the tent.
    if (boxes->hit && !boxes->hit(first.entry, ray))
        if (const PickResult site = below(world, at); site.kind == PickResult::Kind::SITE) return site;
    const int32_t nearest = boxes->entries[first.entry].slot;
    const Vec3 wall = ray.at(first.distance);
    const double height = wall.y - boxes->entries[first.entry].box.low.y;
    // Towns grow beside their mines: one that stands before the wall hides its foot.
    if (height < SITE_HEIGHT)
        if (const PickResult site = drawn_site(world, wall.ground(), ray, SITE_HEIGHT - height, true); site.kind != PickResult::Kind::NONE)
            return site;
    // The match has the last word: what the side doesn't see isn't there.
    const PickResult sure = world.pick(player, b.position[size_t(nearest)], 0.01);
    return sure.kind == PickResult::Kind::BUILDING && sure.slot == nearest ? sure : PickResult{};
}

// The first tree that the pointer's ray meets on its way down.
PickResult ScreenPicking::drawn_tree(const InputWorld &world, Vec2 ground, const Ray &ray) {
    for (double height = TREE_HEIGHT; height > 0.0; height -= 1.0) {
        const double crown = std::min(CROWN_WIDTH, (TREE_HEIGHT + 1.0 - height) * 0.35);
        const PickResult tree = world.pick(player, under_ray(ground, ray, height), crown);
        if (tree.kind == PickResult::Kind::FOREST) return tree;
    }
    return {};
}

// A tree's crown may stand before a bush where that was clicked. Over a young tree the bush is seen.
bool ScreenPicking::hidden_by_tree(const InputWorld &world, Vec2 ground, const Ray &ray, Vec2 site) const {
    constexpr double CROWN_FROM = 2.5, CROWN_TO = 6.5, MIDDLE = 0.9;
    const double foot = Height::height_at(*map, ground);
    const Vec2 away = ray.direction.ground().normalised();
    for (double height = TREE_HEIGHT; height > 0.0; height -= 1.0) {
        const Vec2 under = under_ray(ground, ray, height);
        const PickResult tree = world.pick(player, under, MIDDLE);
        if (tree.kind != PickResult::Kind::FOREST || (site - under).dot(away) < 2.0f) continue;
        const TreeAssets::Impostor *drawn = TreeAssets::impostor(TreeAssets::tree(*map, tree.cell, map->width));
        const double above = foot + height - Height::height_at(*map, under), top = drawn ? 2 * drawn->middle : CROWN_TO;
        if (above > CROWN_FROM && above < std::min(CROWN_TO, top - 0.5)) return true;
    }
    return false;
}

PickResult ScreenPicking::seen_tree(const InputWorld &world, Point at) {
    constexpr double TALLEST = 13.0, REACH = 5.0;  // of a tree, from the middle of its cell
    const BuildingBoxes *boxes = camera->building_boxes();
    const std::optional<Vec3> ground = camera->ground_point(at);
    if (!boxes || !boxes->hit || !ground) return {};  // the flat view draws no crowns
    const Ray ray = camera->camera()->ray(at);
    double nearest = ray.origin.distance_to(*ground) / ray.direction.length();
    for (size_t i = 0; i < boxes->entries.size(); ++i)
        if (ray.hit(boxes->entries[i].box)) nearest = std::min(nearest, boxes->hit(i, ray).value_or(nearest));
    const Vec2 end = ray.at(nearest).ground(), begin = under_ray(end, ray, TALLEST), reach{REACH, REACH};
    const int32_t first = map->cell_at(Vec2{std::min(begin.x, end.x), std::min(begin.z, end.z)} - reach);
    const int32_t last = map->cell_at(Vec2{std::max(begin.x, end.x), std::max(begin.z, end.z)} + reach);
    PickResult found;
    for (int32_t z = first / map->width; z <= last / map->width; ++z)
        for (int32_t x = first % map->width; x <= last % map->width; ++x) {
            const int32_t cell = map->cell({x, z});
            if (map->terrain[size_t(cell)] != MapData::FOREST) continue;
            const std::shared_ptr<Mesh> shape = TreeAssets::shape(TreeAssets::tree(*map, cell, map->width));
            const Transform to_model = TreeAssets::place(*map, cell).inverse();
            const std::optional<double> leaf =
                shape ? shape->hit({to_model.point(ray.origin), to_model.direction(ray.direction)}) : std::nullopt;
            if (!leaf || *leaf >= nearest) continue;
            const PickResult tree = world.pick(player, map->position(cell), 0.1);
            if (tree.kind == PickResult::Kind::FOREST) found = tree, nearest = *leaf;
        }
    return found;
}

// Who clicks a gap with trees on three sides means the wood.
PickResult ScreenPicking::clearing(const InputWorld &world, Vec2 ground) {
    PickResult nearest;
    int32_t sides = 0;
    for (const Vec2 side : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, 1}, Vec2{0, -1}})
        for (const double away : {2.0, 4.0}) {
            const PickResult tree = world.pick(player, ground + side * away, 1.5);
            if (tree.kind != PickResult::Kind::FOREST) continue;
            ++sides;
            if (away == 2.0 || nearest.kind == PickResult::Kind::NONE) nearest = tree;
            break;
        }
    return sides >= 3 ? nearest : PickResult{};
}

PickResult ScreenPicking::remembered(Point at) {
    PickResult found;
    if (!snapshot || !camera->camera()) return found;
    candidates({at}, false, true);  // finds the ground, too
    if (hits.empty()) return found;
    const Vec2 ground = hits.front();
    const Ray ray = camera->camera()->ray(at);
    const auto out_of_sight = [&](Vec2 place) { return Fog::sight_at(*snapshot, player, place) == Fog::EXPLORED; };
    if (const int32_t site = shown_site(ground, ray, SITE_HEIGHT, false); site >= 0) {
        if (!out_of_sight((*Fog::sites(*snapshot, player))[size_t(site)].position)) return found;
        found.kind = PickResult::Kind::SITE;
        found.slot = site;
        return found;
    }
    const SharedBlocks<float> &wood = Fog::remembered_wood(*snapshot, player);
    for (const double height : {0.0, TREE_HEIGHT / 2}) {
        const Vec2 place = under_ray(ground, ray, height);
        const int32_t cell = out_of_sight(place) ? map->cell_at(place) : -1;
        if (cell < 0 || size_t(cell) >= wood.size() || !(wood[size_t(cell)] > 0.0f)) continue;
        found.kind = PickResult::Kind::FOREST;
        found.cell = cell;
        return found;
    }
    return found;
}

PickResult ScreenPicking::drawn_site(const InputWorld &world, Vec2 ground, const Ray &ray, double height, bool before) {
    const int32_t nearest = shown_site(ground, ray, height, before);
    if (nearest < 0) return {};
    const PickResult sure = world.pick(player, snapshot->match.site_position[size_t(nearest)], 0.25);
    return sure.kind == PickResult::Kind::SITE && sure.slot == nearest ? sure : PickResult{};
}

// The site that the ray meets on the last metres above this point, or only one that stands before it.
int32_t ScreenPicking::shown_site(Vec2 ground, const Ray &ray, double height, bool before) const {
    const Vec2 above = under_ray(ground, ray, height);
    const std::shared_ptr<const std::vector<Fog::ShownSite>> sites = Fog::sites(*snapshot, player);
    int32_t nearest = -1;
    double distance = INFINITE;
    for (size_t i = 0; i < sites->size(); ++i) {
        const Fog::ShownSite &site = (*sites)[i];
        const double away = segment_distance(site.position, ground, above);
        if (site.amount <= 0.0 || site.full_amount <= 0.0 || away > site_pick_radius(site.kind, site.full_amount) || away >= distance) continue;
        if (before && (away > SITE_BODY || (site.position - ground).dot(ray.direction.ground()) >= 0.0f)) continue;
        distance = away;
        nearest = int32_t(i);
    }
    return nearest;
}
