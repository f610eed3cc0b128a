#pragma once
#include <vector>

#include "engine/ui/button.h"

// A button that opens a list to choose one text from.
class Option : public Button {
public:
    explicit Option(std::vector<std::string> items = {}, int selected = 0);

    std::shared_ptr<Texture> arrow;  // in place of the theme's
    Signal<int> chosen;           // by the player
    Signal<> list_changed;        // opened, closed, or another item in focus

    const std::vector<std::string> &items() const { return items_; }
    int selected() const { return selected_; }
    void select(int index);       // clamped; -1 for an empty list
    void open();
    void close();
    bool is_open() const { return bool(list); }
    int focused_item() const { return focused_item_; }
    void choose(int index);

protected:
    void draw(Drawing &to) override;
    void activate() override { open(); }
    bool key(const InputEvent &event) override;
    void leaving() override;

private:
    void focus_item(int index);

    std::vector<std::string> items_;
    int selected_ = -1, focused_item_ = -1;
    Weak<Control> list, rows;
};
