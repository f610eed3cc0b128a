#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/value.h"
#include "engine/platform/point.h"

// The people on foot: their bodies in a fixed order, the bones that move them, and where each body's joints are.
namespace Hints {
// A role's place here is its number in the baked bundle.
inline constexpr std::string_view ROLES[] = {
    "citizen", "clubman", "spearman", "slinger", "tracker", "farmer", "axeman", "archer", "hoplite", "runner", "labourer", "swordsman",
    "phalangite", "man_at_arms", "halberdier", "longbowman", "crossbowman", "mechanic", "infantryman", "machine_gunner",
    "bazooka_trooper", "peasant", "composite_bowman", "musketeer", "rifleman", "machine_gun_crew", "grenadier", "rodelero", "pikeman",
    "settler", "worker", "technician", "laser_trooper", "pulse_gunner", "plasma_trooper", "citizen_woman", "farmer_woman",
    "labourer_woman", "peasant_woman", "settler_woman", "worker_woman", "mechanic_woman", "technician_woman", "gatherer", "brute",
    "rock_thrower", "engineer", "assault_rifleman", "squad_gunner", "missile_trooper", "gatherer_woman", "engineer_woman",
    "prehistoric_tracker"};
inline constexpr int ROLE_COUNT = std::size(ROLES);
inline constexpr int PILOT_ROLES = 2;         // the first two, which can stand in for everybody
inline constexpr double TARGET_HEIGHT = 1.8;  // metres, from the soles to the top
constexpr int role_index(std::string_view role) {
    for (int i = 0; i < ROLE_COUNT; ++i)
        if (ROLES[i] == role) return i;
    return -1;
}

struct Bone {
    std::string_view name, head, tail;  // the joints at its two ends
};
inline constexpr Bone BONES[] = {
    {"Hips", "hips", "spine"},          {"Spine", "spine", "neck"},         {"Head", "neck", "head_top"},
    {"ArmL", "shoulder_l", "elbow_l"},  {"ForearmL", "elbow_l", "hand_l"},  {"ArmR", "shoulder_r", "elbow_r"},
    {"ForearmR", "elbow_r", "hand_r"},  {"ThighL", "hip_l", "knee_l"},      {"ShinL", "knee_l", "foot_l"},
    {"ThighR", "hip_r", "knee_r"},      {"ShinR", "knee_r", "foot_r"},      {"HandL", "hand_l", "hand_l"},
    {"HandR", "hand_r", "hand_r"}};
inline constexpr int HINT = std::size(BONES);

// Motions may have six bones more: cloth, neck, two collars, two feet. Where they are missing, another moves their part.
inline constexpr int MOTION_BONES = 19;
inline constexpr int HINT_OF[] = {1, 2, 1, 1, 8, 10};
constexpr int hint_bone(int bone) { return bone < HINT ? bone : HINT_OF[std::min(bone, MOTION_BONES - 1) - HINT]; }

std::string stem(std::string_view role);        // of its files
std::string hint_path(std::string_view role);   // of its landmarks; "" for a name outside the list

// Joints as seen from the front, in shares of the standing height: x to the body's own left, y up from the soles.
struct Landmarks {
    std::map<std::string, Point, std::less<>> joints;  // the sixteen ends of the bones
    double arm_z = 0.0, forearm_x = 0.0;               // how the arms hang at rest, in radians
    std::optional<Point> joint(std::string_view name) const {
        const auto found = joints.find(name);
        return found == joints.end() ? std::nullopt : std::optional(found->second);
    }
};
// Nothing unless every joint is there and sound.
std::optional<Landmarks> decode(std::string_view role, const Value &document);
std::optional<Landmarks> landmarks(std::string_view role);
}  // namespace Hints
