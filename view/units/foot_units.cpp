#include "view/units/foot_units.h"

#include "engine/core/files.h"
#include "engine/gfx/shapes.h"
#include "engine/gfx/stored.h"
#include "view/units/citizen_gender.h"
#include "view/units/hint_models.h"
#include "view/units/unit_bounds.h"

static std::optional<BodyBinding> tried_bodies(const UnitDiagnostics &diagnostics) {
    if (!diagnostics.force_pilots_diagnostic && diagnostics.diagnostic_bundle_root.empty()) return {};
    return BodyRegistry::choose(diagnostics.force_pilots_diagnostic, diagnostics.diagnostic_bundle_root);
}

static std::optional<UnitMotion> tried_moves(const UnitDiagnostics &diagnostics) {
    if (!diagnostics.motion_enabled) return UnitMotion();
    if (!diagnostics.motion_root.empty()) return UnitMotion::load(diagnostics.motion_root);
    return {};
}

FootUnits::FootUnits(UnitsScene &scene, Node &layer)
    : UnitFamily(scene), layer(layer), tried(tried_bodies(scene.diagnostics)), tried_motion(tried_moves(scene.diagnostics)),
      bodies(tried ? *tried : BodyRegistry::shipped()), motion(tried_motion ? *tried_motion : UnitMotion::shipped()),
      clips(motion, scene.blows, fights, scene.diagnostics.motion_sheet), batches(Hints::ROLE_COUNT), slots_by_role(Hints::ROLE_COUNT) {
    if (bodies.marker) return;
    poses = std::make_shared<Texture>(PoseFold::fold(*bodies.animation_image, PoseFold::CARD_ROWS));
    if (motion.image) moves = std::make_shared<Texture>(PoseFold::fold(*motion.image, PoseFold::CARD_ROWS));
}

void FootUnits::clear() {
    clips.clear();
    fights.clear();
}

void FootUnits::table_changed() {
    clips.building_sizes = scene.spread.building_sizes();
    women.clear(), own_props.clear();
    for (const DrawEntry &entry : scene.table) {
        const int woman = Hints::role_index(Gender::woman_role(entry.id));
        women.push_back(woman < bodies.roles ? woman : -1);
        own_props.push_back(Props::kind_number(entry.prop));
    }
}

int FootUnits::role_of(int32_t type, int32_t slot, int32_t generation) {
    const int woman = women[size_t(type)];
    return worn(woman >= 0 && Gender::is_woman(slot, generation) ? woman : scene.table[size_t(type)].body);
}

int FootUnits::worn(int role) {
    int &body = wears[size_t(role)];
    if (body >= 0) return body;
    if (bodies.marker || is_ready(role)) return body = role;
    for (std::string_view kin = Hints::ROLES[role]; !kin.empty();) {
        const size_t woman = kin.find("_woman");
        kin = woman != kin.npos ? kin.substr(0, woman) : UnitTable::stand_in(kin);
        if (const int other = Hints::role_index(kin); other >= 0 && is_ready(other)) return body = other;
    }
    for (int other = 0; other < Hints::ROLE_COUNT; ++other)
        if (is_ready(other)) return body = other;
    return role;
}

bool FootUnits::renew() {
    for (int role = 0; role < Hints::ROLE_COUNT; ++role)
        if (wears[size_t(role)] >= 0 && wears[size_t(role)] != role && is_ready(role)) {
            wears[size_t(role)] = role;
            return true;
        }
    return false;
}

void FootUnits::sort_begins() {
    for (std::vector<int32_t> &slots : slots_by_role) slots.clear();
}
bool FootUnits::sort(int32_t slot, const DrawEntry &) {
    slots_by_role[size_t(role_of(scene.current->type[size_t(slot)], slot, scene.current->generation[size_t(slot)]))].push_back(slot);
    return true;
}

void FootUnits::consume(const Snapshot &latest) {
    if (!bodies.marker) clips.advance(latest, scene.map, slots_by_role);
}

void FootUnits::fell(Corpse &corpse) {
    corpse.prop = held(*scene.current, corpse.slot);
    const UnitClips::State *state = clips.find(corpse.slot, corpse.generation);
    if (!state) return;
    corpse.facing = corpse.facing_before = state->facing;
    const bool shown = state->changed < corpse.step - 1;  // a change that began a step ago hardly shows yet
    corpse.clip_before = shown ? state->clip : state->previous;
    corpse.into_before = shown ? clips.into(*state, double(corpse.step - 1) * DT) : state->previous_into + DT;
}

