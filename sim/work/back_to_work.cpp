#include "sim/work/back_to_work.h"

#include <algorithm>
#include <vector>

#include "sim/ways/cells_near.h"
#include "sim/world.h"

namespace {

struct Source {
    float distance = 0;
    int32_t order = 0;  // sites before forest cells, lower numbers first
    SourceKind kind = SourceKind::NONE;
    int32_t id = -1;
};

Command job_at(const Source &source) {
    Command job;
    job.type = Action::GATHER;
    (source.kind == SourceKind::SITE ? job.site : job.forest_cell) = int64_t(source.id);
    return job;
}

// What the finished building takes, near it and with room, the nearest first.
std::vector<Source> sources_near(const World &w, int32_t building, const OrderedMap<int32_t, int32_t> &picks) {
    const Economy &e = w.economy;
    const Vec2 centre = w.building_state.position[building];
    const int32_t taken = e.drop_mask[w.building_state.type[building]], sites = int32_t(w.match_state.site_kind.size());
    std::vector<Source> found;
    const auto offer = [&](SourceKind kind, int32_t id, int32_t order) {
        const float distance = e.position(w, kind, id).distance_to(centre);
        if (double(distance) > BackToWork::REACH_M || !e.available(w, kind, id)) return;
        if (e.room(kind, id) + picks.get(Economy::key(kind, id), 0) < e.maximum(w, kind, id))
            found.push_back({distance, order, kind, id});
    };
    for (int32_t site = 0; site < sites; ++site)
        if (taken >> e.resource(w, SourceKind::SITE, site) & 1) offer(SourceKind::SITE, site, site);
    if (taken >> WOOD & 1) {
        // A cell more, for the building's centre may lie anywhere in its own.
        cells_near(w.width, w.cell_at(centre), BackToWork::REACH_M + CELL_SIZE,
                   [&](int32_t cell, int32_t) { offer(SourceKind::FOREST, cell, sites + cell); });
    }
    const size_t tries = std::min(found.size(), size_t(BackToWork::TRIES));
    std::partial_sort(found.begin(), found.begin() + ptrdiff_t(tries), found.end(), [](const Source &a, const Source &b) {
        return a.distance != b.distance ? a.distance < b.distance : a.order < b.order;
    });
    found.resize(tries);
    return found;
}

// Whether the work that he left to build lies near by: a wood, or a site that hasn't run out meanwhile.
bool resumes_near(const World &w, int32_t slot, Vec2 centre) {
    const Command &job = w.order_queue.waiting.find(slot)->entries.front().job;
    if (job.type != Action::GATHER || (job.site.right() && !w.economy.available(w, SourceKind::SITE, int32_t(*job.site)))) return false;
    const Vec2 at = job.site.right() ? w.match_state.site_position[*job.site] : w.centre(int32_t(*job.forest_cell));
    return double(at.distance_to(centre)) <= BackToWork::REACH_M;
}

bool accepted(const World &w, int32_t slot, Command job) {
    job.units = std::vector<Ref>{w.ref(slot)};
    return w.check_order(w.owner[slot], job).ok();
}

bool issue(World &w, int32_t slot, const Command &job) {
    w.order_queue.clear(slot);
    OrderQueue::Entry entry;
    entry.job = job;
    return w.order_queue.issue_job(w, slot, entry);
}

// Who is told to go on at what he builds means what comes after it. Whether he was.
bool drop_help(World &w, int32_t slot, int32_t building) {
    if (!w.order_queue.has_waiting(w, slot)) return false;
    std::vector<OrderQueue::Entry> &entries = w.order_queue.waiting[slot].entries;
    const auto builds_it = [&](const OrderQueue::Entry &entry) { return entry.job.type == Action::HELP && entry.job.building->slot == building; };
    const bool told = std::erase_if(entries, builds_it) > 0;
    if (entries.empty()) w.order_queue.clear(slot);
    return told;
}

bool farm_at(World &w, int32_t slot, int32_t granary) {
    Command farm;
    farm.type = Action::FARM;
    farm.building = Ref{granary, w.building_state.generation[granary]};
    // At once, not by an order for the next step: of those who finish together, each sees what room and wood the ones
    // before him left. Who gets no field keeps the work that he came from.
    CitizenTasks &tasks = w.structures.tasks;
    return accepted(w, slot, farm) && tasks.farm.request(w, tasks, slot, granary);
}

bool gather_near(World &w, int32_t slot, int32_t building, OrderedMap<int32_t, int32_t> &picks) {
    for (const Source &source : sources_near(w, building, picks)) {
        const Command job = job_at(source);
        if (!accepted(w, slot, job) || !issue(w, slot, job)) continue;
        ++picks[Economy::key(source.kind, source.id)];
        return true;
    }
    return false;
}

// What his side has paid for near it and nobody builds.
void build_near(World &w, int32_t slot, int32_t building) {
    const Buildings &b = w.building_state;
    CitizenTasks &tasks = w.structures.tasks;
    const auto is_built = [&](int32_t site) {
        return std::any_of(tasks.active.begin(), tasks.active.end(), [&](int32_t i) { return i != slot && tasks.target[i] == site; });
    };
    int32_t nearest = -1;
    float least = float(BackToWork::REACH_M);
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.alive[i] || b.finished(i) || b.owner[i] != w.owner[slot]) continue;
        const float distance = b.position[i].distance_to(b.position[building]);
        if (distance < least && !is_built(i)) nearest = i, least = distance;
    }
    if (nearest >= 0) tasks.assign(w, slot, nearest);
}

}  // namespace

void BackToWork::after_build(World &w, int32_t slot, int32_t building, OrderedMap<int32_t, int32_t> &picks) {
    const std::vector<SeatEntry> &seats = w.match_state.players;
    const int32_t player = w.owner[slot];
    if (!w.content_mode || (player < int32_t(seats.size()) && seats[player].kind == "computer")) return;
    w.economy.hand_in(w, slot, building);
    const bool granary = w.building_state.type[building] == w.economy.rules.granary;
    if (drop_help(w, slot, building) && granary && w.order_queue.farms_later(w, slot, building)) return;
    const bool left_work = w.order_queue.has_waiting(w, slot);
    if (left_work && !w.order_queue.only_resume(w, slot)) return;
    const bool goes_back = left_work && resumes_near(w, slot, w.building_state.position[building]);
    const bool works = !goes_back && (granary ? farm_at(w, slot, building) : gather_near(w, slot, building, picks));
    if (!works) build_near(w, slot, building);  // before he goes back
}
