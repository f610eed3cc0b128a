#include "ui/menus/menus.h"

#include <cstdio>

#include "engine/core/letters.h"
#include "mapgen/v2_maps.h"

std::string Menus::clock_text(int64_t seconds) {
    const int64_t t = std::max<int64_t>(0, seconds);
    char text[40];
    if (t >= 3600) std::snprintf(text, sizeof text, "%d:%02d:%02d", int(t / 3600), int(t / 60 % 60), int(t % 60));
    else std::snprintf(text, sizeof text, "%d:%02d", int(t / 60), int(t % 60));
    return text;
}

std::string Menus::map_code(const MatchSettings &s) {
    std::string code = "CO";
    for (const MapKind &row : MAPS)
        if (s.map == row.kind) code = row.code;
    return code + std::to_string(s.size) + "-" + std::to_string(s.sides) + "-" + std::to_string(s.seed);
}

std::optional<Menus::MapChoice> Menus::parse_map_code(std::string_view given) {
    const std::vector<std::string> parts = ::parts(capitals(std::string(trimmed(given))), '-');
    if (parts.size() != 3 || parts[0].size() < 5) return std::nullopt;

    MapChoice choice;
    for (const MapKind &row : MAPS)
        if (parts[0].starts_with(row.code)) choice.map = row.kind;
    const std::optional<int64_t> size = whole_number(parts[0].substr(2)), sides = whole_number(parts[1]), seed = whole_number(parts[2]);
    if (choice.map.empty() || !size || !sides || !seed || parts[2].size() > 10 || parts[2][0] == '+') return std::nullopt;
    if (*size > 10000 || *sides > MatchSettings::MAX_SIDES || *size < 0 || *sides < 0) return std::nullopt;
    if (!V2Maps::supports(int32_t(*size), int32_t(*sides)) || *seed > INT32_MAX) return std::nullopt;
    choice.size = int32_t(*size);
    choice.sides = int32_t(*sides);
    choice.seed = *seed;
    return choice;
}

std::vector<int32_t> Menus::size_values(int32_t sides) {
    std::vector<int32_t> sizes;
    for (const int32_t size : V2Maps::SIZES)
        if (V2Maps::supports(size, sides)) sizes.push_back(size);
    return sizes;
}

int32_t Menus::most_sides(int32_t size) {
    int32_t most = MatchSettings::MIN_SIDES;
    for (int32_t sides = MatchSettings::MIN_SIDES; sides <= MatchSettings::MAX_SIDES; ++sides)
        if (V2Maps::supports(size, sides)) most = sides;
    return most;
}

int32_t Menus::snap_population_cap(int32_t value) { return place_of(POPULATION_CAPS, value) >= 0 ? value : 150; }

std::optional<Menus::Preset> Menus::preset_values(std::string_view id, int32_t ages) {
    const int32_t last = std::max(0, ages - 1);
    const auto window = [&](int32_t from, int32_t to) { return Preset{std::min(from, last), std::min(to, last), "high", 150}; };
    if (id == "quick") return window(2, 4);
    if (id == "standard") return Preset{0, last, "standard", 150};
    if (id == "long") return Preset{0, last, "low", 200};
    if (id == "ancient") return window(2, 3);
    if (id == "medieval") return window(3, 4);
    if (id == "gunpowder") return window(5, 6);
    if (id == "modern_war") return window(7, 8);
    return std::nullopt;
}

std::string Menus::preset_of(const MatchSettings &s, int32_t ages) {
    for (const char *id : PRESETS) {
        const std::optional<Preset> p = preset_values(id, ages);
        if (p && p->start_age == s.start_age && p->end_age == s.end_age && p->resource_level == s.resource_level &&
            p->population_cap == s.population_cap)
            return id;
    }
    return "custom";
}

std::vector<Menus::TeamPreset> Menus::team_presets(int32_t sides) {
    const auto each = [&](auto &&team) {
        std::vector<int32_t> teams;
        for (int32_t seat = 0; seat < sides; ++seat) teams.push_back(team(seat));
        return teams;
    };
    const auto pairs = [](int32_t seat) { return 1 + seat / 2; };
    std::vector<TeamPreset> presets{{"teams_free", each([](int32_t seat) { return seat + 1; })}};
    const auto add = [&](const char *label, std::vector<int32_t> teams) { presets.push_back({label, std::move(teams)}); };
    if (sides == 3) {
        add("teams_12_3", {1, 1, 2});
        add("teams_13_2", {1, 2, 1});
        add("teams_1_23", {1, 2, 2});
    } else if (sides == 4) {
        add("teams_12_34", {1, 1, 2, 2});
        add("teams_13_24", {1, 2, 1, 2});
        add("teams_14_23", {1, 2, 2, 1});
    } else if (sides >= 5) {
        add("teams_halves", each([&](int32_t seat) { return seat < (sides + 1) / 2 ? 1 : 2; }));
        add("teams_alternate", each([](int32_t seat) { return 1 + seat % 2; }));
        if (sides == 6) add("teams_three_pairs", each(pairs));
        if (sides == 8) add("teams_four_pairs", each(pairs));
    }
    return presets;
}

