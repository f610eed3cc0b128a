#include <algorithm>

#include "play/match.h"
#include "play/sim_adapter.h"
#include "ui/data/selection_card.h"

constexpr int64_t SHIFT_TRAINS = 5;  // at one press

bool SimAdapter::dispatch(const HudIntent &intent) {
    ++attempts;
    last_action = intent.action;
    last_result = {};
    if (match.menu != Match::Menu::NONE && intent.action != HudIntent::RESIGN) return false;
    received = false;
    const bool ok = carry_out(intent);
    if (!received) last_result = {ok, "", true};
    return ok;
}

bool SimAdapter::receive(bool ok, std::string_view reason) {
    received = true;
    last_result = {ok, std::string(reason), false};
    refused(reason);
    return ok;
}

bool SimAdapter::order(const Command &command) {
    const Verdict verdict = match.presentation.input_world().order(player(), command);
    return receive(verdict.ok(), verdict.reason);
}

bool SimAdapter::command(WarInput::Request request) {
    if (request.formation) {
        match.orders->formation = std::clamp(*request.formation, 0, 2);
        return true;
    }
    if (request.entry.type == Action::TRADE) {
        Command trade;
        trade.type = Action::TRADE;
        trade.resource = int64_t(request.resource);
        trade.buy = request.buy;
        return order(trade);
    }
    if (request.entry.type == Action::TRAIN && (match.shift_held || match.orders->finger_adds)) request.count = SHIFT_TRAINS;
    const Orders::Result result = match.activate_command(request);
    return receive(result.ok, result.reason);
}

bool SimAdapter::carry_out(const HudIntent &intent) {
    Orders &hand = *match.orders;
    const auto receipt = [&](const Orders::Result &result) { return receive(result.ok, result.reason); };
    const auto on_map = [&](Vec2 share) { return share * double(match.map.size_m); };
    const bool queues = match.shift_held || hand.finger_adds;
    switch (intent.action) {
    case HudIntent::COMMAND: return command(intent.request);
    case HudIntent::UNQUEUE: return receipt(hand.unqueue(intent.id, intent.count));
    case HudIntent::CANCEL_QUEUE: return receipt(hand.cancel_queue(intent.index));
    case HudIntent::RESIGN: return receipt(match.resign_match());
    case HudIntent::IDLE_CITIZEN: return hand.select_idle(true, match.ctrl_held || hand.finger_adds), true;
    case HudIntent::IDLE_SOLDIER: return hand.select_idle(false, match.ctrl_held || hand.finger_adds), true;
    case HudIntent::ALL_SOLDIERS: return hand.select_all_soldiers(), true;
    case HudIntent::CHOOSE_SAVED: return hand.choose_group(intent.index, hand.finger_adds), true;
    case HudIntent::SAVE_CHOSEN: return hand.save_group(intent.index), true;
    case HudIntent::HOLD_SHIFT:
        hand.finger_adds = !hand.finger_adds;
        if (!hand.finger_adds) match.placement->end_series();
        return true;
    case HudIntent::SELECT_GROUP: return hand.select_type(intent.id), true;
    case HudIntent::PAGE: return grid.next_page(), true;
    case HudIntent::TAB: return grid.press(intent.id);
    case HudIntent::MINIMAP:
        if (hand.armed_for_ground()) return receipt(hand.order_ground(on_map(intent.point), queues));
        return match.look_at(on_map(intent.point)), true;
    case HudIntent::NOTICE: return match.look_at(intent.point), true;
    case HudIntent::MINIMAP_ORDER: return receipt(hand.order_ground(on_map(intent.point), queues));
    case HudIntent::FIND_BUILDING: return choose_next(own_buildings(intent.id), find_cursors.try_emplace(intent.id, -1).first->second);
    case HudIntent::IDLE_BUILDING: {
        std::vector<Ref> idle;
        for (const SelectionCard::Producer &producer : CardWriter(*now, *match.content, player(), end_age()).town().idle_buildings)
            idle.push_back(producer.building);
        return choose_next(idle, idle_cursor);
    }
    case HudIntent::RALLY:
        for (const CommandEntry &entry : hand.commands())
            if (entry.type == Action::RALLY) return command(WarInput::requests(entry).front());
        return true;
    case HudIntent::TRIBUTE_OPEN:
        tribute_open = !tribute_open && tribute();
        refused("");  // the card tells of its own refusals alone
        return true;
    case HudIntent::TRIBUTE: {
        Command gift;
        gift.type = Action::TRIBUTE;
        gift.to = int64_t(intent.seat);
        gift.resource = int64_t(intent.resource);
        gift.amount = intent.amount;
        return order(gift);
    }
    }
    return false;
}

std::vector<Ref> SimAdapter::own_buildings(std::string_view id) const {
    const Buildings &b = now->buildings;
    const int32_t kind = match.content->buildings().index_of(id);
    std::vector<Ref> found;
    for (int32_t slot = 0; slot < b.count() && kind >= 0; ++slot)
        if (b.alive[size_t(slot)] && b.owner[size_t(slot)] == player() && b.type[size_t(slot)] == kind)
            found.push_back({slot, b.generation[size_t(slot)]});
    return found;
}

// The list may have changed since the last press: the cursor counts places, not buildings.
bool SimAdapter::choose_next(const std::vector<Ref> &buildings, int32_t &cursor) {
    if (buildings.empty()) return false;
    cursor = (cursor + 1) % int32_t(buildings.size());
    const Ref next = buildings[size_t(cursor)];
    Selection chosen;
    chosen.building = next;
    match.orders->select(chosen);
    match.look_at(now->buildings.position[size_t(next.slot)]);
    return true;
}
