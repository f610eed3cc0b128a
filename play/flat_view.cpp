#include "play/flat_view.h"

#include <algorithm>
#include <cstring>

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "view/fog_policy.h"

static constexpr double UNIT_HEIGHT = 1.8 * 1.45, UNIT_WIDTH = 1.0;
static constexpr Colour TERRAIN[] = {Colour::hex("7e9b58"), Colour::hex("9d8d65"), Colour::hex("c7b484"), Colour::hex("3c6033"),
                                     Colour::hex("6693a3"), Colour::hex("35677f"), Colour::hex("777c77")};

static std::shared_ptr<Material> plain(bool unshaded) {
    auto material = std::make_shared<Material>("shaders/engine/plain");
    material->set("unshaded", unshaded);
    return material;
}

// A flat circle of radius 1.
static std::shared_ptr<Mesh> ring(double width) {
    constexpr int PARTS = 32;
    MeshBuilder to;
    const auto at = [](int i, double radius) {
        const double angle = radians(360.0 * i / PARTS);
        return Vec3{std::cos(angle) * radius, 0, std::sin(angle) * radius};
    };
    for (int i = 0; i < PARTS; ++i) to.quad(at(i, 1.0), at(i + 1, 1.0), at(i + 1, 1.0 - width), at(i, 1.0 - width));
    return to.mesh();
}

Colour FlatView::seat_colour(int32_t seat) const {
    const std::vector<SeatEntry> &players = current->match.players;
    return seat >= 0 && size_t(seat) < players.size() ? Palette::at(palette, players[size_t(seat)].colour) : Colour{};
}

void FlatView::configure(const MapData &given, const Settings &settings) {
    free_children();
    units.clear();
    buildings.clear();
    map = &given;
    content = settings.content;
    player = settings.player;
    previous = current = nullptr;
    sight_revision = -1;

    // One texel a cell: each is a square of its own colour.
    Texture::Options options;
    options.colour = true;
    options.smooth = false;
    ground_colours = std::make_shared<Texture>(Image(map->width, map->width, Image::Format::RGBA8), options);
    const auto material = plain(true);
    material->set("albedo_map", ground_colours);
    Model &ground = make<Model>(Shapes::plane(map->size_m, map->size_m), material);
    ground.name = "FlatTerrain";
    ground.transform = Transform::at({map->size_m / 2.0, 0, map->size_m / 2.0});
    ground.shadow = Batch::Shadow::NONE;
    colour_ground();

    sites = &make<Batch>(Shapes::sphere(0.8, 1.6, 8, 4), plain(false));
    sites->name = "FlatResources";
    const auto make_rings = [&](const char *title, double width) {
        Batch &batch = make<Batch>(ring(width), plain(true));
        batch.name = title;
        batch.shadow = Batch::Shadow::NONE;
        return &batch;
    };
    rings = make_rings("FlatRings", 0.12);
    building_rings = make_rings("FlatBuildingRings", 0.03);
}

void FlatView::colour_ground() {
    uint32_t shown[std::size(TERRAIN)][3];
    for (size_t kind = 0; kind < std::size(TERRAIN); ++kind) {
        shown[kind][Fog::UNEXPLORED] = Colour{0, 0, 0, 1}.bytes();
        shown[kind][Fog::EXPLORED] = TERRAIN[kind].darkened(0.6f).bytes();
        shown[kind][Fog::IN_SIGHT] = TERRAIN[kind].bytes();
    }
    Image &image = ground_colours->edit(0, map->width);
    for (int32_t z = 0; z < map->width; ++z) {
        Fog::Sight sight = Fog::IN_SIGHT;  // until there is a snapshot
        for (int32_t x = 0; x < map->width; ++x) {
            const int32_t cell = z * map->width + x;
            if (current && x % 2 == 0) sight = Fog::sight_at(*current, player, map->position(cell));  // a tile is two cells wide
            const size_t kind = std::min<size_t>(map->terrain[size_t(cell)], std::size(TERRAIN) - 1);
            std::memcpy(image.pixel(x, z), &shown[kind][sight], 4);
        }
    }
}

void FlatView::set_snapshots(const SnapshotPtr &before, const SnapshotPtr &after) {
    if (!current || after->step <= current->step) sight_revision = -1;  // another match has taken this one's place
    previous = before;
    current = after;
    while (units.size() < current->match.players.size()) {
        const int32_t seat = int32_t(units.size());
        Batch &batch = make<Batch>(Shapes::cylinder(UNIT_WIDTH / 2, UNIT_WIDTH / 2, UNIT_HEIGHT, 8), plain(false));
        batch.name = "FlatUnits" + std::to_string(seat);
        units.push_back(&batch);
    }
    refresh_buildings();
    refresh_sites();
    const std::vector<int32_t> &revisions = current->match.sight_revision;
    const int32_t revision = player >= 0 && size_t(player) < revisions.size() ? revisions[size_t(player)] : 0;
    if (revision != sight_revision) colour_ground();
    sight_revision = revision;
}

