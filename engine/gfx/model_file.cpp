/*
 * Turns a binary glTF 2 file into a list of parts, each a mesh with its transform and paints. read
 * splits the file into its JSON description and the bytes behind it, then lets a Reader walk the
 * nodes of the scene from the roots down. The triangles come from a stored mesh that an extension
 * points to, not from glTF's accessors. Textures, paints and materials are made when first needed
 * and shared within the file. Once a fault is set, no further node is read and the whole model is
 * dropped.
 */
#include "engine/gfx/model_file.h"

#include <cstring>
#include <map>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/portions.h"
#include "engine/gfx/material.h"
#include "engine/gfx/stored.h"

Box ModelFile::bounds() const {
    Box all;
    for (const Part &part : parts) all.add(part.mesh->bounds().carried(part.transform));
    return all;
}

namespace {

// A broken file must not read beyond its bytes: every place is checked before it is used.
class Reader {
public:
    Reader(const Value &json, std::string_view bytes) : json(json), bytes(bytes) {}
    std::string fault;

    std::string_view view(int64_t index) {
        const Value &v = json["bufferViews"].at(size_t(index));
        const int64_t offset = v["byteOffset"].integer(), length = v["byteLength"].integer(-1);
        // A missing length reads as -1 and is refused. The offset is checked before it is
        // subtracted, and the two are never added, so huge numbers can't overflow: of 100 bytes,
        // offset 90 leaves 10, and a length of 20 is a fault.
        if (index < 0 || offset < 0 || length < 0 || offset > int64_t(bytes.size()) || length > int64_t(bytes.size()) - offset)
            return fault = "a part lies outside the file", std::string_view();
        return bytes.substr(size_t(offset), size_t(length));
    }

    std::shared_ptr<Texture> texture(const Value &use, bool colour) {
        if (use.is_null()) return nullptr;
        const Value &texture = json["textures"].at(size_t(use["index"].integer(-1)));
        const Value &packed = texture["extensions"]["EXT_texture_webp"]["source"];
        // A WebP picture named by the extension goes before the plain source.
        const int64_t source = packed.is_null() ? texture["source"].integer(-1) : packed.integer(-1);
        // The use is part of the key because the options differ: a picture used both as colour and
        // as data becomes two textures.
        std::shared_ptr<Texture> &made = textures[{source, colour}];
        if (made) return made;
        Texture::Options options;
        options.colour = colour;
        options.mipmaps = options.repeats = options.rests = true;
        options.red_green = !colour;
        made = Texture::decoded(view(json["images"].at(size_t(source))["bufferView"].integer(-1)), options);
        if (!made) fault = "a picture can't be read";
        return made;
    }

    std::shared_ptr<const Paint> paint(int64_t index) {
        // A primitive without a material has index -1. It gets no paint, and so no material and an
        // empty surface name.
        if (index < 0) return nullptr;
        std::shared_ptr<const Paint> &known = paints[index];
        if (known) return known;
        const Value &m = json["materials"].at(size_t(index)), &surface = m["pbrMetallicRoughness"];
        auto p = std::make_shared<Paint>();
        p->name = m["name"].text();
        // Missing factors count as 1, so a material that names no base colour is opaque white.
        for (size_t i = 0; i < 4; ++i) p->light[i] = float(surface["baseColorFactor"].at(i).number(1.0));
        for (size_t i = 0; i < 3; ++i) p->glow[i] = float(m["emissiveFactor"].at(i).number());
        p->albedo = texture(surface["baseColorTexture"], true);
        p->occlusion = texture(m["occlusionTexture"], false);
        p->two_sided = m["doubleSided"].boolean();
        p->cut_out = m["alphaMode"].text() == "MASK";
        p->blended = m["alphaMode"].text() == "BLEND";
        return known = p;
    }

    // The same material for the same paint, so that surfaces are drawn together.
    std::shared_ptr<Material> material(const std::shared_ptr<const Paint> &paint) {
        if (!paint) return nullptr;
        // The address is a sound key because paints holds on to each paint for as long as the
        // Reader lives.
        std::shared_ptr<Material> &made = materials[paint.get()];
        if (made) return made;
        made = std::make_shared<Material>("shaders/engine/plain");
        made->set("albedo", std::vector<float>(paint->light, paint->light + 4));
        if (paint->albedo) made->set("albedo_map", paint->albedo);
        made->set("glow", std::vector<float>(paint->glow, paint->glow + 3));
        made->set("cut_out", paint->cut_out);
        made->two_sided = paint->two_sided;
        if (paint->blended) made->blend = Material::Blend::MIX;
        return made;
    }

