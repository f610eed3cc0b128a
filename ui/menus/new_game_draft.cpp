#include "ui/menus/new_game_draft.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/setup/match_parameters.h"
#include "ui/texts/strings.h"
#include "view/landscape/landscape.h"

using Seats = std::vector<int32_t>;

static bool is_colour(int32_t index) { return index >= 0 && index < MatchSettings::COLOURS; }
static int32_t free_colour(const Seats &taken) {
    int32_t colour = 0;
    while (std::count(taken.begin(), taken.end(), colour)) ++colour;
    return colour;
}

// What is given when it fits, else a colour for each seat in their order, with the player's own where he wants it.
static Seats colours_of(const MatchSettings &s) {
    const auto once = [&](int32_t colour) { return is_colour(colour) && std::count(s.colours.begin(), s.colours.end(), colour) == 1; };
    if (int32_t(s.colours.size()) == s.sides && std::all_of(s.colours.begin(), s.colours.end(), once)) return s.colours;
    Seats colours;
    for (int32_t seat = 0; seat < s.sides; ++seat) colours.push_back(seat);
    if (is_colour(s.colour)) {
        if (s.colour < s.sides) colours[size_t(s.colour)] = s.human;
        colours[size_t(s.human)] = s.colour;
    }
    return colours;
}

static int32_t team_preset(const Seats &teams, int32_t sides) {
    const std::vector<Menus::TeamPreset> presets = Menus::team_presets(sides);
    for (size_t i = 0; i < presets.size(); ++i)
        if (presets[i].teams == teams) return int32_t(i);
    return 0;
}

NewGameDraft NewGameDraft::from(const MatchSettings &last, int32_t ages) {
    NewGameDraft draft{last, {}, ages, {}};
    MatchSettings &m = draft.match;
    m.sides = std::clamp(last.sides, MatchSettings::MIN_SIDES, MatchSettings::MAX_SIDES);
    m.human = std::clamp(last.human, 0, m.sides - 1);
    m.start_age = std::clamp(last.start_age, 0, std::max(0, ages - 1));
    m.end_age = std::clamp(last.end_age, m.start_age, std::max(0, ages - 1));
    m.levels = Menus::carry_levels(last.levels, m.human, m.sides, m.human);
    m.map_version = MatchSettings::MAP_VERSION;
    const auto known = [&](const Menus::MapKind &kind) { return m.map == kind.kind; };
    if (std::none_of(std::begin(Menus::MAPS), std::end(Menus::MAPS), known)) m.map = "continental";
    const Seats sizes = Menus::size_values(m.sides);
    if (!contains(sizes, m.size)) m.size = sizes.front();
    m.population_cap = Menus::snap_population_cap(m.population_cap);
    m.landscape = Landscape::id_of(last.landscape);
    m.humans.clear();
    m.map_data.clear();
    m.personalities.clear();
    m.colours = colours_of(m);
    m.colour = m.colours[size_t(m.human)];
    draft.team_choices = Menus::seats_from_teams(last.teams, m.sides);
    return draft;
}

void NewGameDraft::set_preset(std::string_view id) {
    const std::optional<Menus::Preset> preset = Menus::preset_values(id, ages);
    if (!preset) return;
    match.start_age = preset->start_age;
    match.end_age = preset->end_age;
    match.resource_level = preset->resource_level;
    match.population_cap = preset->population_cap;
}

void NewGameDraft::set_start_age(int32_t age) {
    match.start_age = age;
    match.end_age = std::max(match.end_age, age);
}

void NewGameDraft::move_player(int32_t seat) {
    match.levels = Menus::carry_levels(match.levels, match.human, match.sides, seat);
    match.human = seat;
    match.colour = match.colours[size_t(seat)];
}

void NewGameDraft::set_colour(int32_t seat, int32_t colour) {
    Seats &colours = match.colours;
    const auto owner = std::find(colours.begin(), colours.end(), colour);
    if (owner != colours.end()) *owner = colours[size_t(seat)];
    colours[size_t(seat)] = colour;
    match.colour = colours[size_t(match.human)];
}

