#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/point.h"

// Where the parts of the large cards stand: of the new-game card, and of the card at a match's end. Lengths are the
// card's own units; a frame fits the card into the window.
namespace Menus {
inline constexpr float START_BOOST = 1.25f;  // the start screen's cards are that much larger than others
inline constexpr int32_t SEAT_SLOTS = 8;     // rows of the seat table, taken or open
inline constexpr float END_FOOT = 126;       // the room under the end card's rows, for its summary and two buttons

struct Placed {
    std::string id;
    Rect rect;
};
struct Layout {
    bool wide = true;
    Point size;
    std::vector<Placed> rects;
    Rect view = {};                          // on phones: what the rows scroll in; their places count from the first row's top
    float rows_height = 0;
    Rect at(std::string_view id) const;      // empty for what this layout doesn't have
};
inline bool start_wide(Point window) { return window.x >= window.y; }
Layout start_layout(bool wide, int32_t sides);
Layout phone_start_layout(Point room, int32_t sides);  // fills so many points, with rows that a finger can hit

struct CardFrame {
    float scale = 1.0f;
    Rect rect;                               // in the window
};
CardFrame frame_under(Point window, float scale, Point card, float top);  // below a strip of this height
CardFrame panel_frame(Point window, float scale, Point card, bool top_strip = true);

bool end_compact(int32_t sides, Point window = {1920, 1080});
inline float end_emblem(bool compact) { return compact ? 64.0f : 128.0f; }
inline float end_row_pitch(bool compact) { return end_emblem(compact) + 4; }
inline int32_t end_columns(int32_t sides) { return sides > 4 ? 2 : 1; }
Rect end_row_rect(int32_t index, int32_t sides, bool compact, int32_t columns = 0);  // 0: as many as usual
Point end_size(int32_t sides, bool compact = false, int32_t columns = 0);
Layout end_layout(int32_t sides, bool compact);

// Whether everything on a card can be seen and nothing covers another thing, for tests and observers.
struct LayoutReport {
    struct Row {
        std::string id, other;               // one control, or two of them
        Rect rect;                           // of one, in the window
        bool inside = true, overlap = false;
    };
    Point viewport;
    float scale = 1.0f;
    Rect menu;
    std::vector<Row> rows;
    int32_t failures = 0;
};
LayoutReport verdict(Point viewport, const CardFrame &frame, const std::vector<Placed> &controls, bool with_tooltip = true);
LayoutReport layout_rows(Point viewport, float scale, int32_t sides = 2);  // the new-game card, without a phone's scrolling rows
LayoutReport end_layout_rows(Point viewport, float scale, int32_t sides = 2, bool with_tooltip = true);
LayoutReport improve_layout_rows(Point viewport, float scale);             // a building with improvements
}  // namespace Menus
