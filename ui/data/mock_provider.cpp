#include "ui/data/mock_provider.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "player/keys.h"

struct DemoOrder {
    const char *name, *glyph;
    int32_t key;
};
struct Subject {
    const char *id;
    SelectionCard::Kind kind;
    std::vector<const char *> commands;
    std::vector<DemoOrder> orders;
    std::vector<HudTab> tabs;
};

static const Subject SUBJECTS[] = {
    {"citizen", SelectionCard::Kind::CITIZEN,
     {"house", "settlement", "granary", "farm", "dock", "stable", "barracks", "range", "siege", "tower"},
     {{"stop", "stop", 'S'}, {"move_in", "move_in", 'G'}, {"delete", "delete", Key::DELETE}},
     {{"economy", 6, true}, {"military", 4, true}, {"defence", 3, true}}},
    {"soldiers", SelectionCard::Kind::SOLDIERS,
     {"aggressive", "defensive", "hold", "formation", "rearm", "upgrade", "heal", "flag", "patrol", "siege"},
     {{"attack_move", "attack", 'A'}, {"stop", "stop", 'S'}, {"patrol", "patrol", 'P'}, {"delete", "delete", Key::DELETE}},
     {{"stance", 3, true}}},
    {"barracks", SelectionCard::Kind::BARRACKS,
     {"train", "train_spear", "train_ranged", "train_mounted", "upgrade", "rearm", "hold", "defensive", "aggressive", "heal"},
     {{"rally", "flag", 'F'}, {"delete", "delete", Key::DELETE}},
     {{"train", 4, true}, {"research", 2, true}, {"improve", 5, true}}},
};
static const std::vector<const char *> RESEARCH{
    "research_foraging",   "research_woodcutting", "research_stonecutting", "research_gold_mining",   "research_iron_mining",
    "research_logistics",  "research_pack_frames", "research_agriculture",  "research_crop_rotation", "research_fertiliser"};
static const std::vector<const char *> TRAINING{"train_forager", "train_farmer",  "train_clubman", "train_axeman",  "train_spearman",
                                                "train_hoplite", "train_slinger", "train_archer",  "train_tracker", "train_runner"};

static const Subject &subject_of(const std::string &state) {
    for (const Subject &subject : SUBJECTS)
        if (state == subject.id) return subject;
    return SUBJECTS[0];
}

static std::string group_of(const std::string &name) {
    constexpr const char *BUILDINGS[] = {"house", "settlement", "granary", "farm",  "barracks", "range",
                                         "wall",  "gate",       "tower",   "dock", "stable",   "siege"};
    if (name.starts_with("train")) return "train";
    if (contains(BUILDINGS, name)) return "build";
    return name == "upgrade" || name.starts_with("research_") ? "research" : "";
}

static HudCommand button(int32_t slot, const std::string &name, bool barracks) {
    constexpr std::string_view LETTERS = "QERTYZXCVB";
    const bool locked = slot == 3 || slot == 9, dear = slot == 5;
    HudCommand row;
    row.blank = false;
    row.id = row.name = row.glyph = row.request.entry.id = name;
    row.request.entry.type = barracks && slot == 7 ? Action::REARM : Action::UNKNOWN;
    row.glyph_group = group_of(name);
    row.key = LETTERS[size_t(slot)];
    row.key_text = LETTERS.substr(size_t(slot), 1);
    row.key_id = "key_" + row.key_text;
    row.availability = locked ? HudCommand::Availability::DISABLED : dear ? HudCommand::Availability::UNAFFORDABLE : HudCommand::Availability::READY;
    if (locked) row.requirement = barracks && slot == 3 ? "require_stable" : "require_age";
    const bool trains = row.glyph_group == "train", builds = row.glyph_group == "build";
    if (dear) row.cost[GOLD] = 200;
    else if (trains) row.cost[FOOD] = 60, row.cost[GOLD] = 20;
    else if (builds) row.cost[WOOD] = 120, row.cost[STONE] = 30;
    row.time = trains ? 25 : builds ? 35 : dear ? 40 : 0;
    row.description = trains ? "description_train" : builds ? "description_build" : dear ? "description_upgrade" : "description_order";
    return row;
}

