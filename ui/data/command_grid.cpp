#include "ui/data/command_grid.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/world.h"
#include "ui/data/command_record.h"
#include "ui/texts/strings.h"

constexpr std::string_view CITIZEN_TABS[] = {"economy", "military", "defence"};
constexpr std::string_view BUILDING_TABS[] = {"trade", "train", "research", "improve"};
constexpr std::string_view DEFENCE_BUILDINGS[] = {"tower", "wall", "gate", "fortress", "anti_air_gun"};
constexpr std::string_view MILITARY_BUILDINGS[] = {"barracks", "archery_range", "stable", "siege_workshop", "tank_factory", "airfield", "naval_yard"};
constexpr std::string_view NOT_FOR_THIS[] = {"invalid_command", "not_implemented", "not_a_transport", "unknown_command", "cannot_board"};
constexpr int32_t TRADE_RESOURCES[] = {FOOD, WOOD, STONE, IRON};

struct OrderSlot {
    std::string_view name, key_action;
};
constexpr OrderSlot ORDER_SLOTS[] = {{"attack_move", "attack_move"}, {"stop", "stop"}, {"patrol", "patrol"}, {"explore", "explore"},
                                     {"guard", "guard"}, {"move_in", "move_in"}, {"help", "repair"}, {"unload", "unload"},
                                     {"move_out", "unload"}, {"rally", "rally"}, {"bell", "bell"}, {"all_clear", "bell"},
                                     {"gate", "bell"}, {"cancel", ""}, {"delete", "delete"}};

static std::string_view tab_of(const CommandEntry &entry) {
    switch (entry.type) {
    case Action::WALL: return "defence";
    case Action::BUILD: return contains(DEFENCE_BUILDINGS, entry.id) ? "defence" : contains(MILITARY_BUILDINGS, entry.id) ? "military" : "economy";
    case Action::TRAIN:
    case Action::REARM: return "train";
    case Action::RESEARCH: return "research";
    case Action::IMPROVE: return "improve";
    case Action::STANCE: return "stance";
    default: return "";
    }
}

static bool all_hold(std::string_view stance, const std::vector<Ref> &units, const Snapshot &now) {
    return std::all_of(units.begin(), units.end(),
                       [&](Ref unit) { return CombatState::STANCES[size_t(now.match.stance[size_t(unit.slot)])] == stance; });
}

// "Attack 6.0>6.2"; "" for what the unit can't have, or no more.
static std::string improvement(const CommandGrid::Subject &subject, const WarInput::Request &request) {
    const std::string_view reason = request.entry.reason;
    if (reason.starts_with("improvement_") && reason != "improvement_already_queued") return "";
    const UnitImprovements::Stats stats = subject.world.unit_improvements.effective_stats(subject.world, subject.player, request.entry.id);
    const auto &names = UnitImprovements::NAMES;
    const size_t at = size_t(std::find(std::begin(names), std::end(names), request.attribute) - std::begin(names));
    return Strings::text("attribute_" + request.attribute) + " " + Strings::change(stats.effective[at], stats.next[at]);
}

void CommandGrid::sort_in(const Subject &subject, const CommandEntry &offered, Groups &groups, Slots &slots) {
    CommandEntry entry = offered;
    const std::string_view tab_id = tab_of(entry);
    if (tab_id.empty()) {
        if ((citizens || traders) && WarInput::is_for_soldiers(entry.type)) return;
        // The target that makes these possible is picked afterwards.
        if (citizens && kind_of(entry.type).aim == Aim::BUILDING) entry.reason = "";
        if (WarInput::awaits_place(entry, units)) entry.reason = "";
        if (contains(NOT_FOR_THIS, entry.reason)) return;
        // Planes that are being armed refuse every order so. They keep the buttons that they have in the air, and get no others.
        if (entry.reason == "rearming" && kind_of(entry.type).rules == OrderKind::Rules::SOME_UNITS) return;
    }
    if (entry.type == Action::STANCE && entry.reason == "invalid_command") entry.reason = "";  // asked without one; each button has its own
    const Content &content = subject.world.content();
    std::vector<WarInput::Request> requests = WarInput::requests(entry);
    if (entry.type == Action::IMPROVE) {
        const WarInput::Request plain = requests.front();
        requests.clear();
        for (const char *attribute : UnitImprovements::NAMES) {
            requests.push_back(plain);
            requests.back().attribute = attribute;
            requests.back().name = std::string("improve_") + attribute;
            // The match offers a unit's next point without saying for what. Not every attribute can have it: an axe has no range.
            Command order = WarInput::command(requests.back());
            order.building = subject.chosen.building;
            std::string_view reason = subject.world.check_order(subject.player, order).reason;
            const bool armed = content.units().row(entry.id)["attack"].number() > 0.0;
            if (reason == "improvement_unknown" && armed) reason = "improvement_other_weapon";  // a club has no range
            requests.back().entry.reason = reason;
        }
    }
    for (const WarInput::Request &request : requests) {
        if (!tab_id.empty()) {
            HudCommand record = CommandRecord::made(request, content);
            record.chosen = entry.type == Action::STANCE && all_hold(request.stance, subject.chosen.units, subject.now);
            if (entry.type == Action::TRAIN) {
                const int32_t age = subject.now.match.age[size_t(subject.player)];
                const std::string beats = Strings::counter_text(content.units().row(entry.id), content, age, true);
                if (!beats.ends_with(Strings::text("no_counter"))) record.gain_text = beats;
            }
            if (entry.type == Action::IMPROVE) record.gain_text = improvement(subject, request);
            groups[tab_id].push_back(std::move(record));
            continue;
        }
        const std::string_view slot = entry.type == Action::BELL ? std::string_view(request.name) : name_of(entry.type);
        const auto place = std::find_if(std::begin(ORDER_SLOTS), std::end(ORDER_SLOTS), [&](const OrderSlot &row) { return row.name == slot; });
        if (place != std::end(ORDER_SLOTS) && slots.count(slot) == 0) slots.emplace(place->name, CommandRecord::made(request, content));
    }
}

