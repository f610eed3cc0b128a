#include "net/net_state.h"

#include <optional>
#include <utility>

#include "engine/core/compression.h"
#include "engine/core/state.h"
#include "sim/world.h"

namespace {
constexpr int64_t MOST_BYTES = 96 << 20;  // all columns of the largest match take 52 MB
constexpr size_t MOST_SETTINGS = 4 << 20;  // the map is among them, packed
}  // namespace

NetState::Pack NetState::capture(const Value::Dict &settings, const World &world, const RivalTurn &rivals) {
    Shared match;
    match.settings = Value(settings);
    match.world = world.save();
    for (const RivalTurn::Seat &seat : rivals.seats) match.rivals[seat.player] = seat.rival->save();
    const std::string bytes = save_state(match);
    return {compress(bytes), int64_t(bytes.size())};
}

std::string NetState::unpack(Shared &match, std::string_view data, int64_t size) {
    if (data.empty() || size <= 0 || size > MOST_BYTES) return "no state of a match";
    const std::optional<std::string> bytes = decompress(data, size_t(size));
    if (!bytes || int64_t(bytes->size()) != size) return "damaged on the way";
    if (std::string fault = load_state(match, *bytes, MOST_SETTINGS); !fault.empty()) return fault;
    return match.version == 2 ? "" : "of another version";
}

std::string NetState::restore(World &world, RivalTurn &rivals, std::string_view data, int64_t size, int64_t steps,
                              const std::function<std::unique_ptr<Rival>(int32_t seat)> &make_rival) {
    Shared match;
    if (std::string fault = unpack(match, data, size); !fault.empty()) return fault;

    std::vector<RivalTurn::Seat> seats;
    for (const auto &entry : match.rivals) {
        std::unique_ptr<Rival> rival = entry.key >= 0 && entry.key < world.player_count ? make_rival(entry.key) : nullptr;
        if (!rival) return "has a rival on seat " + std::to_string(entry.key);
        if (std::string fault = rival->restore(entry.value); !fault.empty()) return "rival: " + fault;
        seats.push_back({entry.key, std::move(rival)});
    }
    const int32_t width = world.width, players = world.player_count;
    World fresh = world;
    if (std::string fault = fresh.restore(match.world); !fault.empty()) return fault;
    if (fresh.width != width || fresh.player_count != players) return "of another match";
    if (fresh.step_index != steps) return "of another time";
    world = std::move(fresh);
    rivals.forget();
    rivals.seats = std::move(seats);
    return "";
}
