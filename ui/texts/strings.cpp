#include "ui/texts/strings.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "data/lists.h"
#include "data/resource_names.h"
#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "engine/core/letters.h"
#include "view/fog_policy.h"

// By the code of the column: sites, tasks, targets and what is carried.
static constexpr const char *SITE_KINDS[] = {"forage", "herd", "fish", "stone", "gold", "iron"};
static constexpr const char *TASKS[] = {"idle", "move",  "gather", "carry_back", "build", "repair",
                                        "farm", "fight", "enter",  "shelter",    "return"};
static constexpr const char *TARGETS[] = {"none", "position", "site", "forest", "building", "unit"};

// Our own mistakes, which must not end a match: the player still reads something.
static void mistake([[maybe_unused]] const char *what, [[maybe_unused]] std::string_view id) {
#ifndef NDEBUG
    warn(what + std::string(id));
#endif
}

static const char *found(std::string_view id) {
    static const std::unordered_map<std::string_view, const char *> TEXTS = [] {
        std::unordered_map<std::string_view, const char *> texts;
        for (const Strings::Row &row : Strings::all()) texts.emplace(row.id, row.text);
        return texts;
    }();
    const auto at = TEXTS.find(id);
    return at == TEXTS.end() ? nullptr : at->second;
}

bool Strings::has(std::string_view id) { return found(id) != nullptr; }

std::string Strings::text(std::string_view id) {
    if (const char *text = found(id)) return text;
    mistake("Unknown UI string ID: ", id);
    return std::string(id);
}

std::string Strings::decimal(double value, int places) {
    if (!std::isfinite(value)) return "–";
    const double unit = std::pow(10.0, places);
    const double tenths = std::round(std::abs(value) * unit);
    std::string digits = std::to_string(int64_t(std::min(tenths, 1e18)));
    if (places > 0) {
        digits.insert(0, size_t(std::max(0, places + 1 - int(digits.size()))), '0');
        digits.insert(digits.size() - size_t(places), 1, '.');
    }
    return value < 0.0 && tenths > 0.0 ? "-" + digits : digits;
}

std::string Strings::change(double from, double to) {
    const int places = decimal(from, 1) == decimal(to, 1) ? 2 : 1;
    return decimal(from, places) + ">" + decimal(to, places);
}

std::string Strings::Filling::shown(int decimals) const {
    if (const std::string *text = std::get_if<std::string>(&value)) return *text;
    const int64_t *whole = std::get_if<int64_t>(&value);
    if (decimals < 0) return whole ? std::to_string(*whole) : decimal(std::trunc(std::get<double>(value)), 0);
    return decimal(whole ? double(*whole) : std::get<double>(value), decimals);
}

std::string Strings::format_text(std::string_view id, std::span<const Filling> values) {
    const std::string pattern = text(id);
    std::string line;
    size_t next = 0;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != '%') {
            line += pattern[i];
            continue;
        }
        const size_t begin = ++i;
        while (i < pattern.size() && (pattern[i] == '.' || (pattern[i] >= '0' && pattern[i] <= '9'))) ++i;
        const std::string_view form = std::string_view(pattern).substr(begin, i - begin);
        const char kind = i < pattern.size() ? pattern[i] : '%';
        if (kind == '%') {
            line += '%';
            continue;
        }
        if (next++ >= values.size()) continue;
        std::string shown = values[next - 1].shown(kind == 'f' && !form.empty() ? form.back() - '0' : -1);
        if (form == "02" && shown.size() < 2) shown.insert(0, 1, '0');
        line += shown;
    }
    if (next != values.size()) mistake("Wrong number of values for the text ", id);
    return line;
}

std::string Strings::thousands(int64_t value) {
    std::string digits = std::to_string(value);
    const int first = value < 0 ? 1 : 0;
    for (int at = int(digits.size()) - 3; at > first; at -= 3) digits.insert(size_t(at), 1, ',');
    return digits;
}

std::string Strings::lowered(std::string text) {
    for (char &letter : text) letter = lower(letter);
    return text;
}

std::string Strings::resolve(std::string_view id, const Content *content) {
    if (content)
        for (const Content::Table *table : {&content->units(), &content->buildings(), &content->technologies(), &content->ages()}) {
            const int32_t row = table->index_of(id);
            if (row < 0) continue;
            std::string name = table->row(row)["name"].text(id);
            if (!name.empty()) name[0] = upper(name[0]);
            return name;
        }
    if (has(id)) return text(id);
    std::string readable(id);
    bool begins = true;
    for (char &letter : readable) {
        if (letter == '_') letter = ' ';
        else letter = begins ? upper(letter) : lower(letter);
        begins = letter == ' ';
    }
    return readable;
}

template <class Counts> static int32_t count_workers(const Snapshot &match, int32_t site, int32_t player, Counts counts) {
    const MatchState &state = match.match;
    const size_t count = std::min({match.alive.size(), state.task_target_kind.size(), state.task_target.size()});
    int32_t workers = 0;
    for (size_t unit = 0; unit < count; ++unit)
        workers += match.alive[unit] && state.task_target_kind[unit] == TargetKind::SITE && state.task_target[unit] == site &&
                   (state.visible_to[unit] >> player & 1) && counts(unit);
    return workers;
}

int32_t Strings::site_workers(const Snapshot &match, int32_t site, int32_t player) {
    return count_workers(match, site, player, [](size_t) { return true; });
}

