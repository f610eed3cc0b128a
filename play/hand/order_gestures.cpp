#include <algorithm>

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "play/hand/orders.h"
#include "player/keys.h"

// What mouse and keys do on the map.

bool Orders::handle_input(const InputEvent &event) {
    if (!snapshot || !world) return false;
    if (event.kind == InputEvent::Kind::MOTION) {
        motion(event);
        return pressed || facing;
    }
    if (event.kind == InputEvent::Kind::BUTTON) return button(event);
    return event.is_key_press() && key(event);
}

void Orders::motion(const InputEvent &event) {
    pointer_ = event.position;
    const bool drags = pressed && pointer_.distance_to(start) >= DRAG_PIXELS;
    if (overlay) overlay->show_box(drags ? std::optional(Rect::between(start, pointer_)) : std::nullopt);
    if (!facing || !overlay) return;
    if (pointer_.distance_to(facing_start) >= FACING_PIXELS) overlay->show_arrow(facing_start, pointer_);
    else overlay->show_arrow({});
}

bool Orders::button(const InputEvent &event) {
    pointer_ = event.position;
    if (facing) {
        // Any other button ends the drag without a direction and then does its own work.
        const bool turned = event.is_release(InputEvent::RIGHT);
        finish_facing(turned ? event.position : facing_start);
        if (turned) return true;
    }
    if (event.button == InputEvent::RIGHT) return event.pressed && right_press(event);
    if (event.button != InputEvent::LEFT) return false;
    if (event.pressed && armed_) {
        if (event.alt && is_walk(kind_of(armed_->type).unit_order)) armed_->run = true;
        target_click(event.position, event.shift);
    } else if (event.pressed) {
        start = event.position;
        shift_at_press = event.shift;
        pressed = !event.double_click;
        if (event.double_click) choose(event.position, event.shift, true);
    } else if (pressed) {
        pressed = false;
        if (overlay) overlay->show_box({});
        if (event.position.distance_to(start) < DRAG_PIXELS) choose(event.position, shift_at_press, false);
        else select_units(picking.units_in(Rect::between(start, event.position)), shift_at_press, false);
    }
    return true;
}

bool Orders::right_press(const InputEvent &event) {
    if (armed_) {
        disarm();
        return true;
    }
    std::optional<Command> command = intent(event.position);
    if (!command) return true;
    if (command->units.given()) {
        command->queue = event.shift;
        if (event.alt && is_walk(kind_of(command->type).unit_order)) command->run = true;
        if (forms_up(*command)) {
            command->formation = int64_t(formation);
            facing = std::move(command);
            facing_start = event.position;
            return true;
        }
    }
    const std::optional<Command> work = work_on_arrival(*command, event.position);
    if (send(*command).ok && work) give(*work);
    return true;
}

void Orders::drop_gestures() {
    if (facing) finish_facing(facing_start);
    pressed = false;
    if (overlay) overlay->show_box({});
}

bool Orders::key(const InputEvent &event) {
    const int32_t code = Keys::of(event);
    if (code >= '1' && code <= '9') return event.ctrl || event.meta ? save_group(code - '0') : choose_group(code - '0', event.shift), true;
    if (code == Key::ESCAPE && armed_) return disarm(), true;
    const bool all = event.ctrl || event.meta;
    if (code == Keys::code("idle_citizen")) return select_idle(true, all), true;
    if (code == Keys::code("idle_soldier")) return select_idle(false, all), true;
    if (code == Keys::code("all_soldiers")) return select_all_soldiers(), true;
    if (Keys::held_modifier(event)) return false;
    for (const Action action : {Action::ATTACK_MOVE, Action::STOP, Action::DELETE}) {
        if (code != Keys::code(name_of(action))) continue;
        activate(request(action));
        return true;
    }
    return false;
}

int32_t Orders::group_size(int32_t number) const {
    const Selection group = cleaned(groups.get(number, {}));
    return int32_t(group.units.size() + group.also.size()) + group.has_building();
}

void Orders::choose_group(int32_t number, bool add) {
    const Selection *stored = groups.find(number);
    if (!stored) return;
    const Selection group = cleaned(*stored);
    if (add) return select_units(group.units, true, false);
    select(group);
    const double now = clock();
    if (last_group == number && now - last_group_at <= DOUBLE_PRESS) focus(group);
    last_group = number;
    last_group_at = now;
}

