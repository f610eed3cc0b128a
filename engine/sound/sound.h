#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A sound file: Ogg Vorbis, MP3 or WAV. Short ones are decoded whole, long ones piece by piece while they play.
class Sound {
public:
    // The same object for the same path. Null when there is no such file or it is no sound.
    static std::shared_ptr<Sound> load(const std::string &path);
    // A little of what `load` will take, for frames with time to spare. True when nothing is left to do.
    static bool read_ahead(const std::string &path);
    // In a page its file may still be on its way. Until then the sound is empty; asking reads it as soon as it can.
    bool is_awaited();

    int channels = 0, rate = 0;
    int64_t frames = 0;             // samples of one channel
    double seconds() const { return rate > 0 ? double(frames) / rate : 0.0; }
    bool is_streamed() const { return samples.empty(); }

    std::vector<int16_t> samples;   // channels side by side; empty when streamed
    std::string file;               // the packed bytes of a streamed one

private:
    void read(std::string bytes);
    std::string awaited;            // path
};
