/*
 * Turns snapshots of the match into batches of building shapes and effects, boxes that a ray can
 * hit, and the rectangles of ground under buildings. After `setup()`, each newer snapshot goes one
 * way through `consume_snapshot()`: gather what the player knows, mark the walls, draw what
 * stands, then what fell. The display memory links the steps, since a ruin is drawn from what was
 * noted while its building stood. Between snapshots `render()` only moves the clocks on and uses
 * frames without a step to make shapes that will be needed soon.
 */
#include "view/buildings/buildings_layer.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "engine/scene/tree.h"
#include "sim/buildings/footprint.h"
#include "sim/types.h"
#include "view/buildings/building_turn.h"
#include "view/buildings/wall_table.h"
#include "view/fog_policy.h"
#include "view/height_field.h"

// Starts afresh for a match. Only the address of the map is kept, so the map has to outlive its
// use here. With `step` at -1 even a snapshot of step 0 counts as new.
void BuildingsLayer::setup(const MapData &given, std::shared_ptr<const Content> content, int32_t local_player) {
    map = &given;
    player = local_player;
    if (const DrawnMatch *view = nearest<DrawnMatch>()) palette = view->palette;
    batches.clear();
    memory.reset();
    step = first_step = made_ready = -1, tidies = 0;
    coming.clear();
    models = BuildingModels::shared();
    life = std::make_unique<BuildingLife>();
    kinds.clear();
    // From a type of the content to a row of BuildingTable, so that no id is looked up while
    // drawing. It is -1 for what can't be drawn.
    for (const std::string &id : content->buildings().ids) kinds.push_back(BuildingTable::kind_of(id));
    wall_owner.assign(size_t(map->cell_count()), 0);
    wall_cells.clear();
    boxes.entries.clear();
    // The number of a box is also its place in `standing`: whatever adds to one list has to add to
    // the other.
    boxes.hit = [this](size_t box, const Ray &ray) { return hit(box, ray); };
    ++boxes.revision;
}

Vec3 BuildingsLayer::on_ground(Vec2 at) const { return Height::on_ground(*map, at); }

Colour BuildingsLayer::colour_of(const Snapshot &s, int32_t owner) const {
    // An owner without a seat in the match takes the palette's colour of its own number.
    const bool has_seat = owner >= 0 && size_t(owner) < s.match.players.size();
    return Palette::at(palette, has_seat ? s.match.players[size_t(owner)].colour : owner);
}

// Its ground as the match has it: a gate may lie either way.
Vec2 BuildingsLayer::size_of(const Snapshot &s, const Known &b, std::string_view id) const {
    // Without a slot in the snapshot, or without cells there, the table's unturned size has to do.
    if (b.slot < 0 || b.slot >= s.buildings.count()) return BuildingTable::footprint(id);
    const std::span<const int32_t> cells = s.buildings.cells(b.slot);
    if (cells.empty()) return BuildingTable::footprint(id);
    const GridPoint size = box_of(cells, map->width).size();
    return Vec2{float(size.x), float(size.z)} * float(MapData::CELL_METRES);
}

static bool is_field(std::string_view id) { return id == "farm_plot" || id == "wheat_plot"; }
static bool is_wall(std::string_view id) { return id == "wall" || id == "gate"; }

// Writes the owner of each wall and gate into its cells, as owner + 1, because 0 stands for no
// wall. Only the cells marked last time are wiped, which spares a pass over the whole map.
void BuildingsLayer::mark_walls(const Snapshot &s, const std::vector<Known> &all) {
    for (const int32_t cell : wall_cells) wall_owner[size_t(cell)] = 0;
    wall_cells.clear();
    for (const Known &b : all) {
        const int kind = kinds[size_t(b.type)];
        if (kind < 0 || !is_wall(BuildingTable::rows()[size_t(kind)].id) || b.slot >= s.buildings.count()) continue;
        for (const int32_t cell : s.buildings.cells(b.slot)) {
            wall_owner[size_t(cell)] = int8_t(b.owner + 1);
            wall_cells.push_back(cell);
        }
    }
}

int BuildingsLayer::neighbours_of(const Snapshot &s, const Known &b) const {
    if (b.slot >= s.buildings.count() || s.buildings.cells(b.slot).empty()) return 0;
    // The first cell stands for the whole wall. Cells are numbered row by row: on a map 100 wide,
    // cell 203 lies at x 3, z 2.
    const int32_t cell = s.buildings.cells(b.slot)[0];
    return WallTable::neighbours({cell % map->width, cell / map->width}, [&](GridPoint at) {
        return map->inside(at) && wall_owner[size_t(map->cell(at))] == int8_t(b.owner + 1);
    });
}

