#pragma once
#include <cstdint>
#include <memory>
#include <string>

// Reads a packed sound piece by piece.
class Decoder {
public:
    // Ogg Vorbis or MP3, whatever the file's name says; null for anything else. The file has to outlive it.
    static std::unique_ptr<Decoder> open(const std::string &file);
    virtual ~Decoder() = default;

    int channels = 0, rate = 0;  // channels: 1 or 2
    int64_t frames = 0;          // samples of one channel

    virtual int64_t read(int16_t *to, int64_t frames) = 0;  // how many there were; 0 at the end
    virtual void seek(int64_t frame) = 0;
};