void NewGameDraft::close_seat(int32_t seat) {
    if (match.sides <= MatchSettings::MIN_SIDES || seat == match.human) return;
    match.colours.erase(match.colours.begin() + seat);
    match.levels.erase(match.levels.begin() + seat);
    team_choices.erase(team_choices.begin() + seat);
    match.human -= match.human > seat;
    if (--match.sides == 2) team_choices = {0, 0};  // two allies would have won at once
}

void NewGameDraft::set_sides(int32_t sides) {
    sides = std::clamp(sides, MatchSettings::MIN_SIDES, MatchSettings::MAX_SIDES);
    const int32_t human = std::min(match.human, sides - 1);
    match.levels = Menus::carry_levels(match.levels, match.human, sides, human);
    match.human = human;
    match.sides = sides;
    match.colours.resize(std::min(match.colours.size(), size_t(sides)));
    while (int32_t(match.colours.size()) < sides) match.colours.push_back(free_colour(match.colours));
    match.colour = match.colours[size_t(human)];
    team_choices.resize(size_t(sides), 0);
    const Seats sizes = Menus::size_values(sides);
    if (contains(sizes, match.size)) return;
    const auto larger = std::find_if(sizes.begin(), sizes.end(), [&](int32_t size) { return size >= match.size; });
    if (larger != sizes.end()) match.size = *larger;
}

void NewGameDraft::set_map(const Menus::MapChoice &choice) {
    const int32_t preset = team_preset(settings().teams, match.sides);
    const int32_t human = std::min(match.human, choice.sides - 1);
    match.levels = Menus::carry_levels(match.levels, match.human, choice.sides, human);
    match.human = human;
    match.sides = choice.sides;
    match.map = choice.map;
    match.size = choice.size;
    match.seed = choice.seed;
    match.colours.clear();
    match.colours = colours_of(match);
    const std::vector<Menus::TeamPreset> presets = Menus::team_presets(choice.sides);
    team_choices = Menus::seats_from_teams(presets[std::min(size_t(preset), presets.size() - 1)].teams, choice.sides);
}

void NewGameDraft::seat_guests(const std::map<int32_t, int32_t> &seats) {
    guests.resize(size_t(match.sides), -1);
    for (const auto &[guest, seat] : seats) {
        const auto before = std::find(guests.begin(), guests.end(), guest);
        if (before == guests.end()) continue;
        const size_t from = size_t(before - guests.begin()), to = size_t(seat);
        std::swap(guests[from], guests[to]);
        std::swap(match.colours[from], match.colours[to]);
        std::swap(match.levels[from], match.levels[to]);
        std::swap(team_choices[from], team_choices[to]);
    }
    match.colour = match.colours[size_t(match.human)];
    std::fill(guests.begin(), guests.end(), -1);
    for (const auto &[guest, seat] : seats) {
        guests[size_t(seat)] = guest;
        match.levels[size_t(seat)] = "standard";  // of the rival who plays on when the match is loaded alone
    }
}

MatchSettings NewGameDraft::settings() const {
    MatchSettings s = match;
    s.teams = Menus::teams_from_seats(team_choices, s.sides);
    s.humans = {s.human};
    return s;
}

std::string NewGameDraft::refusal() const {
    const std::string reason(settings().validate(ages).reason);
    return reason.empty() || !Strings::has(reason + "_reason") ? reason : reason + "_reason";
}

Value::Dict NewGameDraft::parameters() const {
    const MatchSettings s = settings();
    const auto list = [](const auto &values) { return Value::List(values.begin(), values.end()); };
    return {{"sides", s.sides},
            {"human", s.human},
            {"levels", list(s.levels)},
            {"map", s.map},
            {"map_version", s.map_version},
            {"size", s.size},
            {"seed", s.seed},
            {"bonus", s.bonus},
            {"start_age", s.start_age},
            {"end_age", s.end_age},
            {"population_cap", s.population_cap},
            {"resource_level", s.resource_level},
            {"reveal", s.reveal},
            {"victory", s.victory},
            {"colour", s.colour},
            {"colours", list(s.colours)},
            {"teams", list(s.teams)},
            {"team_preset", team_preset(s.teams, s.sides)},
            {"landscape", s.landscape},
            {"wildlife", s.wildlife ? "on" : "off"},
            {"team_places", s.team_places}};
}
