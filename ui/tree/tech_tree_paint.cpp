/*
 * Draws the tree in three parts that share one measure: the sheet with its boxes and links, the
 * header above it and the rail of ages beside it. Columns come from group_left() and rows from
 * multiples of ROW in each of them, so the parts stay in line when they are moved together. Box
 * and link positions come from box_of(). All parts read chosen() for what to highlight, and the
 * sheet also asks lit() for what is connected to it. Later strokes cover earlier ones, so the
 * order of drawing carries meaning.
 */
#include "engine/core/letters.h"
#include "ui/art/art_bindings.h"
#include "ui/art/ui_theme.h"
#include "ui/hud/shell_kit.h"
#include "ui/texts/strings.h"
#include "ui/tree/tech_tree.h"
#include "ui/tree/tech_tree_parts.h"

using TreeColours::of_kind;

static constexpr float PLATE = 25;  // a box's name
static constexpr Colour WHITE{};

// The group's number is its distance from the start of model.groups, so it must be an element of
// that vector and not a copy. Group 2 with first lane 5 starts at 6 + 24 + 340 = 370.
float TechTree::group_left(const TechTreeModel::Group &group) const {
    return GROUP_GAP / 2 + GROUP_GAP * float(&group - model.groups.data()) + LANE * float(group.first);
}

// Centres the box in its lane. In the group that starts at 370 with lane 5, an item in lane 6 and
// age 3 lies at 370 + 68 + 2 = 440 and 270 + 8 = 278. It is 75 high, which leaves 7 below it in
// the row.
Rect TechTree::box_of(const TechTreeModel::Item &item) const {
    const TechTreeModel::Group &group = model.groups[size_t(item.group)];
    return {{group_left(group) + LANE * float(item.lane - group.first) + (LANE - BOX) / 2, ROW * float(item.age) + BOX_TOP},
            {BOX, ICON + 4 + PLATE}};
}

// An age of -1 takes the first age's picture. The result may be null, so callers test it.
std::shared_ptr<Texture> TechTree::picture(const char *action, const std::string &id, int32_t age) const {
    return ArtBindings::command_icon(action, id, model.ages[size_t(std::max(0, age))].id);
}

// The largest size at which every word of the name fits alone.
float TechTree::lettering(const std::shared_ptr<Font> &font, const std::string &name, float largest, float smallest, float width) const {
    // The size carries over from word to word and only falls, one step at a time. At the smallest
    // size a word may still be too wide, and without a font the largest is returned.
    float size = largest;
    for (size_t from = 0; font && from < name.size();) {
        // After the last space find() gives npos, which is cut back to the end of the name.
        const size_t to = std::min(name.find(' ', from), name.size());
        while (size > smallest && font->width(std::string_view(name).substr(from, to - from), size) > width) size -= 1;
        from = to + 1;
    }
    return size;
}

// Only the position and width of the rectangle are used; its height does not limit the text,
// `most` does. That must be at least 1, as the last permitted line is read when there are too
// many.
void TechTree::words(Drawing &to, const std::shared_ptr<Font> &font, const std::string &text, float size, Rect at, size_t most, Colour ink,
                     bool middle) const {
    if (!font) return;
    std::vector<std::string_view> lines = font->lines(text, size, at.size.x);
    // Declared out here because the last line becomes a view of it and has to remain valid until
    // it is drawn.
    std::string cut;
    if (lines.size() > most) {
        // The lines are views into `text`, so the distance between the pointers is where the line
        // starts. With three lines and two permitted, everything from the second on is joined and
        // shortened to one.
        cut = font->shortened(std::string_view(text).substr(size_t(lines[most - 1].data() - text.data())), size, at.size.x);
        lines.resize(most);
        lines.back() = cut;
    }
    float y = at.position.y;
    for (const std::string_view line : lines) {
        to.text(font, size, {at.position.x + (middle ? (at.size.x - font->width(line, size)) / 2 : 0.0f), y}, line, ink);
        y += font->line_height(size) * 0.92f;
    }
}

