#include "play/view_bridge.h"

#include <algorithm>
#include <limits>

#include "play/match.h"
#include "sim/buildings/standing.h"
#include "view/fog_policy.h"
#include "view/match_view.h"

MatchView *ViewBridge::canonical(DrawnMatch *view) { return dynamic_cast<MatchView *>(view); }

void ViewBridge::install() {
    if (MatchView *full = canonical(match.view)) {
        full->setup(match.map, match.local_player);
        full->present(match.current, 1.0);
    } else {
        match.view->configure(match.map, {match.local_player, match.content});
        match.view->set_snapshots(match.previous, match.current);
        match.view->render(1.0, double(match.current->step) * DT);
    }
    if (match.orders) selection_changed(match.orders->selection());
    refresh_marks();
}

void ViewBridge::completed() {
    if (!match.view) return;
    // The picture stands where this step begins. Shown at its end, it would have to go back with the next frame.
    if (MatchView *full = canonical(match.view)) full->present(match.current, 0.0);
    else match.view->set_snapshots(match.previous, match.current);
    if (match.orders) selection_changed(match.orders->selection());
    refresh_marks();
}

void ViewBridge::present(double fraction) {
    if (!match.view) return;
    if (MatchView *full = canonical(match.view)) full->present(match.current, fraction);
    else match.view->render(fraction, double(match.current->step) * DT);
    refresh_marks();
}

void ViewBridge::selection_changed(const Selection &selection) {
    if (!match.view) return;
    match.view->set_selection(selection);
    refresh_rally(selection);
}

void ViewBridge::refresh_rally(const Selection &selection) {
    const Buildings &b = match.current->buildings;
    const Ref building = selection.building;
    const size_t i = size_t(building.slot);
    const bool own = stands(b, building) && b.owner[i] == match.local_player && b.rally_kind[i] != RallyKind::NONE;
    if (!own) return match.view->set_rally_point(nullptr);
    const RallyMark mark{building, b.rally_position[i], b.rally_kind[i], b.rally_target[i], b.rally_generation[i]};
    match.view->set_rally_point(&mark);
}

std::optional<Vec2> ViewBridge::target_position(const TargetRef &target) const {
    const Snapshot &s = *match.current;
    const size_t i = size_t(target.ref.slot);
    if (target.kind == TargetRef::Kind::UNIT) {
        if (!s.lives(target.ref) || !(s.match.visible_to[i] >> match.local_player & 1)) return {};
        return s.position(target.ref.slot);
    }
    const Buildings &b = s.buildings;
    if (target.kind != TargetRef::Kind::BUILDING || !stands(b, target.ref)) return {};
    if (!Fog::live_visible(s, match.local_player, b.position[i], b.owner[i])) return {};
    return b.position[i];
}

void ViewBridge::record_order(int32_t player, const Command &command, Verdict verdict) {
    keep_receipt(player, command, verdict);
    if (!verdict.ok()) return;
    OrderMark mark;
    mark.type = command.type;
    if (command.target.right()) mark.target = command.target.value;
    if (!mark.target && kind_of(command.type).aim == Aim::BUILDING && command.building.right())
        mark.target = TargetRef{TargetRef::Kind::BUILDING, command.building.value};
    std::optional<Vec2> at;
    if (command.position.right()) at = command.position.value;
    else if (mark.target) at = target_position(*mark.target);
    if (const int64_t site = command.site.or_else(-1); !at && site >= 0) {
        const auto shown = Fog::sites(*match.current, match.local_player);  // a herd out of sight may have gone on
        if (size_t(site) < shown->size()) at = (*shown)[size_t(site)].position;
    }
    const int64_t cell = command.cell.or_else(command.to.or_else(command.forest_cell.or_else(-1)));
    if (!at && cell >= 0 && cell < match.map.cell_count()) {
        at = match.map.position(int32_t(cell));
        // A building is ordered by the first cell of its ground, but people look at its middle.
        if (command.type == Action::BUILD)
            if (const auto ground = match.world->can_place(player, command.id.or_else(""), int32_t(cell)).cells; !ground.empty())
                at = (match.map.position(ground.front()) + match.map.position(ground.back())) * 0.5f;
    }
    if (!at || !at->is_finite()) return;
    // Units turn to their new goal at once, but not to one that is queued.
    if (!command.unit_refs().empty() && !command.queue)
        match.view->answer_order(command.unit_refs(), *at, command.type, match.net ? match.net->turns().delay : 0);
    mark.position = *at;
    mark.step = match.current->step;
    if (const MatchView *full = canonical(match.view)) mark.pulse = (double(mark.step) - 1 + full->alpha) * DT;
    marks.push_back(mark);
    refresh_marks();
}

void ViewBridge::keep_receipt(int32_t player, const Command &command, Verdict verdict) {
    if (match.parameter("mouse_probe") != "1") return;
    input_receipts.push_back(Value::Dict{{"player", int64_t(player)},
                                         {"step", match.current->step},
                                         {"command", command.to_value()},
                                         {"reply", Value::Dict{{"ok", verdict.ok()}, {"reason", verdict.reason}}}});
    if (input_receipts.size() > RECEIPTS) input_receipts.erase(input_receipts.begin());
}

void ViewBridge::refresh_marks() {
    const int64_t now = match.current->step;
    std::erase_if(marks, [&](const OrderMark &mark) { return now - mark.step >= MARK_STEPS; });
    std::vector<OrderMark> seen;
    for (const OrderMark &mark : marks)
        if (!mark.target || target_position(*mark.target)) seen.push_back(mark);
    match.view->set_order_marks(seen);
}

std::optional<Vec3> ViewBridge::Eye::ground_point(Point screen) {
    Match &match = bridge.match;
    if (MatchView *full = canonical(match.view)) return full->ground_at(screen);
    return match.camera ? match.camera->ground_point(screen) : std::nullopt;
}
Point ViewBridge::Eye::screen_of(Vec3 place) {
    if (MatchView *full = canonical(bridge.match.view)) return full->screen_of(place);
    constexpr float NOWHERE = std::numeric_limits<float>::infinity();
    return camera() ? camera()->screen_of(place) : Point{NOWHERE, NOWHERE};
}
std::optional<Vec3> ViewBridge::Eye::unit_position(int32_t slot) {
    return bridge.match.view ? bridge.match.view->unit_position(slot) : std::nullopt;
}
std::optional<double> ViewBridge::Eye::unit_facing(int32_t slot) {
    return bridge.match.view ? bridge.match.view->unit_facing(slot) : std::nullopt;
}
const BuildingBoxes *ViewBridge::Eye::building_boxes() { return bridge.match.view ? bridge.match.view->building_boxes() : nullptr; }
Camera *ViewBridge::Eye::camera() { return bridge.match.camera; }
void ViewBridge::Eye::focus_position(Vec3 place) {
    bridge.match.look_at({float(place.x), float(place.z)});
}
