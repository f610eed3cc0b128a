#pragma once
#include "sim/realm/outcome.h"
#include "ui/hud/shell_hud.h"

class TechTree;

// The cards over a match that is paused or over, and those that they open.
//
// shell_overlays.cpp       pause, end, save and load
// shell_option_cards.cpp   statistics, controls, settings, keys; and the technology tree
class ShellOverlays : public ShellHud {
public:
    using ShellHud::ShellHud;

    void open_overlay(MenuCard card);  // NONE: the menu's own again
    // Runs the action at the second press in a row; the first one only asks for it.
    void press_confirmed(const std::string &id, const std::function<void()> &action);
    void request_resign();
    void set_option(const std::string &key, const Value &value);

    void open_tech_tree() override;
    void close_tech_tree();
    bool tech_tree_open() const override;
    static std::string key_action_name(const std::string &action);

protected:
    Point card_size(MenuCard card) const override;
    void build_card(MenuCard card, Panel &panel) override;
    void add_metrics(Value::Dict &metrics) const override;

    // What puts another match in this one's place runs behind the loading card, which outlives both. Nothing of the
    // interface may be asked after that.
    void replace_match(const char *loading_text, std::function<void(MatchDriver &)> by);
    virtual std::array<int32_t, 2> ages_of_match() const;  // the first and the last
    Button &back_button(Panel &card, float y, std::function<void()> press);
    Label &title(Panel &card, const std::string &id, float size = 22);
    std::string side_name(int32_t seat) const;

private:
    Button &confirm_button(Panel &card, Rect at, const std::string &id, std::function<void()> action, Plaque kind = Plaque::PLAIN);
    void build_pause(Panel &card);
    void build_end(Panel &card);
    float build_end_rows(Panel &card, const std::vector<Outcome> &rows, bool compact);
    void build_saves(Panel &card, bool saving);
    void press_save_slot(const std::string &target, const std::string &path, const std::string &slot, bool taken);

    void build_stats(Panel &card);
    void build_age_bands(Panel &card, const std::vector<Outcome> &sides);
    void build_controls(Panel &card);
    void build_settings(Panel &card);
    void build_keys(Panel &card);
    void key_button(Panel &card, Rect at, const std::string &action);

    std::vector<Outcome> outcomes() const;
    bool narrow_settings() const { return hud.screen.x < 700; }

    std::string saved_note;
    int32_t stats_tab = 0;
    Weak<Control> tech_tree;
};
