#include "player/saves.h"
#include "ui/menus/save_lines.h"
#include "ui/menus/shell_overlays.h"

void ShellOverlays::build_saves(Panel &card, bool saving) {
    title(card, saving ? "save_title" : "load_title");
    float y = 46;
    for (const Saves::Entry &save : Saves::entries(!saving)) {
        const std::string id = "slot_" + save.slot;
        std::string name = save.slot == "auto" ? words("slot_auto") : Strings::format_text("slot_n", save.slot);
        if (saving && confirm_pending == id) name = words("slot_overwrite");
        Button &row = target(id, button(card, {{EDGE, y}, {428, 46}}, name + "\n" + (save.exists() ? save_line(save) : words("slot_empty"))));
        row.set_align(Align::START);
        row.focusable = false;
        y += 52;
        if (saving) {
            row.clicked.connect([this, id, save] { press_save_slot(id, save.path, save.slot, save.exists()); });
            continue;
        }
        row.set_disabled(!save.exists());
        row.clicked.connect([this, path = save.path] {
            if (!Saves::parameters_for(path).empty()) replace_match("loading_saved", [path](MatchDriver &old) { old.load_game(path); });
        });
    }
    if (saving && !saves_card.note.empty()) label(card, {{EDGE, card.size().y - 70}, {428, 18}}, saves_card.note, 12, accent_text());
    back_button(card, card.size().y - 46, [this] {
        saves_card.note.clear();
        open_overlay(MenuCard::NONE);
    });
}

void ShellOverlays::press_save_slot(const std::string &target, const std::string &path, const std::string &slot, bool taken) {
    if (taken && confirm_pending != target) return press_confirmed(target, nullptr);
    confirm_pending.clear();
    MatchDriver *match = provider->driver();
    saves_card.note = match && match->save_game(path) ? Strings::format_text("slot_saved", slot) : words("save_failed");
    refresh();
}
