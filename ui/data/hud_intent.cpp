#include "ui/data/hud_intent.h"

std::string_view name_of(HudIntent::Action action) {
    switch (action) {
    case HudIntent::COMMAND: return "command";
    case HudIntent::UNQUEUE: return "unqueue";
    case HudIntent::CANCEL_QUEUE: return "cancel_queue";
    case HudIntent::RALLY: return "rally";
    case HudIntent::RESIGN: return "resign";
    case HudIntent::IDLE_CITIZEN: return "idle_citizen";
    case HudIntent::IDLE_SOLDIER: return "idle_soldier";
    case HudIntent::IDLE_BUILDING: return "idle_building";
    case HudIntent::FIND_BUILDING: return "find_building";
    case HudIntent::ALL_SOLDIERS: return "all_soldiers";
    case HudIntent::CHOOSE_SAVED: return "choose_saved";
    case HudIntent::SAVE_CHOSEN: return "save_chosen";
    case HudIntent::HOLD_SHIFT: return "hold_shift";
    case HudIntent::SELECT_GROUP: return "select_group";
    case HudIntent::TAB: return "tab";
    case HudIntent::PAGE: return "page";
    case HudIntent::MINIMAP: return "minimap";
    case HudIntent::MINIMAP_ORDER: return "minimap_order";
    case HudIntent::NOTICE: return "notice";
    case HudIntent::TRIBUTE_OPEN: return "tribute_open";
    case HudIntent::TRIBUTE: return "tribute";
    }
    return "";
}
