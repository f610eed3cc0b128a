#pragma once
#include <string>
#include <string_view>

// Siege machines and wheeled ones: their delivered models, and what is drawn in their place.
namespace Standin {
std::string machine_path(std::string_view machine);  // "" for none
bool machine_body_available(std::string_view machine);
}  // namespace Standin
