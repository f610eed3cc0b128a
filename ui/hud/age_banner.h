#pragma once
#include "engine/ui/label.h"
#include "engine/ui/panel.h"

// Announces a new age over the match: its emblem, a small line and its name come, stay and go.
class AgeBanner : public Layer {
public:
    AgeBanner() : Layer(60) { name = "age_banner"; }

    void show_age(const std::string &id, const std::string &age_name);
    static std::string title_for(const std::string &age_name);  // "The Stone Age", but "Middle Ages"

    // How far it has faded in or out after so many seconds, and how large the emblem is then.
    static float opacity_at(double seconds);
    static float emblem_scale_at(double seconds);

    bool waits = false;  // while a card covers the match
    float ends_above = INFINITY;  // points
    std::string shown_age;
    int32_t shows = 0;

protected:
    void entered() override;
    void frame(double seconds) override;

private:
    void arrange();

    double since = -1.0;  // seconds; below 0 nothing is shown
    Control *box = nullptr;
    PictureBox *emblem = nullptr;
    Label *line = nullptr, *title = nullptr;
};
