#include "play/sim_adapter.h"

#include <algorithm>

#include "data/resource_names.h"
#include "engine/scene/tree.h"
#include "play/match.h"
#include "player/device.h"
#include "sim/buildings/building_questions.h"
#include "sim/buildings/standing.h"
#include "ui/data/selection_card.h"
#include "ui/data/terrain_image.h"
#include "ui/texts/strings.h"

static bool is_wild(const SeatEntry &seat) { return seat.kind == "wild"; }

MatchDriver *SimAdapter::driver() const { return &match; }
std::shared_ptr<const Content> SimAdapter::content() const { return match.content; }
int32_t SimAdapter::player() const { return match.local_player; }

std::string_view SimAdapter::unit_glyph(std::string_view unit_id) const {
    const Content::Table &units = match.content->units();
    return CardWriter::unit_glyph(units.row(unit_id));
}

Colour SimAdapter::colour_of(int32_t seat) const {
    return Palette::at(match.view ? match.view->palette : Palette::NORMAL, now->match.players[size_t(seat)].colour);
}

int32_t SimAdapter::end_age() const { return match.settings.end_age; }

void SimAdapter::set_snapshot(const SnapshotPtr &snapshot) {
    now = snapshot;
    const size_t seat = size_t(player());
    if (seat < now->match.sight_revision.size()) {
        const int32_t revision = now->match.sight_revision[seat];
        if (!terrain || (revision != sight_revision && now->step - terrain_drawn >= TERRAIN_STEPS)) {
            terrain = std::make_shared<Image>(terrain_image(match.map, *now, player()));
            sight_revision = revision;
            terrain_drawn = now->step;
        }
    }
    const Vec2 home = seat < match.map.starts.size() ? match.map.starts[seat] : Vec2{};
    if (now->step >= reason_until) last_reason.clear();
    if (const std::string reason = notices.consume(*now, player(), home, *match.content); !reason.empty() && match.menu == Match::Menu::NONE)
        refused(reason);
}

void SimAdapter::refused(std::string_view reason) {
    last_reason = reason;
    reason_until = now->step + Notices::NOTICE_STEPS;
}

// A granary whose fields are all taken looks like any other: who is sent there would stand about.
void SimAdapter::count_farmers(SelectionCard &card) const {
    std::vector<Ref> chosen = match.orders->selection().also;
    chosen.push_back(match.orders->selection().building);
    const Buildings &b = now->buildings;
    for (const Ref granary : chosen) {
        if (!stands(b, granary) || !b.finished(granary.slot) || b.owner[size_t(granary.slot)] != player()) continue;
        const BuildingQuestions::Farmers farmers = BuildingQuestions::farmers(*match.world, granary.slot);
        card.workers += farmers.now, card.capacity += farmers.room;
    }
}

SelectionCard SimAdapter::card() const {
    SelectionCard card = CardWriter(*now, *match.content, player(), end_age()).card(match.orders->selection());
    if (card.name == "granary") count_farmers(card);
    const std::vector<Ref> own = match.orders->selected_units();
    if (card.kind != SelectionCard::Kind::UNIT || own.empty()) return card;
    // What the side's improvements make of this kind.
    using Of = UnitImprovements;
    const Of::Stats stats = match.world->unit_improvements.effective_stats(*match.world, player(), card.name);
    if (stats.known) card.stats = {stats.effective[Of::ATTACK], stats.effective[Of::ARMOUR], stats.effective[Of::RANGE], stats.effective[Of::SPEED]};
    return card;
}

std::optional<HudScoreClock> SimAdapter::score_clock() const {
    const int64_t minutes = MatchSettings::score_minutes(match.settings.victory);
    if (minutes <= 0) return {};
    const MatchState &m = now->match;
    const World &world = *match.world;
    const int32_t seats = int32_t(m.players.size());
    const std::vector<AgeState::Worth> worth = AgeState::building_parts(*match.content, now->buildings, seats);
    const auto score = [&](int32_t seat) {
        double stock = worth[size_t(seat)].pieces;
        for (int32_t r = 0; r < RESOURCES; ++r) stock += double(m.resources[size_t(seat * RESOURCES + r)]);
        return AgeState::score_of(m.age[size_t(seat)], m.population[size_t(seat)], worth[size_t(seat)].buildings, stock);
    };
    const auto plays = [&](int32_t seat) { return !m.out[size_t(seat)] && !is_wild(m.players[size_t(seat)]); };
    const auto team_score = [&](int32_t of) {
        int64_t sum = 0;
        for (int32_t seat = 0; seat < seats; ++seat)
            if (plays(seat) && !world.hostile(of, seat)) sum += score(seat);
        return sum;
    };
    HudScoreClock clock;
    clock.left = std::max<int64_t>(0, minutes * 600 - now->step) / 10;
    clock.own = team_score(player());
    for (int32_t seat = 0; seat < seats; ++seat)
        if (plays(seat) && world.hostile(player(), seat)) clock.best_other = std::max(clock.best_other, team_score(seat));
    return clock;
}

