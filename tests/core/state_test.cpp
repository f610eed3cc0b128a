#include "engine/core/state.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

constexpr size_t ROOM = 1 << 20;

struct Record {
    int32_t slot = 0;
    Vec2 at;
    std::string name;
    MEMBERS(slot, at, name)
};

class Module {
public:
    std::vector<float> prices{1.0f, 2.5f};
    std::vector<Record> records;
    OrderedMap<int64_t, std::vector<int32_t>> queues;
    std::optional<double> due;
    Unhashed<int32_t> shown;
    Memo<std::vector<double>> cache;
    Value extra;

    std::string fault() const { return prices.size() == 2 ? "" : "prices has " + std::to_string(prices.size()) + " entries, not 2"; }
    MEMBERS(prices, records, queues, due, shown, cache, extra)
};

struct Root {
    int64_t step = 0;
    Shared<uint8_t> cells;
    Shared<uint8_t> also;
    Module module;
    std::string fault() const { return module.fault(); }
    MEMBERS(step, cells, also, module)
};

struct Whole {
    Shared<float> wood;
    MEMBERS(wood)
};
struct InBlocks {
    SharedBlocks<float> wood;
    MEMBERS(wood)
};

struct Wrong {
    std::vector<int32_t> prices{1};
    MEMBERS(prices)
};
struct WrongRoot {
    Wrong module;
    MEMBERS(module)
};

struct Older {
    int64_t step = 12;
    Shared<uint8_t> gone = std::vector<uint8_t>{1, 2, 3};
    Shared<uint8_t> also = gone, cells = gone;
    MEMBERS(step, gone, also, cells)
};

struct Wide {
    std::array<double, 10000> numbers{};
    MEMBERS(numbers)
};
struct Crowd {
    std::vector<Wide> all;
    MEMBERS(all)
};
struct Nobodies {
    struct Nobody {
        Unhashed<std::string> name;
        MEMBERS(name)
    };
    std::vector<Nobody> all;
    MEMBERS(all)
};

Root filled() {
    Root root;
    root.step = 1ll << 40;
    root.cells = Shared<uint8_t>(std::vector<uint8_t>(3000, 3));
    root.also = root.cells;
    root.module.records = {{4, {1.5f, -2.0f}, "scout"}, {7, {}, ""}};
    root.module.queues[9] = {1, 2, 3};
    root.module.queues[-1] = {};
    root.module.due = 0.1;
    root.module.shown.value = 5;
    root.module.cache.value = {1.0};
    root.module.extra = Value::Dict{{"b", 3}, {"a", Value::List{3.0, "text", Value()}}};
    return root;
}

}  // namespace

TEST(State, saved_and_restored_gives_the_same_bytes) {
    const Root root = filled();
    const std::string bytes = save_state(root);
    EXPECT_LT(bytes.size(), 4000u) << "the shared buffer is written once";
    Root back;
    ASSERT_EQ(load_state(back, bytes, ROOM), "");
    EXPECT_EQ(save_state(back), bytes);
    EXPECT_EQ(state_digest(back), state_digest(root));
    EXPECT_TRUE(back.cells.same_as(back.also));
    EXPECT_TRUE(back.module.cache.value.empty());
    EXPECT_EQ(back.module.queues.keys(), (std::vector<int64_t>{9, -1}));
}

// Most columns of a map repeat themselves.
TEST(State, long_columns_are_packed) {
    std::vector<float> wood(100000);
    for (size_t i = 0; i < 2000; ++i) wood[40000 + i] = i % 3 ? 100.0f : float(i);
    std::vector<Vec2> points(1000, Vec2{1, 2});
    points[500].z = 3;
    std::vector<uint8_t> cells(300, 7);
    cells[0] = cells[299] = 1;
    const Value all = Value::Dict{{"wood", wood}, {"points", points}, {"cells", cells}, {"few", std::vector<int64_t>(255, 4)}};
    const std::string bytes = save_state(all);
    EXPECT_LT(bytes.size(), 20000u);
    Value back;
    ASSERT_EQ(load_state(back, bytes, ROOM), "");
    EXPECT_EQ(back, all);
}

// Saves from before have the wood of a map in one piece.
TEST(State, a_column_in_blocks_is_saved_and_digested_like_a_whole_one) {
    for (const size_t size : {0, 1, 1024, 2500}) {
        std::vector<float> values(size);
        for (size_t i = 0; i < size; ++i) values[i] = float(i % 7);
        const Whole whole{values};
        InBlocks blocks{values}, back;
        EXPECT_EQ(state_digest(blocks), state_digest(whole)) << size;
        ASSERT_EQ(load_state(back, save_state(whole), ROOM), "");
        EXPECT_EQ(back.wood.values(), values);
        if (size == 0) continue;
        back.wood.set(size - 1, 9);
        values.back() = 9;
        EXPECT_EQ(state_digest(back), state_digest(Whole{values})) << "after an edit, of " << size;
    }
}

