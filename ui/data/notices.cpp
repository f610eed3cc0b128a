#include "ui/data/notices.h"

#include <algorithm>

#include "engine/platform/clock.h"
#include "ui/texts/strings.h"

constexpr const char *IDLE = "notice_idle", *ATTACKED = "notice_attacked", *IN_SHELTER = "notice_in_shelter";

// The worst that was hit names the notice.
static int32_t rank(std::string_view subject) {
    if (subject.empty()) return 0;
    if (subject == "alert_soldiers" || subject == "alert_ships") return 1;
    if (subject == "alert_citizens") return 2;
    return subject == "town_centre" || subject == "settlement" || subject == "capitol" ? 4 : 3;
}

static std::string subject_of(TargetCode target, const Snapshot &now, const Content &content) {
    if (is_building_target(target)) {
        const int32_t building = building_of(target), type = building < now.buildings.count() ? now.buildings.type[size_t(building)] : -1;
        return type < 0 ? "" : content.buildings().ids[size_t(type)];
    }
    if (target < 0 || target >= now.unit_count()) return "";
    const Value &row = content.units().row(now.type[size_t(target)]);
    if (row["role"].text() == "citizen") return "alert_citizens";
    return row["rig_kind"].text() == "ship" ? "alert_ships" : "alert_soldiers";
}

// To somebody born in the same step: who was hit can't be told any more.
static bool slot_was_given_on(const StepEvent &event, const Snapshot &now) {
    const TargetCode target = event.raw.target;
    return target >= 0 && target < now.unit_count() && now.generation[size_t(target)] != event.target.generation;
}

void Notices::push(HudNotice notice) {
    list.insert(list.begin(), std::move(notice));
    if (list.size() > MOST) list.pop_back();
}

void Notices::count_idle(const Snapshot &now, int32_t player, Vec2 home) {
    const int32_t idle = now.match.idle_citizens[size_t(player)];
    if (idle == 0 || idle > last_idle) std::erase_if(list, [](const HudNotice &notice) { return notice.text == IDLE; });
    if (idle > last_idle) push({IDLE, home, {}, -1, ""});
    last_idle = idle;
}

// As long as the bell's all clear is awaited: from outside nobody sees who hides.
void Notices::tell_shelter(const Buildings &b, int32_t player) {
    size_t shelter = 0;
    const size_t count = size_t(b.count());
    while (shelter < count && !(b.alive[shelter] && b.owner[shelter] == player && b.sheltering[shelter] > 0)) ++shelter;
    const auto told = std::find_if(list.begin(), list.end(), [](const HudNotice &notice) { return notice.text == IN_SHELTER; });
    if (shelter == count && told != list.end()) list.erase(told);
    if (shelter < count && told == list.end()) push({IN_SHELTER, b.position[shelter], {}, -1, ""});
}

// One notice a fight. It moves with the fight, and two that have met are one from then on: else a siege would fill the
// list with the name of one house.
void Notices::attacked(const StepEvent &event, std::string subject) {
    const auto near = [&](const HudNotice &notice) {
        return notice.text == ATTACKED && notice.position && double(notice.position->distance_to(event.position)) <= ALERT_SAME_M;
    };
    const auto first = std::find_if(list.begin(), list.end(), near);
    if (first == list.end()) return push({ATTACKED, event.position, {}, step + NOTICE_STEPS, std::move(subject)});
    const auto name = [&](std::string &other) {
        if (rank(other) > rank(first->subject)) first->subject = std::move(other);
    };
    name(subject);
    for (auto other = first + 1; other != list.end(); ++other)
        if (near(*other)) name(other->subject);
    list.erase(std::remove_if(first + 1, list.end(), near), list.end());
    first->position = event.position;
    first->until = step + NOTICE_STEPS;
}

void Notices::ping(Vec2 position) {
    for (HudMinimap::Ping &alarm : alarms)
        if (double(alarm.position.distance_to(position)) < PING_SAME_M) {
            alarm.step = step;
            return;
        }
    alarms.push_back({position, step, microseconds() / 1000});
    if (alarms.size() > MOST_PINGS) alarms.erase(alarms.begin());
}

std::string Notices::consume(const Snapshot &now, int32_t player, Vec2 home, const Content &content) {
    if (size_t(player) >= now.match.idle_citizens.size()) return "";
    count_idle(now, player, home);
    if (now.step == step) return "";
    step = now.step;
    std::erase_if(list, [&](const HudNotice &notice) { return notice.until >= 0 && notice.until <= step; });

    tell_shelter(now.buildings, player);
    std::string refused;
    for (const StepEvent &event : now.events) {
        const int64_t until = step + NOTICE_STEPS;
        if (event.player != player) {
            const bool seat = event.player >= 0 && size_t(event.player) < now.match.players.size();
            if (!seat || now.match.players[size_t(event.player)].kind == "wild") continue;
            const std::string rival = Strings::format_text("rival_seat", event.player + 1);
            if (event.kind == EventKind::AGE_REACHED) push({"notice_rival_age", {}, {rival, Strings::resolve(event.raw.id, &content)}, until, ""});
            // As it will stand on the last card: "Rival 2 · Conquered".
            if (event.kind == EventKind::PLAYER_OUT)
                push({"side_result", {}, {rival, Strings::text(event.raw.reason == "resign" ? "resignation" : event.raw.reason)}, until, ""});
            continue;
        }
        switch (event.kind) {
        case EventKind::REFUSED:
            if (event.raw.reason != "all_explored") refused = event.raw.reason;
            else push({event.raw.reason, event.position, {}, until, ""});  // the explorer has done what he was told
            break;
        case EventKind::ATTACKED:
            ping(event.position);
            attacked(event, slot_was_given_on(event, now) ? "" : subject_of(event.raw.target, now, content));
            break;
        case EventKind::BUILDING_DESTROYED:  // what comes next isn't its siege any more
            for (HudNotice &notice : list)
                if (notice.subject == subject_of(building_target(event.subject.slot), now, content)) notice.subject.clear();
            break;
        case EventKind::AGE_REACHED: push({"notice_age_reached", event.position, {Strings::resolve(event.raw.id, &content)}, until, ""}); break;
        case EventKind::SETTLEMENT_GREW:
        case EventKind::RESEARCH_DONE:
        case EventKind::SITE_EMPTY:
        case EventKind::TRADE_ROUTE_LOST: push({"notice_" + std::string(name_of(event.kind)), event.position, {}, until, ""}); break;
        default: break;
        }
    }
    std::erase_if(alarms, [&](const HudMinimap::Ping &alarm) { return step - alarm.step >= PING_STEPS; });
    return refused;
}
