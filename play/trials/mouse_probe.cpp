/*
 * Turns the current snapshot of a match into one nested dictionary that a script can read. A
 * short-lived Probe keeps references to the match, its snapshot and the state inside it, and
 * collect() fills the dictionary with one helper per section. Units and buildings are limited to
 * those the local player owns, while sites, trees and ground points must also pass seen(). Map
 * places go through the camera, so screen values hold only for the camera as it stood at the call.
 */
#include "play/trials/mouse_probe.h"

#include <algorithm>

#include "play/flat_view.h"
#include "play/match.h"
#include "view/fog_policy.h"
#include "view/match_view.h"

namespace {
// The pair is x and z. Height is left out, so a reader must not take the second number for y.
Value::List list(Vec2 at) { return {at.x, at.z}; }
Value::List list(Vec3 at) { return {at.x, at.y, at.z}; }

// Holds references only, so it must not outlive the match or the snapshot it was made from.
class Probe {
public:
    // Members are set in the order they are declared: now has to come before state, which refers
    // into that snapshot. match.current must already hold a snapshot.
    explicit Probe(const Match &match) : match(match), now(*match.current), state(now.match), player(match.local_player) {}

    // match.orders is dereferenced here and in units(), and match.camera for each screen place, so
    // both must exist before a probe is taken.
    Value::Dict collect() {
        Value::List ages, stocks;
        const Content::Table &rows = match.content->ages();
        for (int32_t i = 0; i < rows.count(); ++i) ages.push_back(Value::Dict{{"id", rows.ids[size_t(i)]}, {"index", i}});
        // The stocks of all players lie in one array, five to a player: player 1 reads entries 5
        // to 9.
        for (size_t i = 0; i < 5; ++i) stocks.push_back(state.resources[size_t(player) * 5 + i]);
        // There may be no cue at all; the row then says not visible, with an empty text.
        const HoverCue *cue = match.orders->cue.get();
        // Null when the view has no full match view behind it; world_components is then an empty
        // list.
        const MatchView *full = ViewBridge::canonical(match.view);
        return {{"hover_cue", Value::Dict{{"visible", cue && cue->visible}, {"text", cue ? cue->text() : ""}}},
                {"flat_building_draw", flat_boxes()},
                {"world_components", full ? Value(full->component_metrics()) : Value(Value::List())},
                {"content_ages", std::move(ages)},
                {"player", player},
                {"age", state.age[size_t(player)]},
                {"step", now.step},
                {"resources", std::move(stocks)},
                {"units", units()},
                {"buildings", buildings()},
                {"sites", sites()},
                {"forest", forest()},
                {"ground", ground()},
                {"orders", match.presentation.input_receipts}};
    }

private:
    // The bounds are tested first, so sight is not asked about a place off the map. The far edge
    // is excluded: on a map of 384 m, 383.5 passes and 384 does not.
    bool seen(Vec2 at) const {
        return at.x >= 0 && at.z >= 0 && at.x < float(match.map.size_m) && at.z < float(match.map.size_m) &&
               Fog::sight_at(now, player, at) == Fog::IN_SIGHT;
    }
    // The point is raised by so many metres before it is projected, not moved in the window
    // afterwards, so the shift in pixels follows the camera. Nothing here compares the result with
    // the window size.
    Value::List screen(Vec2 at, double above = 0.0) const {
        const Point there = match.camera->screen_of(match.camera_world_point(at) + Vec3{0, above, 0});
        return {there.x, there.y};
    }

    // Stays empty unless the match is shown by a FlatView; the cast gives null for other views.
    Value::List flat_boxes() const {
        Value::List boxes;
        if (const FlatView *flat = dynamic_cast<const FlatView *>(match.view))
            for (const auto &[slot, model] : flat->building_nodes()) {
                // Scale is the length of each axis vector, so turning a model does not change it:
                // twice the size at 45 degrees still reads 2, 2, 2.
                const Transform &at = model->transform;
                boxes.push_back(Value::Dict{{"name", model->name}, {"visible", model->visible}, {"origin", list(at.origin)},
                                            {"scale", list(Vec3{at.x.length(), at.y.length(), at.z.length()})}});
            }
        return boxes;
    }

    Value::List units() const {
        Value::List rows;
        for (int32_t slot = 0; slot < now.unit_count(); ++slot) {
            const size_t i = size_t(slot);
            // visible_to is a mask with one bit per player: for player 1 a mask of 2 passes and a
            // mask of 1 does not. His own unit is left out too while his bit is not set.
            if (!now.alive[i] || now.owner[i] != player || !(state.visible_to[i] >> player & 1)) continue;
            Value::List corners;
            // A unit without a body on the screen keeps its row, with an empty list of corners.
            if (const auto body = match.orders->body(slot))
                for (const Point corner : body->corners()) corners.push_back(Value::List{corner.x, corner.y});
            const Content::Table &kinds = match.content->units();
            rows.push_back(Value::Dict{{"slot", slot},
                                       {"generation", now.generation[i]},
                                       {"id", kinds.ids[size_t(now.type[i])]},
                                       {"role", kinds.text(now.type[i], "role")},
                                       {"body", std::move(corners)},
                                       {"position", list(now.position(slot))},
                                       {"task", int(state.task[i])},
                                       {"animation", int(now.animation[i])},
                                       {"target_kind", int(state.task_target_kind[i])},
                                       {"target", state.task_target[i]},
                                       {"target_generation", state.task_target_generation[i]},
                                       {"cargo_kind", state.carried_kind[i]},
                                       {"cargo", state.carried_amount[i]}});
        }
        return rows;
    }

