#pragma once
#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/resource_names.h"
#include "engine/ui/button.h"
#include "engine/ui/option.h"
#include "engine/ui/panel.h"
#include "ui/art/glyph.h"
#include "ui/art/ui_theme.h"
#include "ui/data/data_interface.h"
#include "ui/hud/hud_frame.h"
#include "ui/texts/strings.h"

// What every part of the interface in play is made with: its state, its controls in one look, and the way of a click to
// the match. The parts themselves are the classes above this one: see README.md.
class ShellKit : public Control {
public:
    static constexpr Colour BRIGHT = Colour::hex("e6eeea"), DIM = Colour::hex("9aada8"), SHORT = Colour::hex("e8876b");
    static constexpr Colour RESOURCE_COLOURS[] = {Colour::hex("8fbf65"), Colour::hex("b88452"), Colour::hex("aeb5b9"),
                                                  Colour::hex("f2cc58"), Colour::hex("cc8c76")};

    // Panels in the order in which they lie over each other. Each can be built anew alone.
    enum Section : uint8_t { TOP, COMMANDS, MINIMAP, SELECTION, NOTIFICATIONS, TRIBUTE, MENU, TOOLTIP, SECTIONS };
    static std::string_view name_of(Section section);  // "top"

    // Without a provider the interface shows demo data. A provider outlives it.
    explicit ShellKit(DataInterface *provider = nullptr);
    ~ShellKit() override;

    DataInterface *provider;
    HudSnapshotPtr snapshot;            // what the controls show now; never null inside a tree
    HudFrame hud;                       // where the panels stand now
    float ui_scale = 1.25f;             // the player's choice
    float density = 1.0f;               // pixels of a point
    bool live() const { return snapshot->real_adapter; }
    bool has_keys() const { return !snapshot->fingers || snapshot->fingers->keys; }
    // Of a text that may tell what to press.
    std::string by_hand(const std::string &id) const { return !has_keys() && Strings::has(id + "_touch") ? id + "_touch" : id; }
    bool menu_open() const { return live() && snapshot->menu != MenuMode::NONE; }

    // Shows what has changed by an act of the player. An open card is built anew, too.
    virtual void refresh() = 0;
    // Hands the player's wish on, then refreshes.
    bool intent(const HudIntent &wish);
    int64_t dispatched_intents = 0;     // that were taken

    // A control that others find by name: keys, tests, observers. The name also keeps a press alive over a rebuilding.
    Control *input_target(std::string_view name) const;
    const Panel &panel_of(Section section) const { return *sections[section].panel; }
    int64_t full_rebuilds = 0, value_updates = 0;
    int64_t section_rebuilds(Section section) const { return sections[section].rebuilds; }

protected:
    using Updater = std::function<void(const HudSnapshot &)>;
    enum class Plaque : uint8_t { PLAIN, PRIMARY, DANGER };

    void entered() override;
    virtual void publish() = 0;         // where everything stands, for observers

    Panel &show_panel(Section section, const PanelPlace &place);
    template <class C> C &target(std::string name, C &control) {
        control.name = name;
        alias(std::move(name), control);
        return control;
    }
    void alias(std::string name, Control &control) { building->targets.push_back({std::move(name), &control}); }
    // Shows values that change from step to step. Runs now and with every new snapshot, until its section is rebuilt.
    void keep(Updater update);
    // The same for a text with values: `read` gives them as an array or tuple. Words are made only when they differ.
    template <class Read> void keep_text(Label &label, std::string id, Read read) {
        using Values = decltype(read(*snapshot));
        keep([&label, id = std::move(id), read, was = std::optional<Values>()](const HudSnapshot &s) mutable {
            Values now = read(s);
            if (was == now) return;
            label.set_text(std::apply([&](const auto &...values) { return Strings::format_text(id, values...); }, now));
            was = std::move(now);
        });
    }
    template <class Read> void keep_bar(Bar &bar, Read read) {
        keep([&bar, read](const HudSnapshot &s) { bar.set_value(read(s)); });
    }

    // Controls. All are children of `to` and stand in its units.
    Label &label(Control &to, Rect at, std::string text, float size = 15, Colour colour = BRIGHT);
    Label &strong(Control &to, Rect at, std::string text, float size = 15, Colour colour = BRIGHT);  // for numbers
    Label &heading(Label &label, Colour colour = UiTheme::GOLD);
    Label &fit(Label &label, float smallest = 11);          // a smaller letter, until the text fits
    bool fits(const Label &label) const;
    Glyph &glyph(Control &to, Rect at, std::string id, Colour colour, std::string command_group = "");
    Bar &progress(Control &to, Rect at, double share, Colour colour);
    Button &button(Control &to, Rect at, std::string text = "");
    Button &plaque(Control &to, Rect at, std::string text, Plaque kind = Plaque::PLAIN);  // the cards' gilded ones
    Button &dress_plaque(Button &button, Plaque kind);
    Button &fit_button(Button &button, float smallest = 11);
    Panel &scrolled_rows(Panel &card, Rect view, float height);  // of the rows, in whose own units they stand
    void trim(Control &to);                                 // a gilded ring along its edge
    Option &option(Control &to, Rect at, std::vector<std::string> texts, int selected);
    Control &swatch(Control &to, Rect at, Colour colour);
    PictureBox &picture(Control &to, Rect at, std::shared_ptr<Texture> texture, Colour tint = {});
    PictureBox &art(Control &to, Rect at, const std::string &path);
    Panel *frame_over(Control &to, Rect at, std::string_view piece = "frame");
    static Label &outlined(Label &label, float width = 1.5f);  // readable over pictures
    static Control &with_tip(Control &control, std::string tooltip);

    // The words for an id. With a live match an id of the content gives its name.
    std::string words(std::string_view id) const;
    static PlatePointer flat(Colour fill, Colour border = Colour::hex("40534d"), float radius = 6, float border_width = 1);
    static PlatePointer plate(std::string_view piece, PlatePointer otherwise, Colour tint = {});  // painted if there is one

    Colour accent = Colour::hex("55c8bb");                  // of the player's side: bars and marks
    Colour accent_text() const { return accent.mixed(UiTheme::CREAM, 1.0f / 3.0f); }  // pure, it is hard to read on slate

    struct Part {
        Panel *panel = nullptr;         // stays; what is in it is made anew
        std::vector<Updater> updaters;
        std::vector<std::pair<std::string, Control *>> targets;
        int64_t rebuilds = 0;
    };
    std::array<Part, SECTIONS> sections;
    Part *building = nullptr;           // where new updaters and targets go
    Control *backdrop = nullptr;        // under the open card, over everything else

private:
    std::unique_ptr<DataInterface> demo;
};
