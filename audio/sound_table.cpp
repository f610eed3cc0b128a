#include "audio/sound_table.h"

#include <algorithm>

#include "engine/core/files.h"
#include "engine/core/row_of.h"
#include "view/battle/weapon_words.h"

namespace {

constexpr float PITCH_STEPS[] = {1.0f, 0.96f, 1.04f, 0.98f, 1.06f};

// What one hears of a weapon: when it is used from afar, and where it strikes.
struct WeaponSound {
    std::string_view weapon, shot, hit;
};
constexpr WeaponSound UNKNOWN_WEAPON = {"", "shot-bow", "hit-arrow"};
constexpr WeaponSound WEAPONS[] = {
    {"tool", "shot-bow", "hit-blade"},
    {"club", "shot-bow", "hit-blunt"},
    {"spear", "shot-bow", "hit-pierce"},
    {"knife", "shot-bow", "hit-pierce"},
    {"axe", "shot-bow", "hit-axe"},
    {"blade", "shot-bow", "hit-blade"},
    {"pike", "shot-bow", "hit-pierce"},
    {"halberd", "shot-bow", "hit-axe"},
    {"charge", "shot-bow", "hit-charge"},
    {"light_charge", "shot-bow", "hit-charge"},
    {"bite", "shot-bow", "hit-blade"},
    {"bow", "shot-bow", "hit-arrow"},
    {"longbow", "shot-bow", "hit-arrow"},
    {"naval_bow", "shot-bow", "hit-arrow"},
    {"sling", "shot-sling", "hit-blunt"},
    {"crossbow", "shot-crossbow", "hit-arrow"},
    {"musket", "shot-musket", "hit-bullet"},
    {"rifle", "shot-rifle", "hit-bullet"},
    {"mounted_rifle", "shot-rifle", "hit-bullet"},
    {"machine_gun", "shot-machine-gun", "hit-bullet"},
    {"autocannon", "shot-autocannon", "hit-bullet"},
    {"flak", "shot-flak", "hit-bullet"},
    {"air_cannon", "shot-air-cannon", "hit-bullet"},
    {"cannon", "shot-cannon", "hit-cannonball"},
    {"bombard", "shot-cannon", "hit-cannonball"},
    {"naval_cannon", "shot-ship-gun", "hit-cannonball"},
    {"field_shell", "shot-cannon", "hit-explosion"},
    {"howitzer", "shot-cannon", "hit-explosion"},
    {"ram", "shot-cannon", "hit-blunt"},
    {"grenade", "shot-grenade", "hit-grenade"},
    {"stone_shot", "shot-catapult", "hit-boulder"},
    {"trebuchet", "shot-catapult", "hit-boulder"},
    {"tank_gun", "shot-tank-gun", "hit-explosion"},
    {"heavy_tank_gun", "shot-tank-gun", "hit-explosion"},
    {"artillery", "shot-artillery", "hit-big-explosion"},
    {"heavy_naval", "shot-heavy-naval", "hit-big-explosion"},
    {"boat_torpedo", "shot-torpedo", "hit-explosion"},
    {"torpedo", "shot-torpedo", "hit-explosion"},
    {"depth_charge", "shot-depth-charge", "hit-explosion"},
    {"bomb", "shot-bomb", "hit-big-explosion"},
    {"rocket", "shot-rocket", "hit-explosion"},
    {"missile", "shot-missile", "hit-explosion"},
    {"laser", "shot-laser", "hit-energy"},
    {"pulse", "shot-pulse", "hit-energy"},
    {"plasma", "shot-plasma", "hit-explosion"},
};

const WeaponSound &sounds_of(std::string_view weapon) {
    for (const WeaponSound &known : WEAPONS)
        if (known.weapon == weapon) return known;
    return UNKNOWN_WEAPON;
}

std::string_view death_sound(const Value &unit) {
    const std::string_view rig = unit["rig_kind"].text(), age = unit["age"].text();
    if (rig == "beast") return "";
    if (rig == "mounted") return "death-horse";
    if (rig == "plane") return "death-plane";
    if (rig == "ship") return "death-ship";
    // Early machines are of wood and splinter, later ones burn.
    if (rig == "vehicle") return age == "worldwar" || age == "modern" || age == "future" ? "death-vehicle" : "death-machine";
    return "death-man";
}

}  // namespace

