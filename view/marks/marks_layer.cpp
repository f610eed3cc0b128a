#include "view/marks/marks_layer.h"

#include <algorithm>

#include "sim/types.h"
#include "view/height_field.h"
#include "view/marks/marks_geometry.h"

static std::shared_ptr<Material> sign(const char *shader, int priority) {
    auto material = std::make_shared<Material>(shader);
    material->blend = Material::Blend::LAID;
    material->two_sided = true;
    material->priority = priority;
    return material;
}

void MarksLayer::setup(const MapData &given, std::shared_ptr<const Content> content, int32_t seat) {
    map = &given, player = seat;
    snapshot = nullptr;
    selection = {}, preview = {}, rally.reset(), orders.clear();
    free_children();
    dirty = true;

    centres.clear(), fields.clear(), wild.clear();
    for (const std::string &id : content->buildings().ids) {
        centres.push_back(id == "town_centre" || id == "capitol");
        fields.push_back(id == "farm_plot" || id == "wheat_plot");
    }
    for (int32_t row = 0; row < content->units().count(); ++row) wild.push_back(content->units().text(row, "role") == "wild");

    ghost = &make<MarksGhost>();
    ghost->setup(given);
    // Light marks are readable on sand and snow because a dark copy lies below them.
    shade = sign("shaders/tolvar/match/marks", 1);
    shade->set("under", true);
    ink = sign("shaders/tolvar/match/marks", 2);
    ink->set("under", false);
    shade->next = ink;
    beat = sign("shaders/tolvar/match/marks_pulse", 10);
    const auto model = [&](const char *named, const std::shared_ptr<Material> &material) {
        Model &made = make<Model>(std::make_shared<Mesh>(Surface()), material);
        made.name = named;
        made.shadow = Batch::Shadow::NONE;
        return &made;
    };
    signs = model("PlayerMarksBatch", shade);
    pulses = model("OrderPulses", beat);
}

void MarksLayer::consume_snapshot(const SnapshotPtr &next) {
    if (snapshot && next->step <= snapshot->step) return;
    snapshot = next;
    dirty = true;
    const DrawnMatch *view = nearest<DrawnMatch>();
    const std::vector<SeatEntry> &players = next->match.players;
    if (ghost && size_t(player) < players.size())
        ghost->set_owner(Palette::at(view ? view->palette : Palette::NORMAL, players[size_t(player)].colour));
}

void MarksLayer::set_selection(const Selection &chosen) { take(selection, chosen); }
void MarksLayer::set_placement_preview(const PlacementPreview *placing) { take(preview, placing ? *placing : PlacementPreview()); }
void MarksLayer::set_rally_point(const RallyMark *mark) { take(rally, mark ? std::optional(*mark) : std::nullopt); }
void MarksLayer::set_order_marks(const std::vector<OrderMark> &marks) { take(orders, marks); }

double MarksLayer::pulse_zoom(Camera &camera) const {
    const Transform at = camera.world_transform();
    const double down = at.z.y;  // it looks along -z
    if (down < 0.05) return 1.0;
    const double ground = map ? Height::height_at(*map, at.origin.ground()) : 0.0;
    return std::clamp((at.origin.y - ground) / down / 75.0, 0.25, 1.5);
}

void MarksLayer::render(double seconds, Camera *camera) {
    if (!signs || !snapshot) return;
    const double drawn = seconds - (1.0 - alpha) * DT;
    for (const auto &material : {shade, ink}) material->set("seconds", seconds);
    beat->set("seconds", drawn);
    beat->set("pulse_zoom", camera ? pulse_zoom(*camera) : 1.0);
    if (std::exchange(dirty, false)) rebuild(seconds);
}

void MarksLayer::rebuild(double seconds) {
    const MarksPolicy::Given given{*map, *snapshot, player, selection, preview, rally, orders, seconds, fields};
    std::vector<Mark> plan = MarksPolicy::plan(given);
    MarksPolicy::add_defender_rings(plan, given, centres, wild);
    std::fill(std::begin(counts), std::end(counts), 0);
    for (const Mark &mark : plan) ++counts[int(mark.kind)];

    const auto show = [](Model &model, Surface surface) {
        model.visible = surface.vertices() > 0;
        if (model.visible) model.mesh->edit(0) = std::move(surface);
    };
    show(*signs, MarksGeometry::marks(*map, plan));
    show(*pulses, MarksGeometry::pulses(*map, plan));
    ghost->show_plan(plan);
}

Value::Dict MarksLayer::metrics() const {
    static constexpr const char *NAMES[] = {"selection", "cell", "plot_cell", "ghost", "wall_line", "granary_ring",
                                            "rally_line", "rally_flag", "plan_line", "plan_point", "order", "defender_ring"};
    static_assert(std::size(NAMES) == size_t(Mark::Kind::KINDS));
    Value::Dict kinds;
    for (size_t i = 0; i < std::size(NAMES); ++i)
        if (counts[i] > 0) kinds[NAMES[i]] = int64_t(counts[i]);
    const auto triangles = [](const Model *model) { return model && model->visible ? int64_t(model->mesh->triangles()) : 0; };
    return {{"component", "marks"},
            {"step", snapshot ? snapshot->step : -1},
            {"draws", int64_t((triangles(signs) > 0) + (triangles(pulses) > 0) + 2 * (ghost ? ghost->parts : 0))},
            {"ghost_parts", int64_t(ghost ? ghost->parts : 0)},
            {"ghost_instances", int64_t(ghost ? ghost->instances : 0)},
            {"pulses", triangles(pulses) / 72},
            {"triangles", triangles(signs)},
            {"counts", kinds},
            {"legality", "supplied verdicts only"}};
}
