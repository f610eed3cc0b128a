#include "audio/music.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "audio/loudness.h"
#include "audio/music_table.h"
#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "engine/sound/sound_player.h"

static constexpr std::string_view AGE_STATE = "age:";

static bool is_age(const std::string &state) { return state.starts_with(AGE_STATE); }
static std::string age_of(const std::string &state) { return is_age(state) ? state.substr(AGE_STATE.size()) : ""; }

Music::Music(std::shared_ptr<const Content> content) : history{"title"}, content(std::move(content)), random(uint32_t(microseconds())) {
    name = "music";
    player = &make<SoundPlayer>();
    player->name = "Music";
    battle_sound = &make<SoundPlayer>();
    battle_sound->name = "BattleMusic";
    start_entry(title());
    pending = "title";
}

void Music::entered() {
    if (!is_heard(*this)) return;
    if (live && !player->is_playing()) player->play();
    if (battle_live && !battle_sound->is_playing()) battle_sound->play();
}

void Music::set_levels(double music) {
    level = music;
    apply_volumes();
}

void Music::opening() {
    terminal = false;
    if (is_age(state()) && live && !fade) interrupted = Entry{active, state(), true, {}, age_of(state()), player->position()};
    request("title", {title()});
}

void Music::end_match(bool won) {
    terminal = true;
    const std::string end = won ? "victory" : "defeat";
    request(end, {one_shot(end, won ? VICTORY_SECONDS : DEFEAT_SECONDS, end)});
}

void Music::consume(const Snapshot &now, int32_t local_player) {
    if (terminal || now.step <= last_step) return;
    last_step = now.step;
    const MatchState &match = now.match;
    const size_t seat = size_t(local_player);
    if (seat < match.out.size() && match.out[seat]) return end_match(false);
    if (match.winner >= 0) return end_match(!is_hostile(match, local_player, match.winner));  // allies win together

    for (const StepEvent &event : now.events) {
        if (event.kind != EventKind::AGE_REACHED || event.player != local_player) continue;
        const std::string &age = event.raw.id;
        Plan plan = {one_shot(MusicTable::fanfare_for_age(*content, age), FANFARE_SECONDS, "fanfare")};
        if (!age.empty()) plan.push_back(age_entry(age, false));
        request("fanfare", std::move(plan));
        opened = true;
        return;
    }
    if (state() == "fanfare" || seat >= match.age.size()) return;
    const int32_t index = match.age[seat];
    if (index < 0 || index >= content->ages().count()) return;
    const std::string &age = content->ages().ids[size_t(index)], wanted = std::string(AGE_STATE) + age;
    if (wanted == state()) return;
    if (!opened && now.step < START_FANFARE_STEPS)
        request("fanfare", {one_shot(MusicTable::fanfare_for_age(*content, age), FANFARE_SECONDS, "fanfare"), age_entry(age, false)});
    else if (interrupted && interrupted->state == wanted) request(wanted, {*interrupted});
    else request(wanted, {age_entry(age, false)});
    opened = true;
}

void Music::shuffle(std::vector<std::string> &pieces) {
    for (size_t i = pieces.size(); i-- > 1;) std::swap(pieces[i], pieces[random() % (i + 1)]);
}

Music::Entry Music::age_entry(const std::string &age, bool rotating) {
    std::string base;
    if (rotating) {
        base = next_of_rotation(age);
    } else {
        bag = MusicTable::rotation_for_age(*content, age);
        if (!bag.empty()) {
            base = bag.front();
            bag.erase(bag.begin());
            shuffle(bag);
        }
    }
    return {base, std::string(AGE_STATE) + age, true, {}, age};
}

std::string Music::next_of_rotation(const std::string &age) {
    const std::vector<std::string> rotation = MusicTable::rotation_for_age(*content, age);
    const auto is_foreign = [&](const std::string &piece) { return !contains(rotation, piece); };
    std::erase_if(bag, is_foreign);
    if (bag.empty()) {
        bag = rotation;
        shuffle(bag);
    }
    if (bag.empty()) return "";
    if (bag.size() > 1 && bag.front() == last_piece) std::rotate(bag.begin(), bag.begin() + 1, bag.end());
    const std::string next = bag.front();
    bag.erase(bag.begin());
    return next;
}

template <class Plan> static std::string staying(const Plan &plan) {
    for (const auto &entry : plan)
        if (entry.loops) return entry.base;
    return "";
}

void Music::set_state(const std::string &next) {
    if (!next.empty() && next != state()) history.push_back(next);
}

void Music::request(const std::string &next, Plan plan) {
    if (next == state() && staying(plan) == pending) return;
    if (!is_age(next)) end_battle(FADE_SECONDS);
    set_state(next);
    planned = std::move(plan);
    if (live) {
        fade = FADE_SECONDS;
    } else {
        fade.reset();
        pump();
    }
    pending = staying(planned);
}

void Music::pump() {
    if (planned.empty()) return;
    const Entry entry = std::move(planned.front());
    planned.pop_front();
    start_entry(entry);
    set_state(entry.state);
}

