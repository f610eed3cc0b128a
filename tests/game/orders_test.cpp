#include <gtest/gtest.h>

#include <random>

#include "audio/unit_voice.h"
#include "play/flat_view.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "play_test.h"
#include "player/keys.h"

TEST_F(PlayTest, clicks_choose_and_shift_adds_and_removes) {
    click(body(axeman));
    EXPECT_EQ(chosen(), Slots{axeman});
    click(body(spearman), true);
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
    click(body(axeman), true);
    EXPECT_EQ(chosen(), Slots{spearman});
    click(on_screen({80, 0, 80}));
    EXPECT_TRUE(chosen().empty());
}

// In a battle the chosen fall one after another: nobody has clicked on anybody.
TEST_F(PlayTest, only_the_player_calls_units) {
    int calls = 0, changes = 0;
    match->orders->called.connect([&](Selection) { ++calls; });
    match->orders->selection_changed.connect([&](Selection) { ++changes; });
    drag({200, 50}, {1100, 700});
    match->world->remove_unit(spearman);
    match->took_network_state();
    EXPECT_EQ(chosen(), (Slots{axeman, citizen}));
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(changes, 2);
}

TEST_F(PlayTest, an_enemy_who_is_looked_at_keeps_silent) {
    int lines = 0;
    MatchSound &sound = *MatchSound::of(*match);
    sound.consume(match->current);
    sound.voices->clock = [&] { return ++lines, 0.0; };  // asked whenever somebody is about to speak
    click(body(enemy));
    EXPECT_EQ(lines, 0);
    click(body(axeman));
    EXPECT_GT(lines, 0);
}

TEST_F(PlayTest, a_box_takes_own_units_only) {
    drag({200, 50}, {1100, 700});
    EXPECT_EQ(chosen(), (Slots{axeman, spearman, citizen}));
    drag(body(citizen), body(citizen) + Point{3, 0});  // hardly moved: a click
    EXPECT_EQ(chosen(), Slots{citizen});
}

TEST_F(PlayTest, a_right_click_means_what_lies_under_it) {
    click(body(citizen));
    EXPECT_EQ(match->orders->intent(on_screen({80, 0, 70}))->type, Action::MOVE);
    EXPECT_EQ(match->orders->intent(body(enemy))->type, Action::ATTACK);
    EXPECT_EQ(match->orders->intent(on_screen({70, 0, 60}))->type, Action::GATHER);
    Action ordered = Action::UNKNOWN;
    match->orders->order_result.connect([&](Orders::Result result) { ordered = result.ok ? result.type : Action::UNKNOWN; });
    order(on_screen({80, 0, 70}));
    EXPECT_EQ(ordered, Action::MOVE);
    drag({200, 50}, {1100, 700});
    order(on_screen({70, 0, 60}));
    EXPECT_EQ(ordered, Action::GATHER) << "a soldier among them kept the citizen from working";
    click(body(enemy));  // may be looked at, not ordered about
    EXPECT_FALSE(match->orders->intent(on_screen({80, 0, 70})));
    EXPECT_TRUE(match->orders->commands().empty());
}

// Toward the sides a click on somebody's chest meets the ground metres behind and beside his feet.
TEST_F(PlayTest, units_are_met_all_over_the_screen) {
    int places = 0;
    for (double x = -34; x <= 34; x += 4)
        for (double z = -24; z <= 14; z += 4) {
            match->camera->focus_position({60 - x, 0, 54 - z});
            stage.frame(0.0);
            const Point at = body(enemy);
            if (!Rect{{10, 10}, {1260, 700}}.contains(at)) continue;
            ++places;
            EXPECT_EQ(match->orders->pick(at).slot, enemy) << at.x << ", " << at.y;
        }
    EXPECT_GT(places, 80);
}

