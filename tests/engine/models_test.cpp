/*
 * Builds small model files in memory and checks that the readers decode them exactly and refuse
 * damaged ones. A packed triangle is compressed behind a short head and read by Stored::mesh();
 * the same bytes then become the binary chunk of a glTF container for ModelFile::read(). The
 * numbers are copied in the machine's own byte order, which has to be little-endian to match the
 * format.
 */
#include <gtest/gtest.h>

#include "engine/core/compression.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/stored.h"

static std::string words(std::initializer_list<uint32_t> values) {
    return std::string(reinterpret_cast<const char *>(values.begin()), values.size() * 4);
}
static std::string reals(std::initializer_list<float> values) {
    return std::string(reinterpret_cast<const char *>(values.begin()), values.size() * 4);
}

static std::string glb(std::string json, const std::string &data) {
    while (json.size() % 4) json += ' ';
    // 28 is the file header of 12 bytes plus two chunk headers of 8. The chunk name BIN ends in a
    // zero byte, so its length is given; otherwise the string would stop after three.
    return "glTF" + words({2, uint32_t(28 + json.size() + data.size()), uint32_t(json.size())}) + "JSON" + json +
           words({uint32_t(data.size())}) + std::string("BIN\0", 4) + data;
}

// "top", one triangle: units of a half and steps 0 1 -1, 0 0 1, 0 0 0 for x, y, z; then how far back its corners are.
static const std::string PACKED = words({3, 3, 1, 3}) + "top" + reals({0.5f}) + std::string("\0\4\3\0\0\4\0\0\0", 9) +
                                  std::string(9, '\0') + std::string(6, '\0');
static const std::string HEAD = "VRES" + words({2, 3, 1});

TEST(Stored, refuses_what_is_cut_or_has_a_rest) {
    const std::string file = HEAD + compress(PACKED);
    const auto mesh = Stored::mesh(file);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->surfaces()[0].name, "top");
    // The steps add up from corner to corner: 0, 1, -1 gives x values of 0, 1, 0, and 0, 0, 1
    // gives y values of 0, 0, 1.
    EXPECT_EQ(mesh->surfaces()[0].points, (std::vector<float>{0, 0, 0, 1, 0, 0, 0, 1, 0}));
    EXPECT_EQ(mesh->surfaces()[0].indices, (std::vector<uint32_t>{0, 1, 2}));
    EXPECT_FALSE(Stored::mesh(HEAD + compress(PACKED + "more")));
    for (size_t length = 0; length < file.size(); ++length) EXPECT_FALSE(Stored::mesh(file.substr(0, length))) << length;
    // Here the cut comes before compressing, so the compressed data is whole and the mesh reader
    // itself has to notice that something is missing.
    for (size_t length = 0; length < PACKED.size(); ++length) EXPECT_FALSE(Stored::mesh(HEAD + compress(PACKED.substr(0, length)))) << length;
    std::string beyond = PACKED;
    beyond[beyond.size() - 4] = 3;  // the last corner lies before the first
    EXPECT_FALSE(Stored::mesh(HEAD + compress(beyond)));
}

// In a node that is moved by 5 and stretched by its parent.
static std::string triangle(size_t length) {
    // The view names no offset, so the mesh starts at the beginning of the binary chunk, and
    // length has to be its size in bytes.
    return R"({"scene": 0, "scenes": [{"nodes": [0]}],
    "nodes": [{"scale": [2, 2, 2], "children": [1]}, {"name": "roof", "mesh": 0, "translation": [5, 0, 0]}],
    "meshes": [{"primitives": [{"material": 0}], "extensions": {"VELKORIN_stored_mesh": {"bufferView": 0}}}],
    "materials": [{"name": "tiles", "pbrMetallicRoughness": {"baseColorFactor": [0.5, 0, 0, 1]}}],
    "bufferViews": [{"byteLength": )" + std::to_string(length) + "}]}";
}

TEST(ModelFile, reads_meshes_where_they_stand) {
    const std::string mesh = HEAD + compress(PACKED), json = triangle(mesh.size());
    std::string fault;
    const auto model = ModelFile::read(glb(json, mesh), fault);
    ASSERT_TRUE(model) << fault;
    ASSERT_EQ(model->parts.size(), 1u);
    EXPECT_EQ(model->parts[0].name, "roof");
    EXPECT_EQ(model->parts[0].paints[0]->name, "tiles");
    // The parent's scale applies to the child's translation too: x runs from (0 + 5) * 2 = 10 to
    // (1 + 5) * 2 = 12.
    EXPECT_EQ(model->bounds().low, (Vec3{10, 0, 0}));
    EXPECT_EQ(model->bounds().high, (Vec3{12, 2, 0}));

    // Shifted by one byte but of the right length, so a check of the size alone would let it
    // through. The next one is shorter than the view claims.
    EXPECT_FALSE(ModelFile::read(glb(json, mesh.substr(1) + "x"), fault));
    EXPECT_FALSE(ModelFile::read(glb(json, mesh.substr(0, 30)), fault));
    EXPECT_FALSE(ModelFile::read("glTF", fault));
    std::string plain = json;
    // With the extension under another name, the primitive has no geometry left to read.
    plain.replace(plain.find("VELKORIN"), 8, "VELKORON");
    EXPECT_FALSE(ModelFile::read(glb(plain, mesh), fault));
}
