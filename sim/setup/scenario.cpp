/*
 * Plays a match from a document and reports it as lines of named values. run() calls set_up(),
 * which checks the document, makes the world and places things, and then goes step by step:
 * orders, saves, the step itself, a snapshot, watch(). Verdicts, events, watches and digests all
 * go through line(), which tells them on and compares each with what the document expects. A
 * mistake in the document is thrown as a Fault and comes back from run() as text; unmet
 * expectations come back the same way at the end.
 */
#include "sim/setup/scenario.h"

#include <algorithm>
#include <cmath>

#include "ai/match_rivals.h"
#include "data/lists.h"
#include "data/resource_names.h"
#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "sim/buildings/footprint.h"
#include "sim/setup/match_factory.h"

// A missing key simply reads as null, so a misspelt one would have no effect and nobody would
// notice. This makes it a fault.
void Scenario::only(const Value &value, const char *what, std::initializer_list<const char *> keys) {
    for (const Value::Entry &entry : value.dict())
        if (std::find_if(keys.begin(), keys.end(), [&](const char *key) { return entry.key == key; }) == keys.end())
            throw Fault{std::string(what) + " has no key \"" + entry.key + "\""};
}

// Equal but for a rounding error; null expects nothing.
static bool holds(const Value &told, const Value &expected) {
    // Numbers may differ by less than 0.001. Lists need the same length and are compared item by
    // item with the same tolerance; anything else, objects included, must be equal.
    if (expected.is_null()) return true;
    if (expected.is_number()) return told.is_number() && std::fabs(told.number() - expected.number()) < 0.001;
    if (!expected.is<Value::List>()) return told == expected;
    return std::equal(told.list().begin(), told.list().end(), expected.list().begin(), expected.list().end(), holds);
}

void Scenario::line(const char *kind, Value::Dict more) {
    // The step is 0 as long as there is no world. An entry of `more` called "step" or "kind" would
    // overwrite the one set here.
    Value::Dict all{{"step", world ? world->step_index : 0}, {"kind", kind}};
    for (Value::Entry &entry : more) all[entry.key] = std::move(entry.value);
    if (!expectations.empty()) {
        const Value told = *parse_json(write_json(all));  // columns become lists, as in the document
        for (Expectation &expected : expectations) {
            const Value::Dict &part = expected.part.dict();
            // Counts the keys that agree. The key has to be in the line even where null is
            // expected, so null means: there, with whatever value.
            const size_t held = size_t(std::count_if(part.begin(), part.end(), [&](const Value::Entry &entry) {
                return told.dict().contains(entry.key) && holds(told[entry.key], entry.value);
            }));
            // Only a better line replaces the nearest one, so of several equally near the first is
            // kept. An expectation of four keys is met once a single line holds all four; matches
            // from different lines don't add up.
            if (held > expected.held) expected.held = held, expected.nearest = told;
        }
    }
    tell(all);
}

std::string Scenario::disappointed() const {
    std::string all;
    // Falling short by one key is enough to be listed. If no line shared a key with the
    // expectation, the nearest is still null.
    for (const Expectation &expected : expectations)
        if (expected.held < expected.part.dict().size())
            all += (all.empty() ? "" : "\n") + std::string("expected ") + write_json(expected.part) + ", nearest came " +
                   write_json(expected.nearest);
    return all;
}

namespace {

Vec2 point_of(const Value &value) { return {float(value.at(0).number()), float(value.at(1).number())}; }

uint8_t site_kind(const Value &name) {
    // The place in this list is the number that goes into the map's resource_kind, so the order
    // must follow MapData's. An unknown name gives 255.
    static constexpr const char *KINDS[] = {"forage", "herd", "fish", "stone", "gold", "iron"};
    for (uint8_t i = 0; i < 6; ++i)
        if (name.text() == KINDS[i]) return i;
    return 255;
}

template <class Column> Value entry_of(const Column &column, size_t i) {
    // A column may be shorter than the number of slots; the missing entry reads as null.
    if (i >= column.size()) return Value();
    using Item = std::remove_cvref_t<decltype(column[i])>;
    if constexpr (std::is_same_v<Item, Vec2>) return column[i];
    else if constexpr (std::is_floating_point_v<Item>) return double(column[i]);
    else return int64_t(column[i]);
}

// Neither a building nor a unit stands there.
bool free_ground(const World &w, int32_t cell) {
    // The occupancy knows buildings, but not units, so the living ones are compared cell by cell.
    if (w.topology.occupancy[size_t(cell)] > 0) return false;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.cell_at(w.position(i)) == cell) return false;
    return true;
}

}  // namespace

