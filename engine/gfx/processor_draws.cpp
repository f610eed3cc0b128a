#include "engine/gfx/processor_draws.h"

#include "engine/platform/page.h"

bool processor_draws() {
    static const bool does = Page::evaluate(R"((() => {
        const card = Module.canvas.getContext("webgl2"), names = card.getExtension("WEBGL_debug_renderer_info");
        return /swiftshader|llvmpipe|softpipe|software|basic render/i.test(card.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : card.RENDERER));
    })())") == "true";
    return does;
}
