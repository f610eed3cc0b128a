/*
 * Gives a large group one flow field for its goal and seat, flooded in portions, and lets the
 * members follow one unit's searched way until then. `assign` enters the units and makes the
 * field. For a step, `begin` sorts out who still follows, drops fields without followers, starts
 * rebuilding outdated ones and sets the budget and the key list. `start_one` and `advance` then
 * flood from these, so they must come after it. A field being rebuilt waits in `building` until it
 * is complete, and the live one serves meanwhile.
 */
#include "sim/ways/group_fields.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/world.h"

void GroupFields::setup(const World &w) {
    spare->clear();
    // Each spare is built as a vector of its own. Pushing the shared column itself would give
    // sixteen handles to one memory.
    for (int32_t i = 0; i < SPARE_COLUMNS; ++i) spare->push_back(std::vector<int32_t>(unreached_cells(w).values()));
}

// Clears the slot's row for whoever stands in it now. The three columns grow together, and a slot
// that was skipped gets -1, not key 0, which is a real goal.
void GroupFields::unit(World &w, int32_t slot) {
    const size_t i = size_t(slot);
    if (i >= generation.size()) {
        membership.resize(i + 1, -1);
        generation.resize(i + 1);
        shared_progress.resize(i + 1);
    }
    membership[i] = -1;
    generation[i] = w.generation[i];
    shared_progress[i] = 0;
}

int64_t GroupFields::key_of(const World &w, int32_t goal, int32_t player) const {
    // With 4 seats, goal 10 and seat 3 give 43. Dividing gives back 43 / 4 = 10 and 43 % 4 = 3,
    // which holds only for seats from 0 to player_count - 1.
    return int64_t(goal) * w.player_count + player;
}

const PathField *GroupFields::field(const World &w, int32_t goal, int32_t player) const {
    return w.fields.find(key_of(w, goal, player));
}

bool GroupFields::member(const World &w, int32_t slot, int64_t key) const {
    const size_t i = size_t(slot);
    // The generation must match too, or a new unit in a reused slot would inherit the dead one's
    // field.
    return i < generation.size() && generation[i] == w.generation[i] && membership[i] == key;
}

bool GroupFields::walking(const World &w, int32_t slot) const {
    const size_t i = size_t(slot);
    return w.alive[i] && w.goal[i] >= 0 && is_walk(w.unit_order[i]);
}

bool GroupFields::uses(const World &w, int32_t slot, int32_t goal) const {
    const int64_t key = key_of(w, goal, w.owner[size_t(slot)]);
    return member(w, slot, key) && w.fields.contains(key);
}

PathField GroupFields::fresh(const World &w, int64_t key) const {
    Timed timed(w.profile(), Bucket::PATH_FIELDS);
    // The flag set below makes `start_one` search again. Without it the new field would get no
    // column there.
    w.count(Work::PATH_FIELD_CREATED);
    *new_fields = true;
    return PathField(w, int32_t(key / w.player_count), int32_t(key % w.player_count));
}

const Shared<int32_t> &GroupFields::unreached_cells(const World &w) const {
    // Made again only when the map's size differs. Otherwise the same column is handed out, which
    // is how `keep_column` recognises a field that was never started.
    if (unreached->size() != size_t(w.cell_count()))
        *unreached = std::vector<int32_t>(size_t(w.cell_count()), -1);
    return *unreached;
}

