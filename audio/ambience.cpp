/*
 * Blends looping sound beds by the ground round the focus. Every 0.75 seconds advance lets mix_at
 * count forest and water cells, and in each call it moves the beds' loudness toward that mix. A
 * bed whose sound didn't load stays null and is passed over.
 */
#include "audio/ambience.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "audio/loudness.h"
#include "engine/sound/sound_player.h"
#include "mapgen/geometry.h"

Ambience::Ambience() {
    name = "ambience";
    for (size_t bed = 0; bed < BEDS; ++bed) {
        std::shared_ptr<Sound> sound = Sound::load(std::string("assets/tolvar/audio/ambience/") + LOOPS[bed] + ".ogg");
        if (!sound) continue;
        beds[bed] = &make<SoundPlayer>();
        beds[bed]->name = LOOPS[bed];
        beds[bed]->sound = std::move(sound);
        beds[bed]->loops = true;
        beds[bed]->set_volume_db(-80.0);
    }
}

Ambience::Shares Ambience::mix_at(const MapData &map, Vec2 focus) {
    int total = 0, forest = 0, water = 0;
    constexpr int REACH = int(SAMPLE_RADIUS / SAMPLE_STEP);
    for (int dz = -REACH; map.width > 0 && dz <= REACH; ++dz)
        for (int dx = -REACH; dx <= REACH; ++dx) {
            if (dx * dx + dz * dz > REACH * REACH) continue;
            const int32_t cell = map.cell_at(focus + Vec2{float(dx), float(dz)} * SAMPLE_STEP);
            if (cell < 0 || cell >= map.cell_count()) continue;
            const uint8_t ground = map.terrain[size_t(cell)];
            ++total;
            forest += ground == MapData::FOREST;
            water += is_water(ground);
        }
    // With no cell on the map only the land bed is wanted.
    if (total == 0) return {1.0, 0.0, 0.0};
    // A quarter of forest gives 0.55 and leaves land 1 - 0.7 * 0.55 = 0.615; land doesn't fall
    // below 0.3.
    const double f = std::min(1.0, double(forest) / total * 2.2), w = std::min(1.0, double(water) / total * 2.5);
    return {1.0 - 0.7 * std::max(f, w), f, w};
}

void Ambience::advance(double seconds, const MapData &map, Vec2 focus) {
    since_sampling += seconds;
    if (since_sampling >= UPDATE_SECONDS) {
        since_sampling = 0.0;
        wanted = mix_at(map, focus);
    }
    for (size_t bed = 0; bed < BEDS; ++bed) {
        if (!beds[bed]) continue;
        const double step = FADE_PER_SECOND * seconds;
        // At 0.5 a second a bed takes two seconds from silence to full.
        current[bed] += std::clamp(wanted[bed] * level - current[bed], -step, step);
        // The floor keeps log10 away from zero, at about -66 dB.
        beds[bed]->set_volume_db(BED_DB + 20.0 * std::log10(std::max(current[bed], 0.0005)));
        if (!beds[bed]->is_playing() && current[bed] > 0.001 && is_heard(*this)) beds[bed]->play();
    }
}
