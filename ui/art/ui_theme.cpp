#include "ui/art/ui_theme.h"

#include <map>
#include <string>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "player/device.h"
#include "ui/art/art_bindings.h"

static const std::string FOLDER = ArtBindings::FOLDER;

std::shared_ptr<Font> UiTheme::font(std::string_view family, int weight) {
    if (family != "heading") return Font::load(FOLDER + "fonts/SourceSans3-Variable.ttf", weight);
    const std::shared_ptr<Font> font = Font::load(FOLDER + "fonts/Cinzel-Variable.ttf", weight);
    if (font && !font->fallback) font->fallback = body(weight);
    return font;
}

void UiTheme::apply(Theme &theme) { theme.font = body(450); }

Label &UiTheme::as_heading(Label &label, int weight) {
    label.set_font(heading(weight));
    return label;
}

// Nothing for what isn't four numbers.
static Insets insets(const Value &list) {
    const auto at = [&](size_t i) { return float(list.at(i).number()); };
    return list.list().size() == 4 ? Insets{at(0), at(1), at(2), at(3)} : Insets{};
}

static std::map<std::string, UiTheme::Piece, std::less<>> read_pieces() {
    std::map<std::string, UiTheme::Piece, std::less<>> pieces;
    const Value art = parse_json(read_resource(FOLDER + "hud/hud.json").value_or("")).value_or(Value());
    for (const Value::Entry &row : art["pieces"].dict()) {
        const std::string &file = row.value["file"].text();
        UiTheme::Piece piece;
        if (!file.empty()) piece.texture = ArtBindings::texture(FOLDER + "hud/" + file);
        if (!piece.texture) continue;
        piece.margin = insets(row.value["margin"]);
        piece.content = insets(row.value["content"]);
        piece.tile = row.value["tile"].boolean();
        piece.density = std::max(0.1f, float(row.value["density"].number(1.0)));
        pieces.emplace(row.key, std::move(piece));
    }
    return pieces;
}

const UiTheme::Piece &UiTheme::hud_piece(std::string_view id) {
    static const std::map<std::string, Piece, std::less<>> PIECES = read_pieces();
    static const Piece ABSENT;
    const auto found = PIECES.find(id);
    return found == PIECES.end() ? ABSENT : found->second;
}

std::shared_ptr<Plate> UiTheme::box(std::string_view id, Colour tint) {
    const Piece &piece = hud_piece(id);
    if (!piece.texture) return nullptr;
    auto plate = std::make_shared<Plate>();
    plate->texture = piece.texture;
    plate->cuts = {piece.margin.left, piece.margin.top, piece.margin.right, piece.margin.bottom, piece.density};
    plate->content = piece.content;
    plate->tiled = piece.tile;
    plate->tint = tint;
    return plate;
}

PlatePointer UiTheme::shared(std::string_view id, Colour tint) {
    static std::map<std::pair<std::string, uint32_t>, PlatePointer> boxes;
    const auto made = boxes.try_emplace({std::string(id), tint.bytes()});
    if (made.second) made.first->second = box(id, tint);
    return made.first->second;
}

static PlatePointer flat(Colour fill) {
    Plate plate;
    plate.fill = fill;
    plate.radius = 3.0f;
    plate.content = Insets::all(4.0f);
    return std::make_shared<const Plate>(plate);
}

bool UiTheme::paint(Theme &theme) {
    if (!hud_piece("button_normal").texture) return false;
    const auto dress = [](PlatePointer &plate, const char *id) {
        if (PlatePointer painted = box(id)) plate = std::move(painted);
    };
    theme.text_hovered = GOLD;
    dress(theme.button, "button_normal"), dress(theme.option, "button_normal");
    dress(theme.button_hovered, "button_hover"), dress(theme.option_hovered, "button_hover");
    dress(theme.button_pressed, "button_pressed"), dress(theme.option_pressed, "button_pressed");
    dress(theme.button_disabled, "button_disabled"), dress(theme.option_disabled, "button_disabled");
    theme.focus = ring();
    dress(theme.field, "slot_empty");
    dress(theme.popup, "panel_small");
    theme.trough = flat({0.0f, 0.0f, 0.0f, 0.3f});
    theme.grabber = flat(GOLD_DEEP);
    theme.grabber_hovered = flat(GOLD);
    return true;
}

PlatePointer UiTheme::ring() {
    Plate plate;
    plate.border = GOLD;
    plate.border_width = 1.0f;
    plate.radius = 3.0f;
    return std::make_shared<const Plate>(plate);
}

float UiTheme::screen_density(const Window &window) { return Device::pixel_ratio(window); }
