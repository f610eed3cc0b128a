/*
 * Builds the card for whatever is selected: one builder is chosen by the selection's kind, then
 * the orders are added. The builders place their controls by hand from the card's width and move
 * parts side by side where it allows. The layout is read from the snapshot once, while values that
 * change are written by callbacks given to keep, keep_bar and keep_text; several of these remember
 * what they last showed and return early if it is the same. Most clicks leave as HudIntent values,
 * but paging through groups only changes group_page and rebuilds the card.
 */
#include <cmath>

#include "ui/art/art_bindings.h"
#include "ui/hud/shell_hud.h"

using Kind = SelectionCard::Kind;

static constexpr float BAR_MAX = 360;        // longest bar
static constexpr float SIDE_BY_SIDE = 620;   // with so much room for texts they stand in two columns
static constexpr Colour FEW = Colour::hex("ffe7a6");

static constexpr float ORDERS_TOP = HudFrame::BAR_HEIGHT - 8 - HudFrame::ORDER_BUTTON;

// As high as the card where there is room beside it, else above the orders.
static Rect portrait_place(const Panel &card) { return {{10, 10}, card.size().x >= 480 ? Point{112, 134} : Point{76, 92}}; }
// Where texts begin, 12 to the right of the portrait: 10 + 112 + 12 = 134 on a card at least 480
// wide, 10 + 76 + 12 = 98 on a narrower one.
static float text_left(const Panel &card) { return portrait_place(card).end().x + 12; }

void ShellHud::build_selection(Panel &card) {
    switch (snapshot->selection.kind) {
    case Kind::SOLDIERS: build_units(card); break;
    case Kind::UNIT: build_unit(card); break;
    case Kind::BUILDING: build_building(card); break;
    case Kind::SITE: build_site(card); break;
    case Kind::NOTHING: build_town(card); break;
    case Kind::BARRACKS: build_demo_barracks(card); break;
    case Kind::CITIZEN: break;
    }
    const Kind kind = snapshot->selection.kind;
    // Orders start at the text's edge only if a portrait was drawn and reaches below the top of
    // the orders, where it would lie under them. Soldiers, the town and CITIZEN have no portrait
    // here, so their orders start at 10.
    const bool beside = kind != Kind::SOLDIERS && kind != Kind::NOTHING && kind != Kind::CITIZEN && portrait_place(card).end().y > ORDERS_TOP;
    build_orders(card, beside ? text_left(card) : 10);
}

// Draws from back to front: the niche, then the picture or a glyph, then the frame over its edge.
// The picture is drawn in by 3 on each side; a glyph, used when there is no texture, is a centred
// square 20 narrower than the niche, so 92 for a niche of 112.
void ShellHud::portrait(Panel &card, const std::shared_ptr<Texture> &shown, const std::string &symbol) {
    Panel &niche = card.make<Panel>(plate("slot_empty", flat(Colour::hex("1d2a26"), accent)));
    const Rect place = portrait_place(card);
    niche.place(place);
    niche.pointer = Pointer::IGNORES;
    if (shown) picture(card, place.grown(-3), shown);
    else {
        const int32_t resource = resource_named(symbol);  // resources have colours of their own, everything else that of the player's side
        const Point side{place.size.x - 20, place.size.x - 20};
        glyph(card, {place.centre() - side / 2, side}, symbol, resource < 0 ? accent : RESOURCE_COLOURS[resource]);
    }
    frame_over(card, place, "frame_small");
}

// A range of 0 or less is shown as a dash, not as a number. Whole values get no decimals and
// others one, so 4 stays "4" and 4.25 keeps a single decimal.
static std::string shown_value(double value, bool is_range) {
    return is_range && value <= 0.0 ? "–" : Strings::decimal(value, value == std::floor(value) ? 0 : 1);
}

// Values and ids are matched by index and the loop runs over the values, so ids must be at least
// as long. The step sets the icon's size: 15 below 50, 18 below 80, otherwise 26. A cell is 20
// high or as high as its icon, whichever is more, and the icon is centred in it.
void ShellHud::stat_row(Control &to, std::span<const double> values, std::span<const char *const> ids, Point at, float step, float size) {
    for (size_t i = 0; i < values.size(); ++i) {
        const std::string id = ids[i];
        Control &cell = with_tip(to.make<Control>(), words("attribute_" + id));
        cell.pointer = Pointer::PASSES;
        const float icon = step < 50 ? 15 : step < 80 ? 18 : 26, high = std::max(20.0f, icon);
        cell.place({at + Point{step * float(i), 0}, {step - 2, high}});
        art(cell, {{0, (high - icon) / 2}, {icon, icon}}, ArtBindings::improvement_icon(id));
        const bool rounds = step < 50 && values[i] >= 100.0;  // "112.8" has no room there
        const std::string value = rounds ? Strings::decimal(values[i], 0) : shown_value(values[i], id == "range");
        strong(cell, {{icon + 4, 0}, {step - icon - 4, high}}, value, size).set_align(Align::START, Align::MIDDLE);
    }
}

