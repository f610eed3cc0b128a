#include "engine/scene/node.h"

#include <algorithm>
#include <utility>

#include "engine/core/check.h"
#include "engine/scene/tree.h"

Node::~Node() = default;

std::weak_ptr<const Node *> Node::life() const {
    if (!life_) life_ = std::make_shared<const Node *>(this);
    return life_;
}

void Node::adopt(std::unique_ptr<Node> child) {
    ASSERT(child && !child->parent_, "a node joins one parent only");
    Node &joined = *child;
    joined.parent_ = this;
    children_.push_back(std::move(child));
    if (tree_) joined.enter(tree_);
    children_changed();
}

std::unique_ptr<Node> Node::taken_out() {
    ASSERT(parent_, "only a child can be taken out");
    if (tree_) leave();
    auto &siblings = parent_->children_;
    const auto at = std::find_if(siblings.begin(), siblings.end(), [this](const auto &n) { return n.get() == this; });
    std::unique_ptr<Node> out = std::move(*at);
    siblings.erase(at);
    std::exchange(parent_, nullptr)->children_changed();
    return out;
}

void Node::free() {
    if (!parent_) return;  // already on its way
    Tree *tree = tree_;
    std::unique_ptr<Node> out = taken_out();
    if (tree) tree->freed.push_back(std::move(out));
}

void Node::free_children() {
    while (!children_.empty()) children_.back()->free();
}

void Node::enter(Tree *tree) {
    tree_ = tree;
    ++tree->changes;
    entered();
    for (size_t i = 0; i < children_.size(); ++i)  // entered() may add children, which are in by then
        if (!children_[i]->tree_) children_[i]->enter(tree);
}

void Node::leave() {
    for (size_t i = children_.size(); i-- > 0;) children_[i]->leave();
    leaving();
    ++tree_->changes;
    tree_ = nullptr;
}
