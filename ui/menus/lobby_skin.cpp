#include "ui/menus/lobby_skin.h"

#include <map>

#include "ui/art/art_bindings.h"
#include "ui/art/ui_theme.h"

namespace {

struct Family {
    const char *name;
    Insets margin, content;  // in units: what is never stretched, and the room kept free inside
};
constexpr Family FAMILIES[] = {{"frame", {18, 18, 18, 18}, {12, 10, 12, 10}}, {"banner", {44, 0, 44, 0}, {48, 4, 48, 4}},
                               {"plaque", {10, 9, 10, 9}, {10, 3, 10, 3}},    {"list", {10, 9, 10, 9}, {10, 3, 8, 3}},
                               {"primary", {13, 12, 13, 12}, {12, 4, 12, 4}}, {"row", {16, 6, 16, 6}, {8, 2, 8, 2}}};
constexpr float DENSITY = 2;  // pixels of a unit in these pictures

PlatePointer wash(float strength) {
    Plate plate;
    plate.fill = UiTheme::GOLD.with_alpha(strength);
    plate.radius = 3;
    plate.content = {4, 0, 4, 0};
    return std::make_shared<const Plate>(plate);
}

PlatePointer made(const std::string &name) {
    const std::shared_ptr<Texture> picture = LobbySkin::texture(name);
    if (!picture) return nullptr;
    Plate plate;
    plate.texture = picture;
    for (const Family &family : FAMILIES)
        if (name.substr(0, name.find('_')) == family.name) {
            const Insets &m = family.margin;
            plate.cuts = {m.left * DENSITY, m.top * DENSITY, m.right * DENSITY, m.bottom * DENSITY, DENSITY};
            plate.content = family.content;
        }
    return std::make_shared<const Plate>(plate);
}

}  // namespace

std::shared_ptr<Texture> LobbySkin::texture(const std::string &name) {
    return ArtBindings::texture(ArtBindings::FOLDER + ("lobby/" + name) + ".png");
}
bool LobbySkin::available() { return texture("frame") != nullptr; }

PlatePointer LobbySkin::box(const std::string &name) {
    static std::map<std::string, PlatePointer> boxes;
    const auto found = boxes.try_emplace(name);
    if (found.second) found.first->second = made(name);
    return found.first->second;
}

std::shared_ptr<const Theme> LobbySkin::theme(const Theme &from) {
    Theme look = from;
    const auto dress = [](PlatePointer &plate, const char *name) {
        if (PlatePointer painted = box(name)) plate = std::move(painted);
    };
    look.text = UiTheme::CREAM;
    look.text_hovered = look.text_pressed = UiTheme::GOLD;
    look.text_disabled = UiTheme::DIM.with_alpha(0.55f);
    dress(look.button, "plaque"), dress(look.button_hovered, "plaque_hover");
    dress(look.button_pressed, "plaque_pressed"), dress(look.button_disabled, "plaque_disabled");
    dress(look.option, "list"), dress(look.option_hovered, "list_hover");
    dress(look.option_pressed, "plaque_pressed"), dress(look.option_disabled, "plaque_disabled");
    look.focus = UiTheme::ring();
    look.arrow = texture("chevron");
    look.mark = texture("dot");
    Plate item;
    item.fill = UiTheme::GOLD.with_alpha(0.22f);
    item.border = UiTheme::GOLD.with_alpha(0.7f);
    item.border_width = 1;
    look.item_hovered = std::make_shared<const Plate>(item);
    return std::make_shared<const Theme>(look);
}

void LobbySkin::dress(Panel &card, Rect title) {
    card.theme = theme(card.look());
    const auto behind = [&](const char *name, Rect at) {
        Panel &made = card.make<Panel>(box(name));
        made.pointer = Control::Pointer::IGNORES;
        made.place(at);
    };
    behind("frame", Rect{{}, card.size()}.grown(REACH));
    if (box("banner")) behind("banner", title);
}

Button &LobbySkin::on_band(Button &button) {
    static const PlatePointer NONE = wash(0), HOVERED = wash(0.16f), PRESSED = wash(0.26f);
    button.set_plates({NONE, HOVERED, PRESSED, NONE, UiTheme::ring()});
    return button;
}

Button &LobbySkin::primary(Button &button) {
    if (!box("primary")) return button;
    button.set_plates({box("primary"), box("primary_hover"), box("primary_pressed"), box("plaque_disabled"), UiTheme::ring()});
    button.set_inks({UiTheme::CREAM, Colour{}, UiTheme::CREAM, UiTheme::DIM.with_alpha(0.55f)});
    button.set_font(UiTheme::heading(700), 19);
    button.set_outline({0, 0, 0, 0.8f}, 2);
    return button;
}

Label &LobbySkin::gold_name(Label &label, float size, Colour colour) {
    label.set_font(UiTheme::heading(650));
    label.set_font_size(size);
    label.set_colour(colour);
    return label;
}