int32_t Strings::site_capacity(const Snapshot &match, int32_t site, int32_t player, const Content &content) {
    const size_t code = match.match.site_kind[size_t(site)];
    if (code >= std::size(SITE_KINDS)) return 0;
    const int64_t places = content.source["economy"]["site_capacity"][SITE_KINDS[code] == std::string_view("herd") ? "hunt" : SITE_KINDS[code]].integer();
    return int32_t(places) + count_workers(match, site, player, [&](size_t unit) {
               return content.units().row(match.type[unit])["role"].text() == "fishing_boat";
           });
}

std::string Strings::site_line(const Snapshot &match, int32_t site, int32_t player, const Content *content) {
    const MatchState &state = match.match;
    const auto known = Fog::sites(match, player);
    if (site < 0 || size_t(site) >= std::min(state.site_kind.size(), known->size())) return "";
    const size_t code = state.site_kind[size_t(site)];
    if (code >= std::size(SITE_KINDS)) return "";
    const std::string kind = SITE_KINDS[code];
    std::string line = text("site_name_" + kind) + text("separator") +
                       format_text("site_left_n", thousands(int64_t((*known)[size_t(site)].amount)));
    const int32_t capacity = content ? site_capacity(match, site, player, *content) : 0;
    if (capacity > 0) line += text("separator") + format_text("site_working_n", site_workers(match, site, player), capacity);
    return line;
}

// Soldiers who have arrived keep the task that they were sent with, also while they fight whoever comes near.
static Task seen_task(const Snapshot &match, size_t slot) {
    const Task task = match.match.task[slot];
    if ((task != Task::IDLE && task != Task::MOVE && task != Task::FIGHT) || slot >= match.unit_order.size()) return task;
    const UnitOrder order = match.unit_order[slot];
    if (order == ATTACK) return Task::FIGHT;
    const bool waits = order == NO_ORDER || (order == ATTACK_MOVE && match.animation[slot] == Anim::IDLE);
    return waits && match.target[slot] == -1 ? Task::IDLE : task;
}

// What a plane is told while it is being armed it does when it is ready.
static bool has_orders(const Snapshot &match, int32_t unit) {
    const auto queues = [&](const OrderQueue::Plan &plan) { return plan.slot == unit; };
    return match.unit_order[size_t(unit)] != NO_ORDER || std::any_of(match.order_plans.begin(), match.order_plans.end(), queues);
}

std::string Strings::task_text(const Snapshot &match, int32_t unit, const Content &content) {
    const MatchState &state = match.match;
    if (unit < 0 || size_t(unit) >= state.task.size()) return "";
    const size_t slot = size_t(unit);
    if (slot < match.sky.grounded_until.size() && match.sky.grounded_until[slot] > match.step)
        return text(has_orders(match, unit) ? "task_arming_first" : "task_arming");
    const Task task = seen_task(match, slot);
    if (const int32_t ship = match.sea.transport.get(unit, -1); ship >= 0 && task == Task::IDLE)  // waits for it at the shore
        return format_text("task_target", text("task_enter"), resolve(content.units().ids[size_t(match.type[size_t(ship)])], &content));
    std::string line = text(std::string("task_") + TASKS[size_t(task)]);
    const int32_t carried = state.carried_kind[slot];
    if (carried >= 0 && carried < int32_t(std::size(RESOURCE_NAMES)) && state.carried_amount[slot] >= 0.5f)  // less reads "0 Food"
        line = format_text("carrying", line, state.carried_amount[slot], text(RESOURCE_NAMES[carried]));

    const TargetKind kind = state.task_target_kind[slot];
    if (kind == TargetKind::NONE) return line;
    std::string target = text(std::string("target_") + TARGETS[size_t(kind)]);
    const int32_t at = state.task_target[slot];
    const auto named = [&](const Content::Table &table, const std::vector<int32_t> &types) {
        if (at < 0 || size_t(at) >= types.size()) return;
        const int32_t type = types[size_t(at)];
        if (type >= 0 && type < table.count()) target = resolve(table.ids[size_t(type)], &content);
    };
    if (kind == TargetKind::BUILDING) named(content.buildings(), match.buildings.type);
    if (kind == TargetKind::UNIT) named(content.units(), match.type);
    return format_text("task_target", line, target);
}

static bool is_called(const Value &unit, const std::string &id) {
    return lists(unit["roles"], id) || id == unit["id"].text() || id == unit["line"].text();
}

std::string Strings::counter_text(const Value &unit, const Content &content, int32_t age, bool strong) {
    const Content::Table &units = content.units();
    const auto comes = [&](const std::string &id) {
        for (int32_t kind = 0; kind < units.count(); ++kind) {
            if (!is_called(units.row(kind), id)) continue;
            const int32_t of = content.ages().index_of(units.row(kind)["age"].text());
            if (of == age || of == age + 1) return true;
        }
        return false;
    };
    std::vector<std::string> named;
    for (const Value &pair : content.source["counters"]["required_counters"].list()) {
        const std::string &own = pair[strong ? "winner" : "loser"].text(), &other = pair[strong ? "loser" : "winner"].text();
        if (is_called(unit, own) && !contains(named, other) && comes(other)) named.push_back(other);
    }
    // The pairs above are of units; for buildings the multiplier decides.
    constexpr double CLEAR_LEAD = 1.4;  // the smallest lead among those pairs: a bow's over infantry
    if (strong && content.source["counters"]["multipliers"][unit["attack_type"].text()]["building"].number() >= CLEAR_LEAD)
        named.push_back("counter_buildings");
    std::string list;
    for (const std::string &id : named) list += (list.empty() ? "" : text("separator")) + resolve(id, &content);
    return format_text(strong ? "strong_data" : "weak_data", named.empty() ? text("no_counter") : list);
}
