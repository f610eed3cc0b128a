#include <random>

#include "engine/core/check.h"
#include "engine/core/json.h"
#include "engine/core/portions.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "play/match.h"
#include "play/sim_adapter.h"
#include "play/trials/ui_fixture.h"
#include "player/prefs.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/save_migration.h"
#include "ui/hud/shell.h"
#include "ui/title/loading_card.h"
#include "view/first_looks.h"

std::string Match::initialize_match() {
    FirstLooks::begin(*this);
    const std::shared_ptr<const Content> &rules = Content::shipped();
    const int32_t ages = rules->ages().count();
    const int64_t random_seed = int64_t(std::random_device()() % 2147483647u);
    const std::optional<SavedGame> saved = Saves::read(parameter("load_from"));
    if (saved) parameters = MatchParameters::of_save(std::move(parameters), saved->settings.dict());
    if (Prefs::active()) parameters = MatchParameters::with_saved_choices(std::move(parameters), Prefs::choices().dict(), random_seed, ages);
    settings = MatchParameters::settings(parameters, ages, Online::starting(parameters));
    if (const Value *asked = parameters.find("turbo")) turbo = std::max<int64_t>(0, whole_number(*asked).value_or(0));

    Portions::want(rules->ages().ids[size_t(settings.start_age)]);  // it comes while the land is made
    FirstLooks::draw(*this);

    local_player = settings.human;
    if (saved) return load(*saved);
    NewMatch made = create_match(settings, rules);
    if (!made.ok()) return std::string(made.reason);
    if (!parameter("ui_fixture").empty())
        make<UiFixture::Cast>().subjects = UiFixture::setup(*made.world, made.map, local_player);
    start(std::move(made.map), std::move(*made.world));
    seat_rivals();
    return "";
}

void Match::seat_rivals() {
    if (make_rival)
        for (const RivalSeat &seat : rival_seats(settings)) rivals.join(seat.player, make_rival(seat, content));
}

void Match::start(MapData ground, World simulation) {
    map = std::move(ground);
    world = std::make_unique<World>(std::move(simulation));
    content = world->shared_content();
    previous = current = world->snapshot();
    reset_clock();
    stats.reset(world->player_count, *content);
    rivals.forget();
    rivals.channel = {world.get(), [this](int32_t player, const Command &command) { return world->order(player, command); }};
}

// A save holds its whole world, with the land. Only one of the first version is moved into a match of today.
static std::string restored(const SavedGame &saved, const MatchSettings &settings, std::unique_ptr<World> &world) {
    const WorldSettings made = world_settings(settings, Content::shipped());  // wild animals have a seat and kinds of their own
    const int32_t players = int32_t(made.players.size());
    std::string fault;
    if (saved.version == 1) {
        NewMatch today = create_match(settings, Content::shipped());
        if (!today.ok()) return std::string(today.reason);
        world = std::move(today.world);
        fault = SaveMigration::restore(*world, saved.world);
    } else {
        world = std::make_unique<World>(players, settings.seed, made.content);
        world->use_content();
        fault = world->restore(saved.world);
    }
    if (fault.empty() && world->player_count != players) fault = "it was made for other sides";
    if (fault.empty() && !world->has_map()) fault = "it has no land";
    return fault;
}

std::string Match::load(const SavedGame &saved) {
    const std::string path = parameter("load_from");
    std::unique_ptr<World> loaded;
    if (const std::string fault = restored(saved, settings, loaded); !fault.empty()) {
        Saves::refuse(path);
        return "the saved game " + path + " can't be played: " + fault;
    }
    // The world's own copy of the land has lost the woods that were felled.
    MapData land = *loaded->generated_map;
    land.terrain = loaded->original_terrain.values();
    start(std::move(land), std::move(*loaded));
    seat_rivals();
    stats.take_over(saved.stats);
    loaded_groups = saved.groups;
    went_on_from = Saves::read_info(path);
    for (const auto &entry : saved.rivals) {
        Rival *rival = rivals.of(entry.key);
        if (!rival) continue;
        if (const std::string wrong = rival->restore(entry.value); !wrong.empty())
            warn("The saved thoughts of rival " + std::to_string(entry.key + 1) + " are lost: " + wrong);
        else if (saved.version == 1) rival->move_ages();
    }
    return "";
}

// Between two steps and with nobody in thought; what this machine still owes in time stays owed.
void Match::took_network_state() {
    const double owed = accumulator;
    rivals.forget();
    step_open = false;
    reset_clock();
    accumulator = owed;
    last_frame = now();
    previous = current = world->snapshot();
    if (orders) orders->set_snapshot(current);
    if (placement) placement->set_snapshot(current);
    if (provider) provider->set_snapshot(current);
    presentation.completed();
}

// Launch parameters can ask for an impossible match, where the cards check before they start one. And a save can hold a
// match that today's game doesn't know how to play: the title's list of saves says so.
void Match::refuse(const std::string &reason) {
    const std::string line = "No match can be made of these parameters: " + reason;
    if (tree()->window.is_headless()) stop(line);
    warn(line);
    const bool was_saved = !parameter("load_from").empty();
    tree()->later(*this, [this, was_saved] {
        SceneHost::open_from(*this, "title", was_saved ? Value::Dict{{"page", "load_game"}} : Value::Dict(), "loading_title");
    });
}

void Match::start_match(const Value::Dict &options) { restart_match(MatchParameters::next(effective_parameters(), options)); }
void Match::join_match(const Value::Dict &from_host) { restart_match(MatchParameters::next_of_guest(effective_parameters(), from_host)); }

// Before an online match, its friends gather while another match waits or is played here.
void Match::poll_lobby(double seconds) {
    using Phase = NetSession::Phase;
    const std::shared_ptr<NetSession> session = NetSession::current();
    if (!session || session->phase == Phase::PLAYING) return;
    session->poll(seconds);
    std::string seen = std::to_string(int(session->phase)) + "|" + session->code + "|" + std::to_string(session->guests().size()) + "|" +
                       write_json(session->lobby) + "|" + session->error;
    if (hud && hud->overlay == MenuCard::ONLINE) seen += "|" + std::to_string(int64_t(session->rtt_ms / 25.0));
    if (std::exchange(lobby_shown, seen) != seen && hud) hud->refresh();
    if (session->is_host() || session->phase != Phase::STARTING || std::exchange(followed, session) == session) return;
    LoadingCard::cover_then(*this, "loading_match", [match = Weak<Match>(this), session] {
        if (match && session->phase == Phase::STARTING) match->join_match(session->settings);
    });
}

void Match::restart_match(Value::Dict values) {
    values.erase("menu");
    finish_thinking();
    background_save.finish();
    paused = true;  // this one may be in the middle of a frame
    auto next = std::make_unique<Match>();
    next->parameters = std::move(values);
    next->make_rival = make_rival;
    parent()->add(std::move(next));
    free();
}

void Match::back_to_title() {
    NetSession::leave_current();  // nobody listens there, and the others would wait
    SceneHost::open_from(*this, "title", {}, "loading_title");
}