void Orders::choose(Point at, bool shift, bool twice) {
    const PickResult picked = pick(at);
    const Ref ref{picked.slot, picked.generation};
    if (picked.kind == Kind::UNIT) {
        const Rect screen{{}, tree() ? tree()->window.size() : Point{}};
        const bool all = twice && owns(ref);
        select_units(all ? picking.units_in(screen, snapshot->type[size_t(ref.slot)]) : std::vector<Ref>{ref}, shift);
    } else if (picked.kind == Kind::BUILDING) {
        choose_building(ref, shift, twice);
    } else if (picked.kind == Kind::SITE) {
        Selection site;
        site.site = picked.slot;
        select(shift && chosen == site ? Selection{} : site);
    } else if (!shift) {
        select({});
    }
}

void Orders::choose_building(Ref building, bool shift, bool twice) {
    const Buildings &b = snapshot->buildings;
    const auto own = [&](Ref ref) { return ref.slot >= 0 && ref.slot < b.count() && b.owner[size_t(ref.slot)] == player; };
    if (twice && own(building)) return select_buildings(buildings_on_screen(building));
    const Ref main = chosen.building;
    if (shift && chosen.units.empty() && own(main) && own(building) && b.type[size_t(main.slot)] == b.type[size_t(building.slot)]) {
        std::vector<Ref> all{main};
        all.insert(all.end(), chosen.also.begin(), chosen.also.end());
        const auto at = std::find(all.begin(), all.end(), building);
        if (at == all.end()) all.push_back(building);
        else all.erase(at);
        return select_buildings(all);
    }
    Selection alone;
    alone.building = building;
    select(shift && chosen == alone ? Selection{} : alone);
}

void Orders::select_buildings(const std::vector<Ref> &buildings) {
    Selection next;
    if (!buildings.empty()) next.building = buildings.front(), next.also.assign(buildings.begin() + 1, buildings.end());
    select(std::move(next));
}

std::vector<Ref> Orders::buildings_on_screen(Ref first) {
    const Buildings &b = snapshot->buildings;
    const Rect screen{{}, tree() ? tree()->window.size() : Point{}};
    std::vector<Ref> found{first};
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        const Vec3 place = on_ground(b.position[i]);
        if (slot != first.slot && b.working(slot) && b.owner[i] == player && b.type[i] == b.type[size_t(first.slot)] &&
            !camera->camera()->is_behind(place) && screen.contains(camera->screen_of(place)))
            found.push_back({slot, b.generation[i]});
    }
    return found;
}

void Orders::select_units(const std::vector<Ref> &units, bool shift, bool toggle) {
    Selection next;
    if (shift) next.units = chosen.units;
    for (const Ref unit : units) {
        const auto at = std::find(next.units.begin(), next.units.end(), unit);
        if (at == next.units.end()) next.units.push_back(unit);
        else if (toggle) next.units.erase(at);
    }
    select(std::move(next));
}

std::vector<Ref> Orders::own_units(const std::function<bool(int32_t)> &wanted) const {
    std::vector<Ref> found;
    for (int32_t slot = 0; slot < snapshot->unit_count(); ++slot) {
        const size_t i = size_t(slot);
        if (snapshot->alive[i] && snapshot->owner[i] == player && wanted(slot)) found.push_back({slot, snapshot->generation[i]});
    }
    return found;
}

void Orders::select_idle(bool citizens, bool all) {
    Selection next;
    next.units = own_units([&](int32_t slot) { return snapshot->idle[size_t(slot)] && (role(slot) == "citizen") == citizens; });
    if (all || next.units.empty()) return select(std::move(next));
    int32_t &cursor = idle_cursor[citizens];
    const auto after = std::find_if(next.units.begin(), next.units.end(), [&](Ref unit) { return unit.slot > cursor; });
    const Ref unit = after == next.units.end() ? next.units.front() : *after;
    cursor = unit.slot;
    next.units = {unit};
    select(next);
    focus(next);
}

void Orders::select_all_soldiers() {
    Selection next;
    next.units = own_units([&](int32_t slot) {  // whoever earns a living stays at work
        const std::string_view does = role(slot);
        return does != "citizen" && does != "trader" && does != "fishing_boat";
    });
    select(std::move(next));
}

// On whoever stands nearest to their middle: where a few are far from the others, nobody stands in the middle itself.
void Orders::focus(const Selection &selection) {
    if (selection.units.empty()) {
        if (lives(selection.building)) camera->focus_position(on_ground(snapshot->buildings.position[size_t(selection.building.slot)]));
        return;
    }
    Vec2 middle;
    for (const Ref unit : selection.units) middle += snapshot->position(unit.slot) / double(selection.units.size());
    const auto away = [&](Ref unit) { return snapshot->position(unit.slot).distance_squared_to(middle); };
    const Ref nearest = *std::min_element(selection.units.begin(), selection.units.end(), [&](Ref a, Ref b) { return away(a) < away(b); });
    camera->focus_position(on_ground(snapshot->position(nearest.slot)));
}
