/*
 * Keeps the surfaces of a mesh in memory and copies them to buffers on the graphics card when they
 * are drawn. Every surface has a revision; attach sends the data again only when it differs from
 * the one last uploaded or the buffers don't exist yet. Changes go through edit, which renews the
 * revision and drops the cached box that bounds and hit rely on.
 */
#include "engine/gfx/mesh.h"

#include "engine/core/check.h"

struct Stream {
    std::vector<float> Surface::*values;
    int numbers;
};

// The position in this table is the attribute number that attach uses, so shaders depend on the
// order.
static constexpr Stream ALL_STREAMS[Mesh::STREAMS] = {{&Surface::points, 3},  {&Surface::normals, 3}, {&Surface::uvs, 2},
                                                  {&Surface::uvs2, 2},    {&Surface::colours, 4}, {&Surface::bones, 4},
                                                  {&Surface::weights, 4}, {&Surface::custom, 4}};

Surface Surface::repeated(size_t times) const {
    Surface all;
    all.indices.reserve(triangles() * 3 * times);
    for (const Stream &stream : ALL_STREAMS) (all.*stream.values).reserve((this->*stream.values).size() * times);
    for (size_t i = 0; i < times; ++i) {
        // Each copy brings its own vertices, so its corners move on by those before it: with 4
        // vertices, corner 3 of the third copy becomes 2 * 4 + 3 = 11.
        const uint32_t first = uint32_t(i * vertices());
        for (size_t t = 0; t < triangles(); ++t)
            for (const size_t corner : triangle(t)) all.indices.push_back(first + uint32_t(corner));
        for (const Stream &stream : ALL_STREAMS) {
            const std::vector<float> &own = this->*stream.values;
            (all.*stream.values).insert((all.*stream.values).end(), own.begin(), own.end());
        }
    }
    return all;
}

static int64_t next_revision() {
    // Counts from 1 across all meshes, so an uploaded of 0 matches no revision.
    static int64_t last = 0;
    return ++last;
}

Mesh::Mesh(std::vector<Surface> surfaces) {
    for (Surface &surface : surfaces) add(std::move(surface));
}
Mesh::Mesh(Surface surface) { add(std::move(surface)); }

void Mesh::add(Surface surface) {
    surfaces_.push_back(std::move(surface));
    on_card.push_back(std::make_unique<OnCard>());
    on_card.back()->revision = next_revision();
}

// The revision is renewed when the reference is handed out, not when it is written to. Fetch it
// again for a later change: writes through one kept past the next attach or bounds go unnoticed.
Surface &Mesh::edit(size_t surface) {
    on_card[surface]->revision = next_revision();
    bounds_known = false;
    return surfaces_[surface];
}

const Box &Mesh::bounds() const {
    if (bounds_known) return bounds_;
    bounds_known = true;
    bounds_ = {};
    for (const Surface &surface : surfaces_)
        for (size_t i = 0; i < surface.vertices(); ++i) bounds_.add(surface.point(i));
    return bounds_;
}

size_t Mesh::triangles() const {
    size_t sum = 0;
    for (const Surface &surface : surfaces_) sum += surface.triangles();
    return sum;
}

std::optional<double> Mesh::hit(const Ray &ray) const {
    std::optional<double> nearest;
    // Spares a ray that misses the box the walk through all triangles. The box is grown a little
    // because that of a flat mesh has no thickness.
    if (!ray.hit(bounds().grown(1e-6))) return nearest;
    for (const Surface &surface : surfaces_)
        for (size_t i = 0; i < surface.triangles(); ++i) {
            const auto [a, b, c] = surface.triangle(i);
            const std::optional<double> at = ray.hit(surface.point(a), surface.point(b), surface.point(c));
            if (at && (!nearest || *at < *nearest)) nearest = at;
        }
    return nearest;
}

void Mesh::attach(size_t index) {
    const Surface &surface = surfaces_[index];
    OnCard &card = *on_card[index];
    const bool upload = card.uploaded != card.revision || !card.streams.is_made();
    if (!card.streams.is_made()) {
        card.streams.make();
        card.indices.make();
    }
    glBindBuffer(GL_ARRAY_BUFFER, card.streams);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.indices);
    if (upload) {
        size_t floats = 0;
        for (const Stream &stream : ALL_STREAMS) floats += (surface.*stream.values).size();
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(floats * 4), nullptr, GL_STATIC_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(surface.indices.size() * 4), surface.indices.data(), GL_STATIC_DRAW);
        card.uploaded = card.revision;
    }
    // The streams lie one behind another, and empty ones take no room. 100 vertices with points,
    // normals and uvs have them at 0, 1200 and 2400, in 3200 bytes. The attribute pointers need
    // these offsets even when nothing is uploaded.
    size_t offset = 0;
    for (GLuint i = 0; i < GLuint(STREAMS); ++i) {
        const std::vector<float> &values = surface.*ALL_STREAMS[i].values;
        if (values.empty()) {
            // The bound vertex array may still have this attribute enabled from earlier.
            glDisableVertexAttribArray(i);
            continue;
        }
        ASSERT(values.size() == surface.vertices() * size_t(ALL_STREAMS[i].numbers), "a stream has its numbers for each vertex");
        if (upload) glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(values.size() * 4), values.data());
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, ALL_STREAMS[i].numbers, GL_FLOAT, false, 0, reinterpret_cast<void *>(offset));
        offset += values.size() * 4;
    }
}
