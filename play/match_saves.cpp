#include <ctime>

#include "play/match.h"
#include "play/match_sound.h"

bool Match::save_game(const std::string &path, bool behind) {
    const bool automatic = path == Saves::auto_path();
    if (!world || (automatic && parameter("benchmark") == "1")) return false;

    // A match is whole only between two steps and between two thoughts.
    end_running_step();
    finish_thinking();
    if (automatic) autosave_due = false;
    background_save.finish();

    SavedGame game;
    game.settings = MatchParameters::saved(effective_parameters());
    for (const RivalTurn::Seat &seat : rivals.seats) game.rivals[seat.player] = rivals.saved(seat);
    game.stats = stats;
    if (orders) game.groups = orders->groups;

    const size_t seat = size_t(local_player);
    Saves::Info info;
    info.saved_at = int64_t(std::time(nullptr));
    info.map = settings.map;
    info.size = settings.size;
    info.sides = settings.sides;
    info.age = seat < current->match.age.size() ? current->match.age[seat] : 0;
    info.seconds = current->step / 10;

    if (!behind) {
        game.world = world->save();
        const bool written = Saves::write(path, game, info);
        if (MatchSound *sound = MatchSound::of(*this); sound && written && !automatic) sound->saved();
        return written;
    }
    // The copy shares its large columns with the match and is written down by the background. What the match writes to
    // next it lets go, else the match would have to copy that first.
    auto copy = std::make_unique<World>(*world);
    copy->given_out->clear();
    copy->group_fields.spare->clear();
    copy->set_profile(nullptr);
    background_save.start(path, std::move(game), std::move(copy), info);
    return true;
}

void Match::load_game(const std::string &path) {
    background_save.finish();
    Value::Dict saved = Saves::parameters_for(path.empty() ? Saves::latest() : path);
    if (!saved.empty()) restart_match(std::move(saved));
}
