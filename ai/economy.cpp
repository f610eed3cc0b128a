#include "ai/economy.h"

#include <cmath>

#include "ai/rival_tables.h"
#include "ai/war/battle_estimate.h"
#include "engine/core/odd_number.h"
#include "engine/core/state.h"
#include "sim/setup/save_migration.h"

static constexpr size_t MOST_HEARD = 512;

std::unique_ptr<Rival> make_rival(const RivalSeat &seat, const std::shared_ptr<const Content> &content) {
    return std::make_unique<RivalEconomy>(seat, content);
}

RivalEconomy::RivalEconomy(const RivalSeat &seat, std::shared_ptr<const Content> rules_of_match)
    : player(seat.player),
      personality(Personality::choose(seat.seed, seat.player, seat.personality)),
      next_step(seat.first_step) {
    static constexpr std::string_view BASE = ":base";
    std::string_view asked_level = seat.level;
    baseline = asked_level.ends_with(BASE);
    if (baseline) asked_level.remove_suffix(BASE.size());
    if (RivalTables::levels()[asked_level].is<Value::Dict>()) level = asked_level;
    level_row = RivalTables::levels()[level];
    Personality::apply_level(level_row, personality);
    controller.opening = Openings::choose(seat.map, personality, seat.start_age);
    age_row = Value::Dict();
    rules.value = std::move(rules_of_match);
    Estimate::of(rules.value);  // now, while the match is made, and not in the first fight
}

// Times in the tables are seconds; 1.15 of them are 11 steps, since 1.15 / 0.1 is a little less than 11.5.
int64_t RivalEconomy::steps(double seconds) { return int64_t(std::round(seconds / DT)); }
int64_t RivalEconomy::steps_of(std::string_view key, double fallback) const {
    return steps(level_row[key].number(fallback));
}

bool RivalEconomy::completed(const SnapshotPtr &snapshot, const RivalChannel &channel, const Pause &pause) {
    if (snapshot->step < next_step) {
        if (level_row["alert_events"].boolean()) hear(*snapshot);
        return true;
    }
    if (snapshot->match.out[size_t(player)] || snapshot->match.winner >= 0) return true;
    next_step = snapshot->step + steps_of("decision_seconds");
    newest.value = snapshot;
    transport.value = &channel;
    asked.value = Asked(*channel.world, player);
    stage.value = 0;
    return !pause() && think(pause);
}

bool RivalEconomy::resume(const Pause &pause) { return think(pause); }

bool RivalEconomy::think(const Pause &pause) {
    while (next_part())
        if (pause()) return false;
    return true;
}

// The order of work, cut where a decision may pause. Whatever a part needs of the ones before it stands in a member.
bool RivalEconomy::next_part() {
    static constexpr int32_t FIRST_PLAN = 2, LAST_PLAN = FIRST_PLAN + Controller::SUBJECTS - 1;
    const int32_t part = stage.value++;
    if (part == 0) {
        seen.value = perception->read(*newest.value, player, content());
        return true;
    }
    if (part == 1) {
        begin_decision();
        return true;
    }
    if (part <= LAST_PLAN) controller.run(part - FIRST_PLAN, *this, view(), next_row.value);
    if (part < LAST_PLAN) return true;

    const RivalView::Building *town = this->town();
    const Vec2 home = town ? town->position : Vec2{};
    switch (part - LAST_PLAN) {
        case 0:
            age_row = next_row.value;
            number_citizens();
            if (!town) return end_decision(), false;
            for (const RivalView::Building &building : view().buildings)
                for (const RivalView::Queued &queued : building.queue) reserved += queued.reserved;
            advance_age();
            return true;
        case 1: assign_jobs(home); return true;
        case 2:
            if (saving) return true;
            for (const RivalView::Building &each : view().buildings)
                if (each.id == "town_centre") train(each);
            house_and_barracks(home);
            if (!expansion_enabled) settle_at_sites(home);
            buy();
            return true;
        case 3:
            tend_foundations();
            build_granary(home);
            if (!expansion_enabled) move_into_settlement(home);
            return true;
        default: military(home); return end_decision(), false;
    }
}

