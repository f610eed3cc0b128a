#pragma once
#include <array>
#include <concepts>
#include <cstring>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/core/hash.h"
#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "engine/core/shared.h"
#include "engine/core/value.h"

// Saving, restoring and digesting, for everything that lists its MEMBERS:
//
//     std::string bytes = save_state(world);
//     std::string fault = load_state(market, bytes, 1 << 20);   // "" or "prices is a column of int32, not of float"
//     std::string digest = state_digest(world);       // 64 hexadecimal digits
//
// Bytes are little-endian and tell their kinds. Members go by name, so that saves outlive our own changes: an unknown
// one is passed over, a missing one keeps its value. Shared columns stand in front, each written once; behind them comes
// the root, then a checksum. Loading builds aside: on any fault the target stays as it was.
//
// A few hostile bytes can ask for a lot of memory: a column that repeats itself takes fifteen, however long it is. So
// whoever reads says how many bytes of memory the largest honest one takes, texts aside: those are never longer than what
// holds them.

namespace state {

template <class T> struct Is {
    static constexpr bool vector = false, array = false, map = false, shared = false, unhashed = false, memo = false,
                          optional = false, pair = false;
};
template <class T> struct Is<std::vector<T>> : Is<void> { static constexpr bool vector = true; };
template <class T, size_t N> struct Is<std::array<T, N>> : Is<void> { static constexpr bool array = true; };
template <class K, class V> struct Is<OrderedMap<K, V>> : Is<void> { static constexpr bool map = true; };
template <class T> struct Is<Shared<T>> : Is<void> { static constexpr bool shared = true; };
template <class T> struct Is<SharedBlocks<T>> : Is<Shared<T>> {};
template <class T> struct Is<Unhashed<T>> : Is<void> { static constexpr bool unhashed = true; };
template <class T> struct Is<Memo<T>> : Is<void> { static constexpr bool memo = true; };
template <class T> struct Is<std::optional<T>> : Is<void> { static constexpr bool optional = true; };
template <class A, class B> struct Is<std::pair<A, B>> : Is<void> { static constexpr bool pair = true; };

enum class Tag : uint8_t {
    NONE, BOOL, BYTE, INT, LONG, FLOAT, DOUBLE, TEXT, POINT,  // one value
    BOOLS = 17, BYTES, INTS, LONGS, FLOATS, DOUBLES, POINTS = 24,  // many of them in a row: the scalar's tag + 16
    LIST = 32, MAP, OBJECT, SHARED, SOME, DICT,
    RUNS  // a long column in which values repeat themselves, as they do all over a map
};

template <class T> constexpr Tag tag_of() {
    if constexpr (std::is_enum_v<T>) return tag_of<std::underlying_type_t<T>>();
    else if constexpr (std::is_same_v<T, bool>) return Tag::BOOL;
    else if constexpr (std::is_same_v<T, uint8_t> || std::is_same_v<T, int8_t>) return Tag::BYTE;
    else if constexpr (std::is_same_v<T, int32_t> || std::is_same_v<T, uint32_t>) return Tag::INT;
    else if constexpr (std::is_same_v<T, int64_t> || std::is_same_v<T, uint64_t>) return Tag::LONG;
    else if constexpr (std::is_same_v<T, float>) return Tag::FLOAT;
    else if constexpr (std::is_same_v<T, double>) return Tag::DOUBLE;
    else if constexpr (std::is_same_v<T, Vec2>) return Tag::POINT;
    else return Tag::NONE;
}
template <class T> constexpr bool plain = tag_of<T>() != Tag::NONE;

// A member that can be left out of a save while it holds nothing.
template <class T>
concept Omitted = requires(const T &member) { { member.holds_nothing() } -> std::same_as<bool>; };

constexpr Tag column_of(Tag scalar) { return Tag(uint8_t(scalar) + 16); }
size_t width_of(Tag scalar);
const char *name_of(Tag tag);

class Writer {
public:
    std::string bytes;
    std::string finish();  // the shared columns, then what was written