TEST(State, an_edit_copies_one_block_and_changes_nobody_elses) {
    SharedBlocks<float> now = std::vector<float>(2500);
    const SharedBlocks<float> before = now;
    now.set(1500, 7);
    EXPECT_EQ(before[1500], 0);
    std::vector<std::pair<size_t, size_t>> changed;
    now.each_change(before, [&](size_t from, size_t to) { changed.emplace_back(from, to); });
    EXPECT_EQ(changed, (std::vector<std::pair<size_t, size_t>>{{1024, 2048}}));
}

TEST(State, damaged_bytes_are_refused_and_change_nothing) {
    Root target = filled();
    const std::string before = state_digest(target);
    Root other = filled();
    other.step = 7;
    const std::string bytes = save_state(other);
    for (const size_t kept : {size_t(0), size_t(7), size_t(8), bytes.size() / 2, bytes.size() - 1})
        EXPECT_NE(load_state(target, bytes.substr(0, kept), ROOM), "") << kept;
    for (size_t at = 0; at < bytes.size(); at += 97) {
        std::string flipped = bytes;
        flipped[at] = char(flipped[at] ^ 16);
        EXPECT_NE(load_state(target, flipped, ROOM), "") << at;
    }
    // A stranger can make the checksum fit: every byte changed, none may do harm.
    const std::string content = bytes.substr(0, bytes.size() - 8);
    for (size_t at = 0; at < content.size(); at += at > 20 && at < 2900 ? 997 : 1) {
        std::string forged = content;
        forged[at] = char(forged[at] + 41);
        Root copy = target;
        load_state(copy, state::sealed(forged), ROOM);
    }
    EXPECT_EQ(state_digest(target), before);
}

TEST(State, a_fault_names_its_place) {
    Root target = filled();
    const std::string before = state_digest(target);
    EXPECT_EQ(load_state(target, save_state(WrongRoot()), ROOM), "module.prices is a column of int32, not a column of float");
    Root unsound = filled();
    unsound.module.prices = {1.0f};
    EXPECT_EQ(load_state(target, save_state(unsound), ROOM), "prices has 1 entries, not 2");
    EXPECT_EQ(load_state(target, save_state(Record()), ROOM), "the saved state is of something else");
    EXPECT_EQ(state_digest(target), before);
}

TEST(State, members_come_and_go_between_versions) {
    Root target = filled();
    EXPECT_EQ(load_state(target, save_state(Older()), ROOM), "");
    EXPECT_EQ(target.step, 12);
    EXPECT_EQ(target.module.records.size(), 2u);
    EXPECT_EQ(target.cells.values(), (std::vector<uint8_t>{1, 2, 3}));
    EXPECT_TRUE(target.cells.same_as(target.also)) << "whatever the order, and though its first owner is gone";
}

TEST(State, a_few_bytes_cannot_ask_for_much) {
    // A thousand empty objects take 20 KB in the file, and would be 80 MB of numbers.
    Nobodies small;
    small.all.resize(1000);
    Crowd crowd;
    EXPECT_EQ(load_state(crowd, save_state(small), ROOM), "all needs too much memory");
    EXPECT_TRUE(crowd.all.empty());

    // Columns that repeat themselves: each would fit, both together don't.
    const std::string bytes = save_state(Value(Value::List{Value::Bytes(ROOM * 2 / 3), Value::Bytes(ROOM * 2 / 3)}));
    EXPECT_LT(bytes.size(), 60u);
    Value value;
    EXPECT_EQ(load_state(value, bytes, ROOM), "the saved state needs too much memory");
    EXPECT_EQ(load_state(value, bytes, 2 * ROOM), "");
}

TEST(State, the_digest_sees_what_decides_and_nothing_else) {
    const Root root = filled();
    const std::string digest = state_digest(root);
    Root changed = root;
    changed.module.shown.value = 6;
    changed.module.cache.value = {2.0, 3.0};
    EXPECT_EQ(state_digest(changed), digest);
    changed.module.records[0].at.x = std::nextafter(1.5f, 2.0f);
    EXPECT_NE(state_digest(changed), digest);
    changed = root;
    changed.cells.edit()[2999] = 4;
    EXPECT_NE(state_digest(changed), digest);
    EXPECT_EQ(root.also[2999], 3);

    // Two machines make different NaNs.
    std::vector<float> one(40, std::numeric_limits<float>::quiet_NaN()), two(40, -std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(state_digest(one), state_digest(two));
}

TEST(OrderedMap, keeps_the_order_in_which_keys_came) {
    OrderedMap<int32_t, int32_t> map;
    for (int32_t i = 0; i < 1000; ++i) map[i * 7919 % 1000] = i;
    for (int32_t i = 0; i < 1000; i += 2) EXPECT_TRUE(map.erase(i));
    EXPECT_FALSE(map.erase(4));
    map[4] = 1;
    EXPECT_EQ(map.size(), 501);
    EXPECT_EQ(map.keys().front(), 919);
    EXPECT_EQ(map.keys().back(), 4);
    int32_t last = -1;
    for (const auto &entry : map) {
        if (entry.key == 4) continue;
        EXPECT_GT(entry.value, last);
        last = entry.value;
        EXPECT_EQ(map.get(entry.key), entry.value);
    }
}
