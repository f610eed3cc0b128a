#include "ui/menus/shell_overlays.h"

#include "ui/art/art_bindings.h"
#include "ui/menus/menu_layouts.h"
#include "ui/title/loading_card.h"
#include "ui/tree/tech_tree.h"

void ShellOverlays::open_overlay(MenuCard card) {
    leave_card(card);
    refresh();
}

void ShellOverlays::leave_overlay() { open_overlay(overlay == MenuCard::KEYS ? MenuCard::SETTINGS : MenuCard::NONE); }

void ShellOverlays::menu_changed(MenuMode) { leave_card(MenuCard::NONE); }

// However it was left: what it waited for and what it told don't greet whoever opens it the next time.
void ShellOverlays::leave_card(MenuCard next) {
    overlay = next;
    confirm_pending.clear();
    saves_card = {};
    keys_card = {};
}

void ShellOverlays::press_confirmed(const std::string &id, const std::function<void()> &action) {
    if (confirm_pending == id) {
        confirm_pending.clear();
        if (action) action();
    } else {
        confirm_pending = id;
        refresh();
    }
}

void ShellOverlays::request_resign() {
    press_confirmed("resign", [this] { intent({.action = HudIntent::RESIGN}); });
}

void ShellOverlays::replace_match(const char *loading_text, std::function<void(MatchDriver &)> by) {
    if (!provider->driver()) return;
    LoadingCard::cover_then(*this, loading_text, [shell = Weak<ShellOverlays>(this), by = std::move(by)] {
        if (shell) by(*shell->provider->driver());
    });
}

std::vector<Outcome> ShellOverlays::outcomes() const {
    if (const MatchDriver *match = provider->driver()) return match->outcomes();
    Outcome alone;
    alone.seat = provider->player();
    alone.reason = "running";
    return {alone};
}

std::string ShellOverlays::side_name(int32_t seat) const {
    return seat == provider->player() ? words("human_side") : Strings::format_text("rival_seat", seat + 1);
}

Label &ShellOverlays::title(Panel &card, const std::string &id, float size) {
    return heading(label(card, {{EDGE, 8}, {card.size().x - 2 * EDGE, 34}}, words(id), size));
}

Rect ShellOverlays::back_place(const Panel &card) const {
    const float high = hud.phone ? HudFrame::FINGER / card.scale : BACK;
    return {{EDGE, card.size().y - 12 - high}, {card.size().x - 2 * EDGE, high}};
}

Point ShellOverlays::with_back(Point size) const {
    if (!hud.phone) return size;
    const Point room = phone_room(hud.top.area().size.y);
    const float rest = size.y - BACK, scale = std::min({ui_scale, room.x / size.x, (room.y - HudFrame::FINGER) / rest});
    return {size.x, rest + HudFrame::FINGER / scale};
}

Button &ShellOverlays::back_button(Panel &card) {
    Button &back = target("overlay_back", plaque(card, back_place(card), words("back")));
    back.clicked.connect([this] { leave_overlay(); });
    return back;
}

Point ShellOverlays::phone_room(float top) const {
    const float above = top > 0.0f ? 0.0f : hud.safe.top;  // a strip keeps clear of the notch by itself
    const Point notch{std::max(hud.safe.left, hud.safe.right), std::max(above, hud.safe.bottom)};  // cards stand in the middle
    const Point room = hud.screen - notch * 2 - Point{16, 16 + top};
    return {std::max(room.x, 1.0f), std::max(room.y, 1.0f)};  // a window that is hidden has none
}

Point ShellOverlays::phone_card(Point room, size_t rows, float around) const {
    constexpr float WIDTH = 380;
    return phone_card(room, {WIDTH, around + float(rows) * HudFrame::FINGER / std::min(1.0f, room.x / WIDTH)});
}

Button &ShellOverlays::confirm_button(Panel &card, Rect at, const std::string &id, std::function<void()> action, Plaque kind,
                                      const std::string &asks) {
    const bool armed = confirm_pending == id;
    Button &button = target(id, plaque(card, at, words(!armed ? id : asks.empty() ? "confirm_" + id : asks), kind));
    if (armed) button.set_inks({Colour::hex("f0c070"), UiTheme::GOLD, UiTheme::GOLD_DEEP, UiTheme::DIM});
    button.clicked.connect([this, id, action = std::move(action)] { press_confirmed(id, action); });
    return button;
}

std::array<int32_t, 2> ShellOverlays::ages_of_match() const {
    const MatchDriver *match = provider->driver();
    return match ? std::array<int32_t, 2>{match->played().start_age, match->played().end_age}
                 : std::array<int32_t, 2>{0, int32_t(std::size(ArtBindings::AGE_IDS)) - 1};
}

void ShellOverlays::open_tech_tree() {
    if (tech_tree) return;
    TechTree::Options wanted;
    wanted.content = provider->content();
    const auto [first, last] = ages_of_match();
    wanted.first_age = first;
    wanted.last_age = last;
    const auto now = std::find(std::begin(ArtBindings::AGE_IDS), std::end(ArtBindings::AGE_IDS), snapshot->age);
    if (live() && !menu_open() && now != std::end(ArtBindings::AGE_IDS)) wanted.age_now = int32_t(now - std::begin(ArtBindings::AGE_IDS));
    wanted.accent = accent_text();
    wanted.on_close = [this] { close_tech_tree(); };
    tech_tree = Weak<Control>(&make<TechTree>(std::move(wanted)));
    if (MatchDriver *match = provider->driver()) match->hold_camera(true);
}

void ShellOverlays::close_tech_tree() {
    if (!tech_tree) return;
    tech_tree->free();
    tech_tree = {};
    if (MatchDriver *match = provider->driver()) match->hold_camera(menu_open());
    refresh();
}

void ShellOverlays::add_metrics(Value::Dict &metrics) const {
    const TechTree *tree = dynamic_cast<const TechTree *>(tech_tree.get());
    metrics["saved_note"] = saves_card.note;
    metrics["tech_tree"] = tree ? tree->metrics() : Value::Dict{};
}
