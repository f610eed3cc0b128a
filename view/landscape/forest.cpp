#include "view/landscape/forest.h"

#include <algorithm>
#include <map>

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "view/graphics_quality.h"
#include "view/height_field.h"
#include "view/landscape/landscape.h"
#include "view/landscape/map_edge_skirt.h"
#include "view/landscape/tree_assets.h"
#include "view/landscape/tree_choice.h"

static constexpr double MOST_SNOW = 0.18;  // on trees: their pictures have their own

struct Forest::Block {
    Box bounds;
    Batch *cards = nullptr;
};

static std::shared_ptr<Material> tree_material(bool with_looks, std::string_view landscape) {
    auto made = std::make_shared<Material>("shaders/tolvar/match/tree");
    made->two_sided = made->soft_edges = true;
    made->set("tree_atlas", TreeAssets::atlas());
    if (!with_looks) return made;
    made->set("crown_light", true);
    Landscape::apply(*made, Landscape::trees(landscape));
    if (landscape == "winter") made->set("snow_cover", MOST_SNOW);
    return made;
}

static std::shared_ptr<Material> card_material(std::string_view landscape) {
    const TreeAssets::Impostors *pictures = TreeAssets::impostors();
    if (!pictures) return nullptr;
    auto made = std::make_shared<Material>("shaders/tolvar/match/tree_impostor");
    made->two_sided = made->soft_edges = true;
    made->set("impostor_albedo", pictures->albedo);
    made->set("impostor_normal", pictures->normal);
    made->set("tile_data", pictures->tiles);
    made->set("tile_columns", TreeAssets::COLUMNS);
    made->set("tile_rows", TreeAssets::ROWS);
    made->set("height_scale_m", TreeAssets::HEIGHT_SCALE_M);
    Landscape::apply(*made, Landscape::trees(landscape));
    if (landscape == "winter") made->set("snow_cover", MOST_SNOW);
    return made;
}

static const std::shared_ptr<Mesh> &marker() {
    static std::shared_ptr<Mesh> kept;
    if (kept) return kept;
    MeshBuilder to;
    to.add(*Shapes::box({0.8, 6.0, 0.8}), Transform::at({0, 3, 0}));
    return kept = to.mesh();
}

// A flat square that leans as the ground does.
static Transform on_slope(const MapData &map, Vec2 at, double raised) {
    constexpr float STEP = 0.4f;
    const double east = Height::height_at(map, at + Vec2{STEP, 0}) - Height::height_at(map, at - Vec2{STEP, 0});
    const double south = Height::height_at(map, at + Vec2{0, STEP}) - Height::height_at(map, at - Vec2{0, STEP});
    return {{1, east / (2 * STEP), 0}, {0, 1, 0}, {0, south / (2 * STEP), 1}, on_ground(at, Height::height_at(map, at) + raised)};
}

void Forest::Instance::place(const Transform &at) const {
    float values[InstanceStream::FLOATS];
    InstanceStream::write(values, at, {});
    batch->stream->patch(index * InstanceStream::FLOATS, std::span(values).first(12));  // all but colour and custom
}

static Transform nothing_at(Vec3 place) { return {{}, {}, {}, place}; }

void Forest::setup(const MapData &given) {
    free_children();
    map = &given;
    grown.clear(), trees.clear(), replaced.clear(), models.clear(), pictures.clear(), shadows.clear(), falling.clear();
    tree_of.assign(map->terrain.size(), -1);
    blocks = felled = 0;
    far_from = 0, card_shadows = -1;
    sources = {};
    model_shadows = stumps_changed = false;

    const std::string_view landscape = Landscape::id_of(map->landscape);
    leaves = tree_material(true, landscape);
    cards = card_material(landscape);
    leaves_outside = MapEdgeSkirt::faded(*leaves);
    cards_outside = cards ? MapEdgeSkirt::faded(*cards) : nullptr;
    contact = std::make_shared<Material>("shaders/tolvar/match/contact");
    contact->blend = Material::Blend::MULTIPLY;
    contact->priority = Material::GROUND_MARKS;
    MeshBuilder flat;
    flat.has_uvs = true;
    for (const Point corner : {Point{0, 0}, Point{1, 0}, Point{1, 1}, Point{0, 1}})
        flat.uv = corner, flat.vertex({corner.x * 0.9 - 0.45, 0, corner.y * 0.9 - 0.45});
    flat.triangle(0, 1, 2), flat.triangle(0, 2, 3);
    square = flat.mesh();
    card = Shapes::quad(2, 2);

    const MapData land = MapEdgeSkirt::surroundings(*map);
    for (const MapData *whole : {map, &land})
        for (int32_t z = 0; z < whole->width; z += BLOCK_CELLS)
            for (int32_t x = 0; x < whole->width; x += BLOCK_CELLS) make_block(*whole, {x, z});
    if (cards) sources["v2:far-cards"] = TreeAssets::impostors()->source;
    sources["stump"] = TreeAssets::source("stump");
    const std::shared_ptr<Mesh> stump = TreeAssets::shape("stump");
    stumps = &make<Batch>(stump ? stump : Shapes::box({0.8, 0.64, 0.8}), stump ? tree_material(false, landscape) : nullptr);
    stumps->name = "Stumps";
}