bool GroupFields::assign(World &w, std::span<const int32_t> units, int32_t goal, int32_t player, UnitOrder mode) {
    // Both refusals come before any unit is touched, so after false the old memberships still
    // stand. A goal that already has its field is accepted even when all 24 are in use.
    if (units.size() < size_t(GROUP)) return false;
    const int64_t key = key_of(w, goal, player);
    if (!w.fields.contains(key)) {
        if (w.fields.size() >= FIELDS) return false;
        w.fields[key] = fresh(w, key);
        revisions[key] = w.topology.revision;
        ++*created;
    }
    int32_t anchor = -1;
    for (const int32_t slot : units) {
        unit(w, slot);
        membership[size_t(slot)] = int32_t(key);
        w.single_paths.cancel(w, slot);
        // The lowest living slot leads, whatever the order of `units`.
        if (w.alive[size_t(slot)] && (anchor < 0 || slot < anchor)) anchor = slot;
    }
    anchors[key] = anchor;
    if (anchor >= 0) {
        // This has to follow the loop, which cancels the searches of all the members, the anchor's
        // included.
        w.single_paths.route(w, anchor, goal, mode);
        w.single_paths.prioritize(anchor);
    }
    *live_fields = w.fields.size();
    return true;
}

void GroupFields::begin(World &w) {
    w.count(Work::WHOLE_MAP_SCANS);
    w.count(Work::SCAN_UNIT_ROWS, w.slot_count());
    std::vector<int64_t> &used = *followed;  // in the order of their first members
    used.clear();
    const int32_t count = std::min(w.slot_count(), int32_t(membership.size()));
    for (int32_t slot = 0; slot < count; ++slot) {
        // A reference, so setting it to -1 below ends the membership. Dead units are passed over
        // and keep no field alive.
        int32_t &key = membership[size_t(slot)];
        if (key < 0 || !w.alive[size_t(slot)]) continue;
        if (!walking(w, slot) || !uses(w, slot, w.goal[size_t(slot)])) key = -1;
        else if (w.standstill.stands[slot] > 0 && cut_off(w, slot, key)) go_alone(w, slot);
        else if (!contains(used, key)) used.push_back(key);
    }

    const auto list_keys = [&] {
        w.field_keys.clear();
        for (const auto &entry : w.fields) w.field_keys.push_back(entry.key);
    };
    list_keys();
    // Goes through the copied keys, because `drop` erases from `fields` on the way.
    for (const int64_t key : w.field_keys) {
        if (!contains(used, key)) {
            drop(w, key);
        } else if (revisions[key] != w.topology.revision && !building.contains(key)) {
            // One that is being flooded goes on: with every felled tree it would begin again and never be ready.
            building[key] = fresh(w, key);
            // The revision is noted when the rebuilding starts, not when it ends. If it starts at
            // 7 and the topology moves on to 8 meanwhile, the finished field still carries 7 and
            // the next `begin` rebuilds it once more.
            revisions[key] = w.topology.revision;
            ++*rebuilds;
            w.count(Work::PATH_FIELD_REBUILDS);
        }
    }
    // Comes after the loop above, so that only fields with followers ask for a way.
    for (const int64_t key : used) ensure_route(w, key);

    *live_fields = w.fields.size();
    // Listed again without the dropped keys, since `advance` looks each one up and uses it
    // unchecked. Sorted, the flooding goes by key and not by the order in which the fields were
    // made.
    list_keys();
    std::sort(w.field_keys.begin(), w.field_keys.end());
    cursor = 0;
    budget = CELLS_A_STEP;
    *cells_step = 0;
}

// The flood is over and hasn't come to the unit: it would stand there with its order for ever.
bool GroupFields::cut_off(const World &w, int32_t slot, int64_t key) const {
    const PathField &field = *w.fields.find(key);
    // Only a complete field can tell: before that, -1 may just mean that the flood is still on its
    // way. The caller has made sure through `uses` that the field exists.
    return field.complete && field.distance[size_t(w.cell_at(w.position(slot)))] < 0;
}

// Its own search then ends the order, and takes it up again when a way opens.
void GroupFields::go_alone(World &w, int32_t slot) {
    leave(w, slot);
    w.single_paths.route(w, slot, w.goal[size_t(slot)], w.unit_order[size_t(slot)]);
}