// Builds a grass map from the document, without the map generator. Everything is level at first;
// "cells" and "height" then paint rectangles over it, and a later row covers an earlier one.
MapData flat_map(const Value &map) {
    MapData result;
    result.width = int32_t(map["flat"].integer(128));
    result.size_m = result.width * MapData::CELL_METRES;
    const size_t cells = size_t(result.width) * size_t(result.width);
    result.height.assign(cells, 4.0f);
    result.terrain.assign(cells, MapData::GRASS);
    result.map_type = "flat";
    for (const Value &start : map["starts"].list()) result.starts.push_back(point_of(start));
    // Without starts there are two, at a quarter and at three quarters of the diagonal. set_up()
    // takes the number of sides from them if the settings name none.
    if (result.starts.empty()) {
        const float far = float(result.size_m);
        result.starts = {{far / 4, far / 4}, {far * 3 / 4, far * 3 / 4}};
    }
    // A row is a value followed by the first column and row and the last column and row, both ends
    // included: columns 2 to 4 in row 3 are three cells. What lies outside the map is left out, so
    // a rectangle may hang over the edge.
    const auto rectangle = [&](const Value &row, auto &&set) {
        for (int64_t z = row.at(2).integer(); z <= row.at(4).integer(); ++z)
            for (int64_t x = row.at(1).integer(); x <= row.at(3).integer(); ++x)
                if (result.inside({int32_t(x), int32_t(z)})) set(size_t(z * result.width + x));
    };
    for (const Value &row : map["cells"].list())
        rectangle(row, [&](size_t cell) { result.terrain[cell] = uint8_t(row.at(0).integer()); });
    for (const Value &row : map["height"].list())
        rectangle(row, [&](size_t cell) { result.height[cell] = float(row.at(0).number()); });
    // A site is a kind, a place in metres and an amount, unlike the rows above, which count in
    // cells.
    for (const Value &row : map["sites"].list()) {
        result.resource_kind.push_back(site_kind(row.at(0)));
        result.resource_position.push_back({float(row.at(1).number()), float(row.at(2).number())});
        result.resource_amount.push_back(int32_t(row.at(3).number()));
    }
    result.sync_metadata(int32_t(result.starts.size()), "Flat");
    return result;
}

