#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/gfx/box.h"
#include "engine/gfx/card.h"

class Material;

// The triangles of one material. Every stream is empty or holds its numbers for each vertex. Triangles run
// counter-clockwise seen from outside.
struct Surface {
    std::vector<float> points;    // 3
    std::vector<float> normals;   // 3
    std::vector<float> uvs;       // 2; (0, 0) is the upper left corner of the picture
    std::vector<float> uvs2;      // 2
    std::vector<float> colours;   // 4, as light
    std::vector<float> bones;     // 4
    std::vector<float> weights;   // 4
    std::vector<float> custom;    // 4
    std::vector<uint32_t> indices;  // empty: the vertices follow each other
    std::shared_ptr<Material> material;
    std::string name;

    size_t vertices() const { return points.size() / 3; }
    size_t triangles() const { return (indices.empty() ? vertices() : indices.size()) / 3; }
    Vec3 point(size_t i) const { return {points[i * 3], points[i * 3 + 1], points[i * 3 + 2]}; }
    // The three vertices of a triangle.
    std::array<size_t, 3> triangle(size_t i) const {
        if (indices.empty()) return {i * 3, i * 3 + 1, i * 3 + 2};
        return {indices[i * 3], indices[i * 3 + 1], indices[i * 3 + 2]};
    }
    // So many times behind each other, with indices.
    Surface repeated(size_t times) const;
};

// Surfaces that belong together. They stay in memory, for picking and merging, and for a new card.
class Mesh {
public:
    static constexpr int STREAMS = 8;

    Mesh() = default;
    explicit Mesh(std::vector<Surface> surfaces);
    explicit Mesh(Surface surface);

    const std::vector<Surface> &surfaces() const { return surfaces_; }
    Surface &edit(size_t surface);  // uploaded anew when it is next drawn
    const Box &bounds() const;
    size_t triangles() const;
    // The nearest triangle that the ray meets, as a distance along it.
    std::optional<double> hit(const Ray &ray) const;

    // With the vertex array bound: ties the surface's streams to the attributes 0 to 7, and its indices.
    void attach(size_t surface);
    // Of no other surface at any time, and another one after every edit.
    int64_t revision(size_t surface) const { return on_card[surface]->revision; }

private:
    struct OnCard {
        CardObject streams{CardObject::BUFFER}, indices{CardObject::BUFFER};
        int64_t revision, uploaded = 0;
    };
    void add(Surface surface);

    std::vector<Surface> surfaces_;
    std::vector<std::unique_ptr<OnCard>> on_card;
    mutable Box bounds_;
    mutable bool bounds_known = false;
};
