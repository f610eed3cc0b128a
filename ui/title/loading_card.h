#pragma once
#include <functional>
#include <string>

#include "engine/scene/signal.h"
#include "engine/ui/control.h"

class Tree;

// Covers the screen while one scene gives way to another. It belongs to the root, so it outlives both, and lifts only
// when the new picture is ready to be seen. Until then nobody else hears keys, clicks or touches.
class LoadingCard : public Layer {
public:
    static constexpr const char *GROUP = "tolvar_loading_card";  // holds every card that still covers the screen
    static constexpr double FADE_SECONDS = 0.35;

    static LoadingCard &cover(Tree &tree, const std::string &text_id = "loading_title");
    // Runs the work behind a card, and at once where nobody sees one. The work may free the node.
    static void cover_then(Node &node, const std::string &text_id, std::function<void()> work);

    Signal<> shown;  // it has been on the screen: scenes may be freed and built now
    void reveal();

protected:
    void entered() override;
    void leaving() override;
    void frame(double seconds) override;
    void input(InputEvent &event) override;

private:
    explicit LoadingCard(std::string text_id);
    void build();
    void lift();
    void hide_scene(bool on);
    void after_pictures(int count, std::function<void()> call);

    const std::string text_id;
    int64_t tip = 0;
    int pictures_due = 0;            // until `due` runs
    std::function<void()> due;
    double sweep = 0.0, fade = -1.0; // 0 to 1; below 0 while it covers
    Weak<Control> sheet, column, track;
};
