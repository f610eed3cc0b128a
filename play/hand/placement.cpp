#include "play/hand/placement.h"

#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "engine/gfx/shapes.h"

void Placement::configure(InputWorld &to, Orders &hand, int32_t seat, const MapData &ground, std::shared_ptr<const Content> tables) {
    world = &to, orders = &hand, player = seat, map = &ground, content = std::move(tables);
    snapshot = nullptr;
    own_cells.clear(), own_cells_of = -2;
    cancel();
}

// What the match says changes with stock, sight and buildings.
void Placement::set_snapshot(SnapshotPtr next) {
    snapshot = std::move(next);
    if (active() && begun.empty()) refresh();
}

void Placement::choose(std::string_view id) {
    current = {};
    current.id = id;
    asked.reset();
    begun.clear();
    goes_on = false;
    if (active() && pointer) current.cell = anchor_at(*pointer);
    refresh();
}

// The ghost follows the ground under a still pointer while the camera moves.
void Placement::frame(double) {
    if (active() && pointer) point_at(*pointer);
}

void Placement::point_at(Point screen) {
    const int32_t cell = anchor_at(screen);
    if (cell == current.cell || rests(cell)) return;
    current.cell = cell;
    refresh();
}

// After an order the ghost stays on the new building until the pointer has left it: nothing else fits there, so it would
// only turn red.
bool Placement::rests(int32_t next) {
    if (begun.empty()) return false;
    const std::vector<int32_t> cells = current.id == WALL ? std::vector{next} : world->can_place(player, current.id, next).cells;
    if (std::any_of(cells.begin(), cells.end(), [&](int32_t cell) { return contains(begun, cell); })) return true;
    begun.clear();
    return false;
}

bool Placement::handle_input(const InputEvent &event) {
    if (event.is_pointer()) pointer = event.from_touch ? std::nullopt : std::optional(event.position);  // a finger doesn't hover
    if (!active()) return false;
    if (event.kind == InputEvent::Kind::KEY) {
        if (!event.is_key_press() || event.key != Key::ESCAPE) return false;
        cancel();
        return true;
    }
    if (!event.is_pointer()) return false;
    centred = event.alt;
    if (event.kind == InputEvent::Kind::MOTION) return point_at(event.position), true;
    if (event.button == InputEvent::RIGHT) {
        if (event.pressed) cancel();
        return true;
    }
    if (event.button != InputEvent::LEFT) return false;

    if (event.pressed) begun.clear();
    point_at(event.position);
    if (current.id != WALL) {
        if (event.pressed && current.cell >= 0) {
            Command build;
            build.type = Action::BUILD;
            build.id = current.id;
            build.cell = int64_t(current.cell);
            send(std::move(build), event);
        }
        return true;
    }
    if (event.pressed) {
        current.from = current.cell;
        refresh();
    } else if (current.from >= 0) {
        Command wall;
        wall.type = Action::WALL;
        wall.from = int64_t(current.from);
        wall.to = int64_t(current.cell);
        current.from = -1;
        if (current.cell >= 0) send(std::move(wall), event);
        else refresh();
    }
    return true;
}

// A refusal stays on the preview until something changes; with Shift one goes on placing. Fingers have no Shift at hand:
// their builders finish what they are at.
void Placement::send(Command command, const InputEvent &event) {
    const std::vector<Ref> builders = orders->selected_units();
    const auto builds = [&](Ref unit) { return snapshot->match.task[size_t(unit.slot)] == Task::BUILD; };
    command.queue = event.shift || (event.from_touch && std::any_of(builders.begin(), builders.end(), builds));
    command.units = builders;
    const Verdict verdict = world->order(player, command);
    if (verdict.ok() && !event.shift) cancel();
    else if (verdict.ok()) begun = current.cells, goes_on = true, preview_changed.emit(current);
    else refresh(verdict.reason);
    orders->order_result.emit({verdict.ok(), verdict.reason, command.type});
}

int32_t Placement::anchor_at(Point screen) {
    if (!map || map->width <= 0) return -1;
    const std::optional<Vec2> ground = orders->ground(screen);
    if (!ground || !(ground->x >= 0 && ground->x < map->size_m && ground->z >= 0 && ground->z < map->size_m)) return -1;
    const Vec2 at{float(ground->x / MapData::CELL_METRES), float(ground->z / MapData::CELL_METRES)};
    const int32_t under = map->cell({int32_t(at.x), int32_t(at.z)});
    if (!active() || current.id == WALL) return under;
    const Asked now{int32_t(at.x * 2), int32_t(at.z * 2), snapshot ? snapshot->step : -1, centred, !pointer, current.id};
    if (asked != now) {
        asked = now;
        answer = fitted(at, under);
    }
    return answer;
}

static bool fits(const std::vector<Verdict> &ground) {
    return !ground.empty() && std::all_of(ground.begin(), ground.end(), [](Verdict v) { return v.ok(); });
}

