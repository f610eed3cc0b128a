#pragma once
#include "engine/gfx/colour.h"
#include "ui/tree/tech_tree_model.h"

// Colours that mean something in the technology tree.
namespace TreeColours {
inline constexpr Colour LINK = Colour::hex("5d7a73");
inline constexpr Colour SHADE{0.02f, 0.03f, 0.03f, 0.55f};  // over ages that the match doesn't have
constexpr Colour of_kind(TechTreeModel::Kind kind) {
    return kind == TechTreeModel::Kind::UNIT         ? Colour::hex("6f9fd8")
           : kind == TechTreeModel::Kind::TECHNOLOGY ? Colour::hex("78c070")
                                                     : Colour::hex("c99a5a");
}
}  // namespace TreeColours
