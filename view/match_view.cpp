#include "view/match_view.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"
#include "sim/setup/wildlife.h"
#include "sim/types.h"
#include "view/battle/battle_layer.h"
#include "view/buildings/buildings_layer.h"
#include "view/height_field.h"
#include "view/landscape/fog_layer.h"
#include "view/landscape/ground_cover.h"
#include "view/landscape/match_lighting.h"
#include "view/landscape/terrain_layer.h"
#include "view/marks/marks_layer.h"
#include "view/sites/sites_layer.h"
#include "view/units/units_layer.h"

static bool is_usable(const MapData &map) {
    const size_t cells = size_t(map.width) * size_t(map.width);
    return map.width > 0 && map.height.size() == cells && map.terrain.size() == cells;
}

void MatchView::setup(const MapData &given, int32_t player) {
    map = &given;
    previous = current = nullptr;
    consumed_step = -1;
    alpha = 1.0;
    layers.clear();
    free_children();
    if (is_usable(given)) build_layers(player);
}

// In the order in which they are called every frame. A layer joins the view before it is set up, so that it can reach
// the scene while it does.
void MatchView::build_layers(int32_t player) {
    make<MatchLighting>();
    if (preview.lighting_only) return;
    const std::shared_ptr<const Content> content = preview.wildlife ? Wildlife::with_animals(Content::shipped()) : Content::shipped();
    const auto set_up = [&](MatchLayer &layer) {
        layer.setup(*map, content, player);
        layers.push_back(&layer);
    };
    TerrainLayer *terrain = nullptr;
    if (preview.terrain_preview) {
        terrain = &make<TerrainLayer>();
        terrain->terrain_stage = preview.terrain_stage;
        set_up(*terrain);
        set_up(make<GroundCover>());
    }
    UnitsLayer *units = preview.unit_preview ? &make<UnitsLayer>(diagnostics) : nullptr;
    if (units) {
        set_up(*units);
        units->enable_step2_roster(content);
        units->enable_step3_sea_roster(content);
    }
    if (preview.building_preview) {
        BuildingsLayer &buildings = make<BuildingsLayer>();
        if (terrain) buildings.pads_to = [terrain](const auto &yards, const auto &fields) { terrain->set_building_pads(yards, fields); };
        set_up(buildings);
    }
    SitesLayer &sites = make<SitesLayer>();
    if (units) sites.way_out = [units](Vec2 at, Vec2 leaning) { return units->way_out(at, 1.3, leaning); };
    set_up(sites);
    if (preview.fog_preview) set_up(make<FogLayer>());
    set_up(make<BattleLayer>());
    set_up(make<MarksLayer>());
}

void MatchView::present(const SnapshotPtr &snapshot, double fraction) {
    if (!current) previous = current = snapshot;
    else if (snapshot && snapshot->step > current->step) previous = std::exchange(current, snapshot);
    else if (snapshot && snapshot->step == current->step) current = snapshot;
    render(fraction, current ? double(current->step) * DT : 0.0);
}

void MatchView::set_snapshots(const SnapshotPtr &before, const SnapshotPtr &after) {
    previous = before ? before : after;
    current = after;
}

void MatchView::render(double fraction, double seconds) {
    alpha = std::isfinite(fraction) ? std::clamp(fraction, 0.0, 1.0) : 1.0;
    if (current && current->step != consumed_step) {
        consumed_step = current->step;
        for (MatchLayer *layer : layers) layer->consume_snapshot(current);
    }
    Camera *camera = active_camera();
    for (MatchLayer *layer : layers) {
        layer->set_interpolation(previous, alpha);
        layer->render(seconds, camera);
    }
}

Camera *MatchView::active_camera() {
    Stage *stage = Stage::of(*this);
    return stage ? stage->camera.get() : nullptr;
}

Point MatchView::screen_of(Vec3 place) {
    constexpr float NOWHERE = std::numeric_limits<float>::infinity();
    Camera *camera = active_camera();
    return camera && std::isfinite(place.x + place.y + place.z) ? camera->screen_of(place) : Point{NOWHERE, NOWHERE};
}

std::optional<Vec3> MatchView::unit_position(int32_t slot) const {
    if (!current || slot < 0 || slot >= current->unit_count() || !current->alive[size_t(slot)]) return {};
    const size_t i = size_t(slot);
    Vec2 at = current->position(slot);
    // A slot that a new unit has taken over doesn't slide there from where the old one was.
    if (previous->lives({slot, current->generation[i]})) {
        const Vec2 from = previous->position(slot);
        at = from + (at - from) * float(alpha);
    }
    double lift = 0.0;
    for (const MatchLayer *layer : layers) at = at + layer->drawn_spread(slot), lift += layer->drawn_lift(slot);
    return on_ground(at, lift + (is_usable(*map) ? Height::height_at(*map, at) : 0.0));
}

