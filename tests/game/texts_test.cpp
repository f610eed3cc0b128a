#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"  // with sanitizers, g++ 12 suspects <regex> itself
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include "player/keys.h"
#include "ui/menus/menus.h"
#include "ui/settings_rows.h"
#include "ui/texts/strings.h"
#include "ui/texts/title_strings.h"

namespace fs = std::filesystem;

static std::string source_of(const fs::path &file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    static const std::regex COMMENT("//[^\n]*");
    return std::regex_replace(text.str(), COMMENT, "");
}

static std::vector<fs::path> sources(std::initializer_list<const char *> folders) {
    std::vector<fs::path> found;
    for (const char *folder : folders)
        if (fs::exists(folder))
            for (const fs::directory_entry &entry : fs::recursive_directory_iterator(folder))
                if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h") found.push_back(entry.path());
    return found;
}

// The literals in the first argument of a call whose bracket opens before `at`.
static std::vector<std::string> first_argument(const std::string &code, size_t at) {
    std::vector<std::string> literals;
    for (int depth = 0; at < code.size() && depth >= 0 && (depth > 0 || code[at] != ','); ++at) {
        if (code[at] == '(' || code[at] == '[') ++depth;
        if (code[at] == ')' || code[at] == ']') --depth;
        if (code[at] != '"') continue;
        const size_t end = code.find('"', at + 1);
        if (depth == 0) literals.push_back(code.substr(at + 1, end - at - 1));
        at = end;
    }
    return literals;
}

// Ids that are put together from a head and a value. Each head comes with all its values.
static std::vector<std::pair<std::string, std::vector<std::string>>> built_ids() {
    std::vector<std::string> maps, sizes, caps, actions, options;
    for (const Menus::MapKind &row : Menus::MAPS) maps.push_back(row.kind);
    for (int32_t sides = 2; sides <= 8; ++sides)
        for (const int32_t size : Menus::size_values(sides)) sizes.push_back(std::to_string(size));
    for (const int32_t cap : Menus::POPULATION_CAPS) caps.push_back(std::to_string(cap));
    for (const auto &binding : Keys::defaults())
        if (Keys::group_of(binding.key) != "grid") actions.push_back(binding.key);
    for (const SettingsRows::Row &row : SettingsRows::rows()) options.push_back(row.key);
    const auto list = [](const auto &values) { return std::vector<std::string>(std::begin(values), std::end(values)); };
    const std::vector<std::string> goods{"food", "wood", "stone", "gold", "iron"}, traded{"food", "wood", "stone", "iron"};
    const std::vector<std::string> attributes{"attack", "hit_points", "armour", "speed", "range"};
    return {
        {"not_enough_", goods},
        {"map_", maps},
        {"map_note_", maps},
        {"size_", sizes},
        {"pop_", caps},
        {"res_", list(Menus::RESOURCE_LEVELS)},
        {"preset_", list(Menus::PRESETS)},
        {"victory_", list(Menus::VICTORIES)},
        {"team_places_", list(Menus::TEAM_PLACES)},
        {"rival_", list(MatchSettings::STRENGTHS)},
        {"landscape_", {"temperate", "steppe", "winter"}},
        {"reveal_", {"normal", "explored", "visible"}},
        {"wildlife_", {"on", "off"}},
        {"lobby_", {"population", "resources", "landscape", "wildlife", "reveal", "victory", "team_places"}},
        {"key_action_", actions},
        {"keys_", {"game", "find", "camera", "orders", "grid", "buildings"}},
        {"key_", {"Q", "E", "R", "T", "Y", "Z", "X", "C", "V", "B"}},
        {"intent_", {"move", "attack", "gather", "help", "trade_route", "farm", "rally", "load"}},
        {"tab_", {"economy", "military", "defence", "trade", "train", "research", "improve", "stance"}},
        {"buy_", traded},
        {"sell_", traded},
        {"improve_", attributes},
        {"attribute_", attributes},
        {"notice_", {"settlement_grew", "research_done", "site_empty", "idle", "trade_route_lost"}},
        {"site_name_", {"forage", "herd", "fish", "stone", "gold", "iron"}},
        {"task_", {"idle", "move", "gather", "carry_back", "build", "repair", "farm", "fight", "enter", "shelter", "return"}},
        {"target_", {"none", "position", "site", "forest", "building", "unit"}},
        {"stats_", {"soldiers", "citizens", "gathered", "buildings"}},
        {"confirm_", {"restart", "resign", "main_menu", "quit_game", "back_to_games"}},
        {"opt_", options},
        {"description_", {"stance", "bell", "attack_move", "help"}},  // asked for first: not every order has one
        {"online_error_", {"no_room", "started", "room_full", "build", "content", "protocol", "host_left", "connection_lost", "connect_failed"}},
    };
}

