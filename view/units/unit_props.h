#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/colour.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"

// What units hold, wear and carry. Each role says in its attachments.json which models it has, and on which bone; tools
// and loads of workers are the same for everybody.
struct PropEntry {
    std::string asset, bone, stem, kind, role;
    bool present = false;  // the model is there
    Vec3 grip;             // the point of the model that lies in the hand
    double scale = 1.0;
    std::optional<Vec3> rotation;  // in degrees, instead of the stem's own
};

namespace Props {
// For those who make props: how they lie in the hand, instead of what the game knows. Degrees about x, y and z, and metres
// upward: "90,0,0,0.4", or "kit-pike:90,0,0,0.4" for one of them.
inline std::string TRIAL_OVERRIDE;

// Kinds as small numbers, for what is asked thousands of times a step. 0 is "": nothing.
int kind_number(const std::string &kind);
const std::string &kind_name(int number);

std::string kind_of_stem(const std::string &stem);
const std::vector<PropEntry> &entries_for(const std::string &role);
// What the role holds when it is asked for this kind: its own of that kind, else its first, else another role's. Null
// when nobody has any.
const PropEntry *primary_for(const std::string &role, const std::string &kind);
// Shields and the like, drawn beside the weapon.
std::vector<const PropEntry *> extras_for(const std::string &role, const std::string &primary_stem);

// How a unit's prop is found, for the table of units.
struct Binding {
    bool real = false;
    std::string asset, bone, role, kind, anchor_source, reason;
};
Binding binding(const std::string &id_or_kind);

// A prop in the space of the body that it is drawn with, moved by one bone. Never null: what has no model is made of boxes.
std::shared_ptr<Mesh> make(const std::string &kind, const std::string &body_role, const std::string &unit_id, bool far = false);
// Null when its model is missing.
std::shared_ptr<Mesh> make_entry(const PropEntry &entry, const std::string &body_role, bool mounted = false, bool far = false);
Vec3 grip_point(const PropEntry &entry, const std::string &body_role, bool mounted);

std::string held_asset(const std::string &unit_id, const std::string &kind);  // "" for boxes
bool is_kit(std::string_view path);  // one of the models that share an atlas
std::shared_ptr<Texture> kit_atlas();
Colour colour(const std::string &kind), metal(const std::string &kind);
double team_share(const std::string &kind);  // of the owner's colour
}  // namespace Props