TEST_F(PlayTest, citizens_work_where_soldiers_only_go) {
    match->parameters["mouse_probe"] = "1";
    std::vector<float> &stock = match->world->match_state.resources;
    stock.assign(stock.size(), 1000.0f);
    const int32_t house = match->world->structures.placement.place(*match->world, 0, "house", match->map.cell_at({76, 84}));
    ASSERT_GE(house, 0);
    match->world->spawn(0, "gatherer", {58, 86});  // who sees the wood and the lake
    match->world->remove_unit(enemy);
    for (int i = 0; i < 20; ++i) match->world->step();
    match->took_network_state();
    match->camera->focus_position({60, 0, 80});
    const Point wood = on_screen({52, 0, 92}), lake = on_screen({64, 0, 92}), mine = on_screen({70, 0, 60});
    const Point site = on_screen(on_ground(match->current->buildings.position[size_t(house)]));
    const Point hall = on_screen(on_ground(match->current->buildings.position[size_t(town)]));
    click(body(citizen));
    for (const Point at : {wood, site, mine}) order(at);
    EXPECT_EQ(ordered(), (Texts{"gather", "help", "gather"}));

    click(body(axeman));
    for (const Point at : {wood, lake, site, mine, hall}) order(at);
    EXPECT_EQ(ordered(), (Texts{"move", "move", "move", "move", "move"}));
    struct Case { const char *name; Vec2 there; };
    for (const Case &c : {Case{"a wood", {52, 92}}, Case{"a lake", {64, 92}}, Case{"his own town", {84, 72}}}) {
        SCOPED_TRACE(c.name);
        order(on_screen(on_ground(c.there)));
        for (int i = 0; i < 600; ++i) match->world->step();
        match->took_network_state();
        EXPECT_LT(match->current->position(axeman).distance_to(c.there), 9.0f);
    }
}

TEST_F(PlayTest, the_pointer_tells_what_a_click_would_do) {
    const Point gold = on_screen({70, 0, 60}), house = on_screen({84, 0, 72});
    const std::string mine = "Gold mine · 800 left · 0/8 working";
    struct Case { int32_t unit; Point at; std::string text, cursor; };
    match->world->building_state.health[size_t(town)] -= 10;
    match->took_network_state();
    for (const Case &c : {Case{-1, gold, mine, "pointer"},
                          Case{citizen, gold, "Gather\n" + mine, "gather"},
                          Case{axeman, gold, "Move\n" + mine, "pointer"},
                          Case{axeman, body(enemy), "Attack", "attack"},
                          Case{citizen, house, "Build / repair", "repair"},
                          Case{citizen, on_screen({80, 0, 50}), "Move", "pointer"}}) {
        SCOPED_TRACE(c.text);
        Selection one;
        if (c.unit >= 0) one.units = {{c.unit, match->current->generation[size_t(c.unit)]}};
        match->orders->select(one);
        stage.handle({.kind = InputEvent::Kind::MOTION, .position = c.at});
        stage.frame(0.0);
        EXPECT_TRUE(match->orders->cue->visible);
        EXPECT_EQ(match->orders->cue->text(), c.text);
        EXPECT_EQ(match->orders->hover_cursor(c.at), c.cursor);
    }
    // Nothing of it hides under a panel.
    const auto open = std::exchange(match->orders->cue->covered, [&](Point p) { return p.y > gold.y + 5; });
    stage.handle({.kind = InputEvent::Kind::MOTION, .position = gold});
    stage.frame(0.0);
    EXPECT_LT(match->orders->cue->on_screen().end().y, gold.y);
    match->orders->cue->covered = open;
    match->open_menu();
    stage.frame(0.0);
    EXPECT_FALSE(match->orders->cue->visible);
}

TEST_F(PlayTest, orders_go_out_as_mouse_and_keys_say) {
    match->parameters["mouse_probe"] = "1";
    const Point meadow = on_screen({80, 0, 80});
    click(body(axeman));
    order(meadow);
    order(meadow, true);
    key('H');
    EXPECT_EQ(ordered(), (Texts{"move", "move queued", "stop"}));
    click(body(enemy));
    order(meadow);
    key('H');
    EXPECT_EQ(ordered(), Texts{}) << "another side's unit was told what to do";

    // Buildings of one kind are chosen and told together.
    const int32_t first = match->world->add_content_building(0, "barracks", match->map.cell_at({70, 78}));
    const int32_t second = match->world->add_content_building(0, "barracks", match->map.cell_at({56, 78}));
    match->took_network_state();
    const auto house = [&](int32_t slot) { return on_screen(on_ground(match->current->buildings.position[size_t(slot)], 1.0)); };
    click(house(second), false, true);
    EXPECT_EQ(match->orders->selection().building.slot, second);
    ASSERT_EQ(match->orders->selection().also.size(), 1u);
    order(meadow);
    EXPECT_EQ(ordered(), (Texts{"rally", "rally"}));
    click(house(second), true);  // leaves the first one
    EXPECT_EQ(match->orders->selection().building.slot, first);
    EXPECT_TRUE(match->orders->selection().also.empty());
}