void ShellHud::build_units(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    int32_t total = 0;
    for (const HudCount &group : chosen.groups) total += group.count;
    heading(label(card, {{12, 6}, {card.size().x - 24, 26}}, Strings::format_text(chosen.name, total), 21));
    strong(card, {{card.size().x - 132, 10}, {120, 20}}, chosen.cargo_text, 15).set_align(Align::END);

    // The 54 taken off covers the left margin and the paging button. A card 500 wide holds 446 /
    // 72 = 6 tiles, and the last ends at 12 + 5 * 72 + 68 = 440, left of the button at 462. At
    // least one tile per page avoids dividing by zero below.
    const int32_t groups = int32_t(chosen.groups.size()), page = live() ? std::max(1, int32_t((card.size().x - 54) / 72)) : std::max(1, groups);
    // Groups may have gone since the page was chosen, so it is brought back into range. With 14
    // groups and 6 to a page the last page is 13 / 6 = 2, showing groups 12 and 13; without groups
    // it is page 0.
    group_page = std::clamp(group_page, 0, std::max(0, groups - 1) / page);
    const int32_t first = group_page * page, end = std::min(groups, first + page);
    for (int32_t i = first; i < end; ++i) {
        const HudCount &group = chosen.groups[size_t(i)];
        const std::string id = group.id;
        Button &tile = target("group_" + id, button(card, {{12 + 72 * float(i - first), 34}, {68, 74}}));
        tile.tooltip = Strings::format_text("group", words(id), group.count);
        if (groups > 1) tile.tooltip += words("separator") + words("unit_group_hint");  // citizens build only when they are alone
        // The click names the group by its id, so it doesn't depend on the group's place in the
        // list, which can change after the tile was made.
        tile.clicked.connect([this, id] { intent({.action = HudIntent::SELECT_GROUP, .id = id}); });
        if (const std::shared_ptr<Texture> shown = live() ? ArtBindings::command_icon("train", id, snapshot->age) : nullptr)
            picture(tile, {{6, 2}, {56, 56}}, shown);
        else glyph(tile, {{16, 8}, {36, 36}}, live() ? std::string(provider->unit_glyph(id)) : id, accent);
        outlined(strong(tile, {{0, 48}, {68, 18}}, Strings::format_text("count", group.count), 15)).set_align(Align::MIDDLE);
        // The bar appears only if the group has a health value now. The callback tests the index
        // again, since a later snapshot may hold fewer groups; the bar then falls to 0.
        if (size_t(i) < chosen.group_health.size())
            keep_bar(progress(tile, {{6, 67}, {56, 4}}, 0, accent), [i](const HudSnapshot &s) {
                const std::vector<double> &health = s.selection.group_health;
                return size_t(i) < health.size() ? health[size_t(i)] : 0.0;
            });
    }
    if (groups > page) {
        Button &next = target("next_groups", button(card, {{card.size().x - 38, 34}, {26, 74}}, words("next_page")));
        next.tooltip = words("next_groups");
        // The number of pages is rounded up, 14 groups at 6 to a page giving 19 / 6 = 3, and the
        // remainder leads from the last page back to the first.
        next.clicked.connect([this, pages = (groups + page - 1) / page] {
            group_page = (group_page + 1) % pages;
            rebuild(SELECTION);
        });
    }
    if (!live()) label(card, {{12, 100}, {300, 12}}, words("army_hint"), 10, DIM);
}

