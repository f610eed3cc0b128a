/*
 * Makes the controls of the play interface and holds the panels they stand in. entered() sets the
 * theme and makes every panel hidden; show_panel() later places and shows one. The factories add a
 * child to `to`, place it and return it, so that calls can be nested. What must follow later
 * snapshots goes through keep() into the section that `building` points to at that moment. A
 * player's wish leaves through intent(), which ends in a refresh.
 */
#include "ui/hud/shell_kit.h"

#include <cstdio>
#include <set>

#include "engine/scene/tree.h"
#include "engine/ui/scroll.h"
#include "ui/art/art_bindings.h"
#include "ui/data/mock_provider.h"

// The names stand in the order of the enum: MINIMAP is 2 and gives "minimap". SECTIONS is a count,
// without a name, and would read past the array.
std::string_view ShellKit::name_of(Section section) {
    constexpr const char *NAMES[] = {"top", "commands", "minimap", "selection", "notifications", "tribute", "menu", "tooltip"};
    return NAMES[section];
}

// The parameter hides the member of the same name, hence `this->provider` for the demo. Only the
// demo provider is owned.
ShellKit::ShellKit(DataInterface *provider) : provider(provider) {
    name = "hud";
    pointer = Pointer::IGNORES;
    groups = {"tolvar_ui_shell"};
    if (!provider) demo = std::make_unique<MockProvider>(), this->provider = demo.get();
}
ShellKit::~ShellKit() = default;

PlatePointer ShellKit::flat(Colour fill, Colour border, float radius, float border_width) {
    Plate plate;
    plate.fill = fill;
    plate.border = border;
    plate.border_width = border_width;
    plate.radius = radius;
    plate.content = Insets::all(1);
    return std::make_shared<const Plate>(plate);
}

PlatePointer ShellKit::plate(std::string_view piece, PlatePointer otherwise, Colour tint) {
    PlatePointer painted = UiTheme::shared(piece, tint);
    return painted ? painted : otherwise;
}

// Changes a copy of the standard theme, so these colours stay inside the interface. The flat
// plates are set before UiTheme::paint(), so whatever that sets has the last word.
void ShellKit::entered() {
    Theme look = *Theme::standard();
    UiTheme::apply(look);
    look.size = 15;
    look.text = look.text_hovered = look.text_pressed = BRIGHT;
    look.text_disabled = Colour::hex("6f7d78");
    look.button = flat(Colour::hex("26332e"));
    look.button_hovered = flat(Colour::hex("34453e"), Colour::hex("5b756c"));
    look.button_pressed = flat(Colour::hex("43574f"), Colour::hex("7a988e"));
    look.button_disabled = flat(Colour::hex("1a2320"), Colour::hex("2c3834"));
    look.focus = flat({0, 0, 0, 0}, accent);
    UiTheme::paint(look);
    theme = std::make_shared<const Theme>(look);

    // In enum order, too. The size is fixed by SECTIONS, so a new section without a piece here
    // would leave a null pointer, which can't become a string_view.
    constexpr const char *PIECES[SECTIONS] = {"panel_small", "panel", "panel_small", "panel", "panel_tiny", "panel_small", "panel", "panel_small"};
    const PlatePointer plain = flat(Colour::hex("101714e0"));
    for (size_t i = 0; i < SECTIONS; ++i) {
        // Later children lie over earlier ones. Made here, the backdrop covers the six panels
        // before the menu, while the menu and the tooltip stay above it.
        if (i == MENU) backdrop = &make<Control>();
        sections[i].panel = &make<Panel>(plate(PIECES[i], plain));
        sections[i].panel->name = name_of(Section(i));
        sections[i].panel->visible = false;
    }
    backdrop->name = "backdrop";
    backdrop->pointer = Pointer::IGNORES;
    backdrop->fill();
}

bool ShellKit::intent(const HudIntent &wish) {
    const bool taken = provider->dispatch(wish);
    // Adds 1 for a taken wish and 0 for a refused one. The refresh comes after dispatch() to show
    // its outcome, refusals included. It may rebuild a section, so don't use references to its
    // controls afterwards.
    dispatched_intents += taken;
    refresh();
    return taken;
}

// Searches from the topmost section down, so of two sections with the same name the one lying
// above wins. Within a section the first registered wins. An unknown name gives null.
Control *ShellKit::input_target(std::string_view name) const {
    for (size_t i = SECTIONS; i-- > 0;)
        for (const auto &[known, control] : sections[i].targets)
            if (known == name) return control;
    return nullptr;
}