void BuildingsLayer::consume_snapshot(const SnapshotPtr &snapshot) {
    const Snapshot &s = *snapshot;
    // A snapshot that was already taken, or an older one, changes nothing.
    if (s.step <= step) return;
    step = s.step;
    // `render()` compares this with the current frame to tell whether the frame had a step.
    if (tree()) consumed_in = tree()->frames;
    memory.begin(step);
    // Batches still hold the parts of the shape that was just forgotten, so they are built anew.
    if (models->renew()) batches.clear();
    batches.begin();
    next_boxes.entries.clear();
    standing.clear();
    next_pads.clear(), next_fields.clear();
    drawn = skipped = unfinished = 0;
    std::fill_n(stages, 4, 0), std::fill_n(damages, 3, 0);

    const std::shared_ptr<const Fog::ShownBuildings> shown = Fog::buildings(s, player);
    const Buildings &all = s.buildings;
    known.clear();
    for (int32_t slot = 0; slot < all.count(); ++slot) {
        const size_t i = size_t(slot);
        if (shown->hidden[i]) continue;  // it may fall unseen
        // Deaths are told before anything is drawn, so that `draw_what_fell()` finds them in this
        // same step.
        if (!all.alive[i]) memory.death(slot, all.generation[i]);
        else if (all.type[i] >= 0 && all.position[i].is_finite())
            known.push_back({slot, all.generation[i], all.owner[i], all.type[i], all.look[i], all.progress[i], all.health[i],
                             all.max_health[i], all.position[i], false});
    }
    // These are drawn as the player last saw them, not as they are now. The type is tested because
    // it is an index into `kinds`.
    for (const RememberedBuilding &b : shown->remembered)
        if (b.type >= 0) known.push_back({b.slot, b.generation, b.owner, b.type, b.look, b.progress, b.health, b.max_health, b.position, true});

    // All walls have to be marked before the first is drawn, as the shape of each depends on its
    // neighbours. What fell comes last, because `draw()` clears the ruins under a standing
    // building.
    mark_walls(s, known);
    for (const Known &b : known) draw(s, b);
    draw_what_fell(s);
    if (first_step < 0) first_step = step;
    // Usually `render()` does this in frames without a step. Where every frame brings one, it
    // would never get to it, so here it happens once five steps have passed since the last time.
    if (step - made_ready >= 5) make_ready();  // a slow machine has no other frames
    if (step % 5 == 0 && step - first_step >= 100) look_ahead(s);  // the first seconds belong to the pictures that are needed now
    if (step >= tidies) models->forget_unused(), tidies = step + 600;
    batches.show(*this, [this](int what) { return batch_kind(what); });

    const auto same = [](const BuildingBoxes::Entry &a, const BuildingBoxes::Entry &b) {
        return a.slot == b.slot && a.generation == b.generation && a.box.low == b.box.low && a.box.high == b.box.high;
    };
    // The revision goes up only when a box has changed. If the lists are alike, the old entries
    // stay and still match the new `standing`, which has the same order and length.
    if (!std::equal(boxes.entries.begin(), boxes.entries.end(), next_boxes.entries.begin(), next_boxes.entries.end(), same)) {
        boxes.entries.swap(next_boxes.entries);
        ++boxes.revision;
    }
    const auto lies_alike = [](const Rect &a, const Rect &b) {
        return a.position.x == b.position.x && a.position.y == b.position.y && a.size.x == b.size.x && a.size.y == b.size.y;
    };
    const auto lie_alike = [&](const std::vector<Rect> &a, const std::vector<Rect> &b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(), lies_alike);
    };
    // The lists are swapped only when there is someone to tell. One who is set later therefore
    // still gets them with the next snapshot, unless they are the same as the ones kept here.
    if (pads_to && !(lie_alike(pads, next_pads) && lie_alike(fields, next_fields))) {
        pads.swap(next_pads), fields.swap(next_fields);
        pads_to(pads, fields);
    }
}

// The colour of an instance tells whether its foot follows the ground. Quays stay level.
static Colour foot_of(std::string_view id) { return Colour{}.with_alpha(id == "dock" || id == "naval_yard" ? 1 : 0); }

