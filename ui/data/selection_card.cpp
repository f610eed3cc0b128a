#include "ui/data/selection_card.h"

#include <algorithm>
#include <cmath>

#include "data/lists.h"
#include "sim/buildings/standing.h"
#include "sim/realm/unit_improvements.h"
#include "sim/work/economy.h"
#include "ui/art/art_bindings.h"
#include "ui/texts/strings.h"
#include "view/fog_policy.h"
#include "view/units/citizen_gender.h"
#include "view/units/unit_table.h"

using Strings::format_text;

constexpr const char *SITE_NAMES[] = {"forage", "herd", "fish", "stone", "gold", "iron"};
constexpr double ENDLESS = 100000;  // left in a mine that never runs out

static int32_t percent(double share) { return int32_t(std::lround(share * 100.0)); }

static void count(std::vector<HudCount> &list, std::string_view id, int32_t amount = 1) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const HudCount &row) { return row.id == id; });
    if (found == list.end()) list.push_back({std::string(id), amount});
    else found->count += amount;
}

CardWriter::CardWriter(const Snapshot &now, const Content &content, int32_t player, int32_t end_age)
    : now(now), content(content), economy(content.source["economy"]), populating(economy["populating"]), player(player), end_age(end_age) {}

std::string_view CardWriter::building_id(int32_t slot) const {
    const int32_t type = now.buildings.type[size_t(slot)];
    return type < 0 ? "" : std::string_view(content.buildings().ids[size_t(type)]);
}

bool CardWriter::lives(Ref building) const { return stands(now.buildings, building); }

std::string_view CardWriter::unit_glyph(const Value &row) {
    if (row["role"].text() == "citizen") return "citizen";
    const auto has = [&](const char *role) { return lists(row["roles"], role); };
    return has("mounted") ? "mounted" : has("ordinary_ranged") ? "ranged" : has("anti_mounted") ? "spear" : "melee";
}

SelectionCard CardWriter::card(const Selection &chosen) const {
    std::vector<Ref> units;
    for (const Ref unit : chosen.units)
        if (now.lives(unit)) units.push_back(unit);
    const auto trades = [&](Ref unit) { return content.units().row(now.type[size_t(unit.slot)])["role"].text() == "trader"; };

    SelectionCard card;
    if (units.empty() && !lives(chosen.building) && !(chosen.site >= 0 && size_t(chosen.site) < now.match.site_kind.size())) card = town();
    else if (units.size() >= 2) group(units, card);
    else if (units.size() == 1) unit(units.front(), card);
    else if (lives(chosen.building)) building(chosen, card);
    else site(chosen.site, card);
    if (!units.empty() && std::all_of(units.begin(), units.end(), trades)) card.hint = "production_hint_trader";
    return card;
}

void CardWriter::group(const std::vector<Ref> &units, SelectionCard &card) const {
    card.kind = SelectionCard::Kind::SOLDIERS;
    card.name = "selected_units";
    card.cargo_text = cargo_text(units);
    for (const Ref unit : units) {
        const std::string &id = content.units().ids[size_t(now.type[size_t(unit.slot)])];
        count(card.groups, id);
        const auto row = std::find_if(card.groups.begin(), card.groups.end(), [&](const HudCount &group) { return group.id == id; });
        const size_t at = size_t(row - card.groups.begin());
        card.group_health.resize(card.groups.size());
        card.group_health[at] += double(now.health_fraction[size_t(unit.slot)]);
    }
    for (size_t i = 0; i < card.groups.size(); ++i) card.group_health[i] /= card.groups[i].count;
}