TEST_F(PlayTest, a_click_on_a_market_sends_the_carts_of_another_there) {
    const auto market = [&](Vec2 at) { return match->world->add_content_building(0, "market", match->map.cell_at(at)); };
    const int32_t home = market({76, 80}), near = market({50, 80});
    market({10, 80});  // would pay more
    match->took_network_state();
    const Vec2 middle = match->current->buildings.position[size_t(near)];
    Selection chosen;
    chosen.building = {home, 1};
    for (const float behind : {0.0f, 2.5f}) {
        match->orders->select(chosen);
        order(on_screen(on_ground(middle - Vec2{0, behind}, 2.5)));
        match->world->step();
        const int32_t cart = match->world->spawn(0, "trade_cart", {70, 90});
        EXPECT_TRUE(match->world->trade.born(*match->world, home, cart));
        EXPECT_EQ(match->world->trade.links(*match->world).back().far, near) << behind;
    }
}

TEST_F(PlayTest, idle_people_are_shown_one_after_the_other) {
    Slots shown;
    for (int i = 0; i < 3; ++i) key(Key::COMMA), shown.push_back(chosen().at(0));
    EXPECT_EQ(shown, (Slots{axeman, spearman, axeman}));
    EXPECT_NEAR(match->camera->target.x, 60.0, 1e-6);
    key(Key::PERIOD);
    EXPECT_EQ(chosen(), Slots{citizen});
    key(Key::COMMA, true);
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
}

TEST_F(PlayTest, whoever_has_done_what_he_was_told_is_idle_again) {
    match->world->remove_unit(enemy);
    click(body(axeman));
    order(on_screen({64, 0, 70}));
    click(body(spearman));
    key('F');
    click(on_screen({68, 0, 70}));
    for (int i = 0; i < 200; ++i) match->world->step();
    match->took_network_state();
    key(Key::COMMA, true);
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
    EXPECT_EQ(match->current->match.idle_soldiers[0], 2);
}

TEST_F(PlayTest, the_last_town_falls_at_the_second_press) {
    std::vector<std::string> answers;
    match->orders->order_result.connect([&](Orders::Result result) { answers.push_back(std::string(result.reason)); });
    const Point hall = on_screen(on_ground(match->current->buildings.position[size_t(town)], 1.0));
    click(hall);
    key(Key::DELETE);
    click(hall);
    key(Key::DELETE);
    EXPECT_EQ(answers, (Texts{"last_town", "last_town"})) << "a new choice asks anew";
    key(Key::DELETE);
    EXPECT_EQ(answers.back(), "");
}

// A town centre is ten metres wide: a click on any wall or corner of it means the building.
TEST_F(PlayTest, buildings_are_met_wherever_they_are_drawn) {
    const auto edge = [&](int32_t building) {
        return on_screen(on_ground(match->current->buildings.position[size_t(building)] + Vec2{2.6f, 0}, 3.0));
    };
    click(edge(town));
    EXPECT_EQ(match->orders->selection().building.slot, town);
    click(body(axeman));
    const std::optional<Command> intent = match->orders->intent(edge(barracks));
    ASSERT_TRUE(intent);
    EXPECT_EQ(intent->type, Action::ATTACK);
    EXPECT_EQ(intent->target.value.ref.slot, barracks);
}

TEST_F(PlayTest, a_mine_is_found_behind_its_workers) {
    match->world->spawn(0, "gatherer", {70, 61});
    match->took_network_state();
    const Point at = body(match->world->slot_count() - 1);
    EXPECT_EQ(match->orders->pick(at).kind, PickResult::Kind::UNIT);
    click(body(citizen));
    EXPECT_EQ(match->orders->intent(at)->type, Action::GATHER);
    EXPECT_EQ(match->orders->intent(body(spearman))->type, Action::MOVE);
}

TEST_F(PlayTest, a_granary_gets_its_farmers_through_a_crowd) {
    match->world->add_content_building(0, "granary", match->map.cell_at({70, 78}));
    match->world->spawn(0, "gatherer", {69, 80});
    match->took_network_state();
    const Point at = body(match->world->slot_count() - 1);
    EXPECT_EQ(match->orders->pick(at).kind, PickResult::Kind::UNIT);
    click(body(citizen));
    EXPECT_EQ(match->orders->intent(at)->type, Action::FARM);
    const Vec2 roof = match->current->buildings.position[size_t(match->current->buildings.count() - 1)];
    EXPECT_EQ(match->orders->hover_text(on_screen(on_ground(roof, 1.0))), "Farm\nFarmers 0/6") << "the town centre is in the way of two fields";
    match->parameters["mouse_probe"] = "1";
    WarInput::Request move_in;
    move_in.entry.type = Action::MOVE_IN;
    match->orders->activate(move_in);
    click(at);
    EXPECT_EQ(ordered(), Texts{"move_in"});
}