void ShellHud::build_unit(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    // On a card 800 wide, x is 134 and room 656, which is enough for two columns. The bar is then
    // 360, and the second column starts at 134 + 360 + 28 = 522. On narrower cards everything
    // stays in one column from x.
    const float x = text_left(card), room = card.size().x - x - 10, bar = std::min(BAR_MAX, room);
    const bool beside = room >= SIDE_BY_SIDE;  // what it can do stands beside how it is
    const float more = beside ? x + bar + 28 : x, width = beside ? bar : room;
    portrait(card, live() ? ArtBindings::command_icon("train", chosen.portrait.empty() ? chosen.name : chosen.portrait, snapshot->age) : nullptr,
             "citizen");
    fit(heading(label(card, {{x, 6}, {bar - 96, 28}}, words(chosen.name), 22)), 14);
    // Starts empty, as the callback below supplies the text. The label takes the last 96 of the
    // bar's width, which is why the name beside it gets only bar - 96.
    Label &health = strong(card, {{x + bar - 96, 13}, {96, 20}}, "", 15, DIM);
    health.set_align(Align::END);
    keep_text(health, "health", [](const HudSnapshot &s) { return std::array{int64_t(s.selection.hp), int64_t(s.selection.max_hp)}; });
    keep_bar(progress(card, {{x, 36}, {bar, 8}}, 0, accent),
             [](const HudSnapshot &s) { return s.selection.hp / std::max(1.0, s.selection.max_hp); });

    // A dynamic task arrives as finished text and is shown as it is; any other is an id that has
    // to go through words().
    Label &task = label(card, {{x, 49}, {width, 20}}, chosen.dynamic_task ? chosen.task : words(chosen.task), beside ? 16 : 14, accent_text());
    task.set_shortened(true);
    if (chosen.dynamic_task) {
        task.pointer = Pointer::PASSES;
        keep([&task](const HudSnapshot &s) {
            // The tooltip doubles as the memory of the last text, so the label is only written
            // when the task changes. It also lets a shortened line be read in full.
            if (task.tooltip == s.selection.task) return;
            task.set_text(task.tooltip = s.selection.task);
        });
    }
    constexpr const char *STATS[] = {"attack", "armour", "range", "speed"};
    // Beside the first column the four values share what is left, up to 96 each: on a card 800
    // wide (800 - 522 - 10) / 4 = 67. That is below 80, so the text is 15 rather than 20.
    const float step = beside ? std::min(96.0f, (card.size().x - more - 10) / std::size(STATS)) : 72;
    stat_row(card, chosen.stats, STATS, {more, beside ? 10.0f : 70.0f}, step, step < 80 ? 15 : 20);

    const Rect last{{more, beside ? 46.0f : 91.0f}, {card.size().x - more - 10, 19}};
    const float size = beside ? 15 : 13;
    std::vector<std::string> parts;
    const std::string none = words("no_counter");
    // A text that ends in the "no_counter" words says nothing of use and is dropped, which can
    // leave its line free for the cargo.
    for (const std::string &part : {chosen.beats_text, chosen.weak_text})
        if (!part.ends_with(none)) parts.push_back(part);
    // What the unit beats and is weak to comes first, unless both parts were dropped and there is
    // cargo to show instead. The plain beats id is the last resort, reached only when both
    // beats_text and cargo_text are empty.
    if (!chosen.beats_text.empty() && (!parts.empty() || chosen.cargo_text.empty())) {
        // Without the second column there is height for one line only, so just the first part is
        // drawn; the tooltip holds both texts.
        for (size_t i = 0; i < parts.size() && (i == 0 || beside); ++i) {  // one below the other
            Label &line = label(card, {last.position + Point{0, 21 * float(i)}, last.size}, parts[i], size, accent_text());
            line.set_shortened(true);
            with_tip(line, chosen.beats_text + "\n" + chosen.weak_text);
        }
    } else if (!chosen.cargo_text.empty()) {
        with_tip(label(card, last, chosen.cargo_text, size), chosen.cargo_text);
    } else {
        label(card, last, words(chosen.beats), size, accent_text());
    }
}

