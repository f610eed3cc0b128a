// Plays the game by lines from standard input, with the events that a mouse and a keyboard would send. Time stands still
// between the lines and nothing is drawn until a picture is asked for, so an hour of play takes minutes, and whoever
// plays may think as long as he likes. Takes the game's own parameters:
//   mkfifo hands; SDL_VIDEODRIVER=offscreen by_hand --width=1280 --height=720 < hands & exec 3> hands; echo "list" >&3
//
//   wait SECONDS                       the game goes on for so long
//   click X Y [left|right|middle]      double X Y      move X Y      wheel NOTCHES (above 0 is away from the player)
//   drag X1 Y1 X2 Y2 [button]          down X Y [button], up X Y [button]: to look at what is seen in between
//   tap X Y      long X Y      swipe X1 Y1 X2 Y2      box X1 Y1 X2 Y2 (a long press that moves): a finger; needs --phone
//   press TEXT                         clicks the control that shows this text, has this name or is explained so; a fault
//                                      when there is none, or it is covered or scrolled out of sight
//   key NAME                           as on the keys' page: "key B", "key Escape"; "hold Shift" and "let Shift"
//   type TEXT
//   picture FILE                       a PNG of what is seen now
//   film FOLDER FRAMES [RATE]          the next frames at so many a second, usually 60: 000.png, 001.png...
//   list                               what may be read and pressed, with its place
//   around                             who and what of the match may be pressed now, with its place
//   thumbs                             the buttons that a finger misses which comes down a little beside their middle
//   lead LEVEL                         a rival of this level, say "hard", leads your side, too; "lead none" takes it back
//   turbo STEPS                        so many steps of the match in each frame; 0 is the usual pace
// Each line is answered by one that begins with "done" or "fault". With --live the game goes on between the lines by the
// clock on the wall: for matches with friends, who wouldn't wait. With --phone the window is that of a phone, say
// --width=844 --height=390, "press" taps, and "down" and "up" are a finger's.
#include <SDL.h>
#include <poll.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <sstream>

#include "ai/rival_tables.h"
#include "boot/boot.h"
#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/option.h"
#include "engine/ui/scroll.h"
#include "engine/ui/stage.h"
#include "engine/ui/text_field.h"
#include "play/match.h"
#include "player/device.h"
#include "player/launch.h"

static constexpr int64_t FRAME = 50000;  // microseconds
static constexpr double LONG_PRESS = 0.5;  // seconds

// The game's own clock: it goes on by frames, however long they take.
static int64_t clock_now = 1000000;
int64_t microseconds() { return clock_now; }

class Hands {
public:
    Hands(Stage &stage, bool live) : stage(stage), live(live) {}
    bool draws = true;

    void wait(double seconds) {
        int64_t left = int64_t(seconds * 1e6);
        do frame(FRAME);
        while ((left -= FRAME) > 0 && !stage.quit);
    }

    bool film(const std::string &folder, int frames, int rate) {
        for (int i = 0; i < frames; ++i) {
            frame(1000000 / rate);
            char name[24];
            std::snprintf(name, sizeof name, "/%03d.png", i);
            if (!write_file(folder + name, stage.picture().png())) return false;
        }
        return true;
    }

    void move(int x, int y) {
        SDL_WarpMouseInWindow(SDL_GetWindowFromID(1), x, y);
        wait(0);
    }

    void button(int x, int y, const std::string &name, bool pressed, int clicks = 1) {
        SDL_Event event{};
        event.type = pressed ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        event.button.button = name == "right" ? SDL_BUTTON_RIGHT : name == "middle" ? SDL_BUTTON_MIDDLE : SDL_BUTTON_LEFT;
        event.button.clicks = uint8_t(clicks);
        event.button.x = x;
        event.button.y = y;
        SDL_PushEvent(&event);
        wait(0);
    }

    void click(int x, int y, const std::string &name) {
        move(x, y);
        button(x, y, name, true);
        button(x, y, name, false);
    }

    void drag(int x, int y, int to_x, int to_y, const std::string &name) {
        move(x, y);
        button(x, y, name, true);
        for (int i = 1; i <= 5; ++i) {
            SDL_Event event{};
            event.type = SDL_MOUSEMOTION;
            event.motion.x = x + (to_x - x) * i / 5;
            event.motion.y = y + (to_y - y) * i / 5;
            event.motion.xrel = (to_x - x) / 5;
            event.motion.yrel = (to_y - y) / 5;
            event.motion.state = name == "right" ? SDL_BUTTON_RMASK : name == "middle" ? SDL_BUTTON_MMASK : SDL_BUTTON_LMASK;
            SDL_PushEvent(&event);
            wait(0);
        }
        button(to_x, to_y, name, false);
        move(to_x, to_y);
    }

