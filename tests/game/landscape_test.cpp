#include <gtest/gtest.h>

#include <cstring>
#include <map>

#include "mapgen/generator.h"
#include "view/fog_policy.h"
#include "view/graphics_quality.h"
#include "view/height_field.h"
#include "view/landscape/cover_sites.h"
#include "view/landscape/crags.h"
#include "view/landscape/decor_sites.h"
#include "view/landscape/forest.h"
#include "view/landscape/ground_decor.h"
#include "view/landscape/ground_mesh.h"
#include "view/landscape/ground_wear.h"
#include "view/landscape/map_edge_skirt.h"
#include "view/landscape/shore_field.h"
#include "view/landscape/sight_blend.h"
#include "view/landscape/terrain_layer.h"
#include "view/landscape/tree_assets.h"
#include "view/landscape/tree_choice.h"
#include "view/landscape/water.h"
#include "view/shader_warmup.h"

// Rows of letters, a cell each: grass, dirt, sand, forest, shallow, deep, rock.
static MapData drawn(std::vector<std::string> rows) {
    MapData map;
    map.width = int32_t(rows.size());
    map.size_m = 2 * map.width;
    for (const std::string &row : rows)
        for (const char cell : row) {
            map.terrain.push_back(uint8_t(std::string("gdsfwDr").find(cell)));
            map.height.push_back(cell == 'D' ? -3.0f : cell == 'w' ? -0.8f : cell == 'r' ? 4.0f : 0.5f);
        }
    return map;
}

static const MapData &coast() {
    static const MapData map = *Generator::generate({.seed = 7, .map = "coast", .size = 256});
    return map;
}

TEST(TreeChoice, each_cell_has_its_tree) {
    const TreeChoice::Stand first = TreeChoice::stand(0);  // a jitter of 1.27 m is shortened to 1.1
    EXPECT_NEAR(first.offset.x, -0.93 * 1.1 / 1.27350, 1e-4);
    EXPECT_NEAR(first.offset.z, -0.87 * 1.1 / 1.27350, 1e-4);
    EXPECT_EQ(first.scale, 0.84);
    for (int64_t cell = 0; cell < 720; ++cell) {
        const TreeChoice::Stand stand = TreeChoice::stand(cell);
        EXPECT_EQ(stand.turn, stand.degrees < 45 || stand.degrees >= 315 ? 0 : stand.degrees < 135 ? 1 : stand.degrees < 225 ? 2 : 3) << stand.degrees;
        EXPECT_LE(stand.offset.length(), 1.1001f);
    }
    // Whole places of the noise have the lattice's own value; between them it is smooth.
    EXPECT_NEAR(TreeChoice::stand_noise(0, 0, 3), (3 * 83492791 % 1000) / 999.0, 1e-12);
    EXPECT_NEAR(TreeChoice::stand_noise(0.5, 0, 3), (TreeChoice::stand_noise(0, 0, 3) + TreeChoice::stand_noise(1, 0, 3)) / 2, 1e-12);
}

TEST(TreeChoice, bushes_grow_where_a_wood_ends) {
    const MapData map = drawn({"fffff", "fffff", "ffffg", "fffff", "fffff"});
    const auto beside = [&](int32_t x, int32_t z) { return TreeChoice::companions(map, map.cell({x, z}), 5, 4); };
    ASSERT_FALSE(beside(3, 2).empty());
    EXPECT_FALSE(beside(3, 2)[0].young);
    EXPECT_GT(beside(3, 2)[0].offset.x, 1.2f);  // out of the wood
    EXPECT_LT(beside(0, 2)[0].offset.x, -1.2f);  // the map's edge is open, too
    for (const TreeChoice::Companion &inside : beside(2, 2)) EXPECT_TRUE(inside.young);
}

