#include <algorithm>

#include "engine/core/portions.h"
#include "engine/gfx/light.h"
#include "engine/platform/page.h"
#include "engine/ui/stage.h"
#include "play/flat_view.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "play/trials/benchmark.h"
#include "play/trials/tour_transport.h"
#include "play/trials/ui_fixture.h"
#include "player/prefs.h"
#include "ui/hud/age_banner.h"
#include "ui/hud/shell.h"
#include "ui/settings_rows.h"
#include "view/match_view.h"

void Match::entered() {
    if (!world)
        if (const std::string reason = initialize_match(); !reason.empty()) return refuse(reason);
    if (parameter("menu") != "start") Portions::need(content->ages().ids[size_t(current->match.age[size_t(local_player)])]);
    bring_ages();
    if (Portions::come() == 1.0) build_scene();  // else a frame does it
}

// In a page the art comes age by age: first of those that are played now, then of the next ones.
void Match::bring_ages() {
    const MatchState &m = current->match;
    for (const int32_t ahead : {0, 1})
        for (size_t side = 0; side < m.players.size(); ++side)
            Portions::want(content->ages().ids[size_t(std::min(m.age[side] + ahead, std::max(m.age[side], m.players[side].end_age)))]);
}

void Match::build_scene() {
    camera = &make<RtsCamera>();
    camera->set_map_bounds({{}, {float(map.size_m), float(map.size_m)}});
    camera->focus_position(on_ground(map.starts[size_t(local_player)]));
    if (Stage *stage = Stage::of(*this)) stage->camera = Weak<Camera>(camera);

    if (Online::starting(parameters)) net = &make<Online>(*this);
    install_view(preview_view());
    update_camera_context();
    camera->focus_home();
    apply_viewpoint();

    orders = &make<Orders>();
    orders->groups = std::move(loaded_groups);
    orders->configure(presentation.input_world(), local_player, presentation.projection(), map, content);
    orders->set_snapshot(current);
    orders->cue->covered = [this](Point at) { return menu != Menu::NONE || placement->active() || (hud && hud->blocks_world_pointer(at)); };
    orders->selection_changed.connect(*this, [this](Selection selection) { presentation.selection_changed(selection); });

    provider = std::make_unique<SimAdapter>(*this);
    provider->set_snapshot(current);
    orders->selection_changed.connect(*this, [this](Selection) { provider->selection_changed(); });
    orders->order_result.connect(*this, [this](Orders::Result result) { provider->refused(result.reason); });

    placement = &make<Placement>();
    placement->draws_squares = !view->follows_terrain();
    placement->configure(presentation.input_world(), *orders, local_player, map, content);
    placement->set_snapshot(current);
    orders->selection_changed.connect(*this, [this](Selection) {
        if (placement->active() && !orders->has_builders()) placement->cancel();
    });
    placement->preview_changed.connect(*this, [this](const PlacementPreview &preview) {
        hud_due |= !(provider->placement_preview == preview);  // also while the match is paused
        provider->placement_preview = preview;
        if (view) view->set_placement_preview(&preview);
    });

    autosaves = !tree()->window.is_headless() && parameter("ui_fixture").empty() && parameter("benchmark") != "1";
    Saves::take_place(began, own_saves());
    if (!tree()->window.is_headless()) {
        cues = &make<Cues>();
        orders->called.connect(*this, [this](Selection) { cues->play(Cues::SELECT); });
        orders->order_result.connect(*this, [this](Orders::Result result) { cues->play(result.ok ? Cues::ORDER : Cues::REFUSED); });
    }
    MatchSound &sound = make<MatchSound>(content, map, *camera, local_player);
    orders->called.connect(sound, [this, &sound](Selection) { sound.called(orders->selected_units()); });
    orders->order_result.connect(sound, [this, &sound](Orders::Result result) { sound.ordered(result, orders->selected_units()); });
    readout = &make<Readout>();
    readout->set_shown(parameter("metrics") == "1");
    if (!tree()->window.is_headless() && parameter("hud") != "0") build_hud();  // without it for pictures of the land
    follow_options();
    if (parameter("menu") == "start") {
        paused = true;
        menu = Menu::START;
        menu_changed();
    }
    publish_metrics();
    if (const auto *cast = find<UiFixture::Cast>()) orders->select(UiFixture::selection(cast->subjects, *current, parameter("ui_fixture")));
    if (parameter("placement_fixture") == "house") placement->choose("house");
    if (parameter("tour") == "1") make<TourTransport>(*this);
    if (parameter("benchmark") == "1") make<Benchmark>(*this, draw_enabled);
    last_frame = now();  // what the making of the match took isn't owed to it
}

// For pictures: "at=120,300" looks at that place of the map, in metres, and "distance=40" from so far away.
void Match::apply_viewpoint() {
    Vec2 place;
    if (std::sscanf(parameter("at").c_str(), "%f,%f", &place.x, &place.z) == 2) camera->focus_position(camera_world_point(place));
    if (const std::string &distance = parameter("distance"); !distance.empty()) {
        camera->set_zoom(std::atof(distance.c_str()));
        camera->distance = camera->wanted_distance;
        camera->update_pose();
    }
}