void CardWriter::unit(Ref unit, SelectionCard &card) const {
    const size_t slot = size_t(unit.slot);
    const int32_t type = now.type[slot];
    const Value &row = content.units().row(type);
    card.kind = SelectionCard::Kind::UNIT;
    card.name = type < 0 ? "unknown_subject" : content.units().ids[size_t(type)];
    const std::string art(UnitTable::art_of(content, card.name));
    if (Gender::shows_woman(art, unit.slot, unit.generation))
        if (const std::string woman = art + "_woman"; !ArtBindings::command_icon_path("train", woman, "").empty()) card.portrait = woman;
    card.max_hp = row["hit_points"].number(1.0);
    card.hp = double(now.health_fraction[slot]) * card.max_hp;
    card.stats = {row["attack"].number(), row["armour"].number(), row["range"].number(), content.units().number("speed", type)};
    card.task = Strings::task_text(now, unit.slot, content);
    for (const Trade::Link &route : now.trade_routes)
        if (route.cart == unit.slot) card.task = format_text(route.loaded ? "task_trading_home" : "task_trading", std::llround(route.gold));
    card.dynamic_task = true;
    const int32_t age = now.match.age[size_t(player)];
    card.beats_text = Strings::counter_text(row, content, age, true);
    card.weak_text = Strings::counter_text(row, content, age, false);
    card.cargo_text = cargo_text({unit});
}

std::string CardWriter::cargo_text(const std::vector<Ref> &units) const {
    int64_t berths = 0;
    size_t aboard = 0;
    for (const Ref unit : units) {
        berths += content.units().row(now.type[size_t(unit.slot)])["transport_capacity"].integer();
        for (const Sea::Cargo &cargo : now.sea.cargo)
            if (cargo.transport == unit.slot) aboard += cargo.kinds.size();
    }
    return berths > 0 ? format_text("cargo_count", aboard, berths) : "";
}

void CardWriter::building(const Selection &chosen, SelectionCard &card) const {
    const Buildings &b = now.buildings;
    const size_t slot = size_t(chosen.building.slot);
    const std::string_view id = building_id(chosen.building.slot);
    card.kind = SelectionCard::Kind::BUILDING;
    card.name = id.empty() ? "unknown_subject" : std::string(id);
    card.look = content.ages().ids[size_t(b.look[slot])];
    card.hp = double(b.health[slot]);
    card.max_hp = std::max(1.0, double(b.max_health[slot]));
    card.count = 1;
    card.progress = 1.0;
    if (b.owner[slot] != player) return;  // what others do behind their walls is theirs alone
    card.progress = double(b.progress[slot]);
    card.sheltering = b.sheltering[slot];
    card.moved_in = b.moved_in[slot];
    if (id == "town_centre" && card.moved_in >= populating["capitol_citizens"].integer(15)) card.title = "capitol";
    card.rally_text = rally_text(chosen.building.slot);
    card.inside_text = inside_text(id, card.moved_in, card.sheltering);
    card.inside_tip = inside_tip(id);
    for (int32_t place = 0; place < QUEUE_LENGTH; ++place) {
        const size_t entry = slot * QUEUE_LENGTH + size_t(place);
        if (b.queue_kind[entry] == QueueKind::EMPTY) continue;
        const double left = std::max(0.0, b.queue_duration[entry] - b.queue_elapsed[entry]);
        card.queue.push_back({place, queue_id(entry), double(b.queue_progress[entry]), int32_t(std::ceil(left)), queue_name(entry)});
    }
    std::vector<Ref> all{chosen.building};
    for (const Ref other : chosen.also)
        if (lives(other)) all.push_back(other);
    card.count = int32_t(all.size());
    for (const Ref each : all) {
        for (size_t entry = size_t(each.slot) * QUEUE_LENGTH; entry < size_t(each.slot + 1) * QUEUE_LENGTH; ++entry)
            if (b.queue_kind[entry] != QueueKind::EMPTY) count(card.queued, queue_id(entry));
    }
}

