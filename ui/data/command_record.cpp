#include "ui/data/command_record.h"

#include <algorithm>
#include <cmath>

#include "data/resource_names.h"
#include "player/keys.h"
#include "ui/texts/strings.h"

using Strings::format_text;

static std::string glyph_of(const WarInput::Request &request) {
    const CommandEntry &entry = request.entry;
    if (request.formation) return CommandRecord::FORMATIONS[std::clamp(*request.formation, 0, 2)];
    switch (entry.type) {
    case Action::BUILD: return entry.id;
    case Action::TRAIN: return "train_" + entry.id;
    case Action::STANCE: return request.stance == "hold_ground" ? "hold" : request.stance;
    case Action::BELL: return entry.clear ? "bell_clear" : "bell";
    case Action::RESEARCH: return entry.id.empty() ? "tech_generic" : "research_" + entry.id;
    case Action::ATTACK_MOVE: return "attack";
    case Action::RALLY: return "flag";
    case Action::TRADE: return RESOURCE_NAMES[std::clamp(request.resource, 0, RESOURCES - 1)];
    default: return std::string(name_of(entry.type));
    }
}

static std::string description_of(const CommandEntry &entry, const Content &content) {
    if (entry.type == Action::REARM && !entry.to.empty()) {  // its id is a line's, and some lines are called like a unit
        std::string from;
        for (const std::string &unit : entry.from_units) from += (from.empty() ? "" : " and ") + Strings::resolve(unit, &content);
        return format_text("rearm_about", from, Strings::resolve(entry.to, &content));
    }
    for (const Content::Table *table : {&content.units(), &content.buildings(), &content.technologies()})
        if (const int32_t row = table->index_of(entry.id); row >= 0) return table->text(row, "description");
    const std::string id = "description_" + (entry.id.empty() ? std::string(name_of(entry.type)) : entry.id);
    const bool told = entry.type == Action::TRAIN || entry.type == Action::BUILD || entry.type == Action::WALL ||
                      entry.type == Action::RESEARCH || entry.type == Action::REARM;
    return !told && Strings::has(id) ? Strings::text(id) : "";
}

HudCommand CommandRecord::made(const WarInput::Request &request, const Content &content) {
    const CommandEntry &entry = request.entry;
    HudCommand record;
    record.blank = false;
    record.id = entry.id;
    record.request = request;
    record.name = request.name;
    record.glyph = glyph_of(request);
    record.glyph_group = request.formation ? "formation" : std::string(name_of(entry.type));
    const bool dear = entry.reason.starts_with("not_enough_");
    record.availability = entry.available() ? HudCommand::Availability::READY
                          : dear            ? HudCommand::Availability::UNAFFORDABLE
                                            : HudCommand::Availability::DISABLED;
    if (!entry.available()) record.requirement = entry.reason;
    record.cost = entry.cost;
    record.time = entry.time;
    if (!request.formation && entry.type != Action::TRADE) record.description = description_of(entry, content);
    if (entry.type == Action::REARM && !entry.to.empty()) {
        record.upgrade_to = entry.to;
        record.title = format_text("upgrade_title", Strings::resolve(entry.to, &content));
    }
    if (const int32_t kind = content.units().index_of(entry.id); entry.type == Action::TRAIN && kind >= 0) {
        const Value &row = content.units().row(kind);
        record.unit_stats = {row["hit_points"].number(), row["attack"].number(), row["armour"].number(), row["range"].number(),
                             content.units().number("speed", kind)};
        record.places = int32_t(row["population"].number(1));
    }
    return record;
}

HudCommand CommandRecord::formation(int32_t index, bool chosen, const Content &content) {
    WarInput::Request request;
    request.formation = index;
    request.name = FORMATIONS[index];
    HudCommand record = made(request, content);
    record.description = Strings::text(request.name + "_about");
    record.chosen = chosen;
    return record;
}

HudCommand CommandRecord::bargain(int32_t resource, bool buy, const Market::Prices &market, std::string_view reason, const Content &content) {
    const std::string goods = RESOURCE_NAMES[resource];
    const double gold = double((buy ? market.buy : market.sell)[size_t(resource)]);
    WarInput::Request request;
    request.entry.type = Action::TRADE;
    request.entry.reason = reason;
    request.entry.cost[size_t(buy ? int32_t(GOLD) : resource)] = float(buy ? gold : market.lot);
    request.resource = resource;
    request.buy = buy;
    request.name = (buy ? "buy_" : "sell_") + goods;
    HudCommand record = made(request, content);
    record.gold = gold;
    record.description = format_text(buy ? "trade_buy_about" : "trade_sell_about", std::llround(market.lot), Strings::lowered(Strings::text(goods)),
                                     std::llround(gold));
    return record;
}

static void take_key(HudCommand &record, int32_t key) {
    record.key = key;
    record.key_text = key == Key::NONE ? "" : Keys::label(key);
}

void CommandRecord::set_key(HudCommand &record, std::string_view key_action) {
    record.key_id = "key_" + std::string(key_action);
    take_key(record, key_action.empty() ? int32_t(Key::NONE) : Keys::code(key_action));
}

void CommandRecord::set_grid_key(HudCommand &record, int32_t slot) {
    record.key_id = std::string("key_") + "QERTYZXCVB"[slot];
    take_key(record, Keys::grid(slot));
}
