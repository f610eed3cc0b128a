#pragma once
#include <vector>

#include "view/units/hint_models.h"

// Three plain figures from which people can be made, and where their joints have to be. The game draws none of them: it
// measures people by them who have no landmarks of their own.
namespace SourceModels {
inline constexpr std::string_view HUMANOID_ROLES[] = {"worker", "soldier", "archer"};
bool is_humanoid(std::string_view role);
std::string model_path(std::string_view role);  // "" for others
bool has_model(std::string_view role);
std::vector<std::string> missing_paths();
Hints::Landmarks landmarks(std::string_view role);  // for others the common ones, with a worker's arms
}  // namespace SourceModels
