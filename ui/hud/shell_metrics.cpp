/*
 * Describes the interface as JSON for a reader on the page: where controls and panels stand, what
 * can be ordered and what is queued. publish() gathers the requests of a frame into one job, which
 * arranges the controls and then writes out what metrics() reads. metrics() begins with what demo
 * data has as well and returns there unless a match is live. Otherwise it merges in the provider's
 * entries and adds the map, the stocks and the commands.
 */
#include "engine/core/json.h"
#include "engine/platform/page.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "ui/hud/minimap.h"
#include "ui/hud/shell.h"

bool Shell::watched() const { return provider->driver() && provider->driver()->watched(); }

// At the end of the frame, however often it is asked for. Only a page has somebody who reads it unasked.
void Shell::publish() {
    // `publishing` stays true from the first request until the job runs, so ten requests in a
    // frame write once.
    if (!Page::exists() || publishing || !tree()) return;
    publishing = true;
    tree()->later(*this, [this] {
        // Cleared first, so that a request made during arrange() queues a new job instead of being
        // dropped.
        publishing = false;
        if (interface()) interface()->arrange();  // what was moved in this frame stands elsewhere now
        Page::publish("__tolvarUI", write_json(metrics()));
    });
}

static Value numbers(Rect r) { return Value::List{double(r.position.x), double(r.position.y), double(r.size.x), double(r.size.y)}; }
static Value numbers(Point p) { return Value::List{double(p.x), double(p.y)}; }

// A key_id of "key_q" gives the key "q"; one without that start goes out unchanged. A blank
// command has an empty type, whatever its request holds.
static Value choice(const HudCommand &command) {
    constexpr const char *AVAILABILITY[] = {"ready", "unaffordable", "disabled"};
    const WarInput::Request &request = command.request;
    return Value::Dict{{"type", command.blank ? "" : name_of(request.entry.type)},
                       {"id", request.entry.id},
                       {"stance", request.stance},
                       {"clear", request.entry.clear},
                       {"name", command.name},
                       {"key_id", command.key_id},
                       {"key", command.key_id.starts_with("key_") ? command.key_id.substr(4) : command.key_id},
                       {"availability", AVAILABILITY[size_t(command.availability)]},
                       {"reason", command.requirement}};
}

Value::Dict Shell::metrics() const {
    const HudSnapshot &s = *snapshot;
    const auto in_points = [this](const Control &control) {
        // Pixels become points: 300 pixels at a density of 2 are 150 points.
        const Rect pixels = control.on_screen();
        return numbers(Rect{pixels.position / density, pixels.size / density});
    };
    Value::List buttons;
    // Hidden buttons are listed too, so that a place in the list stays the button's index. The
    // targets below leave hidden ones out.
    for (const Button *button : command_buttons) buttons.push_back(in_points(*button));
    Value::Dict targets, panels;
    double covered = 0.0;
    for (int i = 0; i < SECTIONS; ++i) {
        const Part &part = sections[size_t(i)];
        for (const auto &[name, control] : part.targets)
            if (control->is_shown()) targets[name] = in_points(*control);
        if (!part.panel->is_shown()) continue;
        // size() is in the panel's own units, its position in the parent's: 200 by 100 at a scale
        // of 1.25 covers 250 by 125.
        const Point size = part.panel->size() * part.panel->scale;
        panels[ShellKit::name_of(Section(i))] = numbers(Rect{part.panel->rect().position, size});
        // A plain sum: where panels overlap, the area counts twice. The share below divides by at
        // least 1, so a screen without a size does no harm.
        covered += double(size.x) * double(size.y);
    }
    constexpr const char *KINDS[] = {"nothing", "soldiers", "unit", "building", "site", "citizen", "barracks"};
    Value::Dict m{{"command_buttons", std::move(buttons)},
                  {"input_targets", std::move(targets)},
                  {"ready", !tree() || tree()->group("tolvar_loading_card").empty()},
                  {"state", KINDS[size_t(s.selection.kind)]},
                  {"scale", double(ui_scale)},
                  {"size", numbers(hud.screen)},
                  {"panels", std::move(panels)},
                  {"covered_percent", covered * 100.0 / std::max(1.0, double(hud.screen.x) * double(hud.screen.y))},
                  {"tooltip", tooltip_index},
                  {"awaits", s.awaits},
                  {"dispatched_intents", dispatched_intents},
                  {"queue_length", int64_t(s.selection.queue.size())}};
    if (!live()) return m;

    // The provider can't replace an entry made above, but those assigned below replace one of its
    // own with the same name.
    for (const Value::Entry &entry : provider->test_metrics())
        if (!m.contains(entry.key)) m[entry.key] = entry.value;
    m["minimap_focus"] = minimap_focus ? numbers(Point{minimap_focus->x, minimap_focus->z}) : Value::List{};
    Value::List outline;
    // Without a minimap the polygon goes out as an empty list and the two entries about the
    // terrain are not set here. Before the terrain has a size, its rectangle is all zeros.
    if (const Minimap *map = dynamic_cast<Minimap *>(input_target("minimap"))) {
        for (const Vec2 at : map->camera_polygon()) outline.push_back(numbers(Point{at.x, at.z}));
        if (map->terrain_size() != Point{}) m["minimap_texture_size"] = numbers(map->terrain_size());
        m["minimap_terrain_draw_rect"] = numbers(Rect{{}, map->terrain_size() == Point{} ? Point{} : map->size()});
    }
    m["minimap_camera_polygon"] = std::move(outline);
    Value::List resources, queue, choices;
    // Read back from the label, so the amount is what the player sees rather than what the
    // snapshot holds. A stock without a label is left out.
    for (const HudResource &row : s.resources)
        if (const Label *shown = dynamic_cast<Label *>(input_target("resource_amount_" + row.id)))
            resources.push_back(Value::Dict{{"id", row.id}, {"amount", std::strtod(shown->text().c_str(), nullptr)}, {"text", shown->text()}});
    for (const SelectionCard::QueueTile &tile : s.selection.queue)
        queue.push_back(Value::Dict{{"index", tile.index}, {"id", tile.id}, {"progress", tile.progress}, {"seconds", tile.seconds}});
    for (const HudCommand &command : s.commands) choices.push_back(choice(command));
    m["resources"] = std::move(resources);
    m["queue_items"] = std::move(queue);
    m["page_count"] = provider->page_count();
    m["command_choices"] = std::move(choices);
    m["effective_scale"] = double(hud.scale);
    m["density"] = double(density);
    // The leading :: is needed, because ShellKit::name_of hides the free functions of that name
    // inside the class.
    m["overlay"] = ::name_of(overlay);
    m["confirm_pending"] = confirm_pending;
    add_metrics(m);
    return m;
}
