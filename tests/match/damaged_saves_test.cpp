#include <gtest/gtest.h>

#include <limits>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/state.h"
#include "sim/setup/scenario.h"

namespace {

// Breaks one member somewhere in a match, as a damaged disk or a hostile host might: a number out of range, a column
// too short, an entry too many. The same seed breaks the same thing.
class Breaker {
public:
    explicit Breaker(uint32_t seed) : seed(seed), random(seed * 0x9E3779B97F4A7C15ull + 1) {}

    // "sea.cargo.units: shorter"
    std::string break_one(World &w) {
        walk(w);  // counts the members
        chosen = draw(uint32_t(members));
        members = 0;
        walk(w);
        return what;
    }

private:
    uint32_t draw(uint32_t below) {
        random = random * 6364136223846793005ull + 1442695040888963407ull;
        return uint32_t(random >> 33) % below;
    }
    // The entry of a list that is walked into: the same in both walks.
    size_t one_of(size_t size) const { return (seed * 2654435761u >> 8) % size; }
    void told(const std::string &how) { what = place + ": " + how; }

    template <class T> void spoil(T &value) {
        using Limits = std::numeric_limits<T>;
        if constexpr (std::is_same_v<T, bool>) {
            value = !value;
        } else if constexpr (std::is_enum_v<T>) {
            value = T(draw(256));
        } else if constexpr (std::is_same_v<T, Vec2>) {
            spoil(draw(2) == 0 ? value.x : value.z);
        } else if constexpr (std::is_floating_point_v<T>) {
            const T values[] = {0, -1, T(1e9), -Limits::max(), Limits::infinity(), Limits::quiet_NaN(), value + 1, -value};
            value = values[draw(8)];
        } else {
            const T values[] = {T(0), T(-1), T(1), T(97), T(100000), Limits::max(), Limits::min(), T(uint64_t(value) + 1)};
            value = values[draw(8)];
        }
    }

    template <class Column> void spoil_column(Column &column) {
        if (column.empty()) return column.emplace_back(), told("no longer empty");
        switch (draw(6)) {
            case 0: return column.pop_back(), told("shorter");
            case 1: return column.clear(), told("empty");
            case 2: return column.push_back(column.back()), told("longer");
        }
        const size_t at = draw(uint32_t(column.size()));
        if constexpr (state::plain<typename Column::value_type>) spoil(column[at]);
        else column[at] = column[one_of(column.size())];
        told("entry " + std::to_string(at));
    }

    template <class Map> void spoil_map(Map &map) {
        auto key = map.empty() ? std::remove_cvref_t<decltype(map.begin()->key)>{} : map.begin()->key;
        if (draw(3) == 0) return map.erase(key), told("an entry less");
        auto value = map.get(key);
        if constexpr (state::plain<decltype(key)>) spoil(key);
        map[key] = std::move(value);
        told("another entry");
    }

    template <class T> void walk(T &value) {
        using I = state::Is<T>;
        if constexpr (I::memo || std::is_empty_v<T>) {
            return;
        } else if constexpr (I::unhashed) {
            walk(value.value);
        } else if constexpr (I::pair) {
            walk(value.first);
            walk(value.second);
        } else if constexpr (Listed<T>) {
            T::members(value, [&](const char *name, auto &member) {
                const size_t had = place.size();
                place += (place.empty() ? "" : ".") + std::string(name);
                walk(member);
                place.resize(had);
            });
        } else {
            const bool mine = members++ == chosen;
            if constexpr (state::plain<T>) {
                if (mine) spoil(value), told("another value");
            } else if constexpr (std::is_same_v<T, std::string>) {
                if (mine) value += "?", told("another text");
            } else if constexpr (std::is_same_v<T, Value>) {
                if (mine) value = Value::List{1.5, "?", -7}, told("another value");
            } else if constexpr (I::shared) {
                if (mine) spoil_column(value.edit());
            } else if constexpr (I::map) {
                if (mine) spoil_map(value);
                if (!value.empty()) walk(*value.find(value.keys()[one_of(size_t(value.size()))]));
            } else if constexpr (I::optional) {
                if (mine) value ? value.reset() : void(value.emplace()), told("there or not");
                if (value) walk(*value);
            } else {
                if constexpr (I::vector)
                    if (mine) spoil_column(value);
                if (!value.empty()) {
                    auto &entry = value[one_of(value.size())];
                    if constexpr (!state::plain<typename T::value_type>) walk(entry);
                    else if (I::array && mine) spoil(entry), told("another entry");
                }
            }
        }
    }

    uint32_t seed;
    uint64_t random;
    int64_t members = 0, chosen = -1;
    std::string place, what;
};

// A battle, a town at work, ships, a plane and a trade route, in full swing.
World busy_match() {
    Value document = parse_json(read_file("tests/scenarios/all_at_once.json").value()).value();
    (*document.as<Value::Dict>())["steps"] = 120;
    Scenario scenario(document, [](const Value &) {});
    EXPECT_EQ(scenario.run(), "");
    return *scenario.world;
}

// Whatever the bytes hold, the running match refuses them with one line and stays as it is, or plays on with them.
void expect_no_harm(const World &running, const std::string &digest, const std::string &bytes) {
    World w = running;
    const std::string fault = w.restore(bytes);
    if (!fault.empty()) {
        EXPECT_EQ(fault.find('\n'), std::string::npos) << fault;
        EXPECT_EQ(w.state_hash(), digest) << fault;
        return;
    }
    for (int i = 0; i < 5; ++i) w.step();
    w.snapshot();
    w.state_hash();
}

}  // namespace

TEST(DamagedSaves, do_no_harm_to_a_running_match) {
    const World saved = busy_match();
    World running = saved;
    for (int i = 0; i < 10; ++i) running.step();
    const std::string digest = running.state_hash();

    for (uint32_t seed = 1; seed <= 60; ++seed) {  // raise this after changing what a match saves
        World broken = saved;
        SCOPED_TRACE(Breaker(seed * 7919).break_one(broken));
        expect_no_harm(running, digest, save_state(broken));
    }
    const std::string sound = saved.save();
    for (size_t i = 1; i <= 20; ++i) {
        std::string bytes = sound.substr(0, sound.size() - 8);  // without the checksum
        const size_t at = bytes.size() * i / 21;
        bytes[at] ^= char(1 << i % 8);
        expect_no_harm(running, digest, state::sealed(bytes));
        expect_no_harm(running, digest, state::sealed(bytes.substr(0, at)));
    }
}