std::string CardWriter::queue_id(size_t entry) const {
    const QueueKind kind = now.buildings.queue_kind[entry];
    const int32_t type = now.buildings.queue_type[entry];
    if (kind != QueueKind::TRAINING && kind != QueueKind::RESEARCH) return "advance";
    const Content::Table &table = kind == QueueKind::TRAINING ? content.units() : content.technologies();
    return type >= 0 && type < table.count() ? table.ids[size_t(type)] : "advance";
}

std::string CardWriter::queue_name(size_t entry) const {
    const QueueKind kind = now.buildings.queue_kind[entry];
    const size_t type = size_t(now.buildings.queue_type[entry]);
    if (kind == QueueKind::REARMING) {
        const Value &line = content.source["upgrades"]["rearming"].at(type);
        return Strings::format_text("upgrade_title", Strings::resolve(line["to"].text(), &content));
    }
    if (kind == QueueKind::IMPROVEMENT) {
        const std::string attribute = UnitImprovements::NAMES[type % UnitImprovements::ATTRIBUTES];
        return Strings::text("improve_" + attribute) + Strings::text("separator") +
               Strings::resolve(content.units().ids.at(type / UnitImprovements::ATTRIBUTES), &content);
    }
    return Strings::resolve(queue_id(entry), &content);
}

std::string CardWriter::rally_text(int32_t slot) const {
    const Buildings &b = now.buildings;
    switch (b.rally_kind[size_t(slot)]) {
    case RallyKind::NONE:  // a house calls nobody anywhere
        return content.buildings().row(b.type[size_t(slot)])["trains"].list().empty() ? "" : Strings::text("rally_none");
    case RallyKind::SITE: {
        const int32_t site = b.rally_target[size_t(slot)];
        const bool known = site >= 0 && size_t(site) < now.match.site_kind.size() && now.match.site_kind[size_t(site)] < std::size(SITE_NAMES);
        return format_text("rally_site", Strings::lowered(Strings::text(known ? SITE_NAMES[now.match.site_kind[size_t(site)]] : "target_site")));
    }
    case RallyKind::GRANARY: return Strings::text("rally_granary");
    case RallyKind::FOREST: return Strings::text("rally_forest");
    case RallyKind::FOUNDATION: {
        const Ref called{b.rally_target[size_t(slot)], b.rally_generation[size_t(slot)]};
        const bool there = lives(called);
        if (there && !b.finished(called.slot)) return Strings::text("rally_foundation");
        return Strings::text(there && building_id(called.slot) == "granary" ? "rally_granary" : "rally_position");
    }
    default: return Strings::text("rally_position");
    }
}

double CardWriter::bonus(int32_t moved_in) const {
    std::vector<Economy::Bonus> points;
    for (const Value &point : populating["mine_bonus"].list()) points.push_back({int32_t(point.at(0).number()), point.at(1).number()});
    return Economy::mine_bonus(points, moved_in);
}

std::string CardWriter::inside_text(std::string_view id, int32_t moved_in, int32_t sheltering) const {
    const std::string shelter = sheltering > 0 ? format_text("inside_sheltering", sheltering) : "";
    const int64_t room = id.empty() ? 0 : populating[id].integer();
    if (room <= 0) return shelter;
    std::string text;
    const Value &first = populating["mine_bonus"].at(0);
    if (id == "settlement") {
        const int64_t enough = populating["settlement"].integer(5);
        text = moved_in < enough ? format_text("inside_settlement", moved_in, room, enough) : Strings::text("growing_now");
    } else if (id == "granary") {
        text = format_text(moved_in >= room ? "inside_granary_on" : "inside_granary", moved_in, room, percent(populating["granary_bonus"].number()));
    } else if (!first.is_null() && moved_in < first.at(0).integer()) {
        text = format_text("inside_town_none", moved_in, room, first.at(0).integer(), percent(first.at(1).number()));
    } else {
        const int64_t capitol = populating["capitol_citizens"].integer(15);
        text = moved_in < capitol ? format_text("inside_town", moved_in, room, percent(bonus(moved_in)), capitol)
                                  : format_text("inside_capitol", moved_in, room, percent(bonus(moved_in)));
    }
    return shelter.empty() ? text : text + Strings::text("separator") + shelter;
}

