#pragma once
#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/core/contains.h"
#include "engine/core/state.h"

// Finds numbers that nobody can reckon with, however deep in an object that came from outside: none at all, or so large
// that a sum, a square or years of counting would leave their kind.
class OddNumber {
public:
    // Members with these names may be infinite, or the least whole number: a point that lies nowhere yet, nobody.
    explicit OddNumber(std::span<const std::string_view> nowhere = {}) : nowhere(nowhere) {}

    std::string_view found;  // the name of the first member that holds one

    template <class T> void look(const char *name, const T &member) {
        using I = state::Is<T>;
        if constexpr (I::unhashed) {
            look(name, member.value);
        } else if constexpr (I::optional) {
            if (member) look(name, *member);
        } else if constexpr (I::pair) {
            look(name, member.first);
            look(name, member.second);
        } else if constexpr (Listed<T>) {
            T::members(member, [&](const char *inner, const auto &value) { look(inner, value); });
        } else if constexpr (I::map) {
            for (const auto &entry : member) look(name, entry.key), look(name, entry.value);
        } else if constexpr (I::shared) {
            look(name, member.values());
        } else if constexpr (I::vector || I::array) {
            if constexpr (state::plain<typename T::value_type>) column(name, member.data(), member.size());
            else
                for (const auto &item : member) look(name, item);
        } else if constexpr (state::plain<T>) {
            column(name, &member, 1);
        }
    }

private:
    template <class T> void column(const char *name, const T *values, size_t count) {
        if constexpr (std::is_same_v<T, Vec2>) {
            if (count > 0) column(name, &values->x, 2 * count);
        } else if constexpr (std::is_signed_v<T> && sizeof(T) >= 4) {
            constexpr T MOST = std::is_floating_point_v<T> ? T(2e9) : std::numeric_limits<T>::max() / 2;
            bool sound = true;  // without a way out of the loop it looks at several at once
            for (size_t i = 0; i < count; ++i) sound &= values[i] >= -MOST && values[i] <= MOST;
            if (sound || !found.empty()) return;
            const auto known = [](T value) {
                if constexpr (std::is_floating_point_v<T>) return std::isinf(value) || std::fabs(value) <= MOST;
                else return value == std::numeric_limits<T>::min() || (value >= -MOST && value <= MOST);
            };
            if (!contains(nowhere, name) || !std::all_of(values, values + count, known)) found = name;
        }
    }

    std::span<const std::string_view> nowhere;
};