std::vector<int32_t> Menus::teams_from_seats(const std::vector<int32_t> &choices, int32_t sides) {
    std::vector<int32_t> teams;
    for (int32_t seat = 0; seat < sides; ++seat) {
        const int32_t choice = seat < int32_t(choices.size()) ? choices[size_t(seat)] : 0;
        teams.push_back(choice > 0 ? choice : TEAM_COUNT + 1 + seat);
    }
    return teams;
}

std::vector<int32_t> Menus::seats_from_teams(const std::vector<int32_t> &teams, int32_t sides) {
    std::vector<int32_t> choices(size_t(std::max(0, sides))), shared;
    if (int32_t(teams.size()) != sides) return choices;
    for (size_t seat = 0; seat < teams.size(); ++seat) {
        if (std::count(teams.begin(), teams.end(), teams[seat]) < 2) continue;
        if (place_of(shared, teams[seat]) < 0) shared.push_back(teams[seat]);
        const int32_t choice = 1 + place_of(shared, teams[seat]);
        choices[seat] = choice <= TEAM_COUNT ? choice : 0;
    }
    return choices;
}

std::vector<std::string> Menus::offered_age_ids(const Content &content) {
    std::vector<std::string> ids = content.ages().ids;
    ids.resize(std::min<size_t>(ids.size(), MatchSettings::DRAWABLE_AGE_CEILING + 1));
    return ids;
}

std::vector<int32_t> Menus::end_age_choices(int32_t start_age, int32_t offered) {
    std::vector<int32_t> ages;
    for (int32_t age = std::clamp(start_age, 0, std::max(0, offered - 1)); age < offered; ++age) ages.push_back(age);
    return ages;
}

std::vector<std::string> Menus::levels_for(const MatchSettings &s) {
    std::vector<std::string> levels = s.levels;
    for (size_t seat = 0; seat < levels.size(); ++seat)
        if (int32_t(seat) == s.human || place_of(MatchSettings::STRENGTHS, levels[seat]) < 0) levels[seat] = "standard";
    return levels;
}

std::vector<std::string> Menus::carry_levels(const std::vector<std::string> &levels, int32_t old_human, int32_t sides, int32_t human) {
    std::vector<std::string> carried(size_t(std::max(0, sides)), "standard");
    for (size_t seat = 0; seat < std::min(levels.size(), carried.size()); ++seat)
        if (place_of(MatchSettings::STRENGTHS, levels[seat]) >= 0) carried[seat] = levels[seat];
    const auto is_seat = [&](int32_t seat) { return seat >= 0 && seat < sides; };
    if (old_human != human && is_seat(old_human) && is_seat(human)) carried[size_t(old_human)] = carried[size_t(human)];
    if (is_seat(human)) carried[size_t(human)] = "standard";
    return carried;
}

std::vector<Menus::Field> Menus::fields(const MatchSettings &s) {
    std::vector<Field> rows;
    Field map{"map", "map_choice_label", {}};
    for (const MapKind &row : MAPS) {
        if (s.map == row.kind) map.selected = int32_t(map.options.size());
        map.options.push_back(std::string("map_") + row.kind);
    }
    rows.push_back(std::move(map));
    const std::vector<int32_t> sizes = size_values(s.sides);
    Field size{"size", "size", {}, place_of(sizes, s.size)};
    for (const int32_t value : sizes) size.options.push_back("size_" + std::to_string(value));
    rows.push_back(std::move(size));
    const std::vector<std::string> levels = levels_for(s);
    for (int32_t seat = 0; seat < int32_t(levels.size()); ++seat) {
        if (seat == s.human) continue;
        Field rival{"rival_" + std::to_string(seat), "rival_seat", {}, place_of(MatchSettings::STRENGTHS, levels[size_t(seat)])};
        for (const char *level : MatchSettings::STRENGTHS) rival.options.push_back(std::string("rival_") + level);
        rows.push_back(std::move(rival));
    }
    rows.push_back({"start_age", "start_age", {}, s.start_age});
    rows.push_back({"end_age", "end_age", {}, s.end_age, s.start_age});
    return rows;
}
