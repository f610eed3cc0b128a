/*
 * Holds the per-instance floats of batches, sends the changed ones to the card and draws a mesh
 * surface once for each instance. Edits touch the processor's copy and note what is new; the
 * upload waits for the next bind, which the instanced draw does itself. Large batches of small
 * surfaces go another way where a processor draws: the instances are written out at every vertex
 * of a repeated mesh. Both ways cache vertex arrays per surface and compare revisions and counters
 * to know when to build them anew.
 */
#include "engine/gfx/batch.h"

#include <algorithm>

#include "engine/core/check.h"
#include "engine/gfx/processor_draws.h"

void InstanceStream::set(std::vector<float> floats) {
    ASSERT(floats.size() % FLOATS == 0, "a stream holds whole instances");
    floats_ = std::move(floats);
    all_changed = true;
    ++changes_;
}

// The change is counted before the caller has filled the vector, so the filling must be over
// before the next bind or draw. Floats written later through a kept reference go unnoticed.
std::vector<float> &InstanceStream::rewrite() {
    floats_.clear();
    all_changed = true;
    ++changes_;
    return floats_;
}

void InstanceStream::patch(size_t first_float, std::span<const float> values) {
    ASSERT(first_float + values.size() <= floats_.size(), "a patch lies within the stream");
    std::copy(values.begin(), values.end(), floats_.begin() + long(first_float));
    ++changes_;
    // Equal ends mean that nothing is waiting. Without this restart the minimum would be taken
    // with 0, and the range would reach back to the stream's beginning. Patches of floats 40 to 44
    // and then 100 to 104 leave one range, 40 to 104, and what lies between is sent again.
    if (first_changed == end_changed) first_changed = first_float, end_changed = first_float;
    first_changed = std::min(first_changed, first_float);
    end_changed = std::max(end_changed, first_float + values.size());
}

// Each group of four gathers one coordinate from the three axes and the origin, so the shader gets
// rows although the transform keeps axes. Without custom the last four floats at `to` stay as they
// were; in `add` they are the zeros that resize put there.
void InstanceStream::write(float *to, const Transform &t, Colour colour, const float *custom) {
    const float values[FLOATS] = {float(t.x.x), float(t.y.x), float(t.z.x), float(t.origin.x),
                                  float(t.x.y), float(t.y.y), float(t.z.y), float(t.origin.y),
                                  float(t.x.z), float(t.y.z), float(t.z.z), float(t.origin.z),
                                  colour.r,     colour.g,     colour.b,     colour.a};
    std::copy_n(values, FLOATS, to);
    if (custom) std::copy_n(custom, 4, to + 16);
}

void InstanceStream::add(const Transform &transform, Colour colour) {
    floats_.resize(floats_.size() + FLOATS);
    write(&floats_[floats_.size() - FLOATS], transform, colour);
    all_changed = true;
    ++changes_;
}

void InstanceStream::bind() {
    // Must be asked before the buffer is made: afterwards is_made() is true, and a new, empty
    // buffer would get a mere patch or nothing.
    const bool whole = all_changed || !buffer.is_made();
    if (!buffer.is_made()) buffer.make();
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    if (whole)
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(floats_.size() * 4), floats_.data(), GL_STREAM_DRAW);
    else if (first_changed != end_changed)
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(first_changed * 4), GLsizeiptr((end_changed - first_changed) * 4),
                        &floats_[first_changed]);
    all_changed = false;
    first_changed = end_changed = 0;
}

// The near limit belongs to the range and the far one doesn't, so of two batches around the same
// middle, reaching 0 to 50 and 50 to 200, exactly one is drawn at a distance of 50.
bool Batch::is_within_reach(Vec3 eye) const {
    if (nearest <= 0.0 && farthest == std::numeric_limits<double>::infinity()) return true;
    const double distance = eye.distance_to(bounds.centre());
    return distance >= nearest && distance < farthest;
}

// The attributes 8 to 12, from the buffer that is bound.
static void attach_instances(GLuint divisor) {
    for (GLuint i = 0; i < InstanceStream::FLOATS / 4; ++i) {
        glEnableVertexAttribArray(Mesh::STREAMS + i);
        // The last argument is an offset in bytes into the bound buffer. An instance takes 80
        // bytes, and i = 2, the third row of the transform, starts at byte 32.
        glVertexAttribPointer(Mesh::STREAMS + i, 4, GL_FLOAT, false, InstanceStream::FLOATS * 4, reinterpret_cast<void *>(size_t(i) * 16));
        glVertexAttribDivisor(Mesh::STREAMS + i, divisor);
    }
}

