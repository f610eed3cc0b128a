#pragma once
#include <string>
#include <string_view>

#include "engine/ui/control.h"

// A small icon in one colour, drawn from lines and shapes: every order, resource and building has one, also without
// pictures.
class Glyph : public Control {
public:
    explicit Glyph(std::string glyph = "citizen", std::string command_group = "", Colour ink = Colour::hex("d7e4df"))
        : glyph(std::move(glyph)), command_group(std::move(command_group)), ink(ink) {
        pointer = Pointer::IGNORES;
    }
    std::string glyph;          // any id of the interface
    std::string command_group;  // "build", "wall", "train" and "research" add a mark
    Colour ink;

    // Which of the symbols an id shows; "" only for "".
    static std::string_view symbol_for(std::string_view id);

protected:
    void draw(Drawing &to) override;
};
