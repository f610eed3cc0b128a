#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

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

// All scenes by name.
const std::map<std::string, std::function<std::unique_ptr<Scene>()>, std::less<>> &all_scenes();
