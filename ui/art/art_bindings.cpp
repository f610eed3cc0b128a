/*
 * Turns the names of commands, ages, attributes and outcomes into paths of picture files, and
 * paths into textures. Command pictures are looked up in an index that is read at first use, while
 * the paths of emblems and markers are put together here. Lookups try the most particular picture
 * first and then a more general one, and an empty path means that the index names none. The
 * texture getters hand that path to one cache, which answers null for an empty path and tries to
 * load any other a single time.
 */
#include "ui/art/art_bindings.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "view/units/unit_table.h"

static const std::string ART = ArtBindings::FOLDER;
static const std::string ICONS = ART + "command-icons/";

// Place of an age in the index's lists; -1 when it has none there.
static int64_t look_of(std::string_view age) {
    const Value::List &ages = ArtBindings::command_index()["ages"].list();
    const auto found = std::find_if(ages.begin(), ages.end(), [&](const Value &entry) { return entry.text() == age; });
    // This place is also the column to read in the index's lists by age, so those lists have to
    // keep the order of "ages".
    return found == ages.end() ? -1 : found - ages.begin();
}

// A unit without a row of its own borrows the row of the unit whose art it uses. The reference
// points into the static index and stays valid.
static const Value &of_unit(const char *list, std::string_view unit) {
    const Value &rows = ArtBindings::command_index()[list], &own = rows[unit];
    return own.is_null() ? rows[UnitTable::art_of(*Content::shipped(), unit)] : own;
}

// An empty name must stay empty: with the folder before it, callers could no longer tell that
// there is no picture.
static std::string icon(const Value &file) { return file.text().empty() ? "" : ICONS + file.text(); }

std::string_view ArtBindings::age_plaque_stand_in(std::string_view age) {
    return age == "prehistoric" ? "stone" : age == "modern" ? "worldwar" : "";
}

std::string ArtBindings::outcome_emblem(std::string_view reason, bool winner) {
    // The flag outranks the reason, so a winner sees the victory emblem even with "resignation" as
    // the reason.
    if (winner || reason == "winner" || reason == "victory") return ART + "emblems/victory.png";
    const bool resigned = reason == "resignation" || reason == "resign" || reason == "resigned";
    return ART + (resigned ? "emblems/resigned.png" : "emblems/defeat.png");
}

std::string ArtBindings::age_emblem(int64_t age) {
    return age_emblem_for_id(AGE_IDS[std::clamp<int64_t>(age, 0, int64_t(std::size(AGE_IDS)) - 1)]);
}

std::string ArtBindings::age_emblem_for_id(std::string_view age) {
    if (!contains(AGE_IDS, age)) age = "future";
    const auto path = [](std::string_view id) { return AGE_DIR + std::string(id) + ".png"; };
    const std::string_view stand_in = age_plaque_stand_in(age);
    return path(stand_in.empty() || exists(path(age)) ? age : stand_in);
}

std::string ArtBindings::improvement_icon(std::string_view attribute) {
    if (!contains(ATTRIBUTES, attribute)) attribute = "attack";
    return ART + "improvement-icons/" + std::string(attribute) + ".png";
}

std::string ArtBindings::marker(std::string_view kind) {
    return ART + (kind == "rearm" ? "markers/rearm.png" : "markers/fortress.png");
}

std::string ArtBindings::improvement_marker(std::string_view kind) {
    return ART + "improvement-markers/" + (kind == "rearm" ? "rearm-marker.png" : "improvement-pip.png");
}

std::string ArtBindings::command_icon_path(std::string_view action, std::string_view id, std::string_view age) {
    const Value &index = command_index();
    // A negative look means that the age has no column, and gives no picture.
    const auto by_age = [&](const char *list, std::string_view key, int64_t look) {
        return look < 0 ? "" : icon(index[list][key].at(size_t(look)));
    };
    // A wall command may carry any id, so it is set here before the building lookup uses it.
    if (action == "wall") id = "wall";
    if (action == "build" || action == "wall") {
        const int64_t look = look_of(age);
        return by_age("building", id, look >= 0 ? look : look_of(age_plaque_stand_in(age)));
    }
    if (action == "train") return icon(of_unit("unit", id));
    if (action == "rearm") {
        const std::string own = by_age("rearm", id, look_of(age));
        return own.empty() ? icon(index["order"]["rearm"]) : own;
    }
    if (action != "research") return "";
    constexpr std::string_view REARMING = "rearming_";
    // "rearming_archer" first looks for the rearm picture of "archer" in this age. Without one,
    // the whole id is looked up among the technologies, as for any other research.
    const std::string own = id.starts_with(REARMING) ? by_age("rearm", id.substr(REARMING.size()), look_of(age)) : "";
    return own.empty() ? icon(index["technology"][id]) : own;
}

std::string ArtBindings::improve_icon_path(std::string_view attribute, std::string_view age, std::string_view unit) {
    const Value &index = command_index();
    const std::string &kind = of_unit("improve_kind", unit).text();
    if (const std::string own = icon(index["improve_set"][kind][attribute]); !own.empty()) return own;
    // An empty list has to leave before the clamp, whose upper bound would be -1.
    const Value::List &looks = index["improve"][attribute].list();
    if (looks.empty()) return "";
    // An unknown age, -1, takes the first look, and an age past the end takes the last: with three
    // looks, place 7 shows number 2.
    return icon(looks[size_t(std::clamp<int64_t>(look_of(age), 0, int64_t(looks.size()) - 1))]);
}

std::string ArtBindings::order_icon_path(std::string_view symbol) { return icon(command_index()["order"][symbol]); }

std::shared_ptr<Texture> ArtBindings::command_icon(std::string_view action, std::string_view id, std::string_view age) {
    return texture(command_icon_path(action, id, age));
}
std::shared_ptr<Texture> ArtBindings::improve_icon(std::string_view attribute, std::string_view age, std::string_view unit) {
    return texture(improve_icon_path(attribute, age, unit));
}
std::shared_ptr<Texture> ArtBindings::order_icon(std::string_view symbol) { return texture(order_icon_path(symbol)); }

const Value &ArtBindings::command_index() {
    static const Value INDEX = [] {
        // Whatever can't be read as a dictionary becomes an empty one, so lookups find no picture
        // instead of failing.
        const std::optional<Value> read = parse_json(read_resource(ICONS + "index.json").value_or(""));
        return read && read->is<Value::Dict>() ? *read : Value(Value::Dict());
    }();
    return INDEX;
}

bool ArtBindings::exists(const std::string &path) { return !Image::resource(path).empty(); }

std::shared_ptr<Texture> ArtBindings::texture(const std::string &path) {
    static std::map<std::string, std::shared_ptr<Texture>> textures;
    if (path.empty()) return nullptr;
    // The entry is made empty before loading. A picture that gives null therefore keeps its entry
    // and isn't tried again.
    const auto made = textures.try_emplace(path);
    if (made.second) {
        Texture::Options options;
        options.mipmaps = true;  // pictures are larger than most places for them
        made.first->second = Texture::load(path, options);
    }
    return made.first->second;
}

// Going through texture() fills the same cache that the getters use. Buildings, units and
// technologies aren't included and load when first asked for.
void ArtBindings::warm() {
    for (const Value::Entry &row : command_index()["order"].dict()) texture(icon(row.value));
    for (const char *attribute : ATTRIBUTES) texture(improvement_icon(attribute));
    for (const char *age : AGE_IDS) texture(age_emblem_for_id(age));
}
