#pragma once
#include <string>
#include <vector>

#include "engine/scene/scene.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll.h"

class Music;

// The first thing that a player sees: the name of the game, the menu, and the pages that it opens.
//
// title_screen.cpp  the screen and its menu
// title_pages.cpp   how to play, settings, credits, load game
class TitleScreen : public Scene {
public:
    TitleScreen() { name = "title"; }

    enum class Page : uint8_t { NONE, HOW_TO_PLAY, SETTINGS, CREDITS, LOAD_GAME };
    static constexpr const char *PAGES[] = {"", "how_to_play", "settings", "credits", "load_game"};  // their entries and titles
    Page page = Page::NONE;
    static constexpr float SMALLEST = 0.65f;  // of its design size, as the player sees it
    void open_page(Page next);
    void close_page();

    std::vector<std::string> items;   // of the menu, in order
    Control *target(std::string_view name) const;
    Value::Dict published() const;    // for those who steer the page from outside

protected:
    void entered() override;
    void frame(double seconds) override;
    bool unhandled(InputEvent &event) override;

private:
    void rebuild();
    void build_menu(Control &column, float width, float y);
    void build_foot();
    void choose(const std::string &item);
    void ask_for(Value::Dict parameters, const char *loading_text);
    void ask_for_save(const Value::Dict &saved);
    void new_game();
    void smoke_test();
    template <class C> C &aim(std::string id, C &control) {
        control.name = id;
        targets.push_back({std::move(id), Weak<Control>(&control)});
        return control;
    }

    void build_page();
    void how_to_play(Control &body);
    void settings(Control &body);
    void credits(Control &body);
    void load_page(Control &body);
    void section(Control &body, std::string heading, std::string text, float size = 17);
    Label &paragraph(Control &body, std::string text, float size = 17);
    Button &page_button(Control &to, const std::string &id, std::string text, float size, Point least);

    Music *music = nullptr;           // none without a display; it plays on when the screen is laid out anew
    Weak<Layer> layer;
    Weak<Control> sheet;              // everything, in units of a window of 1080 lines
    Weak<Scroll> page_view;
    Weak<Control> focus_shown;
    float scale = 1.0f, name_end = 0.0f;
    float enlarged = 1.0f;            // what has to be read or touched on a small screen
    float finger = 0.0f;              // units of a page that one needs to hit a button; 0 without a touch screen
    std::vector<std::pair<std::string, Weak<Control>>> targets;
    double publish_due = 0.0;
    bool drawn = false;
};
