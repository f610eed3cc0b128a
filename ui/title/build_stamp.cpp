#include "ui/title/build_stamp.h"

#include "engine/platform/page.h"
#include "player/device.h"

static std::string found() {
    const Device::Build &info = Device::build_info();
    for (const std::string &named : {info.version, info.build})
        if (!named.empty() && named != "dev") return named;
    // A page that was put together by hand still knows when.
    return Page::evaluate("(d => isNaN(d) ? '' : d.toISOString().slice(0, 16).replace('T', ' '))(new Date(document.lastModified))");
}

std::string build_stamp() {
    static const std::string STAMP = found();
    return STAMP;
}
