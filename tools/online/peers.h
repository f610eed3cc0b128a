#pragma once
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "engine/core/json.h"
#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "net/relay.h"
#include "net/wire.h"
#include "play/match.h"

// A match of several programs that meet in a room, each with a rival in its person's place, and the relay between them.
namespace Peers {

struct Plan {
    int people = 2, sides = 0;
    double minutes = 5.0, delay_seconds = 0.0;
    bool paced = false;                               // in real time, not as fast as they can
    Value::Dict settings;
    // What else one of them does, after each of its frames.
    int special = -1;
    std::function<void(Match &, NetSession &)> deed;
    std::string relay;
};

inline void rest(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

inline int64_t peak_megabytes() {
    int64_t kilobytes = 0;
    char row[256];
    if (std::FILE *file = std::fopen("/proc/self/status", "r")) {
        while (std::fgets(row, sizeof row, file))
            if (std::strncmp(row, "VmHWM:", 6) == 0) kilobytes = std::atoll(row + 6);
        std::fclose(file);
    }
    return kilobytes / 1024;
}

// Meets the others. The host tells the room's code through `code`, the others read it there.
inline Value::Dict gather(const Plan &plan, int place, int code[2]) {
    const bool host = place == 0;
    char letters[16] = {};
    if (!host && read(code[0], letters, 5) != 5) return {};
    NetSession &session = host ? NetSession::host_game(plan.relay) : NetSession::join_game(letters, plan.relay);
    double last = seconds_now();
    bool told = false;
    while (session.phase != NetSession::Phase::STARTING) {
        rest(0.002);
        const double now = seconds_now();
        session.poll(now - std::exchange(last, now));
        if (!session.active()) return std::fprintf(stderr, "peer %d: %s\n", place, session.error.c_str()), Value::Dict();
        if (host && session.phase == NetSession::Phase::LOBBY && !std::exchange(told, true))
            for (int guest = 1; guest < plan.people; ++guest)
                if (write(code[1], session.code.data(), 5) != 5) return {};
        if (!host || int(session.guests().size()) < plan.people - 1) continue;
        Value::Dict match = plan.settings;
        match["sides"] = std::to_string(plan.sides ? plan.sides : plan.people);
        return session.start(match);
    }
    return session.settings;
}

// One person's program; its last line tells how it went.
inline int play(const Plan &plan, int place, int code[2]) {
    Value::Dict settings = gather(plan, place, code);
    if (settings.empty()) return std::fprintf(stderr, "peer %d: the match can't begin\n", place), 1;
    const std::shared_ptr<NetSession> session = NetSession::current();
    settings["net_bot"] = "1";
    Window window{{"", 640, 360, true}};
    Stage stage(window);
    auto made = std::make_unique<Match>();
    made->parameters = settings;
    Match &match = stage.root().add(std::move(made));
    if (!match.net) return std::fprintf(stderr, "peer %d: no match online\n", place), 1;

    const int64_t end = int64_t(plan.minutes * 600);
    std::string digest;  // of the same step everywhere
    match.completed_step.connect(match, [&](SnapshotPtr now) {
        if (digest.empty() && (now->step >= end || now->match.winner >= 0)) digest = match.world->state_hash().substr(0, 24);
    });
    constexpr double STUTTER = 0.25;  // seconds from one step to the next; in real time 0.1 are due
    double last = seconds_now(), longest_wait = 0.0, waited_since = last;
    int64_t stutters = 0, waited_for = match.current->step;
    while (digest.empty()) {
        if (plan.paced) rest(0.008);
        const double now = seconds_now();
        match.advance_frame(plan.paced ? now - last : 0.1);
        last = now;
        if (match.paused && digest.empty()) match.set_paused(false);  // as a person would who has been stopped for nothing
        const int64_t step = match.current->step;
        if (step == waited_for) rest(0.0002);
        const double waited = step > 10 ? now - waited_since : 0.0;
        longest_wait = std::max(longest_wait, waited);
        if (step != waited_for) stutters += waited > STUTTER, waited_for = step, waited_since = now;
        if (place == plan.special) plan.deed(match, *session);
    }
    Value::Dict line = match.net->status();
    line["peer"] = int64_t(place);
    line["step"] = match.current->step;
    line["longest_wait_ms"] = int64_t(longest_wait * 1000);
    line["stutters"] = stutters;
    line["peak_mb"] = peak_megabytes();
    line["told_apart"] = match.net->turns().told_apart;
    line["winner"] = int64_t(match.current->match.winner);
    line["digest"] = digest;
    std::printf("%s\n", write_json(line).c_str());
    std::fflush(stdout);
    // The others may still need this one's last orders.
    for (const double until = seconds_now() + 1.0; seconds_now() < until; rest(0.01)) session->poll(0.01);
    return 0;
}

struct Ending {
    std::vector<Value> lines;   // of those who came to the end
    std::string remarks;        // what else they printed
    bool failed = false;        // one of the others crashed, hung or gave up
    bool alike = true;          // they hold the same match
};

// Plays it. What the special one makes of it doesn't count, nor does one who takes longer than `patience` seconds.
inline Ending play_all(Plan plan, bool special_counts, double patience = 1e9) {
    Relay relay(0);
    relay.delay_seconds = plan.delay_seconds;
    if (!plan.paced) relay.pace = 1000.0;
    plan.relay = relay.url();
    int code[2], results[2];
    Ending ending;
    if (pipe(code) != 0 || pipe(results) != 0) return ending.failed = true, ending;
    std::vector<pid_t> peers;
    for (int place = 0; place < plan.people; ++place) {
        const pid_t child = fork();
        if (child == 0) {
            dup2(results[1], 1);
            close(results[0]), close(results[1]);
            std::_Exit(play(plan, place, code));
        }
        peers.push_back(child);
    }
    close(results[1]);
    const auto counts = [&](int place) { return special_counts || place != plan.special; };
    const double until = seconds_now() + patience;
    for (size_t left = peers.size(); left > 0;) {
        relay.serve(1);
        for (size_t i = 0; i < peers.size(); ++i) {
            int status = 0;
            if (peers[i] <= 0) continue;
            if (seconds_now() > until) kill(peers[i], SIGKILL);
            if (waitpid(peers[i], &status, WNOHANG) != peers[i]) continue;
            ending.failed |= counts(int(i)) && status != 0;
            peers[i] = 0;
            --left;
        }
    }
    std::string told;
    char part[4096];
    for (ssize_t size; (size = read(results[0], part, sizeof part)) > 0;) told.append(part, size_t(size));
    close(results[0]), close(code[0]), close(code[1]);
    std::string first;
    for (size_t at = 0, end; (end = told.find('\n', at)) != std::string::npos; at = end + 1) {
        const std::string line = told.substr(at, end - at);
        const std::optional<Value> read = parse_json(line);
        if (!read) ending.remarks += line + "\n";
        if (!read || !counts(int((*read)["peer"].integer()))) continue;
        const std::string digest = (*read)["digest"].text();
        if (first.empty()) first = digest;
        ending.alike &= digest == first;
        ending.lines.push_back(*read);
    }
    ending.alike &= !first.empty();
    return ending;
}

}  // namespace Peers