void FlatView::refresh_buildings() {
    const Buildings &b = current->buildings;
    std::map<int32_t, Model *> drawn;
    ++boxes.revision;
    boxes.entries.clear();
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.alive[i] || !Fog::live_visible(*current, player, b.position[i], b.owner[i])) continue;
        Model *&node = drawn[slot];
        const auto known = buildings.find(slot);
        if (known != buildings.end()) {
            node = known->second;
        } else {
            static const std::shared_ptr<Mesh> CUBE = Shapes::box({1, 1, 1});
            node = &make<Model>(CUBE, plain(true));
            node->name = "FlatBuildingSlot" + std::to_string(slot);
        }
        node->colour = seat_colour(b.owner[i]).darkened(0.2f);  // the slot may have passed to somebody else
        const Value &cells = content->buildings().row(b.type[i])["cells"];
        const double height = 0.25 + 3.25 * std::clamp(double(b.progress[i]), 0.0, 1.0);
        const Vec3 size{cells.at(0).number(1) * 2, height, cells.at(1).number(1) * 2}, middle = on_ground(b.position[i], height / 2);
        node->transform = Transform::scaled(size);
        node->transform.origin = middle;
        boxes.entries.push_back({slot, b.generation[i], Box::sized(middle - size * 0.5, size)});
    }
    for (const auto &entry : buildings)
        if (!drawn.count(entry.first)) entry.second->free();
    buildings = std::move(drawn);
}

void FlatView::refresh_sites() {
    sites->stream->rewrite();
    const MatchState &m = current->match;
    for (size_t i = 0; i < m.site_position.size(); ++i)
        if (m.site_amount[i] > 0.0f && Fog::sight_at(*current, player, m.site_position[i]) == Fog::IN_SIGHT)
            sites->stream->add(Transform::at(on_ground(m.site_position[i], 0.8)), Colour::hex("ecd88f"));
}

void FlatView::render(double share, double /*seconds*/) {
    fraction = std::clamp(share, 0.0, 1.0);
    if (!current) return;
    for (Batch *batch : units) batch->stream->rewrite();
    for (int32_t slot = 0; slot < current->unit_count(); ++slot) {
        const size_t i = size_t(slot), seat = size_t(current->owner[i]);
        const bool seen = player >= 0 && (current->match.visible_to[i] >> player & 1) != 0;
        if (!current->alive[i] || !seen || seat >= units.size()) continue;
        Transform at;
        at.origin = *unit_position(slot) + Vec3{0, UNIT_HEIGHT / 2, 0};
        units[seat]->stream->add(at, seat_colour(int32_t(seat)));
    }
    draw_rings();
}

void FlatView::draw_rings() {
    rings->stream->rewrite();
    building_rings->stream->rewrite();
    const auto add = [&](Vec3 at, double radius, Batch *to) {
        Transform circle = Transform::scaled({radius, 1, radius});
        circle.origin = at + Vec3{0, 0.06, 0};
        to->stream->add(circle, Colour::hex("f4f0e0"));
    };
    for (const Ref unit : chosen.units)
        if (current->lives(unit)) add(*unit_position(unit.slot), 0.95, rings);
    std::vector<Ref> marked = chosen.also;
    if (chosen.has_building()) marked.push_back(chosen.building);
    for (const Ref building : marked) {
        const auto node = buildings.find(building.slot);
        if (node == buildings.end()) continue;
        const Transform &box = node->second->transform;
        add({box.origin.x, 0, box.origin.z}, std::hypot(box.x.x, box.z.z) / 2 + 0.5, building_rings);
    }
    const std::vector<Vec2> &places = current->match.site_position;
    if (chosen.site < 0 || size_t(chosen.site) >= places.size()) return;
    const Vec2 site = places[size_t(chosen.site)];  // a herd that wanders off into the fog is not followed
    if (Fog::sight_at(*current, player, site) == Fog::IN_SIGHT) add(on_ground(site), 1.3, rings);
}

std::optional<Vec3> FlatView::unit_position(int32_t slot) const {
    if (!current || slot < 0 || slot >= current->unit_count() || !current->alive[size_t(slot)]) return {};
    const Vec3 now = on_ground(current->position(slot));
    const bool walked = previous->lives({slot, current->generation[size_t(slot)]});
    return walked ? on_ground(previous->position(slot)) * (1.0 - fraction) + now * fraction : now;
}