    void touch(SDL_EventType type, Point at) {
        const Point share = at / stage.window.size();
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = 1;
        event.tfinger.x = share.x;
        event.tfinger.y = share.y;
        SDL_PushEvent(&event);
        wait(0);
    }

    // Down at the first point, still for a while, and up at the second.
    void finger(Point from, Point to, double still = 0.0) {
        touch(SDL_FINGERDOWN, from);
        if (still > 0.0) wait(still);
        for (int i = 1; i <= 5 && from != to; ++i) touch(SDL_FINGERMOTION, from + (to - from) * (float(i) / 5));
        touch(SDL_FINGERUP, to);
    }

    void wheel(float notches) {
        SDL_Event event{};
        event.type = SDL_MOUSEWHEEL;
        event.wheel.preciseY = notches;
        SDL_PushEvent(&event);
        wait(0);
    }

    bool key(const std::string &name, bool pressed) {
        const SDL_Keycode code = SDL_GetKeyFromName(name == "Shift" || name == "Ctrl" || name == "Alt" ? ("Left " + name).c_str() : name.c_str());
        if (code == SDLK_UNKNOWN) return false;
        const int flag = code == SDLK_LSHIFT ? KMOD_LSHIFT : code == SDLK_LCTRL ? KMOD_LCTRL : code == SDLK_LALT ? KMOD_LALT : 0;
        SDL_SetModState(SDL_Keymod(pressed ? SDL_GetModState() | flag : SDL_GetModState() & ~flag));
        SDL_Event event{};
        event.type = pressed ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.sym = code;
        event.key.keysym.scancode = SDL_GetScancodeFromKey(code);
        event.key.keysym.mod = uint16_t(SDL_GetModState());
        SDL_PushEvent(&event);
        wait(0);
        return true;
    }

    void type(const std::string &text) {
        for (size_t at = 0; at < text.size(); at += SDL_TEXTINPUTEVENT_TEXT_SIZE / 2) {
            SDL_Event event{};
            event.type = SDL_TEXTINPUT;
            text.copy(event.text.text, SDL_TEXTINPUTEVENT_TEXT_SIZE / 2, at);
            SDL_PushEvent(&event);
            wait(0);
        }
    }

    bool press(const std::string &text) {
        stage.interface.arrange();
        const Control *called = nullptr, *explained = nullptr;
        each(stage.root(), [&](const Control &control, const std::string &shown) {
            if (control.pointer != Control::Pointer::STOPS) return;
            if (shown == text || control.name == text) called = &control;  // the last one: an open list lies over the rest
            else if (!explained && control.tooltip.starts_with(text)) explained = &control;
        });
        const Control *found = called ? called : explained;
        if (!found) return false;
        const Point middle = found->on_screen().centre();
        const Node *under = stage.interface.at(middle);
        while (under && under != found) under = under->parent();
        if (!under) return false;
        if (Device::has_touchscreen(stage.window)) finger(middle, middle);
        else click(int(middle.x), int(middle.y), "left");
        return true;
    }

    bool lead(const std::string &level) {
        Match *match = stage.root().find<Match>();
        if (!match || match->net) return false;  // the others' machines wouldn't hear of its orders
        // "Hard" would lead without any of its level's numbers.
        if (level != "none" && RivalTables::levels()[level].is_null()) return false;
        match->end_running_step();
        std::erase_if(match->rivals.seats, [&](const RivalTurn::Seat &seat) { return seat.player == match->local_player; });
        if (level == "none") return true;
        RivalSeat seat;
        seat.player = match->local_player;
        seat.level = level;
        seat.map = match->settings.map;
        seat.start_age = match->settings.start_age;
        match->rivals.join(seat.player, make_rival(seat, match->content));
        return true;
    }

    bool pace(int steps) {
        Match *match = stage.root().find<Match>();
        if (match) match->turbo = steps;
        return match;
    }

