/*
 * Keeps flat lists of the nodes, parents first, and runs events and frames over a copy of them.
 * The lists are rebuilt only when `changes` differs from the count they were built for, so a node
 * that enters or leaves has to raise it. A node that loses its tree on the way through a copy is
 * passed over.
 */
#include "engine/scene/tree.h"

#include "engine/core/contains.h"
#include "engine/platform/window.h"

Tree::Tree(Window &window) : window(window), root_(std::make_unique<Node>()) {
    root_->name = "root";
    root_->enter(this);
}

Tree::~Tree() {
    root_->leave();
    root_.reset();
}

void Tree::append(Node &node) {
    order.push_back(&node);
    if (!node.groups.empty()) grouped.push_back(&node);
    for (const auto &child : node.children()) append(*child);
}

const std::vector<Node *> &Tree::walk() {
    // order_of starts at -1 and changes at 0, so the first walk builds the lists.
    if (order_of != changes) {
        order.clear();
        grouped.clear();
        append(*root_);
        order_of = changes;
    }
    return order;
}

std::vector<Node *> Tree::group(std::string_view name) {
    walk();
    std::vector<Node *> members;
    for (Node *node : grouped)
        if (contains(node->groups, name)) members.push_back(node);
    return members;
}

void Tree::handle(InputEvent event) {
    if (event.kind == InputEvent::Kind::QUIT) quit = true;
    if (event.kind == InputEvent::Kind::RESIZED) resized.emit();
    // A freed node lives until the end of the frame and has no tree: so the copied list is safe to walk.
    const std::vector<Node *> nodes = walk();
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i]->tree_) nodes[i]->input(event);
    if (interface_stage && interface_stage(event)) return;
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i]->tree_ && nodes[i]->unhandled(event)) return;
}

void Tree::later(const Node &node, std::function<void()> call) {
    later([life = node.life(), call = std::move(call)] {
        if (!life.expired()) call();
    });
}

void Tree::frame(double seconds) {
    ++frames;
    const std::vector<Node *> nodes = walk();
    for (Node *node : nodes)
        if (node->tree_) node->frame(seconds);
    std::vector<std::function<void()>> now;
    // Swapped out first: a call that puts off another one fills the new list, not the one being
    // run.
    now.swap(calls);
    for (const auto &call : now) call();
    while (!freed.empty()) {  // a destructor may free further nodes
        std::vector<std::unique_ptr<Node>> gone;
        // The nodes die with `gone`, so their destructors can push to `freed` without disturbing a
        // vector that is being cleared.
        gone.swap(freed);
    }
}