bool FootUnits::answer(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay) {
    if (!goal.is_finite() || !motion.image) return false;
    const std::vector<float> &range = scene.content->units().column("range");
    bool any = false;
    for (const Ref unit : units) {
        if (!scene.current->lives(unit)) continue;
        const double near = kind == Action::ATTACK ? range[size_t(scene.current->type[size_t(unit.slot)])] + 1.0 : 0.0;
        any |= clips.answer(*scene.current, unit, goal, near, is_fight(kind_of(kind).unit_order), scene.alpha, delay);
    }
    return any;
}

// ---------- bodies ----------
std::shared_ptr<Material> FootUnits::skin(int role) const {
    auto material = std::make_shared<Material>("shaders/tolvar/unit_match_skin");
    material->set("animation_tex", poses);
    material->set("role", role);
    material->set("body_floor", bodies.floors[size_t(role)]);
    material->set("body_scale", bodies.scales[size_t(role)]);
    const MotionSpec *spec = motion.of(role);
    if (!spec) return material;
    material->set("motion_tex", moves);
    material->set("motion_width", double(2 * motion.bones));
    material->set("motion_first", spec->first);
    material->set("clip_seconds", std::vector<float>(spec->seconds.begin(), spec->seconds.end()));
    material->set("clip_speed", std::vector<float>(spec->speeds.begin(), spec->speeds.end()));
    material->set("clip_once", int(spec->once));
    return material;
}

Box FootUnits::bounds(const Mesh &mesh, int role) const {
    Box box = UnitBounds::skinned(mesh, role, Poses(*bodies.animation_image), bodies.floors[size_t(role)], bodies.scales[size_t(role)],
                                  Hints::ROLES[role]);
    if (motion.of(role)) box.add(Box::sized({-1.2, 0, -1.2}, {2.4, 2.6, 2.4}));  // room for moves that aren't in the bundle
    return box;
}

UnitBatch FootUnits::marker_body() {
    constexpr double HEIGHT = 1.0 / DrawScale::DRAW_SCALE, WIDTH = 0.12;
    const std::shared_ptr<Mesh> post = Shapes::box({WIDTH, HEIGHT, WIDTH});
    Surface &surface = post->edit(0);
    for (size_t i = 1; i < surface.points.size(); i += 3) surface.points[i] += float(HEIGHT / 2);
    UnitBatch batch(layer, post, std::make_shared<Material>("shaders/tolvar/unit_missing_post"), "body_marker");
    batch.local = Box::sized({-WIDTH / 2, 0, -WIDTH / 2}, {WIDTH, HEIGHT, WIDTH});
    return batch;
}

// With all the streams of what they hold: a card prepares itself anew for a mesh with others.
static std::shared_ptr<Mesh> body_mesh(const std::string &path) {
    std::shared_ptr<Mesh> mesh = Stored::load_mesh(path);
    for (size_t i = 0; mesh && i < mesh->surfaces().size(); ++i) mesh->edit(i).uvs2.resize(2 * mesh->surfaces()[i].vertices());
    return mesh;
}

UnitBatch &FootUnits::body(int role) {
    UnitBatch &batch = batches[size_t(role)];
    if (batch.exists()) return batch;
    if (bodies.marker) return batch = marker_body();
    const std::string name(Hints::ROLES[role]), path = bodies.root + name;
    const std::shared_ptr<Mesh> mesh = body_mesh(path + ".res");
    if (!mesh) return batch = marker_body();  // it could be read at the start: the game's files are being replaced
    const std::shared_ptr<Texture> albedo = Stored::load_texture(path + "_albedo.res");
    const std::shared_ptr<Material> material = skin(role);
    material->set("albedo_tex", albedo);
    if (scene.diagnostics.xray_enabled) {
        material->next = std::make_shared<Material>(*material);
        Material &behind = *material->next;
        behind.shader = Shader::load("shaders/tolvar/unit_match_skin_xray");
        behind.blend = Material::Blend::MIX;
        behind.behind = behind.once = true;
        behind.priority = Material::SHINES_THROUGH;
    }
    batch = UnitBatch(layer, mesh, material, "body_" + name);
    if (has_resource(path + "_far.res")) batch.set_far(layer, body_mesh(path + "_far.res"), material);
    batch.local = bounds(*mesh, role);
    return batch;
}

