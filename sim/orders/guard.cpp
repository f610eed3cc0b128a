#include "sim/orders/guard.h"

#include <algorithm>

#include "engine/core/det_math.h"
#include "sim/world.h"

namespace {
constexpr double SPOT_M = 2.0, SPREAD = 0.7, KEEP_M = 2.5, DEFEND_M = 10.0;
constexpr int32_t INTERVAL = 5;
}  // namespace

bool Guard::can_guard(const World &w, int32_t slot) {
    return w.alive[slot] && !w.economy.is_citizen(w, slot) && !(w.sky.active && w.sky.is_plane(w, slot));
}

std::string_view Guard::reason(const World &w, int32_t player, const Command &command) const {
    const std::vector<Ref> &units = command.unit_refs();
    if (units.empty()) return "invalid_command";
    for (const Ref unit : units)
        if (!can_guard(w, unit.slot)) return "not_implemented";
    if (command.queue) return "not_implemented";
    if (!command.target.right() || command.target->kind != TargetRef::Kind::UNIT) return "invalid_command";
    const Ref ward = command.target->ref;
    if (!MatchApi::valid_ref(w, ward)) return "stale_ref";
    if (w.hostile(w.owner[ward.slot], player)) return "invalid_command";
    bool together = false;
    for (const Ref unit : units) {
        if (unit.slot == ward.slot) return "invalid_command";
        together = together || w.domain_of(unit.slot) == w.domain_of(ward.slot);
    }
    return together ? "" : "cannot_move_here";
}

void Guard::start(World &w, int32_t player, std::span<const int32_t> units, int32_t ward) {
    std::vector<int32_t> taken;
    for (const int32_t slot : units) {
        if (!can_guard(w, slot) || slot == ward || w.domain_of(slot) != w.domain_of(ward)) continue;
        w.order_queue.direct(w, slot);
        posts[slot] = {w.generation[slot], player, w.ref(ward), NOWHERE};
        taken.push_back(slot);
    }
    for (const int32_t slot : taken) follow(w, slot, posts[slot], true);
}

void Guard::tick(World &w) {
    if (posts.empty()) return;
    for (const int32_t slot : posts.sorted_keys()) {
        Post &post = *posts.find(slot);
        if (!MatchApi::valid_ref(w, {slot, post.generation}) || w.owner[slot] != post.player) {
            posts.erase(slot);
            continue;
        }
        if (!MatchApi::valid_ref(w, post.ward) || w.hostile(w.owner[post.ward.slot], post.player)) {
            const int32_t player = post.player;
            posts.erase(slot);
            if (w.unit_order[slot] == MOVE) w.command(player, std::span(&slot, 1), Action::STOP);
            continue;
        }
        if ((w.step_index + slot) % INTERVAL == 0) act(w, slot, post);
    }
}

void Guard::act(World &w, int32_t slot, Post &post) {
    const int32_t ward = post.ward.slot;
    if (w.unit_order[slot] == ATTACK && w.valid_target(slot)) {
        if (double(w.position(slot).distance_to(w.position(ward))) > LEASH_M) follow(w, slot, post, true);
        return;
    }
    if (!w.combat_state.passive(w, slot)) {
        const int32_t foe = threat(w, slot, ward);
        if (foe >= 0 && w.command(post.player, std::span(&slot, 1), Action::ATTACK, {}, foe)) {
            post.at = NOWHERE;
            w.standstill.wake(slot);
            return;
        }
    }
    follow(w, slot, post, false);
}

// The nearest enemy to the ward; who attacks the ward himself goes before all others.
int32_t Guard::threat(const World &w, int32_t slot, int32_t ward) {
    if (w.grid.empty()) return -1;
    w.grid.query(w.x[ward], w.z[ward], DEFEND_M, *near);
    int32_t best = -1;
    double least = 0.0;
    for (const int32_t j : *near) {
        if (!w.alive[j] || !w.hostile(w.owner[slot], w.owner[j]) || !w.combat_runtime.worth_a_look(w, slot, j)) continue;
        if (!(w.combat_tables.amount(w.type[slot], w.type[j]) > 0.0)) continue;
        const double distance = w.position(j).distance_to(w.position(ward));
        if (distance > DEFEND_M) continue;
        const double score = w.target[j] == ward ? distance - DEFEND_M : distance;
        if (best < 0 || score < least || (score == least && j < best)) best = j, least = score;
    }
    return best;
}

// Behind him, in a fan with his other guards. Where a wall or the water is in its way, the fan goes on round him.
Vec2 Guard::place_at(World &w, int32_t slot, int32_t ward) const {
    int32_t count = 0, before = 0;
    for (const auto &entry : posts) {
        if (entry.value.ward.slot != ward) continue;
        ++count;
        before += entry.key < slot;
    }
    const std::vector<float> &body = w.combat_tables.body;
    const double gap = SPOT_M + (body.empty() ? 1.0 : double(body[w.type[ward]]) + double(body[w.type[slot]]));
    const Vec2 centre = w.position(ward), back = -DetMath::sin_cos(w.facing[ward]);
    double turn = -0.5 * (std::max(1, count) - 1) * SPREAD;
    const DomainSwitch domain(w.topology, w.domain_of(slot));
    for (double closed = 0.0; closed < DetMath::TAU; turn += SPREAD) {
        const Vec2 place = centre + DetMath::rotated(back, turn) * gap;
        if (!w.movement.line_open(w, centre, place, w.owner[slot])) closed += SPREAD;
        else if (before-- == 0) return place;
        else closed = 0.0;
    }
    return centre;
}

void Guard::follow(World &w, int32_t slot, Post &post, bool now) {
    const Vec2 place = place_at(w, slot, post.ward.slot);
    const bool near_place = double(w.position(slot).distance_to(place)) < KEEP_M;
    if (near_place && w.unit_order[slot] != ATTACK) return;
    const bool on_its_way = post.at.is_finite() && double(post.at.distance_to(place)) < KEEP_M && w.unit_order[slot] == MOVE;
    if (!now && on_its_way) return;
    if (!w.command(post.player, std::span(&slot, 1), Action::MOVE, place)) return;
    post.at = place;
    w.standstill.wake(slot);
}

std::vector<std::pair<int32_t, int32_t>> Guard::links(const World &w) const {
    std::vector<std::pair<int32_t, int32_t>> result;
    for (const auto &entry : posts)
        if (MatchApi::valid_ref(w, {entry.key, entry.value.generation})) result.push_back({entry.key, entry.value.ward.slot});
    std::sort(result.begin(), result.end());
    return result;
}

std::string Guard::fault(const World &w) const {
    for (const auto &entry : posts)
        if (entry.key < 0 || entry.key >= w.slot_count() || entry.value.player < 0 || entry.value.player >= w.player_count ||
            entry.value.ward.slot < 0 || entry.value.ward.slot >= w.slot_count())
            return "a guard without a ward";
    return "";
}
