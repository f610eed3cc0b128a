#pragma once
#include <algorithm>

#include "engine/ui/theme.h"

// Lengths come in three kinds. Pixels are the window's. Points are pixels divided by the display's density: the
// interface is laid out in them. Units are those of one panel, `scale` points each.
struct PanelPlace {
    Point at;    // points
    Point size;  // units
    float scale = 1.0f;

    Rect area() const { return {at, size * scale}; }
};

// Where the panels of a match stand on a window. Wide windows have one top bar, those below 1280 points one of two
// rows, phones a low one. On a phone held upright the card lies over the other panels: side by side, nobody could read
// them.
struct HudFrame {
    static constexpr float COMMAND_BUTTON = 52, TAB_HEIGHT = 24, COMMANDS_WIDTH = 292;
    static constexpr float BAR_HEIGHT = 154, BAR_GAP = 4, CARD_MIN = 392, CARD_MAX = 1000;
    static constexpr float MAP_SIDE = 192, MAP_SIDE_DEMO = 136, MAP_SIDE_PHONE = 128;
    static constexpr float ORDER_BUTTON = 34, TOP_HEIGHT = 40, TOP_HEIGHT_PHONE = 34;
    static constexpr float NOTICES_WIDTH = 224, NOTICE = 21, DISC = 48, DISC_GAP = 8;
    static constexpr float FINGER = 44;  // points that a finger needs to hit a button
    static constexpr float PHONE_HEIGHT = 520, COMPACT_BELOW = 1280, UPRIGHT_BELOW = 600;

    struct Screen {
        Point size;               // points
        float ui_scale = 1.25f;
        Insets safe;              // points that a notch or round corners take; only phones have them
        bool live = true;         // demo data have neither compact nor phone form
        bool fingers = false;     // instead of a mouse
        bool operator==(const Screen &) const = default;
    };
    static HudFrame of(const Screen &screen);

    Point screen;                 // points
    bool compact = false, phone = false;
    bool upright = false;         // a phone, too
    Insets safe;                  // 0 unless this is a phone
    float scale = 1.0f;           // of the lower panels, the tooltip and the cards
    float taller = 0.0f;          // units by which tabs, orders and the panels around them grow for fingers
    PanelPlace top, commands, minimap, card, notices;
    float disc = DISC, overhang = 0.0f;  // units of a disc on the top bar, and of its part below the bar
    float notice_pitch = NOTICE;         // units from one to the next
    size_t most_notices = 4;
    float top_scale() const { return top.scale; }
    float tribute_top = 0.0f;     // points
    float free_until() const { return std::min(commands.at.y, card.at.y); }  // how far down the land lies open, in points
    float free_middle() const { return (top.area().end().y + free_until()) / 2; }
};