void TechTree::paint_sheet(Drawing &to) const {
    const int32_t rows = int32_t(model.ages.size());
    const float wide = sheet_size.x;
    // Every odd row is tinted, as on the rail, so the stripes run through.
    for (int32_t row = 1; row < rows; row += 2) to.rect({{0, ROW * float(row)}, {wide, ROW}}, WHITE.with_alpha(0.025f));
    if (options.age_now >= 0) to.rect({{0, ROW * float(options.age_now)}, {wide, ROW}}, options.accent.with_alpha(0.12f));
    for (const TechTreeModel::Group &group : model.groups) {
        // The last age is included, hence the + 1: from age 1 until 3 the panel spans 90 to 360.
        // Without an end it reaches the last row.
        const float top = ROW * float(std::max(0, group.age)), end = ROW * float((group.until < 0 ? rows - 1 : group.until) + 1);
        to.rounded({{group_left(group) - 3, top + 3}, {LANE * float(group.lanes) + 6, end - top - 6}}, 4, WHITE.with_alpha(0.035f),
                   WHITE.with_alpha(0.07f), 1);
    }
    const std::set<std::string> bright = lit();
    paint_links(to, bright);
    // Boxes come after the links, so a link that passes through a row in between runs behind the
    // boxes there.
    for (const TechTreeModel::Item &item : model.items) paint_box(to, item, bright.count(item.key) > 0);
    // Laid over boxes and links alike, to dim whole ages that are not part of the match.
    for (int32_t row = 0; row < rows; ++row)
        if (row < options.first_age || row > options.last_age) to.rect({{0, ROW * float(row)}, {wide, ROW}}, TreeColours::SHADE);
    if (options.age_now < 0) return;
    // Drawn last to stay clear of the shade, and just inside the row: for age 2, at 181 and 267.
    for (const float y : {ROW * float(options.age_now) + 1, ROW * float(options.age_now + 1) - 3})
        to.rect({{0, y}, {wide, 2}}, options.accent.with_alpha(0.7f));
}

void TechTree::paint_links(Drawing &to, const std::set<std::string> &lit) const {
    // Dim links in the first pass, bright ones in the second, so that a bright one is not crossed
    // out by a dim one.
    for (const bool bright : {false, true})
        for (const TechTreeModel::Link &link : model.links) {
            // A link is bright only with both ends lit.
            if ((lit.count(link.from) && lit.count(link.to)) != bright) continue;
            const Rect a = box_of(*model.item(link.from)), b = box_of(*model.item(link.to));
            const Point start{a.centre().x, a.end().y}, end{b.centre().x, b.position.y};
            // The level part runs in the free strip between two rows of boxes. For a target in age
            // 3 it lies at 273: the boxes above end at 263 and the target starts at 278.
            const float turn = end.y - (BOX_TOP / 2 + 1);
            const Colour ink = bright ? UiTheme::GOLD : TreeColours::LINK;
            const Point way[] = {start, {start.x, turn}, {end.x, turn}, end};
            // Boxes in the same lane get their centre from the same sum, so the exact comparison
            // holds and one stroke is enough.
            if (start.x == end.x) to.line(start, end, ink, bright ? 3 : 2);
            else to.lines(way, ink, bright ? 3 : 2);
            const Point head[] = {end, end + Point{-4, -6}, end + Point{4, -6}};
            to.polygon(head, ink);
        }
}

void TechTree::paint_box(Drawing &to, const TechTreeModel::Item &item, bool lit) const {
    // Indexed by Kind, so the order must follow that enum.
    constexpr const char *ACTIONS[] = {"train", "research", "build"};
    const Rect box = box_of(item), icon{{box.centre().x - ICON / 2, box.position.y}, {ICON, ICON}};
    const bool own = chosen() == item.key;
    to.rounded(icon.grown(2), 3, Colour::hex("0a0e0c"));
    if (const auto face = picture(ACTIONS[size_t(item.kind)], item.id, item.age)) to.picture(face, icon);
    else to.rect(icon, Colour::hex("1a2421"));
    const Colour kind = of_kind(item.kind);
    // Gold for the chosen box, a lighter tone of its kind for those connected to it. The frame has
    // a clear fill because it is drawn over the picture.
    to.rounded(icon.grown(own || lit ? 3 : 2), 4, {0, 0, 0, 0}, own ? UiTheme::GOLD : lit ? kind.lightened(0.25f) : kind, own || lit ? 3 : 2);
    const Rect plate{{box.position.x, icon.end().y + 4}, {BOX, PLATE}};
    to.rounded(plate, 2, Colour::hex("0c110fd8"));
    const std::shared_ptr<Font> font = UiTheme::body(600);
    // at() throws for a missing key, so `names` must hold every item and every group before
    // anything is painted.
    const std::string &name = names.at(item.key);
    const float size = lettering(font, name, 10, 8, BOX - 2);
    words(to, font, name, size, {plate.position + Point{1, 0}, {BOX - 2, PLATE}}, 2, own ? UiTheme::GOLD : UiTheme::CREAM);
}