TEST(Landscape, looks_and_trees_of_each) {
    EXPECT_EQ(Landscape::id_of("Winter"), "temperate");
    EXPECT_EQ(Landscape::id_of("steppe"), "steppe");
    EXPECT_EQ(Landscape::tree_kind("steppe", Landscape::CONIFER, 10), Landscape::BROADLEAF);
    EXPECT_EQ(Landscape::tree_kind("steppe", Landscape::CONIFER, 11), Landscape::YOUNG);
    EXPECT_EQ(Landscape::tree_kind("winter", Landscape::YOUNG, 11), Landscape::CONIFER);
    EXPECT_EQ(&TreeAssets::set("winter", "mediterranean"), &TreeAssets::set("winter", "coast"));
    EXPECT_EQ(TreeAssets::set("temperate", "mediterranean")[0].back(), "cypress-a");
}

TEST(TreeAssets, all_trees_are_there) {
    for (const char *landscape : Landscape::IDS)
        for (const char *map : {"coast", "mediterranean"})
            for (const TreeAssets::Names &names : TreeAssets::set(landscape, map))
                for (const std::string_view name : names) {
                    ASSERT_TRUE(TreeAssets::shape(name)) << name;
                    EXPECT_LE(TreeAssets::shape(name)->triangles(), 350u) << name;
                    EXPECT_TRUE(TreeAssets::impostor(name)) << name;
                }
    for (const std::string_view name : TreeAssets::undergrowth("temperate")) EXPECT_LE(TreeAssets::shape(name)->triangles(), 60u) << name;
    ASSERT_TRUE(TreeAssets::impostors());
    EXPECT_EQ(TreeAssets::impostors()->tiles->width(), 92);
}

TEST(DecorSites, hashes_are_told_by_the_cell) {
    EXPECT_NEAR(DecorSites::hash(0, 1), 0.29452312, 1e-8);
    EXPECT_NEAR(DecorSites::hash(1, 1), 0.01626095, 1e-8);
    EXPECT_NEAR(DecorSites::hash(100000, 1), 0.59404222, 1e-8);  // its product doesn't fit into 64 bits
    EXPECT_NEAR(DecorSites::drift({0, 0}), 0.47885556, 1e-8);
}

TEST(DecorSites, starts_and_fords_stay_clear) {
    const DecorSites decor(coast(), true, true);
    EXPECT_FALSE(decor.sites[DecorSites::WOOD].empty() || decor.sites[DecorSites::CARD].empty());
    for (const auto &kind : decor.sites)
        for (const DecorSites::Site &site : kind)
            for (const Vec2 start : coast().starts) EXPECT_GT(site.foot.distance_to(start), 12 - 2.3f);
    EXPECT_TRUE(DecorSites(drawn({"DDD", "DDD", "DDD"}), true, true).sites[DecorSites::CARD].empty());
}

// Plants are found row by row: a map with too many would be bare in the south.
TEST(DecorSites, the_largest_map_is_grown_everywhere) {
    MapData meadow;
    meadow.width = 384;
    meadow.size_m = 768;
    meadow.terrain.assign(384 * 384, uint8_t(MapData::GRASS));
    meadow.height.assign(384 * 384, 0.0f);
    for (const int kind : {DecorSites::CARD, DecorSites::BUSH}) {
        const std::vector<DecorSites::Site> plants = DecorSites(meadow, true, true).sites[size_t(kind)];
        ASSERT_FALSE(plants.empty());
        EXPECT_GT(plants.back().foot.z, 740);
    }
}

// Yards hide what lies under them, and give it back.
TEST(GroundDecor, makes_room_for_buildings) {
    GroundDecor decor;
    decor.setup(coast(), "temperate", Material("shaders/tolvar/match/terrain"));
    const auto hidden = [&] {
        int count = 0;
        for (const auto &child : decor.children()) {
            const std::vector<float> &floats = dynamic_cast<Batch &>(*child).stream->floats();
            for (size_t i = 0; i < floats.size(); i += InstanceStream::FLOATS) count += floats[i] == 0 && floats[i + 5] == 0 && floats[i + 10] == 0;
        }
        return count;
    };
    EXPECT_EQ(hidden(), 0);
    const Rect yard{{60, 60}, {80, 80}};
    decor.hide_under({yard}, yard);
    EXPECT_GT(hidden(), 0);
    decor.hide_under({}, yard);
    EXPECT_EQ(hidden(), 0);
}

