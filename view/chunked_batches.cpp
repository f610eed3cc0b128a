#include "view/chunked_batches.h"

#include <algorithm>
#include <cmath>

static constexpr size_t FLOATS = InstanceStream::FLOATS;

void ChunkedBatches::begin() {
    for (auto &entry : groups) entry.second.next.clear();
    rebuilt = 0;
}

void ChunkedBatches::add(int what, const Transform &where, Colour colour, const float custom[4]) {
    const std::pair<int, int> square{int(std::floor(where.origin.x / CHUNK)), int(std::floor(where.origin.z / CHUNK))};
    std::vector<float> &next = groups[{what, square}].next;
    next.resize(next.size() + FLOATS);
    InstanceStream::write(&next[next.size() - FLOATS], where, colour, custom);
}

// The box around all instances of a mesh.
static Box around(const std::vector<float> &instances, const Box &mesh, double margin) {
    Box all;
    for (size_t i = 0; i < instances.size(); i += FLOATS) {
        const float *m = &instances[i];
        all.add(mesh.carried({{m[0], m[4], m[8]}, {m[1], m[5], m[9]}, {m[2], m[6], m[10]}, {m[3], m[7], m[11]}}));
    }
    return all.grown(margin);
}

void ChunkedBatches::update(Group &group) {
    const std::vector<float> &now = group.stream->floats();
    if (group.next == now) return;
    bool rebuilds = group.next.size() != now.size();
    size_t first = group.next.size(), end = 0;
    for (size_t i = 0; i < group.next.size() && !rebuilds; ++i) {
        if (group.next[i] == now[i]) continue;
        rebuilds = i % FLOATS != FLOATS - 1;
        first = std::min(first, i), end = i + 1;
    }
    if (!rebuilds) return group.stream->patch(first, std::span(group.next).subspan(first, end - first));
    group.stream->set(group.next);
    rebuilt += int(group.batches.size());
    for (const Weak<Batch> &batch : group.batches)
        if (batch) batch->bounds = around(group.next, batch->mesh->bounds(), group.margin);
}

void ChunkedBatches::show(Node3D &below, const std::function<Kind(int)> &kind_of) {
    for (auto entry = groups.begin(); entry != groups.end();) {
        Group &group = entry->second;
        if (group.next.empty()) {
            for (const Weak<Batch> &batch : group.batches)
                if (batch) batch->free();
            entry = groups.erase(entry);
            continue;
        }
        if (group.batches.empty()) {
            const Kind kind = kind_of(entry->first.first);
            group.margin = kind.margin;
            for (const Part &part : kind.parts) {
                Batch &batch = below.make<Batch>(part.mesh, part.material);
                batch.stream = group.stream;
                batch.shadow = part.shadow;
                batch.farthest = part.farthest;
                group.batches.push_back(Weak<Batch>(&batch));
            }
        }
        update(group);
        ++entry;
    }
}

void ChunkedBatches::clear() {
    for (auto &entry : groups)
        for (const Weak<Batch> &batch : entry.second.batches)
            if (batch) batch->free();
    groups.clear();
}

std::map<int, ChunkedBatches::Count> ChunkedBatches::counts(Camera *camera) const {
    const std::array<Plane, 6> planes = camera ? camera->planes() : std::array<Plane, 6>();
    const auto is_seen = [&](Batch &batch) {
        if (!camera) return true;
        const bool outside = std::any_of(planes.begin(), planes.end(), [&](const Plane &plane) { return plane.leaves_out(batch.bounds); });
        return !outside && batch.is_within_reach(camera->world_position());
    };
    std::map<int, Count> counts;
    for (const auto &entry : groups)
        for (const Weak<Batch> &batch : entry.second.batches) {
            if (!batch || !is_seen(*batch.get())) continue;
            Count &count = counts[entry.first.first];
            const int64_t instances = int64_t(entry.second.stream->count());
            ++count.batches;
            count.instances += instances;
            count.triangles += instances * int64_t(batch->mesh->triangles());
        }
    return counts;
}

ChunkedBatches::Count ChunkedBatches::sum(const std::map<int, Count> &counts) {
    Count all;
    for (const auto &[kind, count] : counts) all += count;
    return all;
}
