#include <cmath>

#include "engine/ui/interface.h"
#include "ui/art/art_bindings.h"
#include "ui/hud/shell_hud.h"

using Availability = HudCommand::Availability;

// How a button looks that can be pressed, that is too dear, and that can't be pressed.
struct Look {
    Colour socket, picture, tile;  // painted niche, picture in it, plain tile without a niche
};
static constexpr Colour TILE = Colour::hex("8f9a86");
static constexpr Look LOOKS[] = {
    {{}, {}, TILE},
    {{1, 0.62f, 0.55f, 1}, {1, 0.72f, 0.66f, 1}, Colour::hex("9a5a4c")},
    {{0.6f, 0.6f, 0.6f, 1}, {0.42f, 0.42f, 0.42f, 1}, TILE.darkened(0.45f)}};
static const Look &look_of(const HudCommand &command) { return LOOKS[size_t(command.availability)]; }

static Colour ink_of(const HudCommand &command, Colour accent) {
    return command.ready() ? accent : Colour::hex(command.availability == Availability::UNAFFORDABLE ? "ddb17b" : "7c8c86");
}

static constexpr Colour SHADE{0.85f, 0.85f, 0.85f, 1};

static std::string whole(double value) { return Strings::decimal(value, 0); }

std::shared_ptr<Texture> ShellHud::order_picture(std::string_view id) {
    std::shared_ptr<Texture> found = ArtBindings::order_icon(Glyph::symbol_for(id));
    return found ? found : ArtBindings::order_icon(id);
}

void ShellHud::build_commands(Panel &panel) {
    command_buttons.clear();
    const std::vector<HudTab> &tabs = snapshot->tabs;
    const float width = (276 - 4 * (float(tabs.size()) - 1)) / std::max(1.0f, float(tabs.size()));
    float x = 8;
    for (const HudTab &tab : tabs) {
        const std::string id = tab.id, name = words("tab_" + id);
        const bool open = id == snapshot->tab;
        Button &made = target("tab_" + id, button(panel, {{x, 8}, {width, HudFrame::TAB_HEIGHT + hud.taller}}, name));
        if (open && tab.count > 10) made.set_text(Strings::format_text("tab_more", name, snapshot->page + 1, (tab.count + 9) / 10));
        made.set_font(UiTheme::body(600), 12);
        made.set_inks({{}, {}, UiTheme::GOLD, {}});
        made.focusable = false;
        made.set_disabled(!tab.enabled);
        made.set_down(open);
        made.clicked.connect([this, id] { intent({.action = HudIntent::TAB, .id = id}); });
        x += width + 4;
    }
    for (int32_t i = 0; i < int32_t(snapshot->commands.size()); ++i) build_cell(panel, i);

    // Upgrades stand in the lower row, below those who can be trained.
    const auto &cells = snapshot->commands;
    const SelectionCard &chosen = snapshot->selection;
    const size_t blank = size_t(std::find_if(cells.begin(), cells.end(), [](const HudCommand &c) { return !c.blank || c.ready(); }) - cells.begin());
    const bool nothing = blank == cells.size();
    if (!live() || !(nothing || (blank >= 5 && !chosen.hint.empty()))) return;
    for (size_t i = 0; i < (nothing ? cells.size() : 5); ++i) command_buttons[i]->tint = {1, 1, 1, 0.35f};
    const std::string hint = chosen.kind == SelectionCard::Kind::NOTHING ? "production_hint_nothing"
                             : chosen.hint.empty()                       ? "production_hint_none"
                                                                         : by_hand(chosen.hint);
    Label &line = label(panel, {{16, 38 + hud.taller}, {260, nothing ? 108.0f : HudFrame::COMMAND_BUTTON}}, words(hint), 13, DIM);
    line.set_wrap(true);
    line.set_align(Align::MIDDLE, Align::MIDDLE);
}