TEST(CoverSites, the_same_map_has_the_same_cover) {
    const CoverSites cover(coast()), again(coast());
    EXPECT_EQ(cover.drifts.size(), 35u);  // one for 1900 square metres
    for (size_t kind = 0; kind < 4; ++kind) {
        ASSERT_EQ(cover.sites[kind].size(), again.sites[kind].size());
        if (kind < 3) {
            EXPECT_LE(cover.sites[kind].size(), CoverSites::LIMITS[kind]);
        }
        for (size_t i = 0; i < cover.sites[kind].size(); ++i) ASSERT_EQ(cover.sites[kind][i].transform, again.sites[kind][i].transform);
    }
    EXPECT_EQ(cover.sites[Landscape::CONTACT].size(), cover.sites[Landscape::TUFT].size() + cover.sites[Landscape::PEBBLE].size());
    MapData broken = drawn({"gg", "gg"});
    broken.height[2] = NAN;
    EXPECT_TRUE(CoverSites(broken).sites[Landscape::TUFT].empty());
}

TEST(ShoreField, distances_are_kept_near_the_shore_and_pressed_far_away) {
    struct Case { double cells, stored; };
    for (const Case &c : {Case{0, 0.5}, Case{6, 0.6875}, Case{46, 1.0}, Case{-10, 0.28125}}) {
        EXPECT_DOUBLE_EQ(ShoreField::encode_shore(c.cells), c.stored);
        EXPECT_DOUBLE_EQ(ShoreField::decode_shore(c.stored), c.cells);
    }
    const std::vector<float> row = ShoreField::signed_distance({1, 1, 1, 0, 1, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0}, 4, 8);
    EXPECT_EQ(row[2], 1.0f);
    EXPECT_FLOAT_EQ(row[0], std::sqrt(5.0f));
    EXPECT_EQ(row[3], -1.0f);
    EXPECT_FLOAT_EQ(row[15], -std::sqrt(8.0f));
    for (const float value : ShoreField::signed_distance(std::vector<uint8_t>(9, 0), 3, 46)) EXPECT_EQ(value, -46.0f);
}

TEST(ShoreField, distances_lead_to_the_nearest_cell) {
    const MapData &map = coast();
    const auto is_wet = [&](GridPoint at) { return is_water(map, map.cell(at)); };
    std::vector<uint8_t> mask;
    for (int32_t i = 0; i < map.cell_count(); ++i) mask.push_back(is_water(map, i));
    const std::vector<float> distances = ShoreField::signed_distance(mask, map.width, 12);
    for (int32_t i = 0; i < map.cell_count(); i += 7) {
        const GridPoint from{i % map.width, i / map.width};
        int nearest = 12 * 12;
        for (int32_t z = -12; z <= 12; ++z)
            for (int32_t x = -12; x <= 12; ++x) {
                const GridPoint to{from.x + x, from.z + z};
                if (map.inside(to) && is_wet(to) != is_wet(from)) nearest = std::min(nearest, x * x + z * z);
            }
        ASSERT_FLOAT_EQ(distances[size_t(i)], std::sqrt(float(nearest)) * (is_wet(from) ? 1 : -1)) << from.x << ' ' << from.z;
    }
}

// The drawn shore has bays and spits, but none that reaches past the next cell.
TEST(ShoreField, what_lies_inland_stays_dry) {
    const MapData &map = coast();
    std::vector<uint8_t> water;
    for (int32_t i = 0; i < map.cell_count(); ++i) water.push_back(is_water(map, i));
    const std::vector<float> distances = ShoreField::signed_distance(water, map.width, 12);
    const std::shared_ptr<Texture> field = ShoreField::texture(map);
    const Image &image = field->image();
    constexpr uint16_t HALF = 0x3800;  // 0.5 lies on the line
    for (int32_t i = 0; i < map.cell_count(); ++i) {
        if (std::abs(distances[size_t(i)]) < 3) continue;
        uint16_t shore;
        std::memcpy(&shore, image.pixel(i % map.width * ShoreField::FINENESS + 2, i / map.width * ShoreField::FINENESS + 2), sizeof shore);
        ASSERT_EQ(shore > HALF, distances[size_t(i)] > 0) << map.position(i).x << ' ' << map.position(i).z;
    }
}