    template <class T> void write(const T &value) {
        using I = Is<T>;
        if constexpr (plain<T>) {
            put(tag_of<T>());
            put_plain(tag_of<T>(), &value, 1);
        } else if constexpr (std::is_same_v<T, std::string>) {
            put(Tag::TEXT);
            put_text(value);
        } else if constexpr (std::is_same_v<T, Value>) {
            write_value(value);
        } else if constexpr (I::vector || I::array) {
            using Item = typename T::value_type;
            static_assert(!std::is_same_v<T, std::vector<bool>>, "a column of bytes instead");
            if constexpr (plain<Item>) {
                put_column(tag_of<Item>(), value.data(), value.size());
            } else {
                put(Tag::LIST);
                put_size(value.size());
                for (const Item &item : value) write(item);
            }
        } else if constexpr (I::map) {
            put(Tag::MAP);
            put_size(size_t(value.size()));
            for (const auto &entry : value) {
                write(entry.key);
                write(entry.value);
            }
        } else if constexpr (I::shared) {
            static_assert(plain<typename T::value_type>, "a shared column holds plain values");
            put(Tag::SHARED);
            if (!share(value.identity())) return;
            bytes.swap(columns);
            const size_t at = bytes.size();
            put_size(0);
            write(value.values());
            fill_size(at);
            bytes.swap(columns);
        } else if constexpr (I::unhashed) {
            write(value.value);
        } else if constexpr (I::optional) {
            put(value ? Tag::SOME : Tag::NONE);
            if (value) write(*value);
        } else if constexpr (I::pair) {
            put(Tag::LIST);
            put_size(2);
            write(value.first);
            write(value.second);
        } else if constexpr (Listed<T>) {
            int next = 0;
            write_some(value, next, [] { return false; });
        } else {
            static_assert(std::is_empty_v<T>, "this type lists no MEMBERS");
            put(Tag::NONE);
        }
    }

    // An object a few members at a time, for saves beside a running match: from the `next` one on, until it is enough.
    // True when all of it is written.
    template <class T, class Enough> bool write_some(const T &value, int &next, Enough &&enough) {
        if (next == 0) put(Tag::OBJECT);
        int number = 0;
        bool stopped = false;
        T::members(value, [&](const char *name, const auto &member) {
            if (number++ < next || stopped) return;
            ++next;
            using Member = std::remove_cvref_t<decltype(member)>;
            if constexpr (Omitted<Member>)
                if (member.holds_nothing()) return;
            if constexpr (!Is<Member>::memo) {
                put_text(name);
                const size_t at = bytes.size();
                put_size(0);
                write(member);
                fill_size(at);
                stopped = enough();
            }
        });
        if (!stopped) put_text("");
        return !stopped;
    }

private:
    void append(const void *from, size_t size) { bytes.append(static_cast<const char *>(from), size); }
    void put(Tag tag);
    void put_size(size_t size);
    void fill_size(size_t at);  // of what was written since
    void put_text(std::string_view text);
    void put_plain(Tag tag, const void *values, size_t count);
    void put_column(Tag tag, const void *values, size_t count);
    template <class T> void put_runs(Tag tag, const char *values, size_t count);
    void write_value(const Value &value);
    bool share(const void *buffer);  // puts its number, 0 for none; true when it is new and not among the columns yet

    std::string columns;
    std::vector<const void *> buffers;
};

class Reader {
public:
    Reader(std::string_view bytes, size_t room);
    std::string fault;  // the first one, with its place

