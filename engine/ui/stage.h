#pragma once
#include "engine/canvas/painter.h"
#include "engine/gfx/card_timer.h"
#include "engine/gfx/renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"

// The running program: its window, all nodes, and what draws them.
class Stage : public Tree {
public:
    explicit Stage(Window &window);

    // The stage on which a node stands; null outside.
    static Stage *of(const Node &node) { return dynamic_cast<Stage *>(node.tree()); }

    Interface interface{*this};
    Renderer renderer;
    Weak<Camera> camera;       // through which the 3D picture is seen

    // One frame: what happened, what that makes of it, and the picture.
    void run_frame(double seconds);
    void draw(GLuint target = 0);
    Image picture();          // draws the frame once more, into memory

    bool draws = true;             // off while a test runs ahead
    bool covered = false;          // nobody sees the 3D picture: a small one will do
    bool measures = false;         // asks the card how long it takes: only once somebody wants to know
    CardTimer card_timer;
    double drawing_ms = 0.0;       // the program's own work for the last picture

private:
    Painter painter;
    Weak<Camera> seen_by;          // the camera of the last picture
};
