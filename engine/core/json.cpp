/*
 * Reads JSON text into a Value and writes a Value as JSON text. For reading, the library's parser
 * calls Builder with each piece it meets, and Builder puts every value into the innermost open
 * list or dictionary, found at the end of path. For writing, write walks the value recursively and
 * appends to one string, while write_items sets the brackets, commas and line breaks. Typed
 * columns and points come out as ordinary arrays, so reading them back gives lists.
 */
#include "engine/core/json.h"

#include <cmath>
#include <cstdio>
#include <nlohmann/json.hpp>

namespace {

// Builds a Value while the text is read: the library's own document would sort the keys.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value result;
    // This text remains when open stops the parser at the depth limit, since parse_error isn't
    // called then.
    std::string fault = "too deep";

    bool null() override { return put(Value()); }
    bool boolean(bool value) override { return put(value); }
    bool number_integer(int64_t value) override { return put(value); }
    bool number_unsigned(uint64_t value) override {
        // The parser reports whole numbers without a minus sign here, so 5 must become an int64_t
        // like -5 does. From 9223372036854775808 on they no longer fit and become the nearest
        // double.
        return put(value <= uint64_t(INT64_MAX) ? Value(int64_t(value)) : Value(double(value)));
    }
    bool number_float(double value, const std::string &) override { return put(value); }
    bool string(std::string &value) override { return put(std::move(value)); }
    bool binary(nlohmann::json::binary_t &) override { return false; }
    bool start_object(size_t) override { return open(Value::Dict()); }
    bool key(std::string &value) override {
        // Waits here until the value arrives, which may be a whole dictionary with keys of its
        // own; those use a later slot.
        keys.back() = std::move(value);
        return true;
    }
    bool end_object() override { return close(); }
    bool start_array(size_t) override { return open(Value::List()); }
    bool end_array() override { return close(); }
    bool parse_error(size_t, const std::string &, const nlohmann::detail::exception &error) override {
        fault = error.what();
        // Drops the library's prefix, so that the message begins with the position. A message
        // without one stays whole.
        if (const size_t line = fault.find("line "); line != std::string::npos) fault.erase(0, line);
        // The library forgets that a comma would do as well.
        for (const char *end : {"expected '}'", "expected ']'"})
            if (fault.ends_with(end)) fault.insert(fault.size() - 3, "',' or ");
        return false;
    }

private:
    bool put(Value value) {
        place(std::move(value));
        return true;
    }
    // Returns where the value now lies, so that open can go on filling it there. The first value
    // of a text has no container and becomes the result itself.
    Value *place(Value value) {
        if (path.empty()) {
            result = std::move(value);
            return &result;
        }
        if (Value::List *list = path.back()->as<Value::List>()) {
            list->push_back(std::move(value));
            return &list->back();
        }
        return &((*path.back()->as<Value::Dict>())[keys.back()] = std::move(value));
    }
    bool open(Value value) {
        // Checked before anything is placed, so at most DEEPEST containers are open at once.
        // Returning false ends the parsing.
        if (path.size() >= size_t(Value::DEEPEST)) return false;
        path.push_back(place(std::move(value)));
        keys.emplace_back();
        return true;
    }
    // path and keys grow and shrink together; a list has a key slot too, which stays empty.
    bool close() {
        path.pop_back();
        keys.pop_back();
        return true;
    }

    // A container gets no further item until the one opened inside it is closed and its pointer
    // popped. So when a growing list moves its items, no pointer in here refers to one of them.
    std::vector<Value *> path;  // the open lists and dictionaries; only the innermost one grows
    std::vector<std::string> keys;
};

void write_text(std::string &out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        switch (c) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\t': out += "\\t"; break;
            case '\r': out += "\\r"; break;
            default:
                // Without the cast, bytes from 128 up would be negative where char is signed and
                // would be escaped as control characters. As it is they pass unchanged, and UTF-8
                // text survives.
                if (uint8_t(c) < 32) {
                    char escaped[8];
                    std::snprintf(escaped, sizeof escaped, "\\u%04x", unsigned(uint8_t(c)));
                    out += escaped;
                } else {
                    out += c;
                }
        }
    }
    out += '"';
}