void ShellHud::build_building(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    const float all = card.size().x, x = text_left(card);
    // A building with a look of its own is pictured in that, otherwise in the current age. If
    // there is no such picture, order_picture is asked below, and after that the portrait falls
    // back to a glyph.
    const std::shared_ptr<Texture> building = ArtBindings::command_icon("build", chosen.name, chosen.look.empty() ? snapshot->age : chosen.look);
    portrait(card, building ? building : order_picture(chosen.name), "settlement");

    // A town centre shows the next age on the right, others what their units have been taught.
    float width = all - x - 10;
    const HudCommand &advance = snapshot->advance;
    // The two uses of the right side exclude each other, with the next age going first.
    // Improvements also need a finished building and at least one type, which build_improvements
    // relies on when it takes the first.
    const bool advances = !advance.blank && !advance.next_age.empty();
    const bool improves = !advances && chosen.progress >= 1.0 && !snapshot->improvements.types.empty();
    // On a card 544 wide, width starts at 400: the next age takes 0.45 * 400 = 180, and 400 - 180
    // - 8 = 212 remains for the texts.
    const float aside = advances ? std::clamp(0.45f * width, 160.0f, 200.0f) : improves ? 200 : 0;
    if (aside > 0) width -= aside + 8;
    constexpr float COLUMN = 300;
    const bool beside = width >= COLUMN + 240;  // the queue stands beside how the building is
    const bool low = hud.taller > 0 && !beside;  // then the queue, whose tiles a finger shall hit, has room below the next age
    // Beside the texts the queue gets what their 300 and a gap of 24 leave, at least 216. Below
    // them it may run the full width if the right side is free at its height, else it must stop
    // where the texts do.
    const float queue = beside ? width - COLUMN - 24 : improves || low ? all - x - 10 : width;
    if (beside) width = COLUMN;

    const std::string name = words(chosen.title.empty() ? chosen.name : chosen.title);
    fit(heading(label(card, {{x, 5}, {width, 27}}, chosen.count > 1 ? Strings::format_text("several_chosen", name, chosen.count) : name, 21)), 14);
    Label &health = strong(card, {{x, 31}, {width * 0.55f, 18}}, "", 14, DIM);
    keep_text(health, "health", [](const HudSnapshot &s) { return std::array{int64_t(s.selection.hp), int64_t(s.selection.max_hp)}; });
    // One place serves two readings: the progress of the work while the building is unfinished,
    // then workers against capacity if it has any.
    if (chosen.progress < 1.0) {
        Label &work = label(card, {{x + width * 0.55f, 31}, {width * 0.45f, 18}}, "", 13, DIM);
        work.set_shortened(true);
        keep_text(work, "construction", [](const HudSnapshot &s) { return std::array{int64_t(s.selection.progress * 100)}; });
    } else if (chosen.capacity > 0) {
        Label &farmers = strong(card, {{x + width * 0.55f, 31}, {width * 0.45f, 18}}, "", 14);
        with_tip(farmers, words("granary_farmers_tip"));
        keep_text(farmers, "granary_farmers", [](const HudSnapshot &s) { return std::array{s.selection.workers, s.selection.capacity}; });
    }
    // Dividing by at least 1 keeps the bar valid when max_hp is 0.
    keep_bar(progress(card, {{x, 50}, {std::min(BAR_MAX, width), 7}}, 0, accent),
             [](const HudSnapshot &s) { return s.selection.hp / std::max(1.0, s.selection.max_hp); });

    const bool makes = !snapshot->tabs.empty();  // a house has no queue
    // build_queue reads the first entry without a test, so it may only be called with a queue that
    // isn't empty. Beside the texts the tiles are half as large again.
    if (!chosen.queue.empty()) build_queue(card, beside ? Point{x + COLUMN + 24, 12} : Point{x, 60}, queue, beside ? 1.5f : 1.0f);
    else if (makes) label(card, {{x, 64}, {width, 18}}, Strings::format_text("real_queue", 0), 14, DIM);

    Label &inside = label(card, {{x, 94}, {all - x - 10, 18}}, "", beside ? 14 : 12);
    inside.set_shortened(true);
    inside.pointer = Pointer::PASSES;
    // One line serves both texts, with the rally text shown only while there is no inside_text.
    // Without a tip the line itself becomes the tooltip, and both are only written when they
    // differ.
    keep([&inside](const HudSnapshot &s) {
        const SelectionCard &now = s.selection;
        const std::string &line = now.inside_text.empty() ? now.rally_text : now.inside_text,
                          &tip = now.inside_tip.empty() ? line : now.inside_tip;
        if (inside.text() != line) inside.set_text(line);
        if (inside.tooltip != tip) inside.tooltip = tip;
    });
    if (advances) build_advance(card, {{all - aside - 10, low ? 4.0f : 8.0f}, {aside, low ? 54.0f : 70.0f}});
    if (improves) build_improvements(card);
}

// Makes a tile without a click handler; build_queue adds that. An entry can be a unit, a research
// or another order, so the picture is looked for in that order, and if none exists the cancel mark
// stands in.
Button &ShellHud::queue_tile(Panel &card, Rect at, const std::string &id) {
    Button &tile = card.make<Button>();
    tile.place(at);
    tile.focusable = false;
    const PlatePointer niche = plate("slot", nullptr), hovered = plate("slot_hover", nullptr);
    tile.set_plates({niche, hovered, hovered, niche, nullptr});
    std::shared_ptr<Texture> shown = ArtBindings::command_icon("train", id, snapshot->age);
    if (!shown) shown = ArtBindings::command_icon("research", id, snapshot->age);
    if (!shown) shown = ArtBindings::order_icon(id);
    const Rect inside = Rect{{}, at.size}.grown(-3);
    if (shown) picture(tile, inside, shown);
    else strong(tile, inside, words("cancel_mark"), 15).set_align(Align::MIDDLE, Align::MIDDLE);
    return tile;
}

