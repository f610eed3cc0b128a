#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct InputEvent;
class Tree;

// For those who look through all nodes, thousands of them, in a frame: dynamic_cast takes long in a page.
enum class NodeKind : uint8_t { OTHER, PLACED, BATCH, LAYER, CONTROL };

// A part of what runs and is shown. A node owns its children; they enter the tree with it and leave with it.
class Node {
public:
    explicit Node(NodeKind kind = NodeKind::OTHER) : kind(kind) {}
    virtual ~Node();
    Node(const Node &) = delete;
    Node &operator=(const Node &) = delete;

    const NodeKind kind;
    std::string name;
    std::vector<std::string> groups;  // Tree::group() finds it by these, wherever it is; named before it enters the tree

    // The child joins behind the others. make<Label>("Food") builds it in place.
    template <class T> T &add(std::unique_ptr<T> child) {
        T &joined = *child;
        adopt(std::move(child));
        return joined;
    }
    template <class T, class... Arguments> T &make(Arguments &&...arguments) {
        return add(std::make_unique<T>(std::forward<Arguments>(arguments)...));
    }

    // Leaves the parent at once and is destroyed at the end of the frame, so that whoever is using it now may go on.
    void free();
    void free_children();
    // Takes the node out without destroying it.
    std::unique_ptr<Node> taken_out();

    Node *parent() const { return parent_; }
    const std::vector<std::unique_ptr<Node>> &children() const { return children_; }
    Tree *tree() const { return tree_; }  // null outside

    // The nearest node of this type: this one, or above it.
    template <class T> T *nearest() {
        for (Node *at = this; at; at = at->parent_)
            if (T *found = dynamic_cast<T *>(at)) return found;
        return nullptr;
    }
    // The first node of this type below this one; with a name only one so named.
    template <class T> T *find(const std::string &named = "") {
        for (const auto &child : children_) {
            if (T *found = dynamic_cast<T *>(child.get()); found && (named.empty() || child->name == named)) return found;
            if (T *found = child->find<T>(named)) return found;
        }
        return nullptr;
    }
    // Expires with the node.
    std::weak_ptr<const Node *> life() const;

protected:
    friend Tree;
    virtual void entered() {}                // the parent first, then its children
    virtual void leaving() {}                // the children first
    virtual void children_changed() {}       // one came or went
    virtual void frame(double /*seconds*/) {}
    virtual void input(InputEvent &) {}           // before the interface sees the event
    virtual bool unhandled(InputEvent &) { return false; }  // what the interface left; true when it was used

private:
    void adopt(std::unique_ptr<Node> child);
    void enter(Tree *tree);
    void leave();

    Node *parent_ = nullptr;
    Tree *tree_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    mutable std::shared_ptr<const Node *> life_;
};

// Points to a node and is null once the node is gone.
template <class T> class Weak {
public:
    Weak() = default;
    Weak(T *node) : node(node) {
        if (node) life = node->life();
    }
    T *get() const { return life.expired() ? nullptr : node; }
    T *operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    T *node = nullptr;
    std::weak_ptr<const Node *> life;
};