void GroupFields::drop(World &w, int64_t key) {
    // Must come first, as it still needs the key's entry in `anchors`.
    cancel_anchor(w, key);
    for (auto *fields : {&w.fields, &building})
        if (PathField *field = fields->find(key)) keep_column(*field);
    w.fields.erase(key);
    building.erase(key);
    revisions.erase(key);
    anchors.erase(key);
    ++*dropped;
    w.count(Work::PATH_FIELD_DROPPED);
}

void GroupFields::keep_column(PathField &field) {
    // Moves the column out, so the caller must erase or overwrite the field afterwards. The shared
    // unreached column is refused, because it is no memory of the field's own.
    if (spare->size() < size_t(SPARE_COLUMNS) && !field.distance.same_as(*unreached))
        spare->push_back(std::move(field.distance));
}

// An anchor that has been sent elsewhere since keeps its new way.
void GroupFields::cancel_anchor(World &w, int64_t key) {
    const int32_t anchor = anchors.get(key, -1), goal = int32_t(key / w.player_count);
    if (anchor < 0 || size_t(anchor) >= w.single_paths.requested.size()) return;
    if (w.single_paths.requested[size_t(anchor)] != goal) return;
    // A unit that has left the group but walks to the same goal, as after `go_alone`, keeps its
    // search.
    if (w.goal[size_t(anchor)] < 0 || member(w, anchor, key)) w.single_paths.cancel(w, anchor);
}

void GroupFields::ensure_route(World &w, int64_t key) {
    int32_t &anchor = anchors[key];
    // The old anchor stays as long as it walks as a member. Otherwise the lowest slot that does
    // takes over, or -1 remains and is tried again at the next `begin`.
    if (anchor < 0 || !walking(w, anchor) || !member(w, anchor, key)) {
        anchor = -1;
        for (int32_t slot = 0; slot < w.slot_count() && anchor < 0; ++slot)
            if (walking(w, slot) && member(w, slot, key)) anchor = slot;
        if (anchor < 0) return;
        // Progress is an index into the old anchor's way and means nothing in the new one's.
        for (int32_t slot = 0; slot < w.slot_count(); ++slot)
            if (member(w, slot, key)) shared_progress[size_t(slot)] = 0;
    }
    const size_t i = size_t(anchor);
    SinglePaths &paths = w.single_paths;
    const bool routed = i < paths.routed.size() && paths.routed[i];
    if (w.fields.find(key)->complete) {
        // The complete field now leads everybody, so the anchor's own search has done its work.
        if (routed) cancel_anchor(w, key);
    } else if (!routed || paths.requested[i] != w.goal[i]) {
        paths.route(w, anchor, w.goal[i], w.unit_order[i]);
        paths.prioritize(anchor);
    }
}

// Starts one field a call, as filling a column touches the whole map. Once none is left the flag
// goes down, and further calls return at once until `fresh` raises it.
bool GroupFields::start_one(World &w) {
    if (!*new_fields) return false;
    for (auto *fields : {&w.fields, &building})
        for (auto &entry : *fields)
            if (!entry.value.started()) {
                // Stays empty when no spare is left, and `start` then fills new memory. What a
                // spare still holds doesn't matter, as `start` overwrites it.
                Shared<int32_t> column;
                if (!spare->empty()) {
                    column = std::move(spare->back());
                    spare->pop_back();
                }
                entry.value.start(std::move(column));
                return true;
            }
    return *new_fields = false;
}