// What is being made, and behind it the rest of the queue: the same things in a row share a tile.
void ShellHud::build_queue(Panel &card, Point at, float width, float size) {
    // The sides are 34 and 30 at size 1, and 51 and 45 at size 1.5. The entry in work always has a
    // tile to itself, as only it has seconds and a progress bar.
    const float lead_side = 34 * size, tile_side = 30 * size;
    const std::vector<SelectionCard::QueueTile> &queue = snapshot->selection.queue;
    // The queue moves up, and the tiles are made anew, some steps after the click, online later still: another click until
    // then means the entry before.
    const auto cancel = [this](Button &tile, int32_t first, int32_t last) {
        constexpr int64_t MOVES_UP_STEPS = 10;
        // Each tile counts down on its own. For entries 3 to 5, quick clicks cancel 5, 4 and 3,
        // and a fourth sends nothing because next is then below first. Every click renews the
        // step, so counting starts again at 5 only after a pause of more than 10 steps.
        tile.clicked.connect([this, first, last, next = last, step = snapshot->step]() mutable {
            if (snapshot->step - step > MOVES_UP_STEPS) next = last;
            step = snapshot->step;
            if (next >= first) intent({.action = HudIntent::CANCEL_QUEUE, .index = next--});
        });
    };
    const std::string lead_name = "cancel_queue_" + std::to_string(queue[0].index);
    Button &lead = target(lead_name, queue_tile(card, {at, {lead_side, lead_side}}, queue[0].id));
    lead.tooltip = queue[0].name + words("separator") + words("cancel_pending");
    cancel(lead, queue[0].index, queue[0].index);
    Label &seconds = target("queue_seconds", outlined(strong(lead, {{0, 1}, {lead_side - 3, 18}}, "", size > 1 ? 14 : 11, {})));
    seconds.set_align(Align::END);
    // The queue can run empty before the card is rebuilt, so both callbacks test for that before
    // they read the first entry.
    keep_text(seconds, "queue_seconds",
              [](const HudSnapshot &s) { return std::array{s.selection.queue.empty() ? 0 : s.selection.queue[0].seconds}; });
    keep_bar(progress(lead, {{3, lead_side - 6}, {lead_side - 6, 3}}, 0, accent),
             [](const HudSnapshot &s) { return s.selection.queue.empty() ? 0.0 : s.selection.queue[0].progress; });

    // Returns the index after the last entry with the same id and name as entry i. For A A B
    // starting at 0 it gives 2. The result is at least i + 1, so loops that step by it always move
    // on.
    const auto run_end = [&](size_t i) {
        size_t end = i + 1;
        while (end < queue.size() && queue[end].id == queue[i].id && queue[end].name == queue[i].name) ++end;
        return end;
    };
    float gap = 4, y = at.y;
    if (hud.taller > 0) {  // as wide as a finger needs, if all have room
        int32_t tiles = 0;
        for (size_t i = 1; i < queue.size(); i = run_end(i)) ++tiles;
        // The room each tile gets, less the tile itself: with width 234, a lead of 34 and 5 tiles,
        // 200 / 5 - 30 = 10. The gap grows towards a finger's width, converted by the HUD's scale,
        // but not beyond this and never below 4.
        const float spare = (width - lead_side) / float(std::max(1, tiles)) - tile_side;
        gap = std::max(gap, std::min(spare, HudFrame::FINGER / hud.scale - tile_side));
        y += lead_side - tile_side;  // clear of the next age
    }
    float x = at.x + lead_side + std::max(6.0f, gap);
    // Tiles that would pass the right edge are left out; the 0.1 forgives rounding, so one that
    // fits exactly isn't lost. The body sets end before the loop's step uses it.
    for (size_t i = 1, end; i < queue.size() && x + tile_side <= at.x + width + 0.1f; i = end, x += tile_side + gap) {
        end = run_end(i);
        const int32_t count = int32_t(end - i);
        // The tile bears the name of the last entry in its run, the one the first click cancels.
        // The other entries become aliases, so each index in the run still leads to this tile.
        Button &tile = target("cancel_queue_" + std::to_string(queue[end - 1].index), queue_tile(card, {{x, y}, {tile_side, tile_side}}, queue[i].id));
        for (size_t other = i; other + 1 < end; ++other) alias("cancel_queue_" + std::to_string(queue[other].index), tile);
        tile.tooltip = Strings::format_text(by_hand("queue_stack_tip"), queue[i].name, count);
        if (count > 1)
            outlined(strong(tile, {{0, tile_side - 18}, {tile_side - 2, 17}}, Strings::format_text("queue_stack", count), size > 1 ? 15 : 12, FEW)).set_align(Align::END);
        cancel(tile, queue[i].index, queue[end - 1].index);
    }
}

