#include "ui/title/loading_card.h"

#include <cmath>
#include <ctime>

#include "engine/core/contains.h"
#include "engine/core/portions.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/panel.h"
#include "engine/ui/stage.h"
#include "player/device.h"
#include "ui/art/art_bindings.h"
#include "ui/art/cover_picture.h"
#include "ui/art/ui_theme.h"
#include "ui/hud/shell_kit.h"
#include "ui/texts/title_strings.h"
#include "view/shader_warmup.h"

static constexpr double SWEEPS_A_SECOND = 0.55;
static constexpr float FILL_SHARE = 0.3f;  // of the track

LoadingCard::LoadingCard(std::string text_id) : Layer(120), text_id(std::move(text_id)) {
    static int64_t turn = -1;
    turn = turn < 0 ? int64_t(std::time(nullptr)) % TitleStrings::tip_count() : turn + 1;
    tip = turn;
    name = "LoadingCard";
    Portions::need("match");  // no scene behind a card can be made without these files
    groups = {GROUP};
}

LoadingCard &LoadingCard::cover(Tree &tree, const std::string &text_id) {
    for (Node *other : tree.group(GROUP)) other->free();  // of two wishes the later counts
    LoadingCard &card = tree.root().add(std::unique_ptr<LoadingCard>(new LoadingCard(text_id)));
    card.after_pictures(2, [&card] { card.shown.emit(); });
    return card;
}

void LoadingCard::cover_then(Node &node, const std::string &text_id, std::function<void()> work) {
    if (!node.tree() || node.tree()->window.is_headless()) return work();
    LoadingCard &card = cover(*node.tree(), text_id);
    card.shown.connect([&card, work = std::move(work)] {
        work();
        card.reveal();
    });
}

// Calls at the end of a frame, when no node is in the middle of something.
void LoadingCard::after_pictures(int count, std::function<void()> call) {
    pictures_due = count;
    due = std::move(call);
}

void LoadingCard::hide_scene(bool on) {
    if (Stage *stage = Stage::of(*this)) stage->covered = on;
}

void LoadingCard::leaving() {
    if (fade < 0.0) hide_scene(false);
}

void LoadingCard::entered() {
    hide_scene(true);
    build();
    tree()->resized.connect(*this, [this] { build(); });
    tree()->drawn.connect(*this, [this] {
        if (Portions::come() < 1.0) return;
        if (pictures_due > 0 && --pictures_due == 0) tree()->later(*this, std::exchange(due, nullptr));
    });
}

static Label &line(Control &to, std::string text, float size, const std::shared_ptr<Font> &font, Colour colour) {
    Label &made = to.make<Label>(std::move(text), size);
    made.set_font(font);
    made.set_colour(colour);
    made.set_align(Align::MIDDLE, Align::MIDDLE);
    return made;
}

