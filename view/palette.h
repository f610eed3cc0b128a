#pragma once
#include <algorithm>
#include <array>

#include "engine/gfx/colour.h"
#include "sim/setup/wildlife.h"

// What the sides wear. The match knows a colour by its place here; which of the two palettes is shown is each player's
// own choice.
namespace Palette {
using Colours = std::array<Colour, 8>;
inline constexpr Colours NORMAL{Colour::hex("3acac3"), Colour::hex("de6753"), Colour::hex("e0a13a"), Colour::hex("7f6ad6"),
                                Colour::hex("4f7fe8"), Colour::hex("6cc24a"), Colour::hex("e070b0"), Colour::hex("e8e4d8")};
// Told apart by colour-blind eyes, too.
inline constexpr Colours SAFE{Colour::hex("56b4e9"), Colour::hex("e69f00"), Colour::hex("f0e442"), Colour::hex("cc79a7"),
                              Colour::hex("0072b2"), Colour::hex("009e73"), Colour::hex("d55e00"), Colour::hex("e8e4d8")};
inline constexpr Colour WILD{float(Wildlife::COLOUR >> 16) / 255, float(Wildlife::COLOUR >> 8 & 255) / 255, float(Wildlife::COLOUR & 255) / 255};
// Below 0: of no side, the wolves.
constexpr Colour at(const Colours &palette, int32_t index) { return index < 0 ? WILD : palette[size_t(std::min(index, 7))]; }
}  // namespace Palette
