/*
 * Stores shader inputs under their numbers, adding an entry when a name is first set and
 * overwriting its value after that.
 */
#include "engine/gfx/material.h"

Inputs::Input &Inputs::at(std::string_view name) {
    const int number = input_number(name);
    for (auto &entry : entries)
        if (entry.first == number) return entry.second;
    entries.emplace_back(number, Input{});
    return entries.back().second;
}

void Inputs::set(std::string_view name, Colour colour) {
    const Colour light = colour.linear();
    numbers(name) = {light.r, light.g, light.b, light.a};
}

void Inputs::set(std::string_view name, const Transform &t) {
    std::vector<float> &to = numbers(name);
    to.clear();
    for (const Vec3 column : {t.x, t.y, t.z, t.origin})
        to.insert(to.end(), {float(column.x), float(column.y), float(column.z), 0.0f});
    // The columns were padded with 0; the origin is a point, so its fourth number is 1.
    to[15] = 1.0f;
}
