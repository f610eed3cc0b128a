#include "boot/scene.h"

const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> &all_scenes() {
    static const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> SCENES = {
    };
    return SCENES;
}