void ShellHud::build_advance(Panel &card, Rect at) {
    const HudCommand &advance = snapshot->advance;
    // build_building passes a height of 54 for the low form and 70 otherwise, so 60 tells them
    // apart; the offsets below follow from it.
    const bool ready = advance.ready(), low = at.size.y < 60;
    Button &made = target("advance", card.make<Button>());
    made.place(at);
    made.hinted = true;
    made.focusable = false;
    const PlatePointer dull = plate("button_disabled", flat(Colour::hex("1d2623"), Colour::hex("4a5551")));
    // An advance that isn't ready only looks dull. The button isn't disabled, and its click still
    // goes to activate_advance.
    if (!ready) made.set_plates({dull, dull, dull, dull, nullptr});
    made.clicked.connect([this] { activate_advance(); });

    const Colour ink = ready ? Colour{} : DIM;
    const std::string age = words(advance.next_age), whole = Strings::format_text("advance_to", age);
    Label &title = strong(made, {{10, low ? 2.0f : 5.0f}, {at.size.x - 34, 20}}, whole, 14, ink);
    title.set_shortened(true);
    // If "advance to" with the age's name doesn't fit, the name alone is tried. The size goes back
    // to 14 first, so the shorter text doesn't start from the size tried for the longer one.
    if (!fits(fit(title))) {
        title.set_text(age);
        title.set_font_size(14);
        fit(title, 10);
    }
    if (has_keys()) strong(made, {{at.size.x - 24, 5}, {14, 18}}, advance.key_text, 12, accent_text()).set_align(Align::END);

    // Resource is the index into the cost and colour tables, or -1 for the count of buildings,
    // which is no resource and must not be used as an index.
    struct Cost {
        std::string glyph, text;
        int32_t resource;
    };
    std::vector<Cost> costs;
    for (int32_t i = 0; i < RESOURCES; ++i)
        if (advance.cost[size_t(i)] > 0.0) costs.push_back({RESOURCE_NAMES[i], Strings::decimal(advance.cost[size_t(i)], 0), i});
    if (advance.buildings_have < advance.buildings_need)
        costs.push_back({"house", std::to_string(advance.buildings_have) + "/" + std::to_string(advance.buildings_need), -1});
    if (costs.empty()) {
        label(made, {{10, low ? 28.0f : 36.0f}, {at.size.x - 20, 18}}, words("free"), 12, DIM);
        return;
    }
    const float room = at.size.x - 20;
    float needed = 0;
    for (const Cost &cost : costs) needed += 27 + 8 * float(cost.text.size());
    // The estimate is 27 for the icon and gaps plus 8 per character. With a room of 180, three
    // costs of three characters need 3 * 51 = 153 and take one row; four need 204 and go into two
    // rows of two. The row length is rounded up, so an odd one goes in the first row.
    const size_t rows = needed <= room ? 1 : 2, a_row = (costs.size() + rows - 1) / rows;
    const float step = std::min(62.0f, room / float(a_row)), icon = rows == 1 ? 18 : 15;
    for (size_t i = 0; i < costs.size(); ++i) {
        const Cost &cost = costs[i];
        const Point place{10 + float(i % a_row) * step, rows == 1 ? (low ? 28 : 36) : (low ? 20 : 29) + (low ? 16 : 19) * float(i / a_row)};
        glyph(made, {place, {icon, icon}}, cost.glyph, cost.resource < 0 ? SHORT : RESOURCE_COLOURS[cost.resource]);
        Label &text = strong(made, {place + Point{icon + 3, 0}, {step - icon, 18}}, cost.text, rows == 1 ? 13 : 12, SHORT);
        // The building count is listed only while it falls short, so it keeps the colour for
        // lacking and needs no callback.
        if (cost.resource < 0) continue;
        const double price = advance.cost[size_t(cost.resource)];
        // Starts at -1, which is neither 0 nor 1, so the first call always sets the colour. After
        // that it changes only when the stock crosses the price, while an advance that isn't ready
        // stays dim even where the stock is enough.
        keep([&text, price, i = size_t(cost.resource), ink, shown = -1](const HudSnapshot &s) mutable {
            const int lacking = s.resources[i].amount < price;
            if (lacking == shown) return;
            text.set_colour((shown = lacking) ? SHORT : ink == DIM ? DIM : BRIGHT);
        });
    }
}

void ShellHud::build_improvements(Panel &card) {
    const HudImprovements &all = snapshot->improvements;
    // Only the first type is drawn, so the list must not be empty; build_building makes sure of
    // that before calling.
    const HudImprovements::Type &type = all.types[0];
    const float left = card.size().x - 182, width = 172;
    const auto points = [](const HudImprovements::Type &of) { return std::to_string(of.spent) + "/" + std::to_string(of.max_points); };
    // Lists the attributes whose effective value differs from the base. Base, effective and
    // attributes belong together by index.
    const auto changes = [&](const HudImprovements::Type &of) {
        std::string list;
        for (size_t i = 0; i < all.attributes.size(); ++i)
            if (of.base[i] != of.effective[i])
                list += (list.empty() ? "" : "  ") + words("attribute_" + all.attributes[i]) + " " + Strings::change(of.base[i], of.effective[i]);
        return list;
    };
    // The card has room for one kind; hovering tells of all that were improved.
    std::string improved;
    for (const HudImprovements::Type &of : all.types)
        if (of.spent > 0) improved += (improved.empty() ? "" : "\n") + words(of.id) + " " + points(of) + "  " + changes(of);
    // Returns the width used, 18 with a picture and 0 without, so the text beside it moves left
    // when there is no icon.
    const auto icon = [&](const std::string &attribute, Point at) {
        return art(card, {at, {14, 14}}, ArtBindings::improvement_icon(attribute)).texture() ? 18.0f : 0.0f;
    };
    float shift = 0;
    for (const HudImprovements::Unit &unit : all.points) {
        // Finds the attribute with the most points, the first one if several are equal, and marks
        // the heading with its icon. With no points spent there is no icon and the heading isn't
        // shifted.
        const auto most = std::max_element(unit.points.begin(), unit.points.end());
        if (unit.id == type.id && *most > 0) shift = icon(all.attributes[size_t(most - unit.points.begin())], {left, 7});
    }
    with_tip(label(card, {{left + shift, 5}, {width - shift - 20, 18}}, words("improve_points") + " " + points(type), 14, DIM),
             words("improve_points_tip") + (improved.empty() ? "" : "\n" + improved));

    // In two columns: so all five attributes have room.
    int32_t shown = 0;
    for (size_t i = 0; i < all.attributes.size(); ++i) {
        if (type.base[i] == type.effective[i]) continue;
        // Counts only attributes that are drawn, so unchanged ones leave no holes. The fourth has
        // shown = 3: second column, second row, at left + 86 and 24 + 14 = 38.
        const Point at{left + width / 2 * float(shown % 2), 24 + 14 * float(shown / 2)};
        const float beside = icon(all.attributes[i], at);
        with_tip(fit(label(card, {at + Point{beside, -1}, {width / 2 - beside - 4, 16}}, Strings::change(type.base[i], type.effective[i]), 12, BRIGHT), 9),
                 words("attribute_" + all.attributes[i]));
        ++shown;
    }
    if (shown == 0) label(card, {{left, 24}, {width, 18}}, words("improve_effective"), 12, BRIGHT);
    if (!all.queue.empty())
        with_tip(art(card, {{card.size().x - 24, 8}, {16, 16}}, ArtBindings::improvement_marker()), words("improve_points"));
}

