#pragma once
#include "sim/realm/outcome.h"
#include "ui/hud/shell_hud.h"

class TechTree;

// The card that lies over a match. Each has a row in shell_start_menu.cpp.
enum class MenuCard : uint8_t { NONE, START, PAUSE, END, SAVE, LOAD, SETTINGS, CONTROLS, STATS, KEYS, RULES, ONLINE, UNSAVED, CARDS };
std::string_view name_of(MenuCard card);  // "start"

// The cards over a match that is paused or over, and those that they open. Each has a file of its own, named after it, and
// keeps what outlives its rebuilding in a struct below. What all cards share is here.
class ShellOverlays : public ShellHud {
public:
    using ShellHud::ShellHud;

    // Both end with their menu.
    MenuCard overlay = MenuCard::NONE;  // a card over the menu's own
    std::string confirm_pending;        // the button that waits for its second press

    void open_overlay(MenuCard card);  // NONE: the menu's own again
    void leave_overlay();              // one step back
    // Runs the action at the second press in a row; the first one only asks for it.
    void press_confirmed(const std::string &id, const std::function<void()> &action);
    void request_resign();

    void open_tech_tree() override;
    void close_tech_tree();
    bool tech_tree_open() const { return bool(tech_tree); }

protected:
    static constexpr float EDGE = 16;  // free on both sides of a card
    static constexpr float BACK = 34;  // height of the button that leaves it

    virtual void menu_changed(MenuMode menu);            // before the first card of another menu is built
    virtual void add_metrics(Value::Dict &metrics) const;  // for observers

    bool take_key(const InputEvent &event);  // for the action on the keys card that waits for one

    // What puts another match in this one's place runs behind the loading card, which outlives both. Nothing of the
    // interface may be asked after that.
    void replace_match(const char *loading_text, std::function<void(MatchDriver &)> by);
    virtual std::array<int32_t, 2> ages_of_match() const;  // the first and the last
    Rect back_place(const Panel &card) const;  // at the foot, on phones as high as a finger needs
    Point with_back(Point size) const;         // of a card that else has room for a low one
    Button &back_button(Panel &card);
    Label &title(Panel &card, const std::string &id, float size = 22);

    // On phones a card of many rows takes the height that there is, and its rows scroll: so a finger can hit each.
    Point phone_room(float top) const;                              // points that a card may take under such a strip
    Point phone_card(Point room, size_t rows, float around) const;  // units
    static Point phone_card(Point room, Point whole) { return {whole.x, std::min(whole.y, room.y / std::min(1.0f, room.x / whole.x))}; }
    std::string side_name(int32_t seat) const;

    // Each card's size, and what fills it.
    Point pause_size() const;
    void build_pause(Panel &card);
    Point end_size() const;
    void build_end(Panel &card);
    Point saves_size() const;
    void build_saves(Panel &card);
    Point settings_size() const;
    void build_settings(Panel &card);
    Point controls_size() const { return with_back({440, has_keys() ? 376.0f : 290.0f}); }  // gestures are told in fewer lines
    void build_controls(Panel &card);
    Point stats_size() const;
    void build_stats(Panel &card);
    Point keys_size() const { return {1012, 500}; }
    void build_keys(Panel &card);
    Point unsaved_size() const { return with_back({420, 222}); }
    void build_unsaved(Panel &card);

private:
    struct SavesCard {
        std::string note;                    // what became of the last save
    } saves_card;
    struct StatsCard {
        int32_t tab = 0;
    } stats_card;
    struct KeysCard {
        std::string waiting, note;           // the action that waits for its new key, and what became of the last one
    } keys_card;

    void leave_card(MenuCard next);
    void build_end_rows(Panel &card, const std::vector<Outcome> &rows, float end);
    void press_save_slot(const std::string &target, const std::string &path, const std::string &slot, bool taken);
    void build_age_bands(Panel &card, const std::vector<Outcome> &sides, Rect area);
    void key_button(Panel &card, Rect at, const std::string &action);

    Button &confirm_button(Panel &card, Rect at, const std::string &id, std::function<void()> action, Plaque kind = Plaque::PLAIN,
                           const std::string &asks = "");  // in other words than "confirm_" and the id
    std::vector<Outcome> outcomes() const;

    Weak<Control> tech_tree;
};