GridPoint Placement::shape_at(int32_t cell) const {
    const std::vector<int32_t> cells = world->can_place(player, current.id, cell).cells;
    if (cells.empty()) return {1, 1};
    const auto next_row = std::find_if(cells.begin(), cells.end(), [&](int32_t c) { return c - cells[0] >= map->width; });
    const int32_t wide = int32_t(next_row - cells.begin());
    return {wide, std::max(1, int32_t(cells.size()) / wide)};
}

int32_t Placement::fitted(Vec2 at, int32_t under) {
    if (current.id == "gate")
        if (const int32_t gap = in_wall(under); gap >= 0) return gap;
    const GridPoint shape = shape_at(under);
    const auto along = [&](float pointed, int32_t length) {
        return std::clamp(int32_t(std::floor(pointed - float(length) / 2 + 0.5f)), 0, std::max(0, map->width - length));
    };
    const GridPoint corner{along(at.x, shape.x), along(at.z, shape.z)};
    if (centred) return map->cell(corner);
    const int32_t beside = against_own(corner, shape);
    return holds(beside) ? beside : nearest_place(corner, shape);
}

bool Placement::holds(int32_t cell) const {
    const PlacementVerdict said = world->can_place(player, current.id, cell);
    return fits(said.verdicts) && said.reason != "need_shore";
}

// Where it can stand near by. On a slanting shore, which is a stair of cells, few places fit; they are some cells away, or
// farther where woods or rock line the water. A finger can't aim at one cell. A mouse can: what it points at stays as it is.
int32_t Placement::nearest_place(GridPoint corner, GridPoint shape) {
    constexpr int32_t ALONG_SHORE = 12, BESIDE_FINGER = 2;
    const bool at_sea = content->buildings().row(current.id)["placement"].text() == "shore";
    const int32_t reach = at_sea ? ALONG_SHORE : pointer ? 0 : BESIDE_FINGER;
    std::vector<std::pair<int32_t, int32_t>> places;  // how far, and where
    for (int32_t z = std::max(0, corner.z - reach); z <= std::min(map->width - shape.z, corner.z + reach); ++z)
        for (int32_t x = std::max(0, corner.x - reach); x <= std::min(map->width - shape.x, corner.x + reach); ++x)
            if (!at_sea || map->shore_side({x, z}, shape) >= 0)  // else the match needn't be asked
                places.push_back({(x - corner.x) * (x - corner.x) + (z - corner.z) * (z - corner.z), map->cell({x, z})});
    std::sort(places.begin(), places.end());
    const auto found = std::find_if(places.begin(), places.end(), [&](const auto &place) { return holds(place.second); });
    return found == places.end() ? map->cell(corner) : found->second;
}

void Placement::find_own_cells() {
    if (snapshot && own_cells_of != snapshot->step) {
        own_cells_of = snapshot->step;
        own_cells.clear();
        const Buildings &b = snapshot->buildings;
        for (int32_t slot = 0; slot < b.count(); ++slot)
            if (b.alive[size_t(slot)] && b.owner[size_t(slot)] == player)
                for (const int32_t cell : b.cells(slot)) own_cells.insert(cell);
    }
}

// A gate takes the place of three pieces of wall, the middle one under the pointer if it can be. The ray through a drawn wall
// meets the ground in the cell behind it, so the neighbouring cells are tried, too.
int32_t Placement::in_wall(int32_t under) {
    find_own_cells();
    const GridPoint pointed{under % map->width, under / map->width};
    for (const GridPoint aside : {GridPoint{0, 0}, GridPoint{0, 1}, GridPoint{1, 0}, GridPoint{-1, 0}, GridPoint{0, -1}}) {
        const GridPoint piece{pointed.x + aside.x, pointed.z + aside.z};
        if (!map->inside(piece) || !own_cells.count(map->cell(piece))) continue;
        for (const GridPoint before : {GridPoint{1, 0}, GridPoint{0, 1}, GridPoint{0, 0}, GridPoint{2, 0}, GridPoint{0, 2}}) {
            const GridPoint first{piece.x - before.x, piece.z - before.z};
            if (!map->inside(first)) continue;
            const PlacementVerdict said = world->can_place(player, "gate", map->cell(first));
            const bool holds = contains(said.cells, map->cell(piece));
            if (holds && fits(said.verdicts)) return map->cell(first);
        }
        if (centred) break;
    }
    return -1;
}

// Up to one cell aside, where it touches the most of the player's own buildings and fits.
int32_t Placement::against_own(GridPoint corner, GridPoint shape) {
    find_own_cells();
    if (own_cells.empty()) return map->cell(corner);

    struct Place {
        int32_t touching, moved, cell;
    };
    std::vector<Place> places;
    for (int32_t dz = -1; dz <= 1; ++dz)
        for (int32_t dx = -1; dx <= 1; ++dx) {
            const GridPoint at{corner.x + dx, corner.z + dz};
            if (at.x < 0 || at.z < 0 || at.x + shape.x > map->width || at.z + shape.z > map->width) continue;
            const auto own = [&](int32_t x, int32_t z) { return map->inside({x, z}) && own_cells.count(map->cell({x, z})) ? 1 : 0; };
            int32_t touching = 0;
            for (int32_t x = at.x; x < at.x + shape.x; ++x) touching += own(x, at.z - 1) + own(x, at.z + shape.z);
            for (int32_t z = at.z; z < at.z + shape.z; ++z) touching += own(at.x - 1, z) + own(at.x + shape.x, z);
            if (touching > 0) places.push_back({touching, std::abs(dx) + std::abs(dz), map->cell(at)});
        }
    std::sort(places.begin(), places.end(), [](const Place &a, const Place &b) {
        return std::tie(b.touching, a.moved, a.cell) < std::tie(a.touching, b.moved, b.cell);
    });
    for (const Place &place : places)
        if (fits(world->can_place(player, current.id, place.cell).verdicts)) return place.cell;
    return map->cell(corner);
}