Batch &Forest::make_batch(std::shared_ptr<Mesh> mesh, const std::shared_ptr<Material> &material, Block &block) {
    Batch &made = make<Batch>(std::move(mesh), material);
    made.bounds = block.bounds;
    made.shadow = Batch::Shadow::NONE;
    if (block.cards) replaced.push_back(&made);
    return made;
}

// Of the map; or of the land around it, where nobody fells a tree.
void Forest::make_block(const MapData &land, GridPoint corner) {
    const int32_t margin = (land.width - map->width) / 2;
    const auto placed = [&](Transform t) {
        t.origin -= Vec3{2.0 * margin, 0, 2.0 * margin};
        return t;
    };
    const std::array<TreeAssets::Names, 3> &set = TreeAssets::set(Landscape::id_of(map->landscape), map->map_type);
    const TreeAssets::Names &under = TreeAssets::undergrowth(Landscape::id_of(map->landscape));
    struct Growing {
        int32_t cell, tree;
        std::string_view variant;
        TreeChoice::Stand stand;
    };
    std::vector<Growing> here;
    Block block;
    // The eye looks north: what is nearer comes first and spares the card what it hides.
    for (int32_t z = std::min(land.width, corner.z + BLOCK_CELLS) - 1; z >= corner.z; --z)
        for (int32_t x = corner.x; x < std::min(land.width, corner.x + BLOCK_CELLS); ++x) {
            const int32_t cell = land.cell({x, z});
            if (land.terrain[size_t(cell)] != MapData::FOREST || (margin > 0 && map->inside({x - margin, z - margin}))) continue;
            here.push_back({cell, int32_t(trees.size()), TreeAssets::tree(*map, cell, land.width), TreeChoice::stand(cell)});
            Tree tree;
            tree.transform = TreeAssets::place(land, cell);
            block.bounds.add(Box::sized(placed(tree.transform).origin - Vec3{4, 1, 4}, {8, 14, 8}));
            if (margin == 0) {
                tree_of[size_t(cell)] = int32_t(trees.size());
                grown.push_back(cell);
            }
            trees.push_back(std::move(tree));
        }
    if (here.empty()) return;
    blocks += margin == 0;
    const Vec3 centre = block.bounds.centre();
    const Colour middle{float(centre.x), float(centre.y), float(centre.z)};  // each tree is told it in place of a colour

    if (cards) {
        const std::shared_ptr<Material> &paint = margin > 0 ? cards_outside : cards;
        Batch &far = make_batch(card, paint, block), &shadow = make_batch(card, paint, block);
        pictures.push_back(&far);
        // The sun stands in the north: for its map of shadows the northern trees come first.
        std::vector<float> all(here.size() * InstanceStream::FLOATS), for_sun(all.size());
        for (size_t i = 0, last = here.size() - 1; i <= last; ++i) {
            Tree &tree = trees[size_t(here[i].tree)];
            const TreeAssets::Impostor *picture = TreeAssets::impostor(here[i].variant);
            const float custom[4] = {float(picture ? picture->first_tile + here[i].stand.turn : 0),
                                     float(picture ? picture->middle * here[i].stand.scale : 0), 0, 0};
            InstanceStream::write(&all[i * InstanceStream::FLOATS], picture ? placed(tree.transform) : nothing_at(tree.transform.origin), middle, custom);
            std::copy_n(&all[i * InstanceStream::FLOATS], InstanceStream::FLOATS, &for_sun[(last - i) * InstanceStream::FLOATS]);
            if (picture) tree.drawn.push_back({&far, i}), tree.drawn.push_back({&shadow, last - i});
        }
        far.stream->set(std::move(all));
        shadow.stream->set(std::move(for_sun));
        block.cards = &far;
        shadow.shadow = Batch::Shadow::ONLY;
        shadows.push_back(&shadow);
    }

    std::map<std::string_view, Batch *> of_variant, beside;
    Batch *feet = margin > 0 ? nullptr : &make_batch(square, contact, block);
    for (const Growing &g : here) {
        Tree &tree = trees[size_t(g.tree)];
        Batch *&batch = of_variant[g.variant];
        if (!batch) {
            const std::shared_ptr<Mesh> shape = TreeAssets::shape(g.variant);
            batch = &make_batch(shape ? shape : marker(), !shape ? nullptr : margin > 0 ? leaves_outside : leaves, block);
            models.push_back(batch);
            sources["v2:" + std::string(g.variant) + ":false"] = TreeAssets::source(g.variant);
        }
        batch->stream->add(placed(tree.transform), middle);
        if (margin > 0) continue;
        tree.drawn.push_back({batch, batch->stream->count() - 1});
        feet->stream->add(on_slope(*map, tree.transform.origin.ground(), 0.025));
        tree.contact = {feet, feet->stream->count() - 1};

        for (const TreeChoice::Companion &c : TreeChoice::companions(*map, g.cell, under.size(), set[Landscape::YOUNG].size())) {
            const std::string_view variant = (c.young ? set[Landscape::YOUNG] : under)[c.variant];
            const std::shared_ptr<Mesh> shape = TreeAssets::shape(variant);
            if (!shape) continue;
            Batch *&group = beside[variant];
            if (!group) {
                group = &make_batch(shape, leaves, block);
                sources["v2:" + std::string(variant) + ":extras"] = TreeAssets::source(variant);
            }
            const size_t i = group->stream->count();
            const Vec2 centre = map->position(g.cell), wanted = tree.transform.origin.ground() + c.offset;
            const Vec2 at{std::clamp(wanted.x, centre.x - 0.9f, centre.x + 0.9f), std::clamp(wanted.z, centre.z - 0.9f, centre.z + 0.9f)};
            Transform transform =
                Transform::turned_y(radians(double((int64_t(g.cell) * 29 + int64_t(i) * 7) % 360))) * Transform::scaled({c.scale, c.scale, c.scale});
            transform.origin = Height::on_ground(*map, at);
            group->stream->add(transform, middle);
            tree.companions.push_back({group, i});
        }
    }
}