std::optional<double> MatchView::unit_facing(int32_t slot) const {
    for (const MatchLayer *layer : layers)
        if (const std::optional<double> facing = layer->drawn_facing(slot)) return facing;
    return {};
}

const BuildingBoxes *MatchView::building_boxes() {
    for (MatchLayer *layer : layers)
        if (const BuildingBoxes *boxes = layer->building_boxes()) return boxes;
    return nullptr;
}

void MatchView::set_selection(const Selection &selection) {
    for (MatchLayer *layer : layers) layer->set_selection(selection);
}
void MatchView::set_placement_preview(const PlacementPreview *preview) {
    for (MatchLayer *layer : layers) layer->set_placement_preview(preview);
}
void MatchView::set_rally_point(const RallyMark *mark) {
    for (MatchLayer *layer : layers) layer->set_rally_point(mark);
}
void MatchView::set_order_marks(const std::vector<OrderMark> &marks) {
    for (MatchLayer *layer : layers) layer->set_order_marks(marks);
}
void MatchView::answer_order(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay) {
    for (MatchLayer *layer : layers) layer->answer_order(units, goal, kind, delay);
}

Value::List MatchView::component_metrics() const {
    Value::List all;
    for (const MatchLayer *layer : layers) all.push_back(layer->metrics());
    return all;
}

// Where the ray meets the square between two distances: a little tolerance closes the seams.
static std::optional<double> hit(const MapData &map, int32_t x, int32_t z, const Ray &ray, double from, double to) {
    const Vec3 a = Height::vertex(map, x, z), b = Height::vertex(map, x + 1, z), c = Height::vertex(map, x + 1, z + 1),
               d = Height::vertex(map, x, z + 1);
    std::optional<double> nearest;
    for (const std::optional<double> t : {ray.hit(a, b, c), ray.hit(a, c, d)})
        if (t && *t >= from - 0.0001 && *t <= to + 0.0001 && (!nearest || *t < *nearest)) nearest = t;
    return nearest;
}

// Who points at the sea means its surface, where the ships are, not what lies under it.
static Vec3 afloat(const MapData &map, const Ray &ray, Vec3 ground) {
    const double surface = Height::surface_at(map, ground.ground());
    if (surface <= ground.y || ray.direction.y >= 0) return ground;
    return ray.at((surface - ray.origin.y) / ray.direction.y);
}

std::optional<Vec3> MatchView::ground_at(Point screen) {
    Camera *camera = active_camera();
    if (!camera || !map || !is_usable(*map) || map->size_m != 2 * map->width || !std::isfinite(screen.x) || !std::isfinite(screen.y)) return {};
    const Ray ray = camera->ray(screen);
    const double origin[2] = {ray.origin.x, ray.origin.z}, direction[2] = {ray.direction.x, ray.direction.z};
    double from = 0.0, to = camera->far;
    for (int axis = 0; axis < 2; ++axis) {
        const double o = origin[axis], d = direction[axis], size = map->size_m;
        if (std::abs(d) < 1e-8) {
            if (o < 0 || o > size) return {};
            continue;
        }
        from = std::max(from, std::min(-o / d, (size - o) / d));
        to = std::min(to, std::max(-o / d, (size - o) / d));
    }
    if (to < from) return {};

    // From square to square, the nearest first: each next border is where the ray crosses the next line of corners.
    double next[2], stride[2];
    for (int axis = 0; axis < 2; ++axis) {
        const double o = origin[axis], d = direction[axis];
        next[axis] = stride[axis] = std::numeric_limits<double>::infinity();
        if (std::abs(d) < 1e-8) continue;
        const double line = (o + d * from - 1) / 2;
        next[axis] = ((d > 0 ? std::floor(line) + 1 : std::ceil(line) - 1) * 2 + 1 - o) / d;
        stride[axis] = 2 / std::abs(d);
    }
    for (double at = from; at <= to;) {
        const double end = std::min({next[0], next[1], to}), middle = (at + end) / 2;
        const int32_t x = Height::quad_at(*map, origin[0] + direction[0] * middle), z = Height::quad_at(*map, origin[1] + direction[1] * middle);
        if (const auto t = hit(*map, x, z, ray, at, end)) return afloat(*map, ray, ray.at(*t));
        if (end >= to) break;
        for (int axis = 0; axis < 2; ++axis)
            if (next[axis] <= end) next[axis] += stride[axis];
        at = end;
    }
    return {};
}
