#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "data/content.h"
#include "ui/data/hud_snapshot.h"

// What happens to the local side, as short notices and as pings on the minimap.
class Notices {
public:
    static constexpr int64_t NOTICE_STEPS = 100;     // a notice is seen so long
    static constexpr int64_t PING_STEPS = 150;       // so long after the last attack
    static constexpr double ALERT_SAME_M = 16.0;     // an attack no farther from a notice's place renews it
    static constexpr double PING_SAME_M = 24.0;      // an attack nearer to a ping renews it
    static constexpr size_t MOST = 4, MOST_PINGS = 8;

    // After every step, and as often as one likes for the same one. What the step refused to the player, or "".
    std::string consume(const Snapshot &now, int32_t player, Vec2 home, const Content &content);

    // Something that no step tells of.
    void tell(std::string text) { push({std::move(text), {}, {}, step + NOTICE_STEPS, ""}); }

    const std::vector<HudNotice> &notices() const { return list; }               // newest first
    const std::vector<HudMinimap::Ping> &pings() const { return alarms; }        // oldest first

private:
    void push(HudNotice notice);
    void count_idle(const Snapshot &now, int32_t player, Vec2 home);
    void tell_shelter(const Buildings &buildings, int32_t player);
    void attacked(const StepEvent &event, std::string subject);
    void ping(Vec2 position);

    std::vector<HudNotice> list;
    std::vector<HudMinimap::Ping> alarms;
    int64_t step = -1;     // whose events were read last
    int32_t last_idle = 0;
};