void Scenario::set_up() {
    // Checks the document before anything is built from it. The order matters throughout: the
    // match must be valid before a world is made, and the world must exist before stock, placed
    // things and rivals.
    if (!document.is<Value::Dict>()) throw Fault{"a scenario is an object: {...}"};
    only(document, "the scenario",
         {"map", "settings", "bare", "stock", "place", "orders", "steps", "slice", "save", "load", "watch", "events",
          "digest", "parts", "about", "rivals", "expect"});
    // Gathered before the first line can be told, or that line would escape comparison.
    for (const Value &part : document["expect"].list()) expectations.push_back({part, 0, Value()});
    for (const Value &kind : document["events"].list()) {
        bool known = false;
        std::string names;
        // Runs over the event kinds up to HIT, which has to stay the last one; a kind behind it
        // would be refused here as unknown.
        for (size_t i = 0; i <= size_t(EventKind::HIT); ++i) {
            const std::string name(name_of(EventKind(i)));
            known = known || name == kind.text();
            names += " " + name;
        }
        if (!known) throw Fault{"no event is called \"" + kind.text() + "\", but these are:" + names};
    }
    const Value &map = document["map"], &asked = document["settings"];
    only(asked, "settings",
         {"sides", "seed", "human", "humans", "start_age", "end_age", "reveal", "wildlife", "levels", "rival_level", "teams",
          "team_places", "victory", "population_cap", "resource_level", "colours", "landscape", "personalities"});
    const std::shared_ptr<const Content> &content = Content::shipped();
    Value::Dict wanted = asked.dict();
    // Ages may be given by name, and become their index in the ladder. A name that the ladder
    // lacks becomes a negative index, which validate() refuses as outside the range.
    for (const char *age : {"start_age", "end_age"})
        if (const std::string &id = asked[age].text(); !id.empty()) wanted[age] = int64_t(content->ages().index_of(id));
    // A scenario may use the whole ladder unless told otherwise, where MatchSettings by itself
    // ends at age 2.
    if (!wanted.contains("end_age")) wanted["end_age"] = int64_t(content->ages().count() - 1);

    const bool flat = map.dict().contains("flat");
    MapData ground;
    if (flat) {
        only(map, "the map", {"flat", "starts", "cells", "sites", "height"});
        // Checked before flat_map(), which takes the square of the width as the number of cells.
        if (map["flat"].integer() < 1) throw Fault{"\"flat\" is the map's width in cells"};
        ground = flat_map(map);
        if (const std::string fault = ground.fault(); !fault.empty()) throw Fault{"the map has " + fault};
        if (!wanted.contains("sides")) wanted["sides"] = int64_t(ground.starts.size());
    } else {
        only(map, "the map", {"kind", "size", "seed", "version"});
        wanted["map"] = map["kind"].text("continental");
        wanted["size"] = map["size"].integer(384);
        // The map's seed also serves the match when the settings give none. If both are given, the
        // match keeps its own and only the map is made from the other.
        if (!wanted.contains("seed") && !map["seed"].is_null()) wanted["seed"] = map["seed"];
        if (!map["version"].is_null()) wanted["map_version"] = map["version"];
    }
    // Goes through the same two steps as a match from elsewhere, so a scenario can't play settings
    // that the game would refuse.
    const MatchSettings match = MatchSettings::normalised(wanted);
    if (const std::string_view reason = match.validate(content->ages().count()).reason; !reason.empty())
        throw Fault{"the game refuses such a match: " + std::string(reason)};
    if (flat) {
        ground.landscape = match.landscape;
    } else {
        MatchSettings of_map = match;  // it may have a seed of its own
        of_map.seed = map["seed"].integer(match.seed);
        std::optional<MapData> made = make_map(of_map);
        if (!made) throw Fault{"no such map: " + match.map};
        ground = std::move(*made);
    }
    WorldSettings settings = world_settings(match, content);
    settings.bare = document["bare"].boolean();
    world = World::create(ground, settings);
    // Setup::configure() turns conquest on for bare matches as well, so it can be turned off only
    // after the world is made.
    if (settings.bare) world->progression.conquest_enabled = false;  // nobody has a town to lose

    for (const Value::Entry &side : document["stock"].dict()) {
        const int32_t player = std::atoi(side.key.c_str());
        only(side.value, "stock", {"food", "wood", "stone", "gold", "iron"});
        // atoi() alone would take "x" for 0 and "1x" for 1. Writing the number back and comparing
        // refuses both, and "01" too.
        if (std::to_string(player) != side.key || player < 0 || player >= world->player_count) throw Fault{"no side " + side.key};
        for (int32_t r = 0; r < RESOURCES; ++r)
            if (const Value &amount = side.value[RESOURCE_NAMES[r]]; !amount.is_null())
                world->match_state.resources[player * RESOURCES + r] = float(amount.number());
    }
    for (const Value &thing : document["place"].list()) place(thing);
    // Rivals join after the stock and the placed things, so these are there when they first meet
    // the world.
    if (document["rivals"].boolean()) {
        rivals = std::make_shared<MatchRivals>();
        rivals->join(*world, match);
    }
    // People and homes are counted in each step; orders before the first need them too.
    world->economy.begin(*world);
    // Setup had counted already, but before the document's own things were placed. The sight is
    // refreshed below for the same reason.
    while (!world->economy.prepare(*world, 128)) {}
    world->economy.recount(*world);
    world->fog.refresh(*world);
}

void Scenario::place(const Value &thing) {
    only(thing, "a placed thing", {"unit", "building", "owner", "at", "cell", "facing", "count", "name", "progress", "health"});
    const int32_t player = int32_t(thing["owner"].integer());
    if (player < 0 || player >= world->player_count) throw Fault{"no side " + std::to_string(player)};
    const bool building = thing.dict().contains("building");
    std::vector<Ref> made = building ? std::vector<Ref>{place_building(thing, player)} : place_units(thing, player);
    // A name stands for all units of one entry, and using it again replaces the earlier ones.
    // Whether it means a building is kept apart, because resolved() has to say so in a command.
    if (const std::string &name = thing["name"].text(); !name.empty()) {
        names[name] = std::move(made);
        are_buildings[name] = building;
    }
}

