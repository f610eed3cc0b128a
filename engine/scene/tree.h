#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/event.h"
#include "engine/scene/node.h"
#include "engine/scene/signal.h"

class Window;

// All nodes that run, and the order of a frame: events, then every node's frame(), then what was put off, then the
// nodes that were freed go. Drawing comes after it.
class Tree {
public:
    explicit Tree(Window &window);
    virtual ~Tree();

    Node &root() { return *root_; }
    Window &window;

    // An event passes three stages until somebody uses it: every node's input(), the interface, every node's
    // unhandled(). The nodes that came last are asked first.
    void handle(InputEvent event);
    std::function<bool(InputEvent &)> interface_stage;

    void frame(double seconds);
    // Runs the call at the end of this frame, or of the next one when it comes from such a call.
    void later(std::function<void()> call) { calls.push_back(std::move(call)); }
    // The same, unless the node is gone by then.
    void later(const Node &node, std::function<void()> call);

    // All nodes that are in this group now, parents before their children.
    std::vector<Node *> group(std::string_view name);

    Signal<> drawn;     // after each picture that was shown
    Signal<> resized;
    bool quit = false;  // ends the program after this frame
    int64_t frames = 0;
    int64_t changes = 0;  // grows whenever a node enters or leaves

private:
    friend Node;
    const std::vector<Node *> &walk();  // parents before their children
    void append(Node &node);

    std::unique_ptr<Node> root_;
    std::vector<std::unique_ptr<Node>> freed;
    std::vector<std::function<void()>> calls;
    std::vector<Node *> order, grouped;  // all, and those in any group
    int64_t order_of = -1;
};