// Draws the first `count` instances as plain triangles. The mesh is repeated for `room` instances,
// and a second buffer repeats each instance's floats for each of its vertices, which is why the
// divisor is 0.
void Batch::draw_written_out(size_t surface, size_t count) {
    while (written_out.size() <= surface) written_out.push_back(std::make_unique<WrittenOut>());
    WrittenOut &w = *written_out[surface];
    const Surface &one = mesh->surfaces()[surface];
    // A new buffer is empty; -1 equals no count of changes, so it is filled below.
    if (!w.own.is_made()) w.own.make(), w.stream = -1;
    if (!w.array.is_made() || w.surface != mesh->revision(surface) || w.room < stream->count()) {
        // Room at least doubles when it runs out, so a growing stream seldom rebuilds the mesh:
        // room for 20 becomes 40 for the 21st instance, but 100 if 100 are there.
        if (w.room < stream->count()) w.room = std::max(stream->count(), w.room * 2);
        w.mesh = std::make_unique<Mesh>(one.repeated(w.room));
        w.surface = mesh->revision(surface);
        glBindVertexArray(w.array.make());
        w.mesh->attach(0);
        glBindBuffer(GL_ARRAY_BUFFER, w.own);
        attach_instances(0);
    }
    if (w.stream != stream->changes()) {
        w.stream = stream->changes();
        std::vector<float> floats;
        // Ten instances of a surface with 24 vertices make 10 * 24 * 20 = 4800 floats.
        floats.reserve(stream->floats().size() * one.vertices());
        for (auto of = stream->floats().begin(); of != stream->floats().end(); of += InstanceStream::FLOATS)
            for (size_t i = 0; i < one.vertices(); ++i) floats.insert(floats.end(), of, of + InstanceStream::FLOATS);
        glBindBuffer(GL_ARRAY_BUFFER, w.own);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(floats.size() * 4), floats.data(), GL_STREAM_DRAW);
    }
    glBindVertexArray(w.array);
    // The index count ends the draw after `count` copies; the rest of the room is left alone.
    glDrawElements(GL_TRIANGLES, GLsizei(one.triangles() * 3 * count), GL_UNSIGNED_INT, nullptr);
    ++Card::calls, Card::objects += int64_t(count), Card::triangles += int64_t(one.triangles() * count);
}

void Batch::draw(size_t surface) {
    const GLsizei count = GLsizei(std::min(stream->count(), shown));
    if (count == 0) return;
    // A processor that draws takes each instance as a draw of its own: for small things that costs more than drawing them.
    constexpr GLsizei FEW = 8;
    constexpr size_t SMALL = 130;  // vertices
    if (count >= FEW && parts.empty() && processor_draws() && mesh->surfaces()[surface].vertices() <= SMALL)
        return draw_written_out(surface, size_t(count));
    while (bindings.size() <= surface) bindings.push_back(std::make_unique<Binding>());
    Binding &binding = *bindings[surface];
    // Comes before the comparison below, because a buffer made here gets a new serial, and a
    // vertex array tied to the old one must then be built again.
    stream->bind();
    const bool bound = binding.array.is_made() && binding.surface == mesh->revision(surface) && binding.stream == stream->serial();
    if (!bound) {
        glBindVertexArray(binding.array.make());
        mesh->attach(surface);
        // A vertex attribute takes the array buffer bound at the moment its pointer is set. This
        // binds the stream's again, whatever attaching the mesh has bound.
        stream->bind();
        attach_instances(1);
        binding.surface = mesh->revision(surface);
        binding.stream = stream->serial();
    } else {
        glBindVertexArray(binding.array);
    }
    const Surface &s = mesh->surfaces()[surface];
    Card::objects += count;
    const auto drawn = [&](size_t triangles) { ++Card::calls, Card::triangles += int64_t(triangles) * count; };
    const auto draw_indices = [&](size_t first, size_t indices) {
        // Indices are 32 bits wide, so a part that begins at index 300 starts at byte 1200.
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(indices), GL_UNSIGNED_INT, reinterpret_cast<void *>(first * 4), count);
        drawn(indices / 3);
    };
    if (s.indices.empty()) {
        glDrawArraysInstanced(GL_TRIANGLES, 0, GLsizei(s.vertices()), count);
        drawn(s.triangles());
    } else if (parts.empty()) {
        draw_indices(0, s.indices.size());
    } else {
        for (const Part &part : chosen) draw_indices(part.first, part.count);
    }
}

void Model::prepare() {
    float now[InstanceStream::FLOATS];
    const Transform world = world_transform();
    InstanceStream::write(now, world, colour, custom);
    if (mesh) bounds = mesh->bounds().carried(world);
    // An unchanged model leaves the stream's counter alone and uploads nothing. The count is
    // tested first, as an empty stream has no floats to compare with. The bounds are already up to
    // date by then.
    if (stream->count() == 1 && std::equal(now, now + InstanceStream::FLOATS, stream->floats().begin())) return;
    stream->rewrite().assign(now, now + InstanceStream::FLOATS);
}