TEST_F(PlayTest, who_is_called_to_a_field_farms_for_its_granary) {
    const int32_t granary = match->world->add_content_building(0, "granary", match->map.cell_at({70, 78}));
    const int32_t field = match->world->structures.place_plot(*match->world, granary);
    ASSERT_GE(field, 0);
    match->world->structures.set_progress(*match->world, field, 1.0);
    match->took_network_state();
    Selection home;
    home.building = {town, match->current->buildings.generation[size_t(town)]};
    match->orders->select(home);
    for (const int32_t under : {granary, field}) {
        const Vec2 at = match->current->buildings.position[size_t(under)];
        EXPECT_EQ(match->orders->intent(on_screen(on_ground(at, 0.2)))->granary.or_else(Ref()).slot, granary) << under;
    }
    const Point corn = on_screen(on_ground(match->current->buildings.position[size_t(field)], 0.2));
    click(body(citizen));
    const std::optional<Command> work = match->orders->intent(corn);
    EXPECT_EQ(work->type, Action::FARM);
    EXPECT_EQ(work->building.or_else(Ref()).slot, granary);
    EXPECT_EQ(match->orders->hover_text(corn), "Farm\nFarmers 0/6");
    click(body(spearman));
    EXPECT_EQ(match->orders->intent(corn)->type, Action::MOVE);
}

TEST_F(PlayTest, a_dock_sends_its_ships_to_no_work_on_land) {
    const Point gold = on_screen({70, 0, 60});
    for (const auto &[kind, at] : {std::pair{"barracks", Vec2{50, 80}}, {"dock", Vec2{66, 80}}}) {
        Selection home;
        home.building.slot = match->world->add_content_building(0, kind, match->map.cell_at(at));
        match->took_network_state();
        home.building.generation = match->current->buildings.generation[size_t(home.building.slot)];
        match->orders->select(home);
        EXPECT_EQ(match->orders->intent(gold)->site.given(), kind != std::string_view("dock"));
    }
}

TEST_F(PlayTest, a_town_sends_its_people_to_the_wood_behind_woodcutters) {
    match->world->spawn(0, "gatherer", {52, 97});
    match->world->fog.refresh(*match->world);
    match->took_network_state();
    match->camera->focus_position({64, 0, 80});
    const Point at = body(match->world->slot_count() - 1);
    EXPECT_EQ(match->orders->pick(at).kind, PickResult::Kind::UNIT);
    click(on_screen(on_ground(match->current->buildings.position[size_t(town)], 1.0)));
    EXPECT_TRUE(match->orders->intent(at)->forest_cell.given());
}

TEST_F(PlayTest, planes_over_an_army_dont_keep_it_ashore) {
    const int32_t plane = match->world->spawn(0, "fighter", {72, 64}), ship = match->world->spawn(0, "transport_galley", {63, 91});
    match->world->fog.refresh(*match->world);
    match->took_network_state();
    match->camera->focus_position({64, 0, 80});
    Selection army;
    army.units = {match->world->ref(plane), match->world->ref(axeman)};
    match->orders->select(army);
    const std::optional<Command> load = match->orders->intent(body(ship));
    ASSERT_TRUE(load);
    EXPECT_EQ(load->type, Action::LOAD);
    EXPECT_EQ(*load->units, std::vector{match->world->ref(axeman)});
    army.units = {match->world->ref(plane)};
    match->orders->select(army);
    EXPECT_EQ(match->orders->intent(body(ship))->type, Action::MOVE);
}

TEST_F(PlayTest, all_soldiers_leave_the_fishing_boats_at_work) {
    const int32_t galley = match->world->spawn(0, "transport_galley", {63, 91});
    match->world->spawn(0, "fishing_boat", {66, 91});
    match->took_network_state();
    match->orders->select_all_soldiers();
    EXPECT_EQ(chosen(), (Slots{axeman, spearman, galley}));
}

