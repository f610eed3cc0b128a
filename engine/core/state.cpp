/*
 * Turns values into tagged bytes and back, and sums them up in a digest. Writer appends tags,
 * sizes and raw values; its finish() puts the shared columns first and the root last, and the
 * Reader's constructor splits the blocks in that order. Reader keeps its first fault and empties
 * its input, so later calls yield zeros or nothing and callers have to look at `fault`. sealed()
 * and unsealed() add and test a check over the finished bytes.
 */
#include "engine/core/state.h"

#include <algorithm>

namespace state {

// 0 stands for a tag without a fixed width, such as a text or a list. A point is one value of 8
// bytes, made of two floats.
size_t width_of(Tag scalar) {
    switch (scalar) {
        case Tag::BOOL:
        case Tag::BYTE: return 1;
        case Tag::INT:
        case Tag::FLOAT: return 4;
        case Tag::LONG:
        case Tag::DOUBLE:
        case Tag::POINT: return 8;
        default: return 0;
    }
}

// The names are worded to fit into faults: expect() makes "is a float, not an int32" of two of
// them. The default is reached too, since take_tag() turns any byte of the input into a Tag.
const char *name_of(Tag tag) {
    switch (tag) {
        case Tag::NONE: return "nothing";
        case Tag::BOOL: return "a truth value";
        case Tag::BYTE: return "a byte";
        case Tag::INT: return "an int32";
        case Tag::LONG: return "an int64";
        case Tag::FLOAT: return "a float";
        case Tag::DOUBLE: return "a double";
        case Tag::TEXT: return "a text";
        case Tag::POINT: return "a point";
        case Tag::BOOLS: return "a column of truth values";
        case Tag::BYTES: return "a column of bytes";
        case Tag::INTS: return "a column of int32";
        case Tag::LONGS: return "a column of int64";
        case Tag::FLOATS: return "a column of float";
        case Tag::DOUBLES: return "a column of double";
        case Tag::POINTS: return "a column of points";
        case Tag::LIST: return "a list";
        case Tag::MAP: return "a map";
        case Tag::OBJECT: return "an object";
        case Tag::SHARED: return "a shared column";
        case Tag::SOME: return "an optional value";
        case Tag::DICT: return "a dictionary";
        case Tag::RUNS: return "a long column";
        default: return "unknown";
    }
}

// Gives every NaN its one form.
static void make_plain(Tag tag, char *to, size_t count) {
    if (tag == Tag::FLOAT || tag == Tag::POINT) {
        for (size_t i = 0; i < count * width_of(tag); i += 4) {
            uint32_t bits;
            std::memcpy(&bits, to + i, 4);
            // Without its sign bit infinity is exactly 0x7F800000, and every NaN lies above it:
            // 0xFFC00001 becomes 0x7FC00001 and is replaced, while infinities and -0.0 stay.
            if ((bits & 0x7FFFFFFFu) > 0x7F800000u) std::memcpy(to + i, &FLOAT_NAN, 4);
        }
    } else if (tag == Tag::DOUBLE) {
        for (size_t i = 0; i < count * 8; i += 8) {
            uint64_t bits;
            std::memcpy(&bits, to + i, 8);
            if ((bits & ~(1ull << 63)) > 0x7FF0000000000000ull) std::memcpy(to + i, &DOUBLE_NAN, 8);
        }
    }
}

void Writer::put(Tag tag) { append(&tag, 1); }

void Writer::put_size(size_t size) {
    const uint32_t number = uint32_t(size);
    append(&number, 4);
}

// `at` is where 4 bytes were left for a size, to be filled once the content is complete. With at =
// 10 and 50 bytes written, 50 - 10 - 4 = 36 goes in.
void Writer::fill_size(size_t at) {
    const uint32_t number = uint32_t(bytes.size() - at - 4);
    std::memcpy(bytes.data() + at, &number, 4);
}

void Writer::put_text(std::string_view text) {
    put_size(text.size());
    append(text.data(), text.size());
}

void Writer::put_plain(Tag tag, const void *values, size_t count) {
    if (count == 0) return;
    // An offset and not a pointer, because append() may move the buffer. NaNs are changed in the
    // appended copy, so the caller's values stay as they are.
    const size_t at = bytes.size();
    append(values, count * width_of(tag));
    make_plain(tag, bytes.data() + at, count);
}

// How many values follow, and whether they are one that repeats itself.
constexpr uint32_t REPEATS = 1u << 31;

// In turns: a value and how often it comes, or values that differ. T is as wide as a value.
template <class T> void Writer::put_runs(Tag tag, const char *values, size_t count) {
    // That makes 18 values of one byte, 6 of four or 4 of eight.
    constexpr size_t LEAST = 16 / sizeof(T) + 2;  // shorter runs aren't worth their head
    // Values are compared as bits, so a NaN can repeat itself, and 0.0 and -0.0 stay apart.
    const auto value = [&](size_t i) {
        T bits;
        std::memcpy(&bits, values + i * sizeof(T), sizeof(T));
        return bits;
    };
    const auto end_of_run = [&](size_t from) {
        const T first = value(from);
        size_t end = from + 1;
        while (end < count && value(end) == first) ++end;
        return end;
    };
    for (size_t at = 0; at < count;) {
        // [at, run) gathers values that differ, [run, end) is the run being tried. For 1, 2, 3 and
        // then 300 sevens in int32 it stops at run = 3, end = 303: out go the head 3 with three
        // values, then the head 300 | REPEATS with a single 7.
        size_t run = at, end = end_of_run(at);
        while (end - run < LEAST && end < count) run = end, end = end_of_run(run);
        // The column ended on a run that is too short, so it joins the values before it.
        if (end - run < LEAST) run = end;
        if (run > at) put_size(run - at), put_plain(tag, values + at * sizeof(T), run - at);
        if (end > run) put_size((end - run) | REPEATS), put_plain(tag, values + run * sizeof(T), 1);
        at = end;
    }
}

void Writer::put_column(Tag tag, const void *values, size_t count) {
    constexpr size_t LONG = 256;
    // RUNS stands before the column's own tag, so that a reader knows how the values are laid out
    // before it meets them. 255 values go out plainly, 256 in runs.
    if (count >= LONG) put(Tag::RUNS);
    put(column_of(tag));
    put_size(count);
    if (count < LONG) return put_plain(tag, values, count);
    const char *from = static_cast<const char *>(values);
    switch (width_of(tag)) {
        case 1: return put_runs<uint8_t>(tag, from, count);
        case 4: return put_runs<uint32_t>(tag, from, count);
        default: return put_runs<uint64_t>(tag, from, count);
    }
}

// Numbers buffers from 1 in the order in which they are first met, with 0 for null. True tells the
// caller that the content is still to be written: buffers A, B, A give 1, 2, 1 and true, true,
// false. A buffer is known by its address, so it has to live until writing is done.
bool Writer::share(const void *buffer) {
    const size_t at = size_t(std::find(buffers.begin(), buffers.end(), buffer) - buffers.begin());
    put_size(buffer ? at + 1 : 0);
    if (!buffer || at < buffers.size()) return false;
    buffers.push_back(buffer);
    return true;
}

std::string Writer::finish() {
    const size_t size = bytes.size();
    // After the swap `bytes` holds the columns and `columns` the root, whose size was taken
    // before. The root must come last, because the Reader takes the last block for it.
    bytes.swap(columns);
    put_size(size);
    bytes += columns;
    return std::move(bytes);
}

void Writer::write_value(const Value &value) {
    if (value.is_null()) return put(Tag::NONE);
    if (const Value::List *list = value.as<Value::List>()) return write(*list);
    if (const Value::Dict *dict = value.as<Value::Dict>()) {
        put(Tag::DICT);
        put_size(dict->size());
        for (const Value::Entry &entry : *dict) {
            put_text(entry.key);
            write_value(entry.value);
        }
        return;
    }
    // visit() compiles the lambda for every alternative, even those handled above, so `if
    // constexpr` has to keep write() away from the two it isn't meant for.
    std::visit(
        [&](const auto &other) {
            using T = std::remove_cvref_t<decltype(other)>;
            if constexpr (!std::is_same_v<T, std::monostate> && !std::is_same_v<T, Value::Dict>) write(other);
        },
        value.any);
}

// The blocks are views into `bytes`, which must outlive the reader. `room` is the memory that
// counted items may take in all.
Reader::Reader(std::string_view bytes, size_t room) : left(bytes), room(room) {
    while (fault.empty() && !left.empty()) columns.push_back({take_block(), nullptr, nullptr});
    if (columns.empty()) fail("ends too early");
    if (!fault.empty()) return;
    left = columns.back().bytes;  // the root
    columns.pop_back();
}

void Reader::fail(std::string_view what) {
    // The first fault is the telling one; those after it may merely follow from the emptied input.
    if (!fault.empty()) return;
    fault = (place.empty() ? std::string("the saved state") : place) + " " + std::string(what);
    left = {};
}

Tag Reader::take_tag() {
    if (left.empty()) {
        fail("ends too early");
        return Tag::NONE;
    }
    const Tag tag = Tag(left.front());
    left.remove_prefix(1);
    return tag;
}

bool Reader::expect(Tag tag) {
    const Tag found = take_tag();
    if (fault.empty() && found != tag) fail(std::string("is ") + name_of(found) + ", not " + name_of(tag));
    return fault.empty();
}

size_t Reader::take_size() {
    uint32_t number = 0;
    if (left.size() < 4) {
        fail("ends too early");
        return 0;
    }
    std::memcpy(&number, left.data(), 4);
    left.remove_prefix(4);
    return number;
}

// `smallest` is the fewest bytes an item takes in the input, `size` what it takes in memory. With
// 100 bytes left and a smallest of 5, a count of 21 is refused before anything is allocated; a
// smallest of 0 skips that check. Dividing keeps the comparisons from overflowing. Room is never
// given back, so nested lists draw on one budget.
size_t Reader::take_count(size_t smallest, size_t size) {
    const size_t count = take_size();
    if (smallest > 0 && count > left.size() / smallest) {
        fail("is longer than the bytes that hold it");
        return 0;
    }
    if (count > room / size) {
        fail("needs too much memory");
        return 0;
    }
    room -= count * size;
    return count;
}

std::string_view Reader::take_block() {
    const size_t size = take_size();
    if (size > left.size()) {
        fail("ends too early");
        return {};
    }
    const std::string_view block = left.substr(0, size);
    left.remove_prefix(size);
    return block;
}

std::string_view Reader::take_text() { return take_block(); }

// `values` needs space for `count` values. All checks come before the copy, so a fault leaves the
// target untouched.
void Reader::take_plain(Tag tag, void *values, size_t count) {
    const size_t size = count * width_of(tag);
    if (size > left.size()) return fail("ends too early");
    if (tag == Tag::BOOL)  // a byte of another value would be no bool at all
        for (size_t i = 0; i < size; ++i)
            if (uint8_t(left[i]) > 1) return fail("holds a truth value that is neither");
    if (size > 0) std::memcpy(values, left.data(), size);
    make_plain(tag, static_cast<char *>(values), count);
    left.remove_prefix(size);
}

void Reader::take_runs(Tag tag, void *values, size_t count) {
    const size_t width = width_of(tag);
    char *to = static_cast<char *>(values);
    for (size_t done = 0; done < count && fault.empty();) {
        const size_t head = take_size(), length = head & ~size_t(REPEATS);
        if (!fault.empty()) return;
        // A length of 0 would never move `done` on, and one above count - done would write past
        // the target.
        if (length == 0 || length > count - done) return fail("has a run of a wrong length");
        take_plain(tag, to + done * width, head & REPEATS ? 1 : length);
        if (head & REPEATS)
            for (size_t i = 1; i < length; ++i) std::memcpy(to + (done + i) * width, to + done * width, width);
        done += length;
    }
}

void Reader::read_value(Value &value, int level) {
    // The input decides how deep this recursion goes, so the limit protects the stack.
    if (level > Value::DEEPEST) return fail("is nested too deep");
    const std::string_view before = left;
    // Looking past RUNS gives the kind of a long column, so long and short ones share a case
    // below. again() then goes back to `before`, because read() wants both tags.
    const Tag first = take_tag(), tag = first == Tag::RUNS ? take_tag() : first;
    const auto again = [&](auto &&target) {  // these read their own tag
        left = before;
        read(target);
        value = std::move(target);
    };
    switch (tag) {
        case Tag::NONE: value = Value(); return;
        case Tag::BOOL: return again(bool());
        case Tag::LONG: return again(int64_t());
        case Tag::DOUBLE: return again(double());
        case Tag::TEXT: return again(std::string());
        case Tag::POINT: return again(Vec2());
        case Tag::BYTES: return again(Value::Bytes());
        case Tag::INTS: return again(Value::Ints());
        case Tag::LONGS: return again(Value::Longs());
        case Tag::FLOATS: return again(Value::Floats());
        case Tag::DOUBLES: return again(Value::Doubles());
        case Tag::POINTS: return again(Value::Points());
        case Tag::LIST: {
            Value::List list(take_count(1, sizeof(Value)));
            for (Value &item : list) {
                if (!fault.empty()) return;
                read_value(item, level + 1);
            }
            value = std::move(list);
            return;
        }
        case Tag::DICT: {
            Value::Dict dict;
            // An entry takes at least 5 bytes: 4 for the size of its key and 1 for the tag of its
            // value.
            for (size_t count = take_count(5, sizeof(Value::Entry)); count > 0 && fault.empty(); --count) {
                const std::string key(take_text());
                read_value(dict[key], level + 1);
            }
            value = std::move(dict);
            return;
        }
        // Kinds without a case above end here, such as a map, an object or a lone int32, and so do
        // bytes that are no tag.
        default: fail(std::string("holds ") + name_of(tag));
    }
}

void Digest::add_size(uint64_t size) {
    open.append(reinterpret_cast<const char *>(&size), 8);
    // Only this method empties `open`; what add_text() and add_plain() append waits for the next
    // size or for finish().
    if (open.size() > 4096) {
        sha.add(open);
        open.clear();
    }
}

void Digest::add_hash(uint64_t hash) { add_size(hash); }

void Digest::add_text(std::string_view text) {
    // With the size in front, "ab", "c" and "a", "bc" don't run together into the same bytes.
    add_size(text.size());
    if (text.size() > 256) add_hash(fast_hash(text.data(), text.size()));
    else open += text;
}

// The count itself isn't added, so a caller whose counts vary has to add it. 16 floats make 64
// bytes and go in whole; 17 make 68 and go in as one hash of 8 bytes.
void Digest::add_plain(Tag tag, const void *values, size_t count) {
    if (count == 0) return;
    const size_t size = count * width_of(tag);
    if (size > 64) {
        if (tag == Tag::FLOAT || tag == Tag::POINT) return add_hash(fast_hash_floats(static_cast<const float *>(values), size / 4));
        if (tag == Tag::DOUBLE) return add_hash(fast_hash_doubles(static_cast<const double *>(values), count));
        return add_hash(fast_hash(values, size));
    }
    char few[64];
    std::memcpy(few, values, size);
    make_plain(tag, few, count);
    open.append(few, size);
}

std::string Digest::finish() {
    sha.add(open);
    open.clear();
    const std::array<uint8_t, 32> result = sha.finish();
    return hex(result.data(), result.size());
}

// The check is 8 bytes at the very end, where unsealed() looks for it.
std::string sealed(std::string bytes) {
    const uint64_t check = fast_hash(bytes.data(), bytes.size());
    bytes.append(reinterpret_cast<const char *>(&check), 8);
    return bytes;
}

// Gives nothing when the bytes are too short or the check doesn't match. The result is a view into
// `bytes` and lives no longer than they do.
std::optional<std::string_view> unsealed(std::string_view bytes) {
    if (bytes.size() < 8) return std::nullopt;
    const std::string_view content = bytes.substr(0, bytes.size() - 8);
    uint64_t check;
    std::memcpy(&check, bytes.data() + content.size(), 8);
    if (check != fast_hash(content.data(), content.size())) return std::nullopt;
    return content;
}

}  // namespace state