// What is missing plays as silence, so that the course of the music stays the same.
std::shared_ptr<Sound> Music::load(const std::string &base) {
    const std::string path = MusicTable::path(base);
    if (!base.empty() && has_resource(path))
        if (std::shared_ptr<Sound> sound = Sound::load(path)) return sound;
    if (!contains(missing, base)) missing.push_back(base);
    static const std::shared_ptr<Sound> SILENCE = [] {
        auto silence = std::make_shared<Sound>();
        silence->channels = 1;
        silence->rate = 8000;
        silence->frames = 1;
        silence->samples = {0};
        return silence;
    }();
    return SILENCE;
}

void Music::start_entry(const Entry &entry) {
    stop_active();
    player->sound = load(entry.base);
    if (player->sound->is_awaited()) late = entry;
    const double length = player->sound->seconds();
    const bool rotates = !entry.age.empty() && length >= ROTATE_MIN_SECONDS && MusicTable::rotation_for_age(*content, entry.age).size() > 1;
    player->loops = entry.loops && !rotates;
    if (rotates) piece_left = length - entry.from;
    if (!entry.age.empty()) last_piece = entry.base;
    active = entry.base;
    stop_in = entry.seconds;
    live = true;
    apply_volumes();
    if (is_heard(*this)) player->play(entry.from);
}

void Music::stop_active() {
    player->stop();
    late.reset();
    live = false;
    active.clear();
    stop_in.reset();
    piece_left.reset();
}

void Music::finish_active() {
    stop_active();
    pump();
    pending = staying(planned);
}

void Music::rotate() {
    piece_left.reset();
    if (!is_age(state())) return;
    planned = {age_entry(age_of(state()), true)};
    fade = FADE_SECONDS;
}

// Lets time pass until something happens; false when nothing is waiting for time.
bool Music::spend(double &left) {
    const auto run = [&](double &timer, double until) {
        const double used = std::min(left, std::max(0.0, timer - until));
        timer -= used;
        left -= used;
        return timer <= until;
    };
    if (fade) {
        if (run(*fade, 0.0)) {
            fade.reset();
            finish_active();
        }
    } else if (live && stop_in) {
        if (run(*stop_in, 0.0)) finish_active();
    } else if (live && piece_left && mix < 1.0) {
        if (run(*piece_left, FADE_SECONDS)) rotate();  // it fades out over its own end
    } else {
        return false;
    }
    return true;
}

void Music::advance(double seconds) {
    double left = std::max(0.0, seconds);
    clock += left;
    if (late && !player->sound->is_awaited()) start_entry(Entry(*late));  // its file has come
    advance_battle(left);
    for (int pass = 0; pass < 512 && left > 0.0 && spend(left); ++pass) {}
    apply_volumes();
}

double Music::volume(const std::string &base, double share) const {
    if (level <= 0.0 || share <= 0.001) return -80.0;
    return loudness_db(MusicTable::gain_db(base), level * share);
}

void Music::apply_volumes() {
    const double turn = mix * std::numbers::pi / 2.0;  // of equal power all the way
    player->set_volume_db(volume(active, (fade ? *fade / FADE_SECONDS : 1.0) * std::cos(turn)));
    battle_sound->set_volume_db(volume(battle_piece, battle_live ? std::sin(turn) : 0.0));
}

int Music::heard_recently() {
    while (!heard.empty() && clock - heard.front().first > BATTLE_WINDOW_SECONDS) heard.pop_front();
    return std::accumulate(heard.begin(), heard.end(), 0, [](int sum, const auto &entry) { return sum + entry.second; });
}

void Music::hear_fighting(int count) {
    if (count > 0) heard.emplace_back(clock, count);
    const int recently = heard_recently();
    if (recently >= BATTLE_KEEP_EVENTS) last_fight = clock;
    if (recently >= BATTLE_START_EVENTS && !battle) start_battle();
}

void Music::start_battle() {
    if (terminal || !is_age(state())) return;
    const std::string base = MusicTable::battle_for_age(*content, age_of(state()));
    if (base.empty()) return;
    battle = true;
    mix_rate = 1.0 / BATTLE_FADE_SECONDS;
    last_fight = clock;
    if (battle_live && battle_piece == base) return;  // it was on its way out
    battle_piece = base;
    battle_live = true;
    battle_sound->stop();
    battle_sound->sound = load(base);
    battle_sound->loops = true;
    apply_volumes();
    if (is_heard(*this)) battle_sound->play();
}

void Music::end_battle(double fade_seconds) {
    battle = false;
    mix_rate = 1.0 / std::max(fade_seconds, 0.01);
}

void Music::advance_battle(double seconds) {
    if (battle && clock - last_fight >= BATTLE_QUIET_SECONDS) end_battle(BATTLE_FADE_SECONDS);
    mix = std::clamp(mix + (battle ? seconds : -seconds) * mix_rate, 0.0, 1.0);
    player->set_paused(live && mix >= 1.0);  // it goes on from there after the battle
    if (battle || mix > 0.0 || !battle_live) return;
    battle_sound->stop();
    battle_live = false;
    battle_piece.clear();
}

Value::Dict Music::metrics() const {
    return {{"playing", player->is_playing()},
            {"playback_type", int64_t(player->sound && player->sound->is_streamed())},
            {"position", player->position()},
            {"path", active.empty() ? "" : MusicTable::path(active)},
            {"state", state()}};
}
