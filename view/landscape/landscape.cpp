#include "view/landscape/landscape.h"

static const Landscape::Looks NONE;

std::string_view Landscape::id_of(std::string_view value) {
    for (const char *id : IDS)
        if (value == id) return id;
    return IDS[0];
}

const Landscape::Looks &Landscape::ground(std::string_view id) {
    static const Looks STEPPE = {
        {"grass", Colour{0.5f, 0.43f, 0.22f}},       {"dirt", Colour{0.60f, 0.42f, 0.25f}},
        {"sand", Colour{0.8f, 0.65f, 0.45f}},        {"crest_tint", Vec3{1.1, 1.0, 0.8}},
        {"hollow_tint", Vec3{0.88, 0.97, 0.84}},     {"rock_light", Colour{0.56f, 0.43f, 0.33f}},
        {"rock_dark", Colour{0.31f, 0.22f, 0.17f}},  {"snow", 0.0},
        {"dry_share", 0.57},                         {"patchwork", 1.0},
    };
    static const Looks WINTER = {
        {"grass", Colour{0.36f, 0.4f, 0.31f}},       {"dirt", Colour{0.36f, 0.31f, 0.27f}},
        {"sand", Colour{0.52f, 0.51f, 0.49f}},       {"crest_tint", Vec3{1.03, 1.03, 1.05}},
        {"hollow_tint", Vec3{0.93, 0.96, 1.0}},      {"rock_light", Colour{0.47f, 0.47f, 0.49f}},
        {"rock_dark", Colour{0.21f, 0.22f, 0.25f}},  {"snow", 1.0},
    };
    return id == "steppe" ? STEPPE : id == "winter" ? WINTER : NONE;
}

const Landscape::Looks &Landscape::trees(std::string_view id) {
    static const Looks TEMPERATE = {{"foliage_tint", Vec3{1, 1, 1}}, {"snow_cover", 0.0}};
    static const Looks STEPPE = {{"foliage_tint", Vec3{1.05, 0.92, 0.62}}, {"snow_cover", 0.0}};
    static const Looks WINTER = {{"foliage_tint", Vec3{0.8, 0.9, 0.88}}, {"snow_cover", 0.75}};
    return id == "steppe" ? STEPPE : id == "winter" ? WINTER : TEMPERATE;
}

const Landscape::Looks &Landscape::water(std::string_view id) {
    static const Looks STEPPE = {{"ford_bed", Colour{0.58f, 0.49f, 0.35f}}};
    static const Looks WINTER = {{"mid_colour", Colour{0.2f, 0.34f, 0.4f}},
                                 {"deep_colour", Colour{0.14f, 0.22f, 0.3f}},
                                 {"ford_bed", Colour{0.44f, 0.45f, 0.46f}},
                                 {"ice", 1.0}};
    return id == "steppe" ? STEPPE : id == "winter" ? WINTER : NONE;
}

void Landscape::apply(Inputs &material, const Looks &looks) {
    for (const Look &look : looks)
        std::visit([&](const auto &value) { material.set(look.input, value); }, look.value);
}

int Landscape::tree_kind(std::string_view id, int kind, int64_t cell) {
    if (id == "winter") return CONIFER;
    if (id == "steppe" && kind == CONIFER) return cell % 2 == 0 ? BROADLEAF : YOUNG;
    return kind;
}

bool Landscape::cover_visible(std::string_view id, CoverKind kind) { return id != "winter" || (kind != TUFT && kind != FLOWER); }

Colour Landscape::cover_colour(std::string_view id, CoverKind kind, Colour usual) {
    if (id == "steppe" && kind == TUFT) return Colour::hex("a39452");
    if (id == "winter" && kind == PEBBLE) return Colour::hex("7d7f84");
    return usual;
}
