/*
 * A colour of four floats that can be read from hex text, mixed, and turned into linear light or
 * packed bytes. Each operation returns a new colour, and most can run at compile time.
 */
#pragma once
#include <cmath>
#include <cstdint>
#include <string_view>

// As written in a style sheet: sRGB, alpha not multiplied in.
struct Colour {
    float r = 1.0f, g = 1.0f, b = 1.0f, a = 1.0f;

    // "e2c27a", "#e2c27a" or "e2c27aff"; white for anything else.
    static constexpr Colour hex(std::string_view text) {
        if (!text.empty() && text[0] == '#') text.remove_prefix(1);
        uint32_t bits = 0;
        for (const char c : text) {
            const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
            // A single wrong character gives white, the default colour; so does a wrong length,
            // empty text included.
            if (digit < 0) return {};
            bits = bits << 4 | uint32_t(digit);
        }
        if (text.size() != 6 && text.size() != 8) return {};
        // Six digits get an opaque alpha behind them, so both lengths are taken apart alike:
        // e2c27a becomes e2c27aff, with red 226 / 255.
        if (text.size() == 6) bits = bits << 8 | 255;
        return {float(bits >> 24) / 255, float(bits >> 16 & 255) / 255, float(bits >> 8 & 255) / 255, float(bits & 255) / 255};
    }
    constexpr Colour with_alpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Colour darkened(float by) const { return {r * (1 - by), g * (1 - by), b * (1 - by), a}; }
    // Goes the given share of the way to white: 0.5 lightened by 0.2 is 0.6. Alpha stays.
    constexpr Colour lightened(float by) const { return {r + (1 - r) * by, g + (1 - g) * by, b + (1 - b) * by, a}; }
    constexpr Colour mixed(Colour o, float by) const {
        return {r + (o.r - r) * by, g + (o.g - g) * by, b + (o.b - b) * by, a + (o.a - a) * by};
    }
    // What light would do: the values that shaders reckon with.
    Colour linear() const { return {to_linear(r), to_linear(g), to_linear(b), a}; }
    // On a little-endian machine the bytes lie in memory as red, green, blue, alpha.
    constexpr uint32_t bytes() const {  // red in the lowest byte
        return byte(r) | byte(g) << 8 | byte(b) << 16 | byte(a) << 24;
    }

private:
    // The sRGB curve, which is a straight line near black.
    static float to_linear(float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); }
    // Rounds to the nearest step, 0.5 to 128, and holds values outside 0 to 1 at the ends, so none
    // spills into its neighbour's byte.
    static constexpr uint32_t byte(float v) { return v <= 0 ? 0 : v >= 1 ? 255 : uint32_t(v * 255 + 0.5f); }
};

constexpr Colour operator*(Colour a, Colour b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr bool operator==(Colour a, Colour b) { return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a; }
constexpr bool operator!=(Colour a, Colour b) { return !(a == b); }
