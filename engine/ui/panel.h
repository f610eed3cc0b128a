/*
 * Draws three plain controls across their own size: a plate, a picture and a bar filled by a
 * share. Where a plate is null, the nearest theme's is looked up at each drawing. The setters
 * store the new content and ask for a redraw; nothing is painted until draw() runs.
 */
#pragma once
#include "engine/ui/control.h"

// A box behind other controls.
class Panel : public Control {
public:
    explicit Panel(PlatePointer plate = nullptr) : plate_(std::move(plate)) {}

protected:
    void draw(Drawing &to) override { (plate_ ? plate_ : look().panel)->draw(to, {{}, size()}); }

private:
    PlatePointer plate_;
};

// A picture, as large as fits without changing its proportions.
class PictureBox : public Control {
public:
    explicit PictureBox(std::shared_ptr<Texture> texture = nullptr) : texture_(std::move(texture)) { pointer = Pointer::IGNORES; }
    void set_texture(std::shared_ptr<Texture> texture) { texture_ = std::move(texture), redraw(); }
    const std::shared_ptr<Texture> &texture() const { return texture_; }

protected:
    void draw(Drawing &to) override {
        if (!texture_) return;
        const Point natural{float(texture_->width()), float(texture_->height())};
        // The smaller ratio wins, so neither side overflows. A picture of 200 by 100 in a box of
        // 300 by 300 gets min(1.5, 3) = 1.5, is shown as 300 by 150 and starts 75 from the top.
        const Point shown = natural * std::min(size().x / natural.x, size().y / natural.y);
        to.picture(texture_, {(size() - shown) * 0.5f, shown});
    }

private:
    std::shared_ptr<Texture> texture_;
};

// How far something has come.
class Bar : public Control {
public:
    Bar() { pointer = Pointer::IGNORES; }
    void set_value(double share) {
        if (share != value_) value_ = share, redraw();
    }
    double value() const { return value_; }
    void set_plates(PlatePointer track_, PlatePointer fill_) { track = std::move(track_), fill = std::move(fill_), redraw(); }

protected:
    void draw(Drawing &to) override {
        (track ? track : look().trough)->draw(to, {{}, size()});
        // Clamped only here: value() gives back 1.3 if that was set, though the bar is just full.
        const float width = size().x * float(std::clamp(value_, 0.0, 1.0));
        if (width > 0.0f) (fill ? fill : look().grabber)->draw(to, {{}, {width, size().y}});
    }

private:
    double value_ = 0.0;
    PlatePointer track, fill;
};
