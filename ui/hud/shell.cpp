#include "ui/hud/shell.h"

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "player/device.h"
#include "player/keys.h"
#include "player/prefs.h"
#include "ui/art/art_bindings.h"
#include "ui/menus/menu_layouts.h"

void Shell::entered() {
    ShellHud::entered();
    Prefs::follow(*this, {"ui_scale"}, [this](const Value &options) { ui_scale = float(options["ui_scale"].number()); });
    if (provider->driver()) ArtBindings::warm();
    refresh();
}

void Shell::refresh() {
    if (tree() && !building) show(provider->snapshot(), true);
}

void Shell::refresh_step() {
    if (tree() && !building) show(provider->snapshot(), false);
}

void Shell::frame(double seconds) {
    if (measure()) rebuild_all();
    hold_group(seconds);
    // Asked every frame: buttons come and go under a pointer that rests.
    const int32_t under = tip_under_pointer();
    if (under != tip_under) show_tooltip(tip_under = under);
}

// Whether the window, its display or the player's choice ask for another layout.
bool Shell::measure() {
    const Window &window = tree()->window;
    const float dense = UiTheme::screen_density(window);
    const Device::Insets safe = Device::safe_insets(window);
    const HudFrame::Screen now{
        window.size() / dense, ui_scale, {safe.left / dense, safe.top / dense, safe.right / dense, safe.bottom / dense}, live(),
        snapshot->fingers.has_value()};
    if (dense == density && now == laid_out_for) return false;
    if (now.size.x < 1 || now.size.y < 1) return false;  // hidden: it will be back
    density = dense;
    laid_out_for = now;
    hud = HudFrame::of(now);
    return true;
}

void Shell::show(HudSnapshotPtr next, bool by_player) {
    const HudSnapshotPtr before = std::exchange(snapshot, std::move(next));
    const HudChanges changed = before ? HudChanges::between(*before, *snapshot) : HudChanges{true};
    if (measure() || changed.all || (by_player && !live())) return rebuild_all();

    const bool menu = menu_open();
    if (changed.top) rebuild(TOP);
    if (!menu) {  // else they are hidden, and built when the card goes
        if (changed.commands) rebuild(COMMANDS);
        if (changed.selection) rebuild(SELECTION);
        if (changed.notifications) rebuild(NOTIFICATIONS);
        if (changed.tooltip) rebuild(TOOLTIP);
    }
    // A card that is open is left alone by the steps that go on behind it: a list stays open, a press counts.
    if (by_player) rebuild(menu ? MENU : TRIBUTE);

    ++value_updates;
    for (Part &part : sections)
        for (Updater &update : part.updaters) update(*snapshot);
    if (watched()) publish();
}

void Shell::rebuild(Section section) {
    ++sections[section].rebuilds;
    build(section);
    publish();
}

void Shell::rebuild_all() {
    ++full_rebuilds;
    accent = snapshot->team_color;
    scale = density;
    place({{}, hud.screen});
    const MenuMode menu = live() ? snapshot->menu : MenuMode::NONE;
    if (menu != menu_shown) {
        menu_shown = menu;
        card_shown = MenuCard::NONE;
        menu_changed(menu);
    }
    if (menu != MenuMode::NONE) tooltip_index = NO_TIP;
    for (int section = 0; section < SECTIONS; ++section) build(Section(section));
    publish();
}

void Shell::build(Section section) {
    Part &part = sections[section];
    Panel &panel = *part.panel;
    panel.free_children();
    panel.set_visible(false);
    panel.tooltip.clear();
    part.updaters.clear();
    part.targets.clear();
    if (section == COMMANDS) command_buttons.clear();
    if (section == SELECTION) order_buttons.clear();

    building = &part;
    const bool menu = menu_open(), nothing = snapshot->selection.kind == SelectionCard::Kind::NOTHING;
    const auto &commands = snapshot->commands;
    const bool idle = nothing && std::none_of(commands.begin(), commands.end(), [](const HudCommand &c) { return c.ready(); });
    switch (section) {
    case TOP:
        if (menu_shown != MenuMode::START) build_top(show_panel(TOP, hud.top));
        break;
    case COMMANDS:
        if (!menu && !(hud.phone && idle)) build_commands(show_panel(COMMANDS, hud.commands));
        break;
    case MINIMAP:
        if (!menu) build_minimap(show_panel(MINIMAP, hud.minimap));
        break;
    case SELECTION:
        if (!menu && !(hud.phone && nothing)) build_selection(show_panel(SELECTION, hud.card));
        break;
    case NOTIFICATIONS:
        if (!menu) build_notifications(panel);
        break;
    case TRIBUTE: build_tribute(panel); break;
    case MENU: build_menu(); break;
    case TOOLTIP: build_tooltip(panel); break;
    case SECTIONS: break;
    }
    building = nullptr;
}

