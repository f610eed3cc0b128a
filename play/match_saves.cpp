#include <ctime>

#include "engine/core/files.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "ui/hud/shell.h"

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
    info.match = saved_as;

    if (!behind) {
        game.world = world->save();
        written = Saves::write(path, game, info, own_saves());
        return written != Saves::FAILED;
    }
    // The copy shares its large columns with the match and is written down by the background. What the match writes to
    // next it lets go, else the match would have to copy that first.
    auto copy = std::make_unique<World>(*world);
    copy->given_out->clear();
    copy->group_fields.spare->clear();
    copy->set_profile(nullptr);
    // Who has played this match for a while needs no earlier one beside it, except that of another page that plays now.
    const bool lasts = current->step - first_step >= AUTOSAVE_STEPS;
    const auto outdated = [own = own_saves(), lasts, began = began](const Saves::Info &other) {
        return own(other) || (lasts && other.saved_at < began);
    };
    background_save.start(path, std::move(game), std::move(copy), info, outdated);
    return true;
}

// Also the one from which this match went on.
Saves::Outdated Match::own_saves() const {
    return [own = saved_as, from = went_on_from](const Saves::Info &save) { return save.match == own || save == from; };
}

void Match::save_game(const std::string &path, std::function<void(bool)> told) {
    const bool made = save_game(path, false);
    waiting.push_back({made ? written : Saves::FAILED, [this, path, told = std::move(told)](bool saved) {
        const bool by_player = path != Saves::auto_path();
        if (MatchSound *sound = MatchSound::of(*this); sound && saved && by_player) sound->saved();
        // A browser may take so long that the card, which would tell it, is closed.
        if (!saved && by_player && provider && !(hud && hud->overlay == MenuCard::SAVE)) provider->tell("notice_not_saved");
        told(saved);
    }});
    hear_of_saves();
}

void Match::hear_of_saves() {
    if (const std::optional<Saves::Receipt> done = background_save.poll())
        waiting.push_back({*done, [this](bool saved) {
            if (!saved && provider) provider->tell("notice_not_saved");
        }});
    // Whoever is told may save again.
    std::vector<AwaitedSave> asked;
    asked.swap(waiting);
    for (AwaitedSave &save : asked) {
        const std::optional<bool> saved = Saves::kept(save.receipt);
        if (!saved) {
            waiting.push_back(std::move(save));
            continue;
        }
        save.told(*saved);
        save_failed = !*saved;
    }
}

void Match::load_game(const std::string &path) {
    background_save.finish();
    const std::string chosen = path.empty() ? Saves::latest() : path;
    Value::Dict saved = Saves::parameters_for(chosen);
    if (saved.empty()) return;
    // One press on a list mustn't cost the match that is left. But it may not take the place of the one that is wanted back.
    const bool has_room = chosen != Saves::auto_path() && chosen != user_path(Saves::EARLIER);
    if (has_room && is_worth_keeping()) save_game(Saves::auto_path());
    restart_match(std::move(saved));
}

// A match that is over or still waits on the new-game card would only bury the one that was played before.
bool Match::is_worth_keeping() const {
    return view && menu != Menu::END && menu != Menu::START && parameter("benchmark") != "1" && !given_up;
}

// Leaving keeps the match for later. Where that fails the player hears of it, and may stay.
void Match::leave(std::function<void()> go) {
    if (!is_worth_keeping()) return go();
    save_game(Saves::auto_path(), [this, go = std::move(go)](bool saved) {
        if (saved || !hud) return go();
        go_unsaved = go;
        if (menu != Menu::PAUSE) open_menu();
        hud->open_overlay(MenuCard::UNSAVED);
    });
}

void Match::leave_unsaved() {
    given_up = true;
    if (go_unsaved) go_unsaved();
}
