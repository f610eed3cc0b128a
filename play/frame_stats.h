#pragma once
#include <cstdint>
#include <string>
#include <vector>

class Stage;

// Where the time of the last frames went, for the readout of the match and for the performance test.
class FrameStats {
public:
    static constexpr size_t KEEP = 240;

    // Times in milliseconds, the newest last.
    std::vector<float> frame_ms;  // from one frame to the next
    std::vector<float> game_ms;   // the steps themselves
    std::vector<float> think_ms;  // the rivals
    std::vector<float> view_ms;   // the picture
    std::vector<float> hud_ms;    // the interface

    void frame(double seconds, int64_t game_usec, int64_t think_usec, int64_t view_usec, int64_t hud_usec);

    // From now on the making of the pictures is timed, too.
    void measure(Stage &view);

    // The newest frame: times in milliseconds, and what the renderer counted for the last picture.
    struct Sample {
        float frame = 0, game = 0, think = 0, view = 0, hud = 0;
        float gpu = 0, render_cpu = 0;  // of the graphics card and the program; 0 unless they are measured
        int64_t draws = 0, triangles = 0, objects = 0;
        int64_t compiled_draw = 0, compiled_ahead = 0;  // shaders since the start: those for which a picture waited
    };
    Sample sample() const;

    static double mean(const std::vector<float> &values);
    std::string details_text() const;

private:
    Stage *measured = nullptr;
};