std::string ShellKit::words(std::string_view id) const {
    return live() ? Strings::resolve(id, provider->content().get()) : Strings::text(id);
}

void ShellKit::keep(Updater update) {
    // Runs before the move, which leaves `update` without its function. `building` must be the
    // section that owns the controls it refers to: kept elsewhere, it would write to them after
    // they are gone.
    update(*snapshot);
    building->updaters.push_back(std::move(update));
}

Panel &ShellKit::show_panel(Section section, const PanelPlace &place) {
    Panel &panel = *sections[section].panel;
    panel.place({place.at, place.size});
    // The size is in the panel's own units: 200 wide at a scale of 1.25 covers 250 of its parent.
    panel.scale = place.scale;
    panel.set_visible(true);
    return panel;
}

Label &ShellKit::label(Control &to, Rect at, std::string text, float size, Colour colour) {
    Label &made = to.make<Label>(std::move(text), size);
    made.place(at);
    made.set_colour(colour);
    return made;
}

Label &ShellKit::strong(Control &to, Rect at, std::string text, float size, Colour colour) {
    Label &made = label(to, at, std::move(text), size, colour);
    made.set_font(UiTheme::body(600));
    return made;
}

Label &ShellKit::heading(Label &label, Colour colour) {
    label.set_shortened(true);
    // Without the painted panel, `colour` is ignored and the label keeps its own. Fitting comes
    // last, because it has to measure the final font.
    if (UiTheme::hud_piece("panel").texture) UiTheme::as_heading(label).set_colour(colour);
    return fit(label);
}

bool ShellKit::fits(const Label &label) const {
    const std::shared_ptr<Font> font = label.font();
    return !font || font->width(label.text(), label.font_size()) <= label.size().x;
}

// Goes down in steps of 1: from 15 it tries 14, 13, 12 and 11, then stops even if the text is
// still too wide. A label without a width is left alone, or it would shrink to the smallest for
// nothing.
Label &ShellKit::fit(Label &label, float smallest) {
    if (label.size().x > 0.0f)
        while (label.font_size() > smallest && !fits(label)) label.set_font_size(label.font_size() - 1);
    return label;
}

Panel &ShellKit::scrolled_rows(Panel &card, Rect view, float height) {
    static const PlatePointer CLEAR = flat({0, 0, 0, 0}, {0, 0, 0, 0}, 0, 0);
    Scroll &scroll = card.make<Scroll>();
    scroll.name = "rows";
    // Scrolling moves the targets inside the rows, so their places must be published again.
    scroll.scrolled.connect([this] { publish(); });
    scroll.place(view);
    Panel &rows = scroll.make<Panel>(CLEAR);
    rows.minimum_size.y = height;
    rows.place({{}, {view.size.x - Scroll::BESIDE, height}});
    return rows;
}

Glyph &ShellKit::glyph(Control &to, Rect at, std::string id, Colour colour, std::string command_group) {
    Glyph &made = to.make<Glyph>(std::move(id), std::move(command_group), colour);
    made.place(at);
    return made;
}

Bar &ShellKit::progress(Control &to, Rect at, double share, Colour colour) {
    static const PlatePointer TRACK = flat(Colour::hex("293a34"), {0, 0, 0, 0}, 0, 0);
    Bar &made = to.make<Bar>();
    made.place(at);
    made.set_plates(TRACK, flat(colour, {0, 0, 0, 0}, 0, 0));
    made.set_value(share);
    return made;
}

Button &ShellKit::button(Control &to, Rect at, std::string text) {
    Button &made = to.make<Button>(std::move(text));
    made.place(at);
    made.set_font(UiTheme::body(600), 13);
    made.focusable = !live();  // the keys belong to the match
    return made;
}

Button &ShellKit::plaque(Control &to, Rect at, std::string text, Plaque kind) { return dress_plaque(button(to, at, std::move(text)), kind); }

// Without the painted trim the button stays as button() made it. The button must have its size
// already, and the font must be set before fit_button() measures with it.
Button &ShellKit::dress_plaque(Button &button, Plaque kind) {
    if (!UiTheme::hud_piece("trim").texture) return button;
    const Colour plain = kind == Plaque::DANGER ? Colour::hex("e09a86") : UiTheme::CREAM;
    button.set_font(UiTheme::heading(650), 16);
    button.set_inks({plain, UiTheme::GOLD, UiTheme::GOLD_DEEP, UiTheme::DIM.with_alpha(0.45f)});
    button.set_outline({0, 0, 0, 0.7f}, 1.5f);
    if (kind == Plaque::PRIMARY) {
        const PlatePointer hovered = UiTheme::shared("button_primary_hover");
        button.set_plates({UiTheme::shared("button_primary"), hovered, hovered, UiTheme::shared("button_disabled"), nullptr});
    }
    trim(button);
    return fit_button(button);
}

