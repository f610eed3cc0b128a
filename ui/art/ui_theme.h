#pragma once
#include <memory>
#include <string_view>

#include "engine/ui/label.h"
#include "engine/ui/theme.h"

class Window;

// The one look of the interface: two fonts, few colours, and boxes cut from painted pictures. Whoever uses a box brings a
// plain one of his own for when the picture is missing.
namespace UiTheme {
inline constexpr Colour GOLD = Colour::hex("e2c27a");        // press this; this is new
inline constexpr Colour GOLD_DEEP = Colour::hex("a8823e");   // rims, grabbers
inline constexpr Colour CREAM = Colour::hex("efe6cf");       // text on buttons and cards
inline constexpr Colour DIM = Colour::hex("b5b9a8");         // secondary text
inline constexpr Colour STONE{0.075f, 0.105f, 0.098f, 0.9f};  // behind the title screen's pages

// "heading" or "body". The same object for the same weight.
std::shared_ptr<Font> font(std::string_view family, int weight);
inline std::shared_ptr<Font> heading(int weight = 600) { return font("heading", weight); }
inline std::shared_ptr<Font> body(int weight = 400) { return font("body", weight); }
void apply(Theme &theme);                       // gives it the body font
Label &as_heading(Label &label, int weight = 650);

// A painted piece such as "panel" or "slot_hover". An absent one has no texture.
struct Piece {
    std::shared_ptr<Texture> texture;
    Insets margin, content;                     // the cut in pixels of the picture; the room inside, in units
    bool tile = false;
    float density = 1.0f;                       // pixels of a unit
};
const Piece &hud_piece(std::string_view id);
std::shared_ptr<Plate> box(std::string_view id, Colour tint = {});  // a new one, to change; null when absent
PlatePointer shared(std::string_view id, Colour tint = {});         // one for all who ask
// Puts the painted boxes into a theme. False when there are none, and nothing is changed.
bool paint(Theme &theme);
PlatePointer ring();                            // round what has the focus

float screen_density(const Window &window);     // pixels of a point
}  // namespace UiTheme
