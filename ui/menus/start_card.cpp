#include "engine/platform/page.h"
#include "net/session.h"
#include "player/prefs.h"
#include "ui/art/art_bindings.h"
#include "ui/art/cover_picture.h"
#include "ui/menus/lobby_skin.h"
#include "ui/menus/shell_start_menu.h"
#include "ui/title/build_stamp.h"
#include "view/palette.h"

// None where nobody plays with others, or where that has failed.
static std::shared_ptr<NetSession> active_session() {
    const std::shared_ptr<NetSession> &session = NetSession::current();
    return session && session->active() ? session : nullptr;
}

void ShellStartMenu::seat_guests() {
    const std::shared_ptr<NetSession> session = active_session();
    std::map<int32_t, int32_t> seats;
    if (session && session->is_host()) {
        const int32_t people = 1 + int32_t(session->guests().size());
        if (people > draft->match.sides) draft->set_sides(people);
        seats = session->seat_plan(draft->match.sides, draft->match.human);
        seats.erase(session->you);
    }
    draft->seat_guests(seats);
}

// The painted band on which a seat's controls stand.
static void lay_band(Panel &card, Rect at, float strength) {
    const PlatePointer band = LobbySkin::available() ? LobbySkin::box("row") : nullptr;
    if (!band) return;
    Panel &under = card.make<Panel>(band);
    under.pointer = Control::Pointer::IGNORES;
    under.tint = {1, 1, 1, strength};
    under.place(at);
}

void ShellStartMenu::build_start(Panel &card) {
    const Menus::Layout layout = start_layout();
    const bool skinned = LobbySkin::available(), scrolls = layout.view.has_area();
    Rect head = layout.at("title"), below = layout.at("subtitle");
    if (skinned && layout.wide && !scrolls) head.size.x = below.size.x = card.size().x - 2 * head.position.x;
    if (skinned) LobbySkin::dress(card, head);
    Label &name = heading(label(card, skinned ? Insets{44, 0, 44, 0}.inside(head) : head, words("game_title"), skinned ? 22 : 24));
    if (skinned) name.set_align(Align::MIDDLE, Align::MIDDLE);
    if (below.has_area()) {
        Label &subtitle = label(card, below, words("game_subtitle"), 12, DIM);
        if (skinned) subtitle.set_align(Align::MIDDLE);
        subtitle.set_wrap(!layout.wide);
        if (layout.wide) fit(subtitle, 10);
    }
    Panel &rows = scrolls ? scrolled_rows(card, layout.view, layout.rows_height) : card;
    if (const std::string stamp = build_stamp(); !stamp.empty()) {
        Label &build = label(rows, layout.at("build"), Strings::format_text("build_id", stamp), 11, DIM);
        build.set_align(layout.wide ? Align::END : Align::MIDDLE);
        build.set_shortened(true);
    }
    build_match(rows, layout);
    build_seats(rows, layout);
    build_ages(rows, layout);
    build_buttons(card, layout);
}

void ShellStartMenu::build_match(Panel &card, const Menus::Layout &layout) {
    const MatchSettings &match = draft->match;
    row_name(card, layout.at("label_preset"), "preset");
    const std::string preset = Menus::preset_of(match, draft->ages);
    with_tip(picker(card, layout.at("control_preset"), "preset", texts_of("preset_", Menus::PRESETS), Menus::place_of(Menus::PRESETS, preset),
                    [this](int index) { draft->set_preset(Menus::PRESETS[index]); }),
             words("preset_note"));

    std::vector<std::string> kinds;
    for (const Menus::MapKind &map : Menus::MAPS) kinds.push_back(map.kind);
    Option &maps = picker(card, layout.at("control_map"), "map", texts_of("map_", kinds), Menus::place_of(kinds, match.map),
                          [this](int index) { draft->match.map = Menus::MAPS[index].kind; });
    with_tip(maps, words("map_choice_note"));
    Label &note = label(card, layout.at("map_note"), words("map_note_" + match.map), layout.wide ? 11 : 12, DIM);
    note.set_wrap(true);
    note.set_shortened(true);

    const Rect at = layout.at("map_picture");
    Button &frame = target("map_picture", button(card, at));
    frame.focusable = false;
    with_tip(frame, words("map_choice_note"));
    frame.clicked.connect([&maps] { maps.open(); });
    CoverPicture &picture = frame.make<CoverPicture>(ArtBindings::texture(ArtBindings::FOLDER + ("maps/" + match.map) + ".png"));
    picture.fill(4);
    if (const std::shared_ptr<Texture> arrow = LobbySkin::texture("chevron")) {
        const Point size = Point{float(arrow->width()), float(arrow->height())} * 0.5f;
        this->picture(frame, {at.size - size - Point{4, 4}, size}, arrow);
    }

    row_name(card, layout.at("label_size"), "size");
    const std::vector<int32_t> sizes = Menus::size_values(match.sides);
    picker(card, layout.at("control_size"), "size", texts_of("size_", sizes), Menus::place_of(sizes, match.size),
           [this, sizes](int index) { draft->match.size = sizes[size_t(index)]; });
}

