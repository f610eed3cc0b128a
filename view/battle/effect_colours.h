#pragma once
#include "engine/gfx/colour.h"
#include "view/battle/weapon_words.h"

// The shader of smoke and fire learns from these what it draws: strong colours glow, bluish white is water, warm greys are
// dust or earth, all else is smoke. Whoever changes one looks at the result.
namespace EffectColours {
inline constexpr Colour FLASH{1.0f, 0.85f, 0.35f, 1.0f}, FLASH_CORE{1.0f, 0.98f, 0.86f, 1.0f}, CLOTH_FLASH{1.0f, 0.93f, 0.8f, 0.8f},
    SMOKE{0.62f, 0.62f, 0.6f, 0.7f}, POWDER{0.9f, 0.89f, 0.86f, 0.8f}, SPARK{1.0f, 0.78f, 0.32f}, SHELL{1.0f, 0.66f, 0.3f}, FOAM{0.93f, 0.96f, 1.0f},
    LASER{1.0f, 0.36f, 0.82f}, PULSE{0.42f, 0.92f, 1.0f}, PLASMA{0.72f, 1.0f, 0.36f}, SCORCHED{0.1f, 0.085f, 0.07f};

inline Colour energy_colour(const WeaponWords *weapon) {
    if (!weapon) return LASER;
    const bool is_blue = weapon->shape == WeaponWords::PULSE || weapon->shape == WeaponWords::RAIL;
    return is_blue ? PULSE : weapon->shape == WeaponWords::PLASMA ? PLASMA : LASER;
}
}  // namespace EffectColours