std::string CardWriter::inside_tip(std::string_view id) const {
    if (id == "granary") return format_text("inside_tip_granary", populating["granary"].integer(8), percent(populating["granary_bonus"].number()));
    if (id != "settlement" && id != "town_centre") return "";
    std::string steps;
    for (const Value &point : populating["mine_bonus"].list())
        steps += (steps.empty() ? "" : ", ") + format_text("inside_tip_step", percent(point.at(1).number()), point.at(0).integer());
    return format_text("inside_tip_town", populating["mine_bonus_reach"].number(10), steps);
}

void CardWriter::site(int32_t site, SelectionCard &card) const {
    const MatchState &match = now.match;
    const size_t kind = std::min<size_t>(match.site_kind[size_t(site)], std::size(SITE_NAMES) - 1);
    const bool mine = kind >= MapData::STONE;
    card.kind = SelectionCard::Kind::SITE;
    card.name = SITE_NAMES[kind];
    card.title = "site_name_" + card.name;
    const Fog::ShownSite &known = (*Fog::sites(now, player))[size_t(site)];
    card.amount = known.amount;
    card.full = known.full_amount;
    card.endless = mine && card.amount >= ENDLESS;
    if (mine) card.bonus_text = bonus_text(site);
    card.workers = Strings::site_workers(now, site, player);
    card.capacity = Strings::site_capacity(now, site, player, content);
}

std::string CardWriter::bonus_text(int32_t site) const {
    const Buildings &b = now.buildings;
    const Vec2 at = now.match.site_position[size_t(site)];
    double most = 0.0;
    std::string_view best;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.working(slot) || b.owner[i] != player || b.moved_in[i] < 1) continue;
        const std::string_view id = building_id(slot);
        if (id != "settlement" && id != "town_centre") continue;
        if (double(b.position[i].distance_to(at)) - double(b.radius[i]) > populating["mine_bonus_reach"].number(10)) continue;
        if (const double share = bonus(b.moved_in[i]); share > most) most = share, best = id;
    }
    return best.empty() ? "" : format_text("site_bonus", Strings::resolve(best, &content), percent(most));
}

SelectionCard CardWriter::town() const {
    SelectionCard card;
    card.name = "town_summary";
    card.summary = true;
    const auto add = [&](int32_t kind) { ++(content.units().row(kind)["role"].text() == "citizen" ? card.citizens : card.soldiers); };
    for (size_t i = 0; i < now.alive.size(); ++i)
        if (now.alive[i] && now.owner[i] == player) add(now.type[i]), card.sheltering += now.match.task[i] == Task::SHELTER;
    for (const Sea::Cargo &load : now.sea.cargo)
        if (now.owner[size_t(load.transport)] == player) std::for_each(load.kinds.begin(), load.kinds.end(), add);
    const Buildings &b = now.buildings;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.working(slot) || b.owner[i] != player) continue;
        card.moved_in += b.moved_in[i];
        if (content.buildings().row(b.type[i])["trains"].list().empty()) continue;
        ++card.producers;
        int32_t queued = 0;
        for (size_t entry = i * QUEUE_LENGTH; entry < (i + 1) * QUEUE_LENGTH; ++entry) queued += b.queue_kind[entry] != QueueKind::EMPTY;
        if (queued > 0) count(card.training, building_id(slot), queued);
        else card.idle_buildings.push_back({{slot, b.generation[i]}, std::string(building_id(slot))});
    }
    const int32_t age = now.match.age[size_t(player)];
    if (age < end_age && age + 1 < content.ages().count()) card.next_age = content.ages().ids[size_t(age + 1)];
    card.advancing = double(now.match.advance_progress[size_t(player)]);
    return card;
}
