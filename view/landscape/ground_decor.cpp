#include "view/landscape/ground_decor.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/gfx/mesh_builder.h"
#include "view/height_field.h"
#include "view/landscape/landscape.h"
#include "view/landscape/tree_assets.h"
#include "view/shape_random.h"

// A bush is drawn round: on its lowest leaves alone it would hover over its shadow.
static constexpr double BUSH_SUNK = 0.07;

// An uneven ball, cut flat on some sides.
std::shared_ptr<Mesh> GroundDecor::rock_mesh(uint32_t seed, bool slab) {
    const double t = (1 + std::sqrt(5.0)) / 2;
    std::vector<Vec3> points = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                                {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
    for (Vec3 &p : points) p = p.normalised();
    constexpr int FACES[][3] = {{0, 11, 5}, {0, 5, 1}, {0, 1, 7}, {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                {3, 9, 4},  {3, 4, 2}, {3, 2, 6}, {3, 6, 8},  {3, 8, 9},   {4, 9, 5}, {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
    std::map<std::pair<int, int>, int> middles;
    const auto middle = [&](int a, int b) {
        const auto [at, is_new] = middles.emplace(std::minmax(a, b), int(points.size()));
        if (is_new) points.push_back(((points[size_t(a)] + points[size_t(b)]) * 0.5).normalised());
        return at->second;
    };
    std::vector<std::array<int, 3>> faces;
    for (const auto &[a, b, c] : FACES) {
        const int ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
        faces.insert(faces.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
    }

    ShapeRandom random(seed);
    for (Vec3 &p : points) p = p * (1 + random.between(-0.1, 0.1));
    for (int cut = 0; cut < (slab ? 6 : 5); ++cut) {
        const double x = random.between(-1, 1);
        const double y = random.between(-0.3, 1);
        const double z = random.between(-1, 1);
        const double depth = random.between(0.72, 0.86);
        const Vec3 n = Vec3{x, y, z}.normalised();
        for (Vec3 &p : points)
            if (p.dot(n) > depth) p -= n * (p.dot(n) - depth);
    }
    const Vec3 shape = (slab ? Vec3{1.25, 0.42, 0.95} : Vec3{1.0, 0.72, 0.9}) * 0.5;
    double low = 0.0;
    for (Vec3 &p : points) p = p * shape, low = std::min(low, p.y);

    MeshBuilder to;
    for (auto [a, b, c] : faces) {
        Vec3 corner[] = {points[size_t(a)], points[size_t(b)], points[size_t(c)]};
        for (Vec3 &p : corner) p.y -= low;
        Vec3 normal = (corner[1] - corner[0]).cross(corner[2] - corner[0]).normalised();
        const Vec3 centre = (corner[0] + corner[1] + corner[2]) / 3;
        if (normal.dot(centre - Vec3{0, 0.25, 0}) < 0) std::swap(corner[1], corner[2]), normal = -normal;
        to.triangle(corner[0], corner[2], corner[1]);  // seen from where the normal points
        for (const Vec3 p : {corner[0], corner[2], corner[1]}) {
            const double rise = std::clamp(p.y / std::max(-2 * low, 0.01) / 0.6, 0.0, 1.0);
            to.surface.normals.insert(to.surface.normals.end(), {float(normal.x), float(normal.y), float(normal.z)});
            to.surface.colours.insert(to.surface.colours.end(), {float(0.55 + 0.45 * rise * rise * (3 - 2 * rise)), 0, 0, 1});
        }
    }
    return to.mesh();
}

// Three upright pictures, the nearest first: the eye always looks north.
std::shared_ptr<Mesh> GroundDecor::card_mesh(double sunk) {
    MeshBuilder to;
    to.has_uvs = to.has_colours = true;
    struct Card {
        double x, z, size;
    };
    for (const Card &card : {Card{-0.24, 0.24, -0.62}, Card{0.27, 0.02, 0.80}, Card{-0.10, -0.16, 1.0}}) {  // below 0: mirrored
        const Vec3 side = Vec3{0.5, 0, 0} * card.size, up{0, std::abs(card.size), 0}, foot{card.x, -sunk * std::abs(card.size), card.z};
        const auto corner = [&](Vec3 p, Point uv) {
            to.uv = uv;
            to.colour = {float(1 - uv.y), card.size == 1 ? 1.0f : 0.0f, 0, 1};
            const uint32_t at = to.vertex(p);
            to.surface.normals.insert(to.surface.normals.end(), {0, 0, 1});
            return at;
        };
        const uint32_t first = corner(foot - side, {0, 1});
        corner(foot + side, {1, 1}), corner(foot + side + up, {1, 0}), corner(foot - side + up, {0, 0});
        to.triangle(first, first + 1, first + 2), to.triangle(first, first + 2, first + 3);
    }
    return to.mesh();
}

// How steeply the ground rises to the east and to the south.
static Colour slope_at(const MapData &map, Vec2 foot) {
    const auto rise = [&](Vec2 way) { return float(Height::height_at(map, foot + way) - Height::height_at(map, foot - way)) / 4; };
    return {rise({2, 0}), rise({0, 2}), 0, 0};
}

void GroundDecor::setup(const MapData &map, std::string_view landscape, const Material &ground) {
    free_children();
    entries.clear(), batches.clear();
    far = false;

    const auto rock = std::make_shared<Material>("shaders/tolvar/match/decor_rock");
    for (const char *shared : {"ground_layers", "rock_light", "rock_dark", "snow", "grass"})
        if (const Inputs::Input *input = ground.find(shared)) input->texture ? rock->set(shared, input->texture) : rock->set(shared, input->numbers);
    const auto wood = std::make_shared<Material>("shaders/tolvar/match/tree");
    wood->two_sided = wood->soft_edges = true;
    wood->set("tree_atlas", TreeAssets::atlas());
    wood->set("seen_below", FAR_Y);
    Landscape::apply(*wood, Landscape::trees(landscape));
    cards = std::make_shared<Material>("shaders/tolvar/match/decor_card");
    cards->two_sided = cards->soft_edges = true;
    cards->set("cards", TreeAssets::atlas());
    for (const char *shared : {"grass", "dry_share", "ground_cells", "hydrology"})
        if (const Inputs::Input *input = ground.find(shared)) input->texture ? cards->set(shared, input->texture) : cards->set(shared, input->numbers);
    cards->set("dry", landscape == "steppe");
    cards->set("frost", landscape == "winter");
    bushes = std::make_shared<Material>(*cards);
    bushes_far = landscape == "winter" ? FAR_Y : BUSHES_FAR_Y;  // under snow they would be scratches
    bushes->set("seen_below", bushes_far);

    const std::shared_ptr<Mesh> stump = TreeAssets::shape("stump");
    const DecorSites decor(map, Landscape::cover_visible(landscape, Landscape::FLOWER), stump != nullptr);
    const std::shared_ptr<Mesh> meshes[] = {rock_mesh(11, false), rock_mesh(23, true), stump, card_mesh(), card_mesh(BUSH_SUNK)};
    const std::shared_ptr<Material> materials[] = {rock, rock, wood, cards, bushes};
    for (size_t kind = 0; kind < decor.sites.size(); ++kind) {
        std::map<std::pair<int, int>, Batch *> blocks;
        std::map<Batch *, std::vector<float>> instances;
        placed[kind] = decor.sites[kind].size();
        for (const DecorSites::Site &site : decor.sites[kind]) {
            Batch *&batch = blocks[{int(site.foot.x / BLOCK_M), int(site.foot.z / BLOCK_M)}];
            if (!batch) {
                batch = &make<Batch>(meshes[kind], materials[kind]);
                batch->shadow = kind == DecorSites::CARD ? Batch::Shadow::NONE : Batch::Shadow::THROWN;
                batches.push_back(batch);
            }
            std::vector<float> &all = instances[batch];
            entries.push_back({site.foot, site.reach, site.transform, batch, all.size() / InstanceStream::FLOATS, false});
            all.resize(all.size() + InstanceStream::FLOATS);
            InstanceStream::write(&all[all.size() - InstanceStream::FLOATS], site.transform, slope_at(map, site.foot), site.custom.data());
            batch->bounds.add(meshes[kind]->bounds().carried(site.transform));
        }
        for (auto &entry : instances) entry.first->stream->set(std::move(entry.second));
    }
}

void GroundDecor::hide_under(const std::vector<Rect> &yards, const Rect &changed) {
    for (Entry &entry : entries) {
        const Point foot{entry.foot.x, entry.foot.z};
        if (!changed.grown(float(entry.reach)).contains(foot)) continue;
        const bool covered = std::any_of(yards.begin(), yards.end(), [&](const Rect &yard) { return yard.grown(float(entry.reach)).contains(foot); });
        if (covered == entry.hidden) continue;
        entry.hidden = covered;
        float values[InstanceStream::FLOATS];
        InstanceStream::write(values, covered ? Transform{{}, {}, {}, entry.transform.origin} : entry.transform, {});
        entry.batch->stream->patch(entry.index * InstanceStream::FLOATS, std::span(values).first(12));
    }
}

void GroundDecor::render(double seconds, Camera *camera) {
    const double height = camera ? camera->world_position().y : 0;
    far = height >= FAR_Y;
    for (Batch *batch : batches) batch->visible = height < (batch->material == bushes ? bushes_far : FAR_Y);
    for (const auto &plants : {cards, bushes})
        if (plants) plants->set("seconds", seconds);
}

void GroundDecor::tread(const std::shared_ptr<Texture> &wear) {
    for (const auto &plants : {cards, bushes}) plants->set("wear", wear), plants->set("wear_enabled", true);
}

Value::Dict GroundDecor::metrics() const {
    int64_t triangles = 0;
    for (const Batch *batch : batches) triangles += int64_t(batch->stream->count() * batch->mesh->triangles());
    return {{"instances",
             Value::Dict{{"rock", int64_t(placed[0])},
                         {"slab", int64_t(placed[1])},
                         {"wood", int64_t(placed[2])},
                         {"card", int64_t(placed[3])},
                         {"bush", int64_t(placed[4])}}},
            {"batches", int64_t(batches.size())},
            {"triangles", triangles},
            {"far_hidden", far}};
}