TEST(Water, reaches_the_banks_without_a_gap) {
    const MapData map = drawn({"ggggg", "gwwwg", "gwDwg", "gwwwg", "ggggg"});
    EXPECT_FALSE(Water::shore_level(map, map.cell({2, 2})));
    EXPECT_NEAR(*Water::shore_level(map, 0), -0.8 + 0.12, 1e-6);
    const auto meshes = Water::meshes(map);
    ASSERT_EQ(meshes.size(), 1u);
    const Surface &skin = meshes[0]->surfaces()[0];
    for (size_t i = 0; i < skin.vertices(); ++i) {
        const Vec3 p = skin.point(i);
        EXPECT_GE(p.y, Height::height_at(map, p.ground()) + 0.12 - 1e-5);
        EXPECT_GT(skin.normals[i * 3 + 1], 0.0f);
    }
    EXPECT_TRUE(Water::meshes(drawn({"gg", "gg"})).empty());
}

// Everything faces upwards and lies on the one surface that all things stand on.
TEST(GroundMesh, covers_the_map_once) {
    const MapData &map = coast();
    const GroundMesh::Whole whole = GroundMesh(map).whole();
    const Surface &s = whole.mesh->surfaces()[0];
    for (size_t i = 0; i < s.triangles(); ++i) {
        const auto [a, b, c] = s.triangle(i);
        ASSERT_GT((s.point(b) - s.point(a)).cross(s.point(c) - s.point(a)).y, 0);
    }
    for (size_t i = 0; i < s.vertices(); i += 17) ASSERT_NEAR(s.point(i).y, Height::height_at(map, s.point(i).ground()), 1e-5);
    EXPECT_EQ(s.triangles(), 2u * 129 * 129);
    EXPECT_EQ(whole.chunks.size(), 8u * 8);
    size_t next = 0;
    for (const Batch::Part &chunk : whole.chunks) {
        EXPECT_EQ(chunk.first, std::exchange(next, chunk.first + chunk.count));
        EXPECT_LE(chunk.bounds.size().x, 33.0);
    }
    EXPECT_EQ(next, s.indices.size());
}

// Blocks hide the ground under rock and leave room for whoever walks beside it. Old maps have cliffs of many metres.
TEST(Crags, stand_on_their_cells_and_nowhere_else) {
    for (const auto &[kind, version] : {std::pair{"highlands", 2}, std::pair{"arena", 2}, std::pair{"highlands", 1}, std::pair{"continental", 1}}) {
        SCOPED_TRACE(kind + std::to_string(version));
        const MapData map = *Generator::generate({.seed = 8, .map = kind, .size = 256, .map_version = version});
        const std::shared_ptr<Mesh> whole = GroundMesh(map).whole().mesh;
        const Surface &s = whole->surfaces()[0];
        std::vector<double> ground(map.terrain.size(), -100.0), rock = ground;  // heights over each cell's middle
        for (size_t i = 0; i < s.triangles(); ++i) {
            const auto [ia, ib, ic] = s.triangle(i);
            const Vec3 a = s.point(ia), b = s.point(ib), c = s.point(ic);
            std::vector<double> &top = s.uvs[ia * 2 + 1] > 0 ? rock : ground;
            Box around;
            around.add(a), around.add(b), around.add(c);
            for (int32_t z = std::max(0, int32_t(around.low.z / 2)); z <= std::min(map.width - 1, int32_t(around.high.z / 2)); ++z)
                for (int32_t x = std::max(0, int32_t(around.low.x / 2)); x <= std::min(map.width - 1, int32_t(around.high.x / 2)); ++x)
                    if (const auto down = Ray{{2.0 * x + 1.001, 100, 2.0 * z + 1.002}, {0, -1, 0}}.hit(a, b, c))
                        top[size_t(map.cell({x, z}))] = std::max(top[size_t(map.cell({x, z}))], 100 - *down);
        }
        int rocks = 0, bare = 0, blocked = 0;
        for (int32_t z = 2; z < map.width - 2; ++z)  // the skirt's rocks reach in a little
            for (int32_t x = 2; x < map.width - 2; ++x) {
                const int32_t cell = map.cell({x, z});
                const bool is_rock = map.terrain[size_t(cell)] == MapData::ROCK;
                rocks += is_rock, bare += is_rock && rock[size_t(cell)] < ground[size_t(cell)];
                blocked += map.passable(cell) && rock[size_t(cell)] > ground[size_t(cell)];
            }
        EXPECT_LE(bare * 30, rocks);  // in the cracks between blocks
        EXPECT_EQ(blocked, 0);
    }
}

