#include "ui/menus/save_lines.h"
#include "ui/menus/shell_overlays.h"
#include "ui/texts/title_strings.h"

void ShellOverlays::build_controls(Panel &card) {
    title(card, "controls");
    const std::string text = has_keys() ? hotkey_help() : std::string(TitleStrings::how_to_play_touch().text);
    const Button &back = back_button(card);
    Label &help = label(card, {{EDGE, 46}, {card.size().x - 2 * EDGE, back.rect().position.y - 58}}, text, 13, DIM);
    help.set_wrap(true);
    while (help.font_size() > 9 && help.font() &&
           float(help.font()->lines(help.text(), help.font_size(), help.size().x).size()) * help.font()->line_height(help.font_size()) >
               help.size().y)
        help.set_font_size(help.font_size() - 0.5f);
}
