#pragma once

// Whether a site of this much food is one animal. Above it stands for a whole herd.
constexpr bool is_single_animal(double food) { return food <= 450.0; }
