#include "engine/core/letters.h"
#include "engine/platform/page.h"
#include "engine/ui/text_field.h"
#include "net/session.h"
#include "ui/menus/shell_start_menu.h"

bool ShellStartMenu::online_offered() { return !Page::exists(); }

std::string ShellStartMenu::hosts_choice(const NetSession &session) {
    if (session.lobby.empty()) return "";
    const Value lobby(session.lobby);
    const std::string map = "map_" + lobby["map"].text();
    const int64_t size = int64_t(lobby["size"].number()), sides = int64_t(lobby["sides"].number(2));
    return Strings::format_text("online_lobby", Strings::has(map) ? Strings::text(map) : lobby["map"].text(), size, sides);
}

void ShellStartMenu::join_online() {
    if (online_card.code.size() < 4) return;
    NetSession::join_game(online_card.code);
    refresh();
}

void ShellStartMenu::build_online(Panel &card) {
    const float width = card.size().x - 2 * EDGE;
    side_card(card, "online_title");
    label(card, {{EDGE, 48}, {width, 54}}, words("online_note"), 13, DIM).set_wrap(true);
    const std::shared_ptr<NetSession> session = NetSession::current();
    const auto line = [&](float y, std::string text, float size, Colour colour) -> Label & {
        Label &made = label(card, {{EDGE, y}, {width, 40}}, std::move(text), size, colour);
        made.set_wrap(true);
        return made;
    };
    lobby_button(card, {{EDGE, card.size().y - 46}, {width, 34}}, "overlay_back", words("back"), 16, [this] { leave_overlay(); });

    if (!session || !session->active()) {
        lobby_button(card, {{EDGE, 108}, {width, 38}}, "online_host", words("online_host"), 16, [this] {
            NetSession::host_game();
            refresh();
        });
        row_name(card, {{EDGE, 162}, {130, 36}}, "online_code_hint");
        TextField &code = target("online_code", card.make<TextField>(online_card.code));
        code.place({{EDGE + 134, 162}, {170, 36}});
        code.longest = 5;
        code.hint = "ABCDE";
        code.changed.connect([this](std::string text) {
            online_card.code.clear();
            for (const char letter : text)
                if (letter != ' ') online_card.code += upper(letter);
        });
        code.submitted.connect([this](std::string) { join_online(); });
        lobby_button(card, {{EDGE + 312, 162}, {width - 312, 36}}, "online_join", words("online_join"), 16, [this] { join_online(); });
        if (!session || session->error.empty()) return;
        const std::string id = "online_error_" + session->error;
        line(212, Strings::has(id) ? words(id) : Strings::format_text("online_error_other", session->error), 13, REFUSED);
        return;
    }

    if (session->phase == NetSession::Phase::CONNECTING || session->code.empty()) {
        line(108, words("online_connecting"), 15, BRIGHT);
    } else if (session->is_host()) {
        line(108, Strings::format_text("online_room", session->code), 15, BRIGHT);
        heading(label(card, {{EDGE, 136}, {width, 48}}, session->code, 34)).set_align(Align::MIDDLE);
        const size_t guests = session->guests().size();
        line(190, guests == 0 ? words("online_waiting_guest") : Strings::format_text("online_guest_in", guests), 14, DIM);
    } else {
        line(108, Strings::format_text("online_joined", session->code), 15, BRIGHT);
        line(150, hosts_choice(*session), 14, DIM);
    }
    if (session->rtt_ms >= 0.0) line(216, std::to_string(int64_t(session->rtt_ms)) + " ms", 12, DIM);
    lobby_button(card, {{EDGE, 244}, {width, 34}}, "online_leave", words("online_leave"), 16, [this] {
        NetSession::leave_current();
        refresh();
    });
}
