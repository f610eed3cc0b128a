#pragma once
#include "ui/hud/shell_kit.h"

// The panels that stand round a match: what there is, what is chosen, what can be ordered, and what has happened.
//
// shell_top_bar.cpp         stocks, people, the age, the clock and the discs
// shell_command_grid.cpp    tabs, grid, orders and their tooltip
// shell_selection_card.cpp  what is chosen
// shell_notices.cpp         notices, refusals and the minimap
// tribute_card.cpp          gifts to other sides
class ShellHud : public ShellKit {
public:
    using ShellKit::ShellKit;

    // A button of the grid, of the row of orders, or the next age. A click and a key do the same. What can't be done now
    // is sent all the same, so that the match says why; true only when it was taken.
    bool activate(int32_t index);
    bool activate_order(int32_t index);
    bool activate_advance();

    static constexpr int32_t NO_TIP = -1, ADVANCE_TIP = 99, ORDER_TIP = 100;  // 0 to 9 are the grid's
    void show_tooltip(int32_t index);
    void hide_tooltip() { show_tooltip(NO_TIP); }
    int32_t tooltip_index = NO_TIP;
    float open_until() const;  // how far down large words can be read, in points: not over a phone's panels, nor over a hint

    std::vector<Button *> command_buttons, order_buttons;
    std::optional<Vec2> minimap_focus;  // where the player last clicked on it, in shares of the map

protected:
    virtual void rebuild(Section section) = 0;  // this one alone
    virtual void open_tech_tree() = 0;

    void build_top(Panel &top);
    void build_commands(Panel &panel);
    void build_minimap(Panel &panel);
    void build_selection(Panel &card);
    void build_notifications(Panel &panel);
    void build_tribute(Panel &card);
    bool tribute_open() const { return live() && !menu_open() && snapshot->tribute && snapshot->tribute->open; }
    void build_tooltip(Panel &tip);
    int32_t tip_under_pointer() const;
    bool step_over_cells(int32_t key);  // the focus, by an arrow
    bool shift_held = false, ctrl_held = false;
    void hold_group(double seconds);    // a finger that stays on a group's number saves what is chosen

private:
    // Top bar.
    void build_phone_top(Panel &top);
    void build_age(Panel &top, Point at, float width, bool small);
    void build_clock(Panel &top, Point at);
    void top_discs(Panel &top, float right, float y, float side);
    void idle_disc(Panel &top, Point at, float side);
    void finger_discs(Panel &top);
    void count_on(Button &disc, std::function<int32_t(const HudSnapshot &)> read);
    Button &disc(Control &to, Point at, float side, const std::string &symbol, std::string tip);
    void keep_population(Label &label);
    std::string key_tip(std::string text, std::string_view action) const;

    // Commands.
    void build_cell(Panel &panel, int32_t index);
    static std::shared_ptr<Texture> order_picture(std::string_view id);  // the painted symbol
    void draw_bargain(Control &cell, const HudCommand &command);
    void key_letter(Control &cell, const HudCommand &command, Colour colour, bool over_picture);
    void build_orders(Panel &card, float left);
    void light(Control &button);  // what is in force, or awaits a tap
    void build_prompt(Panel &tip);
    bool send(const HudCommand &command);
    const HudCommand *tooltip_command(int32_t index) const;
    int32_t queued(std::string_view id) const;
    Label &price(Control &to, Rect at, int32_t resource, double amount, float size, Colour colour);

    // Selection.
    void build_units(Panel &card);
    void build_unit(Panel &card);
    void build_building(Panel &card);
    void build_site(Panel &card);
    void build_town(Panel &card);
    void build_demo_barracks(Panel &card);
    void portrait(Panel &card, const std::shared_ptr<Texture> &picture, const std::string &symbol);
    void stat_row(Control &to, std::span<const double> values, std::span<const char *const> ids, Point at, float step, float size);
    void build_queue(Panel &card, Point at, float width, float size);
    Button &queue_tile(Panel &card, Rect at, const std::string &id);
    void build_advance(Panel &card, Rect at);
    void build_improvements(Panel &card);

    // Notices.
    float build_feedback(Panel &panel, float height);

    int32_t group_page = 0;         // of the tiles of several kinds of unit
    int32_t order_page = 0;         // of the row of orders, where fingers make it too long
    double group_held = 0.0;        // seconds that a finger has stayed on a group's number
    bool group_saved = false;       // by this press, which then doesn't choose it
    int32_t bad_cell = 0;           // the refused cell of a placement whose reason is shown
    struct TributeCard {
        int32_t amount = 100;       // that each press sends
    } tribute_card;
};