TEST(Crags, cliffs_face_the_lower_ground) {
    MapData map = drawn({"ggggg", "grrrg", "grrrg", "grrrg", "ggggg"});
    map.height[7] = 2.9f;  // the middle of the north side: too low
    const std::shared_ptr<Mesh> cliffs = Crags(map, 0).cliffs();
    const Surface &s = cliffs->surfaces()[0];
    EXPECT_EQ(s.triangles(), 2u * 11);
    for (size_t i = 0; i < s.triangles(); ++i) {
        const auto [a, b, c] = s.triangle(i);
        const Vec3 outward = (s.point(b) - s.point(a)).cross(s.point(c) - s.point(a));
        const Vec3 from_middle = s.point(a) + s.point(b) + s.point(c) - Vec3{15, 0, 15};
        EXPECT_GT(outward.dot({from_middle.x, 0, from_middle.z}), 0);
        EXPECT_NEAR(std::max(std::abs(from_middle.x), std::abs(from_middle.z)) / 3, 3, 0.8);  // on the edges between the cells
    }
    EXPECT_FALSE(Crags(drawn({"ggg", "ggg", "ggg"}), 0).cliffs());
}

// It joins the map without a step and is seen from above on all sides.
TEST(MapEdgeSkirt, runs_on_at_the_heights_of_the_edge) {
    MapData map = drawn({"ggrgg", "ggggg", "wgggg", "ggggg", "ggggg"});
    map.height[3] = 2.5f;
    const std::shared_ptr<Mesh> ground = MapEdgeSkirt::mesh(map), sea = MapEdgeSkirt::water_mesh(map);
    EXPECT_EQ(MapEdgeSkirt::ground_quads(5), 28);
    EXPECT_EQ(ground->triangles(), 2u * 28);
    EXPECT_EQ(sea->triangles(), 2u);  // one cell of water
    EXPECT_EQ(sea->bounds().size().x, 64);
    EXPECT_NEAR(sea->bounds().low.y, Water::level(map, map.cell({0, 2})), 1e-6);
    for (const std::shared_ptr<Mesh> &mesh : {ground, sea}) {
        const Surface &s = mesh->surfaces()[0];
        for (size_t i = 0; i < s.triangles(); ++i) {
            const auto [a, b, c] = s.triangle(i);
            EXPECT_GT((s.point(b) - s.point(a)).cross(s.point(c) - s.point(a)).y, 0);
        }
        for (size_t i = 0; i < s.vertices() && mesh == ground; ++i)
            EXPECT_NEAR(s.point(i).y, Height::height_at(map, EdgeWays(map).edge_at({float(s.point(i).x), float(s.point(i).z)})), 1e-5);
    }
    EXPECT_EQ(ground->bounds().low.x, MapEdgeSkirt::bounds(&map).low.x);
    EXPECT_EQ(ground->bounds().high.z, MapEdgeSkirt::bounds(&map).high.z);
    EXPECT_FALSE(MapEdgeSkirt::water_mesh(drawn({"ggg", "gwg", "ggg"})));

    Node3D scene;
    const Batch &bare = MapEdgeSkirt::attach(scene, map);
    EXPECT_TRUE(bare.material->two_sided);
    EXPECT_FALSE(MapEdgeSkirt::metrics(&bare).find("sea")->boolean());
}