    void node(int64_t index, const Transform &above, ModelFile &to, int depth) {
        if (!fault.empty()) return;
        const Value &n = json["nodes"].at(size_t(index));
        // The node's own placing applies first, then those of the nodes above it.
        const Transform here = above * placing(n);
        if (const Value &mesh = json["meshes"].at(size_t(n["mesh"].integer(-1))); !mesh.is_null()) {
            ModelFile::Part part;
            part.name = n["name"].text();
            part.transform = here;
            part.mesh = Stored::mesh(view(mesh["extensions"]["VELKORIN_stored_mesh"]["bufferView"].integer(-1)));
            const Value::List &primitives = mesh["primitives"].list();
            // Surfaces and primitives are paired by their position below, so their numbers have to
            // agree before any paint is handed out.
            if (!part.mesh || part.mesh->surfaces().size() != primitives.size()) fault = "a mesh can't be read";
            if (!fault.empty()) return;
            for (size_t i = 0; i < primitives.size(); ++i) {
                part.paints.push_back(paint(primitives[i]["material"].integer(-1)));
                Surface &surface = part.mesh->edit(i);
                surface.material = material(part.paints.back());
                surface.name = part.paints.back() ? part.paints.back()->name : "";
            }
            if (!part.paints.empty()) to.parts.push_back(std::move(part));
        }
        // glTF nodes form a tree, but a broken file can list a node among its own descendants. The
        // limit ends such a loop before the stack runs out; the roots have depth 0.
        if (depth > 64) return void(fault = "nodes lie within themselves");
        for (const Value &child : n["children"].list()) node(child.integer(-1), here, to, depth + 1);
    }

private:
    static Transform placing(const Value &n) {
        const auto at = [](const Value &list, size_t i, double fallback) { return list.at(i).number(fallback); };
        // The matrix lies column by column. Numbers 3, 7, 11 and 15 are passed over, being 0, 0, 0
        // and 1 in a placing; missing ones come from the identity.
        if (const Value &m = n["matrix"]; !m.is_null())
            return {{at(m, 0, 1), at(m, 1, 0), at(m, 2, 0)}, {at(m, 4, 0), at(m, 5, 1), at(m, 6, 0)},
                    {at(m, 8, 0), at(m, 9, 0), at(m, 10, 1)}, {at(m, 12, 0), at(m, 13, 0), at(m, 14, 0)}};
        const Value &r = n["rotation"], &s = n["scale"], &t = n["translation"];
        const double x = at(r, 0, 0), y = at(r, 1, 0), z = at(r, 2, 0), w = at(r, 3, 1);
        // The columns of the matrix for the quaternion, each times its scale, so scaling comes
        // before turning. A quarter turn about y, (0, 0.7071, 0, 0.7071), with scale 2 sends the x
        // axis to (0, 0, -2).
        return {Vec3{1 - 2 * (y * y + z * z), 2 * (x * y + z * w), 2 * (x * z - y * w)} * at(s, 0, 1),
                Vec3{2 * (x * y - z * w), 1 - 2 * (x * x + z * z), 2 * (y * z + x * w)} * at(s, 1, 1),
                Vec3{2 * (x * z + y * w), 2 * (y * z - x * w), 1 - 2 * (x * x + y * y)} * at(s, 2, 1),
                {at(t, 0, 0), at(t, 1, 0), at(t, 2, 0)}};
    }

    // Only referred to, like the bytes: both have to outlive the Reader.
    const Value &json;
    std::string_view bytes;
    std::map<std::pair<int64_t, bool>, std::shared_ptr<Texture>> textures;
    std::map<int64_t, std::shared_ptr<const Paint>> paints;
    std::map<const Paint *, std::shared_ptr<Material>> materials;
};

}  // namespace

std::shared_ptr<const ModelFile> ModelFile::read(std::string_view file, std::string &fault) {
    const auto word = [&](size_t at) {
        uint32_t value = 0;
        if (at + 4 <= file.size()) std::memcpy(&value, file.data() + at, 4);
        return size_t(value);
    };
    const size_t length = word(12);
    if (!file.starts_with("glTF") || word(4) != 2 || length > file.size() - 20) return fault = "no glTF 2 in one file", nullptr;
    const std::optional<Value> json = parse_json(file.substr(20, length));
    if (!json) return fault = "its description is no JSON", nullptr;
    // The JSON starts at 20, and the next chunk has 8 bytes of header before its data. With 1000
    // bytes of JSON the data starts at 1028. In a file that ends after the JSON, min leaves an
    // empty view, and any buffer view with a length is then a fault.
    Reader reader(*json, file.substr(std::min(file.size(), 28 + length)));
    auto model = std::make_shared<ModelFile>();
    for (const Value &root : (*json)["scenes"].at(size_t((*json)["scene"].integer()))["nodes"].list())
        reader.node(root.integer(-1), {}, *model, 0);
    fault = reader.fault;
    return fault.empty() ? model : nullptr;
}

std::shared_ptr<const ModelFile> ModelFile::load(const std::string &path) {
    const std::optional<std::string> file = read_resource(path);
    // Stands only when there is no file; read replaces it with its own fault, or with an empty one
    // on success.
    std::string fault = "there is no such file";
    std::shared_ptr<const ModelFile> model = file ? read(*file, fault) : nullptr;
    // A model that is still on its way is no cause for a warning; the caller gets nullptr all the
    // same.
    if (!model && !Portions::is_coming(path)) warn("Model " + path + ": " + fault);
    return model;
}
