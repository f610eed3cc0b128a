#pragma once
#include <memory>
#include <string>
#include <vector>

#include "boot/scene.h"

class LoadingCard;

// The first node of the program, which stays for the whole run. It shows one scene at a time.
class Boot : public Node {
public:
    Boot() { name = "boot"; }

    // Frees the old scene, makes the new one and shows it, behind the loading card. The frames go on meanwhile.
    void open(const std::string &requested, Value::Dict parameters = {}, const std::string &loading_text = "loading_title");
    // From anywhere below the start-up node; false when the node is not below one.
    static bool open_from(Node &node, const std::string &requested, Value::Dict parameters = {},
                          const std::string &loading_text = "loading_title");

    // Nothing when there is no such scene. `bench` asks for a measuring run in its place.
    static std::unique_ptr<Scene> create(const std::string &requested, Value::Dict parameters, std::string_view bench = "");
    static std::vector<std::string> scene_names();

protected:
    void entered() override;

private:
    void replace(const std::string &requested, Value::Dict parameters, Weak<LoadingCard> card);
    void show(std::unique_ptr<Scene> scene);
    void show_links(const std::string &missing);
    void apply_settings();

    int openings = 0;
};
