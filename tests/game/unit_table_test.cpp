#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "view/units/hint_models.h"
#include "view/units/unit_props.h"
#include "view/units/unit_standin.h"
#include "view/units/unit_table.h"

static std::string path_of(const DrawEntry &entry) {
    switch (entry.kind) {
    case DrawEntry::FOOT: return "view/units/baked/approved/" + std::string(Hints::ROLES[entry.body]) + ".res";
    case DrawEntry::MOUNTED: return "assets/tolvar/units/" + entry.id + "/" + entry.id + ".glb";
    case DrawEntry::MACHINE: return Standin::machine_path(entry.machine_id);
    case DrawEntry::HULL: return Hulls::path(entry.hull);
    default: return "";
    }
}

// A unit without an entry or a model would fight unseen.
TEST(UnitTable, every_unit_of_the_game_has_art_of_its_own_or_says_whose) {
    const Content &content = *Content::shipped();
    const std::vector<DrawEntry> table = UnitTable::entries(content, Hints::ROLES);
    ASSERT_EQ(table.size(), content.units().ids.size());
    for (size_t row = 0; row < table.size(); ++row) {
        const DrawEntry &entry = table[row];
        SCOPED_TRACE(content.units().ids[row]);
        const std::string lent = content.units().text(int32_t(row), "looks_like");
        EXPECT_EQ(entry.id, lent.empty() ? content.units().ids[row] : lent);
        EXPECT_TRUE(has_resource(path_of(entry))) << path_of(entry);
        EXPECT_TRUE(!entry.is_foot() || entry.citizen || !entry.prop.empty()) << "unarmed";
    }
}

TEST(UnitTable, it_tells_in_whose_art_a_unit_is_drawn) {
    const Content &content = *Content::shipped();
    constexpr std::string_view TWO[] = {"citizen", "clubman"};
    const auto told = [&](const DrawEntry &entry, const char *key) { return UnitTable::described(content, entry).find(key)->text(); };
    const DrawEntry own = UnitTable::roster_entry(content, "swordsman", Hints::ROLES), lent = UnitTable::roster_entry(content, "swordsman", TWO);
    EXPECT_EQ(told(own, "stand_in") + told(own, "model_state") + told(own, "prop_state"), "realreal");
    EXPECT_EQ(told(lent, "binding_note"), "bundle does not carry swordsman; declared stand-in axeman");
    EXPECT_EQ(told(UnitTable::roster_entry(content, "knight", TWO), "prop_state"), "real_mounted");
    const Value::List ships = UnitTable::sea_manifest(content);
    EXPECT_FALSE(ships.empty());
    for (const Value &ship : ships) EXPECT_EQ(ship["real"], ship["id"]);
    EXPECT_GT(UnitTable::stand_in_manifest(content, true).size(), UnitTable::stand_in_manifest(content).size());
    EXPECT_FALSE(UnitTable::accepted_asset("swordsman", false));  // it is drawn as an axeman
    EXPECT_TRUE(UnitTable::accepted_asset("chariot", false));
}

TEST(UnitTable, missing_bodies_are_replaced) {
    const Content &content = *Content::shipped();
    constexpr std::string_view TWO[] = {"citizen", "clubman"};
    EXPECT_EQ(UnitTable::early_entry("archer", TWO).body, 0);
    EXPECT_EQ(UnitTable::early_entry("axeman", TWO).body, 1);
    EXPECT_EQ(UnitTable::roster_entry(content, "swordsman", TWO).body, 0);
    EXPECT_EQ(UnitTable::early_entry("forager", Hints::ROLES).prop, "");
    EXPECT_FLOAT_EQ(UnitTable::tint_code(content, "middle"), 0.7f);
    EXPECT_FLOAT_EQ(UnitTable::tint_code(content, "nowhere"), 1.0f);
}

TEST(MechanicalTable, hulls_are_as_long_as_they_say) {
    EXPECT_NEAR(Hulls::drawn_length("reed_boat"), 2.55882, 1e-5);
    EXPECT_NEAR(Hulls::hull_scale("reed_boat"), 1.47059, 1e-5);
    EXPECT_NEAR(Hulls::hull_scale("bomber"), 2.05882, 1e-5);  // longer across its wings
    EXPECT_NEAR(Hulls::placed_y("battleship", 0), -0.21747, 1e-5);
    EXPECT_EQ(Hulls::placed_y("hover_tank", 5), 5);
    EXPECT_NEAR(Hulls::instance_yaw("missile_launcher", 0), 1.570796, 1e-6);
    EXPECT_NEAR(Hulls::instance_yaw("battleship", 0), -1.570796, 1e-6);
    EXPECT_TRUE(Hulls::aims_whole(Hulls::ON_GROUND, "heavy_artillery"));
    EXPECT_FALSE(Hulls::aims_whole(Hulls::ON_GROUND, "medium_tank"));
    EXPECT_FALSE(Hulls::aims_whole(Hulls::ON_WATER, "destroyer"));
    for (const Hulls::Item &item : Hulls::items()) EXPECT_TRUE(Hulls::within_reach(item.id)) << item.id;
    EXPECT_FALSE(Hulls::has_art("clubman"));
    EXPECT_EQ(Hulls::resolution("clubman").find("kind")->text(), "stand_in");
    const Value launcher = Hulls::resolution("missile_launcher");
    EXPECT_EQ(launcher["kind"], "delivered");
    EXPECT_EQ(launcher["mask"], "assets/tolvar/world/models/machines/missile-launcher-colour.png");
    EXPECT_EQ(launcher["turn_deg"], 180.0);
}
