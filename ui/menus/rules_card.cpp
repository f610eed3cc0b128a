#include "engine/ui/text_field.h"
#include "ui/menus/shell_start_menu.h"
#include "view/landscape/landscape.h"

void ShellStartMenu::build_rules(Panel &card) {
    constexpr float PITCH = 36;
    side_card(card, "game_rules");
    MatchSettings &match = draft->match;
    float y = 48;
    const auto row = [&](const std::string &id, std::vector<std::string> texts, int selected, std::function<void(int)> change) {
        row_name(card, {{EDGE, y}, {140, 32}}, "lobby_" + id);
        picker(card, {{EDGE + 144, y}, {204, 32}}, "rules_" + id, std::move(texts), selected, std::move(change));
        y += PITCH;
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

    row_name(card, {{EDGE, y}, {140, 32}}, "lobby_map_code");
    TextField &code = target("rules_map_code", card.make<TextField>(Menus::map_code(match)));
    code.place({{EDGE + 144, y}, {140, 32}});
    Theme smaller = code.look();
    smaller.size = 13;  // the longest code fits
    code.theme = std::make_shared<const Theme>(smaller);
    Label &note = label(card, {{EDGE, y + 34}, {card.size().x - 2 * EDGE, 18}}, "", 12, DIM);
    code.submitted.connect([this, &note](std::string text) { use_map_code(text, note); });
    lobby_button(card, {{EDGE + 290, y}, {58, 32}}, "rules_map_code_use", words("map_code_use"), 14,
                 [this, &code, &note] { use_map_code(code.text(), note); });
    lobby_button(card, {{EDGE, card.size().y - 46}, {card.size().x - 2 * EDGE, 34}}, "overlay_back", words("back"), 16,
                 [this] { open_overlay(MenuCard::NONE); });
}

void ShellStartMenu::use_map_code(const std::string &code, Label &note) {
    if (const std::optional<Menus::MapChoice> choice = Menus::parse_map_code(code)) change([&](NewGameDraft &d) { d.set_map(*choice); });
    else note.set_text(words("map_code_invalid"));
}