// ---------- what they hold ----------
int FootUnits::held(const Snapshot &s, int32_t slot) const {
    static const int LOADS[] = {Props::kind_number("food"), Props::kind_number("logs"), Props::kind_number("stone"), Props::kind_number("gold"),
                                Props::kind_number("iron")};
    static const int HAMMER = Props::kind_number("hammer"), HOE = Props::kind_number("hoe"), WOOD_AXE = Props::kind_number("wood-axe"),
                     PICK = Props::kind_number("pick"), KNIFE = Props::kind_number("skinning-knife"), OLD_AXE = Props::kind_number("axe");
    const size_t i = size_t(slot);
    const DrawEntry &entry = scene.table[size_t(s.type[i])];
    if (bodies.marker || !entry.is_foot()) return 0;
    // Without moves of their own, people keep their tools in their hands, and later ages' workers have none.
    const bool moves = scene.diagnostics.motion_enabled, citizen = moves ? entry.citizen : entry.id == "forager" || entry.id == "farmer";
    const bool working = moves && citizen && s.animation[i] == Anim::GATHER, fighting = s.animation[i] == Anim::ATTACK;
    const int axe = moves ? WOOD_AXE : OLD_AXE, plain = moves ? 0 : own_props[size_t(s.type[i])];
    const int32_t load = s.match.carried_kind[i];
    if (!working && s.match.carried_amount[i] > 0.0f && load >= 0 && load < RESOURCES) return LOADS[load];
    if (!citizen) return own_props[size_t(s.type[i])];
    if (moves && !working && !fighting) return 0;
    const Task task = s.match.task[i];
    if (task == Task::BUILD || task == Task::REPAIR) return HAMMER;
    if (task == Task::FARM) return HOE;
    if (task == Task::GATHER) {
        const int32_t target = s.match.task_target[i];
        if (s.match.task_target_kind[i] == TargetKind::FOREST) return axe;
        if (size_t(target) < s.match.site_kind.size()) {
            const uint8_t site = s.match.site_kind[size_t(target)];
            if (site >= MapData::STONE) return PICK;
            if (working && site == MapData::HERD) return KNIFE;
            if (working && site == MapData::FORAGE) return 0;
        }
    }
    return fighting && !plain ? axe : plain;
}

UnitBatch *FootUnits::prop_batch(int role, const std::string &key, const std::string &kind, const std::string &asset, std::shared_ptr<Mesh> near,
                                 std::shared_ptr<Mesh> far) {
    std::unique_ptr<UnitBatch> &batch = prop_batches[key];
    if (batch || !near) return batch.get();
    const std::shared_ptr<Material> material = skin(role);
    material->set("prop", true);
    material->set("prop_colour", Props::colour(kind));
    material->set("prop_metal", Props::metal(kind));
    material->set("prop_team", Props::team_share(kind));
    if (Props::is_kit(asset)) {
        material->set("prop_textured", true);
        material->set("prop_atlas", atlas);
    }
    batch = std::make_unique<UnitBatch>(layer, near, material, "prop_" + key);
    batch->local = bounds(*near, role);
    if (far && far->triangles() < near->triangles()) batch->set_far(layer, far, material);
    return batch.get();
}

FootUnits::Held &FootUnits::props(int role, int32_t type, int kind) {
    const uint32_t key = uint32_t(role) << 24 | uint32_t(type) << 12 | uint32_t(kind);
    const auto found = held_props.find(key);
    if (found != held_props.end()) return found->second;
    Held &held = held_props[key];
    const std::string &unit = scene.table[size_t(type)].id, &name = Props::kind_name(kind), body(Hints::ROLES[role]), number = std::to_string(role);
    held.prop = prop_batch(role, number + ":" + unit + ":" + name, name, Props::held_asset(unit, name), Props::make(name, body, unit),
                           Props::make(name, body, unit, true));
    const PropEntry *main = Props::primary_for(unit, name);
    for (const PropEntry *extra : Props::extras_for(unit, main ? main->stem : ""))
        if (UnitBatch *batch = prop_batch(role, number + ":extra:" + extra->stem + ":" + extra->bone, extra->kind, extra->asset,
                                          Props::make_entry(*extra, body), Props::make_entry(*extra, body, false, true)))
            held.extras.push_back(batch);
    return held;
}