// Adds one building to the batches. One that is seen live also gets its note for a later ruin, its
// fire and its boxes; a remembered one leaves before that and so can't be hit.
void BuildingsLayer::draw(const Snapshot &s, const Known &b) {
    const int kind = kinds[size_t(b.type)];
    if (kind < 0) return void(++skipped);
    const std::string_view id = BuildingTable::rows()[size_t(kind)].id;
    const Vec2 size = size_of(s, b, id);
    const bool grows = is_field(id);

    BuildingChoice::Building building{kind, b.look, id == "wall" ? neighbours_of(s, b) : 0, b.progress, b.health, b.full_health};
    // The memory decides which look is shown, and it may differ from the one in the snapshot. It
    // has to observe the building before it is asked for the stage of rebuilding.
    if (!b.remembered) {
        building.look =
            memory.observe(b.slot, b.generation, {kind, b.owner, b.look, DisplayMemory::construction_stage(b.progress), b.position, size});
        building.rebuild_stage = memory.rebuild_stage(b.slot);
    }
    const BuildingChoice choice = BuildingChoice::of(*models, building);
    const BuildingModel &model = models->at(choice.shape);
    if (model.parts.empty()) return void(++skipped);
    ++drawn, ++stages[choice.stage], ++damages[choice.damage];
    // Stages 0 to 2 are under construction, 3 is finished.
    unfinished += choice.stage < 3;

    const BuildingTurn turn = BuildingTurns::of(*map, id, b.position, size);
    Transform place = turn.basis;
    place.origin = on_ground(b.position + turn.offset);
    const Colour owner = colour_of(s, b.owner);
    // Laid out as `BuildingModel::Paint` tells: fields have no colour of an owner, and the last
    // number is how whole or how grown it is.
    const float custom[] = {grows ? 0 : owner.r, grows ? 0 : owner.g, grows ? 0 : owner.b, choice.state};
    // The number of the shape names its batch. Barracks (row 2) in age 3 and whole give (2 * 10 +
    // 3) * 384 = 8832, from which `Key::numbered()` gets all parts back.
    batches.add(choice.shape.number(), place, foot_of(id), custom);

    if (model.has_roof && choice.stage == 3) life->add_signs_of_life(batches, id, model, place, owner);
    if (!is_wall(id)) (grows ? next_fields : next_pads).push_back({{b.position.x - size.x / 2, b.position.z - size.z / 2}, {size.x, size.z}});
    if (b.remembered) return;

    // When the building falls, its ruin takes shape, turn and offset from here, so it lies just as
    // the building stood.
    memory.note(b.slot, {choice.shape, turn.basis, turn.offset});
    if (!memory.ruins().empty()) memory.clear_ruins(b.position, size);
    if (choice.damage > 0) life->add_fire(batches, model, place, choice.damage, size);
    Box box = model.bounds;
    // What reaches below the ground doesn't count, and the top follows how far it has risen, but
    // is at least 1 m up. With a model 8 m high, 0.25 gives 2 m, while 0.05 would give 0.4 m and
    // so becomes 1 m.
    box.low.y = std::max(box.low.y, 0.0);
    box.high.y = box.low.y + std::max(1.0, model.bounds.size().y * choice.risen);
    next_boxes.entries.push_back({b.slot, b.generation, box.carried(place)});
    standing.push_back({choice.shape.number(), place});
    // The bounds leave out the pier, so it gets a low box of its own, 4 m on from the front edge.
    // The look asked about is that of the model in use, which may be borrowed from another age.
    // The same entry goes into `standing` twice to keep the lists in step.
    if (BuildingTable::has_pier(id, BuildingTable::binding(id, building.look).look)) {
        box.low.z = box.high.z, box.high.z += BuildingTable::PIER, box.high.y = box.low.y + 1;
        next_boxes.entries.push_back({b.slot, b.generation, box.carried(place)});
        standing.push_back(standing.back());
    }
}

// Tests the triangles behind a box: the ray is carried into the model's space and the nearest hit
// of its parts wins. Nothing comes back when the ray goes through the box but past the model.
std::optional<double> BuildingsLayer::hit(size_t box, const Ray &ray) const {
    const Stands &building = standing[box];
    const Transform to_model = building.place.inverse();
    const Ray in_model{to_model.point(ray.origin), to_model.direction(ray.direction)};
    std::optional<double> nearest;
    for (const BuildingModel::Part &part : models->at(BuildingModels::Key::numbered(building.shape)).parts)
        if (const std::optional<double> at = part.mesh->hit(in_model); at && (!nearest || *at < *nearest)) nearest = at;
    return nearest;
}

