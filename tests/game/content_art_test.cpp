#include <gtest/gtest.h>

#include "audio/unit_voice.h"
#include "ui/art/art_bindings.h"
#include "view/units/hint_models.h"
#include "view/units/unit_table.h"

// Each place that still lacks a unit, with its file.
static std::string lacking(const std::shared_ptr<const Content> &content) {
    std::string all;
    const UnitVoice voice(content);
    const Content::Table &units = content->units();
    for (int32_t kind = 0; kind < units.count(); ++kind) {
        const std::string &id = units.ids[size_t(kind)];
        const std::string_view art = UnitTable::art_of(*content, id);
        const auto lacks = [&](const std::string &what) { all += id + " lacks " + what + "\n"; };
        if (!units.text(kind, "looks_like").empty()) continue;  // who looks like another has all that is his
        if (art != id) {
            lacks("a \"looks_like\" in data/source/units.json, or a body of its own in view/units/unit_table.cpp (view/units/README.md); until "
                  "then it is drawn as " + std::string(art));
            // Without a body of its own the first line tells what to do, and the checks below
            // would ask about things that hang on that choice.
            continue;
        }
        const Hulls::Item *hull = Hulls::item(id);
        if (ArtBindings::command_index()["unit"][id].is_null()) lacks("a picture in assets/tolvar/ui/command-icons (forge/interface/README.md)");
        if (hull && hull->rig_kind != Hulls::SHIP && voice.engine_for(kind).empty()) lacks("an engine in audio/unit_voice.cpp");
        // The order has to match the values of rig_kind in Hulls, which serve as the index.
        constexpr const char *RIGS[] = {"vehicle", "plane", "ship"};
        if (hull && units.text(kind, "rig_kind") != RIGS[hull->rig_kind]) lacks("the rig_kind of its hull in view/units/mechanical_table.cpp");
    }
    return all;
}

TEST(ContentCheck, every_unit_can_be_seen_and_heard) { EXPECT_EQ(lacking(Content::shipped()), ""); }

TEST(ContentCheck, a_new_unit_looks_like_the_nearest_of_its_kind) {
    struct Case {
        const char *like, *role, *weapon, *age, *drawn_as;
    };
    // The row comes from one unit, but role, weapon and age decide the body: an axeman's row with
    // a blade in the bronze age is drawn as a swordsman.
    for (const Case &c : {Case{"axeman", "melee", "axe", "iron", "axeman"}, Case{"axeman", "melee", "blade", "bronze", "swordsman"},
                          Case{"knight", "mounted", "charge", "gunpowder", "cuirassier"}, Case{"catapult", "area_siege", "cannon", "middle", "culverin"},
                          Case{"fighter", "bomber", "bomb", "future", "orbital_bomber"}, Case{"war_cog", "warship", "naval_bow", "middle", "war_cog"}}) {
        Value row = Content::shipped()->units().row(c.like);
        Value::Dict &unit = *row.as<Value::Dict>();
        unit["id"] = "stranger", unit["role"] = c.role, unit["weapon"] = c.weapon, unit["age"] = c.age, unit["roles"] = Value::List();
        const auto content = with_units(Content::shipped(), {row});
        EXPECT_EQ(UnitTable::art_of(*content, "stranger"), c.drawn_as);
        EXPECT_NE(lacking(content).find("stranger lacks a \"looks_like\" in data/source/units.json"), std::string::npos);
        // The added unit comes last in the table, and its entry bears the name of the body it
        // borrows.
        EXPECT_EQ(UnitTable::entries(*content, Hints::ROLES).back().id, c.drawn_as);

        // This writes into the same row, so the second content differs from the first by the wish
        // alone. It wins over the nearest body: the fighter's row, drawn as an orbital bomber
        // before, is a fighter now.
        unit["looks_like"] = c.like;
        const auto told = with_units(Content::shipped(), {row});
        EXPECT_EQ(UnitTable::entries(*told, Hints::ROLES).back().id, c.like);
        EXPECT_EQ(lacking(told), "");
    }
}
