#include "view/landscape/fog_layer.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/stage.h"
#include "view/fog_policy.h"

void FogLayer::setup(const MapData &, std::shared_ptr<const Content>, int32_t seat) {
    player = seat;
    width = 0;
    last_step = -1;
    last = nullptr;
    drawn = {};
    std::fill(std::begin(states), std::end(states), 0);
    blend = {};
    picture = nullptr;
    last_seconds = std::numeric_limits<double>::quiet_NaN();
    tell(0.0);
}

void FogLayer::tell(double size_m) {
    Stage *stage = Stage::of(*this);
    if (!stage) return;
    Inputs &shared = stage->renderer.shared;
    shared.set("sight_size", size_m);
    shared.set("sight_mix", blend.mix());
    shared.set("hides_land", states[0] > 0);
    if (picture) shared.set("sight", picture);
}

void FogLayer::take(const Shared<uint8_t> &tiles) {
    if (std::equal(tiles.begin(), tiles.end(), drawn.begin(), drawn.end())) return;
    drawn = tiles;
    std::fill(std::begin(states), std::end(states), 0);
    std::vector<float> values;
    for (const uint8_t tile : tiles) {
        const int state = std::min<int>(tile, 2);
        ++states[state];
        values.push_back(float(state) * 0.5f);
    }
    blend.refresh(std::move(values));
    if (!picture || picture->width() != width) picture = std::make_shared<Texture>(Image(width, width, Image::Format::RG8));
    Image &image = picture->edit(0, width);
    for (size_t i = 0; i < blend.target.size(); ++i) {
        image.bytes[i * 2] = uint8_t(blend.target[i] * 255 + 0.5f);
        image.bytes[i * 2 + 1] = uint8_t(blend.before[i] * 255 + 0.5f);
    }
}

void FogLayer::consume_snapshot(const SnapshotPtr &s) {
    if (s->step <= last_step) return;
    last_step = s->step;
    last = s;
    width = s->match.sight_width;
    const bool has_sight = width > 0 && player >= 0 && size_t(player) < s->match.sight.size() &&
                           s->match.sight[size_t(player)].size() == size_t(width) * size_t(width);
    if (has_sight) {
        take(s->match.sight[size_t(player)]);
    } else {  // the next tiles are shown at once
        blend = {};
        drawn = {};
        std::fill(std::begin(states), std::end(states), 0);
    }
    tell(has_sight ? width * FogState::TILE_METRES : 0.0);
}

void FogLayer::render(double seconds, Camera *) {
    const double moment = seconds - behind;
    if (std::isfinite(last_seconds)) blend.advance(moment - last_seconds);
    last_seconds = moment;
    if (Stage *stage = Stage::of(*this)) stage->renderer.shared.set("sight_mix", blend.mix());
}

Value::Dict FogLayer::metrics() const {
    return {{"component", "fog"},
            {"step", last_step},
            {"sight_width", int64_t(width)},
            {"has_sight", !drawn.empty()},
            {"states", Value::List{states[0], states[1], states[2]}},
            {"overlay_draws", 0},
            {"memory_buildings", last ? int64_t(Fog::remembered_buildings(*last, player).size()) : 0},
            {"memory_sites", last ? int64_t(Fog::remembered_sites(*last, player).size()) : 0},
            {"memory_wood_cells", last ? int64_t(Fog::remembered_wood(*last, player).size()) : 0},
            {"memory_geometry", "shared building/site batches from fog_memory"},
            {"refresh_mix", blend.mix()},
            {"status", "The land, and all that stays on it, is drawn as the player knows it: no overlay."}};
}
