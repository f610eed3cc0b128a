#pragma once
#include "engine/gfx/transform.h"
#include "engine/scene/node.h"

// A node with a place in the drawn world. Hidden, it hides all below it.
class Node3D : public Node {
public:
    explicit Node3D(NodeKind kind = NodeKind::PLACED) : Node(kind) {}

    Transform transform;  // in the space of the nearest 3D node above
    bool visible = true;

    Transform world_transform() {
        Node3D *above = parent() ? parent()->nearest<Node3D>() : nullptr;
        return above ? above->world_transform() * transform : transform;
    }
    Vec3 world_position() { return world_transform().origin; }
};