void ShellStartMenu::build_seats(Panel &card, const Menus::Layout &layout) {
    constexpr const char *HEADS[] = {"side", "colour", "team", "level"};
    for (const char *head : HEADS) {
        Label &name = label(card, layout.at(std::string("head_") + head), words(std::string("seat_head_") + head), 12, DIM);
        if (LobbySkin::available()) LobbySkin::gold_name(name, 11, UiTheme::GOLD_DEEP.lightened(0.25f));
        if (head == HEADS[3]) with_tip(name, words("rival_note"));
    }
    const MatchSettings &match = draft->match;
    for (int32_t seat = 0; seat < match.sides; ++seat) build_seat(card, layout, seat);
    for (int32_t seat = match.sides; seat < Menus::SEAT_SLOTS; ++seat) build_open_slot(card, layout.at("slot_" + std::to_string(seat)), seat);
}

void ShellStartMenu::build_seat(Panel &card, const Menus::Layout &layout, int32_t seat) {
    const MatchSettings &match = draft->match;
    const std::string number = std::to_string(seat);
    const bool own = seat == match.human, remote = draft->guests[size_t(seat)] >= 0;
    const bool skinned = LobbySkin::available(), safe = Prefs::options()["safe_colours"].boolean();
    const Rect mark = layout.at("swatch_" + number), last = layout.at("control_level_" + number);
    lay_band(card, {{mark.position.x - 4, last.position.y - 1}, {last.end().x + 2 - mark.position.x + 4, last.size.y + 2}}, 1);
    const auto on_band = [&](Button &made) -> Button & { return skinned ? LobbySkin::on_band(made) : made; };
    const int32_t colour = match.colours[size_t(seat)];
    swatch(card, mark, Palette::at(safe ? Palette::SAFE : Palette::NORMAL, colour));

    const std::string who = remote ? words("online_seat") : Strings::format_text(own ? "seat_you" : "seat_rival", seat + 1);
    Button &name = target("seat_" + number, button(card, layout.at("seat_name_" + number), who));
    fit_button(on_band(name)).focusable = false;
    name.set_align(Align::START);
    name.set_disabled(own || remote);
    if (own || remote) name.set_inks({BRIGHT, BRIGHT, BRIGHT, BRIGHT});
    if (!own && !remote) with_tip(name, words("seat_play_here"));
    name.clicked.connect([this, seat] { change([seat](NewGameDraft &d) { d.move_player(seat); }); });

    std::vector<std::string> colours;
    for (const char *id : safe ? Menus::COLOUR_NAMES_SAFE : Menus::COLOUR_NAMES) colours.push_back(words(id));
    on_band(picker(card, layout.at("control_colour_" + number), "colour_" + number, std::move(colours), colour,
                   [this, seat](int index) { draft->set_colour(seat, index); }));

    std::vector<std::string> teams{words("team_none")};
    for (int32_t team = 1; team <= Menus::TEAM_COUNT; ++team) teams.push_back(Strings::format_text("team_n", team));
    Option &team = picker(card, layout.at("control_team_" + number), "team_" + number, std::move(teams), draft->team_choices[size_t(seat)],
                          [this, seat](int index) { draft->team_choices[size_t(seat)] = index; });
    on_band(team).set_disabled(match.sides < 3);
    with_tip(team, words("team_note"));

    if (own || remote) {
        label(card, Insets{8, 0, 4, 0}.inside(last), words(own ? "seat_level_you" : "online_seat"), 13, DIM)
            .set_align(Align::START, Align::MIDDLE);
        return;
    }
    std::vector<std::string> levels = texts_of("rival_", MatchSettings::STRENGTHS);
    if (match.sides > MatchSettings::MIN_SIDES) levels.push_back(words("seat_close"));
    const int strength = Menus::place_of(MatchSettings::STRENGTHS, match.levels[size_t(seat)]);
    Option &level = picker(card, last, "rival_" + number, std::move(levels), strength, [this, seat](int index) {
        if (index < int(std::size(MatchSettings::STRENGTHS))) draft->match.levels[size_t(seat)] = MatchSettings::STRENGTHS[index];
        else draft->close_seat(seat);
    });
    on_band(level);
    with_tip(level, Strings::format_text("rival_seat", seat + 1));
    if (!input_target("rival")) alias("rival", level);
}

