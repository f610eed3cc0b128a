#include "sim/work/herd_drift.h"

#include <algorithm>
#include <cmath>

#include "engine/core/det_math.h"
#include "sim/work/single_animal.h"
#include "sim/world.h"

using DetMath::TAU;

namespace {
constexpr double STEP_M = 0.3 * DT;
constexpr double ROAM = 12.0, ANIMAL_ROAM = 6.0;
constexpr double ANIMAL_FOOD = 150.0, ANIMAL_SPREAD = 3.4;
constexpr int32_t REST_MIN = 120, REST_SPREAD = 360;
constexpr double START_CLEAR = 9.0;
}  // namespace

int32_t HerdDrift::draw(int32_t span) {
    *counter = (*counter * 1103515245 + 12345) & 0x7FFFFFFF;
    return int32_t((*counter >> 8) % std::max(span, 1));
}

bool HerdDrift::ground(const World &w, Vec2 p) const {
    const double end = w.width * CELL_SIZE - 2.0;
    if (!(p.x >= 2.0f && p.z >= 2.0f && p.x <= end && p.z <= end)) return false;
    const int32_t cell = w.cell_at(p);
    return w.terrain[cell] == OPEN_GROUND && !w.blocked[cell];
}

bool HerdDrift::open(const World &w, Vec2 p) const { return ground(w, p) && !(*occupied)[w.cell_at(p)]; }

void HerdDrift::split(World &w, std::span<const Vec2> starts) {
    MatchState &m = w.match_state;
    const int32_t sites = int32_t(m.site_kind.size());
    for (int32_t site = 0; site < sites; ++site) {
        if (m.site_kind[site] != MapData::HERD || is_single_animal(m.site_amount[site])) continue;
        const int32_t animals = std::max(1, int32_t(std::round(double(m.site_amount[site]) / ANIMAL_FOOD)));
        const Vec2 middle = m.site_position[site];
        std::vector<Vec2> spots{middle};
        for (int32_t k = 1; k < animals; ++k) {
            for (int32_t attempt = 0; attempt < 4; ++attempt) {
                const double angle = site * 0.7 + k * TAU / (animals - 1) + attempt * 0.9;
                const Vec2 spot = middle + DetMath::from_angle(angle) * (ANIMAL_SPREAD * (0.8 + 0.2 * ((k + attempt) % 3)));
                const bool clear = std::all_of(starts.begin(), starts.end(),
                                               [&](Vec2 start) { return double(start.distance_to(spot)) >= START_CLEAR; });
                if (!clear || !ground(w, spot)) continue;
                spots.push_back(spot);
                break;
            }
        }
        // Those that found no room leave their food to the others.
        const float share = float(ANIMAL_FOOD * animals / double(spots.size()));
        m.site_amount[site] = share;
        for (size_t k = 1; k < spots.size(); ++k) {
            m.site_kind.push_back(MapData::HERD);
            m.site_position.push_back(spots[k]);
            m.site_amount.push_back(share);
        }
    }
}

void HerdDrift::refresh_occupied(const World &w) {
    const Buildings &b = w.building_state;
    if (*seen_buildings == b.alive && occupied->size() == size_t(w.cell_count())) return;
    *seen_buildings = b.alive;
    occupied->assign(size_t(w.cell_count()), 0);
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i])
            for (const int32_t cell : b.cells(i)) (*occupied)[cell] = 1;
}

void HerdDrift::complete_step(World &w) {
    MatchState &m = w.match_state;
    const int32_t sites = int32_t(m.site_kind.size());
    if (int32_t(home->size()) != sites) {
        *home = *goal = m.site_position;
        rest->clear();
        for (int32_t site = 0; site < sites; ++site) rest->push_back(draw(REST_MIN + REST_SPREAD));
    }
    refresh_occupied(w);
    for (int32_t site = 0; site < sites; ++site) {
        if (m.site_kind[site] != MapData::HERD || !(m.site_amount[site] > 0.0f)) continue;
        if (w.economy.room(SourceKind::SITE, site) > 0) continue;
        if (is_single_animal(m.site_full_amount[site]) && m.site_amount[site] < m.site_full_amount[site]) continue;
        if ((*rest)[site] > 0) {
            --(*rest)[site];
            continue;
        }
        Vec2 &at = m.site_position[site];
        const Vec2 there = (*goal)[site], way = there - at;
        const float length = way.length();
        const Vec2 next = double(length) <= STEP_M ? there : at + way / length * STEP_M;
        const bool free = open(w, next);
        if (next == there || !free) {
            if (free) at = next;
            (*rest)[site] = REST_MIN + draw(REST_SPREAD);
            (*goal)[site] = pick(w, site);
        } else {
            at = next;
        }
    }
}

Vec2 HerdDrift::pick(const World &w, int32_t site) {
    const Vec2 at = w.match_state.site_position[site];
    const double roam = is_single_animal(w.match_state.site_full_amount[site]) ? ANIMAL_ROAM : ROAM;
    for (int32_t attempt = 0; attempt < 6; ++attempt) {
        const double angle = draw(3600) * TAU / 3600;
        const double distance = 3.0 + draw(90) * (roam - 3.0) / 90;
        const Vec2 spot = (*home)[site] + DetMath::from_angle(angle) * distance;
        if (open(w, spot) && open(w, (at + spot) * 0.5)) return spot;
    }
    return at;
}

std::string HerdDrift::fault(const World &w) const {
    const size_t sites = w.match_state.site_kind.size();
    if (*counter < 0 || *counter > INT32_MAX) return "its random numbers are out of range";
    return home->empty() || (home->size() == sites && goal->size() == sites && rest->size() == sites) ? "" : "another number of herds";
}
