// Several programs that meet in a room and play a match, each with a rival in its person's place, and a relay between
// them. Prints a line for each peer; ends with an error when they didn't end alike.
//
//   friends --people=2 --sides=2 --minutes=30            as fast as they can
//   friends --people=4 --sides=8 --minutes=5 --delay=150 --paced     in real time, 300 ms away from each other
//   friends --people=3 --minutes=5 --kill=600            the last one is killed at that step
//   friends --minutes=5 --spoil=600                      the last one's match is changed by hand at that step
#include "peers.h"
#include "player/launch.h"

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    Peers::Plan plan;
    Value::Dict &given = plan.settings = Launch::requested_parameters();
    plan.people = Launch::number(given, "people", 2);
    plan.sides = Launch::number(given, "sides", 0);
    plan.minutes = given.contains("minutes") ? std::atof(given.find("minutes")->text().c_str()) : 5.0;
    plan.delay_seconds = Launch::number(given, "delay", 0) / 1000.0;
    plan.paced = Launch::has_flag("--paced");
    const int kill_at = Launch::number(given, "kill", -1), spoil_at = Launch::number(given, "spoil", -1);
    for (const char *own : {"people", "kill", "spoil", "minutes", "delay"}) given.erase(own);
    plan.special = plan.people - 1;
    plan.deed = [&, spoilt = false](Match &match, NetSession &) mutable {
        if (kill_at >= 0 && match.current->step >= kill_at) kill(getpid(), SIGKILL);
        if (spoilt || spoil_at < 0 || match.current->step < spoil_at || match.active) return;
        const auto someone = std::find(match.world->alive.begin(), match.world->alive.end(), 1) - match.world->alive.begin();
        match.world->health[size_t(someone)] /= 2;
        spoilt = true;
    };
    const Peers::Ending ending = Peers::play_all(plan, kill_at < 0);
    std::printf("%s", ending.remarks.c_str());
    for (const Value &line : ending.lines) std::printf("%s\n", write_json(line).c_str());
    const bool well = ending.alike && !ending.failed;
    std::printf(well ? "They ended alike.\n" : "They didn't end alike.\n");
    return well ? 0 : 1;
}