Transform Forest::fallen(const Transform &standing, double age) {
    if (age + 0.000001 >= FALL_SECONDS) return nothing_at(standing.origin);
    Transform tipped =
        Transform::turned_x(radians(std::clamp(age / FALL_SECONDS, 0.0, 1.0) * 90)) * Transform{standing.x, standing.y, standing.z, {}};
    tipped.origin = standing.origin;
    return tipped;
}

void Forest::fell(int32_t cell, double seconds) {
    Tree &tree = trees[size_t(tree_of[size_t(cell)])];
    if (tree.felled) return;
    tree.felled = true;
    ++felled;
    for (const Instance &beside : tree.companions) beside.place(nothing_at(tree.transform.origin));
    falling.push_back({tree_of[size_t(cell)], seconds});
    stumps_changed = true;
}

void Forest::lay_stumps() {
    stumps->stream->rewrite();
    for (const Falling &f : falling) stumps->stream->add(Transform::at(trees[size_t(f.tree)].transform.origin + Vec3{0, 0.175, 0}));
}

void Forest::render(double seconds, Camera *camera) {
    const double wanted = !cards ? 0.0 : GraphicsQuality::is_frugal() ? FRUGAL_FAR_FROM_M : FAR_FROM_M;
    if (std::exchange(far_from, wanted) != wanted) {
        for (Batch *batch : replaced) batch->farthest = wanted;
        for (Batch *batch : pictures) batch->nearest = wanted - CHANGE_M;
        for (const auto &material : {leaves, leaves_outside, cards, cards_outside}) material->set("pictures_from", wanted);
    }
    for (const auto &material : {leaves, leaves_outside}) material->set("seconds", seconds);
    if (camera) {
        const double height = camera->world_position().y,
                     share = std::clamp((height - CARD_SHADOWS_ABOVE_M) / (MODEL_SHADOWS_BELOW_M - CARD_SHADOWS_ABOVE_M), 0.0, 1.0);
        if (cards && std::exchange(card_shadows, share) != share) {
            model_shadows = share < 1.0;
            for (Batch *batch : models) batch->shadow = model_shadows ? Batch::Shadow::THROWN : Batch::Shadow::NONE;
            for (Batch *batch : shadows) batch->visible = share > 0.0;
            for (const auto &material : {leaves, leaves_outside, cards, cards_outside}) material->set("card_shadows", share);
        }
    }
    if (falling.empty()) return;
    for (Falling &f : falling) {
        const Tree &tree = trees[size_t(f.tree)];
        const double age = std::max(0.0, seconds - f.cut);
        if (!f.lies)
            for (const Instance &instance : tree.drawn) instance.place(fallen(tree.transform, age));
        f.lies = age + 0.000001 >= FALL_SECONDS;
        if (age >= STUMP_SECONDS) tree.contact.place(nothing_at(tree.transform.origin));
    }
    stumps_changed |= std::erase_if(falling, [&](const Falling &f) { return seconds - f.cut >= STUMP_SECONDS; }) > 0;
    if (std::exchange(stumps_changed, false)) lay_stumps();
}