    template <class T> void read(T &value) {
        using I = Is<T>;
        if constexpr (plain<T>) {
            if (expect(tag_of<T>())) take_plain(tag_of<T>(), &value, 1);
        } else if constexpr (std::is_same_v<T, std::string>) {
            if (expect(Tag::TEXT)) value = std::string(take_text());
        } else if constexpr (std::is_same_v<T, Value>) {
            read_value(value, 0);
        } else if constexpr (I::vector || I::array) {
            using Item = typename T::value_type;
            const bool repeats = plain<Item> && !left.empty() && Tag(left.front()) == Tag::RUNS;
            if (repeats) take_tag();
            if (!expect(plain<Item> ? column_of(tag_of<Item>()) : Tag::LIST)) return;
            const size_t count = take_count(repeats ? 0 : plain<Item> ? width_of(tag_of<Item>()) : 1, sizeof(Item));
            if (!fault.empty()) return;
            if constexpr (I::array) {
                if (count != value.size()) return fail("has " + std::to_string(count) + " entries, not " + std::to_string(value.size()));
            } else {
                value.clear();
                value.resize(count);
            }
            if constexpr (plain<Item>) repeats ? take_runs(tag_of<Item>(), value.data(), count) : take_plain(tag_of<Item>(), value.data(), count);
            else
                for (Item &item : value) {
                    if (!fault.empty()) return;
                    read(item);
                }
        } else if constexpr (I::map) {
            if (!expect(Tag::MAP)) return;
            const size_t count = take_count(2, sizeof(*value.begin()));
            value.clear();
            for (size_t i = 0; i < count && fault.empty(); ++i) {
                std::remove_cvref_t<decltype(value.begin()->key)> key{};
                read(key);
                read(value[key]);
            }
        } else if constexpr (I::shared) {
            if (!expect(Tag::SHARED)) return;
            const size_t number = take_size();
            if (!fault.empty()) return;
            if (number > columns.size()) return fail("shares a column that isn't there");
            if (number == 0) {
                value = T();
                return;
            }
            Column &column = columns[number - 1];
            if (column.type != &typeid(T)) {
                std::vector<typename T::value_type> values;
                const std::string_view rest = std::exchange(left, column.bytes);
                read(values);
                left = rest;
                column.type = &typeid(T);
                column.known = std::make_shared<T>(std::move(values));
            }
            value = *static_cast<const T *>(column.known.get());
        } else if constexpr (I::unhashed) {
            read(value.value);
        } else if constexpr (I::memo) {
            value.value = {};
        } else if constexpr (I::optional) {
            const Tag tag = take_tag();
            if (tag == Tag::NONE) value.reset();
            else if (tag == Tag::SOME) read(value.emplace());
            else fail(std::string("is ") + name_of(tag));
        } else if constexpr (I::pair) {
            if (!expect(Tag::LIST) || take_size() != 2) return fail("is no pair");
            read(value.first);
            read(value.second);
        } else if constexpr (Listed<T>) {
            if (!expect(Tag::OBJECT)) return;
            if (++depth > 64) return fail("is nested too deep");
            read_members(value);
            --depth;
        } else {
            static_assert(std::is_empty_v<T>, "this type lists no MEMBERS");
            expect(Tag::NONE);
        }
    }

    bool at_end() const { return left.empty(); }
    void fail(std::string_view what);

private:
    template <class T> void read_members(T &object) {
        // Nearly always the saved members stand in today's order: each is looked for from where the last one was.
        std::vector<std::pair<std::string_view, std::string_view>> saved;
        while (fault.empty()) {
            const std::string_view name = take_text();
            if (name.empty()) break;
            saved.push_back({name, take_block()});
        }
        size_t next = 0;
        bool known = false;
        T::members(object, [&](const char *name, auto &member) {
            if (!fault.empty()) return;
            if constexpr (Is<std::remove_cvref_t<decltype(member)>>::memo) {
                member.value = {};
            } else {
                for (size_t tried = 0; tried < saved.size(); ++tried, next = (next + 1) % saved.size()) {
                    if (saved[next].first != name) continue;
                    known = true;
                    read_block(name, saved[next].second, member);
                    next = (next + 1) % saved.size();
                    return;
                }
                if constexpr (Omitted<std::remove_cvref_t<decltype(member)>>) member = {};
            }
        });
        if (depth == 1 && !known) fail("is of something else");  // an older save has some of them
    }
    template <class T> void read_block(const char *name, std::string_view block, T &member) {
        const std::string_view rest = left;
        const size_t had = place.size();
        place += place.empty() ? "" : ".";
        place += name;
        left = block;
        read(member);
        left = rest;
        place.resize(had);
    }