// A mine that was seen once can't be clicked, but who is sent there knows what for, and works when he has come.
TEST_F(PlayTest, a_remembered_mine_gets_its_workers) {
    match->parameters["mouse_probe"] = "1";
    for (const int32_t unit : {axeman, spearman, citizen}) match->world->remove_unit(unit);
    match->world->structures.retire(*match->world, town, false);
    const int32_t hall = match->world->add_content_building(0, "town_centre", match->map.cell_at({20, 20}));
    const int32_t farmer = match->world->spawn(0, "gatherer", {30, 30});
    const int32_t scout = match->world->spawn(0, "axeman", {32, 30});
    for (int i = 0; i < 20; ++i) match->world->step();
    match->took_network_state();
    const Point mine = on_screen({70, 0, 60}), meadow = on_screen({80, 0, 70});
    EXPECT_EQ(match->orders->pick(mine).kind, PickResult::Kind::NONE);
    Selection one, both, home;
    one.units = {match->world->ref(scout)};
    both.units = {match->world->ref(farmer), match->world->ref(scout)};
    home.building = {hall, match->current->buildings.generation[size_t(hall)]};
    match->orders->select(one);
    order(mine);
    EXPECT_EQ(ordered(), Texts{"move"});
    match->orders->select(both);
    EXPECT_EQ(match->orders->hover_text(mine), "Move there and gather");
    order(meadow);
    order(mine);
    EXPECT_EQ(ordered(), (Texts{"move", "move", "gather queued"}));
    match->orders->select(home);
    order(mine);
    for (int i = 0; i < 300; ++i) match->world->step();
    match->took_network_state();
    EXPECT_EQ(match->current->match.task[size_t(farmer)], Task::GATHER);
    EXPECT_EQ(match->current->buildings.rally_kind[size_t(hall)], RallyKind::SITE);
}

TEST_F(PlayTest, who_is_walled_in_says_so) {
    for (const int32_t x : {-2, 0, 2})
        for (const int32_t z : {-2, 0, 2})
            if (x != 0 || z != 0) match->world->add_content_building(0, "house", match->map.cell_at({63, 72}) + z * match->map.width + x);
    match->took_network_state();
    Selection one;
    one.units = {match->world->ref(citizen)};
    match->orders->select(one);
    Command command = match->orders->subjects();
    command.type = Action::MOVE;
    command.position = Vec2{80, 90};
    EXPECT_EQ(match->presentation.input_world().order(0, command).reason, "unreachable");
    command.position = match->current->position(citizen) + Vec2{0.5f, 0.0f};
    EXPECT_TRUE(match->presentation.input_world().order(0, command).ok());

    command = match->orders->subjects();
    command.type = Action::GATHER;
    command.site = 0;
    EXPECT_TRUE(match->presentation.input_world().order(0, command).ok());
    std::string told;
    for (int i = 0; i < 50 && told.empty(); ++i) {
        match->world->step();
        for (const Event &event : match->world->events)
            if (event.kind == EventKind::REFUSED && event.slot == citizen) told = event.reason;
    }
    EXPECT_EQ(told, "unreachable");
}

TEST_F(PlayTest, who_walks_away_from_a_house_can_be_called_back_to_it) {
    const int32_t walker = match->world->spawn(0, "axeman", {82.5f, 77});  // beside the town centre
    match->took_network_state();
    match->camera->focus_position({72, 0, 84});
    const Point hall = on_screen({86, 1, 77});
    std::vector<std::string> answers;
    match->orders->order_result.connect([&](Orders::Result result) { answers.push_back(std::string(result.reason)); });
    Selection one;
    one.units = {match->world->ref(walker)};
    match->orders->select(one);
    order(hall);
    order(on_screen({56, 0, 72}));
    order(hall, true);
    for (int i = 0; i < 5; ++i) match->world->step();
    match->took_network_state();
    order(hall);
    EXPECT_EQ(answers, (Texts{"unreachable", "", "", ""}));
}

TEST_F(PlayTest, as_many_go_to_a_mine_as_find_room_there) {
    std::vector<Ref> citizens;
    for (int i = 0; i < 9; ++i) citizens.push_back(match->world->ref(match->world->spawn(0, "gatherer", {60.0f - float(i), 76})));
    const auto at_work = [&] {
        match->took_network_state();
        match->world->step();
        match->took_network_state();
        Slots slots;
        for (const Ref unit : citizens)
            if (match->current->match.task[size_t(unit.slot)] == Task::GATHER) slots.push_back(unit.slot - citizens[0].slot);
        return slots;
    };
    at_work();
    Selection all;
    all.units = citizens;
    match->orders->select(all);
    const Point gold = on_screen({70, 0, 60});
    EXPECT_EQ(match->orders->hover_text(gold).find("unavailable"), std::string::npos);
    order(gold);
    EXPECT_EQ(at_work(), (Slots{0, 1, 2, 3, 4, 5, 6, 7}));  // the mine has eight places
    order(gold);
    EXPECT_EQ(at_work().size(), 8u);
    EXPECT_NE(match->orders->hover_text(gold).find("unavailable"), std::string::npos);  // the one without work finds no room
}