Ref Scenario::place_building(const Value &thing, int32_t player) {
    World &w = *world;
    const Content::Table &kinds = w.content().buildings();
    const std::string &id = thing["building"].text();
    if (kinds.index_of(id) < 0) throw Fault{"unknown building \"" + id + "\""};
    const GridPoint size = cells_of(kinds.row(id));
    // A missing cell reads as -1 and is refused with those off the map. The sums stay in 64 bits,
    // so a huge number is caught here before it is narrowed.
    const int64_t column = thing["cell"].at(0).integer(-1), row = thing["cell"].at(1).integer(-1);
    if (column < 0 || row < 0 || column + size.x > w.width || row + size.z > w.width)
        throw Fault{"\"" + id + "\" stands on no cell of the map"};
    const int32_t corner = int32_t(row * w.width + column);
    for (const int32_t cell : footprint_at(corner, size, w.width))
        if (!free_ground(w, cell))
            throw Fault{"\"" + id + "\" needs free ground at column " + std::to_string(column) + ", row " + std::to_string(row)};
    const int32_t slot = w.add_content_building(player, id, corner);
    Buildings &b = w.building_state;
    // A cell is 2 metres wide, so the middle of n cells lies n - 1 metres from the centre of the
    // first: 3 metres for a building 4 cells wide.
    b.position[slot] = w.centre(corner) + Vec2{float(size.x - 1), float(size.z - 1)};
    b.look[slot] = w.match_state.age[player];
    // Without "progress" the building is finished; without "health" it keeps what it was created
    // with.
    b.progress[slot] = float(thing["progress"].number(1.0));
    b.health[slot] = float(thing["health"].number(b.health[slot]));
    return {slot, 1};
}

// More than one stand in a square round the place, a cell apart.
std::vector<Ref> Scenario::place_units(const Value &thing, int32_t player) {
    World &w = *world;
    const std::string &id = thing["unit"].text();
    const int32_t kind = w.content().units().index_of(id);
    if (kind < 0) throw Fault{"unknown unit \"" + id + "\""};
    const Vec2 at = point_of(thing["at"]);
    const int64_t count = thing["count"].integer(1);
    // The side of the smallest square that holds them all: 4 units need 2, 5 need 3.
    int64_t across = 1;
    while (across * across < count) ++across;
    std::vector<Ref> made;
    for (int64_t i = 0; i < count; ++i) {
        const float side = float(across - 1);
        // Steps of 2 metres, shifted by half the width so that the square lies round the place.
        // Four units stand 1 metre off it in both directions; for five the columns are at -2, 0
        // and 2 and the last row stays empty.
        const Vec2 spot = count == 1 ? at : at + Vec2{float(i % across) * 2 - side, float(i / across) * 2 - side};
        if (!w.on_map(spot)) throw Fault{"\"" + id + "\" stands off the map"};
        // The kind decides which ground must be open. Units stand exactly where they are told to:
        // a closed place is a fault, and no nearby one is looked for.
        const Domain domain = w.sky.kind_is_plane(w, kind) ? AIR : w.sea.ship_kind(w, kind) ? WATER : LAND;
        if (!w.sea.open_at(w, domain, spot, player))
            throw Fault{"\"" + id + "\" can't stand at " + write_json(spot) + ": the ground is closed to it"};
        // Spawns the very kind that was named, without the step up to the age's best that settle()
        // makes.
        const int32_t slot = w.spawn(player, kind, spot);
        w.facing[slot] = float(thing["facing"].number());
        if (const Value &health = thing["health"]; !health.is_null()) w.health[slot] = float(health.number());
        made.push_back(w.ref(slot));
    }
    return made;
}

const std::vector<Ref> &Scenario::named(const std::string &name) const {
    // Drops the first character unseen, so callers must pass the name with its "@".
    const std::vector<Ref> *found = names.find(name.substr(1));
    if (!found) throw Fault{"nothing is named \"" + name + "\""};
    return *found;
}