TEST(Texts, every_id_that_the_code_builds_has_its_text) {
    std::set<std::string> heads;
    for (const auto &head : built_ids()) {
        heads.insert(head.first);
        for (const std::string &value : head.second) EXPECT_TRUE(Strings::has(head.first + value)) << head.first << value << " has no text in ui/texts/strings_table.cpp";
    }
    for (const SettingsRows::Row &row : SettingsRows::rows())
        for (const std::string &label : row.labels) EXPECT_TRUE(Strings::has(label)) << label;

    // The interface's own sources also say "words" and, where they are at home, "text" alone.
    static const std::regex CALL(R"((Strings::|[^\w.>:])(text|format_text|words|resolve)\()"),
        CALL_ELSEWHERE(R"(Strings::(text|format_text|resolve)\()");
    int found = 0;
    for (const fs::path &file : sources({"ui", "play", "view", "boot", "net"})) {
        const std::string code = source_of(file);
        const std::regex &calls = file.begin()->string() == "ui" ? CALL : CALL_ELSEWHERE;
        for (std::sregex_iterator call(code.begin(), code.end(), calls), end; call != end; ++call)
            for (const std::string &id : first_argument(code, size_t(call->position() + call->length()))) {
                if (id.empty() || id == "_about" || id == "_reason") continue;
                ++found;
                EXPECT_TRUE(Strings::has(id) || heads.count(id) || TitleStrings::text(id) != id) << file << " shows the bare id " << id;
            }
    }
    EXPECT_GT(found, 0) << "the search finds nothing any more";
}

// An order is refused with an id that the interface turns into words.
TEST(Texts, every_refusal_has_its_text) {
    static const std::regex ANSWER(R"re((return|\?|:) "([a-z]+_[a-z_]+)"[ ;])re");
    const std::set<std::string> no_refusals{"wall_gate", "archery_range"};
    int found = 0;
    for (const fs::path &file : sources({"sim/buildings", "sim/orders", "sim/realm", "sim/work", "sim/craft", "sim/setup"})) {
        const std::string code = source_of(file);
        for (std::sregex_iterator answer(code.begin(), code.end(), ANSWER), end; answer != end; ++answer) {
            const std::string id = (*answer)[2];
            ++found;
            EXPECT_TRUE(Strings::has(id) || no_refusals.count(id)) << file << " refuses with " << id;
        }
    }
    EXPECT_GT(found, 0) << "the search finds nothing any more";
}

TEST(Texts, the_table_holds_each_id_once_and_only_known_placeholders) {
    static const std::regex PLACEHOLDER("%(s|d|%|02d|\\.0f|\\.1f)");
    std::set<std::string> ids;
    for (const Strings::Row &row : Strings::all()) {
        EXPECT_TRUE(ids.insert(row.id).second) << row.id << " twice";
        const std::string rest = std::regex_replace(std::string(row.text), PLACEHOLDER, "");
        EXPECT_TRUE(rest.find('%') == std::string::npos || std::string_view(row.id).starts_with("volume_")) << row.id;
    }
}

TEST(Texts, placeholders_are_filled_in_order) {
    EXPECT_EQ(Strings::format_text("end_summary", 12, 5, 80), "Time played 12:05 · population 80");
    EXPECT_EQ(Strings::format_text("carrying", "Gathering", 6.5, "Wood"), "Gathering · 7 Wood");
    EXPECT_EQ(Strings::format_text("stats", 12, 3.9, 1.25, 4), "ATK 12   ARM 3   RNG 1.3   SPD 4.0");
    EXPECT_EQ(Strings::format_text("queue_entry", "Archer", 45), "Archer · 45%");
    // Mistakes of the program cost a word, never the match.
    EXPECT_EQ(Strings::format_text("health", 5), "5 /  HP");
    EXPECT_EQ(Strings::format_text("count", 5, 6, "seven"), "×5");
    EXPECT_EQ(Strings::format_text("count", "five"), "×five");
    EXPECT_EQ(Strings::format_text("nobody_knows_this", 1), "nobody_knows_this");
}

TEST(Texts, numbers_read_well) {
    struct Case { int64_t value; const char *shown; };
    for (const Case &c : {Case{0, "0"}, Case{999, "999"}, Case{-999, "-999"}, Case{-1000, "-1,000"}, Case{1234567, "1,234,567"}})
        EXPECT_EQ(Strings::thousands(c.value), c.shown);
    EXPECT_EQ(Strings::decimal(-0.04, 1), "0.0");
    EXPECT_EQ(Strings::decimal(-2.25, 1), "-2.3");
    EXPECT_EQ(Strings::decimal(0.07, 2), "0.07");
}

TEST(Texts, content_names_win_and_strangers_stay_readable) {
    const Content &content = *Content::shipped();
    EXPECT_EQ(Strings::resolve("archery_range", &content), "Archery range");
    EXPECT_EQ(Strings::resolve("range", &content), "Archery range");  // only the table knows it
    EXPECT_EQ(Strings::resolve("train_clubMan", &content), "Train Clubman");
    EXPECT_EQ(Strings::resolve("barracks", nullptr), "Barracks");
}

