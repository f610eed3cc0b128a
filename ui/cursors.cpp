#include "ui/cursors.h"

#include <map>

#include "engine/gfx/image.h"
#include "engine/platform/window.h"

static std::string applied;

const std::string &Cursors::current() { return applied; }

std::string_view Cursors::for_intent(const std::optional<Command> &intent, const Snapshot &now) {
    switch (intent ? intent->type : Action::UNKNOWN) {
    case Action::ATTACK:
    case Action::ATTACK_MOVE:
    case Action::PATROL: return "attack";
    case Action::GATHER:
    case Action::FARM: return "gather";
    case Action::HELP: {
        const int32_t slot = intent->building.or_else({}).slot;
        const bool grows = slot >= 0 && slot < now.buildings.count() && now.buildings.progress[size_t(slot)] < 1.0f;
        return grows ? "build" : "repair";
    }
    case Action::LOAD:
    case Action::MOVE_IN: return "garrison";
    default: return "pointer";
    }
}

// Where the picture points, from its corner.
static Point hotspot(std::string_view name) {
    static const std::map<std::string_view, Point> POINTS = {{"pointer", {4, 4}}, {"attack", {5, 5}}, {"gather", {6, 6}},
                                                            {"build", {7, 7}},   {"repair", {7, 7}}, {"garrison", {24, 24}}};
    const auto found = POINTS.find(name);
    return found == POINTS.end() ? Point{} : found->second;
}

void Cursors::apply(Window &window, std::string_view name) {
    if (name == applied) return;
    applied = name;
    if (window.is_headless()) return;
    static std::map<std::string, std::optional<Image>> pictures;
    auto known = pictures.find(applied);
    if (known == pictures.end()) known = pictures.emplace(applied, Image::from_resource(DIR + applied + ".png")).first;
    const std::optional<Image> &picture = known->second;
    if (picture) window.set_cursor(applied, picture->width, picture->height, picture->bytes.data(), hotspot(name));
    else window.reset_cursor();
}
