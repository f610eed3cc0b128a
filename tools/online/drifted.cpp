// Names the parts in which the matches of people who played together differ. When they drift apart, each program writes a
// report into its user's folder; give those of the same turn, one a seat:
//
//   drifted ~/.local/share/velkorin/desync/*-turn650-*.desync
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "data/content.h"
#include "engine/core/files.h"
#include "engine/core/state.h"
#include "net/net_state.h"
#include "net/wire.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/match_parameters.h"

namespace {

struct Peer {
    Value report;
    std::unique_ptr<World> world;
    RivalTurn rivals;

    std::string read(const std::string &path);
    void catch_up(int64_t step, const Value::List &turns);
};

std::string Peer::read(const std::string &path) {
    const std::optional<std::string> bytes = read_file(path);
    if (!bytes) return "can't be read";
    if (std::string fault = load_state(report, *bytes, size_t(1) << 30); !fault.empty()) return fault;
    const std::string state = Wire::bytes(report.dict(), "state");
    const int64_t size = report["state_size"].integer();
    if (size == 0) return "was written in the middle of a step and holds no match";

    NetState::Shared match;
    if (std::string fault = NetState::unpack(match, state, size); !fault.empty()) return fault;
    const std::shared_ptr<const Content> &content = Content::shipped();
    const MatchSettings settings = MatchParameters::settings(match.settings.dict(), content->ages().count());
    NewMatch made = create_match(settings, content);
    if (!made.ok()) return std::string(made.reason);
    world = std::move(made.world);
    rivals.channel = {world.get(), [this](int32_t player, const Command &command) { return world->order(player, command); }};
    if (std::string fault = world->restore(match.world); !fault.empty()) return fault;
    return NetState::restore(*world, rivals, state, size, world->step_index, [&](int32_t player) {
        for (const RivalSeat &seat : rival_seats(settings))
            if (seat.player == player) return make_rival(seat, content);
        RivalSeat heir;  // of somebody who has left
        heir.player = player;
        heir.level = "standard";
        return make_rival(heir, content);
    });
}

// Reports of one turn are some steps apart, and then everything that moves would differ.
void Peer::catch_up(int64_t step, const Value::List &turns) {
    while (world->step_index < step) {
        for (const Value &turn : turns)
            if (turn["turn"].integer() == world->step_index)
                for (const Value &order : turn["orders"].list()) world->order(int32_t(turn["seat"].integer()), Command::parse(order));
        world->step();
        rivals.begin(world->snapshot());
        rivals.think([] { return false; });
    }
}

}  // namespace

int main(int count, char **arguments) {
    if (count < 3) return std::fprintf(stderr, "drifted ONE.desync ANOTHER.desync ...\n"), 2;
    std::vector<Peer> peers(size_t(count) - 1);
    for (size_t i = 0; i < peers.size(); ++i) {
        const std::string fault = peers[i].read(arguments[i + 1]);
        if (!fault.empty()) return std::fprintf(stderr, "%s: %s\n", arguments[i + 1], fault.c_str()), 1;
        const Value &report = peers[i].report;
        std::printf("seat %lld: step %lld, %s %s\n", (long long)report["seat"].integer(), (long long)peers[i].world->step_index,
                    report["os"].text().c_str(), report["arch"].text().c_str());
    }
    const Peer &last = *std::max_element(peers.begin(), peers.end(),
                                         [](const Peer &a, const Peer &b) { return a.world->step_index < b.world->step_index; });
    std::vector<std::vector<World::Part>> parts;
    for (Peer &peer : peers) {
        peer.catch_up(last.world->step_index, last.report["orders"].list());
        parts.push_back(peer.world->state_parts());
    }
    for (size_t i = 0; i < parts[0].size(); ++i)
        if (std::any_of(parts.begin(), parts.end(), [&](const auto &other) { return other[i].digest != parts[0][i].digest; }))
            std::printf("%s differs\n", parts[0][i].name.c_str());
}
