#include "view/landscape/ground_cover.h"

#include <cmath>

#include "engine/gfx/mesh_builder.h"
#include "view/landscape/cover_sites.h"

static constexpr Colour USUAL[] = {Colour::hex("7b8842"), Colour{}, Colour::hex("69645a"), Colour::hex("35382b")};
static constexpr double TURN = 2 * 3.14159265358979323846;

// Colours are shares of the kind's own one.
class CoverModel {
public:
    void triangle(Vec3 a, Vec3 b, Vec3 c, Colour ca, Colour cb, Colour cc) {
        Surface &s = to.surface;
        const Vec3 normal = (b - a).cross(c - a).normalised();
        const uint32_t first = uint32_t(s.vertices());
        for (const auto &[point, colour] : {std::pair{a, ca}, std::pair{b, cb}, std::pair{c, cc}}) {
            to.vertex(point);
            s.normals.insert(s.normals.end(), {float(normal.x), float(normal.y), float(normal.z)});
            s.colours.insert(s.colours.end(), {colour.r, colour.g, colour.b, colour.a});
        }
        to.triangle(first, first + 2, first + 1);  // seen from where the normal points
    }
    MeshBuilder to;
};

static void tuft(CoverModel &m) {
    for (int i = 0; i < 3; ++i) {
        const double a = i * TURN / 3;
        const Vec3 side = Vec3{std::cos(a), 0, std::sin(a)} * 0.055, bend{-std::sin(a), 0, std::cos(a)};
        const Vec3 middle = bend * 0.065 + Vec3{0, 0.17 + 0.025 * i, 0}, tip = bend * 0.12 + Vec3{0, 0.29 + 0.035 * i, 0};
        m.triangle({}, middle - side, middle + side, {0.72f, 0.75f, 0.55f}, {}, {});
        m.triangle(middle - side, tip, middle + side, {}, {0.88f, 0.88f, 0.70f}, {});
    }
}

static void flower(CoverModel &m) {
    constexpr Colour STEM = Colour::hex("7b8842"), PETAL = Colour::hex("d9d0aa"), LIGHT = Colour::hex("e8dfbc");
    for (int i = 0; i < 3; ++i) {
        const double a = i * TURN / 3;
        const Vec3 top{0.09 * std::cos(a), 0.19 + 0.018 * i, 0.09 * std::sin(a)}, side{-std::sin(a), 0, std::cos(a)};
        m.triangle({}, top - side * 0.012, top + side * 0.012, STEM.linear(), STEM.linear(), STEM.linear());
        m.triangle(top - side * 0.047, top + Vec3{0, 0.049, 0}, top + side * 0.047, PETAL.linear(), LIGHT.linear(), PETAL.linear());
    }
}

static void pebble(CoverModel &m) {
    constexpr Vec3 RING[] = {{-0.14, 0.035, 0}, {0, 0.025, -0.10}, {0.16, 0.03, 0}, {0.025, 0.025, 0.12}}, APEX{0.025, 0.125, -0.015};
    for (int i = 0; i < 4; ++i) {
        const Vec3 next = RING[(i + 1) % 4];
        m.triangle(RING[i], APEX, next, {0.90f, 0.88f, 0.83f}, {}, {0.85f, 0.84f, 0.80f});
        m.triangle(next, {}, RING[i], {}, {0.75f, 0.74f, 0.70f}, {});
    }
}

static void contact(CoverModel &m) {
    const auto corner = [](int k) { return Vec3{0.23 * std::cos(k * TURN / 6), 0.012, 0.23 * std::sin(k * TURN / 6)}; };
    for (int k = 0; k < 6; ++k) m.triangle({0, 0.012, 0}, corner(k + 1), corner(k), {1, 1, 1, 0.19f}, {1, 1, 1, 0}, {1, 1, 1, 0});
}

void GroundCover::setup(const MapData &map, std::shared_ptr<const Content>, int32_t) {
    free_children();
    kinds.clear();
    step = -1;
    far = false;
    valid = CoverSites::is_valid(map);
    const CoverSites cover(map);
    drifts = int64_t(cover.drifts.size());
    const std::string_view landscape = Landscape::id_of(map.landscape);
    constexpr void (*MODELS[])(CoverModel &) = {tuft, flower, pebble, contact};
    constexpr const char *NAMES[] = {"tuft", "flower", "pebble", "contact"};
    for (const Landscape::CoverKind kind : {Landscape::TUFT, Landscape::FLOWER, Landscape::PEBBLE, Landscape::CONTACT}) {
        if (cover.sites[kind].empty()) continue;
        CoverModel model;
        MODELS[kind](model);
        const auto material = std::make_shared<Material>("shaders/tolvar/match/cover");
        material->two_sided = true;
        material->set("cover_kind", kind);
        material->set("base_color", Landscape::cover_colour(landscape, kind, USUAL[kind]));
        if (kind == Landscape::CONTACT) {
            material->blend = Material::Blend::MIX;
            material->priority = Material::GROUND_MARKS;
        }
        Batch &batch = make<Batch>(model.to.mesh(), material);
        batch.shadow = Batch::Shadow::NONE;
        std::vector<float> instances;
        for (const CoverSites::Site &site : cover.sites[kind]) {
            const float custom[4] = {site.phase, 0, 0, 1};
            instances.resize(instances.size() + InstanceStream::FLOATS);
            InstanceStream::write(&instances[instances.size() - InstanceStream::FLOATS], site.transform, {}, custom);
        }
        batch.stream->set(std::move(instances));
        kinds.push_back({NAMES[kind], &batch, Landscape::cover_visible(landscape, kind)});
        batch.visible = kinds.back().shown;
    }
}

void GroundCover::render(double seconds, Camera *camera) {
    far = camera && camera->world_position().y >= FAR_Y;
    for (const Kind &kind : kinds) {
        kind.batch->visible = !far && kind.shown;
        kind.batch->material->set("seconds", std::isfinite(seconds) ? seconds - behind : 0.0);
    }
}

Value::Dict GroundCover::metrics() const {
    int64_t instances = 0, triangles = 0;
    Value::Dict batches;
    for (const Kind &kind : kinds) {
        const int64_t count = int64_t(kind.batch->stream->count()), of_kind = count * int64_t(kind.batch->mesh->triangles());
        batches[kind.name] = Value::Dict{{"instances", count}, {"triangles", of_kind}, {"draws", 1}};
        instances += count, triangles += of_kind;
    }
    const int64_t draws = int64_t(kinds.size());
    return {{"valid_map", valid},
            {"batches", batches},
            {"instances", instances},
            {"triangles", triangles},
            {"triangle_ceiling", TRIANGLE_CEILING},
            {"draws", draws},
            {"visible_draws", far ? int64_t(0) : draws},
            {"hidden_triangles", far ? triangles : 0},
            {"drifts", drifts},
            {"drift_diameter_m", Value::List{2 * CoverSites::SMALLEST_DRIFT_M, 2 * CoverSites::LARGEST_DRIFT_M}},
            {"step", step},
            {"static_map_cover", true}};
}
