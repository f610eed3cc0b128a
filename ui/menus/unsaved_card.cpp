#include "ui/menus/shell_overlays.h"

// The player wants to leave a match that couldn't be saved.
void ShellOverlays::build_unsaved(Panel &card) {
    title(card, "save_failed");
    const float width = card.size().x - 2 * EDGE;
    label(card, {{EDGE, 50}, {width, 70}}, words("unsaved_why"), 14).set_wrap(true);
    target("leave_unsaved", plaque(card, {{EDGE, 128}, {width, 38}}, words("leave_unsaved"), Plaque::DANGER)).clicked.connect([this] {
        if (MatchDriver *match = provider->driver()) match->leave_unsaved();
    });
    back_button(card);
}
