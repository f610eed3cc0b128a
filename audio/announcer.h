#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "engine/scene/node.h"
#include "sim/snapshot.h"

class SoundPlayer;

// The narrator: one voice that says what matters to the local player. At most one line a step, and never two in a breath.
class Announcer : public Node {
public:
    static constexpr const char *NARRATOR_ROOT = "assets/tolvar/audio/voices/narrator";
    static constexpr double VOICE_DB = -2.0, GAP_SECONDS = 2.5, DEFAULT_COOLDOWN = 4.0;

    struct Line {
        std::string key;
        int priority = 0;
    };

    Announcer();
    // All answer with the path of the line that is said, "" when nothing is.
    std::string say(const std::string &key);
    std::string consume(const Snapshot &now, int32_t local, const Content &content);

    static std::string path_for(std::string_view key);
    static std::string_view refusal_key(std::string_view reason);  // "" when a refusal goes without words
    static Line line_for(const StepEvent &event, const Snapshot &now, int32_t local, const Content &content);
    static double cooldown(std::string_view key);

    double level = 1.0;                // 0 to 1
    std::vector<std::string> spoken;   // every key, in order
    std::function<double()> clock;     // seconds; the machine's by custom
    SoundPlayer &player() const { return *voice; }

private:
    SoundPlayer *voice;
    std::map<std::string, double> next_allowed;
    double quiet_until = -1e9;
    int64_t last_step = -1;
    int32_t idle = 0;
};
