#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"

class Tree;
struct FrameBlock;
struct SunMap;

// Draws every batch of a tree as the camera sees it. In this order: the shadow map, the depths if somebody reads them,
// what is opaque, what is blended by priority (marks on the ground, water, the rest) and from far to near. Each material
// turns its light into screen colours itself (shaders/engine/light.glsl), so that no pass over the whole screen is needed
// and smoothed edges stay smooth.
class Renderer {
public:
    struct Quality {
        int samples = 4;            // of each pixel; 0: one
        double scale = 1.0;         // of the 3D picture to the window
        int shadow_texels = 4096;   // a side
        bool occlusion = false;     // darkens corners; wants a strong card
    };
    Quality quality;
    Inputs shared;                  // for all materials that have no value of their own
    bool enabled = true;            // off: only the background, for runs that measure the match alone
    double worked = 0.0;            // seconds of this frame until now: in long ones less is prepared for later
    bool covered = false;           // nobody sees the picture: there is time to prepare all
    // What comes into view for the first time and isn't unpacked yet is left out for some frames. Else one would wait for it.
    bool patient = false;

    // Into the window, or into `target`. Without a camera only the background.
    void draw(Tree &tree, Camera *camera, GLuint target = 0);

private:
    struct Item {
        Batch *batch;
        size_t surface;
        Material *material;
        double depth;
    };
    struct Target {
        CardObject frame{CardObject::FRAMEBUFFER}, colour{CardObject::RENDERBUFFER}, depth{CardObject::RENDERBUFFER};
        CardObject colour_texture{CardObject::TEXTURE}, depth_texture{CardObject::TEXTURE};
        int width = 0, height = 0, samples = 0;
    };

    void collect(Tree &tree);
    // Shadows that fall outside of `lit` are nobody's business.
    void gather_items(Camera &camera, std::span<const Plane> lit);
    void draw_shadows(const SunMap *map, FrameBlock &block);  // and tells the block where they lie
    void draw_depths(int width, int height);                  // if somebody reads them
    void draw_occlusion(int width, int height);
    void draw_items(const std::vector<Item> &items, Pass pass);
    bool use(const Material &material, Pass pass);
    void set_state(const Material &material, Pass pass);
    void fill(const std::shared_ptr<Shader> &shader, GLuint texture);
    void make_picture(int width, int height);
    void copy_picture(int width, int height, Point window, GLuint target);
    void make_depth_target(Target &target, int width, int height, bool for_shadows);
    void make_colour_target(Target &target, int width, int height, bool smooth);

    std::vector<Batch *> batches;
    Sun *sun = nullptr;
    Environment *environment = nullptr;
    int64_t collected = -1;
    const Tree *collected_from = nullptr;

    std::vector<Item> opaque, blended, casters;
    const Program *program = nullptr;
    const Material *material = nullptr;
    Target picture, unscaled, shadow, depths, rough, fine;
    CardObject frame_block{CardObject::BUFFER}, nothing{CardObject::VERTEX_ARRAY};
    std::shared_ptr<Material> plain;
};
