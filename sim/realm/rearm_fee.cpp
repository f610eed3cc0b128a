#include "sim/realm/rearm_fee.h"

#include "data/content.h"
#include "sim/buildings/building_population.h"

Price rearm_fee(const Content &content, const Value &rearming) {
    if (!rearming["cost"].is_null()) return BuildingPopulation::price_of(rearming["cost"]);
    const double times = content.source["upgrades"]["rearm_policy"]["cost_multiplier_by_age"][rearming["age"].text()].number(2.0);
    Price fee = BuildingPopulation::price_of(content.units().row(rearming["to"].text())["cost"]);
    for (float &amount : fee) amount = float(double(amount) * times);
    return fee;
}
