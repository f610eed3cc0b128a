#include "boot/boot.h"
#include "play/match.h"
#include "ui/hud/ui_demo.h"
#include "ui/title/title_screen.h"

template <class T> static std::unique_ptr<Scene> made() { return std::make_unique<T>(); }

const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> &all_scenes() {
    static const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> SCENES = {
        {"title", made<TitleScreen>},
        {"match", made<Match>},
        {"ui_demo", made<UiDemo>},
    };
    return SCENES;
}
