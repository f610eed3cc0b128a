#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"

// The pieces of music by name, "battle-bronze": which ones belong to an age, and how loud each was recorded.
struct MusicTable {
    static constexpr const char *MUSIC_ROOT = "assets/tolvar/audio/music";

    struct Piece {
        std::string_view base;
        double gain_db;
    };
    static const std::vector<Piece> &pieces();
    static double gain_db(std::string_view base);
    static std::string path(std::string_view base);

    // Of an age by its id; an age of its own that has no music takes the one before it. "" when there is nothing.
    static std::string piece_for_age(const Content &content, std::string_view age);
    static std::vector<std::string> rotation_for_age(const Content &content, std::string_view age);  // the main piece first
    static std::string battle_for_age(const Content &content, std::string_view age);
    static std::string fanfare_for_age(const Content &content, std::string_view age);
};
