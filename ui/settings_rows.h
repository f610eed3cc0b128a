#pragma once
#include "player/device.h"
#include "player/prefs.h"

// The settings as both settings pages offer them.
namespace SettingsRows {
using Row = Prefs::Setting;

inline std::vector<Row> rows() {
    std::vector<Row> offered = Prefs::settings();
    std::erase_if(offered, [](const Row &row) {
        return (row.offered == Row::ON_THE_DESKTOP && Device::is_web()) || (row.offered == Row::BESIDES_PHONES && Device::is_phone());
    });
    return offered;
}
}  // namespace SettingsRows
