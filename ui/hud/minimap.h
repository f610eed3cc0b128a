#pragma once
#include "engine/scene/signal.h"
#include "engine/ui/control.h"
#include "ui/data/hud_snapshot.h"

// The whole map in a square: the land as the player's side knows it, what can be seen on it, alarms, and the outline of
// what the camera shows. Places on it are shares of the map, 0 to 1.
class Minimap : public Control {
public:
    Minimap();

    Signal<Vec2> focused;   // a left click: look there
    Signal<Vec2> ordered;   // a right click: go there
    Signal<> outline_drawn; // another one than before

    void show(const HudMinimap &data, bool demo);
    const std::vector<Vec2> &camera_polygon() const { return outline; }  // as last drawn
    Point terrain_size() const { return land ? Point{float(land->width()), float(land->height())} : Point{}; }
    int32_t fortress_marker_draws = 0;  // in the last picture

protected:
    void draw(Drawing &to) override;
    void frame(double seconds) override;
    bool pressed(const InputEvent &event, Point at) override;

private:
    // Pings and the outline move with every frame; the rest below them only with every step.
    class Overlay : public Control {
    public:
        explicit Overlay(Minimap &map) : map(map) { pointer = Pointer::IGNORES; }

    protected:
        void draw(Drawing &to) override { map.draw_overlay(to); }

    private:
        Minimap &map;
    };
    void draw_mines(Drawing &to) const;
    void draw_units(Drawing &to) const;
    void draw_buildings(Drawing &to);
    void draw_overlay(Drawing &to);
    std::optional<Vec2> seen_at(Point screen) const;
    Point point_of(Vec2 metres) const;  // of a mark there
    Colour colour_of(int32_t seat) const { return size_t(seat) < data.colours.size() ? data.colours[size_t(seat)] : Colour{}; }

    HudMinimap data;
    bool demo = true;
    std::shared_ptr<Texture> land;
    std::shared_ptr<const Image> land_of;
    std::vector<Vec2> outline;
    Overlay *overlay;
};
