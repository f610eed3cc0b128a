#include "view/units/unit_deaths.h"

#include <algorithm>

#include "view/fog_policy.h"
#include "view/units/unit_renderer.h"

static bool boarded(const Snapshot &latest, int32_t slot) {
    return std::any_of(latest.events.begin(), latest.events.end(),
                       [&](const StepEvent &event) { return event.raw.kind == EventKind::BOARDED && event.raw.slot == slot; });
}
// One who moved into a house is gone, too, but doesn't play his death.
static bool has_died(const Snapshot &latest, int32_t slot) {
    return !is_valid(latest, slot) && latest.position(slot).is_finite() &&
           (latest.alive[size_t(slot)] || latest.animation[size_t(slot)] == Anim::DIE);
}

void UnitDeaths::clear() {
    dead.clear();
    hurts.clear();
}

void UnitDeaths::age(const Snapshot &latest, int32_t player) {
    std::vector<Corpse> moved;
    std::erase_if(dead, [&](Corpse &corpse) {
        if (latest.step >= corpse.step + corpse.life || !Fog::live_visible(latest, player, corpse.position, corpse.owner)) return true;
        if (corpse.key < 0) return false;
        if (corpse.key >= latest.unit_count() || boarded(latest, corpse.key)) return true;
        if (latest.generation[size_t(corpse.key)] == corpse.generation) return is_valid(latest, corpse.key);
        corpse.key = --last_key;  // another one has his slot
        moved.push_back(std::move(corpse));
        return true;
    });
    dead.insert(dead.end(), moved.begin(), moved.end());
}

void UnitDeaths::observe(const Snapshot &old, const Snapshot &latest, int32_t player, const std::vector<DrawEntry> &table,
                         const std::function<void(Corpse &)> &finish) {
    age(latest, player);
    const int32_t slots = std::min(old.unit_count(), latest.unit_count());
    for (int32_t slot = 0; slot < slots; ++slot) {
        const size_t i = size_t(slot);
        if (!is_valid(old, slot) || latest.generation[i] != old.generation[i] || !has_died(latest, slot)) continue;
        const DrawEntry &entry = table[size_t(old.type[i])];
        if (entry.kind == DrawEntry::NOTHING || boarded(latest, slot)) continue;
        if (!Fog::live_visible(old, player, slot) || !Fog::live_visible(latest, player, latest.position(slot), old.owner[i])) continue;
        Corpse corpse;
        corpse.key = corpse.slot = slot;
        corpse.generation = old.generation[i], corpse.type = old.type[i], corpse.owner = old.owner[i];
        corpse.position = latest.position(slot), corpse.before = old.position(slot);
        corpse.facing = latest.facing[i], corpse.facing_before = old.facing[i];
        corpse.step = latest.step;
        const bool lies = entry.kind != DrawEntry::HULL || entry.lift == Hulls::ON_GROUND;
        corpse.life = lies ? LINGER_STEPS + SINK_STEPS : entry.lift == Hulls::ON_WATER ? SHIP_STEPS : PLANE_STEPS;
        finish(corpse);
        dead.push_back(std::move(corpse));
    }
    while (dead.size() > size_t(CAP))
        dead.erase(std::min_element(dead.begin(), dead.end(),
                                    [](const Corpse &a, const Corpse &b) { return std::tie(a.step, a.key) < std::tie(b.step, b.key); }));
}

void UnitDeaths::observe_hurt(const Snapshot &old, const Snapshot &latest, int32_t player, FightMoves &fights) {
    if (hurts.size() < size_t(latest.unit_count())) hurts.resize(size_t(latest.unit_count()));
    const int32_t slots = std::min(old.unit_count(), latest.unit_count());
    for (int32_t slot = 0; slot < slots; ++slot) {
        const size_t i = size_t(slot);
        if (latest.health_fraction[i] >= old.health_fraction[i] || latest.generation[i] != old.generation[i] || !is_valid(latest, slot) ||
            !is_valid(old, slot))
            continue;
        if (!Fog::live_visible(old, player, slot) || !Fog::live_visible(latest, player, slot)) continue;
        hurts[i] = {latest.generation[i], latest.step};
        fights.hurt_from(old, latest, slot);
    }
}

double UnitDeaths::sink(double elapsed) { return std::clamp((elapsed - LINGER_STEPS * DT) / (SINK_STEPS * DT), 0.0, 1.0); }

bool UnitDeaths::recently_hurt(const Snapshot &current, int32_t slot) const {
    const size_t i = size_t(slot);
    return i < hurts.size() && hurts[i].generation == current.generation[i] && current.step - hurts[i].step < BAR_HURT_STEPS;
}

float UnitDeaths::hurt_stamp(const Snapshot &current, int32_t slot) const {
    const size_t i = size_t(slot);
    if (i >= hurts.size() || hurts[i].generation != current.generation[i]) return 0.0f;
    const double age = double(current.step - hurts[i].step) * DT;
    return age <= FLASH_SECONDS + FLINCH_EXTRA_SECONDS ? UnitInstance::hurt_stamp(age) : 0.0f;
}
