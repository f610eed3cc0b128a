#include "view/units/unit_props.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/shapes.h"
#include "engine/gfx/stored.h"
#include "view/units/hint_models.h"

namespace Props {
namespace {
struct Named {
    std::string_view key, value;
};
// Kinds of props by the file's name; a name that isn't here is a kind of its own.
constexpr Named STEM_KINDS[] = {
    {"kit-shovel", "shovel"}, {"broadsword", "sword"}, {"kit-gladius", "sword"}, {"kit-longsword", "sword"}, {"oval-shield", "shield"},
    {"wicker-shield", "shield"}, {"round-shield", "shield"}, {"kit-bronze-round-shield", "shield"}, {"kit-hoplon", "shield"},
    {"kit-scutum", "shield"}, {"kit-buckler", "shield"}, {"kit-sarissa", "sarissa"}, {"kit-halberd", "halberd"}, {"longbow", "bow"},
    {"composite-bow", "bow"}, {"kit-self-bow", "bow"}, {"kit-composite-bow", "bow"}, {"kit-longbow", "bow"}, {"kit-crossbow", "crossbow"},
    {"kit-pavise", "pavise"}, {"kit-scythe", "scythe"}, {"couched-lance", "lance"}, {"iron-lance", "lance"}, {"bronze-axe", "axe"},
    {"kit-bronze-axe", "axe"}, {"bronze-spear", "spear"}, {"flint-spear", "spear"}, {"short-spear", "spear"},
    {"kit-flint-spear", "spear"}, {"kit-dory", "spear"}, {"kit-sling", "sling"}, {"kit-throwing-stone", "sling"}, {"javelin", "knife"},
    {"kit-flint-javelin", "knife"}, {"kit-bronze-javelin", "knife"}, {"kit-fire-javelin", "knife"}, {"kit-stone-club", "club"},
    {"kit-great-club", "club"}, {"kit-side-sword", "side-sword"}, {"kit-pike", "bayonet-pike"}, {"kit-matchlock", "matchlock"},
    {"kit-grenade-satchel", "grenade-satchel"}, {"kit-grenade", "grenade"}, {"kit-rifle", "rifle"}, {"kit-ww-rifle", "rifle"},
    {"kit-assault-rifle", "rifle"}, {"kit-carbine", "rifle"}, {"kit-tripod-mg", "tripod-machine-gun"}, {"kit-lmg", "light-machine-gun"},
    {"kit-modern-lmg", "light-machine-gun"}, {"kit-bazooka", "bazooka"}, {"kit-launcher", "bazooka"}, {"kit-laser-rifle", "laser-rifle"},
    {"kit-pulse-gun", "pulse-gun"}, {"kit-plasma-launcher", "plasma-launcher"}, {"kit-iron-lance", "iron-lance"},
    {"kit-couched-lance", "couched-lance"}, {"kit-short-spear", "short-spear"}, {"kit-sabre", "sabre"},
};
constexpr std::string_view ACCEPTED_ROLES[] = {"archer", "axeman", "spearman", "slinger", "tracker", "farmer"};
constexpr std::string_view EXTRA_ROLES[] = {"labourer", "swordsman", "phalangite", "man_at_arms", "halberdier", "longbowman",
    "crossbowman", "composite_bowman", "peasant", "knight", "horseman", "horse_scout", "hobelar", "hussar", "cuirassier", "uhlan", "dragoon"};
constexpr std::string_view DELIVERED_KINDS[] = {"spear", "bow", "axe", "sling", "knife", "hoe", "basket", "shield"};
constexpr std::string_view WORN_KINDS[] = {"shield", "pavise", "lance", "grenade"};
constexpr std::string_view LOADS[] = {"food", "logs", "stone", "gold", "iron"};
constexpr std::string_view TOOLS[] = {"hammer", "pick", "hoe", "basket", "wood-axe", "skinning-knife"};

// A role never answers for these with its own weapons.
bool is_task_or_carried(std::string_view kind) { return contains(LOADS, kind) || contains(TOOLS, kind); }

Vec3 point_of(const Value &list) { return {list.at(0).number(), list.at(1).number(), list.at(2).number()}; }

std::vector<PropEntry> read_entries(const std::string &role) {
    std::vector<PropEntry> entries;
    const auto text = read_resource("assets/tolvar/units/" + Hints::stem(role) + "/attachments.json");
    const std::optional<Value> document = text ? parse_json(*text) : std::nullopt;
    if (!document) return entries;
    for (const Value &row : (*document)["props"].list()) {
        PropEntry entry;
        entry.asset = row["asset"].text();
        if (entry.asset.empty()) continue;
        entry.bone = row["bone"].text();
        entry.stem = std::filesystem::path(entry.asset).stem().string();
        entry.kind = kind_of_stem(entry.stem);
        entry.role = role;
        entry.present = has_resource(entry.asset);
        entry.grip = point_of(row["grip"]);
        entry.scale = row["scale"].number(1.0);
        if (row["rotation"].list().size() == 3) entry.rotation = point_of(row["rotation"]);
        entries.push_back(std::move(entry));
    }
    return entries;
}

struct Declared {
    std::map<std::string, std::vector<PropEntry>> roles;
    std::map<std::string, const PropEntry *, std::less<>> delivered;  // for units that declare nothing
};

bool serves(const PropEntry &entry, std::string_view kind) {
    const auto ends = [&](std::string_view alias) {
        return entry.stem == alias ||
               (entry.stem.size() > alias.size() && entry.stem.ends_with(alias) && entry.stem[entry.stem.size() - alias.size() - 1] == '-');
    };
    return ends(kind) || (kind == "knife" && ends("javelin"));
}

Declared read_declared() {
    std::vector<std::string> order;
    const auto add = [&](std::string_view role) {
        if (!contains(order, role)) order.emplace_back(role);
    };
    for (const std::string_view role : ACCEPTED_ROLES) add(role);
    for (const std::string_view role : Hints::ROLES) add(role);
    for (const std::string_view role : EXTRA_ROLES) add(role);
    Declared all;
    for (const std::string &role : order)
        if (std::vector<PropEntry> entries = read_entries(role); !entries.empty()) all.roles[role] = std::move(entries);
    for (const std::string &role : order) {
        const auto found = all.roles.find(role);
        if (found == all.roles.end()) continue;
        for (const PropEntry &entry : found->second)
            for (const std::string_view kind : DELIVERED_KINDS)
                if (entry.present && serves(entry, kind)) all.delivered[std::string(kind)] = &entry;  // the last one wins
    }
    return all;
}

const Declared &declared() {
    static const Declared ALL = read_declared();
    return ALL;
}
const PropEntry *delivered(const std::string &kind) {
    const auto found = declared().delivered.find(kind);
    return found == declared().delivered.end() ? nullptr : found->second;
}
}  // namespace

static std::vector<std::string> &kinds() {
    static std::vector<std::string> all{""};
    return all;
}
int kind_number(const std::string &kind) {
    const auto found = std::find(kinds().begin(), kinds().end(), kind);
    if (found != kinds().end()) return int(found - kinds().begin());
    kinds().push_back(kind);
    return int(kinds().size()) - 1;
}
const std::string &kind_name(int number) { return kinds()[size_t(number)]; }

std::string kind_of_stem(const std::string &stem) {
    for (const Named &named : STEM_KINDS)
        if (named.key == stem) return std::string(named.value);
    return stem;
}

const std::vector<PropEntry> &entries_for(const std::string &role) {
    static const std::vector<PropEntry> NONE;
    const auto found = declared().roles.find(role);
    return found == declared().roles.end() ? NONE : found->second;
}

const PropEntry *primary_for(const std::string &role, const std::string &kind) {
    const std::vector<PropEntry> &own = entries_for(role);
    for (const PropEntry &entry : own)
        if (entry.present && entry.kind == kind) return &entry;
    return own.empty() ? delivered(kind) : &own.front();
}

std::vector<const PropEntry *> extras_for(const std::string &role, const std::string &primary_stem) {
    std::vector<const PropEntry *> extras;
    for (const PropEntry &entry : entries_for(role))
        if (entry.present && contains(WORN_KINDS, entry.kind) && entry.stem != primary_stem) extras.push_back(&entry);
    return extras;
}

Binding binding(const std::string &id) {
    Binding b;
    const std::vector<PropEntry> &own = entries_for(id);
    if (const PropEntry *entry = own.empty() ? delivered(id) : &own.front(); entry && !contains(LOADS, id)) {
        b = {entry->present, entry->asset, entry->bone, entry->role, entry->kind, "", ""};
        if (own.empty()) b.reason = "accepted-role delivered prop";
        else if (!entry->present) b.kind.clear(), b.reason = "attachments.json declares " + entry->stem + " but the file is absent";
        else {
            b.anchor_source = Hints::landmarks(id) ? "own body table" : "accepted family template (this body is not baked)";
            b.reason = "role-owned attachments.json delivered prop";
        }
    } else if (contains(LOADS, id)) b.reason = "carried resource code stand-in (no attachment file)";
    else b.reason = "no delivered attachment for '" + id + "' (procedural stand-in)";
    return b;
}

// ---------- where a prop sits ----------
namespace {
struct Rest {
    std::string_view stem;
    Vec3 degrees;
    double shift;  // metres upward
};
constexpr Rest COUCHED{"couched-lance", {90, 0, 0}, 0.4};
// Long guns lie half turned in their models.
constexpr std::string_view TURNED[] = {"rifle", "matchlock", "laser-rifle", "pulse-gun", "plasma-launcher", "bazooka", "light-machine-gun",
    "kit-matchlock", "kit-rifle", "kit-ww-rifle", "kit-bazooka", "kit-lmg", "kit-modern-lmg", "kit-assault-rifle", "kit-launcher",
    "kit-laser-rifle", "kit-pulse-gun", "kit-plasma-launcher", "kit-carbine"};

std::optional<Rest> tried(std::string_view stem) {
    const size_t colon = TRIAL_OVERRIDE.find(':');
    if (colon != std::string::npos && std::string_view(TRIAL_OVERRIDE).substr(0, colon) != stem) return {};
    Rest rest{stem, {}, 0.0};
    char more;
    const char *numbers = TRIAL_OVERRIDE.c_str() + (colon == std::string::npos ? 0 : colon + 1);
    const int found = std::sscanf(numbers, "%lf,%lf,%lf,%lf%c", &rest.degrees.x, &rest.degrees.y, &rest.degrees.z, &rest.shift, &more);
    return found == 4 ? std::optional(rest) : std::nullopt;
}

Rest rest_of(std::string_view stem, bool mounted) {
    if (const auto rest = tried(stem)) return *rest;
    if (mounted && (stem == "rifle" || stem == "kit-carbine")) return {stem, {-90, 0, 0}, 0.0};
    if (stem == COUCHED.stem || stem == "kit-couched-lance") return COUCHED;
    return {stem, contains(TURNED, stem) ? Vec3{0, 0, 180} : Vec3{}, 0.0};
}

int bone_number(std::string_view bone) {
    for (int i = 0; i < Hints::HINT; ++i)
        if (Hints::BONES[i].name == bone) return i;
    return Hints::HINT - 1;  // the right hand
}

// Where the hands of a body really are; measured when it was made.
std::optional<Vec3> measured_grip(const std::string &role, std::string_view joint) {
    static const Value GRIPS = [] {
        const auto text = read_resource("view/units/baked/approved/grips.json");
        return text ? parse_json(*text).value_or(Value()) : Value();
    }();
    if (joint != "hand_r" && joint != "hand_l") return {};
    const Value &point = GRIPS[role][joint == "hand_r" ? "HandR" : "HandL"];
    if (point.list().size() != 3) return {};
    return point_of(point);
}

Vec3 anchor(const std::string &body_role, std::string_view joint, bool mounted) {
    if (!mounted)
        if (const auto measured = measured_grip(body_role, joint)) return *measured;
    auto marks = Hints::landmarks(body_role);
    if (!marks) marks = Hints::landmarks("citizen");
    if (!marks) return {};
    const Point at = marks->joint(joint).value_or(marks->joint("hand_r").value_or(Point{}));
    return {at.x * Hints::TARGET_HEIGHT, at.y * Hints::TARGET_HEIGHT, 0.0};
}

// From the model, its grip at the origin, to the body.
struct Hold {
    std::string asset, bone;
    Vec3 grip;
    double scale = 1.0;
    Transform place;
};
Hold held(const std::string &asset, const std::string &body_role, std::string_view bone, bool mounted, const PropEntry *entry = nullptr) {
    Rest rest = rest_of(std::filesystem::path(asset).stem().string(), mounted);
    if (!mounted && entry && entry->rotation) rest.degrees = *entry->rotation;
    const std::string_view joint = Hints::BONES[bone_number(bone)].tail;
    Hold hold{asset, std::string(bone), {}, 1.0, {}};
    hold.place =
        Transform::turned_y(radians(rest.degrees.y)) * Transform::turned_x(radians(rest.degrees.x)) * Transform::turned_z(radians(rest.degrees.z));
    hold.place.origin = anchor(body_role, joint, mounted) + Vec3{0, rest.shift, 0};
    if (entry) hold.grip = entry->grip, hold.scale = entry->scale;
    return hold;
}

std::string far_asset(const std::string &path) {
    const std::string far = path.substr(0, path.rfind('.')) + "-far.glb";
    return is_kit(path) && has_resource(far) ? far : path;
}

void add_vertex(Surface &to, Vec3 point, Vec3 normal, int bone) {
    for (const double v : {point.x, point.y, point.z}) to.points.push_back(float(v));
    for (const double v : {normal.x, normal.y, normal.z}) to.normals.push_back(float(v));
    to.bones.insert(to.bones.end(), {float(bone), 0, 0, 0});
    to.weights.insert(to.weights.end(), {1, 0, 0, 0});
}

// The same as a skinned mesh, every vertex on one bone. Null when the model can't be had.
std::shared_ptr<Mesh> from_model(const Hold &hold, bool far) {
    const auto model = has_resource(hold.asset) ? ModelFile::load(far ? far_asset(hold.asset) : hold.asset) : nullptr;
    if (!model || model->parts.empty()) return nullptr;
    const int bone = bone_number(hold.bone);
    const bool kit = is_kit(hold.asset);
    Surface all;
    for (const Surface &s : model->parts.front().mesh->surfaces()) {
        const uint32_t first = uint32_t(all.vertices());
        for (size_t i = 0; i < s.vertices(); ++i) {
            const Vec3 normal = s.normals.empty() ? Vec3{0, 1, 0} : Vec3{s.normals[i * 3], s.normals[i * 3 + 1], s.normals[i * 3 + 2]};
            const int own = s.bones.empty() ? 0 : int(s.bones[i * 4]);  // a bowstring's middle goes with the hand that draws it
            add_vertex(all, hold.place.point((s.point(i) - hold.grip) * hold.scale), s.normals.empty() ? normal : hold.place.direction(normal),
                       own ? own : bone);
            // Tone: how much of the prop's metal and of its paint a place has.
            const bool toned = s.uvs2.size() == s.vertices() * 2;
            all.uvs2.push_back(toned && kit ? 1 - s.uvs2[i * 2] : 0);
            all.uvs2.push_back(toned ? 1 - s.uvs2[i * 2 + 1] : 0);
            const bool pictured = kit && s.uvs.size() == s.vertices() * 2;
            all.uvs.push_back(pictured ? s.uvs[i * 2] : 0);
            all.uvs.push_back(pictured ? s.uvs[i * 2 + 1] : 0);
        }
        for (size_t t = 0; t < s.triangles(); ++t)
            for (const size_t corner : s.triangle(t)) all.indices.push_back(first + uint32_t(corner));
    }
    return all.points.empty() ? nullptr : std::make_shared<Mesh>(std::move(all));
}

// ---------- without a model ----------
struct Piece {
    Vec3 size, centre;
};
std::vector<Piece> pieces_of(std::string_view kind) {
    if (kind == "spear") return {{{0.065, 2.05, 0.065}, {0, 0.65, 0}}, {{0.18, 0.28, 0.07}, {0, 1.8, 0}}};
    if (kind == "axe") return {{{0.07, 0.85, 0.07}, {0, 0.22, 0}}, {{0.38, 0.25, 0.1}, {0.12, 0.63, 0}}};
    if (kind == "knife") return {{{0.09, 0.42, 0.06}, {0, 0.14, 0}}};
    if (kind == "bow")
        return {{{0.055, 1.1, 0.08}, {0, 0.25, 0}}, {{0.03, 1.1, 0.03}, {0.24, 0.25, 0}},
                {{0.24, 0.05, 0.06}, {0.12, -0.3, 0}}, {{0.24, 0.05, 0.06}, {0.12, 0.8, 0}}};
    if (kind == "sling") return {{{0.035, 0.65, 0.035}, {0, -0.2, 0}}, {{0.16, 0.1, 0.13}, {0, -0.5, 0}}};
    if (kind == "logs") return {{{0.48, 0.1, 0.1}, {0, -0.06, 0.32}}, {{0.48, 0.1, 0.1}, {0, 0.05, 0.32}}, {{0.48, 0.1, 0.1}, {0, -0.005, 0.43}}};
    if (kind == "food") return {{{0.28, 0.2, 0.26}, {0, -0.04, 0.35}}, {{0.22, 0.07, 0.2}, {0, 0.09, 0.35}}};
    if (contains(LOADS, kind))
        return {{{0.3, 0.18, 0.26}, {0, -0.04, 0.35}}, {{0.12, 0.1, 0.13}, {-0.07, 0.09, 0.35}}, {{0.12, 0.08, 0.13}, {0.07, 0.09, 0.37}}};
    if (kind == "hammer") return {{{0.06, 0.55, 0.06}, {0, 0.2, 0}}, {{0.3, 0.14, 0.12}, {0, 0.47, 0}}};
    return {{{0.06, 0.8, 0.06}, {0, 0.25, 0}}, {{0.28, 0.15, 0.08}, {0, 0.62, 0}}};
}

std::shared_ptr<Mesh> from_boxes(std::string_view kind, const std::string &body_role) {
    const bool on_back = contains(LOADS, kind);
    const Vec3 at = anchor(body_role, on_back ? "spine" : "hand_r", false);
    const int moved_by = bone_number(on_back ? "Spine" : "HandR");
    Surface all;
    for (const Piece &piece : pieces_of(kind)) {
        const std::shared_ptr<Mesh> box = Shapes::box(piece.size);
        const Surface &s = box->surfaces().front();
        const uint32_t first = uint32_t(all.vertices());
        for (size_t i = 0; i < s.vertices(); ++i)
            add_vertex(all, s.point(i) + piece.centre + at, {s.normals[i * 3], s.normals[i * 3 + 1], s.normals[i * 3 + 2]}, moved_by);
        for (size_t t = 0; t < s.triangles(); ++t)
            for (const size_t corner : s.triangle(t)) all.indices.push_back(first + uint32_t(corner));
    }
    return std::make_shared<Mesh>(std::move(all));
}

// ---------- tools and loads of workers ----------
struct WorkerProp {
    std::string_view kind, model, bone;
    double scale;
    Colour metal, base;
};
const WorkerProp WORKER_PROPS[] = {
    {"wood-axe", "kit-wood-axe", "HandR", 1, Colour::hex("8c9094"), Colour::hex("6e5034")},
    {"pick", "kit-pick", "HandR", 1, Colour::hex("7f8387"), Colour::hex("6e5034")},
    {"hammer", "kit-hammer", "HandR", 1, Colour::hex("6f7175"), Colour::hex("6e5034")},
    {"hoe", "kit-field-hoe", "HandR", 1, Colour::hex("8c9094"), Colour::hex("6e5034")},
    {"logs", "kit-logs", "Spine", 1, Colour::hex("c9a674"), Colour::hex("5a4231")},
    {"food", "kit-food", "Spine", 1, Colour::hex("b0303f"), Colour::hex("a07c4c")},
    {"stone", "kit-stone", "Spine", 1, Colour::hex("9b948a"), Colour::hex("a07c4c")},
    {"gold", "kit-gold", "Spine", 1, Colour::hex("d8b13c"), Colour::hex("a07c4c")},
    {"iron", "kit-iron", "Spine", 1, Colour::hex("5b4640"), Colour::hex("a07c4c")},
    {"skinning-knife", "kit-gladius", "HandR", 0.45, {}, {}},
};
const WorkerProp *worker_prop(std::string_view kind) {
    for (const WorkerProp &prop : WORKER_PROPS)
        if (prop.kind == kind) return &prop;
    return nullptr;
}
std::string worker_asset(std::string_view kind) {
    const WorkerProp *prop = worker_prop(kind);
    const std::string path = prop ? "assets/tolvar/units/props/kit/" + std::string(prop->model) + ".glb" : "";
    return has_resource(path) ? path : "";
}
}  // namespace

std::shared_ptr<Texture> kit_atlas() {
    static std::weak_ptr<Texture> kept;
    std::shared_ptr<Texture> atlas = kept.lock();
    if (!atlas) kept = atlas = Texture::load("assets/tolvar/units/props/kit/prop-atlas.webp", {true, true, true, false, 1});
    return atlas;
}
bool is_kit(std::string_view path) { return path.starts_with("assets/tolvar/units/props/kit/"); }

std::shared_ptr<Mesh> make_entry(const PropEntry &entry, const std::string &body_role, bool mounted, bool far) {
    return entry.present ? from_model(held(entry.asset, body_role, entry.bone, mounted, &entry), far) : nullptr;
}
Vec3 grip_point(const PropEntry &entry, const std::string &body_role, bool mounted) {
    return held(entry.asset, body_role, entry.bone, mounted, &entry).place.origin;
}

// An early one, ready for a hand; whoever has a club of the kit holds that.
static constexpr const char *PILOT_CLUB = "assets/tolvar/units/pilot-baked/club.res";
static bool has_kit_club(const std::string &owner) {
    const PropEntry *own = primary_for(owner, "club");
    return own && own->present && own->kind == "club" && is_kit(own->asset);
}

std::shared_ptr<Mesh> make(const std::string &kind, const std::string &body_role, const std::string &unit_id, bool far) {
    const std::string &owner = unit_id.empty() ? body_role : unit_id;
    if (kind == "club" && !has_kit_club(owner))
        if (auto mesh = has_resource(PILOT_CLUB) ? Stored::load_mesh(PILOT_CLUB) : nullptr) return mesh;
    if (const std::string asset = worker_asset(kind); !asset.empty()) {
        const WorkerProp &prop = *worker_prop(kind);
        Hold hold = held(asset, body_role, prop.bone, false);
        // Loads are tied to the joint at the lower end of the back, not to the neck.
        if (prop.bone == "Spine") hold.place.origin = anchor(body_role, "spine", false);
        hold.scale = prop.scale;
        if (auto mesh = from_model(hold, far)) return mesh;
    }
    if (!is_task_or_carried(kind)) {
        const PropEntry *own = primary_for(owner, kind);
        if (own && own->present)
            if (auto mesh = make_entry(*own, body_role, false, far)) return mesh;
    }
    if (const PropEntry *other = delivered(kind))
        if (auto mesh = from_model(held(other->asset, body_role, "HandR", false), far)) return mesh;
    return from_boxes(kind, body_role);
}

std::string held_asset(const std::string &unit_id, const std::string &kind) {
    if (const std::string asset = worker_asset(kind); !asset.empty()) return asset;
    const PropEntry *own = is_task_or_carried(kind) ? nullptr : primary_for(unit_id, kind);
    if (own && own->present) return own->asset;
    const PropEntry *other = delivered(kind);
    return other ? other->asset : "";
}

// ---------- colours of what has no picture ----------
Colour colour(const std::string &kind) {
    static const std::map<std::string, Colour, std::less<>> COLOURS{
        {"stone", Colour::hex("8b7c6e")},       {"gold", Colour::hex("c9a442")},      {"iron", Colour::hex("62504a")},
        {"food", Colour::hex("ae3349")},        {"axe", Colour::hex("967750")},       {"knife", Colour::hex("aaa49c")},
        {"hammer", Colour::hex("79736a")},      {"laser-rifle", Colour::hex("454b53")}, {"pulse-gun", Colour::hex("3c4148")},
        {"plasma-launcher", Colour::hex("5a616a")}, {"bazooka", Colour::hex("5a6141")}, {"light-machine-gun", Colour::hex("44474b")}};
    if (kind != "skinning-knife" && !worker_asset(kind).empty()) return worker_prop(kind)->base;
    const auto found = COLOURS.find(kind);
    return found == COLOURS.end() ? Colour::hex("67503a") : found->second;
}
Colour metal(const std::string &kind) {
    const WorkerProp *prop = kind == "skinning-knife" ? nullptr : worker_prop(kind);
    return prop ? prop->metal : colour(kind);
}
double team_share(const std::string &kind) { return kind == "shield" || kind == "pavise" ? 0.78 : 0.0; }
}  // namespace Props
