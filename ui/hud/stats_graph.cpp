#include "ui/hud/stats_graph.h"

#include <cmath>

#include "ui/art/ui_theme.h"
#include "ui/texts/strings.h"

double StatsGraph::nice_ceiling(double value) {
    if (!(value > 0.0)) return 1.0;
    const double power = std::pow(10.0, std::floor(std::log10(value)));
    for (const double times : {1.0, 2.0, 2.5, 5.0})
        if (times * power >= value) return times * power;
    return 10.0 * power;
}

std::string StatsGraph::short_number(double value) {
    if (value >= 10000.0) return Strings::decimal(value / 1000.0, 0) + "k";
    return value >= 1000.0 ? Strings::decimal(value / 1000.0, 1) + "k" : Strings::decimal(value, 0);
}

void StatsGraph::draw(Drawing &to) {
    constexpr float LEFT = 44, BOTTOM = 22, TOP = 8, RIGHT = 10, TEXT = 11;
    const Rect area{{LEFT, TOP}, {size().x - LEFT - RIGHT, size().y - TOP - BOTTOM}};
    const Colour ink = Colour::hex("9fb0a9");
    const std::shared_ptr<Font> font = UiTheme::body(450);
    const auto white = [](float alpha) { return Colour{1, 1, 1, alpha}; };
    const auto write = [&](const std::string &text, float x, float base, float anchor) {  // anchor: 0.5 is its middle
        if (font) to.text(font, TEXT, {x - font->width(text, TEXT) * anchor, base - font->ascent(TEXT)}, text, ink);
    };
    to.rect(area, {0, 0, 0, 0.18f});

    float largest = 0.0f;
    for (const Line &line : series)
        for (const float value : line.values) largest = std::max(largest, value);
    const double top = nice_ceiling(largest), last = std::max(60, seconds.empty() ? 60 : seconds.back());
    for (int i = 0; i <= 4; ++i) {
        const float y = area.end().y - area.size.y * float(i) / 4;
        to.line({area.position.x, y}, {area.end().x, y}, white(i == 0 ? 0.25f : 0.08f));
        write(short_number(top * i / 4), LEFT - 6, y + 4, 1);
    }
    const double minutes = last / 60;
    const int step = std::max(1, int(nice_ceiling(minutes / 6)));
    for (int minute = 0; minute <= int(minutes); minute += step) {
        const float x = area.position.x + area.size.x * float(60 * minute / last);
        to.line({x, area.end().y}, {x, area.end().y + 4}, white(0.3f));
        write(std::to_string(minute), x, area.end().y + 17, 0.5f);
    }

    std::vector<Point> points;
    for (const Line &line : series) {
        points.clear();
        for (size_t i = 0; i < std::min(line.values.size(), seconds.size()); ++i)
            points.push_back({area.position.x + area.size.x * float(seconds[i] / last), area.end().y - area.size.y * float(line.values[i] / top)});
        for (size_t i = 1; i < points.size(); ++i) to.line(points[i - 1], points[i], line.colour, 2);  // a joint would thin out sharp peaks
        if (points.size() == 1) to.circle(points[0], 2.5f, line.colour);
    }
}