// Draws ruins and dust where the player sees the place now. Fields leave no ruin, and walls leave
// one without a pad.
void BuildingsLayer::draw_what_fell(const Snapshot &s) {
    constexpr int DUST_STEPS = 34;
    for (const DisplayMemory::Ruin &ruin : memory.ruins()) {
        const std::string_view id = BuildingTable::rows()[size_t(ruin.kind)].id;
        if (is_field(id) || !Fog::live_visible(s, player, ruin.position, ruin.owner)) continue;
        if (!is_wall(id)) next_pads.push_back({{ruin.position.x - ruin.size.x / 2, ruin.position.z - ruin.size.z / 2}, {ruin.size.x, ruin.size.z}});
        if (step - ruin.since < DUST_STEPS) life->add_fall(batches, on_ground(ruin.position), ruin.size, double(ruin.since) * DT);
        BuildingModels::Key fallen = ruin.shape;
        const bool was_broken = fallen.form == BuildingModels::Form::BROKEN;
        const bool was_whole = fallen.form == BuildingModels::Form::WHOLE;
        // A broken shape keeps its stage, 1 or 2, and a whole one gets 0. Other forms all become
        // UNFINISHED: a RISING one of stage 1 falls as stage 3, the highest that fits into
        // `Key::number()`.
        fallen.stage = was_broken ? fallen.stage : was_whole ? 0 : BuildingModels::UNFINISHED;
        fallen.form = BuildingModels::Form::FALLEN;
        if (!models->are_pictures_ready(fallen) || models->at(fallen).parts.empty()) continue;  // the dust hides how late it comes
        Transform place = ruin.turn;
        place.origin = on_ground(ruin.position + ruin.offset);
        const Colour owner = colour_of(s, ruin.owner);
        // The last number is the second at which it fell, not how whole it is. It stays the same
        // from step to step while the models' clock runs on.
        const float custom[] = {owner.r, owner.g, owner.b, float(double(ruin.since) * DT)};
        batches.add(fallen.number(), place, foot_of(id), custom);
    }
    for (const DisplayMemory::Dust &dust : memory.dust()) {
        const DisplayMemory::Seen &b = dust.building;
        if (!Fog::live_visible(s, player, b.position, b.owner)) continue;
        const double since = double(dust.since) * DT;
        life->add_dust(batches, on_ground(b.position), b.size * (dust.rebuilt ? 1.35f : 1.15f), since);
        // A rebuilt one gets a second, smaller cloud 1.2 s after the first.
        if (dust.rebuilt) life->add_dust(batches, on_ground(b.position), b.size, since + 1.2);
    }
}

// Which shapes will be needed soon: of a town that advances, and of what is being torn down.
void BuildingsLayer::look_ahead(const Snapshot &s) {
    using Form = BuildingModels::Form;
    // The list is made anew each time, so a shape that is no longer expected drops out even if it
    // was never made.
    coming.clear();
    const auto comes = [&](const BuildingModels::Key &key) {
        if (key.kind >= 0 && !models->has(key) && !contains(coming, key)) coming.push_back(key);
    };
    const size_t side = size_t(player);
    // Progress below 0 means that the player isn't advancing. A player of -1 becomes a huge index
    // and fails the first test.
    const bool advances = side < s.match.advance_progress.size() && s.match.advance_progress[side] >= 0;
    for (const Known &b : known) {
        const int kind = kinds[size_t(b.type)];
        // The next age's whole shape; in the last age the number stays at 9.
        if (advances && b.owner == player) comes({kind, std::min(s.match.age[side] + 1, BuildingTable::LOOKS - 1)});
        const bool changes = kind >= 0 && !is_field(BuildingTable::rows()[size_t(kind)].id) && BuildingTable::rows()[size_t(kind)].id != "wall";
        if (!changes || b.remembered || b.progress < 1 || b.health >= 0.9 * b.full_health) continue;
        const int damage = DisplayMemory::damage_level(b.health, b.full_health);
        // What can come next from each level: at 0 a broken shape of stage 1, at 1 the fall from
        // stage 1 or a broken shape of stage 2, at 2 only the fall.
        if (damage > 0) comes({kind, b.look, 0, Form::FALLEN, damage});
        if (damage < 2) comes({kind, b.look, 0, Form::BROKEN, damage + 1});
    }
}

// One a step, in a frame without a step if there is any: else the picture would stop just when the new age goes through
// the town.
void BuildingsLayer::make_ready() {
    // Several frames may pass within one step, but only the first of them does any work.
    if (coming.empty() || made_ready == step) return;
    made_ready = step;
    // Asking has put the pictures next in line. The shape stays in the list and is tried again in
    // a later step.
    if (!models->are_pictures_ready(coming.back())) return;
    models->at(coming.back());
    coming.pop_back();
}

