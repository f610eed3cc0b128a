#include <ctime>

#include "engine/core/files.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "ui/hud/shell.h"
#include "ui/title/loading_card.h"

bool Match::save_game(const std::string &path, bool behind) {
    if (!world) return false;
    const bool automatic = path == Saves::auto_path();
    // A match is whole only between two steps and between two thoughts.
    end_running_step();
    finish_thinking();
    if (automatic) autosave_due = false;
    if (automatic && !is_worth_keeping()) return false;
    background_save.finish();

    SavedGame game;
    game.settings = MatchParameters::saved(effective_parameters());
    for (const RivalTurn::Seat &seat : rivals.seats) game.rivals[seat.player] = rivals.saved(seat);
    game.stats = stats;
    if (orders) game.groups = orders->groups;

    const size_t seat = size_t(local_player);
    Saves::Info info;
    info.saved_at = int64_t(std::time(nullptr));
    info.begun_at = began;
    info.map = settings.map;
    info.size = settings.size;
    info.sides = settings.sides;
    info.age = seat < current->match.age.size() ? current->match.age[seat] : 0;
    info.seconds = current->step / 10;
    info.match = saved_as;
    info.ended = is_over();

    if (!behind) {
        game.world = world->save();
        written = Saves::write(path, std::move(game), info, own_saves(), wanted);
        return written != Saves::FAILED;
    }
    // The copy shares its large columns with the match and is written down by the background. What the match writes to
    // next it lets go, else the match would have to copy that first.
    auto copy = std::make_unique<World>(*world);
    copy->given_out->clear();
    copy->group_fields.spare->clear();
    copy->set_profile(nullptr);
    background_save.start(path, std::move(game), std::move(copy), info, own_saves());
    return true;
}

// Also the one from which this match went on.
Saves::Own Match::own_saves() const {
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
    wanted = path.empty() ? Saves::latest() : path;
    if (const Value::Dict saved = Saves::parameters_for(wanted); !saved.empty())
        leave([this, saved] {
            given_up = true;
            LoadingCard::cover_then(*this, "loading_saved", [match = Weak<Match>(this), saved] {
                if (match) match->restart_match(saved);
            });
        });
    wanted.clear();
}

bool Match::is_over() const {
    const MatchState &m = current->match;
    return m.winner >= 0 || (size_t(local_player) < m.out.size() && m.out[size_t(local_player)]);
}

// A match that is over or still waits on the new-game card would only bury the one that was played before.
bool Match::is_worth_keeping() const {
    return view && !is_over() && menu != Menu::START && parameter("benchmark") != "1" && !given_up;
}

// Leaving keeps the match for later. Where that fails the player hears of it, and may stay.
void Match::leave(std::function<void()> go) {
    if (!is_worth_keeping()) return go();
    save_game(Saves::auto_path(), [this, go = std::move(go)](bool saved) {
        if (saved || !hud || !is_worth_keeping()) return go();
        go_unsaved = go;
        if (menu != Menu::PAUSE) open_menu();
        hud->open_overlay(MenuCard::UNSAVED);
    });
}

void Match::leave_unsaved() {
    given_up = true;
    if (go_unsaved) go_unsaved();
}
