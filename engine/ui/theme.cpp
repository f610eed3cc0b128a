/*
 * Draws plates and builds the theme that controls fall back on. A plate with a texture is drawn as
 * slices, any other as a rounded box. The standard theme is made from flat plates at the first
 * call and then shared.
 */
#include "engine/ui/theme.h"

void Plate::draw(Drawing &to, Rect area) const {
    if (texture) to.slices(texture, area, cuts, tiled, tint);
    else to.rounded(area, radius, fill, border, border_width);
}

static PlatePointer flat(const char *fill, const char *border, float radius, float margin) {
    Plate plate;
    plate.fill = Colour::hex(fill);
    plate.border = Colour::hex(border);
    plate.border_width = 1.0f;
    plate.radius = radius;
    plate.content = Insets::all(margin);
    return std::make_shared<const Plate>(plate);
}

const std::shared_ptr<const Theme> &Theme::standard() {
    // A local static is built once, even if several threads ask at the same time. The font is
    // loaded then too, so the first call costs more than later ones.
    static const std::shared_ptr<const Theme> made = [] {
        Theme t;
        t.font = Font::load("assets/tolvar/ui/fonts/SourceSans3-Variable.ttf", 450);
        t.text = Colour::hex("e6eeea");
        t.text_hovered = t.text_pressed = t.text;
        t.text_disabled = Colour::hex("7c8a85");
        // Buttons and options share one plate object, which is possible because plates are const
        // once made.
        t.button = t.option = flat("26332e", "40534d", 5, 6);
        t.button_hovered = t.option_hovered = flat("34453e", "5b756c", 5, 6);
        t.button_pressed = t.option_pressed = flat("43574f", "7a988e", 5, 6);
        t.button_disabled = t.option_disabled = flat("1d2623", "2c3834", 5, 6);
        t.field = flat("151c1a", "40534d", 4, 6);
        t.panel = flat("141c19e0", "40534d", 6, 8);
        t.popup = flat("1a2421f5", "5b756c", 5, 5);
        t.tooltip = flat("0f1513f2", "5b756c", 4, 7);
        t.trough = flat("0000004d", "00000000", 3, 0);
        t.grabber = flat("5b756c", "00000000", 3, 0);
        t.grabber_hovered = flat("7a988e", "00000000", 3, 0);
        // The fill keeps its transparent default, so the frame can be drawn over a control without
        // hiding it. TextField also takes its selection colour from this border.
        Plate focus;
        focus.border = Colour::hex("55c8bb");
        focus.border_width = 1.5f;
        focus.radius = 5;
        t.focus = std::make_shared<const Plate>(focus);
        return std::make_shared<const Theme>(t);
    }();
    return made;
}