// Replaces names in a command by references to what was placed. Values without a name go through
// as they are.
Value Scenario::resolved(const Value &value, bool point) const {
    if (const Value::List *list = value.as<Value::List>()) {
        // Two numbers are a point only under a key that expects one; elsewhere they stay a list.
        if (point && list->size() == 2) return point_of(value);
        Value::List result;
        for (const Value &item : *list) {
            // Items are resolved without the point rule, so a pair inside a list remains a list.
            if (!item.text().starts_with("@")) {
                result.push_back(resolved(item, false));
                continue;
            }
            for (const Ref ref : named(item.text()))  // a group stands for all of its units
                result.push_back(Value::Dict{{"slot", int64_t(ref.slot)}, {"generation", int64_t(ref.generation)}});
        }
        return result;
    }
    if (!value.text().starts_with("@")) return value;
    // Outside a list a name can stand for one thing only, so the first unit of a group is taken.
    // Here the reference also says whether it is a building, which those in lists don't.
    const Ref ref = named(value.text()).front();
    return Value::Dict{{"kind", are_buildings.get(value.text().substr(1)) ? "building" : "unit"},
                       {"slot", int64_t(ref.slot)},
                       {"generation", int64_t(ref.generation)}};
}

void Scenario::give_orders(int64_t step) {
    for (const Value &order : document["orders"].list()) {
        if (order["step"].integer() != step) continue;
        only(order, "an order", {"step", "player", "command"});
        Value::Dict command;
        for (const Value::Entry &entry : order["command"].dict()) {
            command[entry.key] = resolved(entry.value, entry.key == "position" || entry.key == "facing");
            // Parsing drops a key that no order has: a misspelt one is gone afterwards.
            const Value known = Command::parse(Value::Dict{{entry.key, entry.value}}).to_value();
            if (!known.dict().contains(entry.key) && entry.key != "queue" && entry.key != "run")
                throw Fault{"a command has no key \"" + entry.key + "\""};
        }
        const int32_t player = int32_t(order["player"].integer());
        const Verdict verdict = world->order(player, Command::parse(command));
        // A refused order is no fault of the scenario: its verdict and reason are told, and can be
        // expected like any other line.
        line("verdict", {{"player", int64_t(player)}, {"type", command["type"]}, {"ok", verdict.ok()}, {"reason", verdict.reason}});
    }
}

bool Scenario::due(const Value &row, int64_t step) const {
    // The test for a positive number comes first, since a missing "every" would otherwise divide
    // by 0. With "every" at 50 the row is due at 50, 100 and so on, and "steps" can add single
    // ones.
    if (const int64_t every = row["every"].integer(); every > 0 && step % every == 0) return true;
    return contains(row["steps"].list(), Value(step));
}

void Scenario::watch_units(const Value &row) {
    const World &w = *world;
    for (const Value &name : row["units"].list()) {
        for (const Ref unit : named(name.text())) {
            Value::Dict columns{{"name", name.text().substr(1)}, {"slot", int64_t(unit.slot)}};
            const size_t i = size_t(unit.slot);
            // A reference outlives its unit, and the slot may belong to another by then. Such a
            // unit is still told, with "lives" false and null in the columns asked for.
            const bool lives = MatchApi::valid_ref(w, unit);
            columns["lives"] = lives;
            for (const Value &column : row["columns"].list()) {
                const std::string &key = column.text();
                Value found;
                bool known = false;
                // Compares the wanted name with each member that a state class lists. Only columns
                // of numbers, enums or points count; a member of another type under that name is
                // passed over and ends in the fault below.
                const auto look = [&](const char *member, const auto &values) {
                    if (key != member) return;
                    using Column = std::remove_cvref_t<decltype(values)>;
                    if constexpr (requires { values[i]; values.size(); } && !std::is_same_v<Column, std::string>) {
                        using Item = std::remove_cvref_t<decltype(values[i])>;
                        if constexpr (std::is_arithmetic_v<Item> || std::is_enum_v<Item> || std::is_same_v<Item, Vec2>) {
                            found = entry_of(values, i);
                            known = true;
                        }
                    }
                };
                World::members(w, look);
                // The classes are asked in this order until one has the column, so of two with the
                // same name the first is shown.
                if (!known) MatchState::members(w.match_state, look);
                if (!known) Movement::members(w.movement, look);
                if (!known) MovementState::members(w.movement.motion, look);
                if (!known) Standstill::members(w.standstill, look);
                if (!known) Economy::members(w.economy, look);
                if (!known) CombatState::members(w.combat_state, look);
                if (!known) throw Fault{"units have no column \"" + key + "\""};
                columns[key] = lives ? found : Value();
            }
            line("watch", std::move(columns));
        }
    }
}

