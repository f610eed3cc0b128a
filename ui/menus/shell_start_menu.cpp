#include "ui/menus/shell_start_menu.h"

#include "engine/ui/stage.h"
#include "ui/art/art_bindings.h"
#include "ui/art/cover_picture.h"
#include "ui/menus/lobby_skin.h"

// In the order of MenuCard.
const ShellStartMenu::Card &ShellStartMenu::card(MenuCard card) {
    using Menu = ShellStartMenu;
    static constexpr Card CARDS[] = {
        {"", nullptr, nullptr},
        {"start", &Menu::start_size, &Menu::build_start},
        {"pause", &Menu::pause_size, &Menu::build_pause},
        {"end", &Menu::end_size, &Menu::build_end},
        {"save", &Menu::saves_size, &Menu::build_saves},
        {"load", &Menu::saves_size, &Menu::build_saves},
        {"settings", &Menu::settings_size, &Menu::build_settings},
        {"controls", &Menu::controls_size, &Menu::build_controls},
        {"stats", &Menu::stats_size, &Menu::build_stats},
        {"keys", &Menu::keys_size, &Menu::build_keys},
        {"rules", &Menu::rules_size, &Menu::build_rules},
        {"online", &Menu::online_size, &Menu::build_online},
        {"unsaved", &Menu::unsaved_size, &Menu::build_unsaved},
    };
    static_assert(std::size(CARDS) == size_t(MenuCard::CARDS));
    return CARDS[size_t(card)];
}

std::string_view name_of(MenuCard card) { return ShellStartMenu::card(card).name; }

void ShellStartMenu::menu_changed(MenuMode menu) {
    ShellOverlays::menu_changed(menu);
    draft.reset();
    if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = menu != MenuMode::START;  // its backdrop hides the match
    if (menu != MenuMode::START) return;
    const MatchDriver *match = provider->driver();
    const std::shared_ptr<const Content> content = provider->content();
    MatchSettings last = match ? match->played() : MatchSettings();
    last.wildlife = !match || match->parameter("wildlife") != "off";  // a new game has them unless somebody says no
    draft = NewGameDraft::from(last, int32_t(Menus::offered_age_ids(content ? *content : *Content::shipped()).size()));
}

void ShellStartMenu::add_metrics(Value::Dict &metrics) const {
    ShellOverlays::add_metrics(metrics);
    const Option *size = dynamic_cast<Option *>(input_target("size")), *rival = dynamic_cast<Option *>(input_target("rival"));
    if (!draft || !size) return;
    const MatchSettings &m = draft->match;
    metrics["start_settings"] = Value::Dict{{"sides", m.sides},
                                            {"human", m.human},
                                            {"size", m.size},
                                            {"seed", std::to_string(m.seed)},
                                            {"rival", rival ? MatchSettings::STRENGTHS[rival->selected()] : "online"},
                                            {"map", m.map},
                                            {"start_age", m.start_age},
                                            {"end_age", m.end_age}};
    metrics["start_popups"] = Value::Dict{{"size", size->is_open()}, {"rival", rival && rival->is_open()}};
    metrics["start_popup_focus"] = Value::Dict{{"size", size->focused_item()}, {"rival", rival ? rival->focused_item() : -1}};
}

void ShellStartMenu::leaving() {
    if (Stage *stage = Stage::of(*this); stage && draft) stage->renderer.enabled = true;
}

Menus::Layout ShellStartMenu::start_layout() const {
    const int32_t sides = draft->match.sides;
    if (!hud.phone) return Menus::start_layout(Menus::start_wide(hud.screen), sides);
    return Menus::phone_start_layout(phone_room(0), sides);
}

void ShellStartMenu::build_backdrop(Control &to) {
    CoverPicture &picture = to.make<CoverPicture>(ArtBindings::texture(ArtBindings::MENU_BACKDROP));
    picture.name = "start_backdrop";
    picture.fill();
    swatch(to, {}, {0.03f, 0.05f, 0.04f, 0.22f}).fill();
}

std::array<int32_t, 2> ShellStartMenu::ages_of_match() const {
    return draft ? std::array<int32_t, 2>{draft->match.start_age, draft->match.end_age} : ShellOverlays::ages_of_match();
}

void ShellStartMenu::change(const std::function<void(NewGameDraft &)> &by) {
    if (!draft) return;
    by(*draft);
    refresh();
}

Option &ShellStartMenu::picker(Panel &card, Rect at, const std::string &id, std::vector<std::string> texts, int selected,
                               std::function<void(int)> change) {
    Option &list = target(id, option(card, at, std::move(texts), selected));
    list.set_font(UiTheme::body(600), at.size.x < 160 ? 13 : 15);
    if (LobbySkin::available() && (at.size.x < 145 || at.size.y < 30)) list.arrow = LobbySkin::texture("chevron_small");
    list.chosen.connect([this, change = std::move(change)](int index) {
        change(index);
        refresh();
    });
    return list;
}

Button &ShellStartMenu::lobby_button(Panel &card, Rect at, const std::string &id, std::string text, float size, std::function<void()> press) {
    Button &made = target(id, button(card, at, std::move(text)));
    made.set_font(LobbySkin::available() ? UiTheme::heading(650) : UiTheme::body(600), size);
    made.set_outline({0, 0, 0, 0.75f}, 1.5f);
    made.clicked.connect(std::move(press));
    return fit_button(made, 10);
}

Label &ShellStartMenu::row_name(Panel &card, Rect at, const std::string &id) {
    Label &name = label(card, at, words(id), at.size.y < 20 ? 12 : 14);
    if (LobbySkin::available()) LobbySkin::gold_name(name, at.size.y < 20 ? 12 : 14);
    name.set_align(Align::START, Align::MIDDLE);
    return fit(name, 9);
}

void ShellStartMenu::side_card(Panel &card, const std::string &title_id) {
    const Rect head{{16, 4}, {card.size().x - 32, 40}};
    const bool skinned = LobbySkin::available();
    if (skinned) LobbySkin::dress(card, head);
    Label &name = heading(label(card, Insets{skinned ? 44.0f : 0.0f, 0, skinned ? 44.0f : 0.0f, 0}.inside(head), words(title_id), 22));
    name.set_align(skinned ? Align::MIDDLE : Align::START, Align::MIDDLE);
}
