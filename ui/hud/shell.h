#pragma once
#include "ui/hud/hud_changes.h"
#include "ui/menus/shell_start_menu.h"

// The whole interface over a match. It decides what of itself is built anew, takes the keys that mean a button, lays the
// open card over the match, and tells observers where everything is.
class Shell : public ShellStartMenu {
public:
    using ShellStartMenu::ShellStartMenu;

    void refresh() override;              // after an act of the player, or when something was decided about one
    void refresh_step();                  // after a step of the match
    bool blocks_world_pointer(Point at) const;  // pixels
    Value::Dict metrics() const;          // where everything stands, in points, and what it shows

protected:
    void entered() override;
    void frame(double seconds) override;
    void input(InputEvent &event) override;
    bool unhandled(InputEvent &event) override;
    void rebuild(Section section) override;
    void publish() override;

private:
    void show(HudSnapshotPtr next, bool by_player);
    bool measure();
    void rebuild_all();
    void build(Section section);
    void build_menu();
    bool handle_key(const InputEvent &event);

    bool watched() const;

    HudFrame::Screen laid_out_for;
    MenuMode menu_shown = MenuMode::NONE;
    MenuCard card_shown = MenuCard::NONE;
    int32_t tip_under = NO_TIP;           // what the pointer last stood on
    bool publishing = false;
};
