#pragma once
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/vec2.h"

// The one dynamic type. It appears where data crosses a border: documents, packets, launch parameters, the page.
// Whole numbers and reals are told apart: 3 is no 3.0. Inside the match, everything has a type of its own.
class Value {
public:
    static constexpr int DEEPEST = 100;  // for those who read it from outside: brackets in brackets must not end the program

    struct Entry;
    using List = std::vector<Value>;
    // Keys keep the order in which they came.
    class Dict {
    public:
        Dict();
        Dict(std::initializer_list<Entry> entries);
        Dict(const Dict &);
        Dict(Dict &&) noexcept;
        Dict &operator=(const Dict &);
        Dict &operator=(Dict &&) noexcept;
        ~Dict();
        const Value *find(std::string_view key) const;
        Value *find(std::string_view key);
        bool contains(std::string_view key) const { return find(key) != nullptr; }
        Value &operator[](std::string_view key);  // made anew at the end when it isn't there
        bool erase(std::string_view key);
        size_t size() const;
        bool empty() const { return size() == 0; }
        const Entry *begin() const;
        const Entry *end() const;
        Entry *begin();
        Entry *end();
        bool operator==(const Dict &other) const;

    private:
        struct Places;
        std::vector<Entry> entries;
        std::unique_ptr<Places> places;  // of the keys, once there are many
    };
    using Bytes = std::vector<uint8_t>;
    using Ints = std::vector<int32_t>;
    using Longs = std::vector<int64_t>;
    using Floats = std::vector<float>;
    using Doubles = std::vector<double>;
    using Points = std::vector<Vec2>;
    using Any = std::variant<std::monostate, bool, int64_t, double, std::string, Vec2, List, Dict, Bytes, Ints, Longs,
                             Floats, Doubles, Points>;

    // All in the source file: half the match includes this header, and a variant's copies take long to compile.
    Value();
    Value(const Value &);
    Value(Value &&) noexcept;
    Value &operator=(const Value &);
    Value &operator=(Value &&) noexcept;
    ~Value();
    Value(bool value);
    Value(int value);
    Value(int64_t value);
    Value(double value);
    Value(const char *text);
    Value(std::string_view text);
    Value(std::string text);
    Value(Vec2 point);
    Value(List list);
    Value(Dict dict);
    Value(Bytes column);
    Value(Ints column);
    Value(Longs column);
    Value(Floats column);
    Value(Doubles column);
    Value(Points column);

    template <class T> bool is() const { return std::holds_alternative<T>(any); }
    template <class T> const T *as() const { return std::get_if<T>(&any); }
    template <class T> T *as() { return std::get_if<T>(&any); }
    bool is_null() const { return is<std::monostate>(); }
    bool is_number() const { return is<int64_t>() || is<double>(); }

    // Each answers the fallback when the value is of another kind; a whole number widens to a real, a real is never
    // taken for a whole number.
    bool boolean(bool fallback = false) const;
    int64_t integer(int64_t fallback = 0) const;
    double number(double fallback = 0.0) const;
    const std::string &text() const;                       // "" for anything else
    std::string text(std::string_view fallback) const;
    const List &list() const;                              // empty for anything else
    const Dict &dict() const;

    // The entry of a dictionary, null when there is none. So lookups can be chained: row["cost"]["gold"].number().
    const Value &operator[](std::string_view key) const;
    const Value &operator[](const char *key) const { return (*this)[std::string_view(key)]; }
    const Value &at(size_t i) const;                       // of a list, null outside
    // The entry under a dotted path such as "attack.range".
    const Value &path(std::string_view dotted) const;

    bool operator==(const Value &other) const;
    const char *kind() const;  // "a text", "a list": for messages

    Any any;
};

struct Value::Entry {
    std::string key;
    Value value;
    bool operator==(const Entry &other) const;
};
