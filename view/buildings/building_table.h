#pragma once
#include <iterator>
#include <span>
#include <string>
#include <string_view>

#include "data/age_ids.h"
#include "data/content.h"

// What the drawing knows of each kind of building: its ground, and the model that shows it in an age. A `look` is the
// number of an age, 0 to 9.
namespace BuildingTable {

inline constexpr int LOOKS = std::size(AGE_IDS);

struct Row {
    std::string_view id;
    float width, depth;  // metres along x and z, unturned
};
std::span<const Row> rows();
// Its row, or -1 for what can't be drawn.
int kind_of(std::string_view id);
Vec2 footprint(std::string_view id);  // 4 x 4 m for what isn't known
float width(std::string_view id);     // its longer side

// The id of a row of the content's table; "" outside it.
std::string_view id_at(const Content &content, int32_t type);

// Which file shows a building.
struct Binding {
    std::string path;         // "" when there is none for this kind: it is drawn from parts
    int look = 0;             // whose model it is: some ages borrow another's
    bool is_missing = false;  // the file should be there
};
Binding binding(std::string_view id, int look);

// A dock's model goes on beyond its ground: so far out over the water, and so deep into it.
inline constexpr double PIER = 4.0, PIER_DEPTH = 3.5;
bool has_pier(std::string_view id, int look);

}  // namespace BuildingTable
