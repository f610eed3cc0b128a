#pragma once
#include <optional>

#include "ui/menus/menu_layouts.h"
#include "ui/menus/new_game_draft.h"
#include "ui/menus/shell_overlays.h"

class NetSession;

// The cards on which a match is set up: the new-game card, its rules, and play with others, each in a file of its own. The
// first two show one draft; each choice goes straight into it, and the card is made anew from it.
class ShellStartMenu : public ShellOverlays {
public:
    using ShellOverlays::ShellOverlays;

    std::optional<NewGameDraft> draft;  // while the new-game card is open
    void press_start();
    static bool online_offered();

    struct Card {
        const char *name;
        Point (ShellStartMenu::*size)() const;
        void (ShellStartMenu::*build)(Panel &card);
    };
    static const Card &card(MenuCard card);

protected:
    void leaving() override;
    void build_backdrop(Control &to);  // covers the match behind the cards
    void seat_guests();                // of a hosted game, and adds the sides that it still lacks
    void menu_changed(MenuMode menu) override;
    void add_metrics(Value::Dict &metrics) const override;
    std::array<int32_t, 2> ages_of_match() const override;

private:
    static constexpr Colour REFUSED = Colour::hex("ddb17b");  // why something can't be

    Menus::Layout start_layout() const;
    Point start_size() const { return start_layout().size; }
    void build_start(Panel &card);
    void build_match(Panel &card, const Menus::Layout &layout);
    void build_seats(Panel &card, const Menus::Layout &layout);
    void build_seat(Panel &card, const Menus::Layout &layout, int32_t seat);
    void build_open_slot(Panel &card, Rect at, int32_t seat);
    void build_ages(Panel &card, const Menus::Layout &layout);
    void build_buttons(Panel &card, const Menus::Layout &layout);
    Point rules_size() const;
    void build_rules(Panel &card);
    void use_map_code(const std::string &code, Label &note);
    Point online_size() const { return {460, 336}; }
    void build_online(Panel &card);
    void join_online();
    static std::string hosts_choice(const NetSession &session);  // as a guest knows it, "" until he does

    // Shows values by their texts; a choice runs the change and shows the card again.
    Option &picker(Panel &card, Rect at, const std::string &id, std::vector<std::string> texts, int selected, std::function<void(int)> change);
    Button &lobby_button(Panel &card, Rect at, const std::string &id, std::string text, float size, std::function<void()> press);
    void side_card(Panel &card, const std::string &title_id);
    Label &row_name(Panel &card, Rect at, const std::string &id);
    void change(const std::function<void(NewGameDraft &)> &by);

    // The texts of the values: "pop_150", "pop_200" for texts_of("pop_", {150, 200}).
    template <class Values> static std::vector<std::string> texts_of(const std::string &head, const Values &values) {
        std::vector<std::string> texts;
        for (const auto &value : values) texts.push_back(Strings::text(head + Strings::Filling(value).shown(-1)));
        return texts;
    }

    struct OnlineCard {
        std::string code;  // of the game to join, as typed
    } online_card;
};