    // The queues of all buildings share one flat array: slot 3 owns the places from 3 *
    // QUEUE_LENGTH up to, not including, 4 * QUEUE_LENGTH. Empty places are skipped, so an index
    // in the result need not be the place in the queue.
    Value::List queue(int32_t slot) const {
        const Buildings &b = now.buildings;
        Value::List places;
        for (size_t i = size_t(slot * QUEUE_LENGTH); i < size_t((slot + 1) * QUEUE_LENGTH); ++i) {
            if (b.queue_kind[i] == QueueKind::EMPTY) continue;
            // Only training looks its type up in the table of units; other kinds get an empty id
            // and are told apart by kind.
            const bool unit = b.queue_kind[i] == QueueKind::TRAINING;
            // The remaining time stops at zero: 12.5 elapsed of 12 gives 0, not -0.5.
            places.push_back(Value::Dict{{"kind", int(b.queue_kind[i])},
                                         {"id", unit ? match.content->units().ids[size_t(b.queue_type[i])] : std::string()},
                                         {"progress", b.queue_progress[i]},
                                         {"elapsed", b.queue_elapsed[i]},
                                         {"duration", b.queue_duration[i]},
                                         {"remaining", std::max(0.0, b.queue_duration[i] - b.queue_elapsed[i])}});
        }
        return places;
    }

    Value::List buildings() const {
        const Buildings &b = now.buildings;
        Value::List rows;
        for (int32_t slot = 0; slot < b.count(); ++slot) {
            const size_t i = size_t(slot);
            if (!b.alive[i] || b.owner[i] != player) continue;
            const Vec2 at = b.position[i];
            // Foundations are listed as well, since only life and owner are tested; progress tells
            // them apart. The visual samples lie 1, 2 and 3 m above the position, further points
            // to aim at when the one on the ground is covered.
            rows.push_back(Value::Dict{{"slot", slot},
                                       {"generation", b.generation[i]},
                                       {"id", b.type[i] >= 0 ? match.content->buildings().ids[size_t(b.type[i])] : std::string()},
                                       {"cell", b.cell[i]},
                                       {"progress", b.progress[i]},
                                       {"position", list(at)},
                                       {"screen", screen(at)},
                                       {"visual_samples", Value::List{screen(at, 1), screen(at, 2), screen(at, 3)}},
                                       {"queue", queue(slot)},
                                       {"moved_in", b.moved_in[i]},
                                       {"growth_started", b.growth_started[i] != 0},
                                       {"growth_elapsed", b.growth_elapsed[i]},
                                       {"plot_granary", b.plot_granary[i]},
                                       {"plot_granary_generation", b.plot_granary_generation[i]}});
        }
        return rows;
    }

    // The slot is the index in the match's own arrays, so it has gaps where sites out of sight
    // were passed over.
    Value::List sites() const {
        Value::List rows;
        for (size_t i = 0; i < state.site_position.size(); ++i)
            if (const Vec2 at = state.site_position[i]; seen(at))
                rows.push_back(Value::Dict{{"slot", int64_t(i)},
                                           {"kind", int(state.site_kind[i])},
                                           {"amount", state.site_amount[i]},
                                           {"position", list(at)},
                                           {"screen", screen(at)}});
        return rows;
    }

    // Cells whose wood is used up are dropped. The crown is taken 5 m above the ground point.
    Value::List forest() const {
        Value::List rows;
        for (int32_t cell = 0; cell < match.map.cell_count(); ++cell) {
            const float wood = state.forest_wood[size_t(cell)];
            const Vec2 at = match.map.position(cell);
            if (wood > 0 && seen(at))
                rows.push_back(
                    Value::Dict{{"cell", cell}, {"position", list(at)}, {"wood", wood}, {"screen", screen(at)}, {"crown_screen", screen(at, 5)}});
        }
        return rows;
    }

    // A grid of 13 by 13 points, 4 m apart, reaching 24 m each way from the player's start: 169 at
    // most, fewer at the map's edge or out of sight. A player without a start gets none.
    Value::List ground() const {
        Value::List rows;
        if (size_t(player) >= match.map.starts.size()) return rows;
        for (int z = -24; z <= 24; z += 4)
            for (int x = -24; x <= 24; x += 4) {
                const Vec2 at = match.map.starts[size_t(player)] + Vec2{float(x), float(z)};
                if (seen(at)) rows.push_back(Value::Dict{{"cell", match.map.cell_at(at)}, {"position", list(at)}, {"screen", screen(at)}});
            }
        return rows;
    }

    const Match &match;
    const Snapshot &now;
    const MatchState &state;
    int32_t player;
};
}  // namespace

Value::Dict MouseProbe::collect(const Match &match) { return Probe(match).collect(); }