static int32_t count_of(const std::vector<Verdict> &verdicts) {
    return int32_t(std::count_if(verdicts.begin(), verdicts.end(), [](Verdict v) { return v.ok(); }));
}

void Placement::ask_plots(PlacementPreview &next) const {
    PlacementVerdict plots = world->granary_plots(player, next.cell);
    next.plot_valid_count = count_of(plots.verdicts);
    next.plot_reason = plots.reason;
    // Cells beyond the map's left or right edge are counted on to the other one: those aren't shown.
    const auto is_near = [&](int32_t cell) { return cell >= 0 && std::abs(cell % map->width - next.cell % map->width) < map->width / 2; };
    for (size_t i = 0; i < plots.cells.size(); ++i) {
        if (!is_near(plots.cells[i])) {
            plots.cells[i] = -1;
            continue;
        }
        const PlacementVerdict ground = world->can_place(player, "farm_plot", plots.cells[i]);
        for (size_t k = 0; k < ground.cells.size(); ++k)
            if (is_near(ground.cells[k])) next.plot_ground.push_back({ground.cells[k], ground.verdicts[k].ok(), plots.verdicts[i].ok()});
    }
    next.plot_cells = std::move(plots.cells);
    next.plot_verdicts = std::move(plots.verdicts);
}

void Placement::refresh(std::string_view order_reason) {
    PlacementPreview next;
    next.id = current.id, next.cell = current.cell, next.from = current.from;
    if (active() && (next.cell < 0 || !world)) {
        next.reason = "cannot_build_here";
    } else if (active()) {
        const bool wall = next.id == WALL;
        PlacementVerdict said = wall ? world->wall_cells(player, next.from >= 0 ? next.from : next.cell, next.cell)
                                     : world->can_place(player, next.id, next.cell);
        if (wall) next.cost = said.cost;
        next.ok = said.ok();
        next.reason = said.reason;
        next.cells = std::move(said.cells);
        next.verdicts = std::move(said.verdicts);
        next.verdicts.resize(next.cells.size(), {next.reason.empty() ? "cannot_build_here" : next.reason});
        next.valid_count = count_of(next.verdicts);
        if (next.reason.empty() && next.valid_count < int32_t(next.cells.size()))
            next.reason = std::find_if(next.verdicts.begin(), next.verdicts.end(), [](Verdict v) { return !v.ok(); })->reason;
        if (next.id == "granary") ask_plots(next);
    }
    if (active() && !order_reason.empty()) next.reason = order_reason;
    current = std::move(next);
    draw();
    preview_changed.emit(current);
}

std::vector<Placement::Square> Placement::squares() const {
    std::vector<Square> all;
    for (size_t i = 0; i < current.cells.size(); ++i) all.push_back({current.cells[i], current.verdicts[i].ok()});
    for (const PlacementPreview::PlotCell &plot : current.plot_ground) all.push_back({plot.cell, plot.plot_ok});
    return all;
}

Vec3 Placement::place_of(const Square &square) const {
    return on_ground(map->position(square.cell), 0.06 + (draws_squares ? 0.0 : double(map->height[size_t(square.cell)])));
}

std::vector<Point> Placement::ghost_screen(Camera &eye) const {
    std::vector<Point> points;
    for (const Square &square : squares())
        if (square.cell >= 0 && square.cell < map->cell_count()) points.push_back(eye.screen_of(place_of(square)));
    return points;
}

void Placement::draw() {
    const std::vector<Square> shown = draws_squares ? squares() : std::vector<Square>();
    if (!drawn && shown.empty()) return;
    if (!drawn) {
        auto material = std::make_shared<Material>("shaders/engine/plain");
        material->set("unshaded", true);
        material->blend = Material::Blend::MIX;
        Batch &batch = make<Batch>(Shapes::plane(0.92 * MapData::CELL_METRES, 0.92 * MapData::CELL_METRES), material);
        batch.shadow = Batch::Shadow::NONE;
        drawn = Weak<Batch>(&batch);
    }
    drawn->stream->rewrite();
    for (const Square &square : shown) {
        if (square.cell < 0 || square.cell >= map->cell_count()) continue;
        Transform place;
        place.origin = place_of(square);
        drawn->stream->add(place, square.ok ? Colour{0.12f, 0.85f, 0.25f, 0.65f} : Colour{0.95f, 0.12f, 0.08f, 0.65f});
    }
}