// Woods and rocks go on with the paint of the ground, rivers and the sea in the direction that they have.
TEST(MapEdgeSkirt, what_stands_at_the_edge_goes_on_outside) {
    MapData map = drawn({"ddwddd", "ggwfgd", "ggwgdd", "ggwggd", "rgwggd", "ggwggd"});
    map.height[0] = 3.0f;
    const MapData land = MapEdgeSkirt::surroundings(map);
    constexpr int32_t M = MapEdgeSkirt::MARGIN_CELLS;
    struct Case { const char *name; GridPoint at; char kind; float height; };
    for (const Case &c : {Case{"the map itself", {2, 3}, 'w', -0.8f}, Case{"its corner", {0, 0}, 'd', 3.0f}, Case{"the river", {2, -M}, 'w', -0.8f},
                          Case{"just outside", {-1, 0}, 'd', 3.0f}, Case{"the wood behind", {3, -5}, 'f', 0.5f}, Case{"rock", {-2, 4}, 'r', 4.0f},
                          Case{"behind the rock", {-5, 4}, 'g', 4.0f}}) {
        SCOPED_TRACE(c.name);
        const size_t cell = size_t(land.cell({c.at.x + M, c.at.z + M}));
        EXPECT_EQ("gdsfwDr"[land.terrain[cell]], c.kind);
        EXPECT_FLOAT_EQ(land.height[cell], c.height);
    }
}

// No bend shows where the map ends.
TEST(EdgeWays, coasts_run_on_as_they_come) {
    constexpr int SIZE = 60;
    for (const double slope : {0.0, 0.4, -0.8}) {
        const auto coast = [&](double x) { return 25 + slope * x; };  // in cells
        std::vector<std::string> rows(SIZE, std::string(SIZE, 'g')), turned = rows;
        for (int z = 0; z < SIZE; ++z)
            for (int x = 0; x < SIZE; ++x)
                if (z + 0.5 > coast(x + 0.5)) rows[size_t(z)][size_t(x)] = turned[size_t(x)][size_t(z)] = 'w';
        for (const double out : {5.0, 25.0}) {
            SCOPED_TRACE(std::to_string(slope) + " seen from " + std::to_string(out) + " cells outside");
            const float across = float(-2 * out), along = float(2 * coast(-out));
            EXPECT_NEAR(EdgeWays(drawn(rows)).edge_at({across, along}).z, 50, 4);
            EXPECT_NEAR(EdgeWays(drawn(turned)).edge_at({along, across}).x, 50, 4);
        }
    }
}

TEST(GroundMesh, rocks_are_closed_and_lit_from_outside) {
    for (const bool slab : {false, true}) {
        const auto rock = GroundDecor::rock_mesh(slab ? 23 : 11, slab);
        const Surface &s = rock->surfaces()[0];
        EXPECT_EQ(s.triangles(), 80u);
        for (size_t i = 0; i < s.triangles(); ++i) {
            const auto [a, b, c] = s.triangle(i);
            const Vec3 faces = (s.point(b) - s.point(a)).cross(s.point(c) - s.point(a)),
                       normal{s.normals[a * 3], s.normals[a * 3 + 1], s.normals[a * 3 + 2]};
            ASSERT_GT(faces.normalised().dot(normal), 0.99);
        }
        EXPECT_NEAR(rock->bounds().low.y, 0, 1e-6);
    }
}

TEST(GroundWear, paths_are_trodden_where_the_player_sees_somebody_walk) {
    Snapshot s;
    s.alive = {1, 1, 1}, s.generation = {1, 1, 1}, s.owner = {0, 1, 0}, s.type = {0, 0, 0};
    s.x = {3.5f, 9.5f, 12.0f}, s.z = {2.5f, 2.5f, 2.5f};
    s.fog_memory = std::make_shared<FogState::Memory>();  // and no sight: only own people leave tracks
    GroundWear wear(16);
    EXPECT_FALSE(wear.consume(s, 0));
    s.step = 3, s.x[0] = 4.5f;
    EXPECT_FALSE(wear.consume(s, 0));  // too soon
    s.step = 5, s.x[1] = 8.5f, s.x[2] = 12.2f;
    EXPECT_TRUE(wear.consume(s, 0));
    const Image &picture = wear.picture()->image();
    EXPECT_EQ(*picture.pixel(4, 2), 9);
    EXPECT_EQ(*picture.pixel(8, 2), 0);
    EXPECT_EQ(wear.trodden(), 1);  // the third has hardly moved
    s.step = 30, s.x[0] = 6.5f;
    EXPECT_TRUE(wear.consume(s, 0));
    EXPECT_EQ(*picture.pixel(6, 2), 36);  // four times as much at most
}

