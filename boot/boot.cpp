#include "boot/boot.h"

#include "boot/sim_bench.h"
#include "boot/town_bench.h"
#include "engine/core/check.h"
#include "engine/core/json.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/stage.h"
#include "play/hand/touch_input.h"
#include "play/readout.h"
#include "player/launch.h"
#include "player/prefs.h"
#include "ui/title/loading_card.h"
#include "view/graphics_quality.h"

// The name that stands for a scene of another name.
static std::string scene_behind(const std::string &requested) {
    return requested.empty() ? "title" : requested == "ui" ? "ui_demo" : requested;
}

std::unique_ptr<Scene> Boot::create(const std::string &requested, Value::Dict parameters, std::string_view bench) {
    std::unique_ptr<Scene> scene;
    const auto found = all_scenes().find(scene_behind(requested));
    if (requested == "battle" && bench == "sim") scene = std::make_unique<SimBench>();
    else if (requested == "town" && bench == "sim") scene = std::make_unique<TownBenchScene>();
    else if (found != all_scenes().end()) scene = found->second();
    if (scene) scene->parameters = std::move(parameters);
    return scene;
}

std::vector<std::string> Boot::scene_names() {
    std::vector<std::string> names{"ui"};
    for (const auto &entry : all_scenes()) names.push_back(entry.first);
    std::sort(names.begin(), names.end());
    return names;
}

// Those of the window and the picture, whatever scene is shown. The window stays as it was opened until the player chooses
// something else when he has given its size, and in a page, which may fill the screen only when he asks for it.
void Boot::follow_settings(bool stays_as_opened) {
    Window &window = tree()->window;
    Prefs::follow(*this, {"frame_cap"}, [&window](const Value &options) { window.set_frame_limit(options["frame_cap"].number()); });
    Prefs::follow(*this, {"fullscreen", "window_size"}, [&window, stays_as_opened](const Value &options) mutable {
        if (std::exchange(stays_as_opened, false)) return;
        const bool full = options["fullscreen"].boolean();
        const auto &[width, height] = Prefs::WINDOW_PIXELS[int(options["window_size"].number())];
        window.set_fullscreen(full);
        if (!full && width > 0) window.set_size({float(width), float(height)});
    });
    Stage *stage = Stage::of(*this);
    if (!stage) return;
    const auto draw = [&window, stage](const Value &options) { GraphicsQuality::apply(stage->renderer, window.size(), options["graphics"].text()); };
    Prefs::follow(*this, {"graphics"}, draw);
    tree()->resized.connect(*this, [draw] { draw(Prefs::options()); });
}

void Boot::entered() {
    const Value::Dict parameters = Launch::requested_parameters();
    follow_settings(Page::exists() || parameters.contains("width") || parameters.contains("height"));
    if (TouchInput::wanted(tree()->window)) parent()->make<TouchInput>(*this);  // beside the scenes, which come and go
    const auto asked = [&](const char *name) { return parameters.contains(name) ? parameters.find(name)->text() : std::string(); };
    const std::string scene = asked("scene");
    if (std::unique_ptr<Scene> made = create(scene, parameters, asked("bench"))) {
        show(std::move(made));
        Page::publish("tolvarBootScene", write_json(scene));
    } else {
        show_links(scene);
    }
}

void Boot::show(std::unique_ptr<Scene> scene) {
    scene->open_requested.connect(*this, [this](std::string next, Value::Dict parameters, std::string text) {
        open(next, std::move(parameters), text);
    });
    add(std::move(scene));
}

void Boot::open(const std::string &requested, Value::Dict parameters, const std::string &loading_text) {
    ++openings;
    if (tree()->window.is_headless()) return replace(requested, std::move(parameters), {});
    LoadingCard &card = LoadingCard::cover(*tree(), loading_text);
    card.shown.connect(*this,
                       [this, &card, requested, parameters = std::move(parameters)] { replace(requested, parameters, Weak<LoadingCard>(&card)); });
}

void Boot::replace(const std::string &requested, Value::Dict parameters, Weak<LoadingCard> card) {
    for (size_t i = children().size(); i-- > 0;)
        if (!dynamic_cast<Readout *>(children()[i].get())) children()[i]->free();
    // One frame later, so that the old scene is gone before the new one needs its memory. Of two wishes the later counts.
    tree()->later(*this, [this, requested, parameters = std::move(parameters), card, opening = openings] {
        tree()->later(*this, [this, requested, parameters, card, opening] {
            if (opening != openings) return;
            if (std::unique_ptr<Scene> made = create(requested, parameters)) show(std::move(made));
            else show_links(requested);
            if (card) card->reveal();
        });
    });
}

void Boot::show_links(const std::string &missing) {
    if (tree()->window.is_headless()) stop("There is no scene \"" + scene_behind(missing) + "\"");  // and nobody to choose another
    make<Readout>().publish({{"scene", missing.empty() ? "menu" : missing}, {"ready", missing.empty()}});
    Layer &layer = make<Layer>(10);
    layer.name = "links";
    ColumnBox &list = layer.make<ColumnBox>(6.0f);
    list.make<Label>(missing.empty() ? "Tolvar preview" : "Scene unavailable: " + missing, 22.0f);
    for (const std::string &scene : scene_names())
        list.make<Button>("?scene=" + scene).clicked.connect(*this, [this, scene] {
            if (Page::exists()) Page::evaluate("location.search = " + write_json("?scene=" + scene));
            else free_children(), open(scene);
        });
    list.place({{24, 100}, {420, list.minimum().y}});
}
