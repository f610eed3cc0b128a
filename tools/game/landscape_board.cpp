// The land from several places, distances and at several moments, side by side.
//   landscape_board a.png --map=coast --seed=7 --size=256 --map_version=2 --landscape=temperate,steppe,winter
//                         --at=120,90,64,64 --distance=27.5,76,330     places and metres from the eye: each from each
//                         --after=0,0.5,1,1.4,2    seconds since the trees within --felled=4 metres were cut
//                         --walked=60              times that a column of ten has passed there
//                         --stage=ground           or water: without what comes later
//                         --across=3 --width=640 --height=360 of each picture
#include <cmath>
#include <sstream>

#include "board.h"
#include "engine/core/check.h"
#include "engine/ui/stage.h"
#include "mapgen/generator.h"
#include "player/launch.h"
#include "view/height_field.h"
#include "view/landscape/terrain_layer.h"
#include "view/match_view.h"
#include "view/rts_camera.h"

// Draws one generated map again and again and writes all the pictures to one sheet, at the path in
// the first argument. The pictures nest by landscape, then place, then moment, then distance, and
// land on the board in that order. The parsed arguments stay in one shared dictionary that the
// small readers below look into, so it must be filled before they are called. For each landscape a
// single snapshot is carried from place to place: its step only grows, and trees cut at one place
// stay cut at the next.
static Value::Dict given;
static std::string text(const char *name, const char *fallback) { return given.contains(name) ? given.find(name)->text() : fallback; }
// Splits at commas and keeps spaces: "a,,b" gives an empty part in the middle, while a trailing
// comma or an empty text adds none.
static std::vector<std::string> list(const char *name, const char *fallback) {
    std::istringstream whole(text(name, fallback));
    std::vector<std::string> parts;
    for (std::string part; std::getline(whole, part, ',');) parts.push_back(part);
    return parts;
}
// A part that doesn't begin with a number counts as 0, as atof has it.
static std::vector<double> numbers(const char *name, const char *fallback) {
    std::vector<double> result;
    for (const std::string &part : list(name, fallback)) result.push_back(std::atof(part.c_str()));
    return result;
}

// From west to east and back, bent like a way between two towns.
static int64_t walk(TerrainLayer &terrain, Snapshot s, Vec2 around, int times) {
    constexpr int PEOPLE = 10;
    // The snapshot came by value, so these ten walkers replace the units in the copy alone; the
    // caller gets back nothing but the step.
    s.alive.assign(PEOPLE, 1), s.generation.assign(PEOPLE, 1), s.owner.assign(PEOPLE, 0), s.type.assign(PEOPLE, 0);
    s.x.resize(PEOPLE), s.z.resize(PEOPLE);
    // Forty snapshots for each time, five steps apart: --walked=60 makes 2400 snapshots and 12000
    // steps.
    for (int i = 0; i < times * 40; ++i, s.step += 5) {
        for (int k = 0; k < PEOPLE; ++k) {
            // Counted in tenths of a metre: walkers follow 1.5 m behind one another, and whoever
            // gets 40 m east of the place starts again 40 m west of it. With i = 10 and k = 2 that
            // is 200, so 20 m west.
            const float along = float((i * 17 + k * 15) % 800) * 0.1f - 40;  // 1.7 m in half a second
            s.x[size_t(k)] = around.x + along;
            // The way swings 6 m to both sides, and the remainder by three spreads the column over
            // three files a metre apart.
            s.z[size_t(k)] = around.z + 6 * std::sin(along * 0.09f) + float(k % 3) - 1;
        }
        // Goes straight to the terrain without a picture in between, as a copy of its own because
        // the next round changes s.
        terrain.consume_snapshot(std::make_shared<Snapshot>(s));
    }
    // Already five steps past the last snapshot handed over, so what the caller shows next is
    // later than all that the terrain has seen.
    return s.step;
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    given = Launch::requested_parameters();
    const int width = int(numbers("width", "640")[0]), height = int(numbers("height", "360")[0]), across = int(numbers("across", "3")[0]);
    std::optional<MapData> map = Generator::generate(
        {.seed = int64_t(numbers("seed", "7")[0]), .map = text("map", "continental"), .size = int32_t(numbers("size", "256")[0]),
         .map_version = int32_t(numbers("map_version", "2")[0])});
    if (!map) stop("No such map");

    Window window({"", width, height, false});
    Stage stage(window);
    stage.renderer.quality.occlusion = text("occlusion", "1") == "1";
    MatchView &view = stage.root().make<MatchView>();
    view.preview.terrain_preview = true;
    view.preview.terrain_stage = text("stage", "forest");
    RtsCamera &camera = stage.root().make<RtsCamera>();
    stage.camera = Weak<Camera>(&camera);

    std::vector<Image> pictures;
    const std::vector<double> places = numbers("at", "128,128"), moments = numbers("after", "0");
    for (const std::string &landscape : list("landscape", "temperate")) {
        map->landscape = landscape;
        // Only the landscape's name differs between rounds; the map itself is generated once, so
        // the pictures can be compared place by place.
        view.setup(*map, 0);
        Snapshot now;
        now.match.forest_wood = std::vector<float>(map->terrain.size(), 100.0f);
        const auto show = [&](double step) {
            // A snapshot has a whole step, so it takes the next one, and the share says how far
            // the picture has come toward it: step 12.25 becomes snapshot 13 with a share of 0.25.
            now.step = std::max(now.step, int64_t(std::ceil(step)));
            view.present(std::make_shared<Snapshot>(now), 1 - (double(now.step) - step));
        };
        // Shown once with all the wood standing, so that the felling below comes as a change.
        show(0);
        for (size_t place = 0; place + 1 < places.size(); place += 2) {
            const Vec2 at{float(places[place]), float(places[place + 1])};
            // Without --after nothing is felled, and the moments then only count from the start at
            // this place.
            if (given.contains("after"))
                for (int32_t i = 0; i < map->cell_count(); ++i)
                    if (map->position(i).distance_to(at) < float(numbers("felled", "4")[0])) now.match.forest_wood.set(size_t(i), 0.0f);
            show(double(now.step) + 1);
            if (given.contains("walked")) now.step = walk(*view.find<TerrainLayer>(), now, at, int(numbers("walked", "")[0]));
            // Held fast here, since show moves now.step on and each moment must count from the
            // same step.
            const double start = double(now.step);
            for (const double moment : moments)
                for (const double distance : numbers("distance", "76")) {
                    camera.distance = camera.wanted_distance = distance;
                    camera.focus_position(Height::on_ground(*map, at));
                    // Seconds become steps, and a fraction of a step survives as the share.
                    show(start + moment / DT);
                    pictures.push_back(stage.picture());
                }
        }
    }
    // Made last because it needs the number of pictures. With three across, three distances fill
    // one row for each moment.
    Board board(width, height, across, int(pictures.size()));
    for (const Image &picture : pictures) board.add(picture);
    board.write(arguments[1]);
}