void Scenario::watch_buildings() {
    const World &w = *world;
    const Buildings &b = w.building_state;
    // Goes over every slot, destroyed buildings included, which is why "alive" is among the
    // values.
    for (int32_t i = 0; i < b.count(); ++i) {
        Value::List queue;
        // A queue is filled from the front: the first empty place ends it, and what lies behind
        // isn't shown.
        for (int32_t q = 0; q < QUEUE_LENGTH && b.queue_kind[i * QUEUE_LENGTH + q] != QueueKind::EMPTY; ++q)
            queue.push_back(Value::List{int64_t(b.queue_kind[i * QUEUE_LENGTH + q]), int64_t(b.queue_type[i * QUEUE_LENGTH + q]),
                                        double(b.queue_progress[i * QUEUE_LENGTH + q])});
        line("watch", {{"building", int64_t(i)},
                       {"id", b.type[i] < 0 ? std::string() : w.content().buildings().ids[b.type[i]]},
                       {"alive", int64_t(b.alive[i])},
                       {"owner", int64_t(b.owner[i])},
                       {"cell", Value::List{int64_t(b.cell[i] % w.width), int64_t(b.cell[i] / w.width)}},
                       {"health", double(b.health[i])},
                       {"progress", double(b.progress[i])},
                       {"look", int64_t(b.look[i])},
                       {"sheltering", int64_t(b.sheltering[i])},
                       {"moved_in", int64_t(b.moved_in[i])},
                       {"queue", std::move(queue)}});
    }
}

void Scenario::watch_sides() {
    const World &w = *world;
    const MatchState &m = w.match_state;
    for (int32_t p = 0; p < w.player_count; ++p) {
        // The stocks of all sides lie in one column, RESOURCES entries for each, so this cuts out
        // side p's.
        Value::Floats stock(m.resources.begin() + p * RESOURCES, m.resources.begin() + (p + 1) * RESOURCES);
        line("watch", {{"side", int64_t(p)},
                       {"resources", std::move(stock)},
                       {"population", int64_t(m.population[p])},
                       {"population_limit", int64_t(m.population_limit[p])},
                       {"age", int64_t(m.age[p])},
                       {"advance_progress", double(m.advance_progress[p])},
                       {"idle_citizens", int64_t(m.idle_citizens[p])},
                       {"idle_soldiers", int64_t(m.idle_soldiers[p])},
                       {"out", int64_t(m.out[p])},
                       {"winner", int64_t(m.winner)}});
    }
}

// What each side has uncovered, and the buildings that it knows of.
void Scenario::watch_memory() {
    const FogState &fog = world->fog;
    for (int32_t p = 0; p < world->player_count; ++p) {
        Value::List buildings;
        // One list holds the memories of all sides, so it is searched for this side's entries that
        // are still known.
        for (const RememberedBuilding &known : fog.remembered)
            if (known.known && known.player == p) buildings.push_back(Value::List{int64_t(known.slot), double(known.health)});
        const auto tiles = [&](FogState::Sight state) {
            return int64_t(std::count(fog.sight[p].begin(), fog.sight[p].end(), uint8_t(state)));
        };
        line("watch", {{"side", int64_t(p)},
                       {"unexplored", tiles(FogState::UNEXPLORED)},
                       {"visible", tiles(FogState::VISIBLE)},
                       {"remembers", std::move(buildings)}});
    }
}

