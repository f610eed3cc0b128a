#include "ai/war/at_sea.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"

int32_t AtSea::capacity() const {
    if (transports.empty() || transports.front()->type < 0) return 10;
    return std::max(1, int32_t(host.content().units().row(transports.front()->type)["transport_capacity"].number(10)));
}

int32_t AtSea::first_wave() const {
    const Value::List &waves = age_row["wave_thresholds"].list();
    return waves.empty() ? 18 : int32_t(waves.front().number());
}

int32_t Ships::queued(const RivalEconomy &host, const RivalView::Building &building, std::string_view role) {
    return int32_t(std::count_if(building.queue.begin(), building.queue.end(), [&](const RivalView::Queued &entry) {
        return entry.kind == QueueKind::TRAINING && host.content().units().text(entry.type, "role") == role;
    }));
}

bool Ships::train(RivalEconomy &host, const RivalView::Building &building, std::string_view role) {
    const Content::Table &units = host.content().units();
    for (const CommandEntry &entry : host.asked->training(building.ref)) {
        if (!entry.available() || units.text(units.index_of(entry.id), "role") != role) continue;
        Command order = building_order(Action::TRAIN, building.ref);
        order.id = entry.id;
        return host.send(order);
    }
    return false;
}

std::vector<Vec2> Ships::way_back(Vec2 goal, Vec2 home) {
    const Vec2 way = home - goal;
    const double farthest = std::min(0.7 * double(way.length()), 160.0);
    std::vector<Vec2> points;
    for (double back = 0; back <= farthest; back += 10) points.push_back(goal + way.normalised() * back);
    return points;
}

const std::vector<Vec2> &Ships::landing_offsets() {
    static const std::vector<Vec2> OFFSETS = Troops::rings({6, 12, 20, 30});
    return OFFSETS;
}

bool Ships::land(RivalEconomy &host, Ref transport, Vec2 goal, Vec2 home) {
    const Command unload = units_order(Action::UNLOAD, {transport});
    for (const Vec2 point : way_back(goal, home))
        if (Troops::send_near(host, unload, point, landing_offsets())) return true;
    return false;
}
