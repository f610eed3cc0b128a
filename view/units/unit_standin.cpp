#include "view/units/unit_standin.h"

#include "view/units/delivered.h"

namespace Standin {
std::string machine_path(std::string_view machine) {
    static constexpr std::string_view MACHINES[] = {"catapult", "mangonel", "trebuchet",     "siege_ram", "culverin",   "bombard",
                                                    "field_gun", "howitzer", "battering_ram", "chariot",   "trade_cart", "trade_truck"};
    const std::string_view stem = machine == "ram" ? "siege_ram" : machine;
    for (const std::string_view known : MACHINES)
        if (known == stem && machine != "siege_ram") return "assets/tolvar/units/machines/" + std::string(stem) + "/" + std::string(stem) + ".glb";
    return "";
}
bool machine_body_available(std::string_view machine) { return is_delivered(machine_path(machine)); }
}  // namespace Standin
