#include "ui/hud/minimap.h"

#include "engine/platform/clock.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "ui/art/art_bindings.h"
#include "view/camera_projection.h"
#include "view/fog_policy.h"
#include "view/rts_camera.h"

static constexpr Colour OUTLINE = Colour::hex("f0f5e8"), ALARM{0.96f, 0.26f, 0.2f, 1};
static constexpr float PI = 3.14159265f;
static constexpr float FRAME = 5;  // at each edge: what the panel's frame covers, and half the outline's width

static Point inside(Point at, Point size, float edge) {
    return {std::max(edge, std::min(at.x, size.x - edge)), std::max(edge, std::min(at.y, size.y - edge))};
}

Minimap::Minimap() {
    overlay = &make<Overlay>(*this);
    overlay->fill();
}

void Minimap::show(const HudMinimap &next, bool is_demo) {
    data = next;
    demo = is_demo;
    if (data.terrain != land_of) {
        land_of = data.terrain;
        if (!land_of) land = nullptr;
        else if (land) land->replace(*land_of);
        else land = std::make_shared<Texture>(*land_of);
    }
    redraw();
    overlay->redraw();
}

// Who stands at the map's edge is shown beside the frame, not below it.
Point Minimap::point_of(Vec2 metres) const {
    constexpr float HALF_A_MARK = 2;
    return inside(Point{metres.x, metres.z} * (size().x / float(data.map->size_m)), size(), FRAME + HALF_A_MARK);
}

void Minimap::draw(Drawing &to) {
    to.rect({{}, size()}, Colour::hex("111e1b"));
    to.picture(land, {{}, size()});
    fortress_marker_draws = 0;
    if (demo || !data.completed || !data.map) return;
    draw_mines(to);
    draw_units(to);
    draw_buildings(to);
}

void Minimap::draw_mines(Drawing &to) const {
    constexpr Colour MINES[] = {Colour::hex("c9c3b4"), Colour::hex("f2c94c"), Colour::hex("8fb3d9")};
    constexpr int32_t FIRST = 3;  // of the sites' kinds: stone, then gold and iron
    const MatchState &match = data.completed->match;
    for (size_t i = 0; i < std::min(match.site_kind.size(), match.site_position.size()); ++i) {
        const int32_t kind = match.site_kind[i] - FIRST;
        if (kind < 0 || kind > 2 || Fog::sight_at(*data.completed, data.player, match.site_position[i]) == Fog::UNEXPLORED) continue;
        const Point at = point_of(match.site_position[i]);
        const Point diamond[] = {at + Point{0, -3}, at + Point{3, 0}, at + Point{0, 3}, at + Point{-3, 0}};
        to.polygon(diamond, MINES[kind]);
    }
}

void Minimap::draw_units(Drawing &to) const {
    const Snapshot &s = *data.completed;
    for (size_t i = 0; i < s.alive.size(); ++i)
        if (s.alive[i] && s.match.visible_to[i] >> data.player & 1)
            to.rect({point_of({s.x[i], s.z[i]}) - Point{1.75f, 1.75f}, {3.5f, 3.5f}}, colour_of(s.owner[i]));
}

void Minimap::draw_buildings(Drawing &to) {
    const Buildings &b = data.completed->buildings;
    const std::shared_ptr<Texture> marker = data.fortress_kind >= 0 ? ArtBindings::texture(ArtBindings::marker("fortress")) : nullptr;
    const auto each = [&](bool fortresses, const auto &draw) {
        for (size_t i = 0; i < size_t(b.count()); ++i)
            if (b.alive[i] && (marker && b.type[i] == data.fortress_kind) == fortresses &&
                Fog::live_visible(*data.completed, data.player, b.position[i], b.owner[i]))
                draw(point_of(b.position[i]), colour_of(b.owner[i]));
    };
    each(false, [&](Point at, Colour colour) { to.rect({at - Point{2, 2}, {4, 4}}, colour); });
    if (!marker) return;
    const Point natural{float(marker->width()), float(marker->height())};
    each(true, [&](Point at, Colour colour) {
        to.picture(marker, {at - natural * 0.5f, natural}, colour);
        ++fortress_marker_draws;
    });
}

// Beyond the map there is no drawn ground, but the camera sees on: the outline takes the level of its target there.
std::optional<Vec2> Minimap::seen_at(Point screen) const {
    std::optional<Vec3> ground = data.camera->ground_point(screen);
    if (!ground)
        if (RtsCamera *camera = dynamic_cast<RtsCamera *>(data.camera->camera())) ground = camera->ground_point(screen);
    if (!ground) return {};
    const double metres = double(data.map->size_m);
    return Vec2{float(std::clamp(ground->x / metres, 0.0, 1.0)), float(std::clamp(ground->z / metres, 0.0, 1.0))};
}

void Minimap::frame(double) {
    if (demo || !data.camera || !data.map || !data.camera->camera()) return;
    overlay->redraw();
    const Point window = tree()->window.size();
    Vec2 now[5];
    int32_t seen = 0;
    for (const Point share : {Point{0, 0}, Point{1, 0}, Point{1, 1}, Point{0, 1}}) {
        const std::optional<Vec2> at = seen_at(share * window);
        if (!at) return outline.clear();  // a corner looks over the horizon
        now[seen++] = *at;
    }
    now[4] = now[0];
    if (std::equal(std::begin(now), std::end(now), outline.begin(), outline.end())) return;
    outline.assign(std::begin(now), std::end(now));
    tree()->later(*this, [this] { outline_drawn.emit(); });
}

void Minimap::draw_overlay(Drawing &to) {
    if (demo) {
        const Rect view{data.camera_rect.position * size(), data.camera_rect.size * size()};
        to.frame(view, OUTLINE, 1.5f);
        return;
    }
    const int64_t now = microseconds() / 1000;
    for (const HudMinimap::Ping &ping : data.pings) {
        const float t = float((now - ping.since) % 900) / 900;
        const Point at = point_of(ping.position);
        to.arc(at, 3 + 10 * t, 0, 2 * PI, ALARM.with_alpha(1 - t), 2);
        to.circle(at, 2.5f, ALARM);
    }
    if (outline.empty()) return;
    Point corners[4];
    for (size_t i = 0; i < 4; ++i) corners[i] = inside(Point{outline[i].x, outline[i].z} * size(), size(), FRAME);
    to.lines(corners, OUTLINE, 1.5f, true);
}

bool Minimap::pressed(const InputEvent &event, Point at) {
    const Vec2 share{std::clamp(at.x / size().x, 0.0f, 1.0f), std::clamp(at.y / size().y, 0.0f, 1.0f)};
    if (event.button == InputEvent::LEFT) focused.emit(share);
    if (event.button == InputEvent::RIGHT) ordered.emit(share);
    return true;
}
