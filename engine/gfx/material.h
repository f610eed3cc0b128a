#pragma once
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/gfx/colour.h"
#include "engine/gfx/shader.h"
#include "engine/gfx/texture.h"
#include "engine/gfx/transform.h"
#include "engine/platform/point.h"

// Values for the inputs of shaders, by name.
class Inputs {
public:
    struct Input {
        std::vector<float> numbers;
        std::shared_ptr<Texture> texture;
    };
    void set(std::string_view name, double value) { numbers(name) = {float(value)}; }
    void set(std::string_view name, int value) { numbers(name) = {float(value)}; }
    void set(std::string_view name, bool value) { numbers(name) = {value ? 1.0f : 0.0f}; }
    void set(std::string_view name, Point v) { numbers(name) = {v.x, v.y}; }
    void set(std::string_view name, Vec2 v) { numbers(name) = {v.x, v.z}; }
    void set(std::string_view name, Vec3 v) { numbers(name) = {float(v.x), float(v.y), float(v.z)}; }
    void set(std::string_view name, Colour colour);  // as light: linear
    void set(std::string_view name, const Transform &t);  // a mat4
    void set(std::string_view name, std::vector<float> values) { numbers(name) = std::move(values); }
    void set(std::string_view name, std::shared_ptr<Texture> texture) { at(name).texture = std::move(texture); }

    const Input *find(int number) const {
        for (const auto &entry : entries)
            if (entry.first == number) return &entry.second;
        return nullptr;
    }
    const Input *find(std::string_view name) const { return find(input_number(name)); }

private:
    Input &at(std::string_view name);
    std::vector<float> &numbers(std::string_view name) { return at(name).numbers; }
    std::vector<std::pair<int, Input>> entries;
};

// How a surface is drawn. An input that is not set has the value that the renderer shares with all materials, or else
// the shader's default, or else 0; a texture is white then.
class Material : public Inputs {
public:
    // LAID: the shader returns what is seen of the thing and, as alpha, how much it covers. Fire and smoke need both.
    enum class Blend : uint8_t { OPAQUE, MIX, ADD, MULTIPLY, LAID };

    explicit Material(std::shared_ptr<Shader> shader) : shader(std::move(shader)) {}
    explicit Material(const std::string &shader_path) : shader(Shader::load(shader_path)) {}

    std::shared_ptr<Shader> shader;
    Blend blend = Blend::OPAQUE;
    bool two_sided = false;
    bool inside_out = false;        // shows the back faces only
    bool soft_edges = false;        // alpha decides how many samples of a pixel are covered: for leaves
    bool depth_test = true;
    bool behind = false;            // shows only where something else stands before it; drawn among the opaque
    bool once = false;              // a pixel shows one layer of all such materials, however many lie there
    bool depth_write = true;        // of opaque materials; blended ones write none unless they say so
    bool writes_depth_blended = false;
    // Among the blended: lower ones are drawn first. Marks on the ground lie under the water, all else above it.
    static constexpr int GROUND_MARKS = -200, WATER = -100;
    // Among the opaque: whatever stands on the ground spares the card what it hides. What shines through comes in between,
    // so that only what was drawn before hides it.
    static constexpr int GROUND = 1, SHINES_THROUGH = 2, UNITS = 3;
    int priority = 0;
    float depth_offset = 0.0f;      // moves it nearer (below 0) to the eye for the comparison only
    std::shared_ptr<Material> next; // the same geometry is drawn with this one too
};
