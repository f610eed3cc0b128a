#include "engine/platform/page.h"
#include "engine/scene/tree.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "player/keys.h"
#include "ui/hud/age_banner.h"
#include "ui/hud/shell.h"

void Match::open_menu() {
    if (menu == Menu::START || menu == Menu::END) return;
    if (menu == Menu::PAUSE) return close_menu();
    paused_before_menu = paused;
    paused |= !others_play();
    menu = Menu::PAUSE;
    menu_changed();
}

void Match::close_menu() {
    if (menu != Menu::PAUSE) return;
    if (net && paused != paused_before_menu) net->paused_here(paused_before_menu);
    paused = paused_before_menu;
    menu = Menu::NONE;
    menu_changed();
}

void Match::set_paused(bool value) {
    if (net && value != paused) net->paused_here(value);
    set_paused_from_network(value);
}

// Pausing always shows the pause menu, and going on closes whatever card was up.
void Match::set_paused_from_network(bool value) {
    paused_before_menu = false;
    paused = value;
    menu = value ? Menu::PAUSE : Menu::NONE;
    menu_changed();
}

// While something covers the map. The camera won't hear that a key is let go, so it forgets all that are down. The banner of a
// new age waits.
void Match::hold_camera(bool on) {
    if (age_banner) age_banner->waits = on;
    if (!camera) return;
    camera->controls_enabled = !on;
    if (on) camera->release_controls();
}

void Match::menu_changed() {
    last_frame = now();
    const bool open = menu != Menu::NONE;
    hold_camera(open || (hud && hud->tech_tree_open()));
    if (orders && open) orders->drop_gestures();
    if (provider && open) provider->refused("");  // an old refusal would look like the answer to a button of the menu
    if (hud) hud->refresh();
    if (MatchSound *sound = MatchSound::of(*this); sound && menu == Menu::PAUSE && paused) sound->menu_opened();
}

void Match::to_main_menu() {
    leave([this] { back_to_title(); });
}

void Match::quit_game() {
    leave([this] {
        given_up = true;  // the browser needn't ask again
        if (Page::exists()) Page::evaluate("location.assign('/')");
        else tree()->quit = true;
    });
}

bool Match::page_hidden() {
    const bool made = save_game(Saves::auto_path());
    return !is_worth_keeping() || (made && Saves::kept(written).value_or(!save_failed));
}

void Match::input(InputEvent &event) {
    shift_held = event.shift;
    ctrl_held = event.ctrl || event.meta;
    if (event.kind != InputEvent::Kind::QUIT || (hud && hud->overlay == MenuCard::UNSAVED)) return;  // who closes it again means it
    tree()->quit = false;
    leave([this] { tree()->quit = true; });
}

// Escape always leads one step back.
void Match::handle_menu_key(int32_t key) {
    if (key == Key::NONE) return;
    if (key == Key::ESCAPE && hud && hud->overlay != MenuCard::NONE) return hud->leave_overlay();
    if (key == Key::ESCAPE && menu == Menu::START && parameter("from_title") == "1") return back_to_title();
    if (menu != Menu::PAUSE) return;
    if (key == Keys::code("pause")) set_paused(false);
    else if (key == Key::ESCAPE || key == Keys::code("menu")) close_menu();
    else if (key == 'R' && hud && hud->overlay == MenuCard::NONE) hud->request_resign();
}

bool Match::handle_input(const InputEvent &event) {
    const int32_t key = event.is_key_press() ? Keys::of(event) : int32_t(Key::NONE);
    if (menu != Menu::NONE) {
        handle_menu_key(key);
        return event.is_pointer() || event.kind == InputEvent::Kind::KEY;  // the world sees nothing under a menu
    }
    if (!orders) return false;
    if (key != Key::NONE && !Keys::held_modifier(event) && !orders->selection().units.empty())
        for (const Action action : {Action::ATTACK_MOVE, Action::PATROL, Action::EXPLORE, Action::GUARD, Action::STOP}) {
            if (key != Keys::code(name_of(action))) continue;
            activate_command(orders->request(action));
            return true;
        }
    if (placement->handle_input(event)) return true;
    if (key != Key::NONE && key == Keys::code("menu")) return open_menu(), true;
    if (key == Key::ESCAPE && !orders->armed()) return open_menu(), true;
    if (key != Key::NONE && key == Keys::code("pause")) return set_paused(!paused), true;
    return orders->handle_input(event);
}

Orders::Result Match::activate_command(const WarInput::Request &request) {
    if (!orders) return {false, "invalid_command"};
    if (request.entry.type == Action::RESIGN) return request.entry.available() ? resign_match() : orders->refuse(request.entry.reason);
    const Aim aim = kind_of(request.entry.type).aim;
    if (aim == Aim::FREE_GROUND) {  // waits for its place; the price is asked there again
        const Orders::Result result = orders->validate(request);
        if (!result.ok) return result;
        orders->disarm();
        placement->choose(request.entry.type == Action::WALL ? Placement::WALL : std::string_view(request.entry.id));
        return result;
    }
    const Orders::Result result = orders->activate(request);
    if (result.ok) placement->cancel();
    if (result.ok && aim == Aim::NOTHING) orders->disarm();
    return result;
}

Orders::Result Match::resign_match() {
    Command command;
    command.type = Action::RESIGN;
    const Verdict verdict = presentation.input_world().order(local_player, command);
    const Orders::Result result{verdict.ok(), verdict.reason, Action::RESIGN};
    orders->order_result.emit(result);
    if (result.ok) set_paused(false);
    return result;
}