// The lake ends 8 m south of the enemy's house and 24 m from his barracks; a war galley shoots 8 m far.
TEST_F(PlayTest, ships_say_what_they_cannot_reach_from_the_water) {
    std::vector<std::string> answers;
    match->orders->order_result.connect([&](Orders::Result result) { answers.push_back(std::string(result.reason)); });
    const int32_t house = match->world->add_content_building(1, "house", match->map.cell_at({60, 80}));
    const int32_t galley = match->world->spawn(0, "war_galley", {63, 91});
    match->world->step();
    match->took_network_state();
    const auto attack = [&](int32_t building) {
        Selection fleet;
        fleet.units = {match->world->ref(galley)};
        match->orders->select(fleet);
        order(on_screen(on_ground(match->current->buildings.position[size_t(building)], 1.0)));
    };
    attack(barracks);
    attack(house);
    EXPECT_EQ(answers, (Texts{"too_far_inland", ""}));
}

TEST_F(PlayTest, a_mine_behind_a_roof_gets_its_workers) {
    match->world->add_content_building(0, "house", match->map.cell_at({70, 66}));
    match->took_network_state();
    const Point mine = on_screen({70, 0, 60});
    EXPECT_EQ(match->orders->pick(mine).kind, PickResult::Kind::BUILDING);
    click(body(citizen));
    EXPECT_EQ(match->orders->intent(mine)->type, Action::GATHER);
}

TEST_F(PlayTest, a_foundation_behind_a_roof_gets_its_builders) {
    const int32_t house = match->world->add_content_building(0, "house", match->map.cell_at({84, 64}));
    match->world->building_state.progress[size_t(house)] = 0.0f;
    match->took_network_state();
    const Point at = on_screen({84, 0, 65});
    EXPECT_EQ(match->orders->pick(at).slot, town);
    click(body(citizen));
    EXPECT_EQ(match->orders->intent(at)->building.value.slot, house);
    match->world->building_state.progress[size_t(house)] = 1.0f;
    match->took_network_state();
    EXPECT_EQ(match->orders->intent(at)->type, Action::MOVE);
}

TEST_F(PlayTest, what_the_fog_hides_is_neither_drawn_nor_met) {
    EXPECT_EQ(dynamic_cast<FlatView &>(*match->view).unit_batches()[1]->stream->count(), 1);  // the enemy nearby
    click(body(axeman));
    match->camera->focus_position({10, 0, 118});
    EXPECT_EQ(match->orders->intent(body(hidden))->type, Action::MOVE);
    click(body(hidden));
    EXPECT_TRUE(match->orders->selection().is_empty());
}

TEST_F(PlayTest, groups_are_kept_and_called) {
    click(body(axeman));
    key('3', true);
    click(body(citizen));
    double now = 10.0;
    match->orders->clock = [&] { return now; };
    key('3');
    EXPECT_EQ(chosen(), Slots{axeman});
    now += 0.3;
    key('3');
    EXPECT_NEAR(match->camera->target.x, 60.0, 1e-6);  // the second press looks at it
    match->orders->select_idle(true, true);
    key('3', false, true);
    EXPECT_EQ(chosen(), (Slots{citizen, axeman}));
    key('3');
    key('7');
    EXPECT_EQ(chosen(), Slots{axeman});

    const int32_t ahead = match->world->spawn(0, "axeman", {110, 64});
    match->took_network_state();
    Selection spread;
    for (const int32_t slot : {axeman, spearman, ahead}) spread.units.push_back(match->world->ref(slot));
    match->orders->select(spread);
    key('4', true), key('4'), key('4');
    EXPECT_NEAR(match->camera->target.x, 66.0, 1e-6);  // the spearman's place: in the middle of all three stands nobody
}

TEST_F(PlayTest, points_on_the_minimap_are_queued_with_shift) {
    match->parameters["mouse_probe"] = "1";
    click(body(axeman));
    for (const bool shift : {false, true, false}) {
        stage.handle({.kind = InputEvent::Kind::MOTION, .shift = shift});
        match->provider->dispatch({.action = HudIntent::MINIMAP_ORDER, .point = {0.6f, 0.6f}});
    }
    EXPECT_EQ(ordered(), (Texts{"move", "move queued", "move"}));
}

