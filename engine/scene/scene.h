#pragma once
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/value.h"
#include "engine/scene/node.h"
#include "engine/scene/signal.h"

// What fills the screen: the title, a match, a demonstration. The start-up node makes it and hands it its parameters
// before it enters the tree.
class Scene : public Node {
public:
    Value::Dict parameters;
    // The text of one of them, "" when it wasn't given.
    const std::string &parameter(std::string_view name) const {
        static const std::string NONE;
        const Value *given = parameters.find(name);
        return given ? given->text() : NONE;
    }
    // Another scene, please: its name, its parameters, and the text that is shown on the way.
    Signal<std::string, Value::Dict, std::string> open_requested;
};

// Shows one scene at a time.
class SceneHost : public Node {
public:
    virtual void open(const std::string &requested, Value::Dict parameters, const std::string &loading_text) = 0;
    // From anywhere below it; false when there is no host above the node.
    static bool open_from(Node &node, const std::string &requested, Value::Dict parameters, const std::string &loading_text) {
        SceneHost *host = node.nearest<SceneHost>();
        if (host) host->open(requested, std::move(parameters), loading_text);
        return host != nullptr;
    }
};