TEST(Texts, lines_tell_of_sites_tasks_and_counters) {
    const Content &content = *Content::shipped();
    Snapshot now;
    MatchState &state = now.match;
    state.site_kind = {4, 1, 9};
    state.site_amount = state.site_full_amount = {1250.7f, 0.6f, 5.0f};
    state.site_position.resize(3);
    state.visible_to.assign(4, 1);
    now.alive = {1, 1, 0, 1};
    now.type.assign(4, content.units().index_of("archer"));
    state.task = {Task::GATHER, Task::IDLE, Task::GATHER, Task::FIGHT};
    state.task_target_kind = {TargetKind::SITE, TargetKind::NONE, TargetKind::SITE, TargetKind::UNIT};
    state.task_target = {0, -1, 0, 1};
    state.carried_kind = {3, -1, -1, -1};
    state.carried_amount = {6.5f, 0, 0, 0};

    EXPECT_EQ(Strings::site_line(now, 0, 0, &content), "Gold mine · 1,250 left · 1/8 working");
    EXPECT_EQ(Strings::site_line(now, 0, 0, nullptr), "Gold mine · 1,250 left");
    EXPECT_EQ(Strings::site_line(now, 1, 0, &content), "Deer · 0 left · 0/4 working");
    Snapshot sea = now;  // a boat takes no place from the people on the shore
    sea.match.site_kind[0] = 2;
    sea.type[0] = content.units().index_of("reed_boat");
    EXPECT_EQ(Strings::site_line(sea, 0, 0, &content), "Fish · 1,250 left · 1/7 working");
    for (const int32_t none : {-1, 2, 3}) EXPECT_EQ(Strings::site_line(now, none, 0, &content), "");

    EXPECT_EQ(Strings::task_text(now, 0, content), "Gathering · 7 Gold · Resource site");
    EXPECT_EQ(Strings::task_text(now, 1, content), "Idle");
    EXPECT_EQ(Strings::task_text(now, 3, content), "Fighting · Archer");
    state.task_target[3] = 99;
    EXPECT_EQ(Strings::task_text(now, 3, content), "Fighting · Unit");
    state.task[1] = Task::MOVE;
    now.target.assign(4, -1), now.animation.assign(4, Anim::IDLE);
    now.unit_order.assign(4, MOVE);
    EXPECT_EQ(Strings::task_text(now, 1, content), "Moving");
    now.unit_order.assign(4, NO_ORDER);  // he is there
    EXPECT_EQ(Strings::task_text(now, 1, content), "Idle");
    Snapshot shore = now;  // where he waits for his ship
    shore.type[2] = content.units().index_of("transport_galley");
    shore.sea.transport[1] = 2;
    EXPECT_EQ(Strings::task_text(shore, 1, content), "Entering · Transport galley");
    shore.unit_order[1] = MOVE;
    EXPECT_EQ(Strings::task_text(shore, 1, content), "Moving");
    now.unit_order[1] = ATTACK;  // somebody comes near
    EXPECT_EQ(Strings::task_text(now, 1, content), "Fighting");

    Snapshot field = now;  // planes that have landed
    field.step = 100;
    field.sky.grounded_until = {120, 120, 100, 120};
    field.match.task.assign(4, Task::IDLE), field.unit_order = {NO_ORDER, MOVE, NO_ORDER, NO_ORDER};
    field.match.task_target_kind.assign(4, TargetKind::NONE);
    field.match.carried_kind.assign(4, -1);
    field.order_plans = {{3, {{5, 5}}, {"move"}}};
    for (const auto &[plane, line] : {std::pair{0, "Being armed"}, {1, "Being armed · the order waits"}, {2, "Idle"},
                                      {3, "Being armed · the order waits"}})
        EXPECT_EQ(Strings::task_text(field, plane, content), line) << plane;

    struct Counter { const char *unit, *age; bool strong; const char *line; };
    for (const Counter &c : {Counter{"archer", "bronze", true, "Strong: Melee · Spear"}, {"battering_ram", "bronze", true, "Strong: Buildings"},
                             {"gatherer", "stone", false, "Weak: —"}, {"infantryman", "worldwar", true, "Strong: —"},  // nobody has spears any more
                             {"brute", "prehistoric", true, "Strong: Spear"}})  // which the next age brings, but no siege machines yet
        EXPECT_EQ(Strings::counter_text(content.units().row(c.unit), content, content.ages().index_of(c.age), c.strong), c.line) << c.unit;
}

TEST(Texts, tips_go_round) {
    EXPECT_EQ(TitleStrings::tip(10), TitleStrings::tip(0));
    EXPECT_EQ(TitleStrings::tip(-1), TitleStrings::tip(9));
    EXPECT_EQ(TitleStrings::tip(23), TitleStrings::tip(3));
}

TEST(Texts, tips_for_fingers_need_no_keys_or_mouse) {
    const std::regex keys("click|mouse|Ctrl|Shift|Home|Space|full stop|comma|digit");
    for (int32_t i = 0; i < TitleStrings::tip_count(); ++i) {
        const std::string tip(TitleStrings::tip(i, true));
        EXPECT_FALSE(std::regex_search(tip, keys)) << tip;
    }
    for (const TitleStrings::Section &part : TitleStrings::how_to_play()) {
        const std::string told = part.with_fingers ? part.with_fingers : part.text;
        EXPECT_FALSE(std::regex_search(told, keys)) << told;
    }
}
