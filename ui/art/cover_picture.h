#pragma once
#include <algorithm>

#include "engine/ui/control.h"

// A picture that covers its whole place in its own proportions: what is too wide or too high is cut off evenly.
class CoverPicture : public Control {
public:
    explicit CoverPicture(std::shared_ptr<Texture> texture = nullptr) : texture(std::move(texture)) { pointer = Pointer::IGNORES; }
    void set_texture(std::shared_ptr<Texture> next) { texture = std::move(next), redraw(); }

protected:
    void draw(Drawing &to) override {
        if (!texture || !Rect{{}, size()}.has_area()) return;
        const Point natural{float(texture->width()), float(texture->height())};
        const Point part = size() * std::min(natural.x / size().x, natural.y / size().y);
        to.picture(texture, {{}, size()}, Rect{(natural - part) * 0.5f, part});
    }

private:
    std::shared_ptr<Texture> texture;
};