// Lies over a control and follows its state.
class Trim : public Control {
public:
    // The ring covers the whole control and would otherwise take the presses meant for it.
    Trim() { pointer = Pointer::IGNORES; }

protected:
    void draw(Drawing &to) override {
        constexpr float CORNER = 16;  // units of its gilded corners, whatever the size of the picture
        const UiTheme::Piece &piece = UiTheme::hud_piece("trim");
        const Insets &cut = piece.margin;
        // The last number is picture pixels to a unit: a left margin of 48 gives 3, one of 96
        // gives 6, and both corners come out 16 units wide. The max keeps it above zero for a
        // piece without a left margin.
        to.slices(piece.texture, {{}, size()}, {cut.left, cut.top, cut.right, cut.bottom, std::max(1.0f, cut.left) / CORNER}, piece.tile);
    }
    void frame(double) override {
        const Control *under = dynamic_cast<Control *>(parent());
        if (!under) return;
        // Disabled is asked first, so a disabled control under the pointer stays pale. Factors
        // above 1 brighten the picture.
        tint = under->disabled ? Colour{1, 1, 1, 0.35f} : under->is_hovered() ? Colour{1.35f, 1.3f, 1.15f, 1} : Colour{};
    }
};

void ShellKit::trim(Control &to) {
    if (!UiTheme::hud_piece("trim").texture) return;
    Trim &ring = to.make<Trim>();
    ring.name = "trim";
    ring.fill();
}

Button &ShellKit::fit_button(Button &button, float smallest) {
    const std::shared_ptr<Font> font = button.font();
    // Keeps 16 units free in all: a button 120 wide leaves 104 for its text.
    const float room = button.size().x - 16;
    if (!font || room <= 0.0f) return button;
    float size = button.font_size();
    while (size > smallest && font->width(button.text(), size) > room) size -= 1;
    button.set_font(font, size);
    // Wraps only when even the last size tried is too wide. A text that fits has wrapping switched
    // off again.
    button.set_wrap(font->width(button.text(), size) > room);
    return button;
}

Option &ShellKit::option(Control &to, Rect at, std::vector<std::string> texts, int selected) {
    Option &made = to.make<Option>(std::move(texts), selected);
    made.place(at);
    made.set_font(UiTheme::body(600), 13);
    made.clips = true;
    made.list_changed.connect([this] { publish(); });
    return made;
}

Control &ShellKit::swatch(Control &to, Rect at, Colour colour) {
    Panel &made = to.make<Panel>(flat(colour, {0, 0, 0, 0}, 0, 0));
    made.place(at);
    made.pointer = Pointer::IGNORES;
    return made;
}

PictureBox &ShellKit::picture(Control &to, Rect at, std::shared_ptr<Texture> texture, Colour tint) {
    PictureBox &made = to.make<PictureBox>(std::move(texture));
    made.place(at);
    made.tint = tint;
    return made;
}

PictureBox &ShellKit::art(Control &to, Rect at, const std::string &path) {
    static std::set<std::string> missing;
    std::shared_ptr<Texture> found = ArtBindings::texture(path);
    // insert() tells whether the path is new, so each missing picture is reported once in a run,
    // however often its panel is rebuilt. An empty path means no picture and isn't reported. The
    // box is made in either case.
    if (!found && !path.empty() && missing.insert(path).second) std::fprintf(stderr, "UI_ART missing %s\n", path.c_str());
    return picture(to, at, std::move(found));
}

// Null when the piece isn't painted, so unlike with the other factories the result must be tested
// before use.
Panel *ShellKit::frame_over(Control &to, Rect at, std::string_view piece) {
    const PlatePointer painted = UiTheme::shared(piece);
    if (!painted) return nullptr;
    Panel &made = to.make<Panel>(painted);
    made.place(at);
    made.pointer = Pointer::IGNORES;
    return &made;
}

Label &ShellKit::outlined(Label &label, float width) {
    label.set_outline({0, 0, 0, 0.9f}, width);
    return label;
}

Control &ShellKit::with_tip(Control &control, std::string tooltip) {
    control.tooltip = std::move(tooltip);
    // A control that ignores the pointer is never hovered and would never show its tip. Other
    // settings are kept.
    if (control.pointer == Pointer::IGNORES) control.pointer = Pointer::PASSES;
    return control;
}
