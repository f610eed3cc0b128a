#include "ui/hud/age_banner.h"

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "ui/art/art_bindings.h"
#include "ui/art/ui_theme.h"

static constexpr double FADE_IN = 0.35, HOLD = 2.6, FADE_OUT = 0.9;
static float share(double value) { return float(std::clamp(value, 0.0, 1.0)); }

std::string AgeBanner::title_for(const std::string &age_name) {
    return age_name.ends_with("Ages") ? age_name : "The " + age_name + " Age";
}

float AgeBanner::opacity_at(double seconds) {
    return seconds > FADE_IN + HOLD ? share(1.0 - (seconds - FADE_IN - HOLD) / FADE_OUT) : share(seconds / FADE_IN);
}

float AgeBanner::emblem_scale_at(double seconds) { return 1.0f + 0.12f * (1.0f - share(seconds / (2 * FADE_IN))); }

void AgeBanner::entered() {
    box = &make<Control>();
    box->pointer = Control::Pointer::IGNORES;
    box->visible = false;
    box->fill();
    emblem = &box->make<PictureBox>();
    const auto text = [&](float size, const char *colour) {
        Label &made = box->make<Label>("", size);
        made.set_font(UiTheme::heading(650));
        made.set_colour(Colour::hex(colour));
        made.set_outline({0.04f, 0.03f, 0.02f, 0.9f}, 4);
        made.set_align(Align::MIDDLE, Align::MIDDLE);
        return &made;
    };
    line = text(22, "d8c9a0");
    title = text(44, "fff4d6");
    title->name = "title";
}

void AgeBanner::show_age(const std::string &id, const std::string &age_name) {
    shown_age = id;
    ++shows;
    since = 0.0;
    if (!box) return;
    emblem->set_texture(ArtBindings::texture(ArtBindings::age_emblem_for_id(id)));
    line->set_text("A new age");
    title->set_text(title_for(age_name));
    box->tint.a = 0.0f;
    box->set_visible(true);
}

// In points, so that the words are as large on every display.
void AgeBanner::arrange() {
    const float density = UiTheme::screen_density(tree()->window);
    const Point screen = tree()->window.size() / density;
    constexpr float TEXTS = 96;
    const float side = std::clamp(0.22f * screen.y, 96.0f, 220.0f), top = std::min(0.2f * screen.y, ends_above - side - TEXTS);
    box->scale = density;
    emblem->scale = emblem_scale_at(since);
    const float grown = side * emblem->scale;
    emblem->place({{(screen.x - grown) / 2, top - (grown - side) / 2}, {side, side}});
    line->place({{0, top + side + 6}, {screen.x, 30}});
    title->place({{0, top + side + 36}, {screen.x, 60}});
}

void AgeBanner::frame(double seconds) {
    if (since < 0.0 || !box) return;
    box->set_visible(!waits);
    if (waits) return;
    since += seconds;
    arrange();
    box->tint.a = opacity_at(since);
    if (since <= FADE_IN + HOLD + FADE_OUT) return;
    since = -1.0;
    box->set_visible(false);
}