static HudCommand order(const DemoOrder &from) {
    HudCommand row;
    row.blank = false;
    row.name = from.name;
    row.glyph = from.glyph;
    row.key = from.key;
    row.key_id = "empty";
    row.key_text = Keys::label(from.key);
    row.availability = HudCommand::Availability::READY;
    row.description = "description_order";
    return row;
}

static HudImprovements improvements() {
    HudImprovements demo;
    demo.attributes = {"attack", "hit_points", "armour", "speed", "range"};
    demo.max_points = 10;
    HudImprovements::Type clubman;
    clubman.id = "clubman";
    clubman.base = {6, 120, 2, 3.4, 1};
    clubman.effective = {7.5, 120, 2.5, 3.4, 1};
    clubman.points = {2, 0, 1, 0, 0};
    clubman.spent = 3;
    clubman.max_points = 10;
    demo.types = {clubman};
    demo.points = {{"clubman", clubman.points}};
    demo.queue = {{"clubman", "attack", {20, 0, 0, 10, 10}, 12}};
    return demo;
}

HudSnapshotPtr MockProvider::snapshot() {
    const Subject &subject = subject_of(state);
    const bool citizen = subject.kind == SelectionCard::Kind::CITIZEN, barracks = subject.kind == SelectionCard::Kind::BARRACKS;
    auto made = std::make_shared<HudSnapshot>();
    HudSnapshot &s = *made;
    s.resources = {{{"food", 820, 18}, {"wood", 1240, 22}, {"stone", 460, 8}, {"gold", 140, 9}, {"iron", 320, 6}}};
    s.age = "middle";
    s.age_progress = 0.64;
    s.population = 96;
    s.population_limit = 150;
    s.idle_citizens = 3;
    s.idle_soldiers = 12;
    s.team_color = team_color;

    SelectionCard &card = s.selection;
    card.kind = subject.kind;
    card.name = subject.id;
    card.hp = citizen ? 38 : 1180;
    card.max_hp = citizen ? 45 : 1400;
    card.groups = {{"melee", 8}, {"ranged", 8}, {"mounted", 4}, {"spear", 4}};
    card.stats = {3, 0, 1, 3.2};
    card.beats = "beats";
    card.weak = "weak";
    card.task = "task";
    card.rally = "rally_value";
    for (const double progress : queue) card.queue.push_back({int32_t(card.queue.size()), "", progress, 0});

    const std::vector<const char *> &names = glyph_sheet == "research" ? RESEARCH : glyph_sheet == "train" ? TRAINING : subject.commands;
    for (size_t slot = 0; slot < s.commands.size(); ++slot) s.commands[slot] = button(int32_t(slot), names[slot], barracks);
    for (const DemoOrder &row : subject.orders) s.orders.push_back(order(row));
    s.tabs = subject.tabs;
    s.tab = s.tabs.front().id;
    s.improvements = improvements();
    s.minimap.camera_rect = camera;
    s.minimap.pings = {{{0.7f, 0.35f}}, {{0.32f, 0.68f}}};
    for (const char *text : {"under_attack", "age_reached", "research_done", "idle_notice"}) s.notifications.push_back({text, {}, {}, -1, ""});
    return made;
}

bool MockProvider::dispatch(const HudIntent &intent) {
    if (intent.action == HudIntent::COMMAND) {
        const HudSnapshotPtr shown = snapshot();
        const auto &rows = shown->commands;
        const auto found = std::find_if(rows.begin(), rows.end(), [&](const HudCommand &row) { return row.id == intent.request.entry.id; });
        if (found == rows.end() || !found->ready()) return false;
    }
    if (intent.action == HudIntent::CANCEL_QUEUE) {
        if (intent.index < 0 || intent.index >= int32_t(queue.size())) return false;
        queue.erase(queue.begin() + intent.index);
    }
    if (intent.action == HudIntent::MINIMAP)
        camera.position = {std::clamp(intent.point.x, 0.0f, 1.0f - camera.size.x), std::clamp(intent.point.z, 0.0f, 1.0f - camera.size.y)};
    if (intent.action == HudIntent::IDLE_CITIZEN) state = "citizen";
    if (intent.action == HudIntent::IDLE_SOLDIER) state = "soldiers";
    actions.push_back(intent);
    return true;
}
