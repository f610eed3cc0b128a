/*
 * Feeds made-up mouse, touch, wheel, key and text events to a Stage and checks what its controls
 * make of them: clicks, focus, scroll offsets, chosen items and places. The fixture holds the
 * window, the stage and one layer, made in that order because each needs the one before. Events go
 * in through stage.handle(), or through stage.interface.handle() where a test wants to know
 * whether a control took the event. Several tests call stage.draw() first, so that places and
 * scroll ranges are worked out before they are used. The Font tests at the end need no stage.
 */
#include <gtest/gtest.h>

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/option.h"
#include "engine/ui/scroll.h"
#include "engine/ui/stage.h"
#include "engine/ui/text_field.h"

struct InterfaceTest : testing::Test {
    Window window{{"", 800, 600, true}};
    Stage stage{window};
    Layer &layer = stage.root().make<Layer>();
    int clicks = 0;

    InputEvent button(Point at, bool pressed) {
        return {.kind = InputEvent::Kind::BUTTON, .button = InputEvent::LEFT, .pressed = pressed, .position = at};
    }
    void press(Point at) { stage.handle(button(at, true)); }
    void release(Point at) { stage.handle(button(at, false)); }
    void key(int32_t key) {
        stage.handle({.kind = InputEvent::Kind::KEY, .pressed = true, .key = key});
    }
    void type(const char *text) {
        stage.handle({.kind = InputEvent::Kind::TEXT, .text = text});
    }
    // The button covers x 10 to 110 and y 10 to 40 of its parent, and the points in the tests are
    // chosen against these edges. The counter is shared, so it does not tell which of several
    // buttons was hit.
    Button &add_button(Node &to, const char *name) {
        Button &made = to.make<Button>("Go");
        made.name = name;
        made.place({{10, 10}, {100, 30}});
        made.clicked.connect([this] { ++clicks; });
        return made;
    }
};