void ShellHud::build_cell(Panel &panel, int32_t index) {
    const HudCommand &command = snapshot->commands[size_t(index)];
    constexpr float SIDE = HudFrame::COMMAND_BUTTON;
    Button &cell = target("cell_" + std::to_string(index), panel.make<Button>());
    cell.place({{8 + float(index % 5) * (SIDE + 4), 38 + hud.taller + float(index / 5) * (SIDE + 4)}, {SIDE, SIDE}});
    cell.hinted = !command.blank;
    cell.focusable = !live();
    command_buttons.push_back(&cell);
    if (live() && command.blank) {
        const PlatePointer empty = plate("slot_empty", flat(Colour::hex("0f1513b0"), Colour::hex("26332e")));
        cell.set_plates({empty, empty, empty, empty, nullptr});
        cell.set_disabled(true);
        return;
    }

    const Look &look = look_of(command);
    const Colour ink = ink_of(command, accent);
    if (const PlatePointer niche = UiTheme::shared("slot", look.socket)) {
        cell.set_plates({command.chosen ? UiTheme::shared("slot_hover") : niche, UiTheme::shared("slot_hover"), UiTheme::shared("slot_hover", SHADE),
                         niche, UiTheme::ring()});
    } else if (!command.ready()) {
        const PlatePointer dull = flat(Colour::hex(command.availability == Availability::DISABLED ? "192320" : "40362b"), ink.darkened(0.4f));
        cell.set_plates({dull, {}, {}, dull, {}});
    } else if (command.chosen) {
        cell.set_plates({flat(Colour::hex("34453e"), UiTheme::GOLD, 6, 2), {}, {}, {}, {}});
    }

    const HudCommand::Availability state = command.availability;
    const std::string &age = snapshot->age, &kind = command.glyph_group;
    std::shared_ptr<Texture> shown;
    if (!command.upgrade_to.empty()) shown = ArtBindings::command_icon("train", command.upgrade_to, age);
    if (!shown)
        shown = kind == "improve" ? ArtBindings::improve_icon(command.request.attribute, age, command.id)
                                  : ArtBindings::command_icon(kind, command.id, age);
    if (!shown && kind == "improve") shown = ArtBindings::texture(ArtBindings::improvement_icon(command.request.attribute));
    if (!shown) shown = order_picture(command.glyph);
    if (shown) {
        const bool niche = UiTheme::hud_piece("slot").texture != nullptr;
        const float inset = niche ? 5 : 3;
        const Rect tile{{inset, inset}, {SIDE - 2 * inset, SIDE - 2 * inset}};
        if (!niche) swatch(cell, tile, look.tile);
        picture(cell, tile, shown, look.picture);
        if (!command.upgrade_to.empty())
            picture(cell, {{SIDE - 20, 2}, {18, 18}}, ArtBindings::texture(ArtBindings::marker("rearm")),
                    state == Availability::DISABLED ? LOOKS[2].socket : Colour{});
        // Every kind of unit has the same five: its likeness tells them apart.
        if (kind == "improve") picture(cell, {{2, 2}, {22, 22}}, ArtBindings::command_icon("train", command.id, age), look.picture);
    } else if (kind == "trade") {
        draw_bargain(cell, command);
    } else {
        const Colour colour = kind != "formation" ? ink : command.chosen ? UiTheme::GOLD : Colour::hex("cfc3a2");
        glyph(cell, {{8, 8}, {36, 36}}, command.glyph, colour, kind);
    }
    if (command.chosen) light(cell);
    key_letter(cell, command, ink, shown || kind == "formation");

    const bool trains = kind == "train";
    if (const int32_t waiting = trains || kind == "research" ? queued(command.id) : 0)
        outlined(target("queued_" + command.id, strong(cell, {{5, 2}, {24, 18}}, std::to_string(waiting), 14, Colour::hex("ffe7a6"))), 2);
    cell.clicked.connect([this, index] { activate(index); });
    if (trains)
        cell.right_clicked.connect([this, id = command.id] {
            if (queued(id) > 0) intent({.action = HudIntent::UNQUEUE, .id = id, .count = shift_held ? 5 : 1});
        });
}

// The goods, what they cost or bring in gold, and which of the two.
void ShellHud::draw_bargain(Control &cell, const HudCommand &command) {
    const bool off = command.availability == Availability::DISABLED;
    const int32_t resource = resource_named(command.glyph);
    const Colour goods = resource < 0 ? BRIGHT : RESOURCE_COLOURS[resource];
    const Colour ink = ink_of(command, accent);
    glyph(cell, {{14, 5}, {26, 26}}, command.glyph, off ? ink : goods);
    strong(cell, {{5, 0}, {14, 20}}, command.request.buy ? "+" : "−", 17, command.request.buy ? Colour::hex("9fd67a") : SHORT);
    strong(cell, {{5, 33}, {32, 16}}, whole(command.gold), 13, off ? ink : RESOURCE_COLOURS[GOLD]);
}