void CommandGrid::add_market(const Subject &subject, Groups &groups) const {
    const Market::Prices &market = subject.now.market;
    if (market.buy.size() < RESOURCES || market.sell.size() < RESOURCES) return;
    GridLayout::Records &records = groups["trade"];
    for (const bool buy : {true, false}) {
        for (const int32_t resource : TRADE_RESOURCES) {
            Command command;
            command.type = Action::TRADE;
            command.resource = int64_t(resource);
            command.buy = buy;
            const Verdict verdict = subject.world.check_order(subject.player, command);
            records.push_back(CommandRecord::bargain(resource, buy, market, verdict.reason, subject.world.content()));
        }
        records.emplace_back();
    }
}

void CommandGrid::set_advance(const Subject &subject, const CommandEntry &entry) {
    const Content &content = subject.world.content();
    WarInput::Request request;
    request.entry = entry;
    request.name = "advance";
    advance = CommandRecord::made(request, content);
    CommandRecord::set_key(advance, "advance");
    const int32_t age = subject.now.match.age[size_t(subject.player)];
    if (!entry.id.empty() && age + 1 < content.ages().count()) advance.next_age = content.ages().ids[size_t(age + 1)];
    advance.buildings_need = entry.need;
    advance.buildings_have = std::min(entry.have, entry.need);
    for (const std::string &id : entry.kinds) {
        const Value &row = content.buildings().row(id);
        if (id == "town_centre" || row.is_null() || content.ages().index_of(row["age"].text()) > age) continue;
        if (const std::string &until = row["until_age"].text(); !until.empty() && content.ages().index_of(until) < age) continue;
        advance.buildings_kinds.push_back(Strings::lowered(Strings::resolve(id, &content)));
    }
    if (entry.advancing) advance.requirement = "advancing_now";
    else if (entry.reason == "need_buildings" && entry.have < entry.need) advance.requirement = "advance_needs_buildings";
}

