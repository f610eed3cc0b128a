#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/scene.h"

class LoadingCard;

// All scenes by name.
const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> &all_scenes();

// The first node of the program, which stays for the whole run. It shows one scene at a time.
class Boot : public SceneHost {
public:
    Boot() { name = "boot"; }

    // Frees the old scene, makes the new one and shows it, behind the loading card. The frames go on meanwhile.
    void open(const std::string &requested, Value::Dict parameters = {}, const std::string &loading_text = "loading_title") override;

    // Nothing when there is no such scene. `bench` asks for a measuring run in its place.
    static std::unique_ptr<Scene> create(const std::string &requested, Value::Dict parameters, std::string_view bench = "");
    static std::vector<std::string> scene_names();

protected:
    void entered() override;

private:
    void replace(const std::string &requested, Value::Dict parameters, Weak<LoadingCard> card);
    void show(std::unique_ptr<Scene> scene);
    void show_links(const std::string &missing);
    void follow_settings(bool stays_as_opened);

    int openings = 0;
};