    void list() {
        stage.interface.arrange();
        each(stage.root(), [&](const Control &control, const std::string &shown) {
            const bool picture = control.pointer == Control::Pointer::STOPS && !control.disabled && !control.name.empty();
            if (shown.empty() && control.tooltip.empty() && !picture) return;
            const Rect at = control.on_screen();
            std::printf("%4.0f %4.0f %4.0f %4.0f  %s%s%s%s%s\n", at.position.x, at.position.y, at.size.x, at.size.y,
                        dynamic_cast<const Label *>(&control) ? ""
                        : control.disabled                    ? "(grey) "
                                                              : "* ",
                        shown.c_str(), control.tooltip.empty() ? "" : "  | ", control.tooltip.c_str(),
                        control.name.empty() ? "" : ("  [" + control.name + "]").c_str());
        });
    }

    bool around() {
        constexpr float STEP = 10, PATCH = 60;  // pixels
        constexpr const char *SITES[] = {"forage", "herd", "fish", "stone", "gold", "iron"};
        const Match *match = stage.root().find<Match>();
        if (!match || !match->orders) return false;
        std::map<std::pair<PickResult::Kind, int32_t>, std::vector<Point>> found;
        for (Point at; at.y < stage.window.size().y; at.y += STEP)
            for (at.x = 0; at.x < stage.window.size().x; at.x += STEP)
                if (!stage.interface.covers(at) && !dynamic_cast<const Button *>(stage.interface.under_finger(at))) {
                    const PickResult under = match->orders->pick(at);
                    const int32_t patch = int32_t(at.y / PATCH) * 1000 + int32_t(at.x / PATCH);  // woods are large
                    if (under.kind != PickResult::Kind::NONE)
                        found[{under.kind, under.kind == PickResult::Kind::FOREST ? patch : under.slot}].push_back(at);
                }
        const Snapshot &now = *match->current;
        const auto named = [](const Content::Table &table, int32_t type) { return type < 0 ? "?" : table.ids[size_t(type)].c_str(); };
        for (const auto &[what, places] : found) {
            const auto &[kind, slot] = what;
            const Point at = places[places.size() / 2];
            std::printf("%4.0f %4.0f  ", at.x, at.y);
            if (kind == PickResult::Kind::FOREST) std::printf("forest\n");
            else if (kind == PickResult::Kind::SITE) std::printf("site %s\n", SITES[now.match.site_kind[size_t(slot)]]);
            else if (kind == PickResult::Kind::UNIT)
                std::printf("unit %s of %d\n", named(match->content->units(), now.type[size_t(slot)]), now.owner[size_t(slot)]);
            else std::printf("building %s of %d\n", named(match->content->buildings(), now.buildings.type[size_t(slot)]), now.buildings.owner[size_t(slot)]);
        }
        return true;
    }

    void thumbs() {
        constexpr float ASIDE = 17;  // points: hardly anybody comes down farther off
        stage.interface.arrange();
        each(stage.root(), [&](const Control &control, const std::string &shown) {
            const Rect area = control.on_screen();
            const auto hits = [&](Point way) {
                const Point finger = area.centre() + way * (ASIDE * stage.window.pixel_ratio());
                const Node *under = stage.interface.under_finger(finger);
                while (under && under != &control) under = under->parent();
                return under || !Rect{{}, stage.window.size()}.contains(finger);
            };
            if (!dynamic_cast<const Button *>(&control) || control.disabled || !hits({}) || is_cut(control)) return;
            std::string missed;
            for (const auto &[name, way] : {std::pair{" left", Point{-1, 0}}, {" right", Point{1, 0}}, {" above", Point{0, -1}}, {" below", Point{0, 1}}})
                if (!hits(way)) missed += name;
            if (!missed.empty())
                std::printf("%4.0f x %2.0f  %s [%s] missed%s\n", area.size.x, area.size.y, shown.c_str(), control.name.c_str(), missed.c_str());
        });
    }

private:
    void frame(int64_t length) {
        clock_now += length;
        while (live && int64_t(SDL_GetTicks64()) * 1000 < clock_now) SDL_Delay(1);
        stage.draws = draws;
        stage.run_frame(double(length) * 1e-6);
        if (!draws) stage.drawn.emit();  // work behind a card waits until the card was seen
    }

    static bool is_cut(const Control &control) {  // by the edge of the list that it stands in
        const Rect area = control.on_screen();
        for (const Node *at = control.parent(); at; at = at->parent())
            if (const auto *list = dynamic_cast<const Scroll *>(at)) return !list->on_screen().contains(area.position) || !list->on_screen().contains(area.end());
        return false;
    }