// All lengths are those of a window of 1080 lines.
void LoadingCard::build() {
    free_children();
    const Point window = tree()->window.size();
    Control &all = make<Control>();
    const float legible = 0.65f * UiTheme::screen_density(tree()->window);  // on a phone, too
    all.scale = std::max(std::clamp(window.y / 1080.0f, 0.5f, 2.0f), legible);
    const Point size = window / all.scale;
    all.place({{}, size});
    sheet = Weak<Control>(&all);
    // A solid ground under a faint picture, not a shade over it: the picture may be missing, and the old scene must not show.
    Plate dark;
    dark.fill = {0.02f, 0.035f, 0.03f, 1.0f};
    Panel &ground = all.make<Panel>(std::make_shared<const Plate>(dark));
    ground.pointer = Control::Pointer::IGNORES;
    ground.fill();
    CoverPicture &picture = all.make<CoverPicture>(ArtBindings::texture(ArtBindings::MENU_BACKDROP));
    picture.tint.a = 0.28f;
    picture.fill();
    Control &lines = all.make<Control>();
    lines.pointer = Control::Pointer::IGNORES;
    lines.fill();
    column = Weak<Control>(&lines);

    constexpr float GAP = 18, TEXT = 40, TIP = 19;
    const std::shared_ptr<Font> font = UiTheme::body(450);
    const PlatePointer groove = UiTheme::shared("button_pressed"), frame = UiTheme::shared("panel_small");
    const Insets rim = frame ? Insets{24, 14, 24, 14} : Insets{};
    const float wide = std::min(460.0f, 0.7f * size.x), high = groove ? 26 : 4;
    const std::string words(TitleStrings::tip(tip, Device::prefers_touch(tree()->window)));
    const float tip_width = std::min(720.0f, 0.86f * size.x), tip_room = tip_width - rim.left - rim.right;
    const float tip_height = font ? float(font->lines(words, TIP, tip_room).size()) * font->line_height(TIP) : 60;
    const float text_height = TEXT * 1.4f;
    float y = (size.y - (text_height + high + tip_height + rim.top + rim.bottom + 2 * GAP)) / 2;
    const auto middle = [&](float width, float height) {
        const Rect at{{(size.x - width) / 2, y}, {width, height}};
        y += height + GAP;
        return at;
    };

    Label &title = line(lines, TitleStrings::text(text_id), TEXT, UiTheme::heading(700), UiTheme::GOLD);
    title.set_shadow({0, 0, 0, 0.7f}, {0, 3});
    title.place(middle(size.x * 0.94f, text_height));
    while (title.font()->width(title.text(), title.font_size()) > title.size().x && title.font_size() > 16)
        title.set_font_size(title.font_size() - 1);

    const Rect bar = middle(wide, high);
    if (groove) {
        Panel &rail = lines.make<Panel>(groove);
        rail.pointer = Control::Pointer::IGNORES;
        rail.place(bar);
    }
    Plate back, gold;
    back.fill = groove ? Colour{0, 0, 0, 0.35f} : Colour{1, 1, 1, 0.12f};
    gold.fill = UiTheme::GOLD;
    Panel &lane = lines.make<Panel>(std::make_shared<const Plate>(back));
    lane.pointer = Control::Pointer::IGNORES;
    lane.clips = true;
    lane.place(groove ? Insets{9, 8, 9, 8}.inside(bar) : bar);
    lane.make<Panel>(std::make_shared<const Plate>(gold)).place({{-FILL_SHARE * lane.size().x, 0}, {FILL_SHARE * lane.size().x, lane.size().y}});
    track = Weak<Control>(&lane);

    const Rect note = middle(tip_width, tip_height + rim.top + rim.bottom);
    if (frame) {
        Panel &box = lines.make<Panel>(frame);
        box.pointer = Control::Pointer::IGNORES;
        box.place(note);
    }
    Label &advice = line(lines, words, TIP, font, UiTheme::CREAM);
    advice.set_wrap(true);
    advice.place(rim.inside(note));
}

void LoadingCard::frame(double seconds) {
    sweep = std::fmod(sweep + SWEEPS_A_SECOND * seconds, 1.0);
    if (Control *lane = track.get()) {
        const Point room = lane->size();
        const float come = float(Portions::come()), wide = FILL_SHARE * room.x;
        const Rect gold = come < 1 ? Rect{{}, {come * room.x, room.y}} : Rect{{-wide + (room.x + wide) * float(sweep), 0}, {wide, room.y}};
        static_cast<Control *>(lane->children()[0].get())->place(gold);
    }
    if (fade < 0.0) return;
    fade += seconds / FADE_SECONDS;
    // First the column of words goes, then the rest: never do two texts lie over each other.
    if (column) column->tint.a = std::clamp(1.0f - 2 * float(fade), 0.0f, 1.0f);
    if (sheet) sheet->tint.a = std::clamp(2.0f - 2 * float(fade), 0.0f, 1.0f);
    if (fade >= 1.0) free();
}

// What the window itself has to say, and keys that are let go, are for everybody.
void LoadingCard::input(InputEvent &event) {
    using Kind = InputEvent::Kind;
    constexpr Kind OTHERS[] = {Kind::QUIT, Kind::RESIZED, Kind::FOCUS_LOST, Kind::MOUSE_LEFT};
    const bool let_go = event.kind == Kind::KEY && !event.pressed;
    if (fade < 0.0 && !let_go && !contains(OTHERS, event.kind)) event = {};
}

void LoadingCard::reveal() {
    after_pictures(2, [this] {
        ShaderWarmup::warm(tree()->root(), [card = Weak<LoadingCard>(this)](size_t) {
            if (card && card->tree()) card->lift();
        });
    });
}

void LoadingCard::lift() {
    groups.clear();
    hide_scene(false);
    fade = 0.0;
    if (sheet) sheet->pointer = Control::Pointer::IGNORES;
    if (!Page::exists()) return;
    for (Node *shell : tree()->group("tolvar_ui_shell"))  // they tell the page that they are ready
        if (ShellKit *kit = dynamic_cast<ShellKit *>(shell)) kit->refresh();
}