const std::vector<SoundTable::Row> &SoundTable::rows() {
    constexpr std::string_view SELECT = "assets/tolvar/ui/audio/ui_select.wav", ALERT = "assets/tolvar/ui/audio/ui_alert.wav",
                               BUILD = "assets/tolvar/ui/audio/ui_build.wav", ORDER = "assets/tolvar/ui/audio/ui_order.wav",
                               RESEARCH = "assets/tolvar/ui/audio/ui_research.wav";
    static const std::vector<Row> ROWS = {
        {"work-chop-stroke", 3},
        {"work-mine-stroke", 3},
        {"work-farm-stroke", 3},
        {"work-build-stroke", 3},
        {"shot-bow", 3, -2.0, SELECT},
        {"shot-sling", 4, -2.0, SELECT},
        {"shot-crossbow", 2, -1.0, SELECT},
        {"shot-musket", 4, 0.0, SELECT},
        {"shot-rifle", 4, 0.0, SELECT},
        {"shot-machine-gun", 4, 0.0, SELECT},
        {"shot-cannon", 4, 2.0, SELECT},
        {"shot-catapult", 2, 0.0, SELECT},
        {"shot-ship-gun", 3, 2.0, SELECT},
        {"hit-blade", 4, -2.0, ALERT},
        {"hit-blunt", 3, -2.0, ALERT},
        {"hit-arrow", 3, -3.0, ALERT},
        {"death-man", 3, -2.0, ALERT},
        {"death-horse", 2, 0.0, ALERT},
        {"death-machine", 2, 0.0, ALERT},
        {"death-ship", 2, 0.0, ALERT},
        {"building-impact", 3, 0.0, BUILD},
        {"building-destroyed", 4, 2.0, BUILD},
        {"building-placed", 3, 0.0, BUILD},
        {"building-finished", 3, 0.0, BUILD},
        {"unit-trained", 2, 0.0, SELECT},
        {"unit-landed", 3, 0.0, ORDER},
        {"shot-tank-gun", 3, 2.0, "assets/tolvar/audio/effects/shot-cannon-1.ogg"},
        {"shot-artillery", 2, 3.0, "assets/tolvar/audio/effects/shot-cannon-2.ogg"},
        {"shot-autocannon", 2, 0.0, "assets/tolvar/audio/effects/shot-machine-gun-1.ogg"},
        {"shot-flak", 2, 0.0, "assets/tolvar/audio/effects/shot-machine-gun-2.ogg"},
        {"shot-air-cannon", 2, 0.0, "assets/tolvar/audio/effects/shot-machine-gun-1.ogg"},
        {"shot-bomb", 2, 0.0, "assets/tolvar/audio/effects/building-destroyed-1.ogg"},
        {"shot-torpedo", 2, 0.0, "assets/tolvar/audio/effects/shot-ship-gun-2.ogg"},
        {"shot-depth-charge", 2, 0.0, "assets/tolvar/audio/effects/shot-ship-gun-2.ogg"},
        {"shot-heavy-naval", 2, 3.0, "assets/tolvar/audio/effects/shot-ship-gun-1.ogg"},
        {"shot-rocket", 2, 0.0, "assets/tolvar/audio/effects/shot-cannon-2.ogg"},
        {"shot-missile", 2, 0.0, "assets/tolvar/audio/effects/shot-cannon-1.ogg"},
        {"shot-laser", 4, 0.0, "assets/tolvar/audio/effects/shot-rifle-1.ogg"},
        {"shot-pulse", 2, 0.0, "assets/tolvar/audio/effects/shot-rifle-2.ogg"},
        {"shot-plasma", 2, 0.0, "assets/tolvar/audio/effects/shot-cannon-2.ogg"},
        {"hit-explosion", 2, 1.5, "assets/tolvar/audio/effects/building-impact-1.ogg"},
        {"hit-energy", 2, -2.0, "assets/tolvar/audio/effects/hit-arrow-1.ogg"},
        {"death-vehicle", 2, 1.5, "assets/tolvar/audio/effects/death-machine-1.ogg"},
        {"death-plane", 2, 0.0, "assets/tolvar/audio/effects/death-machine-2.ogg"},
        {"bell-ring", 1, 0.0, ALERT},
        {"bell-clear", 1, 0.0, RESEARCH},
        {"hit-axe", 2, -2.0},
        {"hit-big-explosion", 2, 3.0},
        {"hit-boulder", 2, 1.0},
        {"hit-bullet", 3, -4.0},
        {"hit-cannonball", 2, 1.0},
        {"hit-charge", 2},
        {"hit-grenade", 2},
        {"hit-pierce", 3, -2.0},
        {"move-hooves", 2},
        {"move-march", 2},
        {"move-oars", 1},
        {"move-sail", 1},
        {"move-siege", 1},
        {"move-steam", 1},
        {"shot-assault", 2},
        {"shot-grenade", 1, -4.0},
        {"order-ancient", 2},
        {"order-medieval", 2},
        {"order-powder", 2},
        {"order-radio", 2},
        {"order-scifi", 2},
    };
    return ROWS;
}