void ShellHud::light(Control &button) {
    static const PlatePointer GLOW = flat(Colour{UiTheme::GOLD.r, UiTheme::GOLD.g, UiTheme::GOLD.b, 0.25f}, Colour::hex("ffe7a6"), 5, 3);
    Panel &glow = button.make<Panel>(GLOW);
    glow.fill();
    glow.pointer = Pointer::IGNORES;
}

void ShellHud::key_letter(Control &cell, const HudCommand &command, Colour colour, bool over_picture) {
    if (!has_keys()) return;
    const std::string text = command.key_text.empty() ? words(command.key_id) : command.key_text;
    const bool wide = command.key_text.size() > 1;
    const float side = HudFrame::COMMAND_BUTTON;
    Label &letter = strong(cell, wide ? Rect{{side - 45, side - 16}, {42, 14}} : Rect{{side - 18, side - 18}, {14, 16}}, text, wide ? 10 : 12,
                           over_picture ? Colour{} : colour);
    letter.set_align(Align::END);
    letter.set_shortened(wide);
    if (over_picture) outlined(letter, 2);
}

void ShellHud::build_orders(Panel &card, float left) {
    order_buttons.clear();
    const int32_t count = int32_t(snapshot->orders.size());
    const float side = HudFrame::ORDER_BUTTON + hud.taller, step = side + 6, top = card.size().y - 8 - side;
    int32_t page = std::max(2, int32_t((card.size().x - 4 - left) / step));
    if (count > page) {  // the last place leads to the others
        --page;
        Button &next = target("next_orders", button(card, {{left + step * float(page), top}, {side, side}}, words("next_page")));
        next.focusable = false;
        next.clicked.connect([this, pages = (count + page - 1) / page] {
            order_page = (order_page + 1) % pages;
            rebuild(SELECTION);
        });
    }
    order_page = std::clamp(order_page, 0, std::max(0, count - 1) / page);
    for (int32_t i = 0; i < count; ++i) {
        const HudCommand &order = snapshot->orders[size_t(i)];
        const bool ready = order.ready();
        Button &made = target("order_" + order.name, card.make<Button>());
        made.place({{left + step * float(i % page), top}, {side, side}});
        made.set_visible(i / page == order_page);
        made.focusable = false;
        made.hinted = true;
        order_buttons.push_back(&made);
        const PlatePointer plain = flat(Colour::hex(ready ? "27403b" : "192320"), ready ? accent : Colour::hex("4a5551"));
        const PlatePointer hovered = plate("slot_hover", flat(Colour::hex("36544e"), accent));
        made.set_plates({plate("slot", plain, ready ? Colour{} : LOOKS[2].socket), hovered, hovered, {}, {}});

        const std::shared_ptr<Texture> shown = order_picture(order.glyph);
        constexpr Colour DULL{0.45f, 0.45f, 0.45f, 1};
        const Rect inside{{4, 4}, {side - 8, side - 8}};
        if (shown) picture(made, inside, shown, ready ? Colour{} : DULL);
        else glyph(made, inside, order.glyph, ready ? accent : Colour::hex("7c8c86"), order.glyph_group);
        if (order.chosen) light(made);

        const std::string key = has_keys() ? order.key_text.substr(0, 3) : "";
        Label &letter = outlined(strong(made, {{0, side - 15}, {side - 3, 14}}, key, key.size() > 1 ? 10 : 11, {}), 2);
        letter.set_align(Align::END);
        made.clicked.connect([this, i] { activate_order(i); });
    }
}

int32_t ShellHud::queued(std::string_view id) const {
    const SelectionCard &chosen = snapshot->selection;
    for (const HudCount &row : chosen.queued)
        if (row.id == id) return row.count;
    return chosen.queued.empty() ? int32_t(std::count_if(chosen.queue.begin(), chosen.queue.end(), [&](const auto &tile) { return tile.id == id; }))
                                 : 0;
}

