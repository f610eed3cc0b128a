// Several programs that meet in a room and play a match, each with a rival in its person's place, and a relay between
// them. Prints a line for each peer; ends with an error when they didn't end alike.
//
//   friends --people=2 --sides=2 --minutes=30            as fast as they can
//   friends --people=4 --sides=8 --minutes=5 --delay=150 --paced     in real time, 300 ms away from each other
//   friends --people=3 --minutes=5 --kill=600            the last one is killed at that step
//   friends --minutes=5 --spoil=600                      the last one's match is changed by hand at that step
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <string>
#include <thread>
#include <vector>

#include "engine/core/json.h"
#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "net/relay.h"
#include "net/wire.h"
#include "play/match.h"
#include "player/launch.h"

namespace {

struct Plan {
    int people = 2, sides = 0, kill = -1, spoil = -1;
    double minutes = 5.0;
    bool paced = false;
    std::string relay;
};

void rest(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

// One person's program. The host tells the room's code through `code`, the others read it there.
int play(const Plan &plan, const Value::Dict &given, int place, int code[2]) {
    const bool host = place == 0;
    char letters[16] = {};
    if (!host && read(code[0], letters, 5) != 5) return 1;
    NetSession &session = host ? NetSession::host_game(plan.relay) : NetSession::join_game(letters, plan.relay);
    Value::Dict settings;
    double last = seconds_now(), ready_at = 0.0;
    bool told = false;
    while (session.phase != NetSession::Phase::STARTING) {
        rest(0.002);
        const double now = seconds_now();
        session.poll(now - last);
        last = now;
        if (!session.active()) return std::fprintf(stderr, "peer %d: %s\n", place, session.error.c_str()), 1;
        if (!host) continue;
        if (!told && session.phase == NetSession::Phase::LOBBY) {
            told = true;
            for (int guest = 1; guest < plan.people; ++guest)
                if (write(code[1], session.code.data(), 5) != 5) return 1;
        }
        if (int(session.guests().size()) < plan.people - 1) continue;
        if (ready_at == 0.0) ready_at = now;
        if (now - ready_at < 2.5 * NetSession::PING_SECONDS * (plan.paced ? 1 : 0)) continue;  // the pings have been answered
        Value::Dict match = given;
        match["sides"] = std::to_string(plan.sides ? plan.sides : plan.people);
        settings = session.start(match);
        if (settings.empty()) return std::fprintf(stderr, "The match can't begin.\n"), 1;
    }
    if (!host) settings = session.settings;
    settings["net_bot"] = "1";

    Window window{{"", 640, 360, true}};
    Stage stage(window);
    auto made = std::make_unique<Match>();
    made->parameters = settings;
    Match &match = stage.root().add(std::move(made));
    if (!match.net) return std::fprintf(stderr, "peer %d: no match online\n", place), 1;

    const int64_t end = int64_t(plan.minutes * 600);
    const bool last_one = place == plan.people - 1;
    constexpr double STUTTER = 0.25;  // seconds from one step to the next; in real time 0.1 are due
    double longest_wait = 0.0, waited_since = seconds_now();
    int64_t stutters = 0;
    int64_t waited_for = match.current->step;
    std::string digest;  // of the same step everywhere
    match.completed_step.connect(match, [&](SnapshotPtr now) {
        if (digest.empty() && (now->step >= end || now->match.winner >= 0)) digest = match.world->state_hash().substr(0, 24);
    });
    bool spoilt = false;
    last = seconds_now();
    while (digest.empty()) {
        if (plan.paced) rest(0.008);
        const double now = seconds_now();
        match.advance_frame(plan.paced ? now - last : 0.1);
        last = now;
        const int64_t step = match.current->step;
        if (step == waited_for) rest(0.0002);
        const double waited = step > 10 ? now - waited_since : 0.0;
        longest_wait = std::max(longest_wait, waited);
        if (step != waited_for) stutters += waited > STUTTER, waited_for = step, waited_since = now;
        if (last_one && plan.kill >= 0 && step >= plan.kill) kill(getpid(), SIGKILL);
        if (last_one && !spoilt && plan.spoil >= 0 && step >= plan.spoil && !match.active) {
            const auto someone = std::find(match.world->alive.begin(), match.world->alive.end(), 1) - match.world->alive.begin();
            match.world->health[size_t(someone)] /= 2;
            spoilt = true;
        }
    }
    Value::Dict line = match.net->status();
    line["peer"] = int64_t(place);
    line["step"] = match.current->step;
    line["longest_wait_ms"] = int64_t(longest_wait * 1000);
    line["stutters"] = stutters;
    line["winner"] = int64_t(match.current->match.winner);
    line["digest"] = digest;
    std::printf("%s\n", write_json(line).c_str());
    std::fflush(stdout);
    // The others may still need this one's last orders.
    for (const double until = seconds_now() + 1.0; seconds_now() < until; rest(0.01)) session.poll(0.01);
    return 0;
}

}  // namespace

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    Value::Dict given = Launch::requested_parameters();
    Plan plan;
    plan.people = Launch::number(given, "people", 2);
    plan.sides = Launch::number(given, "sides", 0);
    plan.kill = Launch::number(given, "kill", -1);
    plan.spoil = Launch::number(given, "spoil", -1);
    plan.minutes = given.contains("minutes") ? std::atof(given.find("minutes")->text().c_str()) : 5.0;
    plan.paced = Launch::has_flag("--paced");
    Relay relay(0);
    relay.delay_seconds = Launch::number(given, "delay", 0) / 1000.0;
    plan.relay = relay.url();
    for (const char *own : {"people", "kill", "spoil", "minutes", "delay"}) given.erase(own);

    int code[2], results[2];
    if (pipe(code) != 0 || pipe(results) != 0) return 1;
    std::vector<pid_t> peers;
    for (int place = 0; place < plan.people; ++place) {
        const pid_t child = fork();
        if (child == 0) {
            dup2(results[1], 1);
            close(results[0]), close(results[1]);
            std::_Exit(play(plan, given, place, code));
        }
        peers.push_back(child);
    }
    close(results[1]);
    bool failed = false;
    for (size_t left = peers.size(); left > 0;) {
        relay.serve(1);
        for (size_t i = 0; i < peers.size(); ++i) {
            int status = 0;
            if (peers[i] <= 0 || waitpid(peers[i], &status, WNOHANG) != peers[i]) continue;
            const bool killed = plan.kill >= 0 && i + 1 == peers.size();
            failed |= !killed && status != 0;
            peers[i] = 0;
            --left;
        }
    }
    std::string told;
    char part[4096];
    for (ssize_t size; (size = read(results[0], part, sizeof part)) > 0;) told.append(part, size_t(size));
    std::printf("%s", told.c_str());
    std::string first;
    for (size_t at = 0; (at = told.find("\"digest\":", at)) != std::string::npos; ++at) {
        const std::string digest = told.substr(at, 36);
        if (first.empty()) first = digest;
        failed |= digest != first;
    }
    std::printf(failed || first.empty() ? "They didn't end alike.\n" : "They ended alike.\n");
    return failed || first.empty();
}
