#pragma once
#include <memory>
#include <string>

#include "engine/core/value.h"
#include "view/units/hint_models.h"
#include "view/units/pose_fold.h"

// The baked bodies of all people on foot, once they have passed every check. Otherwise everybody is a plain post, and
// the match goes on.
struct BodyBinding {
    std::string root, status;
    bool marker = true;
    int roles = Hints::ROLE_COUNT;       // so many of them, from the first on
    std::shared_ptr<const Image> animation_image;
    std::vector<double> floors, scales;  // that make each body stand on its soles, 1.8 m tall; no numbers for those to come
    Value::Dict pose_metadata;           // for the diagnostics
};

namespace BodyRegistry {
inline constexpr const char *APPROVED = "view/units/baked/approved/", *PILOTS = "assets/tolvar/units/pilot-baked/";
// The game's own bodies, or those of another folder. `force_pilots`: only the first two, from the pilots' folder if there are any.
BodyBinding choose(bool force_pilots = false, const std::string &diagnostic_root = "");
// What ships with the game, checked once a run.
const BodyBinding &shipped();
// Of what ships. A body whose files are still to come is checked when they are there; one that fails is never ready.
bool is_ready(int role);
bool valid_manifest(const Value &manifest);
}  // namespace BodyRegistry
