#include "view/units/hint_models.h"

#include <cmath>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"

namespace Hints {
// Their landmarks lie with the view, not beside the model.
static constexpr std::string_view WORLD_LANDMARKS[] = {"hoplite",     "runner",     "labourer",   "swordsman",   "phalangite",      "man_at_arms",
                                                       "halberdier",  "longbowman", "crossbowman", "peasant",    "composite_bowman"};

std::string stem(std::string_view role) {
    if (role == "machine_gunner") return "machine-gunner";
    if (role == "bazooka_trooper") return "bazooka-trooper";
    return std::string(role);
}

std::string hint_path(std::string_view role) {
    if (role_index(role) < 0) return "";
    if (contains(WORLD_LANDMARKS, role)) return "view/units/landmarks/" + std::string(role) + ".json";
    return "assets/tolvar/units/" + stem(role) + "/" + stem(role) + "-landmarks.json";
}

static bool is_finite(const Value &v) { return v.is_number() && std::isfinite(v.number()); }

std::optional<Landmarks> decode(std::string_view role, const Value &document) {
    if (role_index(role) < 0) return {};
    Landmarks result;
    for (const Bone &bone : BONES)
        for (const std::string_view name : {bone.head, bone.tail}) {
            const Value &joint = document["landmarks"][name];
            if (joint.list().size() != 2 || !is_finite(joint.at(0)) || !is_finite(joint.at(1))) return {};
            result.joints[std::string(name)] = {float(joint.at(0).number()), float(joint.at(1).number())};
        }
    const Value &arms = document["restArms"];
    if (!is_finite(arms["arm_z"]) || !is_finite(arms["forearm_x"])) return {};
    result.arm_z = arms["arm_z"].number(), result.forearm_x = arms["forearm_x"].number();
    return result;
}

std::optional<Landmarks> landmarks(std::string_view role) {
    // Asked for each thing that a body holds, and in the page reading them takes a millisecond.
    static std::map<std::string, Landmarks, std::less<>> known;
    if (const auto found = known.find(role); found != known.end()) return found->second;
    const std::string path = hint_path(role);
    const std::optional<std::string> text = path.empty() ? std::nullopt : read_resource(path);
    const std::optional<Value> document = text ? parse_json(*text) : std::nullopt;
    const std::optional<Landmarks> read = document ? decode(role, *document) : std::nullopt;
    if (read) known.emplace(role, *read);
    return read;
}
}  // namespace Hints
