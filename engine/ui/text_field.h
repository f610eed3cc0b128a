#pragma once
#include "engine/scene/signal.h"
#include "engine/ui/control.h"

// One line of text to type into.
class TextField : public Control {
public:
    explicit TextField(std::string text = "") : text_(std::move(text)), caret(text_.size()), anchor_(caret) { focusable = true; }

    Signal<std::string> changed;    // by the player
    Signal<std::string> submitted;  // Enter

    const std::string &text() const { return text_; }
    void set_text(std::string text);
    size_t longest = 200;           // letters
    std::string hint;               // shown while it is empty
    void select_all() { anchor_ = 0, caret = text_.size(), redraw(); }

protected:
    void draw(Drawing &to) override;
    Point content() const override;
    bool pressed(const InputEvent &event, Point at) override;
    void dragged(const InputEvent &event, Point at) override;
    bool key(const InputEvent &event) override;
    bool takes_text() const override { return true; }

private:
    size_t place_at(float x) const;
    size_t step(size_t from, int by) const;  // over whole letters
    void insert(std::string_view words);
    void erase_selection();

    std::string text_;
    size_t caret, anchor_;  // bytes; what is between them is selected
    float shift = 0.0f;     // how far a long text is moved to the left
};