void TechTree::paint_header(Drawing &to) const {
    // Null when an age, a group or nothing is chosen. With an item chosen, the head of its group
    // lights up, too.
    const TechTreeModel::Item *item = model.item(chosen());
    const std::shared_ptr<Font> font = UiTheme::body(600);
    for (size_t i = 0; i < model.groups.size(); ++i) {
        const TechTreeModel::Group &group = model.groups[i];
        const std::string key = "group:" + std::to_string(i);
        const bool bright = chosen() == key || (item && item->group == int32_t(i));
        const float x = group_left(group), width = LANE * float(group.lanes);
        to.rounded({{x - 3, 4}, {width + 6, HEADER - 6}}, 4, WHITE.with_alpha(bright ? 0.06f : 0.035f));
        if (!group.building.empty()) {
            const Rect icon{{x + width / 2 - 18, 6}, {36, 36}};
            if (const auto face = picture("build", group.building, group.age)) to.picture(face, icon);
            to.rounded(icon.grown(1), 3, {0, 0, 0, 0}, of_kind(TechTreeModel::Kind::BUILDING), 2);
        }
        const std::string &name = names.at(key);
        // Fitted between 8 and 10 and then raised by one, so names come out at 9 to 11.
        const float size = std::min(11.0f, lettering(font, name, 10, 8, width + 2) + 1);
        // Under a picture in a single lane the name gets one line, shortened if need be; otherwise
        // it gets two.
        const bool narrow = !group.building.empty() && group.lanes < 2;
        words(to, font, name, size, {{x - 2, group.building.empty() ? 8.0f : 45.0f}, {width + 4, 24}}, narrow ? 1 : 2,
              bright ? UiTheme::GOLD : UiTheme::CREAM);
    }
}

void TechTree::paint_rail(Drawing &to) const {
    // The rail is held weakly; without it the width is 0.
    const float wide = rail ? rail->size().x : 0.0f;
    const std::shared_ptr<Font> font = UiTheme::heading(650);
    for (int32_t row = 0; row < int32_t(model.ages.size()); ++row) {
        const TechTreeModel::Age &age = model.ages[size_t(row)];
        const float top = ROW * float(row);
        const bool now = row == options.age_now;
        const Rect band{{0, top}, {wide, ROW}};
        if (row % 2) to.rect(band, WHITE.with_alpha(0.025f));
        if (now) to.rect(band, options.accent.with_alpha(0.18f));
        if (chosen() == "age:" + std::to_string(row)) to.rect(band, WHITE.with_alpha(0.06f));
        to.rect({{0, top + ROW - 1}, {wide, 1}}, WHITE.with_alpha(0.06f));

        const float side = compact ? 30 : 34;
        if (const auto emblem = ArtBindings::texture(ArtBindings::age_emblem_for_id(age.id)))
            to.picture(emblem, {{compact ? (wide - side) / 2 : 8, top + 10}, {side, side}});
        // Compact, the name goes below the emblem, from 44 on; otherwise it stands to the right of
        // it, from 48.
        const Rect room = compact ? Rect{{4, top + 44}, {wide - 8, 40}} : Rect{{48, top + 11}, {wide - 52, 40}};
        // The font's small letters are capitals, too.
        const float size = lettering(font, capitals(age.name), compact ? 12 : 13, 9, room.size.x);
        // `compact` also serves as `middle`: names are centred under the emblem but start at the
        // left beside it.
        words(to, font, age.name, size, room, 2, now ? UiTheme::GOLD : UiTheme::CREAM, compact);
        if (compact) continue;
        const bool outside = row < options.first_age || row > options.last_age;
        // An age that is both outside the match and the current one is told as outside.
        if (outside || now)
            to.text(UiTheme::body(450), 11, {8, top + 57}, Strings::text(outside ? "tree_outside" : "tree_your_age"),
                    outside ? ShellKit::DIM : options.accent);
    }
}
