#pragma once
#include <memory>

#include "engine/scene/node.h"
#include "engine/scene/signal.h"
#include "engine/sound/sound.h"

// Plays one sound at a time. It keeps its own time, so that it comes to its end, and tells so, on a silent machine too;
// and a sound that was started before the device was awake is heard from where it has got to.
class SoundPlayer : public Node {
public:
    SoundPlayer();
    ~SoundPlayer() override;

    std::shared_ptr<Sound> sound;
    bool loops = false;

    void play(double from_seconds = 0.0);  // again from there when it already plays
    void stop();
    bool is_playing() const { return playing; }
    double position() const { return at; }  // seconds into the sound
    void set_volume_db(double db);
    double volume_db() const { return volume; }
    void set_pitch(double factor);
    double pitch() const { return pitch_; }
    void set_paused(bool on);

    Signal<> finished;  // by itself, not by stop()

protected:
    void frame(double seconds) override;
    void leaving() override { stop(); }

private:
    struct Voice;  // on the device
    void start_voice();

    std::unique_ptr<Voice> voice;
    bool playing = false, paused = false;
    bool begins = false;  // no frame has passed since play()
    double at = 0.0, volume = 0.0, pitch_ = 1.0;
};