void RivalEconomy::hear(const Snapshot &snapshot) {
    for (const StepEvent &event : snapshot.events) {
        if (heard.size() >= MOST_HEARD) return;
        if (event.player == player && (event.kind == EventKind::ATTACKED || event.kind == EventKind::UNIT_DIED))
            heard.push_back({event.kind, event.step, event.position, event.subject, event.target});
    }
}

void RivalEconomy::begin_decision() {
    RivalView &now = seen.value;
    now.events.insert(now.events.begin(), heard.begin(), heard.end());
    heard.clear();
    if (now.age != age_seen) {
        age_seen = now.age;
        age_since = now.step;
    }

    perils.note(*this);
    budget = now.resources;
    reserved = citizen_orders = 0;
    cap_mode = ArmyPlan::cap_mode_now(cap_mode, now);
    rich = !age_row.dict().empty() && ArmyPlan::rich_now(rich, *this, now, age_row);
    planned.clear();
    planned_farms.clear();
    planned_workers.clear();
    claimed_towns.clear();
    site_sent.clear();
    need_split.clear();

    const CommandEntry *advance = advance_entry();
    advance_open = advance && (advance->available() || advance->reason == "queue_full" ||
                               advance->reason.starts_with("not_enough_"));
    learn_failed_sources();
    ordered_now.clear();
    pending_jobs.clear();
    farm_no_plot = false;
    for (const int64_t key : retries.keys())
        if (*retries.find(key) <= now.step) retries.erase(key);
    next_row.value = controller.age_row(*this);
}

void RivalEconomy::number_citizens() {
    OrderedMap<UnitKey, bool> here;
    for (const RivalView::Unit &citizen : view().units) {
        const UnitKey key = key_of(citizen.ref);
        here[key] = true;
        if (!ordinals.contains(key)) ordinals[key] = next_ordinal++;
    }
    for (const UnitKey key : jobs.keys())
        if (!here.contains(key)) jobs.erase(key);
}

void RivalEconomy::end_decision() {
    transport.value = nullptr;
    asked.value = {};
    newest.value = nullptr;  // its buffers can be used again
}

std::string RivalEconomy::save() const { return save_state(*this); }

std::string RivalEconomy::fault() const {
    if (steps_of("decision_seconds") <= 0) return "its level has no decision_seconds";
    if (!need_split.empty() && need_split.size() != RESOURCES)
        return "need_split has " + std::to_string(need_split.size()) + " entries";
    OddNumber odd;
    odd.look("it", *this);
    if (!odd.found.empty()) return std::string(odd.found) + " holds a number that is none, or too large";
    for (const auto &kind : controller.sightings.seen)
        if (kind.key < 0 || kind.key >= content().units().count()) return "it has seen an unknown kind of soldier";
    const Naval &naval = controller.naval;
    for (const std::string &wrong : {naval.shores.fault(), naval.fishing.fault(), naval.ferry.fault()})
        if (!wrong.empty()) return wrong;
    if (army_short < -1 || army_short >= RESOURCES) return "it lacks an unknown resource";
    if (army_phase < 0 || army_phase > 3) return "army_phase is " + std::to_string(army_phase);
    for (const OrderedMap<UnitKey, Job> *known : {&jobs, &pending_jobs})
        for (const auto &job : *known)
            if (job.value.resource < 0 || job.value.resource >= RESOURCES) return "a citizen gathers an unknown resource";
    return "";
}

constexpr size_t MOST_BYTES = 16 << 20;  // of memory, when he has long played

std::string RivalEconomy::restore(std::string_view bytes) {
    RivalEconomy fresh = *this;
    std::string fault = read_state(fresh, bytes, MOST_BYTES);
    fresh.rules = rules;
    if (fault.empty()) fault = fresh.player != player ? "it plays another seat" : fresh.fault();
    if (!fault.empty()) return fault;
    // They go by the step, and the match may come to the same one again by another way.
    fresh.ground = {};
    fresh.food = {};
    *this = std::move(fresh);
    return "";
}

void RivalEconomy::move_ages() { age_seen = SaveMigration::age(age_seen); }