std::optional<HudTribute> SimAdapter::tribute() const {
    const MatchState &m = now->match;
    if (size_t(player()) >= m.players.size() || m.out[size_t(player())]) return {};
    HudTribute card;
    for (int32_t seat = 0; seat < int32_t(m.players.size()); ++seat)
        if (seat != player() && !m.out[size_t(seat)] && !is_wild(m.players[size_t(seat)]))
            card.seats.push_back({seat, colour_of(seat), !match.world->hostile(player(), seat)});
    if (card.seats.empty()) return {};
    card.open = tribute_open;
    card.fee = match.content->source["economy"]["tribute_fee"].number();
    return card;
}

HudImprovements SimAdapter::improvements() const {
    HudImprovements shown;
    const World &world = *match.world;
    const UnitImprovements &rules = world.unit_improvements;
    if (!UnitImprovements::enabled(world)) return shown;
    shown.attributes.assign(std::begin(UnitImprovements::NAMES), std::end(UnitImprovements::NAMES));
    shown.max_points = UnitImprovements::max_points(world);
    const Ref building = match.orders->selection().building;
    if (!stands(now->buildings, building) || now->buildings.owner[size_t(building.slot)] != player()) return shown;

    const Content::Table &units = match.content->units();
    const Buildings &b = now->buildings;
    const int32_t type = b.type[size_t(building.slot)];
    for (int32_t kind = 0; kind < units.count(); ++kind) {
        const std::string &id = units.ids[size_t(kind)];
        const bool trained = type >= 0 && units.text(kind, "building") == match.content->buildings().ids[size_t(type)];
        const int32_t spent = kind < rules.unit_count ? rules.spent(player(), kind) : 0;
        if (!trained && spent == 0) continue;
        const UnitImprovements::Stats stats = rules.effective_stats(world, player(), id);
        if (spent > 0) shown.points.push_back({id, stats.points});
        if (!trained) continue;
        const CommandEntry plan = rules.plan(world, player(), id);
        shown.types.push_back({id, stats.base, stats.effective, stats.points, spent, shown.max_points, std::string(plan.reason)});
    }
    // The card tells of the first one: that shall be a kind of today.
    std::stable_partition(shown.types.begin(), shown.types.end(),
                          [&](const HudImprovements::Type &kind) { return world.api.unit_trainable(world, player(), kind.id).empty(); });
    for (const UnitImprovements::Queued &entry : rules.queued(world, player()))
        shown.queue.push_back({units.ids[size_t(entry.kind)], UnitImprovements::NAMES[entry.attribute], entry.paid, entry.remaining});
    return shown;
}

PlacementPreview SimAdapter::placement_display() const {
    if (placement_preview.is_idle()) return {};
    PlacementPreview shown = placement_preview;
    if (shown.cost != Price{}) return shown;
    Command build;
    build.type = shown.id == Placement::WALL ? Action::WALL : Action::BUILD;  // of a wall not yet begun: one piece
    build.id = shown.id;
    build.cell = int64_t(shown.cell);
    shown.cost = match.orders->entry(build).cost;
    return shown;
}

// A button that still waits for its place, or for a yes, stays lit.
void SimAdapter::show_awaited(HudSnapshot &s) const {
    const std::optional<Action> awaited = match.orders->awaited();
    for (HudCommand &order : s.orders)
        if (!order.blank && awaited == order.request.entry.type) order.chosen = true, s.awaits = "await_" + std::string(name_of(*awaited));
    if (s.placement.is_idle()) return;
    const bool wall = s.placement.id == Placement::WALL;
    if (s.awaits.empty())  // who is asked whether somebody shall die has to read that
        s.awaits = !wall ? "await_build" : s.fingers ? "await_wall_touch" : "await_wall";
    for (HudCommand &cell : s.commands)
        if (cell.request.entry.type == (wall ? Action::WALL : Action::BUILD) && (wall || cell.id == s.placement.id)) cell.chosen = true;
}