void ShellHud::build_site(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    const bool mine = chosen.name == "stone" || chosen.name == "gold" || chosen.name == "iron";
    const float x = text_left(card), width = card.size().x - x - 10;
    // The three mined materials have a glyph named after them; every other site is shown with the
    // one for food.
    portrait(card, nullptr, mine ? chosen.name : "food");
    heading(label(card, {{x, 6}, {width, 28}}, words(chosen.title), 22));
    Label &left = target("site_left", label(card, {{x, 36}, {width, 24}}, "", 19));
    // The -1 makes the first call write the text. Amounts are cut to whole numbers before
    // comparing, so a change from 120.9 to 120.2 doesn't touch the label.
    keep([&left, shown = int64_t(-1)](const HudSnapshot &s) mutable {
        const int64_t amount = int64_t(s.selection.amount);
        if (amount == shown) return;
        left.set_text(Strings::format_text("site_left_n", Strings::thousands(shown = amount)));
    });
    // An endless site has no end to measure against, and without a full amount there is no share
    // to show, so neither gets a bar.
    if (!chosen.endless && chosen.full > 0.0)
        keep_bar(progress(card, {{x, 62}, {std::min(BAR_MAX, width), 8}}, 0, accent),
                 [](const HudSnapshot &s) { return s.selection.amount / std::max(1.0, s.selection.full); });
    if (chosen.capacity > 0)
        keep_text(label(card, {{x, 76}, {width, 20}}, "", 15, DIM), "site_working_n", [](const HudSnapshot &s) {
            return std::array{s.selection.workers, s.selection.capacity};
        });
    if (!chosen.bonus_text.empty()) fit(label(card, {{x, 98}, {width, 20}}, chosen.bonus_text, 14, accent_text()), 10);
}

