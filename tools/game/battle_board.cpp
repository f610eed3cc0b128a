// A fight at several moments, side by side.
//   battle_board a.png --left=archer*6 --right=hoplite*6         blue against red, from the south
//                      --apart=14 --beside=2.6 --steps=20 --every=0.5 --pictures=12 --across=4    metres between the sides and within; the first moment, steps between two
//                      --after=unit_died counts the steps from the first such event
//                      --health=5 of each on the right, --age=4 of both sides, --sea=1, --landscape=winter
//                      --metres=30 --pitch=54 --x=64 --z=64 for the camera, --width=480 --height=300 of each picture
//   battle_board a.png --left=tower --right=axeman*4             buildings shoot, too
//   battle_board a.png --scenario=FILE.json --x=70 --z=81        any scenario of simrun
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <sstream>

#include "board.h"
#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/ui/stage.h"
#include "player/launch.h"
#include "sim/setup/scenario.h"
#include "view/match_view.h"

static Value::Dict given;
static std::string text(const char *name, const char *fallback) { return given.contains(name) ? given.find(name)->text() : fallback; }
static double number(const char *name, const char *fallback) { return std::atof(text(name, fallback).c_str()); }

// "archer*6,hoplite": in rows of six from north to south, the first in front.
static void add_side(int64_t seat, const std::string &wanted, Value::List &things, Value::List &orders) {
    const double ahead = seat ? -1.0 : 1.0, apart = number("apart", "14");
    std::istringstream list(wanted);
    Value::List group;
    int at = 0;
    for (std::string entry; std::getline(list, entry, ',');) {
        const size_t star = entry.find('*');
        const std::string id = entry.substr(0, star);
        for (int count = star == std::string::npos ? 1 : std::stoi(entry.substr(star + 1)); count > 0; --count, ++at) {
            const double x = 64 - ahead * (apart / 2 + 3 * (at / 6)), z = 64 + (at % 2 ? 1 : -1) * ((at % 6 + 1) / 2) * number("beside", "2.6");
            Value::Dict thing{{"owner", seat}};
            if (Content::shipped()->buildings().index_of(id) >= 0) {
                thing["building"] = id, thing["cell"] = Value::List{int64_t(x / 2), int64_t(z / 2)};
            } else {
                const std::string name = std::to_string(seat) + "-" + std::to_string(at);
                thing["unit"] = id, thing["at"] = Value::List{x, z}, thing["name"] = name, thing["facing"] = ahead * 1.57;
                if (seat && given.contains("health")) thing["health"] = number("health", "");
                group.push_back("@" + name);
            }
            things.push_back(thing);
        }
    }
    if (!group.empty())
        orders.push_back(Value::Dict{{"step", 0}, {"player", seat}, {"command", Value::Dict{{"type", "attack_move"}, {"units", group}, {"position", Value::List{64 + ahead * apart / 2, 64.0}}}}});
}

static Value scenario(double steps) {
    Value document;
    if (given.contains("scenario")) {
        const auto file = read_file(text("scenario", ""));
        document = file ? parse_json(*file).value_or(Value()) : Value();
        if (document.is_null()) stop("Can't read " + text("scenario", ""));
    } else {
        Value::List things, orders;
        add_side(0, text("left", "archer*6"), things, orders);
        add_side(1, text("right", "hoplite*6"), things, orders);
        Value::Dict map{{"flat", 64}, {"starts", Value::List{Value::List{20, 20}, Value::List{108, 108}}}};
        if (given.contains("sea")) map["cells"] = Value::List{Value::List{5, 0, 0, 63, 63}};
        document = Value::Dict{{"map", map}, {"bare", true}, {"place", things}, {"orders", orders},
                               {"settings", Value::Dict{{"reveal", "visible"}, {"start_age", int64_t(number("age", "0"))}, {"colours", Value::List{4, 1}}}}};
    }
    Value::Dict whole = document.dict();
    whole["steps"] = int64_t(std::ceil(steps));
    return whole;
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    given = Launch::requested_parameters();
    const int width = int(number("width", "480")), height = int(number("height", "300")), pictures = int(number("pictures", "12")),
              across = int(number("across", "4"));
    const double first = std::max(0.0, number("steps", given.contains("after") ? "0" : "20")), every = number("every", "2");

    Window window({"", width, height, false});
    Stage stage(window);
    Camera &camera = stage.root().make<Camera>();
    stage.camera = Weak<Camera>(&camera);
    static MapData drawn;  // outlives the view
    MatchView &view = stage.root().make<MatchView>();
    view.preview = PreviewFlags::whole_match();
    Board board(width, height, across, pictures);
    const std::string after = text("after", "");
    double start = after.empty() ? 0.0 : 1e9;
    int taken = 0;

    Scenario fight(scenario(first + every * (pictures - 1) + (after.empty() ? 0 : 300)), [](const Value &) {});
    fight.stepped = [&](const World &world) {
        const SnapshotPtr now = fight.world->snapshot();
        if (now->step == 1) {
            drawn = *world.generated_map;
            drawn.landscape = text("landscape", "temperate");
            if (given.contains("sea")) {
                drawn.water_surface = drawn.height;
                for (float &bottom : drawn.height) bottom -= 4;
            }
            view.setup(drawn, 0);
            const double metres = number("metres", "30");
            const Vec2 at{float(number("x", "64")), float(number("z", "64"))};
            camera.transform = Transform::turned_x(-radians(number("pitch", "54")));
            camera.transform.origin = on_ground(at, double(drawn.water_surface_metres(drawn.cell_at(at))) + 1) + camera.transform.z * metres;
            camera.focus = metres;
        }
        if (taken == pictures) return;
        if (start == 1e9 && std::any_of(now->events.begin(), now->events.end(), [&](const StepEvent &event) { return name_of(event.kind) == after; }))
            start = double(now->step - 1);
        view.present(now, 0.0);
        for (double moment; taken < pictures && (moment = start + first + taken * every) <= double(now->step); ++taken) {
            view.present(now, 1.0 - (double(now->step) - moment));
            board.add(stage.picture());
        }
    };
    if (const std::string fault = fight.run(); !fault.empty()) stop(fault);
    board.write(arguments[1]);
    for (const Value &layer : view.component_metrics())
        if (layer["component"].text() == "battle")
            std::printf("%s\n%s\n", write_json(layer["events"]).c_str(), write_json(layer["instances"]).c_str());
}
