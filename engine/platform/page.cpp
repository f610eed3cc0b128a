#include "engine/platform/page.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

EM_JS(char *, evaluated_in_page, (const char *script), {
    try {
        const answer = (0, eval)(UTF8ToString(script));
        if (answer === undefined || answer === null) return 0;
        const text = String(answer), bytes = lengthBytesUTF8(text) + 1, memory = _malloc(bytes);
        stringToUTF8(text, memory, bytes);
        return memory;
    } catch (fault) {
        console.warn("A script in the page failed: " + fault);
        return 0;
    }
});
EM_JS(void, published_in_page, (const char *name, const char *json), {
    window[UTF8ToString(name)] = JSON.parse(UTF8ToString(json));
});

bool Page::exists() { return true; }

std::string Page::evaluate(const std::string &script, std::string_view fallback) {
    char *answer = evaluated_in_page(script.c_str());
    if (!answer) return std::string(fallback);
    std::string text = answer;
    std::free(answer);
    return text;
}

void Page::publish(std::string_view name, const std::string &json) {
    published_in_page(std::string(name).c_str(), json.c_str());
}
#else
bool Page::exists() { return false; }
std::string Page::evaluate(const std::string &, std::string_view fallback) { return std::string(fallback); }
void Page::publish(std::string_view, const std::string &) {}
#endif