HudSnapshotPtr SimAdapter::snapshot() {
    const MatchState &m = now->match;
    const size_t seat = size_t(player());
    const Selection &chosen = match.orders->selection();
    const bool commands = !chosen.units.empty() || chosen.has_building();
    grid.build({chosen, commands ? match.orders->commands() : std::vector<CommandEntry>(), *match.world, *now, player(), match.orders->formation});

    auto made = std::make_shared<HudSnapshot>();
    HudSnapshot &s = *made;
    s.real_adapter = true;
    s.step = now->step;
    s.game_seconds = now->step / 10;
    for (size_t r = 0; r < RESOURCES; ++r)
        s.resources[r] = {RESOURCE_NAMES[r], double(m.resources[seat * RESOURCES + r]), m.citizens_per_resource[seat * RESOURCES + r]};
    if (m.age[seat] >= 0 && m.age[seat] < match.content->ages().count()) s.age = match.content->ages().ids[size_t(m.age[seat])];
    s.age_progress = std::max(0.0, double(m.advance_progress[seat]));
    s.population = m.population[seat];
    s.population_limit = m.population_limit[seat];
    s.in_training = match.world->structures.queues.reserved(*match.world, player());
    s.idle_citizens = m.idle_citizens[seat];
    s.idle_soldiers = m.idle_soldiers[seat];
    s.team_color = colour_of(player());
    s.score_clock = score_clock();

    s.selection = card();
    if (grid.awaits_upgrade) s.selection.hint = "production_hint_upgrade";
    if (grid.locked) s.selection.rally_text = Strings::text("gate_locked");
    s.improvements = improvements();
    s.commands = grid.commands;
    s.orders = grid.orders;
    s.advance = grid.advance;
    s.tabs = grid.tabs;
    s.tab = grid.tab;
    s.page = grid.page;

    s.minimap.terrain = terrain;
    s.minimap.map = &match.map;
    s.minimap.completed = now;
    s.minimap.player = player();
    for (int32_t i = 0; i < int32_t(m.players.size()); ++i) s.minimap.colours.push_back(colour_of(i));
    s.minimap.camera = &match.presentation.projection();
    s.minimap.fortress_kind = match.content->buildings().index_of("fortress");
    s.minimap.pings = notices.pings();
    s.notifications = notices.notices();
    if (match.tree() && Device::prefers_touch(match.tree()->window)) {
        s.fingers.emplace().adds = match.orders->finger_adds;
        s.fingers->keys = Device::has_keys();
        for (int32_t i = 0; i < HudFingers::GROUPS; ++i) s.fingers->groups[size_t(i)] = match.orders->group_size(i + 1);
    }
    s.placement = placement_display();
    show_awaited(s);
    s.reason = last_reason;
    s.tribute = tribute();

    s.menu = match.menu;
    s.paused = match.paused;
    s.winner = m.winner;
    s.out = m.out[seat] != 0;
    s.fixture = match.parameter("ui_fixture");
    return made;
}

Value SimAdapter::terrain_at(int32_t cell) const { return TerrainQuestions::cell(*match.world, player(), cell); }
TerrainQuestions::Answer SimAdapter::terrain_step(int32_t from, int32_t to) const { return TerrainQuestions::step(*match.world, player(), from, to); }
TerrainQuestions::Answer SimAdapter::terrain_question(int32_t from, int32_t to) const {
    return TerrainQuestions::route(*match.world, player(), from, to);
}
Value SimAdapter::height_contract() const { return TerrainQuestions::height_contract(*match.world); }

Value::Dict SimAdapter::test_metrics() const {
    Value::List units, health, target;
    int64_t citizens = 0;
    for (const Ref unit : match.orders->selected_units()) {
        const Value &row = match.content->units().row(now->type[size_t(unit.slot)]);
        const double most = row["hit_points"].number(1.0);
        const Vec2 at = now->position(unit.slot) / match.map.size_m;
        if (units.empty()) target = {double(at.x), double(at.z)};
        units.push_back(Value::Dict{{"slot", unit.slot}, {"generation", unit.generation}});
        health.push_back(Value::Dict{{"slot", unit.slot}, {"generation", unit.generation},
                                     {"hp", double(now->health_fraction[size_t(unit.slot)]) * most}, {"max_hp", most}});
        citizens += row["role"].text() == "citizen";
    }
    Value::List improved;
    for (const HudImprovements::Type &type : improvements().types) improved.push_back(Value::Dict{{"id", type.id}, {"spent", type.spent}});
    constexpr const char *MENUS[] = {"", "start", "pause", "end"};
    return {{"attempts", attempts},
            {"last_action", attempts == 0 ? "" : std::string(name_of(last_action))},
            {"last_result", Value::Dict{{"ok", last_result.ok}, {"reason", last_result.reason}, {"presentation_only", last_result.presentation_only}}},
            {"reason", last_reason},
            {"reason_text", last_reason.empty() ? "" : Strings::text(last_reason)},
            {"selected_owned_units", units},
            {"selected_hp", health},
            {"selected_citizens", citizens},
            {"minimap_move_target", target},
            {"page", grid.page},
            {"menu", MENUS[size_t(match.menu)]},
            {"improvements", improved},
            {"winner", now->match.winner},
            {"out", int64_t(now->match.out[size_t(player())])}};
}
