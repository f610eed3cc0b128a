/*
 * Finds every distinct way of drawing below a node and draws one tiny piece of each in front of
 * the camera. warm() builds the shelf and its first pieces; from then on the stage's `drawn`
 * signal drives go_on(), which adds the rest in portions, waits for pictures to be ready, frees
 * the shelf and tells `done`. Both go_on() and leaving() take `done` out by exchange, so it is
 * called once, whichever comes first.
 */
#include "view/shader_warmup.h"

#include <algorithm>
#include <cstdio>
#include <tuple>

#include "engine/platform/clock.h"
#include "engine/platform/window.h"
#include "engine/ui/stage.h"

// What makes the card prepare something of its own; other values of a material don't.
static auto way_of_drawing(const Material &m) { return std::tuple(m.shader.get(), m.blend, m.soft_edges, m.two_sided); }

std::vector<ShaderWarmup::Entry> ShaderWarmup::collect(Node &root) {
    std::vector<Entry> found;
    const auto add = [&](const std::shared_ptr<Material> &first, const std::shared_ptr<Mesh> &mesh) {
        // Each further pass in the chain of a material may need a program of its own. The first
        // mesh found with a way of drawing stands for all the others.
        for (std::shared_ptr<Material> material = first; material && mesh; material = material->next) {
            const bool known =
                std::any_of(found.begin(), found.end(), [&](const Entry &e) { return way_of_drawing(*e.material) == way_of_drawing(*material); });
            if (!known) found.push_back({material, mesh});
        }
    };
    const auto visit = [&](const auto &self, Node &node) -> void {
        if (auto *declares = dynamic_cast<Declared *>(&node))
            for (const Entry &entry : declares->warmup_entries()) add(entry.material, entry.mesh);
        if (auto *batch = dynamic_cast<Batch *>(&node); batch && batch->mesh) {
            // A batch's own material replaces those of the mesh's surfaces, so only one of the two
            // is collected.
            if (batch->material) add(batch->material, batch->mesh);
            else for (const Surface &surface : batch->mesh->surfaces()) add(surface.material, batch->mesh);
        }
        for (const auto &child : node.children()) self(self, *child);
    };
    visit(visit, root);
    return found;
}

Transform ShaderWarmup::piece_place(const Box &bounds, size_t index) {
    const Vec3 size = bounds.size(), middle = bounds.centre();
    // The longest side becomes PIECE_M; the 0.001 avoids a division by zero for a mesh without
    // extent.
    const double scale = PIECE_M / std::max({size.x, size.y, size.z, 0.001});
    Transform place = Transform::scaled({scale, scale, scale});
    // Spaced 0.03 apart: piece 0 lies at -0.225, -0.12 and piece 17 at -0.195, -0.09. Taking off
    // the scaled middle centres meshes whose origin is elsewhere.
    place.origin = Vec3{(double(index % 16) - 7.5) * PIECE_M * 1.5, (double(index / 16) - 4) * PIECE_M * 1.5, 0} - middle * scale;
    return place;
}

void ShaderWarmup::warm(Node &root, std::function<void(size_t)> done) {
    Stage *stage = Stage::of(root);
    Camera *camera = stage ? stage->camera.get() : nullptr;
    if (!camera || stage->window.is_headless()) return done(0);
    std::vector<Entry> entries = collect(root);
    ShaderWarmup &shelf = camera->make<ShaderWarmup>();
    shelf.name = "ShaderWarmupShelf";
    // Along -z, where the camera looks, and beyond its near plane: with a focus of 76 it is 22.8 +
    // 0.6 = 23.4 away.
    shelf.transform = Transform::at({0, 0, -(std::max(camera->near, camera->focus * 0.3) + SHELF_DISTANCE_M)});
    shelf.entries = std::move(entries);
    shelf.done = std::move(done);
    shelf.began = microseconds();
    shelf.rested = shelf.entries.empty();
    shelf.add_pieces();
    stage->drawn.connect(shelf, [&shelf] { shelf.go_on(); });
}

void ShaderWarmup::add_pieces() {
    for (const size_t end = std::min(entries.size(), shown + PER_FRAME); shown < end; ++shown)
        make<Model>(entries[shown].mesh, entries[shown].material).transform = piece_place(entries[shown].mesh->bounds(), shown);
}

// After each picture. All pieces together are drawn once more in the end, until all that was read for the scene is unpacked.
void ShaderWarmup::go_on() {
    if (shown < entries.size()) return add_pieces();
    // The last pieces were added after the previous picture, so one more has to pass before they
    // count as drawn. With 30 entries, 12, 24 and 30 are shown, and the fourth signal is the first
    // that can finish.
    if (!std::exchange(rested, true)) return;
    if (Card::is_there() && !Texture::are_all_ready()) return;
    if (!done) return;
    std::printf("TOLVAR_WARMUP programs=%zu ms=%lld renderer=opengl_es3\n", entries.size(), (long long)((microseconds() - began) / 1000));
    std::fflush(stdout);
    // Taken out before free(), so that leaving() finds nothing left to tell and no member is
    // needed afterwards.
    const std::function<void(size_t)> tell = std::exchange(done, nullptr);
    const size_t count = entries.size();
    free();
    tell(count);
}

void ShaderWarmup::leaving() {
    // The scene went away early. The lambda holds copies, since the shelf may be gone when it
    // runs, and it tells only the pieces shown so far.
    if (done) tree()->later([tell = std::exchange(done, nullptr), count = shown] { tell(count); });
}
