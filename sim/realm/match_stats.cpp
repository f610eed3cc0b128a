#include "sim/realm/match_stats.h"

void MatchStats::reset(int32_t player_count, const Content &content) {
    seats.assign(size_t(player_count), {});
    sample_seconds.clear();
    *last_step = -1;
    stocks->clear();
    citizen_types->clear();
    piece_types->clear();
    for (int32_t kind = 0; kind < content.units().count(); ++kind)
        citizen_types->push_back(content.units().row(kind)["role"].text() == "citizen");
    for (const std::string &id : content.buildings().ids) piece_types->push_back(id == "wall" || id == "gate");
}

void MatchStats::take_over(const MatchStats &saved) {
    if (saved.seats.size() != seats.size()) return;
    seats = saved.seats;
    sample_seconds = saved.sample_seconds;
    for (Seat &seat : seats)
        for (std::vector<float> &series : seat.samples) series.resize(sample_seconds.size());
    *last_step = -1;
    stocks->clear();
}

void MatchStats::consume(const Snapshot &current) {
    if (seats.empty() || current.step == *last_step) return;
    *last_step = current.step;

    // The first snapshot only tells from where to count.
    const std::vector<float> &now = current.match.resources;
    if (stocks->size() == now.size())
        for (size_t i = 0; i < now.size() && i / RESOURCES < seats.size(); ++i)
            if (now[i] > (*stocks)[i]) seats[i / RESOURCES].gathered += double(now[i]) - double((*stocks)[i]);
    *stocks = now;

    for (const StepEvent &event : current.events)
        if (event.player >= 0 && event.player < int32_t(seats.size())) count(current, event);
    if (current.step % SAMPLE_STEPS == 0) take_sample(current);
}

// Also of one that has just fallen: they went with it.
static int32_t people_in(const Buildings &b, Ref building) {
    const bool known = building.slot >= 0 && building.slot < b.count() && b.generation[size_t(building.slot)] == building.generation;
    return known ? b.moved_in[size_t(building.slot)] : 0;
}

void MatchStats::count(const Snapshot &current, const StepEvent &event) {
    Seat &seat = seats[size_t(event.player)];
    const bool setting_up = current.step <= 1;  // towns and people of the beginning arrive as events, too
    const size_t player = size_t(event.player);
    switch (event.kind) {
    case EventKind::UNIT_TRAINED: seat.made += !setting_up; break;
    case EventKind::UNIT_DIED: seat.lost += !seat.out; break;
    case EventKind::LOST_AT_SEA: seat.lost += seat.out ? 0 : int32_t(event.raw.amount); break;  // with their ship, who is counted apart
    case EventKind::BUILDING_FINISHED: seat.built += !setting_up && !is_piece(current, event); break;
    case EventKind::BUILDING_DESTROYED:
        if (seat.out) break;
        seat.razed += !is_piece(current, event);
        seat.lost += people_in(current.buildings, event.subject);
        break;
    case EventKind::PLAYER_OUT: seat.out = true, seat.why_out = event.raw.reason; break;
    case EventKind::AGE_REACHED:
        seat.ages.push_back({player < current.match.age.size() ? current.match.age[player] : -1, int32_t(current.step / 10)});
        break;
    default: break;
    }
}

bool MatchStats::is_piece(const Snapshot &current, const StepEvent &event) const {
    if (event.raw.id == "wall" || event.raw.id == "gate") return true;
    const int32_t slot = event.subject.slot;
    if (slot < 0 || slot >= current.buildings.count()) return false;
    const int32_t type = current.buildings.type[size_t(slot)];
    return type >= 0 && type < int32_t(piece_types->size()) && (*piece_types)[size_t(type)];
}

void MatchStats::take_sample(const Snapshot &current) {
    std::vector<std::array<int32_t, SERIES>> counts(seats.size());
    const auto seat_of = [&](int32_t owner) { return owner >= 0 && owner < int32_t(seats.size()); };
    const auto add = [&](int32_t owner, int32_t type) {
        if (!seat_of(owner)) return;
        const bool citizen = type >= 0 && type < int32_t(citizen_types->size()) && (*citizen_types)[size_t(type)];
        ++counts[size_t(owner)][citizen ? CITIZENS : SOLDIERS];
    };
    for (size_t i = 0; i < current.alive.size(); ++i)
        if (current.alive[i]) add(current.owner[i], current.type[i]);
    for (const Sea::Cargo &load : current.sea.cargo)
        for (const int32_t kind : load.kinds) add(current.owner[size_t(load.transport)], kind);
    const Buildings &b = current.buildings;
    for (size_t i = 0; i < size_t(b.count()); ++i) {
        if (!b.alive[i] || !seat_of(b.owner[i]) || b.progress[i] < 1.0f) continue;
        counts[size_t(b.owner[i])][CITIZENS] += b.moved_in[i];
        const int32_t type = b.type[i];
        if (type >= 0 && type < int32_t(piece_types->size()) && (*piece_types)[size_t(type)]) continue;
        ++counts[size_t(b.owner[i])][BUILDINGS];
    }
    sample_seconds.push_back(int32_t(current.step / 10));
    for (size_t i = 0; i < seats.size(); ++i) {
        auto &samples = seats[i].samples;
        for (const Series series : {SOLDIERS, CITIZENS, BUILDINGS}) samples[series].push_back(float(counts[i][series]));
        samples[GATHERED].push_back(float(seats[i].gathered));
        samples[AGE].push_back(i < current.match.age.size() ? float(current.match.age[i]) : 0.0f);
    }
}
