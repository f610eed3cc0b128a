#include <gtest/gtest.h>

#include "engine/platform/window.h"
#include "engine/scene/tree.h"

struct Listener : Node {
    explicit Listener(std::string &log) : log(log) {}
    std::string &log;
    bool uses = false;
    void entered() override { log += "+" + name; }
    void leaving() override { log += "-" + name; }
    bool unhandled(InputEvent &) override {
        log += "u" + name;
        return uses;
    }
};

struct SceneTest : testing::Test {
    Window::Options options{"", 800, 600, true};
    Window window{options};
    Tree tree{window};
    std::string log;
    std::unique_ptr<Listener> listener(const char *name) {
        auto made = std::make_unique<Listener>(log);
        made->name = name;
        return made;
    }
};

TEST_F(SceneTest, children_enter_after_their_parent_and_leave_before_it) {
    auto parent = listener("a");
    parent->add(listener("b"));
    Node &a = tree.root().add(std::move(parent));
    a.free();
    EXPECT_EQ(log, "+a+b-b-a");
}

TEST_F(SceneTest, what_the_interface_leaves_goes_to_the_latest_nodes_first) {
    tree.root().add(listener("a"));
    tree.root().add(listener("b")).uses = true;
    tree.root().add(listener("c"));
    log.clear();
    tree.handle({});
    EXPECT_EQ(log, "ucub");
    tree.interface_stage = [](InputEvent &) { return true; };
    tree.handle({});
    EXPECT_EQ(log, "ucub");
}

TEST_F(SceneTest, groups_hold_who_is_in_the_tree) {
    Node &a = tree.root().add(listener("a")), &b = a.add(listener("b"));
    a.groups = b.groups = {"fog"};
    EXPECT_EQ(tree.group("fog"), (std::vector<Node *>{&a, &b}));
    b.free();
    EXPECT_EQ(tree.group("fog"), std::vector<Node *>{&a});
    EXPECT_TRUE(tree.group("audio").empty());
}

TEST_F(SceneTest, a_freed_node_lives_to_the_end_of_the_frame) {
    const Weak<Listener> ref(&tree.root().add(listener("a")));
    Signal<> signal;
    int heard = 0;
    signal.connect(*ref.get(), [&] { ++heard; });
    tree.later(*ref.get(), [&] { heard += 100; });
    ref->free();
    EXPECT_TRUE(ref);
    signal.emit();
    tree.frame(0.1);
    EXPECT_FALSE(ref);
    signal.emit();
    EXPECT_EQ(heard, 101);
    EXPECT_TRUE(signal.empty());
}