TEST(SightBlend, starts_from_what_is_shown) {
    SightBlend blend;
    blend.refresh({0.0f, 0.5f});
    EXPECT_EQ(blend.displayed(), (std::vector<float>{0.0f, 0.5f}));
    blend.refresh({1.0f, 0.5f});
    blend.advance(0.06);
    EXPECT_FLOAT_EQ(blend.displayed()[0], 0.5f);
    blend.refresh({0.0f, 0.5f});
    EXPECT_FLOAT_EQ(blend.before[0], 0.5f);
    blend.advance(NAN), blend.advance(-1);
    EXPECT_EQ(blend.mix(), 0.0);
}

// A wood of nine trees. The match tells how much wood is left in each cell.
struct FellingTest : testing::Test {
    MapData map = drawn({"ggggg", "gfffg", "gfffg", "gfffg", "ggggg"});
    TerrainLayer layer;
    Snapshot next;
    const int32_t tree = 12;

    FellingTest() {
        layer.terrain_stage = "forest";
        layer.setup(map, nullptr, 0);
        next.match.forest_wood = std::vector<float>(25, 250.0f);
    }
    void show(int64_t step) {
        next.step = step;
        layer.consume_snapshot(std::make_shared<Snapshot>(next));
    }
    void cut() { next.match.forest_wood.set(size_t(tree), 0.0f); }
    int64_t felled() const { return layer.metrics().find("cut_cells")->integer(); }
    size_t stumps() {
        for (const auto &child : layer.children())
            if (auto *forest = dynamic_cast<Forest *>(child.get()))
                for (const auto &batch : forest->children())
                    if (batch->name == "Stumps") return dynamic_cast<Batch &>(*batch).stream->count();
        return SIZE_MAX;
    }
};

TEST_F(FellingTest, a_tree_falls_and_leaves_a_stump_for_a_while) {
    show(0);
    cut();
    show(100);
    EXPECT_EQ(felled(), 1);
    layer.set_interpolation(nullptr, 1.0);
    for (const auto &[seconds, left] : {std::pair{10.5, size_t(1)}, std::pair{39.9, size_t(1)}, std::pair{40.0, size_t(0)}}) {
        layer.render(seconds, nullptr);
        EXPECT_EQ(stumps(), left) << seconds;
    }
}

TEST_F(FellingTest, none_falls_in_a_loaded_match) {
    cut();
    show(5000);
    EXPECT_EQ(felled(), 1);
    layer.set_interpolation(nullptr, 1.0);
    layer.render(500.0, nullptr);
    EXPECT_EQ(stumps(), 0u);
}

TEST_F(FellingTest, it_waits_until_the_player_knows) {
    next.fog_memory = std::make_shared<FogState::Memory>();
    next.match.sight_width = 3;
    next.match.sight = {std::vector<uint8_t>(9, Fog::EXPLORED)};
    show(0);
    cut();
    show(100);
    EXPECT_EQ(felled(), 0);
    next.match.sight[0].edit()[4] = Fog::IN_SIGHT;
    show(200);
    EXPECT_EQ(felled(), 1);
}

TEST(TerrainLayer, tells_what_it_has_drawn) {
    const MapData map = drawn({"ffggw", "ffggw", "ggggg", "ggrrg", "ggrrg"});
    TerrainLayer layer;
    layer.terrain_stage = "forest";
    layer.setup(map, nullptr, 0);
    const Value::Dict all = layer.metrics();
    const auto count = [&](const char *key) { return all.find(key)->integer(); };
    EXPECT_EQ(count("forest_cells"), 4);
    EXPECT_EQ(count("cliff_faces"), 6);  // none on the map's edge
    EXPECT_EQ(count("cliff_triangles"), 12);
    EXPECT_EQ(count("near_batches"), 2);  // the ground and the cliffs
    EXPECT_EQ(count("far_batches"), 2);
    for (const auto &[what, source] : all.find("tree_asset_bindings")->dict()) EXPECT_EQ(source.text().find("MISSING"), std::string::npos) << what;
    Value skirt = *all.find("map_edge_skirt");
    EXPECT_TRUE(skirt["sea"].boolean());
    EXPECT_EQ(skirt["triangles"].integer(), 8 * 6 + 8 + 2 * 4);  // the sea lies along two sides and at their corner
    EXPECT_EQ(skirt["draw_calls"].integer(), 2);
    layer.terrain_stage = "trees";  // no such stage
    layer.setup(map, nullptr, 0);
    EXPECT_EQ(layer.metrics().find("forest_cells")->integer(), 0);
    EXPECT_FALSE(Value(*layer.metrics().find("map_edge_skirt"))["enabled"].boolean());
}

