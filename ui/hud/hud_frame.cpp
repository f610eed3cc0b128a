#include "ui/hud/hud_frame.h"

static constexpr float EDGE = 12;  // points between the panels and the screen's edge
static constexpr float NOTICES_PHONE = 1.2f;  // in the other panels' scale nobody could read them

HudFrame HudFrame::of(const Screen &from) {
    HudFrame f;
    f.screen = from.size;
    const float width = from.size.x, height = from.size.y;
    f.upright = from.live && width < UPRIGHT_BELOW && height > width;
    f.phone = f.upright || (from.live && height < PHONE_HEIGHT && width > height);
    f.compact = from.live && !f.phone && width < COMPACT_BELOW;
    if (f.phone) f.safe = from.safe;

    // A window that has just been opened or is hidden may be a few pixels wide: no scale may fall to 0.
    const auto fitted = [](float largest, float room, float needed) { return std::max(0.05f, std::min(largest, room / needed)); };
    const float room = width - 2 * EDGE - f.safe.left - f.safe.right;
    const float narrowest = COMMANDS_WIDTH + CARD_MIN + MAP_SIDE + 2 * BAR_GAP;
    f.scale = f.phone ? fitted(0.85f, room, f.upright ? COMMANDS_WIDTH + BAR_GAP + MAP_SIDE_PHONE : 820)
              : from.live ? fitted(from.ui_scale, room, narrowest) : from.ui_scale;
    const float top_scale = f.phone ? fitted(0.85f, room, f.upright ? 460 : 900) : fitted(f.scale, width - 16, f.compact ? 940.0f : from.live ? 1400.0f : 1104.0f);
    const float top_height = (f.phone ? TOP_HEIGHT_PHONE : TOP_HEIGHT) * (f.compact || f.upright ? 2.0f : 1.0f);
    f.top = {{}, {width / top_scale, top_height + f.safe.top / top_scale}, top_scale};
    if (f.phone) f.disc = FINGER / top_scale - DISC_GAP;
    f.overhang = f.phone ? 2 + f.disc - TOP_HEIGHT_PHONE : f.compact ? 7 + DISC - TOP_HEIGHT : 3 + DISC - TOP_HEIGHT;

    const float left = EDGE + f.safe.left, right = width - EDGE - f.safe.right, bottom = height - EDGE - f.safe.bottom;
    const float side = f.phone ? MAP_SIDE_PHONE : from.live ? MAP_SIDE : MAP_SIDE_DEMO, s = f.scale;
    if (f.phone || from.fingers) f.taller = std::max(0.0f, FINGER / s - ORDER_BUTTON);
    const float high = BAR_HEIGHT + f.taller;
    f.commands = {{left, bottom - high * s}, {COMMANDS_WIDTH, high}, s};
    f.minimap = {{right - side * s, bottom - side * s}, {side, side}, s};
    const float card_left = left + (COMMANDS_WIDTH + BAR_GAP) * s;
    f.card = {{card_left, bottom - high * s}, {std::min(CARD_MAX, (f.minimap.at.x - BAR_GAP * s - card_left) / s), high}, s};
    if (f.upright) f.card = {{left, bottom - (2 * high + BAR_GAP) * s}, {(right - left) / s, high}, s};

    f.notices = {{}, {NOTICES_WIDTH, 0}, f.phone ? NOTICES_PHONE : from.live ? std::min(s, 1.25f) : s};
    if (f.phone || from.fingers) f.notice_pitch = 36 / f.notices.scale;  // a finger tells them apart, and they hide little
    if (f.phone && !f.upright) f.most_notices = 2;  // little land is free between the panels as it is
    if (f.phone) f.notices.at = {left, f.safe.top + (top_height + (f.upright ? f.overhang : 0)) * top_scale + 8};
    else if (f.compact) f.notices.at = {EDGE, EDGE + 2 * TOP_HEIGHT * top_scale + 10};
    else f.notices.at = {width - EDGE - NOTICES_WIDTH * f.notices.scale, EDGE + TOP_HEIGHT * top_scale + 10};
    f.tribute_top = EDGE + f.safe.top + top_height * top_scale + 8;
    return f;
}