void write_real(std::string &out, double value, bool single) {
    if (!std::isfinite(value)) {
        out += "null";  // the format has no such number
        return;
    }
    // A short way for common values such as 3.0. Zero is left to the general way below, because
    // the integer would lose the sign of -0.0.
    if (const double whole = std::trunc(value); value == whole && whole != 0.0 && std::fabs(whole) < 1e6) {
        out += std::to_string(int32_t(whole)) + ".0";
        return;
    }
    char text[40];
    // Leaves its attempt in text, so the last one tried is the one written. For a float it is
    // enough that the float comes back: 0.1f gives "0.1", although as a double it is
    // 0.10000000149011612.
    const auto reads_back = [&](int digits) {
        std::snprintf(text, sizeof text, "%.*g", digits, value);
        const double back = std::strtod(text, nullptr);
        return single ? float(back) == float(value) : back == value;
    };
    // The shortest that reads back to the same bits. Most are short or, made of a float, as long as can be.
    for (int digits = single || reads_back(15) ? 6 : 16; digits <= 17 && !reads_back(digits);) ++digits;
    out += text;
    // 1234567.0 is printed as "1234567" and would be read back as an integer without this ending.
    // "1e+06" already reads as a real.
    if (std::string_view(text).find_first_of(".en") == std::string_view::npos) out += ".0";
}

void write(std::string &out, const Value &value, int indent, int depth);

template <class Items, class Each>
void write_items(std::string &out, char open, char close, const Items &items, int indent, int depth, Each &&each) {
    // With an indent of 2 at depth 1, items stand 4 spaces in and the closing bracket 2. An empty
    // container stays "[]" or "{}" without a line break.
    out += open;
    bool first = true;
    for (const auto &item : items) {
        if (!first) out += indent > 0 ? "," : ", ";
        first = false;
        if (indent > 0) out += '\n' + std::string(size_t(indent * (depth + 1)), ' ');
        each(item);
    }
    if (indent > 0 && !first) out += '\n' + std::string(size_t(indent * depth), ' ');
    out += close;
}

// The indent of 0 keeps a column on one line even where the text around it is indented.
template <class ColumnBox, class Each> void write_column(std::string &out, const ColumnBox &column, Each &&each) {
    write_items(out, '[', ']', column, 0, 0, each);
}

void write(std::string &out, const Value &value, int indent, int depth) {
    // Coordinates are written as floats, with just the digits that a float needs.
    const auto point = [&](Vec2 at) {
        out += '[';
        write_real(out, at.x, true);
        out += ", ";
        write_real(out, at.z, true);
        out += ']';
    };
    const auto whole = [&](auto number) { out += std::to_string(number); };
    if (value.is_null()) out += "null";
    else if (const bool *truth = value.as<bool>()) out += *truth ? "true" : "false";
    else if (const int64_t *number = value.as<int64_t>()) whole(*number);
    else if (const double *real = value.as<double>()) write_real(out, *real, false);
    else if (const std::string *text = value.as<std::string>()) write_text(out, *text);
    else if (const Vec2 *at = value.as<Vec2>()) point(*at);
    else if (const Value::List *list = value.as<Value::List>())
        write_items(out, '[', ']', *list, indent, depth, [&](const Value &item) { write(out, item, indent, depth + 1); });
    else if (const Value::Dict *dict = value.as<Value::Dict>())
        write_items(out, '{', '}', *dict, indent, depth, [&](const Value::Entry &entry) {
            write_text(out, entry.key);
            out += ": ";
            write(out, entry.value, indent, depth + 1);
        });
    else if (const Value::Bytes *bytes = value.as<Value::Bytes>()) write_column(out, *bytes, whole);
    else if (const Value::Ints *ints = value.as<Value::Ints>()) write_column(out, *ints, whole);
    else if (const Value::Longs *longs = value.as<Value::Longs>()) write_column(out, *longs, whole);
    else if (const Value::Floats *floats = value.as<Value::Floats>())
        write_column(out, *floats, [&](float real) { write_real(out, real, true); });
    else if (const Value::Doubles *doubles = value.as<Value::Doubles>())
        write_column(out, *doubles, [&](double real) { write_real(out, real, false); });
    else if (const Value::Points *points = value.as<Value::Points>()) write_column(out, *points, point);
}

}  // namespace

std::optional<Value> parse_json(std::string_view text, std::string *fault) {
    Builder builder;
    // The whole text must be one value; anything but white space after it is a fault. What was
    // built before a fault is dropped with the builder.
    if (nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return std::move(builder.result);
    // Set on failure alone: after a success the caller's string is as it was.
    if (fault) *fault = builder.fault;
    return std::nullopt;
}

std::string write_json(const Value &value, int indent) {
    std::string out;
    write(out, value, indent, 0);
    return out;
}
