#include <cmath>

#include "ui/hud/shell_hud.h"

void ShellHud::build_tribute(Panel &card) {
    if (!tribute_open()) return;
    const HudTribute &tribute = *snapshot->tribute;
    constexpr float FOOT = 32;
    const float s = hud.scale, head = 82 + hud.taller, pitch = hud.taller > 0 ? std::max(48.0f, HudFrame::FINGER / s) : 48;
    const float width = 180 + 5 * pitch, row = 38 + hud.taller, rows = row * float(tribute.seats.size());
    const float height = std::min(head + rows + FOOT, (hud.screen.y - hud.tribute_top - 8) / s);
    show_panel(TRIBUTE, {{(hud.screen.x - width * s) / 2, hud.tribute_top}, {width, height}, s});

    heading(label(card, {{16, 10}, {300, 26}}, words("tribute"), 18));
    const float corner = std::min(26 + hud.taller, 44.0f);
    Button &close = target("tribute_close", button(card, {{width - 12 - corner, 10}, {corner, corner}}, words("cancel_mark")));
    close.tooltip = words("close");
    close.clicked.connect([this] { intent({.action = HudIntent::TRIBUTE_OPEN}); });

    label(card, {{16, 47 + hud.taller / 2}, {150, 20}}, words("tribute_amount"), 13, DIM);
    float x = 176;
    for (const int32_t amount : {100, 500}) {
        Button &choice = target("tribute_amount_" + std::to_string(amount), button(card, {{x, 43}, {64, 28 + hud.taller}}, std::to_string(amount)));
        choice.set_down(amount == tribute_card.amount);
        choice.clicked.connect([this, amount] {
            tribute_card.amount = amount;
            rebuild(TRIBUTE);
        });
        x += 70;
    }

    const int64_t cost = int64_t(std::round(tribute_card.amount * (1.0 + tribute.fee)));
    Panel &list = scrolled_rows(card, {{0, head}, {width - 4, height - head - FOOT}}, rows);
    float y = 0;
    for (const HudTribute::Seat &to : tribute.seats) {
        const int32_t seat = to.seat;
        swatch(list, {{16, y + 5}, {8, row - 16}}, to.colour);
        const std::string name = Strings::format_text("seat_rival", seat + 1);
        label(list, {{32, y}, {136, row - 6}}, to.ally ? name + words("separator") + words("tribute_ally") : name, 13)
            .set_align(Align::START, Align::MIDDLE);
        for (int32_t i = 0; i < RESOURCES; ++i) {
            const std::string id = RESOURCE_NAMES[i];
            Button &send = target("tribute_" + std::to_string(seat) + "_" + id, button(list, {{166 + pitch * float(i), y}, {pitch - 4, row - 6}}));
            glyph(send, {{pitch / 2 - 13, row / 2 - 14}, {22, 22}}, id, RESOURCE_COLOURS[i]);
            send.tooltip = Strings::format_text("tribute_tip", tribute_card.amount, words(id), seat + 1, cost);
            send.clicked.connect(
                [this, seat, i] { intent({.action = HudIntent::TRIBUTE, .seat = seat, .resource = i, .amount = double(tribute_card.amount)}); });
        }
        y += row;
    }
    // Below: what a gift costs, or why the last one was refused.
    const std::string note = Strings::format_text("tribute_note", tribute_card.amount, cost, int64_t(std::round(tribute.fee * 100)));
    Label &foot = target("tribute_note", label(card, {{16, height - FOOT + 6}, {width - 32, 18}}, "", 12));
    keep([this, &foot, note](const HudSnapshot &s) {
        const std::string line = s.reason.empty() ? note : words(s.reason);
        if (foot.text() == line) return;
        foot.set_text(line);
        foot.set_colour(s.reason.empty() ? DIM : SHORT);
    });
}
