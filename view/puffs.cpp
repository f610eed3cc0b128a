#include "view/puffs.h"

static std::shared_ptr<Texture> picture(const char *name, bool repeats) {
    Texture::Options options;
    options.mipmaps = true;
    options.repeats = repeats;
    return Texture::load(std::string("assets/tolvar/world/effects/") + name, options);
}

std::shared_ptr<Material> Puffs::material(const std::string &shader) {
    static const std::shared_ptr<Texture> PUFFS = picture("puffs.webp", false), FUMES = picture("fumes.webp", true);
    auto made = std::make_shared<Material>("shaders/tolvar/match/" + shader);
    made->set("puffs", PUFFS);
    made->set("fumes", FUMES);
    made->blend = Material::Blend::LAID;
    made->two_sided = true;
    return made;
}
