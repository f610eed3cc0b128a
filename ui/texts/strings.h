#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "data/content.h"
#include "sim/snapshot.h"

// All words that the match, its cards and the menus show, by id, and lines made of them. The title screen has a table of
// its own.
namespace Strings {

struct Row {
    const char *id, *text;
};
std::span<const Row> all();

bool has(std::string_view id);          // to ask first where an id comes from outside the program
std::string text(std::string_view id);  // the id itself when there is no such text: a mistake, told in development builds

// What stands in place of a placeholder: a text for %s, a number for %d, %02d, %.0f and %.1f.
class Filling {
public:
    Filling(std::string_view text) : value(std::string(text)) {}
    Filling(const std::string &text) : value(text) {}
    Filling(const char *text) : value(std::string(text)) {}
    template <class T, class = std::enable_if_t<std::is_arithmetic_v<T>>>
    Filling(T number) : value(std::conditional_t<std::is_integral_v<T>, int64_t, double>(number)) {}

    std::string shown(int decimals) const;  // -1: as it is, whole numbers for numbers

private:
    std::variant<std::string, int64_t, double> value;
};

// The text with its placeholders filled in order: format_text("site_working", 3, 5). Values that are missing leave
// nothing, those too many are left out.
std::string format_text(std::string_view id, std::span<const Filling> values);
template <class... T> std::string format_text(std::string_view id, const T &...values) {
    const Filling list[] = {Filling(values)...};
    return format_text(id, std::span<const Filling>(list));
}

std::string decimal(double value, int places);  // rounded with halves away from zero: 1.25 gives 1.3
std::string change(double from, double to);     // 3.3>3.4, or 3.30>3.34 where one decimal tells nothing
std::string thousands(int64_t value);           // 1,234,567
std::string lowered(std::string text);          // for a name inside a sentence

// The name to show for any id: of the content's row, else the table's text, else the id made readable.
std::string resolve(std::string_view id, const Content *content);

// Sites as this player knows them: what is left there, and whom he sees at work.
int32_t site_workers(const Snapshot &match, int32_t site, int32_t player);
// How many can work there. Boats fish beside the people on the shore and take no place from them.
int32_t site_capacity(const Snapshot &match, int32_t site, int32_t player, const Content &content);
// "Gold mine · 1,250 left · 3/5 working"; "" for what is no site.
std::string site_line(const Snapshot &match, int32_t site, int32_t player, const Content *content);
// "Gathering · 7 Wood · Forest"
std::string task_text(const Snapshot &match, int32_t unit, const Content &content);
// What a unit, a row of the content, beats (strong) or is beaten by, of all that an enemy of this or the next age can send:
// "Strong: Spear · Siege"
std::string counter_text(const Value &unit, const Content &content, int32_t age, bool strong);

}  // namespace Strings
