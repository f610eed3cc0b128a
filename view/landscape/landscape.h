#pragma once
#include <cstdint>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/gfx/material.h"

// How a match's land looks: temperate, steppe or winter. It never changes the rules.
namespace Landscape {
inline constexpr const char *IDS[] = {"temperate", "steppe", "winter"};

// Values for shader inputs. What a landscape doesn't name stays as the shader has it: that is the temperate look.
struct Look {
    const char *input;
    std::variant<double, Colour, Vec3> value;
};
using Looks = std::vector<Look>;

enum TreeKind : int { CONIFER, BROADLEAF, YOUNG };
enum CoverKind : int { TUFT, FLOWER, PEBBLE, CONTACT };

std::string_view id_of(std::string_view value);  // temperate for everything unknown
const Looks &ground(std::string_view id);
const Looks &trees(std::string_view id);
const Looks &water(std::string_view id);
void apply(Inputs &material, const Looks &looks);

int tree_kind(std::string_view id, int kind, int64_t cell);
bool cover_visible(std::string_view id, CoverKind kind);
Colour cover_colour(std::string_view id, CoverKind kind, Colour usual);
}  // namespace Landscape