void Scenario::watch() {
    // The step number after the step has run, whereas give_orders() gets the one before it.
    const int64_t step = world->step_index;
    for (const Value &row : document["watch"].list()) {
        only(row, "a watch", {"every", "steps", "units", "columns", "buildings", "sides", "memory", "stuck"});
        if (!due(row, step)) continue;
        if (!row["units"].is_null()) watch_units(row);
        if (row["buildings"].boolean()) watch_buildings();
        if (row["sides"].boolean()) watch_sides();
        if (row["memory"].boolean()) watch_memory();
        if (row["stuck"].boolean()) {
            const CombatState::StuckStats stats = world->combat_state.stuck_stats(*world);
            line("watch", {{"living_with_goal", int64_t(stats.living_with_goal)},
                           {"stuck_100_steps", int64_t(stats.stuck_100_steps)},
                           {"stuck_fraction", stats.stuck_fraction()}});
        }
    }
    const Value &asked = document["events"];
    // Events are told in each step, whether or not a watch row is due. They come from the
    // snapshot, which run() must have taken before calling this.
    for (const StepEvent &event : snapshot->events) {
        const std::string_view name = name_of(event.kind);
        const bool wanted = asked.boolean() || lists(asked, name);
        if (!wanted) continue;
        const Event &raw = event.raw;
        Value::Dict row{{"event", name}, {"player", int64_t(event.player)}, {"position", event.position}};
        // What an event doesn't have is left out of its line. Since line() counts only keys that
        // are present, an expectation of "amount": 0 can't be met by an event.
        if (event.subject.slot >= 0) row["subject"] = int64_t(event.subject.slot);
        if (event.target.slot >= 0) row["target"] = int64_t(event.target.slot);
        // The step event's own amount goes first; the raw event's is used where that is 0.
        if (const double amount = event.amount != 0.0 ? event.amount : raw.amount; amount != 0.0) row["amount"] = amount;
        if (raw.gold != 0.0) row["gold"] = raw.gold;
        if (raw.price != 0.0) row["price"] = raw.price;
        if (raw.other >= 0) row["to"] = int64_t(raw.other);
        if (!raw.id.empty()) row["id"] = raw.id;
        if (!raw.reason.empty()) row["reason"] = raw.reason;
        if (raw.resource >= 0) row["resource"] = int64_t(raw.resource);
        if (raw.site >= 0) row["site"] = int64_t(raw.site);
        line(event.kind == EventKind::REFUSED ? "refused" : "event", std::move(row));
    }
    const Value &digests = document["digest"];
    if (digests.text() == "every" || contains(digests.list(), Value(step))) {
        line("digest", {{"digest", world->state_hash()}});
        // With "parts", the digest of each part follows, cut to 24 characters, so that two
        // differing runs can be traced to the part where they part ways.
        if (document["parts"].boolean())
            for (const World::Part &part : world->state_parts())
                line("digest", {{"part", part.name}, {"digest", part.digest.substr(0, 24)}});
    }
}

static constexpr int64_t RIVALS_EVERY = 600;  // steps between two accounts of them

std::string Scenario::run() {
    try {
        set_up();
        // The world is set up in full first and the save is then read into it. The document must
        // therefore describe a match that the save fits.
        if (const std::string &path = document["load"].text(); !path.empty()) {
            const std::optional<std::string> bytes = read_file(path);
            if (!bytes) throw Fault{"can't read " + path};
            const std::string fault = rivals ? rivals->restore(*world, *bytes) : world->restore(*bytes);
            if (!fault.empty()) throw Fault{path + ": " + fault};
        }
        // "steps" is the step to stop at, not how many to play: a save loaded at 500 with "steps"
        // 800 plays 300. A small "slice" cuts each step into many pieces of work.
        const int64_t steps = document["steps"].integer(0), slice = document["slice"].integer(1000000);
        for (int64_t step = world->step_index; step < steps; step = world->step_index) {
            give_orders(step);
            // Asked for in the middle of a step, a save is taken at the step's end.
            const auto save = [&](bool amid) {
                for (const Value &row : document["save"].list()) {
                    only(row, "a save", {"step", "file", "slice"});
                    // save() is called twice in a step, and each row belongs to one of the calls:
                    // with a "slice" above 0 to the later, otherwise to the earlier.
                    if (row["step"].integer() != step || (row["slice"].integer(0) > 0) != amid) continue;
                    if (!write_file(row["file"].text(), rivals ? rivals->save(*world) : world->save()))
                        throw Fault{"can't write " + row["file"].text()};
                }
            };
            // Comes after the orders and before the step, so the file holds orders that have been
            // given but not yet played.
            save(false);
            const double began = clock ? clock() : 0.0;
            world->begin_step();
            while (!world->run_slice(slice)) {}
            if (clock) step_seconds.push_back(clock() - began);
            save(true);
            if (stepped) stepped(*world);
            // Taken before watch(), which reads its events, and handed to the rivals afterwards,
            // so that both see the same finished step.
            snapshot = world->snapshot();
            watch();
            if (!rivals) continue;
            // The rivals' thinking is timed apart from the step; without a clock nothing is
            // recorded.
            const double thought = clock ? clock() : 0.0;
            rivals->completed(snapshot);
            if (clock) think_seconds.push_back(clock() - thought);
            if (snapshot->step % RIVALS_EVERY == 0)
                for (Value::Dict &row : rivals->account(*snapshot)) line("rival", std::move(row));
        }
    } catch (const Fault &fault) {
        return fault.text;
    }
    // Empty when every expectation was met. A fault returns earlier, so unmet expectations aren't
    // reported along with it.
    return disappointed();
}
