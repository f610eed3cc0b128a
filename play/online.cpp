#include "play/online.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/state.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "net/net_state.h"
#include "net/wire.h"
#include "play/match.h"
#include "player/device.h"
#include "ui/hud/shell.h"
#include "ui/texts/strings.h"

#if defined(__x86_64__)
static constexpr const char *ARCHITECTURE = "x86_64";
#elif defined(__aarch64__)
static constexpr const char *ARCHITECTURE = "arm64";
#else
static constexpr const char *ARCHITECTURE = sizeof(void *) == 8 ? "64 bit" : "32 bit";
#endif

bool Online::starting(const Value::Dict &parameters) {
    const std::shared_ptr<NetSession> &session = NetSession::current();
    return session && session->phase == NetSession::Phase::STARTING && Wire::s(parameters, "online") == "1";
}

Online::Online(Match &match)
    : match(match), session(NetSession::current()),
      lockstep(*session, match.settings.humans, match.local_player, session->host_seat, session->delay, match.current->step) {
    name = "Online";
    session->phase = NetSession::Phase::PLAYING;
    if (match.parameter("net_bot") != "1") return;
    bot = standard_rival(match.local_player, turn() + 1);
    bot_channel = {match.world.get(), [this](int32_t player, const Command &command) {
                       const Verdict verdict = this->match.world->check_order(player, command);
                       if (verdict.ok()) lockstep.submit(command);
                       return verdict;
                   }};
}

int64_t Online::turn() const { return match.current->step; }

std::unique_ptr<Rival> Online::standard_rival(int32_t seat, int64_t first_step) const {
    RivalSeat place;
    place.player = seat;
    place.level = "standard";
    place.first_step = first_step;
    place.personality = "none";
    return match.make_rival ? match.make_rival(place, match.content) : nullptr;
}

void Online::entered() {
    Layer &layer = make<Layer>(40);
    lines = &layer.make<ColumnBox>();
    lines->place({{}, tree()->window.size()});
    const auto line = [&](float size) {
        Label &label = lines->make<Label>("", size);
        label.set_align(Align::MIDDLE);
        label.set_outline(Colour{0, 0, 0, 0.7f}, 2);
        return &label;
    };
    status_line = line(13);
    notice_line = line(20);
    notice_line->set_wrap(true);
}

void Online::leaving() {
    if (NetSession::current() == session) NetSession::leave_current();
}

Verdict Online::order(int32_t player, const Command &command) {
    if (player != match.local_player) return {"not_yours"};
    const Verdict verdict = match.world->check_order(player, command);
    if (verdict.ok()) lockstep.submit(command);
    return verdict;
}

bool Online::before_begin() {
    handle_at_boundary();
    for (const int32_t seat : match.settings.humans)
        if (lockstep.takeover_turn(seat) == turn() && !match.rivals.of(seat))
            if (auto rival = standard_rival(seat, turn() + 1)) match.rivals.join(seat, std::move(rival));
    if (!lockstep.ready(turn())) return false;
    lockstep.inject(*match.world, turn());
    stalled = 0.0;
    return true;
}

void Online::after_step() {
    lockstep.completed(*match.world, turn());
    const MatchState &m = match.current->match;
    if (bot && m.winner < 0 && !m.out[size_t(match.local_player)])
        bot->completed(match.current, bot_channel, [] { return false; });
}

void Online::frame_began(double seconds) {
    session->poll(seconds);
    lockstep.poll();
    if (session->transport.state == RelayTransport::State::CLOSED)
        for (const int32_t seat : lockstep.playing_seats()) lockstep.seat_left(seat);
    if (!match.paused && match.accumulator + seconds >= MatchClock::STEP_SECONDS && !match.active) stalled += seconds;
    handle_events();
    if (!match.active && !match.rivals.thinking()) handle_at_boundary();
    if (tells_pause && !match.paused) notice_left = 0.0;  // resumed here
    notice_left = std::max(0.0, notice_left - seconds);
    refresh_lines();
}

// Repairs are handled between two steps, all else at once.
std::vector<Lockstep::Event> Online::take_events(bool repairs) {
    using Kind = Lockstep::Event::Kind;
    std::vector<Lockstep::Event> taken, others;
    for (Lockstep::Event &event : lockstep.events) {
        const bool repair = event.kind == Kind::STATE || event.kind == Kind::RESYNC_WANTED;
        (repair == repairs ? taken : others).push_back(std::move(event));
    }
    lockstep.events = std::move(others);
    return taken;
}

void Online::handle_events() {
    using Kind = Lockstep::Event::Kind;
    for (const Lockstep::Event &event : take_events(false)) {
        const int64_t person = event.seat + 1;
        if (event.kind == Kind::PAUSE) {
            if (match.paused != event.on) match.set_paused_from_network(event.on);
            notice(Strings::format_text(event.on ? "online_paused_by" : "online_resumed_by", person));
            tells_pause = event.on;
        } else if (event.kind == Kind::LEFT) {
            // The others may well play on together: who has lost his own line should know that.
            const bool lost = session->transport.state == RelayTransport::State::CLOSED;
            const MatchState &m = match.current->match;
            const bool plays_on = m.winner < 0 && !m.out[size_t(event.seat)];
            notice((lost ? Strings::text("online_error_connection_lost") + "\n" : "") +
                   Strings::format_text(plays_on ? "online_left" : "online_left_beaten", person));
        } else if (event.kind == Kind::DESYNC) {
            if (lockstep.desyncs <= Lockstep::MAX_RESYNCS + 1) write_report(event);  // a match that stays apart halts for no more
        } else if (event.kind == Kind::APART) {
            notice(event.seat < 0 ? Strings::text("online_apart") : Strings::format_text("online_apart_by", person));
            notice_left = LAST_NOTICE_SECONDS;
        }
    }
}