TEST_F(PlayTest, an_armed_order_takes_the_next_click) {
    click(body(axeman));
    key('F');
    ASSERT_TRUE(match->orders->armed());
    EXPECT_EQ(match->orders->armed()->type, Action::ATTACK_MOVE);
    EXPECT_EQ(match->orders->hover_text(on_screen({40, 0, 40})), "Attack-move");
    key(Key::ESCAPE);
    EXPECT_FALSE(match->orders->armed());
    EXPECT_EQ(match->menu, Match::Menu::NONE);
    key('F');
    click(on_screen({80, 0, 70}));
    EXPECT_FALSE(match->orders->armed());
    EXPECT_EQ(chosen(), Slots{axeman});

    // On the minimap it goes there, too; the next point is for walking again.
    match->parameters["mouse_probe"] = "1";
    key('F');
    match->provider->dispatch({.action = HudIntent::MINIMAP, .point = {0.6f, 0.6f}});
    match->orders->order_ground({70, 80});
    key('F', false, true);
    match->provider->dispatch({.action = HudIntent::MINIMAP, .point = {0.5f, 0.6f}});
    EXPECT_EQ(ordered(), (Texts{"attack_move", "move", "attack_move queued"}));

    // A mine is a place to work at, not just a point.
    click(on_screen(on_ground(match->current->buildings.position[size_t(town)], 1.0)));
    match->provider->dispatch({.action = HudIntent::RALLY});
    click(on_screen({70, 0.5, 60}));
    match->world->step();
    EXPECT_EQ(match->world->building_state.rally_kind[size_t(town)], RallyKind::SITE);
}

TEST_F(PlayTest, a_town_hall_doesnt_march) {
    const Point hall = on_screen(on_ground(match->current->buildings.position[size_t(town)], 1.0));
    click(hall);
    key('F');
    click(body(axeman));
    EXPECT_EQ(chosen(), Slots{axeman});
}

TEST_F(PlayTest, an_armed_order_outlives_the_fallen) {
    click(body(axeman));
    click(body(spearman), true);
    key('F');
    match->world->remove_unit(spearman);
    match->took_network_state();
    EXPECT_EQ(chosen(), Slots{axeman});
    EXPECT_TRUE(match->orders->armed());
    match->world->remove_unit(axeman);
    match->took_network_state();
    EXPECT_FALSE(match->orders->armed());
}

TEST_F(PlayTest, standing_orders_have_keys) {
    match->parameters["mouse_probe"] = "1";
    const int32_t scout = match->world->spawn(0, "tracker", {70, 70});
    match->took_network_state();
    click(body(scout));
    key(Keys::code("explore"));
    key(Keys::code("patrol"));
    click(on_screen({60, 0, 76}));
    key(Keys::code("guard"));
    click(body(axeman));
    EXPECT_EQ(ordered(), (Texts{"explore", "patrol", "guard"}));
    drag({200, 50}, {1100, 700});
    key(Keys::code("guard"));
    click(body(axeman));
    EXPECT_EQ(ordered(), Texts{"guard"}) << "he and a citizen are among those who were chosen";
}

// Shift queues what can be queued. Everything else is done, and shown, at once.
TEST_F(PlayTest, who_holds_shift_guards_at_once) {
    match->parameters["mouse_probe"] = "1";
    const int32_t ship = match->world->spawn(0, "transport_galley", {63, 91});
    match->world->fog.refresh(*match->world);
    match->took_network_state();
    match->camera->focus_position({64, 0, 80});
    click(body(axeman));
    order(on_screen({66, 0, 76}), true);
    key(Keys::code("guard"));
    click(body(spearman), true);
    order(body(ship), true);
    EXPECT_EQ(ordered(), (Texts{"move queued", "guard", "load queued"}));
}

TEST_F(PlayTest, nothing_reaches_the_world_under_a_menu) {
    match->paused = false;
    key(Key::ESCAPE);
    EXPECT_EQ(match->menu, Match::Menu::PAUSE);
    EXPECT_TRUE(match->paused);
    click(body(axeman));
    EXPECT_TRUE(chosen().empty());
    key(Key::ESCAPE);
    EXPECT_FALSE(match->paused);
    key(Key::PAUSE);
    EXPECT_TRUE(match->paused);
    key(Key::PAUSE);
    EXPECT_EQ(match->menu, Match::Menu::NONE);

    match->settings.humans = {0, 1};
    key(Key::ESCAPE);
    EXPECT_EQ(match->menu, Match::Menu::PAUSE);
    EXPECT_FALSE(match->paused) << "a menu stopped the other players";
}

