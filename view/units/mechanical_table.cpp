#include "view/units/mechanical_table.h"

#include <algorithm>
#include <numbers>

#include "data/content.h"
#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/row_of.h"
#include "view/draw_scale.h"

namespace Hulls {
namespace {
// A new one goes to the end: the groups are told by their places.
constexpr Item ITEMS[] = {
    // the World War
    {"armoured_car", VEHICLE, {2, 0.8582, 0.9126}, 4.5},
    {"medium_tank", VEHICLE, {2, 0.9351, 0.7985}, 5.6},
    {"heavy_tank", VEHICLE, {2, 0.8155, 0.8008}, 7.1},
    {"flak_halftrack", VEHICLE, {2, 0.7449, 0.7676}, 4.8},
    {"heavy_artillery", VEHICLE, {2, 0.5272, 0.7977}, 5.5},
    {"bomber", PLANE, {1.5497, 0.4677, 2}, 7},
    {"fighter", PLANE, {1.5386, 0.5434, 2}, 5},
    {"battleship", SHIP, {1.98, 0.4016, 0.2985}, 12, 0.061},
    {"destroyer", SHIP, {1.98, 0.4621, 0.262}, 9, 0.059},
    {"landing_craft", SHIP, {1.5, 0.4832, 0.4544}, 6, 0.111},
    {"motor_trawler", SHIP, {1.5, 0.7269, 0.4605}, 5, 0.09},
    {"submarine", SHIP, {1.98, 0.4526, 0.3055}, 8, 0.107},
    // ships of the ages before
    {"reed_boat", SHIP, {1.2, 0.5515, 0.3549}, 3, 0.056},
    {"fishing_canoe", SHIP, {1.2, 0.6549, 0.2134}, 3, 0.048},
    {"transport_raft", SHIP, {1.6, 1.0546, 0.7562}, 4, 0.072},
    {"war_galley", SHIP, {1.9, 1.0596, 1.1174}, 7, 0.077},
    {"fishing_boat", SHIP, {1.3, 0.9284, 0.9885}, 3.5, 0.078},
    {"transport_galley", SHIP, {1.8, 1.1888, 1.4418}, 6, 0.099},
    {"trireme", SHIP, {1.98, 0.7395, 0.9763}, 8, 0.051},
    {"fishing_cog", SHIP, {1.4, 0.9632, 0.6234}, 4, 0.08},
    {"transport_cog", SHIP, {1.8, 1.2081, 0.8451}, 6, 0.093},
    {"war_cog", SHIP, {1.98, 1.3309, 0.9049}, 7, 0.096},
    {"fishing_caravel", SHIP, {1.5, 1.2012, 0.5613}, 4.5, 0.081},
    {"transport_carrack", SHIP, {1.9, 1.4078, 0.6725}, 7, 0.085},
    {"galleon", SHIP, {1.98, 1.2152, 0.5689}, 9, 0.054},
    {"steam_trawler", SHIP, {1.5, 0.5888, 0.5318}, 5, 0.076},
    {"steam_transport", SHIP, {1.98, 0.6527, 0.2996}, 7, 0.064},
    {"ironclad", SHIP, {1.98, 0.6012, 0.4244}, 9, 0.06},
    {"torpedo_boat", SHIP, {1.8, 0.4731, 0.2557}, 6, 0.057},
    // the ages after
    {"hover_scout", VEHICLE, {2, 1.0739, 1.344}, 4.5},
    {"hover_tank", VEHICLE, {2, 0.5665, 0.917}, 8.4},
    {"walker", VEHICLE, {2, 1.7348, 1.5501}, 5},
    {"skyguard", VEHICLE, {2, 1.3326, 1.1281}, 5},
    {"missile_launcher", VEHICLE, {2, 1.4326, 1.1035}, 5.5},
    {"jet_fighter", PLANE, {2, 0.5143, 1.4629}, 5.5},
    {"railgun_battleship", SHIP, {1.98, 0.6096, 0.3576}, 13, 0.061},
    {"stealth_bomber", PLANE, {0.9038, 0.0869, 2}, 7.5},
    {"harvester", SHIP, {2, 1.1172, 0.6603}, 6, 0.38},
    {"hover_transport", SHIP, {1.98, 0.5803, 1.0023}, 7, 0.053},
    {"missile_destroyer", SHIP, {2, 0.7036, 0.3263}, 9.5, 0.12},
    {"attack_submarine", SHIP, {1.98, 0.394, 0.1862}, 8.5, 0.119},
    {"recon_vehicle", VEHICLE, {2, 1.3923, 0.9466}, 4.5},
    {"stealth_submarine", SHIP, {2, 0.7091, 0.4945}, 8.5, 0.42},
    {"main_battle_tank", VEHICLE, {2, 0.5986, 0.8284}, 7.3},
    {"heavy_battle_tank", VEHICLE, {2, 0.5801, 0.8019}, 8.1},
    {"laser_air_defence", VEHICLE, {2, 1.3781, 1.069}, 5},
    {"railgun_artillery", VEHICLE, {2, 1.5298, 0.5592}, 5.5},
    {"drone_fighter", PLANE, {1.9312, 0.538, 2}, 5.5},
    {"orbital_bomber", PLANE, {2, 0.3108, 1.8717}, 7.5},
    {"factory_trawler", SHIP, {2, 1.148, 0.5228}, 5, 0.179},
    {"landing_ship", SHIP, {1.98, 0.6799, 0.4497}, 7, 0.073},
    {"missile_cruiser", SHIP, {2, 0.7783, 0.3159}, 11, 0.102},
    {"laser_frigate", SHIP, {2, 0.6531, 0.6772}, 9.5, 0.166},
};
constexpr const Item *SEA_ITEMS = ITEMS + 12, *FUTURE_ITEMS = SEA_ITEMS + 17;

constexpr Turret TURRETS[] = {
    {"medium_tank", {-0.178, 0.511, 0}, true, {-0.1, 0, 0}, true},
    {"heavy_tank", {-0.338, 0.442, 0}, true, {-0.1, 0, 0}, true},
    {"hover_tank", {-0.33, 0.353, 0}, true, {-0.1, 0, 0}, true},
    {"recon_vehicle", {0.056, 0.637, 0}, true, {-0.05, 0, 0}, true},
    {"armoured_car", {-0.005, 0.65, 0}, true, {-0.05, 0, 0}, true},
    {"skyguard", {-0.13, 0.477, 0}, true, {-0.05, 0, 0}, true},
    {"missile_launcher", {-0.334, 0.468, 0}, true, {0, 0, 0}, false},
    {"main_battle_tank", {-0.378, 0.338, 0}, true, {-0.1, 0, 0}, true},
    {"heavy_battle_tank", {-0.377, 0.337, 0}, true, {-0.1, 0, 0}, true},
    {"heavy_artillery", {0, 0, 0}, false, {-0.12, 0, 0}, true},
    {"flak_halftrack", {-0.394, 0.387, 0}, true, {-0.042, -0.028, 0}, true},
};

constexpr Hub ARMOURED_CAR[] = {{{0.5812, 0.1815, 0}, 0.1843}, {{0.0452, 0.1815, 0}, 0.1843},
    {{-0.4238, 0.1815, 0}, 0.1843}};
constexpr Hub BOMBER[] = {{{0, 0.1021, -0.2384}, 0}, {{0, 0.1021, 0.2384}, 0}, {{0, 0.1021, -0.4901}, 0},
    {{0, 0.1021, 0.4901}, 0}};
constexpr Hub FIGHTER[] = {{{0, 0.2284, 0}, 0}};
constexpr Hub FLAK_HALFTRACK[] = {{{0.6659, 0.1686, 0}, 0.1542}, {{0.0235, 0.1301, 0}, 0.106}, {{-0.1772, 0.1301, 0}, 0.106},
    {{-0.378, 0.1301, 0}, 0.106}, {{-0.5787, 0.1301, 0}, 0.106}, {{-0.7795, 0.1301, 0}, 0.106}};
constexpr Hub HEAVY_ARTILLERY[] = {{{0.0465, 0.157, 0}, 0.1391}};
constexpr Hub HEAVY_BATTLE_TANK[] = {{{0.1775, 0.0736, 0}, 0.0658}, {{0.0159, 0.0736, 0}, 0.0658},
    {{-0.1457, 0.0736, 0}, 0.0658}, {{-0.3074, 0.0736, 0}, 0.0658}, {{-0.469, 0.0736, 0}, 0.0658},
    {{-0.6306, 0.0736, 0}, 0.0658}, {{-0.7922, 0.0736, 0}, 0.0658}, {{0.2987, 0.1273, 0}, 0.0658},
    {{-0.9134, 0.1273, 0}, 0.0623}};
constexpr Hub HEAVY_TANK[] = {{{0.154, 0.0915, 0}, 0.0826}, {{0.0219, 0.0915, 0}, 0.0826}, {{-0.1102, 0.0915, 0}, 0.0826},
    {{-0.2423, 0.0915, 0}, 0.0826}, {{-0.3744, 0.0915, 0}, 0.0826}, {{-0.5065, 0.0915, 0}, 0.0826},
    {{-0.6386, 0.0915, 0}, 0.0826}, {{-0.7707, 0.0915, 0}, 0.0826}, {{0.3015, 0.1505, 0}, 0.0866},
    {{-0.9084, 0.1564, 0}, 0.0826}};
constexpr Hub HOVER_SCOUT[] = {{{0.5435, 0.213, -0.4565}, 0}, {{0.5435, 0.213, 0.4565}, 0}, {{-0.5435, 0.213, -0.4565}, 0},
    {{-0.5435, 0.213, 0.4565}, 0}};
constexpr Hub HOVER_TANK[] = {{{0.198, 0.1096, -0.3147}, 0}, {{0.198, 0.1096, 0.3147}, 0}, {{-0.6954, 0.1096, -0.3147}, 0},
    {{-0.6954, 0.1096, 0.3147}, 0}};
constexpr Hub HOVER_TRANSPORT[] = {{{0, 0.3825, -0.2374}, 0}, {{0, 0.3825, 0.2374}, 0}};
constexpr Hub MAIN_BATTLE_TANK[] = {{{0.1483, 0.078, 0}, 0.0689}, {{-0.0354, 0.078, 0}, 0.0689},
    {{-0.2191, 0.078, 0}, 0.0689}, {{-0.4029, 0.078, 0}, 0.0689}, {{-0.5866, 0.078, 0}, 0.0689},
    {{-0.7703, 0.078, 0}, 0.0689}, {{0.2823, 0.1374, 0}, 0.0727}, {{-0.9043, 0.1374, 0}, 0.0689}};
constexpr Hub MISSILE_LAUNCHER[] = {{{0.6059, 0.1106, 0}, 0.097}, {{0.3513, 0.1106, 0}, 0.097}, {{0.0967, 0.1106, 0}, 0.097},
    {{-0.158, 0.1106, 0}, 0.097}, {{-0.4126, 0.1106, 0}, 0.097}, {{-0.6672, 0.1106, 0}, 0.097},
    {{0.8181, 0.2046, 0}, 0.1152}, {{-0.8794, 0.2046, 0}, 0.1091}};
constexpr Hub RECON_VEHICLE[] = {{{0.52, 0.1891, 0}, 0.192}, {{0.008, 0.1891, 0}, 0.192}, {{-0.504, 0.1891, 0}, 0.192}};
constexpr Hub SKYGUARD[] = {{{0.5942, 0.1087, 0}, 0.0957}, {{0.3391, 0.1087, 0}, 0.0957}, {{0.084, 0.1087, 0}, 0.0957},
    {{-0.171, 0.1087, 0}, 0.0957}, {{-0.4261, 0.1087, 0}, 0.0957}, {{-0.6812, 0.1087, 0}, 0.0957},
    {{0.7971, 0.1986, 0}, 0.1101}, {{-0.8841, 0.1986, 0}, 0.1043}};
struct SpinRow {
    std::string_view id;
    Spin spin;
};
constexpr SpinRow SPIN[] = {
    {"armoured_car", {Spin::WHEELS, 3, ARMOURED_CAR}},
    {"bomber", {Spin::PROPELLERS, 1, BOMBER}},
    {"fighter", {Spin::PROPELLERS, 1, FIGHTER}},
    {"flak_halftrack", {Spin::WHEELS, 3, FLAK_HALFTRACK}},
    {"heavy_artillery", {Spin::WHEELS, 3, HEAVY_ARTILLERY}},
    {"heavy_battle_tank", {Spin::WHEELS, 3, HEAVY_BATTLE_TANK}},
    {"heavy_tank", {Spin::WHEELS, 3, HEAVY_TANK}},
    {"hover_scout", {Spin::FANS, 1, HOVER_SCOUT}},
    {"hover_tank", {Spin::FANS, 3, HOVER_TANK}},
    {"hover_transport", {Spin::PROPELLERS, 1, HOVER_TRANSPORT}},
    {"main_battle_tank", {Spin::WHEELS, 3, MAIN_BATTLE_TANK}},
    {"missile_launcher", {Spin::WHEELS, 3, MISSILE_LAUNCHER}},
    {"recon_vehicle", {Spin::WHEELS, 3, RECON_VEHICLE}},
    {"skyguard", {Spin::WHEELS, 3, SKYGUARD}},
};

constexpr Legs WALKER{{0.82, 10.0, -10.0, 0.0}, {4.5, 0.3, 0.04}};
}  // namespace

std::span<const Item> items() { return ITEMS; }
const Item *item(std::string_view id) { return row_of(ITEMS, id); }

static const Value &unit_row(std::string_view id) { return Content::shipped()->units().row(id); }

static std::string file(std::string_view id, const char *ending) {
    const Item *hull = item(id);
    if (!hull) return "";
    std::string stem(id);
    std::replace(stem.begin(), stem.end(), '_', '-');
    const char *folder = hull->rig_kind == SHIP ? "sea/" : hull->rig_kind == PLANE ? "air/" : "machines/";
    return std::string("assets/tolvar/world/models/") + folder + stem + ending;
}
std::string path(std::string_view id) { return file(id, ".glb"); }
std::string mask_path(std::string_view id) { return file(id, "-colour.png"); }
std::string record_path(std::string_view id) { return file(id, ".json"); }

Value::Dict resolution(std::string_view id) {
    static constexpr const char *RIGS[] = {"vehicle", "plane", "ship"};
    static constexpr std::string_view LONG_ACROSS[] = {"bomber", "fighter", "jet_fighter", "stealth_bomber", "drone_fighter", "skyguard"};
    const Item *hull = item(id);
    Value::Dict all{{"id", id}, {"kind", "stand_in"}, {"path", ""}, {"stand_in", true}, {"turn_deg", turn_of(id) * 180 / std::numbers::pi},
                    {"draft_m", hull ? hull->draft_m : 0.0}, {"draw_scale", DrawScale::DRAW_SCALE},
                    {"reason", "no model is declared: something else is drawn"}};
    if (!hull) return all;
    if (!has_resource(path(id))) {
        all["kind"] = "missing", all["expected_path"] = path(id), all["reason"] = "the declared model is absent";
        return all;
    }
    const char *group = hull < SEA_ITEMS ? "first" : hull < FUTURE_ITEMS ? "sea" : "future";
    all["kind"] = "delivered", all["stand_in"] = false, all["reason"] = std::string(group) + "_delivered_" + std::string(id);
    all["path"] = path(id), all["mask"] = mask_path(id), all["record"] = record_path(id);
    all["forward"] = turn_of(id) == 0.0 ? "+X" : "-X", all["long_axis"] = contains(LONG_ACROSS, id) ? "+Z" : "+X";
    all["rig_kind"] = RIGS[hull->rig_kind], all["armour_class"] = unit_row(id)["armour_class"];
    all["dims"] = Value::List{hull->dims.x, hull->dims.y, hull->dims.z};
    all["drawn_length_m"] = hull->drawn_length_m, all["own_range_m"] = unit_row(id)["range"].number();
    return all;
}

double drawn_length(std::string_view id) {
    const Item *hull = item(id);
    return hull ? hull->drawn_length_m * DrawScale::SHRINK : 0.0;
}
double hull_scale(std::string_view id) {
    const Item *hull = item(id);
    return hull ? drawn_length(id) / (hull->long_side() * DrawScale::DRAW_SCALE) : 1.0;
}
double placed_y(std::string_view id, double water_surface_y) {
    const Item *hull = item(id);
    return hull && hull->rig_kind == SHIP ? water_surface_y - hull->draft_m * hull_scale(id) : water_surface_y;
}

// All models look along +x but one, which was built the other way round.
double turn_of(std::string_view id) { return id == "missile_launcher" ? std::numbers::pi : 0.0; }
double instance_yaw(std::string_view id, double heading) {
    return item(id) ? heading - std::numbers::pi / 2 + turn_of(id) : heading;
}

double reach_bound_m(std::string_view id) {
    const Item *hull = item(id);
    if (!hull) return -1.0;
    const std::string &role = unit_row(id)["role"].text();
    return role == "fishing_boat" || role == "transport" ? CELL_BOUND_M : unit_row(id)["range"].number();
}
bool within_reach(std::string_view id) {
    const Item *hull = item(id);
    return hull && hull->drawn_length_m <= reach_bound_m(id);
}

const Turret *turret(std::string_view id) { return row_of(TURRETS, id); }
bool turns(std::string_view id) {
    const Turret *found = turret(id);
    return found && found->turns;
}

const Spin *spin(std::string_view id) {
    const SpinRow *row = row_of(SPIN, id);
    return row ? &row->spin : nullptr;
}
const Legs *legs(std::string_view id) { return id == "walker" ? &WALKER : nullptr; }
Vec3 recoil(std::string_view id) {
    const Item *hull = item(id);
    if (!hull || hull->rig_kind == PLANE) return {};
    const double by = hull->rig_kind == SHIP ? 0.06 : 0.11;
    return {turn_of(id) == 0.0 ? -by : by, 0.0, 0.0};
}
bool is_wreck(std::string_view id) {
    const Item *hull = item(id);
    return hull && hull->rig_kind == VEHICLE;
}
double hover_m(std::string_view id) { return id == "hover_scout" ? 0.45 : id == "hover_tank" ? 0.35 : 0.0; }
}  // namespace Hulls
