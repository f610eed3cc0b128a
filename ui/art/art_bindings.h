#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "data/age_ids.h"
#include "engine/core/value.h"
#include "engine/gfx/texture.h"

// Which picture stands for what. No picture is an ordinary answer, "" or null: then the caller shows a drawn icon. Paths
// are those of resources; pictures are loaded once a run, and so is what is missing.
namespace ArtBindings {
using ::AGE_IDS;
inline constexpr const char *ATTRIBUTES[] = {"attack", "hit_points", "armour", "speed", "range"};
inline constexpr const char *FOLDER = "assets/tolvar/ui/";
inline constexpr const char *AGE_DIR = "assets/tolvar/ui/age-emblems/";
inline constexpr const char *MENU_BACKDROP = "assets/tolvar/ui/menu/start-backdrop.jpg";

// The age whose emblem and buildings serve one that has none of its own; "" for the others.
std::string_view age_plaque_stand_in(std::string_view age);

std::string outcome_emblem(std::string_view reason, bool winner);
std::string age_emblem(int64_t age);                       // clamped to the ages there are
std::string age_emblem_for_id(std::string_view age);
std::string improvement_icon(std::string_view attribute);
std::string marker(std::string_view kind);                 // "fortress" or "rearm"
std::string improvement_marker(std::string_view kind = "improvement");

// A command's picture, for example ("train", "archer", "iron"), and an improvement's for one kind of unit.
std::string command_icon_path(std::string_view action, std::string_view id, std::string_view age);
std::string improve_icon_path(std::string_view attribute, std::string_view age, std::string_view unit = "");
std::string order_icon_path(std::string_view symbol);
std::shared_ptr<Texture> command_icon(std::string_view action, std::string_view id, std::string_view age);
std::shared_ptr<Texture> improve_icon(std::string_view attribute, std::string_view age, std::string_view unit = "");
std::shared_ptr<Texture> order_icon(std::string_view symbol);

const Value &command_index();
bool exists(const std::string &path);
std::shared_ptr<Texture> texture(const std::string &path);
void warm();  // loads what every match shows, before the first button asks for it
}  // namespace ArtBindings