void Match::build_hud() {
    age_banner = &make<AgeBanner>();
    auto made = std::make_unique<Shell>(provider.get());
    Layer &layer = make<Layer>(10);
    layer.name = "interface";
    hud = &layer.add(std::move(made));
    orders->selection_changed.connect(*hud, [this](Selection) { hud->refresh(); });
    orders->order_result.connect(*hud, [this](Orders::Result) { hud->refresh(); });
}

void Match::follow_options() {
    Prefs::follow(*this, {"edge_pan", "camera_speed"}, [this, pan_speed = camera->pan_speed](const Value &options) {
        camera->edge_pan = options["edge_pan"].boolean();
        camera->pan_speed = pan_speed * options["camera_speed"].number();
    });
    if (cues) Prefs::follow(*cues, {"effects"}, [this](const Value &options) { cues->set_level(options["effects"].number()); });
    Prefs::follow(*this, {"show_fps"}, [this](const Value &options) {
        const bool details = options["show_fps"].text() == "details";
        if (Stage *stage = Stage::of(*this); stage && details) frame_stats.measure(*stage);
        if (parameter("metrics") != "1") readout->use_counter(options["show_fps"].boolean() || details, details);
    });
    if (Stage *stage = Stage::of(*this))
        Prefs::follow(*this, {"primer_fog"}, [stage](const Value &options) {
            stage->renderer.shared.set("dark_unknown", !options["primer_fog"].boolean());
        });
}

std::unique_ptr<DrawnMatch> Match::preview_view() const {
    std::unique_ptr<DrawnMatch> next;
    if (parameter("view") == "flat" || parameter("flat") == "1") {
        next = std::make_unique<FlatView>();
    } else {
        auto full = std::make_unique<MatchView>();
        full->preview = PreviewFlags::whole_match(settings.wildlife);
        next = std::move(full);
    }
    if (Prefs::options()["safe_colours"].boolean()) next->palette = Palette::SAFE;
    return next;
}

void Match::install_view(std::unique_ptr<DrawnMatch> next) {
    if (view) view->free();
    const bool flat = !next->follows_terrain();
    if (!flat && flat_lighting) flat_lighting->free();
    if (flat && !flat_lighting) {
        Node &lighting = make<Node>();
        lighting.name = "FlatLighting";
        Environment &air = lighting.make<Environment>();
        air.background = air.ambient = Colour::hex("86a8b8");
        air.ambient_energy = 0.65;
        Sun &sun = lighting.make<Sun>();
        sun.transform = Transform::turned_y(radians(-30)) * Transform::turned_x(radians(-58));
        sun.energy = 1.1;
        flat_lighting = Weak<Node>(&lighting);
    }
    view = &add(std::move(next));
    presentation.install();
    if (!placement) return;
    placement->draws_squares = flat;
    placement->set_snapshot(current);
}

void Match::look_at(Vec2 place) {
    if (!camera) return;
    camera->focus_position(camera_world_point(place));
    if (!hud || !hud->hud.phone) return;
    const Point middle = tree()->window.size() * 0.5f, free{middle.x, hud->hud.free_middle() * hud->density};
    const std::optional<Vec3> there = camera->ground_point(middle), seen = camera->ground_point(free);
    if (there && seen) camera->focus_position(camera->target + *there - *seen);
}

Vec3 Match::camera_world_point(Vec2 at) const {
    const bool on_map = at.x >= 0 && at.z >= 0 && at.x < float(map.size_m) && at.z < float(map.size_m);
    const bool heights = view && view->follows_terrain() && on_map;
    return on_ground(at, heights ? double(map.height[size_t(map.cell_at(at))]) : 0.0);
}

std::vector<Vec3> Match::towns() const {
    const Buildings &b = current->buildings;
    const int32_t centre = content->buildings().index_of("town_centre"), settlement = content->buildings().index_of("settlement");
    std::vector<Vec3> places;
    for (size_t i = 0; i < size_t(b.count()); ++i)
        if (b.alive[i] && b.owner[i] == local_player && (b.type[i] == centre || b.type[i] == settlement))
            places.push_back(camera_world_point(b.position[i]));
    return places;
}

// Where the player's home is, and where something has happened to him.
void Match::update_camera_context() {
    if (!camera) return;
    const Buildings &b = current->buildings;
    const int32_t centre = content->buildings().index_of("town_centre"), settlement = content->buildings().index_of("settlement");
    int32_t home = -1;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.alive[i] || b.owner[i] != local_player) continue;
        if (b.type[i] == settlement && home < 0) home = slot;
        if (b.type[i] != centre) continue;
        home = slot;
        break;
    }
    if (home >= 0) camera->home_position = camera_world_point(b.position[size_t(home)]);
    else if (size_t(local_player) < map.starts.size()) camera->home_position = camera_world_point(map.starts[size_t(local_player)]);
    for (const StepEvent &event : current->events)
        if (event.player == local_player &&
            (event.kind == EventKind::ATTACKED || event.kind == EventKind::BUILDING_DESTROYED || event.kind == EventKind::SITE_EMPTY))
            camera->set_last_alert(camera_world_point(event.position));
}