bool GroupFields::advance(World &w, int32_t quota) {
    const int32_t count = int32_t(w.field_keys.size());
    // What is complete costs nothing. Otherwise the first sixteen fields would use up every step's budget.
    while (cursor < count && !building.contains(w.field_keys[size_t(cursor)]) &&
           w.fields.find(w.field_keys[size_t(cursor)])->complete)
        ++cursor;
    if (cursor >= count || budget <= 0) return true;

    const int64_t key = w.field_keys[size_t(cursor)];
    PathField *rebuilt = building.find(key);
    PathField &field = rebuilt ? *rebuilt : *w.fields.find(key);
    const int32_t cells = std::min(quota, budget), before = field.cursor;
    const bool complete = field.complete || field.advance(cells);
    // The whole portion is charged, even if the field had fewer cells waiting. With a quota of
    // 1000, the 4096 last for four full portions and one of 96.
    budget -= cells;
    *cells_step += field.cursor - before;
    w.count(Work::PATH_FIELD_CELLS, field.cursor - before);
    if (complete) {
        if (rebuilt) {
            // The old column is saved before the move overwrites it, and the entry is erased last
            // because `rebuilt` points into it.
            keep_column(*w.fields.find(key));
            *w.fields.find(key) = std::move(*rebuilt);
            building.erase(key);
        }
        ++cursor;
    }
    return cursor >= count || budget <= 0;
}

bool GroupFields::shared_ready(const World &w, int32_t slot) const {
    const size_t i = size_t(slot);
    if (i >= membership.size() || membership[i] < 0) return false;
    const int32_t anchor = anchors.get(membership[i], -1);
    // The anchor is checked afresh, as it may have stopped or changed groups since `begin` chose
    // it.
    return anchor >= 0 && walking(w, anchor) && member(w, anchor, membership[i]) &&
           w.single_paths.ready(w, anchor, w.goal[size_t(anchor)]);
}

Vec2 GroupFields::shared_direction(World &w, int32_t slot) {
    if (!shared_ready(w, slot)) return {};
    const size_t i = size_t(slot);
    const std::vector<int32_t> &way = w.single_paths.waypoints[size_t(anchors.get(membership[i], -1))];
    if (way.empty()) return {};
    const Vec2 here = w.position(slot);
    const int32_t player = w.owner[i], last = int32_t(way.size()) - 1;
    // Clamped because the anchor's way may have become shorter since the index was stored.
    // Waypoints within 0.4 then count as passed.
    int32_t at = std::clamp(shared_progress[i], 0, last);
    while (at < last && double(here.distance_to(w.centre(way[size_t(at)]))) <= 0.4) ++at;
    // Looks at most three waypoints ahead and stops at the first without an open line. From 5 on a
    // way ending at 20 it gets to 8 at the farthest.
    const int32_t limit = std::min(last, at + 3);
    while (at < limit && w.movement.line_open(w, here, w.centre(way[size_t(at) + 1]), player)) ++at;
    shared_progress[i] = at;
    const Vec2 next = w.centre(way[size_t(at)]);
    // Nothing comes back when even this waypoint has no open line.
    return w.movement.line_open(w, here, next, player) ? (next - here).normalised() : Vec2{};
}

// Names the first broken rule, or returns an empty string when all hold.
std::string GroupFields::fault(const World &w) const {
    if (generation.size() != membership.size() || shared_progress.size() != membership.size() ||
        membership.size() > size_t(w.slot_count()))
        return "columns of different lengths";
    if (cursor < 0 || budget < 0 || budget > CELLS_A_STEP) return "its cursor or budget can't be";
    if (w.fields.size() > FIELDS) return "more fields than it keeps";
    // With 100 cells and 4 seats, keys run from 0 to 399.
    const auto leads = [&](int64_t key) { return key >= 0 && key < int64_t(w.cell_count()) * w.player_count; };
    for (const auto &entry : w.fields) {
        if (!leads(entry.key)) return "a key leads off the map";
        if (std::string fault = entry.value.fault(w); !fault.empty()) return fault;
    }
    for (const auto &entry : building) {
        // `advance` moves a finished field into the live one of the same key, so that one has to
        // exist.
        if (!w.fields.contains(entry.key)) return "a field is rebuilt that isn't there";
        if (std::string fault = entry.value.fault(w); !fault.empty()) return fault;
    }
    for (const auto &entry : anchors)
        if (entry.value < -1 || entry.value >= w.slot_count()) return "an anchor that isn't there";
    for (const int64_t key : w.field_keys)
        if (!w.fields.contains(key)) return "it is to flood a field that isn't there";
    return "";
}