// Nothing is chosen: how the town is doing, and the way to whoever has nothing to do.
void ShellHud::build_town(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    const float width = card.size().x - 24, button_width = std::min(width, 620.0f);
    heading(label(card, {{12, 6}, {width, 28}}, words(chosen.name), 22));
    // Without a summary the card ends at its heading, and none of the callbacks below is
    // registered.
    if (!chosen.summary) return;
    Label &people = label(card, {{12, 36}, {width, 21}}, "", 16);
    // An empty optional equals no array, so the first call always writes. With 10 citizens, 2
    // moved in and 3 sheltering, the line tells of 12 people, 5 of them inside: those sheltering
    // are already among the citizens and mustn't be added twice.
    keep([&people, was = std::optional<std::array<int32_t, 3>>()](const HudSnapshot &s) mutable {
        const SelectionCard &now = s.selection;
        // Who shelters is still a unit, who has moved in isn't any more.
        const std::array all{now.citizens + now.moved_in, now.moved_in + now.sheltering, now.soldiers};
        if (was == all) return;
        was = all;
        people.set_text(all[1] > 0 ? Strings::format_text("town_people_inside", all[0], all[1], all[2])
                                   : Strings::format_text("town_people", all[0], all[2]));
    });

    Label &training = label(card, {{12, 58}, {width, 19}}, "", 14, DIM);
    training.set_shortened(true);
    keep([this, &training, was = std::optional<std::vector<HudCount>>()](const HudSnapshot &s) mutable {
        if (was == s.selection.training) return;
        was = s.selection.training;
        std::string list;
        for (const HudCount &row : *was) list += (list.empty() ? "" : ", ") + Strings::format_text("cost_item", row.count, words(row.id));
        training.set_text(list.empty() ? words("town_training_none") : Strings::format_text("town_training", list));
    });

    Button &idle = target("idle_building", button(card, {{12, 81}, {button_width, 28}}));
    idle.set_font(UiTheme::body(600), 14);
    idle.focusable = false;
    idle.clicked.connect([this] { intent({.action = HudIntent::IDLE_BUILDING}); });
    // The text gives the number of idle buildings but names each kind once: two of one kind and
    // one of another give 3 and two names. Only entries before the current one are searched, which
    // keeps the order of first appearance.
    keep([this, &idle, was = std::optional<std::vector<SelectionCard::Producer>>()](const HudSnapshot &s) mutable {
        const SelectionCard &now = s.selection;
        if (was == now.idle_buildings) return;
        was = now.idle_buildings;
        std::string kinds;
        for (size_t i = 0; i < was->size(); ++i) {
            const std::string &id = (*was)[i].id;
            const bool known = std::any_of(was->begin(), was->begin() + long(i), [&](const auto &other) { return other.id == id; });
            if (!known) kinds += (kinds.empty() ? "" : ", ") + words(id);
        }
        const std::string text = !was->empty()       ? Strings::format_text("town_idle_buildings", int64_t(was->size()), kinds)
                                 : now.producers > 0 ? words("town_all_busy")
                                                     : words("town_no_centre");
        // The text is cut to the button's width less 8 on either side. With nothing idle the
        // button is disabled and only tells whether all are busy or there is no producer.
        idle.set_text(idle.font()->shortened(text, idle.font_size(), idle.size().x - 16));
        idle.set_disabled(was->empty());
        idle.tooltip = was->empty() ? "" : words("quick_idle_building");
    });

    Label &age = label(card, {{12, 114}, {width, 19}}, "", 14, DIM);
    age.set_shortened(true);
    Bar &advancing = progress(card, {{12, 136}, {std::min(BAR_MAX, width), 6}}, 0, accent);
    keep([this, &age, &advancing, was = std::string("?"), moving = false](const HudSnapshot &s) mutable {
        const SelectionCard &now = s.selection;
        const bool moves = now.advancing > 0.0;
        // The bar is set before the early return, because progress moves on while the age and the
        // text stay the same.
        advancing.set_value(now.advancing);
        if (was == now.next_age && moving == moves) return;
        was = now.next_age, moving = moves;
        advancing.set_visible(moves);
        age.set_text(was.empty() ? words("town_final_age") : Strings::format_text(moves ? "town_advancing" : "town_next_age", words(was)));
    });
}

// Unlike the other cards, this one registers no callbacks: its numbers and bars are those of the
// snapshot it was built from. Queue entries are cancelled by their position in the list, not by an
// index they carry.
void ShellHud::build_demo_barracks(Panel &card) {
    const SelectionCard &chosen = snapshot->selection;
    const float x = text_left(card), width = card.size().x - x - 10;
    portrait(card, nullptr, "barracks");
    heading(label(card, {{x, 6}, {width, 24}}, words(chosen.name), 18));
    label(card, {{x, 29}, {150, 16}}, Strings::format_text("health", int64_t(chosen.hp), int64_t(chosen.max_hp)), 12, DIM);
    progress(card, {{x, 46}, {std::min(BAR_MAX, width), 4}}, chosen.hp / chosen.max_hp, accent);
    label(card, {{x + 160, 29}, {150, 16}}, Strings::format_text("queue", int64_t(chosen.queue.size())), 12, DIM);
    for (size_t i = 0; i < chosen.queue.size(); ++i) {
        const double done = chosen.queue[i].progress;
        Panel &tile = card.make<Panel>(plate("slot", flat(Colour::hex("1d2a26"))));
        tile.place({{x + 62 * float(i), 54}, {58, 40}});
        const std::string symbol = i % 2 == 0 ? "melee" : "spear";
        tile.tooltip = Strings::format_text("queue_entry", words(symbol), int64_t(done * 100));
        glyph(tile, {{6, 6}, {26, 26}}, symbol, accent);
        progress(tile, {{4, 34}, {50, 3}}, done, accent);
        Button &cancel = target("cancel_queue_" + std::to_string(i), button(tile, {{38, 3}, {17, 17}}, words("cancel_mark")));
        cancel.tooltip = words("cancel");
        cancel.clicked.connect([this, i] { intent({.action = HudIntent::CANCEL_QUEUE, .index = int32_t(i)}); });
    }
    Button &rally = target("rally", button(card, {{card.size().x - 140, 112}, {130, 34}}, words(chosen.rally)));
    rally.clicked.connect([this] { intent({.action = HudIntent::RALLY}); });
    const auto &commands = snapshot->commands;
    // The marker depends on the commands offered, not on the selection: one REARM among them is
    // enough.
    if (std::any_of(commands.begin(), commands.end(), [](const HudCommand &c) { return c.request.entry.type == Action::REARM; }))
        with_tip(art(card, {{card.size().x - 28, 8}, {18, 18}}, ArtBindings::marker("rearm")), words("rearm"));
}