void CommandGrid::build(Subject subject) {
    const Selection &chosen = subject.chosen;
    const Snapshot &now = subject.now;
    const Content &content = subject.world.content();
    const Buildings &b = now.buildings;
    const size_t slot = size_t(chosen.building.slot);
    const bool stands = chosen.has_building() && chosen.building.slot < b.count();
    const auto row_of = [&](Ref unit) -> const Value & {
        return content.units().row(unit.slot < now.unit_count() ? now.type[size_t(unit.slot)] : -1);
    };
    const auto all_are = [&](std::string_view role) {
        return !chosen.units.empty() &&
               std::all_of(chosen.units.begin(), chosen.units.end(), [&](Ref unit) { return row_of(unit)["role"].text() == role; });
    };
    units = !chosen.units.empty();
    citizens = !chosen.has_building() && all_are("citizen");
    traders = all_are("trader");
    foundation = stands && !b.finished(chosen.building.slot);
    building = stands && b.type[slot] >= 0 ? content.buildings().ids[size_t(b.type[slot])] : "";
    const std::string subject_key = chosen.has_building() ? "building:" + building : !units ? "nothing" : citizens ? "citizens" : "units";

    awaits_upgrade = !foundation && !subject.entries.empty() && !content.buildings().row(building)["trains"].list().empty() &&
                     std::none_of(subject.entries.begin(), subject.entries.end(), [](const CommandEntry &entry) { return entry.type == Action::TRAIN; });

    Groups groups;
    Slots slots;
    advance = {};
    for (const CommandEntry &entry : subject.entries) {
        if (entry.type == Action::CANCEL && !foundation) continue;
        if (entry.type != Action::ADVANCE) sort_in(subject, entry, groups, slots);
        else if (advance.blank) set_advance(subject, entry);
    }
    slots.erase(stands && b.sheltering[slot] > 0 ? "bell" : "all_clear");
    if (traders) groups.erase("stance");
    if (building == "market" && !foundation && !subject.entries.empty()) add_market(subject, groups);

    const auto forms_up = [&](Ref unit) {
        const std::string &role = row_of(unit)["role"].text(), &armour = row_of(unit)["armour_class"].text();
        return role != "citizen" && role != "trader" && armour != "ship" && armour != "air";
    };
    if (const auto stances = groups.find("stance"); subject_key == "units" && stances != groups.end() && chosen.units.size() >= 2 &&
                                                    std::any_of(chosen.units.begin(), chosen.units.end(), forms_up)) {
        GridLayout::Records &records = stances->second;
        records.resize((records.size() + 4) / 5 * 5);
        for (int32_t i = 0; i < int32_t(std::size(CommandRecord::FORMATIONS)); ++i)
            records.push_back(CommandRecord::formation(i, i == subject.formation, content));
    }
    if (const auto found = groups.find("train"); found != groups.end()) found->second = GridLayout::train_columns(std::move(found->second), content);
    if (const auto found = groups.find("research"); found != groups.end())
        found->second = GridLayout::research_slots(std::move(found->second), building, content);

    orders.clear();
    locked = false;
    for (const OrderSlot &place : ORDER_SLOTS) {
        const auto found = slots.find(place.name);
        if (found == slots.end()) continue;
        orders.push_back(std::move(found->second));
        CommandRecord::set_key(orders.back(), place.key_action);
        if (place.name == "cancel") orders.back().name = "cancel_build";
        if (orders.back().id == "unlock_gate") locked = orders.back().chosen = true;  // both ways have one picture
    }
    show(groups, subject_key);
}

// Which tabs there are, which one is open, and the ten cells of its page.
void CommandGrid::show(const Groups &groups, const std::string &subject_key) {
    tabs.clear();
    pages.clear();
    const auto add = [&](std::string_view id, bool even_empty) {
        const auto group = groups.find(id);
        if (group == groups.end() && !even_empty) return;
        const int32_t count = group == groups.end() ? 0 : GridLayout::count(group->second);
        tabs.push_back({std::string(id), count, count > 0});
        for (int32_t i = 0; count > 0 && i < GridLayout::pages(group->second); ++i) pages.push_back({id, i});
    };
    if (citizens) for (const std::string_view id : CITIZEN_TABS) add(id, true);
    else if (!building.empty()) for (const std::string_view id : BUILDING_TABS) add(id, false);
    else if (units) add("stance", false);

    const auto offers = [&](std::string_view id) {
        return groups.count(id) > 0 && std::any_of(tabs.begin(), tabs.end(), [&](const HudTab &shown) { return shown.id == id; });
    };
    if (subject_key != last_subject) page = 0;
    if (subject_key != last_subject || !offers(tab)) {
        const auto first = std::find_if(tabs.begin(), tabs.end(), [&](const HudTab &shown) { return offers(shown.id); });
        tab = first == tabs.end() ? "" : first->id;
    }
    const bool trades = offers("trade");
    if (trades && !traded) tab = "trade", page = 0;
    traded = trades;
    last_subject = subject_key;

    const auto open = groups.find(tab);
    page = open == groups.end() ? 0 : std::clamp(page, 0, GridLayout::pages(open->second) - 1);
    for (int32_t i = 0; i < CommandRecord::GRID_SLOTS; ++i) {
        const size_t record = size_t(page * CommandRecord::GRID_SLOTS + i);
        commands[size_t(i)] = open != groups.end() && record < open->second.size() ? open->second[record] : HudCommand();
        CommandRecord::set_grid_key(commands[size_t(i)], i);
    }
}

void CommandGrid::next_page() {
    if (pages.empty()) return;
    const auto shown = std::find_if(pages.begin(), pages.end(), [&](const Page &entry) { return entry.tab == tab && entry.page == page; });
    const Page &next = shown == pages.end() ? pages.front() : pages[size_t(shown - pages.begin() + 1) % pages.size()];
    tab = next.tab;
    page = next.page;
}

bool CommandGrid::press(std::string_view id) {
    if (std::none_of(tabs.begin(), tabs.end(), [&](const HudTab &shown) { return shown.id == id && shown.enabled; })) return false;
    const int32_t count = int32_t(std::count_if(pages.begin(), pages.end(), [&](const Page &entry) { return entry.tab == id; }));
    page = tab == id ? (page + 1) % std::max(1, count) : 0;
    tab = id;
    return true;
}