void Online::handle_at_boundary() {
    bool wanted = false;
    for (const Lockstep::Event &event : take_events(true)) {
        if (event.kind == Lockstep::Event::Kind::STATE) take_match(event);
        else wanted = true;
    }
    if (!wanted) return;
    // However many asked: one answer is for all.
    const NetState::Pack pack = NetState::capture(match.effective_parameters(), *match.world, match.rivals);
    lockstep.send_state(turn(), pack.data, pack.size);
}

void Online::take_match(const Lockstep::Event &event) {
    const std::vector<RivalSeat> seats = rival_seats(match.settings);
    const auto make = [&](int32_t player) -> std::unique_ptr<Rival> {
        const auto seat = std::find_if(seats.begin(), seats.end(), [&](const RivalSeat &s) { return s.player == player; });
        return seat == seats.end() || !match.make_rival ? standard_rival(player, 0) : match.make_rival(*seat, match.content);
    };
    const std::string fault = NetState::restore(*match.world, match.rivals, event.data, event.size, event.turn, make);
    lockstep.took_state(event.epoch);  // refused or not: the next digests will tell
    if (!fault.empty()) {
        std::fprintf(stderr, "The host's match was refused: %s\n", fault.c_str());
        return;
    }
    match.took_network_state();
    notice(Strings::text("online_resynced"));
}

void Online::write_report(const Lockstep::Event &event) {
    Value::Dict hashes;
    for (const auto &entry : event.hashes) hashes[std::to_string(entry.first)] = entry.second;
    NetState::Pack state;
    if (!match.active) {
        match.finish_thinking();  // rivals can't be written down in the middle of a thought
        state = NetState::capture(match.effective_parameters(), *match.world, match.rivals);
    }
    const Value report = Value::Dict{{"turn", event.turn},
                                     {"hashes", hashes},
                                     {"lockstep", lockstep.report()},
                                     {"os", Device::guess_platform()},
                                     {"arch", ARCHITECTURE},
                                     {"seat", int64_t(match.local_player)},
                                     {"orders", lockstep.turns_from(event.turn - 100)},
                                     {"state", Wire::bytes_of(state.data)},
                                     {"state_size", state.size}};
    char stamp[32];
    const std::time_t now = std::time(nullptr);
    std::strftime(stamp, sizeof stamp, "%Y%m%dT%H%M%S", std::gmtime(&now));
    namespace fs = std::filesystem;
    const fs::path folder = user_path(DESYNC_DIR);
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    write_file(
        (folder / (std::string(stamp) + "-turn" + std::to_string(event.turn) + "-seat" + std::to_string(match.local_player) + ".desync")).string(),
        save_state(report));
    std::vector<fs::path> reports;
    for (const fs::directory_entry &file : fs::directory_iterator(folder, ignored)) reports.push_back(file.path());
    std::sort(reports.begin(), reports.end());
    for (size_t i = 0; i + KEEP_REPORTS < reports.size(); ++i) fs::remove(reports[i], ignored);
    std::printf("ONLINE_DESYNC turn=%lld seat=%d hashes=%s\n", (long long)event.turn, match.local_player, write_json(hashes).c_str());
}

void Online::notice(std::string text) {
    notice_text = std::move(text);
    notice_left = NOTICE_SECONDS;
    tells_pause = false;
}

void Online::refresh_lines() {
    if (!status_line) return;
    if (const Shell *shell = match.hud) {  // below the top bar, and beside the notices where these stand on the left
        const HudFrame &frame = shell->hud;
        const Rect notices = frame.notices.area();
        const float discs = frame.top.area().end().y + frame.overhang * frame.top.scale;
        const Point from{frame.phone || frame.compact ? notices.end().x : 0.0f, std::max(notices.position.y, discs)};
        lines->scale = shell->density;
        lines->place({from * shell->density, frame.screen - from});
        status_line->set_visible(!shell->menu_open() && !shell->panel_of(ShellKit::TRIBUTE).visible);
    }
    status_line->set_text(lockstep.alone() ? Strings::text("online_status_alone")
                                           : Strings::format_text("online_status", session->code, int64_t(std::max(0.0, session->rtt_ms))));
    const std::vector<int32_t> missing = lockstep.missing(turn());
    const bool waits = stalled >= WAIT_NOTICE_SECONDS && !lockstep.alone() && !missing.empty();
    notice_line->set_text(waits ? Strings::format_text("online_waiting", missing[0] + 1) : notice_left > 0.0 ? notice_text : "");
}

Value::Dict Online::status() const {
    return {{"code", session->code}, {"rtt_ms", session->rtt_ms}, {"delay", lockstep.delay}, {"stalled", stalled},
            {"desyncs", lockstep.desyncs}, {"resyncs", lockstep.resyncs}, {"alone", lockstep.alone()},
            {"sent_messages", session->transport.sent_messages}, {"sent_bytes", session->transport.sent_bytes}};
}