bool ShellHud::activate(int32_t index) { return index >= 0 && index < int32_t(snapshot->commands.size()) && send(snapshot->commands[size_t(index)]); }
bool ShellHud::activate_order(int32_t index) {
    return index >= 0 && index < int32_t(snapshot->orders.size()) && send(snapshot->orders[size_t(index)]);
}
bool ShellHud::activate_advance() { return !snapshot->advance.blank && send(snapshot->advance); }

bool ShellHud::send(const HudCommand &command) {
    const bool ready = command.ready();
    if (live() ? command.blank : !ready) return false;
    // The match may refresh the interface, and with it the command, before dispatch() returns.
    HudIntent wish{.action = HudIntent::COMMAND, .request = command.request};
    wish.request.by_finger = interface() && interface()->by_finger();
    const bool taken = provider->dispatch(wish) && ready;
    dispatched_intents += taken;
    refresh();  // an order that waits for its place tells nobody else
    return taken;
}

const HudCommand *ShellHud::tooltip_command(int32_t index) const {
    const HudSnapshot &s = *snapshot;
    const HudCommand *found = index == ADVANCE_TIP                                                   ? &s.advance
                              : index >= ORDER_TIP && index - ORDER_TIP < int32_t(s.orders.size()) ? &s.orders[size_t(index - ORDER_TIP)]
                              : index >= 0 && index < int32_t(s.commands.size())                   ? &s.commands[size_t(index)]
                                                                                                    : nullptr;
    return found && (!found->blank || !live()) ? found : nullptr;
}

// The grid is a ring across, row by row, and one down.
bool ShellHud::step_over_cells(int32_t key) {
    const auto focused = std::find_if(command_buttons.begin(), command_buttons.end(), [](const Button *cell) { return cell->is_focused(); });
    if (focused == command_buttons.end()) return false;
    const size_t at = size_t(focused - command_buttons.begin()), row = at / 5 * 5;
    switch (key) {
    case Key::LEFT: command_buttons[row + (at + 4) % 5]->take_focus(); return true;
    case Key::RIGHT: command_buttons[row + (at + 1) % 5]->take_focus(); return true;
    case Key::UP:
    case Key::DOWN: command_buttons[(at + 5) % 10]->take_focus(); return true;
    default: return false;
    }
}

int32_t ShellHud::tip_under_pointer() const {
    const Control *under = interface() ? interface()->asked() : nullptr;
    if (!under && interface() && !live()) under = interface()->focused();
    if (!under) return NO_TIP;
    for (size_t i = 0; i < command_buttons.size(); ++i)
        if (command_buttons[i] == under) return int32_t(i);
    for (size_t i = 0; i < order_buttons.size(); ++i)
        if (order_buttons[i] == under) return ORDER_TIP + int32_t(i);
    return under->name == "advance" && under->parent() == sections[SELECTION].panel ? ADVANCE_TIP : NO_TIP;
}

void ShellHud::show_tooltip(int32_t index) {
    if (building || index == tooltip_index || (index != NO_TIP && menu_open())) return;
    tooltip_index = index;
    rebuild(TOOLTIP);
}

float ShellHud::open_until() const {
    const Panel &tip = panel_of(TOOLTIP);
    return hud.phone ? hud.free_until() : tip.visible ? tip.rect().position.y : INFINITY;
}

static float text_width(const Label &label) {
    const std::shared_ptr<Font> font = label.font();
    return font ? font->width(label.text(), label.font_size()) : 0.0f;
}

// What an order that was pressed still waits for, on the card's edge.
void ShellHud::build_prompt(Panel &tip) {
    if (snapshot->awaits.empty()) return;
    std::string text = Strings::format_text(snapshot->awaits, words(snapshot->fingers ? "await_tap" : "await_click"));
    if (snapshot->fingers && snapshot->awaits != "await_delete") text += words("await_or_hold");
    Label &line = strong(tip, {}, text, 16, UiTheme::GOLD);
    const float s = hud.scale, width = std::min(text_width(line) + 28, (hud.screen.x - 12 - hud.card.at.x) / s);
    line.place({{14, 0}, {width - 28, 32}});
    line.set_align(Align::START, Align::MIDDLE);
    fit(line);
    show_panel(TOOLTIP, {{hud.card.at.x, hud.card.at.y - 34 * s}, {width, 32}, s}).pointer = Pointer::IGNORES;
}