void ShellStartMenu::build_open_slot(Panel &card, Rect at, int32_t seat) {
    const int32_t sides = seat + 1;
    const bool grows = sides > Menus::most_sides(draft->match.size);
    lay_band(card, {at.position - Point{4, 1}, at.size + Point{6, 2}}, 0.35f);
    Button &slot = target("open_" + std::to_string(seat), button(card, at, Strings::format_text("seat_open", sides)));
    if (LobbySkin::available()) LobbySkin::on_band(slot);
    slot.focusable = false;
    slot.set_align(Align::START);
    const Colour ink = grows ? DIM.with_alpha(0.62f) : DIM;
    slot.set_inks({ink, UiTheme::GOLD, UiTheme::GOLD, ink});
    NewGameDraft grown = *draft;
    grown.set_sides(sides);
    with_tip(slot, grows ? Strings::format_text("seat_grow_note", words("size_" + std::to_string(grown.match.size))) : words("seat_open_note"));
    slot.clicked.connect([this, sides] { change([sides](NewGameDraft &d) { d.set_sides(sides); }); });
}

void ShellStartMenu::build_ages(Panel &card, const Menus::Layout &layout) {
    const std::shared_ptr<const Content> content = provider->content() ? provider->content() : Content::shipped();
    std::vector<std::string> names;
    for (const std::string &id : Menus::offered_age_ids(*content)) names.push_back(Strings::resolve(id, content.get()));
    const int32_t first = draft->match.start_age, last = draft->match.end_age;
    const auto plaque = [&](const std::string &id, int32_t age) {
        if (const Rect at = layout.at("plaque_" + id); at.has_area()) art(card, at, ArtBindings::age_emblem(age));
    };
    row_name(card, layout.at("label_start_age"), "start_age");
    plaque("start_age", first);
    picker(card, layout.at("control_start_age"), "start_age", names, first, [this](int index) { draft->set_start_age(index); });

    row_name(card, layout.at("label_end_age"), "end_age");
    plaque("end_age", last);
    std::vector<std::string> later;
    for (const int32_t age : Menus::end_age_choices(first, draft->ages)) later.push_back(names[size_t(age)]);
    picker(card, layout.at("control_end_age"), "end_age", std::move(later), last - first,
           [this, first](int index) { draft->match.end_age = first + index; });
}

void ShellStartMenu::build_buttons(Panel &card, const Menus::Layout &layout) {
    MatchDriver *match = provider->driver();
    const std::shared_ptr<NetSession> session = active_session();
    const bool guest = session && !session->is_host();
    const std::string refusal = draft->refusal();
    std::string problem = refusal.empty() ? "" : words(refusal);
    if (guest) {
        problem = Strings::format_text("online_joined", session->code);
        if (const std::string choice = hosts_choice(*session); !choice.empty()) problem += "\n" + Strings::format_text("online_host_decides", choice);
    }
    const bool shared = problem.empty() && !layout.at("subtitle").has_area();  // on phones they have one place
    Label &reason = target("setup_reason", label(card, layout.at("reason"), shared ? words("game_subtitle") : std::move(problem), 12,
                                                 shared ? DIM : REFUSED));
    reason.set_wrap(true);

    with_tip(lobby_button(card, layout.at("tech_tree"), "setup_tech_tree", words("tech_tree"), 15, [this] { open_tech_tree(); }),
             words("tech_tree_tip"));
    with_tip(lobby_button(card, layout.at("rules"), "rules", words("game_rules"), 15, [this] { open_overlay(MenuCard::RULES); }),
             words("game_rules_note"));
    if (match && match->parameter("from_title") == "1")
        lobby_button(card, layout.at("back"), "back", words("back"), 15, [match] { match->back_to_title(); });

    Rect at = layout.at("start");
    if (online_offered()) {
        lobby_button(card, {at.position, {118, at.size.y}}, "online", session && !session->code.empty() ? session->code : words("online"),
                     16, [this] { open_overlay(MenuCard::ONLINE); });
        at = {at.position + Point{124, 0}, at.size - Point{124, 0}};
    }
    Button &start = target("start", button(card, at, words("start")));
    start.set_font(UiTheme::body(600), 18);
    if (LobbySkin::available()) LobbySkin::primary(start);
    else dress_plaque(start, Plaque::PRIMARY);
    fit_button(start);
    start.set_disabled(!refusal.empty() || guest);
    start.clicked.connect([this] { press_start(); });

    if (!session || guest) return;
    const MatchSettings &m = draft->match;
    session->publish_lobby({{"map", m.map}, {"size", m.size}, {"sides", m.sides}, {"start_age", m.start_age}, {"end_age", m.end_age}});
}

void ShellStartMenu::press_start() {
    if (!draft || !draft->refusal().empty()) return;
    const Value::Dict chosen = draft->parameters();
    Prefs::set_choices(chosen);
    replace_match("loading_match", [chosen, session = active_session()](MatchDriver &match) {
        Value::Dict shared;
        if (session && session == NetSession::current()) {
            if (session->is_host()) shared = session->start(chosen);
            if (shared.empty()) NetSession::leave_current();  // nobody has come
        }
        match.start_match(shared.empty() ? chosen : shared);
    });
}
