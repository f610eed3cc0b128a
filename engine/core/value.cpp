/*
 * Builds, compares and reads the dynamic value, which holds one alternative of a variant at a
 * time. Readers test the alternative and hand out its content, or a fallback when the kind
 * differs, so chained lookups run through to a null value without checks in between. A dictionary
 * keeps its entries in a vector, in order of arrival, and adds a tree from key to position once it
 * has grown. That tree must agree with the vector whenever it exists.
 */
#include "engine/core/value.h"

#include <functional>
#include <map>

namespace {
// Lookups that fail return references to these, so such a reference outlives the value that was
// asked.
const Value NOTHING;
const std::string NO_TEXT;
const Value::List NO_LIST;
const Value::Dict NO_DICT;
}  // namespace

Value::Value() = default;
Value::Value(const Value &) = default;
Value::Value(Value &&) noexcept = default;
Value &Value::operator=(const Value &) = default;
Value &Value::operator=(Value &&) noexcept = default;
Value::~Value() = default;
Value::Value(bool value) : any(value) {}
// Widened, so that `integer()` and `number()` have a single whole kind to look for.
Value::Value(int value) : any(int64_t(value)) {}
Value::Value(int64_t value) : any(value) {}
Value::Value(double value) : any(value) {}
// Without this overload a literal would turn into a bool, since a pointer converts to that before
// it converts to a class. The text must not be null.
Value::Value(const char *text) : any(std::string(text)) {}
Value::Value(std::string_view text) : any(std::string(text)) {}
Value::Value(std::string text) : any(std::move(text)) {}
Value::Value(Vec2 point) : any(point) {}
Value::Value(List list) : any(std::move(list)) {}
Value::Value(Dict dict) : any(std::move(dict)) {}
Value::Value(Bytes column) : any(std::move(column)) {}
Value::Value(Ints column) : any(std::move(column)) {}
Value::Value(Longs column) : any(std::move(column)) {}
Value::Value(Floats column) : any(std::move(column)) {}
Value::Value(Doubles column) : any(std::move(column)) {}
Value::Value(Points column) : any(std::move(column)) {}
// Kinds are compared before contents: 3 and 3.0 differ.
bool Value::operator==(const Value &other) const { return any == other.any; }

// Few keys are found fastest by looking at each. Strangers send thousands, and a tree, unlike a table of hashes, is quick
// whichever they choose.
constexpr size_t MANY = 64;
// `std::less<>` lets a string_view be looked up without building a string.
struct Value::Dict::Places : std::map<std::string, size_t, std::less<>> {};

// The defaulted members stand below `Places` because deleting through the unique_ptr needs the
// whole type.
Value::Dict::Dict() = default;
Value::Dict::Dict(std::initializer_list<Entry> entries) : entries(entries) {}
// Places are indexes, not pointers, so a copied tree fits the copied entries.
Value::Dict::Dict(const Dict &other) : entries(other.entries), places(other.places ? std::make_unique<Places>(*other.places) : nullptr) {}
Value::Dict::Dict(Dict &&) noexcept = default;
// The copy is complete before the old entries go, so assigning a dictionary to itself, or one
// nested within it, works.
Value::Dict &Value::Dict::operator=(const Dict &other) { return *this = Dict(other); }
Value::Dict &Value::Dict::operator=(Dict &&) noexcept = default;
Value::Dict::~Dict() = default;
size_t Value::Dict::size() const { return entries.size(); }
const Value::Entry *Value::Dict::begin() const { return entries.data(); }
const Value::Entry *Value::Dict::end() const { return entries.data() + entries.size(); }
Value::Entry *Value::Dict::begin() { return entries.data(); }
Value::Entry *Value::Dict::end() { return entries.data() + entries.size(); }
bool Value::Entry::operator==(const Entry &other) const { return key == other.key && value == other.value; }

const Value *Value::Dict::find(std::string_view key) const {
    if (places) {
        const auto place = places->find(key);
        return place == places->end() ? nullptr : &entries[place->second].value;
    }
    for (const Entry &entry : entries)
        if (entry.key == key) return &entry.value;
    return nullptr;
}

// `as_const` picks the other overload; without it this would call itself.
Value *Value::Dict::find(std::string_view key) { return const_cast<Value *>(std::as_const(*this).find(key)); }

// The reference holds until the next key is added or erased, as either can move the entries.
Value &Value::Dict::operator[](std::string_view key) {
    if (Value *found = find(key)) return *found;
    // With 64 entries present, a 65th key builds the tree; finding an old key never does.
    if (!places && entries.size() >= MANY) {
        places = std::make_unique<Places>();
        for (size_t i = 0; i < entries.size(); ++i) places->emplace(entries[i].key, i);
    }
    // The size before the push is the index of the new entry.
    if (places) places->emplace(key, entries.size());
    entries.push_back({std::string(key), Value()});
    return entries.back().value;
}

bool Value::Dict::erase(std::string_view key) {
    if (!contains(key)) return false;
    std::erase_if(entries, [&](const Entry &entry) { return entry.key == key; });
    // Entries behind the erased one have moved up, so their places are stale. Lookups scan again
    // until a new key finds at least 64 entries and rebuilds the tree.
    places.reset();
    return true;
}

// Order counts: the same entries in another order are unequal.
bool Value::Dict::operator==(const Dict &other) const { return entries == other.entries; }

bool Value::boolean(bool fallback) const { return is<bool>() ? *as<bool>() : fallback; }
int64_t Value::integer(int64_t fallback) const { return is<int64_t>() ? *as<int64_t>() : fallback; }

double Value::number(double fallback) const {
    if (const double *real = as<double>()) return *real;
    if (const int64_t *whole = as<int64_t>()) return double(*whole);
    return fallback;
}

const std::string &Value::text() const { return is<std::string>() ? *as<std::string>() : NO_TEXT; }
// Returns a copy, as the fallback may not outlive the call.
std::string Value::text(std::string_view fallback) const { return is<std::string>() ? text() : std::string(fallback); }
const Value::List &Value::list() const { return is<List>() ? *as<List>() : NO_LIST; }
const Value::Dict &Value::dict() const { return is<Dict>() ? *as<Dict>() : NO_DICT; }

const Value &Value::operator[](std::string_view key) const {
    const Value *found = dict().find(key);
    return found ? *found : NOTHING;
}

const Value &Value::at(size_t i) const { return i < list().size() ? list()[i] : NOTHING; }

// "attack.range" looks up "attack", then asks that value for "range". A key that itself contains a
// dot can't be reached this way.
const Value &Value::path(std::string_view dotted) const {
    const size_t dot = dotted.find('.');
    if (dot == std::string_view::npos) return (*this)[dotted];
    return (*this)[dotted.substr(0, dot)].path(dotted.substr(dot + 1));
}

const char *Value::kind() const {
    // In the order of the alternatives in `Any`: an int64_t has index 2, "a whole number".
    static constexpr const char *NAMES[] = {"nothing", "a truth value", "a whole number", "a real", "a text", "a point",
                                            "a list", "a dictionary", "bytes", "a column of int32", "a column of int64",
                                            "a column of float", "a column of double", "a column of points"};
    return NAMES[any.index()];
}