TEST_F(InterfaceTest, a_click_counts_where_it_began) {
    add_button(layer, "go");
    press({20, 20}), release({20, 20});
    EXPECT_EQ(clicks, 1);
    // x 300 lies well past the right edge at 110. Half a click is not enough: first the release
    // misses the button, then the press does.
    press({20, 20}), release({300, 20});  // thought better of it
    press({300, 20}), release({20, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(InterfaceTest, a_drag_that_began_on_the_world_goes_on_below_the_controls) {
    add_button(layer, "go");
    InputEvent drag{.kind = InputEvent::Kind::MOTION, .position = {20, 20}};
    EXPECT_TRUE(stage.interface.handle(drag));
    // held is a set of bits, so LEFT is shifted into its place. No press went to the button
    // before, so the same point that was taken while hovering is now left to the world.
    drag.held = 1 << InputEvent::LEFT;
    EXPECT_FALSE(stage.interface.handle(drag));
}

TEST_F(InterfaceTest, a_second_finger_reaches_nothing_below_a_control) {
    add_button(layer, "go");
    InputEvent touch{.kind = InputEvent::Kind::TOUCH, .pressed = true, .finger = 1, .position = {20, 20}};
    EXPECT_TRUE(stage.interface.handle(touch));
    touch.position = {300, 20};
    EXPECT_FALSE(stage.interface.handle(touch));
}

TEST_F(InterfaceTest, a_rebuilt_panel_loses_no_click_and_no_place) {
    const auto build = [&] {
        Control &panel = layer.make<Control>();
        panel.name = "panel";
        // Twice the size puts the button at x 20 to 220 and y 20 to 80 of the window, so the press
        // at 40, 40 falls on its own 20, 20.
        panel.scale = 2.0f;
        panel.place({{0, 0}, {200, 200}});
        add_button(panel, "go");
        Scroll &scroll = panel.make<Scroll>();
        scroll.name = "list";
        scroll.place({{0, 100}, {100, 50}});
        scroll.make<Control>().minimum_size = {0, 500};
        // The layout has to be there before the caller scrolls: 500 of content in a height of 50
        // gives a range of 450, which has room for 120.
        stage.draw();
        return &scroll;
    };
    build()->scroll_to(120);
    press({40, 40});
    // Button and list go away between press and release. Their successors bear the same names and
    // have to take over the pending click and the offset, since scroll_to() is not called on the
    // new list.
    layer.free_children();
    Scroll *scroll = build();
    release({40, 40});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(scroll->offset(), 120.0f);
}

TEST_F(InterfaceTest, wheel_and_trackpad_scroll_what_lies_under_them) {
    Scroll &scroll = layer.make<Scroll>();
    scroll.name = "list";
    scroll.place({{0, 0}, {100, 50}});
    scroll.make<Control>().minimum_size = {0, 500};
    stage.draw();
    InputEvent wheel = button({20, 20}, true);
    wheel.button = InputEvent::WHEEL_DOWN;
    stage.handle(wheel);
    EXPECT_EQ(scroll.offset(), 48.0f);
    // The trackpad moves by a fraction of the wheel's step of 48: -0.25 of it is -12, which leaves
    // 36. The sideways 0.1 changes nothing here.
    stage.handle({.kind = InputEvent::Kind::PAN, .position = {20, 20}, .motion = {0.1f, -0.25f}});
    EXPECT_EQ(scroll.offset(), 36.0f);
}

TEST_F(InterfaceTest, a_finger_drags_the_list_under_its_buttons) {
    Scroll &scroll = layer.make<Scroll>();
    scroll.name = "list";
    scroll.place({{0, 0}, {200, 100}});
    Control &rows = scroll.make<Control>();
    rows.minimum_size = {0, 500};
    add_button(rows, "go");
    stage.draw();
    const auto touch = [&](InputEvent::Kind kind, Point at, bool pressed) {
        stage.handle({.kind = kind, .pressed = pressed, .position = at});
    };
    touch(InputEvent::Kind::TOUCH, {50, 35}, true);
    touch(InputEvent::Kind::TOUCH_MOTION, {50, 30}, false);  // a finger is never quite still
    touch(InputEvent::Kind::TOUCH, {50, 30}, false);
    EXPECT_EQ(clicks, 1);
    for (const bool disabled : {false, true}) {
        // The first pass leaves the list at 15, which would add to the second. A disabled button
        // must let the finger drag the list just as well.
        scroll.scroll_to(0);
        rows.find<Button>("go")->set_disabled(disabled);
        stage.draw();
        touch(InputEvent::Kind::TOUCH, {50, 35}, true);
        // The first 15 units only settle that this is a drag, where the 5 units above still made a
        // click. The next 15, from 20 to 5, move the list, so 30 units of finger give an offset of
        // 15.
        touch(InputEvent::Kind::TOUCH_MOTION, {50, 20}, false);
        touch(InputEvent::Kind::TOUCH_MOTION, {50, 5}, false);
        touch(InputEvent::Kind::TOUCH, {50, 5}, false);
        EXPECT_EQ(clicks, 1);
        EXPECT_EQ(scroll.offset(), 15.0f);
    }

    // 500 of content in a view of 100 can scroll by 400 at most, and a press this low on the bar
    // goes right to that end.
    press({196, 90}), release({196, 90});  // beside the bar's grabber
    EXPECT_EQ(scroll.offset(), 400.0f);
    stage.draw();
    touch(InputEvent::Kind::TOUCH, {196, 90}, true);
    // On the bar, moving up lowers the offset, the other way round than on the rows. 19 units take
    // off 100 of 400, so the grabber has 4 * 19 = 76 units to travel.
    touch(InputEvent::Kind::TOUCH_MOTION, {196, 71}, false);  // a quarter of the way up: the bar goes with the finger
    touch(InputEvent::Kind::TOUCH, {196, 71}, false);
    EXPECT_EQ(scroll.offset(), 300.0f);
}

TEST_F(InterfaceTest, a_finger_hits_the_button_it_means_and_rests_to_read) {
    Button &go = add_button(layer, "go");
    go.tooltip = "What it does";
    const auto touch = [&](Point from, Point to, double seconds) {
        stage.handle({.kind = InputEvent::Kind::TOUCH, .pressed = true, .position = from});
        stage.interface.frame(seconds);
        // Read before the finger lifts, while it still rests on the control.
        Control *asked = stage.interface.asked();
        stage.handle({.kind = InputEvent::Kind::TOUCH, .position = to});
        return asked;
    };
    struct Case { const char *name; Point from, to; double seconds; int clicks; };
    // The button spans y 10 to 40. A finger may miss it a little: 4 is 6 above, 47 is 7 below, and
    // both count. 60 is 20 below and does not, whether the touch ends or begins there. Resting for
    // half a second asks for the tooltip instead, and lifting then clicks nothing.
    for (const Case &c : {Case{"on it", {20, 20}, {20, 20}, 0.1, 1}, Case{"close above it", {20, 4}, {20, 4}, 0.1, 1},
                          Case{"the tip slips off", {20, 38}, {20, 47}, 0.1, 1}, Case{"drawn away", {20, 20}, {20, 60}, 0.1, 0},
                          Case{"beside it", {20, 60}, {20, 60}, 0.1, 0}, Case{"at rest", {20, 20}, {20, 20}, 0.5, 0}}) {
        SCOPED_TRACE(c.name);
        clicks = 0;
        EXPECT_EQ(touch(c.from, c.to, c.seconds), c.seconds > 0.4 ? &go : nullptr);
        EXPECT_EQ(clicks, c.clicks);
    }
    go.tooltip = "";  // there is nothing to read: a slow finger presses, too
    clicks = 0;
    touch({20, 20}, {20, 20}, 0.5);
    EXPECT_EQ(clicks, 1);
    Label &word = layer.make<Label>("Points");
    word.place({{200, 200}, {100, 20}});
    word.tooltip = "What they are for";
    word.pointer = Control::Pointer::PASSES;
    EXPECT_EQ(touch({250, 210}, {250, 210}, 0.1), nullptr);
    EXPECT_EQ(touch({250, 210}, {250, 210}, 0.5), &word) << "only buttons told a finger";
}

TEST_F(InterfaceTest, a_list_that_a_finger_opens_has_rows_for_it) {
    for (const int count : {5, 40}) {
        SCOPED_TRACE(count);
        Option &option = layer.make<Option>(std::vector<std::string>(size_t(count), "item"));
        option.place({{10, 400}, {100, 20}});
        stage.handle({.kind = InputEvent::Kind::TOUCH, .pressed = true, .position = {20, 410}});
        stage.handle({.kind = InputEvent::Kind::TOUCH, .position = {20, 410}});
        ASSERT_TRUE(option.is_open());
        // The opened list is the first child of the root's last child. The cast is unchecked, so
        // the assertion above has to come first: with the option closed, the last child would be
        // something else.
        const Control &list = static_cast<Control &>(*stage.root().children().back()->children().front());
        const float height = list.on_screen().size.y;
        // Rows are 36 high for a finger, and the edges take 8: 5 * 36 + 8 = 188. Forty rows would
        // need 1448, so the list stops at the window's 600.
        EXPECT_EQ(height, count == 5 ? 5 * 36 + 8 : 600);
        const auto touch = [&](InputEvent::Kind kind, bool pressed, float y) {
            stage.interface.arrange();
            stage.handle({.kind = kind, .pressed = pressed, .position = {20, y}});
        };
        touch(InputEvent::Kind::TOUCH, true, list.on_screen().centre().y);  // an item: a low window's list is drawn up by it
        for (const float y : {250.0f, -900.0f}) touch(InputEvent::Kind::TOUCH_MOTION, true, y);
        touch(InputEvent::Kind::TOUCH, false, -900);
        // 20 up from the lower end is inside the last row, provided the drag has brought the list
        // to its end and lifting outside has not closed it.
        const float last = list.on_screen().end().y - 20;
        for (const bool pressed : {true, false}) touch(InputEvent::Kind::TOUCH, pressed, last);
        EXPECT_EQ(option.selected(), count - 1);
        option.free();
    }
}

TEST_F(InterfaceTest, the_keyboard_walks_from_control_to_control) {
    // The three lie on top of one another, so Tab has to go by their order and not by their
    // places. It passes over the disabled one and starts again after the last.
    Button &first = add_button(layer, "first"), &off = add_button(layer, "off"), &last = add_button(layer, "last");
    off.set_disabled(true);
    first.take_focus();
    key(Key::TAB);
    EXPECT_TRUE(last.is_focused());
    key(Key::ENTER);
    EXPECT_EQ(clicks, 1);
    key(Key::TAB);
    EXPECT_TRUE(first.is_focused());
    press({400, 400});  // the world
    EXPECT_EQ(stage.interface.focused(), nullptr);
}

TEST_F(InterfaceTest, typing_edits_the_focused_field) {
    TextField &field = layer.make<TextField>("ab");
    field.place({{0, 0}, {200, 30}});
    type("x");
    EXPECT_EQ(field.text(), "ab");
    // The press lands right of the short text, which puts the caret behind the b.
    press({150, 10}), release({150, 10});
    type("\u00e9");
    EXPECT_EQ(field.text(), "ab\u00e9");
    // The letter is two bytes in UTF-8 and has to go as a whole; a byte left behind would show in
    // the last comparison.
    key(Key::BACKSPACE);
    key(Key::HOME);
    key(Key::DELETE);
    EXPECT_EQ(field.text(), "b");
}

TEST_F(InterfaceTest, a_list_opens_chooses_and_closes) {
    // A choice beyond the end becomes the last item: 9 turns into 2.
    Option &option = layer.make<Option>(std::vector<std::string>{"one", "two", "three"}, 9);
    option.place({{0, 0}, {100, 24}});
    EXPECT_EQ(option.selected(), 2);
    press({10, 10}), release({10, 10});
    ASSERT_TRUE(option.is_open());
    press({500, 500}), release({500, 500});
    EXPECT_FALSE(option.is_open());
    press({10, 10}), release({10, 10});
    // Past the option's 24, the list's edge of 4 and the first row of 22, then 5 into the second
    // row: 55 is item 1. Rows are lower here than those a finger gets.
    press({20, 24 + 4 + 22 + 5}), release({20, 24 + 4 + 22 + 5});
    EXPECT_EQ(option.selected(), 1);
    EXPECT_FALSE(option.is_open());
}

TEST_F(InterfaceTest, a_column_makes_room_for_who_comes_later) {
    ColumnBox &column = layer.make<ColumnBox>(10.0f);
    column.make<Control>().minimum_size = {0, 20};
    column.place({{0, 0}, {50, 200}});
    stage.draw();
    Control &late = column.make<Control>();
    late.minimum_size = {0, 30};
    stage.draw();
    // 20 for the first and 10 between them put the late one at 30. Once the first is gone its gap
    // goes too, so the other moves to 0 and not to 10.
    EXPECT_EQ(late.rect(), (Rect{{0, 30}, {50, 30}}));
    column.children()[0]->free();
    stage.draw();
    EXPECT_EQ(late.rect(), (Rect{{0, 0}, {50, 30}}));
}

TEST(Font, breaks_lines_at_spaces_and_inside_long_words) {
    const auto font = Font::load("assets/tolvar/ui/fonts/SourceSans3-Variable.ttf", 400);
    ASSERT_TRUE(font);
    const float three = font->width("one two", 20) + 1;
    EXPECT_EQ(font->lines("one two three\nfour", 20, three), (std::vector<std::string_view>{"one two", "three", "four"}));
    // The width would hold the dot and one more letter, so the dot is dropped by rule and not for
    // want of room.
    EXPECT_EQ(font->lines("one \u00b7 two three", 20, font->width("one \u00b7 t", 20)), (std::vector<std::string_view>{"one", "two", "three"}))
        << "a dot between two words goes where the line ends";
    const auto cut = font->lines("aaaaaaaaaa", 20, font->width("aaaa", 20) + 1);
    ASSERT_EQ(cut.size(), 3u);
    EXPECT_EQ(cut[0], "aaaa");
    EXPECT_LE(font->width(font->shortened("one two three", 20, three), 20), three);
    EXPECT_LT(font->width("Town", 20), Font::load("assets/tolvar/ui/fonts/SourceSans3-Variable.ttf", 800)->width("Town", 20));
}

TEST(Font, a_letter_can_stand_between_two_pixels) {
    const auto font = Font::load("assets/tolvar/ui/fonts/SourceSans3-Variable.ttf", 400);
    const auto centre = [&](int quarters) {  // of its ink, from the pen
        const Font::Glyph glyph = font->glyph('l', 13, 0, quarters);
        const Image &picture = Font::atlas().texture->image();
        double sum = 0, ink = 0;
        for (int y = 0; y < int(glyph.size.y); ++y)
            for (int x = 0; x < int(glyph.size.x); ++x) {
                const double alpha = picture.pixel(int(glyph.place.x) + x, int(glyph.place.y) + y)[3];
                ink += alpha;
                // Mean of the pixel centres, hence the 0.5, weighted by ink. A glyph without ink
                // gives 0 / 0, a NaN, which EXPECT_NEAR refuses.
                sum += alpha * (glyph.offset.x + x + 0.5);
            }
        return sum / ink;
    };
    for (const int quarters : {1, 2, 3}) EXPECT_NEAR(centre(quarters) - centre(0), quarters * 0.25, 0.05);
}