void ShellHud::build_tooltip(Panel &tip) {
    if (menu_open()) return;
    const HudCommand *command = tooltip_command(tooltip_index);
    if (!command) return build_prompt(tip);
    constexpr float WIDTH = 248, HEIGHT = 128, ROOM = WIDTH - 18;  // lines rarely reach their right end

    const bool key = !command->key_text.empty() && has_keys();
    heading(label(tip, {{12, 8}, {key ? 180.0f : ROOM, 24}}, command->title.empty() ? words(command->name) : command->title, 17), accent_text());
    if (key) label(tip, {{WIDTH - 62, 10}, {50, 18}}, "[" + command->key_text + "]", 12, DIM).set_align(Align::END);

    float at = 12;
    const auto price = [&](const char *id, Colour colour, double cost, bool is_short) {
        glyph(tip, {{at, 35}, {16, 16}}, id, colour);
        at += 19;
        at += text_width(strong(tip, {{at, 34}, {60, 18}}, whole(cost), 13, is_short ? SHORT : BRIGHT)) + 10;
    };
    for (size_t i = 0; i < RESOURCES; ++i)
        if (const double cost = command->cost[i]; cost > 0.0) price(RESOURCE_NAMES[i], RESOURCE_COLOURS[i], cost, snapshot->resources[i].amount < cost);
    if (at == 12) label(tip, {{12, 34}, {160, 18}}, words("free"), 13);
    if (command->places > 1) price("citizen", DIM, command->places, false);
    if (command->time > 0.0) {
        Label &time = label(tip, {{WIDTH - 72, 34}, {60, 18}}, Strings::format_text("time_short", int64_t(std::round(command->time))), 13, DIM);
        time.set_align(Align::END);
    }

    float y = 56;
    const auto line = [&](const std::string &text, float height, Colour colour = BRIGHT) -> Label & {
        Label &made = label(tip, {{12, y}, {ROOM, height}}, text, 11, colour);
        made.set_shortened(true);
        y += height + 3;
        return made;
    };
    if (command->unit_stats) {
        constexpr const char *IDS[] = {"hit_points", "attack", "armour", "range", "speed"};
        stat_row(tip, *command->unit_stats, IDS, {12, y}, 45, 12);
        y += 21;
    }
    if (command->glyph_group == "improve") line(words(command->id), 16, accent_text());
    if (!command->gain_text.empty()) line(command->gain_text, 16, accent_text());
    if (!command->description.empty() && !command->unit_stats) line(live() ? command->description : words(command->description), 30).set_wrap(true);
    if (const int32_t need = command->buildings_need, have = command->buildings_have; need > 0) {
        line(Strings::format_text("advance_buildings", have, need), 15, have < need ? SHORT : accent_text());
        std::string kinds;
        for (const std::string &kind : command->buildings_kinds) kinds += (kinds.empty() ? "" : ", ") + kind;
        if (have < need && !kinds.empty()) line(Strings::format_text("advance_kinds", kinds), 30).set_wrap(true);
    }

    const std::string &reason = command->requirement;
    const bool dear = command->availability == Availability::UNAFFORDABLE;
    const bool never = reason == "improvement_unknown";  // the attack of a trawler
    const std::string last = command->ready() ? words("ready")
                             : dear           ? words(reason.empty() || reason == "empty" ? "missing_funds" : reason)
                             : never          ? words("disabled")
                                              : Strings::format_text("required", words(reason));
    const float height = std::max(HEIGHT, y + 38);  // the next age has the most to say
    Label &state = label(tip, {{12, height - 40}, {ROOM, 30}}, last, 11, command->ready() ? accent_text() : dear ? SHORT : Colour::hex("c5cec9"));
    state.set_font(UiTheme::body(600));
    state.set_wrap(true);
    state.set_align(Align::START, Align::END);

    const PanelPlace &over = tooltip_index >= ADVANCE_TIP ? hud.card : hud.commands;
    const float s = hud.phone ? std::max(1.1f, hud.scale) : hud.scale;  // in a phone's panels' own scale nobody could read it
    const float x = std::clamp(over.at.x, 12.0f, std::max(12.0f, hud.screen.x - 12 - WIDTH * s));
    show_panel(TOOLTIP, {{x, std::max(2.0f, hud.card.at.y - 10 - height * s)}, {WIDTH, height}, s}).pointer = Pointer::IGNORES;
}
