#include "player/saves.h"
#include "ui/menus/save_lines.h"
#include "ui/menus/shell_overlays.h"

static constexpr float SAVE_PITCH = 52;

Point ShellOverlays::saves_size() const {
    const size_t rows = overlay == MenuCard::SAVE ? 4 : Saves::entries(true).size();
    return with_back({460, 110 + SAVE_PITCH * float(rows)});
}

void ShellOverlays::build_saves(Panel &card) {
    const bool saving = overlay == MenuCard::SAVE;
    MatchDriver *match = provider->driver();
    title(card, saving ? "save_title" : "load_title");
    float y = 46;
    for (const Saves::Entry &save : Saves::entries(!saving)) {
        const std::string id = "slot_" + save.slot;
        const std::string name = confirm_pending == id ? words(saving ? "slot_overwrite" : "confirm_leave_friends") : save_name(save);
        Button &row = target(id, button(card, {{EDGE, y}, {428, 46}}, name + "\n" + (save.exists() ? save_line(save) : words("slot_empty"))));
        row.set_align(Align::START);
        row.focusable = false;
        y += SAVE_PITCH;
        if (saving) {
            row.clicked.connect([this, id, save] { press_save_slot(id, save.path, save.slot, save.exists()); });
            continue;
        }
        row.set_disabled(!save.loads());
        row.clicked.connect([this, match, id, path = save.path] {
            const auto load = [match, path] { match->load_game(path); };
            if (match && match->others_play()) press_confirmed(id, load);
            else if (match) load();
        });
    }
    if (saving && !saves_card.note.empty()) label(card, {{EDGE, y - 6}, {428, 18}}, saves_card.note, 12, accent_text());
    back_button(card);
}

void ShellOverlays::press_save_slot(const std::string &target, const std::string &path, const std::string &slot, bool taken) {
    saves_card.note.clear();
    if (taken && confirm_pending != target) return press_confirmed(target, nullptr);
    confirm_pending.clear();
    refresh();
    const auto told = [shell = Weak<ShellOverlays>(this), slot](bool saved) {
        if (!shell) return;
        shell->saves_card.note = saved ? Strings::format_text("slot_saved", slot) : shell->words("save_failed");
        shell->refresh();
    };
    if (MatchDriver *match = provider->driver()) match->save_game(path, told);
    else told(false);
}