ChunkedBatches::Kind BuildingsLayer::batch_kind(int what) const {
    // Shapes and effects share one range of numbers. With 20 rows the highest shape is 20 * 3840 -
    // 1 = 76799, so FIRST has to lie above that, also when rows are added.
    if (what >= BuildingLife::FIRST) return life->kind(what - BuildingLife::FIRST);
    constexpr double CROPS_TO = 170.0 + 0.7 * ChunkedBatches::CHUNK;  // to the middle of a square: none nearer than 170 m is missed
    ChunkedBatches::Kind kind;
    for (const BuildingModel::Part &part : models->at(BuildingModels::Key::numbered(what)).parts) {
        const bool is_field = part.paint == BuildingModel::Paint::FIELD;
        // The shader needs the heights of the map to let the foot of a building follow the ground.
        part.material->set("ground_height", Height::texture(*map));
        part.material->set("ground_width", map->width);
        kind.parts.push_back({part.mesh, part.material, is_field ? Batch::Shadow::NONE : Batch::Shadow::THROWN});
        // Only opaque crops end at this distance. The 0.7 in it is about half the diagonal of a
        // square whose side is 1.
        if (is_field && part.material->blend == Material::Blend::OPAQUE) kind.parts.back().farthest = CROPS_TO;
        if (is_field) kind.margin = 2.0;
    }
    return kind;
}

// Gives the first part of each effect and the parts of one fallen wall, so that their shaders can
// be prepared before they are needed. `setup()` has to come first, as it makes `life` and
// `models`.
std::vector<ShaderWarmup::Entry> BuildingsLayer::warmup_entries() {
    std::vector<ShaderWarmup::Entry> entries;
    for (int effect = 0; effect < BuildingLife::EFFECTS; ++effect) {
        const ChunkedBatches::Kind kind = life->kind(effect);
        entries.push_back({kind.parts[0].material, kind.parts[0].mesh});
    }
    const BuildingModels::Key ruin{BuildingTable::kind_of("wall"), 2, 0, BuildingModels::Form::FALLEN};
    for (const BuildingModel::Part &part : models->at(ruin).parts) entries.push_back({part.material, part.mesh});
    return entries;
}

// The clock is the match's own: the last step plus the fraction of the next one, so step 100 and
// 0.5 give 100.5 * DT. The frame's time isn't used.
void BuildingsLayer::render(double /*seconds*/, Camera *drawing) {
    camera = Weak<Camera>(drawing);
    const double seconds = double(step) * DT + fraction * DT;
    life->set_seconds(seconds);
    models->set_seconds(seconds);
    if (tree() && consumed_in != tree()->frames) make_ready();
}

// Counts the batches twice: `stored` is everything there is, the others only what counts for the
// camera. The difference is reported as culled.
Value::Dict BuildingsLayer::metrics() const {
    using Count = ChunkedBatches::Count;
    const Count stored = ChunkedBatches::sum(batches.counts());
    Count bodies, fallen, effects;
    for (const auto &[what, count] : batches.counts(camera.get())) {
        // Effects are sorted out first, since their numbers can't be read as the key of a shape.
        const bool is_effect = what >= BuildingLife::FIRST;
        (is_effect ? effects : BuildingModels::Key::numbered(what).form == BuildingModels::Form::FALLEN ? fallen : bodies) += count;
    }
    const int64_t seen = bodies.batches + fallen.batches + effects.batches;
    return {{"component", "buildings"},
            {"buildings", drawn},
            {"unknown_skipped", skipped},
            {"under_construction", unfinished},
            {"construction_counts", Value::List{stages[0], stages[1], stages[2], stages[3]}},
            {"damage_counts", Value::List{damages[0], damages[1], damages[2]}},
            {"rubble_records", int64_t(memory.ruins().size())},
            {"fallen_batches", fallen.batches},
            {"age_transitions", memory.transitions()},
            {"age_stagger", memory.age_metrics()},
            {"batches", seen},
            {"active_surfaces", bodies.batches},
            {"effect_batches", effects.batches},
            {"triangles", bodies.triangles + fallen.triangles + effects.triangles},
            {"stored_triangles", stored.triangles},
            {"stored_batches", stored.batches},
            {"culled_batches", stored.batches - seen},
            {"rebuilt_batches", batches.rebuilt},
            {"chunk_size_m", ChunkedBatches::CHUNK},
            {"models", models ? models->metrics() : Value::Dict()},
            {"lod", "none"}};
}