TEST_F(PlayTest, formations_turn_to_where_the_drag_ends) {
    drag({200, 50}, {1100, 700});
    match->orders->formation = 1;
    std::optional<Command> sent;
    const Point from = on_screen({64, 0, 80}), to = on_screen({80, 0, 80});
    int results = 0;
    match->orders->order_result.connect([&](Orders::Result) { ++results; });
    stage.handle(mouse(InputEvent::RIGHT, from, true));
    EXPECT_EQ(results, 0);  // waits for the drag
    match->parameters["mouse_probe"] = "1";
    stage.handle(mouse(InputEvent::RIGHT, to, false));
    EXPECT_EQ(results, 1);
    ASSERT_EQ(match->presentation.input_receipts.size(), 1u);
    const Vec2 *facing = match->presentation.input_receipts[0]["command"]["facing"].as<Vec2>();
    ASSERT_TRUE(facing);
    EXPECT_NEAR(facing->x, 16, 0.1);
    EXPECT_NEAR(facing->z, 0, 0.1);
}

// During the drag a soldier falls, or a menu opens and swallows the release: the others must still get their order.
TEST_F(PlayTest, formations_set_out_whatever_interrupts_the_drag) {
    drag({200, 50}, {1100, 700});
    match->orders->formation = 1;
    std::vector<bool> accepted;
    match->orders->order_result.connect([&](Orders::Result result) { accepted.push_back(result.ok); });
    const Point at = on_screen({64, 0, 80});
    stage.handle(mouse(InputEvent::RIGHT, at, true));
    match->world->remove_unit(spearman);
    match->paused = false;
    match->advance_frame(0.1);
    match->end_running_step();  // a busy machine needs several frames for it
    stage.handle(mouse(InputEvent::RIGHT, at, false));
    EXPECT_EQ(accepted, std::vector<bool>{true});

    stage.handle(mouse(InputEvent::RIGHT, at, true));
    key(Key::ESCAPE);
    EXPECT_EQ(accepted, (std::vector<bool>{true, true}));
}

TEST_F(PlayTest, time_runs_in_steps_and_drops_what_it_cannot_catch_up) {
    match->paused = false;
    for (int i = 0; i < 10; ++i) match->advance_frame(0.05);
    match->end_running_step();
    EXPECT_EQ(match->current->step, 5);
    match->paused = true;
    match->advance_frame(1.0);
    EXPECT_EQ(match->current->step, 5);
}

TEST_F(PlayTest, a_cat_on_the_keyboard_never_breaks_it) {
    std::minstd_rand draw(uint32_t(testing::UnitTest::GetInstance()->random_seed()) + 1);
    const auto below = [&](int end) { return int(draw() % unsigned(end)); };
    constexpr int32_t KEYS[] = {'1', '2', 'F', 'P', 'O',         'J',        'H',         'I',         '.',
                                ',', 'W', 'A', ' ', Key::ESCAPE, Key::PAUSE, Key::DELETE, Key::F1 + 9, Key::TAB};
    match->paused = false;
    for (int i = 0; i < 4000; ++i) {
        InputEvent e;
        const int kind = below(4);
        e.kind = kind == 0 ? InputEvent::Kind::KEY : kind == 1 ? InputEvent::Kind::MOTION : InputEvent::Kind::BUTTON;
        e.key = KEYS[below(int(std::size(KEYS)))];
        constexpr InputEvent::Button BUTTONS[] = {InputEvent::LEFT, InputEvent::LEFT, InputEvent::RIGHT, InputEvent::MIDDLE};
        e.button = BUTTONS[below(4)];
        e.position = Point{float(below(1400) - 60), float(below(840) - 60)};
        e.pressed = below(2);
        e.double_click = e.pressed && below(6) == 0;
        e.shift = below(4) == 0;
        e.ctrl = below(8) == 0;
        e.alt = below(8) == 0;
        stage.handle(e);
        if (below(8) == 0) match->orders->formation = below(3);
        if (below(4) == 0) stage.frame(0.05);
        if (below(20) == 0) match->advance_frame(0.1);
    }
    EXPECT_EQ(match->world->fault(), "");
}