TEST(TerrainLayer, changes_its_ground_above_a_hundred_metres) {
    TerrainLayer layer;
    layer.setup(coast(), nullptr, 0);
    Camera camera;
    for (const auto &[height, far] : {std::pair{100.0, false}, std::pair{100.1, true}, std::pair{99.0, false}}) {
        camera.transform.origin.y = height;
        layer.render(0, &camera);
        EXPECT_EQ(layer.metrics().find("far_lod")->boolean(), far) << height;
        layer.render(0, nullptr);  // it stays so
        EXPECT_EQ(layer.metrics().find("far_lod")->boolean(), far) << height;
    }
    EXPECT_EQ(layer.metrics().find("near_batches")->integer(), 64);
    EXPECT_EQ(layer.metrics().find("far_batches")->integer(), 1);
}

TEST(Forest, trees_tip_over_their_foot) {
    const Transform standing = Transform::at({5, 1, 5});
    const Transform half = Forest::fallen(standing, 0.75);
    EXPECT_NEAR(half.y.y, std::sqrt(0.5), 1e-9);
    EXPECT_NEAR(half.y.z, std::sqrt(0.5), 1e-9);  // toward the player
    EXPECT_EQ(half.origin, standing.origin);
    EXPECT_EQ(Forest::fallen(standing, 1.5).y, Vec3{});
}

TEST(OcclusionGuard, drops_what_the_card_cannot_afford) {
    for (const auto &[card_ms, too_slow] : {std::pair{14.0, false}, std::pair{15.0, false}, std::pair{15.1, true}}) {
        OcclusionGuard guard;
        int verdicts = 0;
        for (int frame = 0; frame < 600; ++frame) verdicts += guard.is_too_slow(0.1, frame < 60 ? 100.0 : card_ms);  // 6 s don't count
        EXPECT_EQ(verdicts, int(too_slow)) << card_ms;
    }
}

TEST(ShaderWarmup, each_way_of_drawing_once) {
    struct Effects : Node3D, ShaderWarmup::Declared {
        std::vector<ShaderWarmup::Entry> warmup_entries() override {
            const auto sparks = std::make_shared<Material>("shaders/engine/plain");
            sparks->blend = Material::Blend::ADD;
            return {{sparks, GroundDecor::card_mesh()}};
        }
    };
    Node3D scene;
    const auto red = std::make_shared<Material>("shaders/engine/plain"), blue = std::make_shared<Material>("shaders/engine/plain");
    blue->set("albedo", Colour::hex("0000ff"));
    blue->next = std::make_shared<Material>("shaders/tolvar/match/contact");
    scene.make<Batch>(GroundDecor::card_mesh(), red);
    scene.make<Batch>(GroundDecor::card_mesh(), blue).visible = false;
    scene.make<Effects>();
    EXPECT_EQ(ShaderWarmup::collect(scene).size(), 3u);
    // Every piece is as long, and the grid lies around the middle.
    const Transform place = ShaderWarmup::piece_place({{0, 0, 0}, {4, 2, 1}}, 16 * 4 + 8);
    EXPECT_NEAR(place.x.x * 4, ShaderWarmup::PIECE_M, 1e-12);
    EXPECT_NEAR(place.point({2, 1, 0.5}).x, 0.015, 1e-12);
    EXPECT_NEAR(place.point({2, 1, 0.5}).y, 0, 1e-12);
}