void FootUnits::clear_prop_batches() {
    for (auto &entry : prop_batches)
        if (entry.second) entry.second->drop();
    prop_batches.clear();
    held_props.clear();
}

// ---------- a build ----------
void FootUnits::begin() {
    for (UnitBatch &batch : batches) batch.begin();
    for (auto &entry : prop_batches)
        if (entry.second) entry.second->begin();
    strokes.begin();
    own = props_written = 0;
}

void FootUnits::place(DrawnUnit &unit) {
    if (const UnitClips::State *state = unit.corpse ? nullptr : clips.live(unit.slot))
        unit.facing = state->facing, unit.facing_before = state->facing_before;
    const int role = role_of(unit.type, unit.slot, unit.generation);
    UnitBatch &batch = body(role);
    unit.local = batch.local;
    unit.shade = Vec3();
    const int kind = unit.corpse ? unit.corpse->prop : held(*scene.current, unit.slot);
    if (kind) unit.local.add(props(role, unit.type, kind).prop->local);
}

void FootUnits::write(DrawnUnit &unit) {
    const int role = role_of(unit.type, unit.slot, unit.generation);
    const MotionSpec *spec = motion.of(role);
    UnitInstance &instance = unit.instance;
    if (unit.corpse) {
        if (spec) instance.clip = float(unit.corpse->code(unit.slot % 2 ? spec->die2 : spec->die, scene.current->step));
        instance.third = float(unit.corpse->into_before);
    } else if (const UnitClips::State *state = clips.live(unit.slot)) {
        instance.clip = float(state->code);
        instance.start = float(state->into);
        instance.third = float(state->previous_into);
        if (listening && !spec->strokes[size_t(state->clip)].empty())
            if (const double distance = listening->distance_to(unit.at); distance <= UnitStrokes::RANGE_M) strokes.offer(distance, unit.slot);
    }
    const bool far = scene.is_far(instance.place);
    UnitRecord record(instance);
    batches[size_t(role)].add(record, unit.box, far);
    if (!unit.corpse && !bodies.marker && scene.current->owner[size_t(unit.slot)] == scene.player) ++own;

    const int kind = unit.corpse ? unit.corpse->prop : held(*scene.current, unit.slot);
    if (!kind) return;
    if (!unit.corpse) record[UnitRecord::STAMP] = 0.0f;  // only bodies flinch, not what they hold
    const Held &held = props(role, unit.type, kind);
    held.prop->add(record, unit.box, far);
    ++props_written;
    for (UnitBatch *extra : held.extras) {
        Box box = unit.box;
        box.add(UnitBounds::world_box(extra->local, instance.place, instance.facing, DrawScale::DRAW_SCALE));
        extra->add(record, box, far);
        ++props_written;
    }
}

void FootUnits::each_frame(double seconds) { strokes.sound(clips, seconds - (1.0 - scene.alpha) * DT, layer.tree()); }

Value::Dict FootUnits::motion_of(int32_t slot) const {
    const UnitClips::State *state = clips.live(slot);
    if (!state) return {};
    const MotionSpec &spec = clips.spec(*state);
    return {{"role", Hints::ROLES[state->role]}, {"clip", spec.clip_name(state->clip)}, {"previous", spec.clip_name(state->previous)},
            {"code", state->code}, {"into", state->into}, {"facing", state->facing}, {"target", state->foe.target}};
}

void FootUnits::report(Value::Dict &metrics) const {
    Value::List roles;
    for (int role = 0; role < bodies.roles; ++role) roles.push_back(Hints::ROLES[role]);
    metrics["body_roles"] = roles;
    metrics["body_binding"] = bodies.status;
    metrics["marker"] = bodies.marker;
    metrics["standing_height_m"] = bodies.marker ? 1.0 : Hints::TARGET_HEIGHT * DrawScale::DRAW_SCALE;
    metrics["own_body_instances_in_view"] = own;
    metrics["counts"].as<Value::Dict>()->operator[]("props") = props_written;
    for (const char *notes : {"attack_pose_by_role", "work_pose_by_role"}) metrics[notes] = Value::Dict();
    metrics["pose_source"] = "unrefreshed/marker bundle";
    metrics["missing_authored_clips"] = Value::List();
    for (const Value::Entry &entry : bodies.pose_metadata) metrics[entry.key] = entry.value;
}
