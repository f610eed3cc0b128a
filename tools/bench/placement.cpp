// What asking about buildings costs, in a match with 1,500 of them and 200 resource sites: rivals and the pointer do it
// thousands of times a second.
//
//     placement            microseconds a question
#include <chrono>
#include <cstdio>
#include <functional>

#include "sim/setup/scenario.h"

static void measure(const char *what, int times, const std::function<int(int)> &ask) {
    const auto since = std::chrono::steady_clock::now();
    int yes = 0;
    for (int i = 0; i < times; ++i) yes += ask(i);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - since).count();
    std::printf("%-44s %8.2f us, yes to %d of %d\n", what, seconds * 1e6 / times, yes, times);
}

int main() {
    Value::List sites;
    for (int i = 0; i < 200; ++i) sites.push_back(Value::List{"gold", 21.0 + i % 20 * 30, 21.0 + i / 20 * 50, 5000.0});
    WorldSettings settings;
    settings.players.resize(8);
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    settings.reveal = "explored";
    World w = World::create(flat_map(Value::Dict{{"flat", 384}, {"sites", sites}}), settings);
    w.progression.conquest_enabled = false;
    w.match_state.age.assign(8, 3);
    w.match_state.resources.assign(8 * RESOURCES, 100000.0f);
    for (int i = 0; i < 1500; ++i) w.add_content_building(i % 8, i % 3 ? "house" : "barracks", (i / 60 * 14 + 2) * 384 + i % 60 * 6 + 2);
    for (int i = 0; i < 1600; ++i) w.spawn(i % 8, i % 2 ? "clubman" : "gatherer", {float(i % 190) * 4 + 3, float(i / 190) * 56 + 17});
    w.step();

    measure("may a barracks stand here?", 200000, [&](int i) { return w.can_place(0, "barracks", i * 7 % w.cell_count()).ok(); });
    measure("may a house stand here?", 200000, [&](int i) { return w.can_place(0, "house", i * 7 % w.cell_count()).ok(); });
    measure("may it stand anywhere?", 200000, [&](int) { return w.place_refusal(0, "barracks").empty(); });
    measure("a wall line of 40 cells", 2000, [&](int i) { return w.wall_cells(0, i * 7, i * 7 + 20 * 385).ok(); });
    measure("the fields round a granary", 20000, [&](int i) { return w.granary_plots(0, i * 7).ok(); });
    Command barracks;
    barracks.building = Ref{0, 1};
    measure("the menu of a barracks", 2000, [&](int) { return int(!w.commands_for(0, barracks).empty()); });
    barracks.type = Action::TRAIN;
    barracks.id = std::string("clubman");
    measure("one row of it", 20000, [&](int) { return int(w.command_entry(0, barracks).has_value()); });
    Command builder;
    builder.units = std::vector<Ref>{w.ref(0)};
    measure("the menu of a citizen", 2000, [&](int) { return int(!w.commands_for(0, builder).empty()); });
}
