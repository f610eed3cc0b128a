#include "engine/platform/page.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

// Texts come as arguments and never as a part of a script: whatever quotes and line ends they hold, they stay texts.
EM_JS(char *, stored_in_page, (const char *name), {
    try {
        // getItem gives null for an unknown name, which becomes an empty text here; 0 is left for
        // a browser that refuses storage.
        return allocateUTF8(localStorage.getItem(UTF8ToString(name)) || "");
    } catch (refused) {
        return 0;
    }
});
EM_JS(void, store_in_page, (const char *name, const char *text), {
    try {
        // Throws when storage is full or forbidden; the text is then dropped without a word to the
        // caller.
        localStorage.setItem(UTF8ToString(name), UTF8ToString(text));
    } catch (refused) {
    }
});
EM_JS(void, fill_screen, (bool on), {
    const page = document.documentElement, filled = document.fullscreenElement || document.webkitFullscreenElement;
    try {
        let answer;
        if (on && !filled) answer = page.requestFullscreen ? page.requestFullscreen() : page.webkitRequestFullscreen();
        if (!on && filled) answer = document.exitFullscreen ? document.exitFullscreen() : document.webkitExitFullscreen();
        // A promise is refused later, outside this try, and needs a catch of its own. The webkit
        // calls may return nothing, hence the test.
        if (answer) answer.catch(() => {});
    } catch (refused) {
    }
});
EM_JS(bool, fills_screen, (), { return !!(document.fullscreenElement || document.webkitFullscreenElement); });
EM_JS(char *, evaluated_in_page, (const char *script), {
    try {
        // Called indirectly, eval runs in the global scope: the script sees none of the names in
        // here.
        const answer = (0, eval)(UTF8ToString(script));
        // Only these two lead to the fallback. A result of 0 or false is an answer and becomes "0"
        // or "false".
        if (answer === undefined || answer === null) return 0;
        // The length leaves out the closing zero byte, hence the 1: "é" needs 2 + 1 = 3 bytes.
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
    // A string_view needn't end in a zero byte, so it is copied; the copy lives until the call is
    // over.
    published_in_page(std::string(name).c_str(), json.c_str());
}

std::string Page::stored(const std::string &name) {
    char *answer = stored_in_page(name.c_str());
    std::string text = answer ? answer : "";
    // Freeing null does nothing, so a refused answer needs no branch.
    std::free(answer);
    return text;
}

void Page::store(const std::string &name, const std::string &text) { store_in_page(name.c_str(), text.c_str()); }
void Page::set_fullscreen(bool on) { fill_screen(on); }
bool Page::is_fullscreen() { return fills_screen(); }
#else
bool Page::exists() { return false; }
std::string Page::evaluate(const std::string &, std::string_view fallback) { return std::string(fallback); }
void Page::publish(std::string_view, const std::string &) {}
std::string Page::stored(const std::string &) { return ""; }
void Page::store(const std::string &, const std::string &) {}
void Page::set_fullscreen(bool) {}
bool Page::is_fullscreen() { return false; }
#endif
