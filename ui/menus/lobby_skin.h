#pragma once
#include <string>

#include "engine/ui/button.h"
#include "engine/ui/panel.h"

// The painted look of the three cards on which a match is set up. Without its pictures they look like all others.
namespace LobbySkin {
inline constexpr float REACH = 8;                     // the frame stands out so far beyond the card

bool available();
std::shared_ptr<Texture> texture(const std::string &name);
PlatePointer box(const std::string &name);            // "plaque_hover"; null when the picture is missing
std::shared_ptr<const Theme> theme(const Theme &from);

// Gives a card its theme, and its frame behind everything that it will hold; a banner behind the title.
void dress(Panel &card, Rect title);
// For controls that stand on a band: no box of their own, a wash under the pointer.
Button &on_band(Button &button);
Button &primary(Button &button);                      // the one that starts the match
Label &gold_name(Label &label, float size = 13, Colour colour = Colour::hex("e2c27a"));
}  // namespace LobbySkin
