#include "sim/realm/age_state.h"

#include <algorithm>
#include <utility>

#include "data/lists.h"
#include "sim/buildings/building_population.h"
#include "sim/buildings/building_questions.h"
#include "sim/realm/age_rules.h"
#include "sim/world.h"

void AgeState::setup(World &w) { effects.setup(w); }

std::string_view AgeState::validate(const World &w, int32_t player, const Command &command) const {
    if (command.type == Action::RESIGN) return w.match_state.out[player] ? "already_out" : "";
    return command.type == Action::REARM ? rearm_plan(w, player, command).reason : AgeRules::reason(w, player, command);
}

void AgeState::apply(World &w, int32_t player, const Command &command) {
    switch (command.type) {
        case Action::RESIGN: eliminate(w, player, "resign"); break;
        case Action::REARM: {
            const RearmPlan plan = rearm_plan(w, player, command);
            const auto queued = [&] {
                return w.structures.queues.enqueue(w, command.building->slot, QueueKind::REARMING, plan.row, plan.fee,
                                                   plan.seconds);
            };
            std::string_view refused = plan.reason;
            if (refused.empty() && !queued()) refused = "queue_refused";
            if (!refused.empty()) w.emit({.kind = EventKind::REFUSED, .player = player, .reason = std::string(refused)});
            break;
        }
        case Action::RESEARCH: {
            const Content::Table &technologies = w.content().technologies();
            const int32_t technology = technologies.index_of(*command.id);
            queue(w, player, command.building->slot, QueueKind::RESEARCH, technology, technologies.row(technology));
            break;
        }
        default: queue(w, player, command.building->slot, QueueKind::ADVANCE, 1, AgeRules::advance_row_for(w, player)); break;
    }
}

void AgeState::queue(World &w, int32_t player, int32_t building, QueueKind kind, int32_t type, const Value &row) {
    if (!w.structures.queues.enqueue(w, building, kind, type, BuildingPopulation::price_of(row["cost"]), row["time"].number()))
        return w.emit({.kind = EventKind::REFUSED, .player = player, .reason = "queue_refused"});
    if (kind == QueueKind::ADVANCE) w.match_state.advance_progress[player] = 0.0f;
}

void AgeState::emit(World &w, int32_t building, EventKind kind, std::string_view id) const {
    const Buildings &b = w.building_state;
    w.emit({.kind = kind,
            .player = b.owner[building],
            .building = building,
            .building_generation = b.generation[building],
            .position = b.position[building],
            .id = std::string(id)});
}

bool AgeState::research_done(World &w, int32_t building, int32_t technology) {
    MatchState &m = w.match_state;
    const int32_t player = w.building_state.owner[building];
    m.technologies[player * m.technology_count + technology] = 1;
    effects.invalidate(w, player);
    emit(w, building, EventKind::RESEARCH_DONE, w.content().technologies().ids[technology]);
    return true;
}

void AgeState::age_progress(World &w, int32_t building, float share) {
    w.match_state.advance_progress[w.building_state.owner[building]] = share;
}

void AgeState::age_cancel(World &w, int32_t building) { age_progress(w, building, -1.0f); }

bool AgeState::age_done(World &w, int32_t building) {
    const Buildings &b = w.building_state;
    const int32_t player = b.owner[building];
    age_cancel(w, building);
    if (const std::string_view refused = AgeRules::can_advance(w, player); !refused.empty()) {
        w.emit({.kind = EventKind::REFUSED, .player = player, .reason = std::string(refused)});
        return false;
    }
    const std::string &reached = AgeRules::advance_row_for(w, player)["age"].text();
    ++w.match_state.age[player];
    effects.invalidate(w, player);

    // The new look spreads from here over the side's land.
    std::vector<std::pair<float, int32_t>> near;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i] && b.owner[i] == player) near.push_back({b.position[i].distance_squared_to(b.position[building]), i});
    std::sort(near.begin(), near.end());
    const int64_t count = int64_t(near.size());
    for (int64_t j = 0; j < count; ++j)
        wave.push_back({near[size_t(j)].second, w.step_index + (REBUILD_WAVE_STEPS * (j + 1) + count - 1) / count});
    emit(w, building, EventKind::AGE_REACHED, reached);
    return true;
}

void AgeState::take_looks(World &w) {
    Buildings &b = w.building_state;
    std::erase_if(wave, [&](const Rebuild &waiting) {
        const int32_t i = waiting.building, age = w.match_state.age[b.owner[i]];
        if (b.alive[i] && w.step_index < waiting.due) return false;
        if (b.alive[i] && b.look[i] != age) {
            b.look[i] = age;
            w.fog.building_changed(i);
        }
        return true;
    });
}

void AgeState::complete_step(World &w) {
    conquest_tick(w);
    take_looks(w);
    effects.reconcile_buildings(w);
}

void AgeState::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {
    if (player < 0 || player >= w.player_count) return;
    if (out.wants(Action::RESIGN, "")) {
        Command resign;
        resign.type = Action::RESIGN;
        CommandEntry row;
        row.type = Action::RESIGN;
        row.reason = w.check_order(player, resign).reason;
        out.add(std::move(row));
    }
    if (!selection.building.right() || !MatchApi::valid_ref(w, *selection.building, true)) return;
    const int32_t type = w.building_state.type[selection.building->slot];
    if (type < 0) return;

    const auto entry = [&](Action action, const std::string &id, const Value &row) {
        CommandEntry made = BuildingQuestions::entry(w, player, selection, action, id);
        made.cost = BuildingPopulation::price_of(row["cost"]);
        made.time = row["time"].number();
        return made;
    };
    const Content::Table &technologies = w.content().technologies();
    for (const std::string_view id : AgeRules::IDS) {
        if (!out.wants(Action::RESEARCH, id)) continue;
        const int32_t technology = technologies.index_of(id);
        if (technology < 0) continue;
        const Value &row = technologies.row(technology);
        if (row["building"].text() == w.content().buildings().ids[type] && AgeRules::offered(w, player, technology))
            out.add(entry(Action::RESEARCH, std::string(id), row));
    }
    if (type == w.economy.rules.town_centre) {
        const Value &row = AgeRules::advance_row_for(w, player);
        const std::string id = AgeRules::can_advance(w, player).empty() ? row["age"].text() : std::string();
        if (out.wants(Action::ADVANCE, id)) {
            CommandEntry made = entry(Action::ADVANCE, id, row);
            made.need = AgeRules::needed_buildings(w, player);
            made.have = made.need > 0 ? AgeRules::counted_buildings(w, player, made.need) : 0;
            made.kinds = texts(row["required_building_ids"]);
            made.advancing = w.structures.queues.holds(w, player, QueueKind::ADVANCE);
            out.add(std::move(made));
        }
    }
    rearm_entries(w, player, selection, out);
}

std::string AgeState::fault(const World &w) const {
    for (const Rebuild &waiting : wave)
        if (waiting.building < 0 || waiting.building >= w.building_state.count()) return "a missing building changes its look";
    if (had_keep.size() > size_t(w.player_count)) return "more sides than seats";
    return effects.fault(w);
}