    bool expect(Tag tag);
    Tag take_tag();
    size_t take_size();
    // Of items that take at least `smallest` bytes each here (0: nobody knows), and `size` bytes of memory.
    size_t take_count(size_t smallest, size_t size);
    std::string_view take_text();
    std::string_view take_block();
    void take_plain(Tag tag, void *values, size_t count);
    void take_runs(Tag tag, void *values, size_t count);
    void read_value(Value &value, int level);

    std::string_view left;
    std::string place;
    int depth = 0;
    size_t room;  // bytes of memory that may still be asked for
    struct Column {
        std::string_view bytes;
        const std::type_info *type = nullptr;  // of what it was read as
        std::shared_ptr<const void> known;
    };
    std::vector<Column> columns;
};

// Large columns enter as their hash, which a shared one remembers; SHA-256 runs over the short rest.
class Digest {
public:
    template <class T> void add(const T &value) {
        using I = Is<T>;
        if constexpr (plain<T>) {
            add_plain(tag_of<T>(), &value, 1);
        } else if constexpr (std::is_same_v<T, std::string>) {
            add_text(value);
        } else if constexpr (std::is_same_v<T, Value>) {
            Writer writer;
            writer.write(value);
            add_text(writer.bytes);
        } else if constexpr (I::vector || I::array) {
            using Item = typename T::value_type;
            add_size(value.size());
            if constexpr (plain<Item>) add_plain(tag_of<Item>(), value.data(), value.size());
            else
                for (const Item &item : value) add(item);
        } else if constexpr (I::map) {
            add_size(size_t(value.size()));
            for (const auto &entry : value) {
                add(entry.key);
                add(entry.value);
            }
        } else if constexpr (I::shared) {
            add_size(value.size());
            add_hash(value.hash());
        } else if constexpr (I::optional) {
            add_size(value ? 1 : 0);
            if (value) add(*value);
        } else if constexpr (I::pair) {
            add(value.first);
            add(value.second);
        } else if constexpr (Listed<T>) {
            T::members(value, [&](const char *, const auto &member) { add(member); });
        } else {
            static_assert(I::unhashed || I::memo || std::is_empty_v<T>, "this type lists no MEMBERS");
        }
    }
    std::string finish();  // 64 hexadecimal digits

private:
    void add_size(uint64_t size);  // as wide in the page as here
    void add_hash(uint64_t hash);
    void add_text(std::string_view text);
    void add_plain(Tag tag, const void *values, size_t count);

    std::string open;
    Sha256 sha;
};

std::string sealed(std::string bytes);                       // with a checksum at the end
std::optional<std::string_view> unsealed(std::string_view);  // nothing when it doesn't fit

}  // namespace state

template <class T> std::string save_state(const T &root) {
    state::Writer writer;
    writer.write(root);
    return state::sealed(writer.finish());
}

// Reads over the target as it is; for callers that build aside themselves. Damaged bytes give a fault.
template <class T> std::string read_state(T &target, std::string_view bytes, size_t room) {
    const std::optional<std::string_view> content = state::unsealed(bytes);
    if (!content) return "the bytes are damaged";
    state::Reader reader(*content, room);
    reader.read(target);
    if (reader.fault.empty() && !reader.at_end()) reader.fail("has bytes left over");
    return reader.fault;
}

// "" and the target is as it was saved, or a line that says what is wrong and the target is untouched. A class with a
// `fault()` is asked for what its kinds can't tell: lengths, ranges.
template <class T> std::string load_state(T &target, std::string_view bytes, size_t room) {
    T fresh = target;
    std::string fault = read_state(fresh, bytes, room);
    if constexpr (requires { std::string(fresh.fault()); })
        if (fault.empty()) fault = fresh.fault();
    if (fault.empty()) target = std::move(fresh);
    return fault;
}

template <class T> std::string state_digest(const T &root) {
    state::Digest digest;
    digest.add(root);
    return digest.finish();
}
