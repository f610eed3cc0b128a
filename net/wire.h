#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/value.h"

// Reads what came from another machine. Nothing that it sends can fail here: what is missing or of the wrong kind
// gives the fallback.
namespace Wire {
inline int64_t as_int(const Value &value, int64_t fallback = 0) {
    if (const bool *truth = value.as<bool>()) return *truth ? 1 : 0;
    if (const double *real = value.as<double>()) return *real >= -0x1p63 && *real < 0x1p63 ? int64_t(*real) : fallback;
    return value.integer(fallback);
}
inline double as_float(const Value &value, double fallback = 0.0) {
    if (const bool *truth = value.as<bool>()) return *truth ? 1.0 : 0.0;
    return value.number(fallback);
}
inline bool as_bool(const Value &value, bool fallback = false) {
    return value.is_number() ? value.number() != 0.0 : value.boolean(fallback);
}
inline int64_t i(const Value::Dict &message, std::string_view key, int64_t fallback = 0) {
    const Value *value = message.find(key);
    return value ? as_int(*value, fallback) : fallback;
}
inline double f(const Value::Dict &message, std::string_view key, double fallback = 0.0) {
    const Value *value = message.find(key);
    return value ? as_float(*value, fallback) : fallback;
}
inline bool b(const Value::Dict &message, std::string_view key, bool fallback = false) {
    const Value *value = message.find(key);
    return value ? as_bool(*value, fallback) : fallback;
}
inline std::string s(const Value::Dict &message, std::string_view key, std::string_view fallback = "") {
    const Value *value = message.find(key);
    return value ? value->text(fallback) : std::string(fallback);
}
inline const Value::Dict &dict(const Value::Dict &message, std::string_view key) {
    static const Value::Dict none;
    const Value *value = message.find(key);
    return value ? value->dict() : none;
}
inline const Value::List &list(const Value::Dict &message, std::string_view key) {
    static const Value::List none;
    const Value *value = message.find(key);
    return value ? value->list() : none;
}
inline std::string bytes(const Value::Dict &message, std::string_view key) {
    const Value *value = message.find(key);
    const Value::Bytes *found = value ? value->as<Value::Bytes>() : nullptr;
    return found ? std::string(found->begin(), found->end()) : std::string();
}
inline Value::Bytes bytes_of(const std::string &text) { return {text.begin(), text.end()}; }
}  // namespace Wire