const SoundTable::Row *SoundTable::row(std::string_view id) { return ::row_of(rows(), id); }

std::vector<std::string> SoundTable::files_for(std::string_view id) {
    std::vector<std::string> files;
    const Row *sound = row(id);
    for (int take = 1; sound && take <= sound->takes; ++take)
        files.push_back(std::string(EFFECT_ROOT) + "/" + std::string(id) + "-" + std::to_string(take) + ".ogg");
    return files;
}

std::vector<std::string> SoundTable::resolve(std::string_view id) {
    std::vector<std::string> files = files_for(id);
    std::erase_if(files, [](const std::string &file) { return !has_resource(file); });
    const Row *sound = row(id);
    if (files.empty() && sound && has_resource(sound->stand_in)) files.emplace_back(sound->stand_in);
    return files;
}

std::vector<std::string_view> SoundTable::missing_primary() {
    std::vector<std::string_view> missing;
    for (const Row &sound : rows()) {
        const std::vector<std::string> files = files_for(sound.id);
        if (!std::all_of(files.begin(), files.end(), [](const std::string &file) { return has_resource(file); })) missing.push_back(sound.id);
    }
    return missing;
}

int SoundTable::variant_index(std::string_view id, int64_t plays_so_far) {
    const Row *sound = row(id);
    return sound ? int((plays_so_far % sound->takes + sound->takes) % sound->takes) : 0;
}

double SoundTable::pitch_for(std::string_view id, int64_t plays_so_far) {
    constexpr int64_t STEPS = std::size(PITCH_STEPS);
    return row(id) ? double(PITCH_STEPS[(plays_so_far % STEPS + STEPS) % STEPS]) : 1.0;
}

double SoundTable::gain_db(std::string_view id) {
    const Row *sound = row(id);
    return sound ? sound->gain : 0.0;
}

std::string_view SoundTable::shot_sound(std::string_view weapon, bool modern) {
    const std::string_view shot = sounds_of(weapon).shot;
    return modern && shot == "shot-rifle" ? "shot-assault" : shot;
}

std::string_view SoundTable::hit_sound(std::string_view weapon) { return sounds_of(weapon).hit; }

double SoundTable::instant_speed(std::string_view weapon) { return weapon.empty() ? 0.0 : WeaponWords::instant_speed(weapon); }

const Value &SoundTable::row_of(const Content &content, const Snapshot &now, int32_t slot) {
    return content.units().row(slot >= 0 && slot < int32_t(now.type.size()) ? now.type[size_t(slot)] : -1);
}

std::string_view SoundTable::weapon_of(const Content &content, const Snapshot &now, int32_t slot) {
    return row_of(content, now, slot)["weapon"].text();
}

bool SoundTable::burst_slot(const Content &content, const Snapshot &now, int32_t slot) {
    const std::string_view age = row_of(content, now, slot)["age"].text();
    return age == "modern" || age == "future";
}

std::string_view SoundTable::sound_for(const Content &content, const Snapshot &now, const StepEvent &event) {
    const int32_t slot = event.subject.slot;
    switch (event.kind) {
    case EventKind::SHOT: {
        const std::string_view told = event.raw.id;
        return shot_sound(told.empty() ? weapon_of(content, now, slot) : told, burst_slot(content, now, slot));
    }
    case EventKind::ATTACKED:
    case EventKind::HIT:
        if (building_target(event)) return "building-impact";
        return hit_sound(slot < 0 ? event.raw.id : weapon_of(content, now, slot));  // a building tells what it shoots
    case EventKind::UNIT_DIED: return death_sound(row_of(content, now, slot));
    case EventKind::BUILDING_DESTROYED: return "building-destroyed";
    case EventKind::BUILDING_PLACED: return "building-placed";
    case EventKind::BUILDING_FINISHED: return "building-finished";
    case EventKind::SPAWNED:  // comes out of a building
    case EventKind::UNIT_TRAINED: return "unit-trained";
    case EventKind::UNIT_LANDED: return "unit-landed";
    case EventKind::BELL_RUNG: return "bell-ring";
    case EventKind::ALL_CLEAR: return "bell-clear";
    default: return "";
    }
}
