#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The words of the title screen and of the loading card. Some ids are also in the match's table, with other texts.
namespace TitleStrings {
struct Section {
    const char *heading, *text, *with_fingers = nullptr;  // for those who have nothing else, "" leaves it out
};

std::string text(std::string_view id);    // the id itself when there is no such text
// Any index: they follow one another in a ring. Each has words for players with fingers only, too.
std::string_view tip(int64_t index, bool fingers = false);
int32_t tip_count();

std::span<const Section> how_to_play();
const Section &how_to_play_touch();       // before the others where there is a touch screen
std::string_view credits_intro();
std::span<const Section> credits();
std::span<const Section> licences();      // of the libraries that the game stands on
}  // namespace TitleStrings
