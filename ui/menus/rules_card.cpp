#include "engine/ui/text_field.h"
#include "ui/menus/shell_start_menu.h"
#include "view/landscape/landscape.h"

static constexpr float HEAD = 46, PITCH = 36, NOTE = 28;  // the note stands above Back
static constexpr size_t ROWS = 8;

Point ShellStartMenu::rules_size() const {
    const float around = HEAD + 2 + NOTE + 12;
    return hud.phone ? phone_card(phone_room(0), ROWS + 1, around) : Point{380, around + PITCH * float(ROWS) + BACK};  // Back is as high as a row
}

void ShellStartMenu::build_rules(Panel &panel) {
    side_card(panel, "game_rules");
    const float pitch = hud.phone ? HudFrame::FINGER / panel.scale : PITCH, high = pitch - (hud.phone ? 2 : 4);
    const Rect back = back_place(panel), view{{EDGE, HEAD}, {panel.size().x - EDGE - 4, back.position.y - NOTE - HEAD}};
    Panel &card = scrolled_rows(panel, view, 2 + pitch * float(ROWS));
    const float width = card.size().x - 144;
    MatchSettings &match = draft->match;
    float y = 2;
    const auto row = [&](const std::string &id, std::vector<std::string> texts, int selected, std::function<void(int)> change) {
        row_name(card, {{0, y}, {140, high}}, "lobby_" + id);
        picker(card, {{144, y}, {width, high}}, "rules_" + id, std::move(texts), selected, std::move(change));
        y += pitch;
    };
    const auto texts_row = [&](const std::string &id, const char *head, const auto &values, std::string &value) {
        row(id, texts_of(head, values), Menus::place_of(values, value), [&value, &values](int index) { value = values[index]; });
    };
    constexpr const char *WILDLIFE[] = {"on", "off"};
    row("population", texts_of("pop_", Menus::POPULATION_CAPS), Menus::place_of(Menus::POPULATION_CAPS, match.population_cap),
        [&match](int index) { match.population_cap = Menus::POPULATION_CAPS[index]; });
    texts_row("resources", "res_", Menus::RESOURCE_LEVELS, match.resource_level);
    texts_row("landscape", "landscape_", Landscape::IDS, match.landscape);
    row("wildlife", texts_of("wildlife_", WILDLIFE), match.wildlife ? 0 : 1, [&match](int index) { match.wildlife = index == 0; });
    texts_row("reveal", "reveal_", MatchSettings::REVEALS, match.reveal);
    texts_row("victory", "victory_", Menus::VICTORIES, match.victory);
    texts_row("team_places", "team_places_", Menus::TEAM_PLACES, match.team_places);

    row_name(card, {{0, y}, {140, high}}, "lobby_map_code");
    TextField &code = target("rules_map_code", card.make<TextField>(Menus::map_code(match)));
    code.place({{144, y}, {width - 64, high}});
    Theme smaller = code.look();
    smaller.size = 13;  // the longest code fits
    code.theme = std::make_shared<const Theme>(smaller);
    Label &note = label(panel, {{EDGE, view.end().y}, {panel.size().x - 2 * EDGE, 18}}, "", 12, DIM);
    code.submitted.connect([this, &note](std::string text) { use_map_code(text, note); });
    lobby_button(card, {{144 + width - 58, y}, {58, high}}, "rules_map_code_use", words("map_code_use"), 14,
                 [this, &code, &note] { use_map_code(code.text(), note); });
    lobby_button(panel, back, "overlay_back", words("back"), 16, [this] { leave_overlay(); });
}

void ShellStartMenu::use_map_code(const std::string &code, Label &note) {
    if (const std::optional<Menus::MapChoice> choice = Menus::parse_map_code(code)) change([&](NewGameDraft &d) { d.set_map(*choice); });
    else note.set_text(words("map_code_invalid"));
}
