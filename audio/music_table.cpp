#include "audio/music_table.h"

#include "engine/core/files.h"

static constexpr std::string_view AGE_PIECES[][2] = {
    {"prehistoric", "age-stone"},    {"stone", "age-stone"},           {"bronze", "age-bronze"},     {"iron", "age-iron"},
    {"middle", "age-middle"},        {"gunpowder", "age-gunpowder"},   {"industrial", "age-industrial"},
    {"worldwar", "age-worldwar"},    {"modern", "age-worldwar"},       {"future", "age-future"}};

static std::string_view own_piece(std::string_view age) {
    for (const auto &row : AGE_PIECES)
        if (row[0] == age) return row[1];
    return "";
}

static bool exists(const std::string &base) { return has_resource(MusicTable::path(base)); }

const std::vector<MusicTable::Piece> &MusicTable::pieces() {
    static const std::vector<Piece> PIECES = {
        {"age-stone", 1.2},         {"age-stone-2", -2.8},       {"age-stone-3", -11.8},      {"battle-stone", -12.1},      {"fanfare-stone", -14.9},
        {"age-bronze", -9.6},       {"age-bronze-2", -7.0},      {"age-bronze-3", -15.0},     {"battle-bronze", -14.9},     {"fanfare-bronze", -15.4},
        {"age-iron", -10.3},        {"age-iron-2", -9.0},        {"age-iron-3", -6.0},        {"battle-iron", -16.5},       {"fanfare-iron", -18.0},
        {"age-middle", -13.6},      {"age-middle-2", -11.8},     {"age-middle-3", -12.2},     {"battle-middle", -12.6},     {"fanfare-middle", -18.5},
        {"age-gunpowder", -12.1},   {"age-gunpowder-2", -5.5},   {"age-gunpowder-3", -12.0},  {"battle-gunpowder", -14.5},  {"fanfare-gunpowder", -20.5},
        {"age-industrial", -10.9},  {"age-industrial-2", -10.9}, {"age-industrial-3", -14.9}, {"battle-industrial", -11.2}, {"fanfare-industrial", -14.3},
        {"age-worldwar", -12.4},    {"age-worldwar-2", -14.5},   {"age-worldwar-3", -9.9},    {"battle-worldwar", -12.8},   {"fanfare-worldwar", -17.1},
        {"age-future", -15.8},      {"age-future-2", -14.3},     {"age-future-3", -14.0},     {"battle-future", -8.1},      {"fanfare-future", -18.0},
        {"title", -19.4},           {"fanfare", -16.9},          {"victory", -20.7},          {"defeat", -9.7}};
    return PIECES;
}

double MusicTable::gain_db(std::string_view base) {
    for (const Piece &piece : pieces())
        if (piece.base == base) return piece.gain_db;
    return 0.0;
}

std::string MusicTable::path(std::string_view base) { return std::string(MUSIC_ROOT) + "/" + std::string(base) + ".mp3"; }

std::string MusicTable::piece_for_age(const Content &content, std::string_view age) {
    if (const std::string_view own = own_piece(age); !own.empty()) return std::string(own);
    for (int32_t i = content.ages().index_of(age); i >= 0; --i)
        if (const std::string_view earlier = own_piece(content.ages().ids[size_t(i)]); !earlier.empty()) return std::string(earlier);
    return "";
}

std::vector<std::string> MusicTable::rotation_for_age(const Content &content, std::string_view age) {
    const std::string main = piece_for_age(content, age);
    if (main.empty()) return {};
    std::vector<std::string> rotation = {main};
    for (const char *other : {"-2", "-3"})
        if (!own_piece(age).empty() && exists(main + other)) rotation.push_back(main + other);
    return rotation;
}

// "age-bronze" has "battle-bronze" beside it.
static std::string beside(const std::string &main, const char *kind) {
    if (main.empty()) return "";
    const std::string base = kind + main.substr(std::string_view("age").size());
    return exists(base) ? base : "";
}

std::string MusicTable::battle_for_age(const Content &content, std::string_view age) { return beside(piece_for_age(content, age), "battle"); }

std::string MusicTable::fanfare_for_age(const Content &content, std::string_view age) {
    const std::string own = beside(piece_for_age(content, age), "fanfare");
    return own.empty() ? "fanfare" : own;
}