void Shell::build_menu() {
    backdrop->free_children();
    if (!menu_open()) return;
    const bool start = menu_shown == MenuMode::START;
    if (start) seat_guests();  // the card's size depends on them
    constexpr MenuCard OWN[] = {MenuCard::NONE, MenuCard::START, MenuCard::PAUSE, MenuCard::END};
    const MenuCard open = overlay != MenuCard::NONE ? overlay : OWN[size_t(menu_shown)];
    const Card &shown = card(open);
    const Point size = (this->*shown.size)();
    const float top = start ? 0.0f : hud.top.area().size.y;
    float scale = ui_scale * (start ? Menus::START_BOOST : 1.0f);
    if (hud.phone) {
        const Point share = phone_room(top) / size;
        scale = std::min({scale, share.x, share.y});
    }
    const Menus::CardFrame frame = Menus::frame_under(hud.screen, scale, size, top);
    if (start) build_backdrop(*backdrop);
    Panel &panel = show_panel(MENU, {frame.rect.position, size, frame.scale});
    panel.name = shown.name;
    panel.theme = nullptr;  // the card before may have had one
    // Whoever opens a card begins at its top. "Back" leads to the menu's own card as it was left.
    const MenuCard before = std::exchange(card_shown, open);
    if (before != open && (overlay != MenuCard::NONE || before == MenuCard::NONE)) interface()->forget(panel);
    (this->*shown.build)(panel);
}

bool Shell::blocks_world_pointer(Point at) const { return tech_tree_open() || menu_open() || (interface() && interface()->covers(at)); }

void Shell::input(InputEvent &event) {
    shift_held = event.shift;
    if (!take_key(event)) return;
    event = {};  // nobody else gets it
    refresh();
}

bool Shell::unhandled(InputEvent &event) { return event.is_key_press() && !tech_tree_open() && handle_key(event); }

// The grid's keys come before those of the orders, and these before the next age.
bool Shell::handle_key(const InputEvent &event) {
    if (live() && !menu_open())
        if (const std::string find = Keys::find_action(event); !find.empty()) {
            intent({.action = HudIntent::FIND_BUILDING, .id = std::string(Keys::found_building(find))});
            return true;
        }
    if (Keys::held_modifier(event)) return false;
    const int32_t key = Keys::of(event);
    if (key == Key::ESCAPE && tribute_open()) {
        intent({.action = HudIntent::TRIBUTE_OPEN});
        return true;
    }
    if (menu_open()) {
        const Button *start = dynamic_cast<Button *>(input_target("start"));
        const bool enter = key == Key::ENTER || key == Key::KEYPAD_ENTER;
        if (!enter || menu_shown != MenuMode::START || overlay != MenuCard::NONE || !start || start->disabled) return false;
        start->clicked.emit();
        return true;
    }
    if (live() && key == Key::TAB) {
        intent({.action = HudIntent::PAGE});
        return true;
    }
    if (!live() && step_over_cells(key)) return true;
    const auto &commands = snapshot->commands;
    for (size_t i = 0; i < commands.size(); ++i)
        if (commands[i].key == key && (!live() || !commands[i].blank)) return activate(int32_t(i)), true;

    // Several orders may share a key: the first that is ready has it.
    const std::vector<HudCommand> &orders = snapshot->orders;
    int32_t found = -1;
    for (size_t i = orders.size(); i-- > 0;)
        if (orders[i].key == key && (found < 0 || orders[i].ready() || !orders[size_t(found)].ready())) found = int32_t(i);
    if (found >= 0) return activate_order(found), true;
    if (!snapshot->advance.blank && snapshot->advance.key == key) return activate_advance(), true;
    return false;
}