    template <class Visit> void each(const Node &from, const Visit &visit) {
        if (const auto *layer = dynamic_cast<const Layer *>(&from); layer && !layer->visible) return;
        if (const auto *control = dynamic_cast<const Control *>(&from)) {
            if (!control->visible) return;
            const auto *button = dynamic_cast<const Button *>(control);
            const auto *label = dynamic_cast<const Label *>(control);
            const auto *field = dynamic_cast<const TextField *>(control);
            visit(*control, button ? button->text() : label ? label->text() : field ? field->text() : "");
        }
        for (const auto &child : from.children()) each(*child, visit);
    }

    Stage &stage;
    const bool live;
};

static bool obey(Hands &hands, Stage &stage, const std::string &line) {
    std::istringstream words(line);
    std::string what, name;
    int x = 0, y = 0, to_x = 0, to_y = 0;
    words >> what;
    if (what == "wait") {
        double seconds = 0;
        words >> seconds;
        hands.wait(seconds);
    } else if (what == "click") {
        words >> x >> y >> name;
        hands.click(x, y, name);
    } else if (what == "double") {
        words >> x >> y;
        hands.click(x, y, "left");
        hands.button(x, y, "left", true, 2);
        hands.button(x, y, "left", false, 2);
    } else if (what == "move") {
        words >> x >> y;
        hands.move(x, y);
    } else if (what == "tap" || what == "long") {
        words >> x >> y;
        hands.finger({float(x), float(y)}, {float(x), float(y)}, what == "long" ? LONG_PRESS : 0.0);
    } else if (what == "swipe" || what == "box") {
        words >> x >> y >> to_x >> to_y;
        hands.finger({float(x), float(y)}, {float(to_x), float(to_y)}, what == "box" ? LONG_PRESS : 0.0);
    } else if (what == "drag") {
        words >> x >> y >> to_x >> to_y >> name;
        hands.drag(x, y, to_x, to_y, name);
    } else if (what == "down" || what == "up") {
        words >> x >> y >> name;
        if (Device::has_touchscreen(stage.window)) return hands.touch(what == "down" ? SDL_FINGERDOWN : SDL_FINGERUP, {float(x), float(y)}), true;
        hands.move(x, y);
        hands.button(x, y, name, what == "down");
    } else if (what == "wheel") {
        float notches = 0;
        words >> notches;
        hands.wheel(notches);
    } else if (what == "film") {
        words >> name >> x;
        return hands.film(name, x, words >> y && y > 0 ? y : 60);
    } else if (what == "turbo") {
        words >> x;
        return hands.pace(x);
    } else if (what == "list") {
        hands.list();
    } else if (what == "around") {
        return hands.around();
    } else if (what == "thumbs") {
        hands.thumbs();
    } else {
        std::getline(words >> std::ws, name);
        if (what == "press") return hands.press(name);
        if (what == "lead") return hands.lead(name);
        if (what == "key") return hands.key(name, true) && hands.key(name, false);
        if (what == "hold" || what == "let") return hands.key(name, what == "hold");
        if (what != "picture") return what == "type" && (hands.type(name), true);
        hands.draws = true;
        hands.wait(0.1);
        hands.draws = false;
        return write_file(name, stage.picture().png());
    }
    return !words.fail() || words.eof();
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    const Value::Dict parameters = Launch::requested_parameters();
    Window::Options options;
    options.width = Launch::number(parameters, "width", options.width);
    options.height = Launch::number(parameters, "height", options.height);
    if (Launch::has_flag("--phone")) Device::forced_profile = "android";
    Window window(options);
    {
        Stage stage(window);
        stage.root().make<Boot>();
        const bool live = Launch::has_flag("--live");
        clock_now += live ? int64_t(SDL_GetTicks64()) * 1000 : 0;
        Hands hands(stage, live);
        hands.wait(1.0);
        hands.draws = false;
        std::setvbuf(stdin, nullptr, _IONBF, 0);  // what is read ahead can't be waited for
        const auto next = [&](std::string &line) {
            for (pollfd input{0, POLLIN, 0}; live && !stage.quit && poll(&input, 1, 0) == 0;) hands.wait(0);
            return !stage.quit && std::getline(std::cin, line);
        };
        for (std::string line; next(line);) {
            std::printf("%s %s\n", obey(hands, stage, line) ? "done" : "fault", line.c_str());
            std::fflush(stdout);
        }
    }
    Card::end();
}
