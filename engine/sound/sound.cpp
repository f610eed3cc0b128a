/*
 * Loads sounds by path into a map, so that whoever asks for a path shares one object; a path that
 * failed stays there as null. Short sounds become samples, long packed ones keep their bytes for a
 * decoder to stream. read_ahead() spreads the decoding of one short sound over several calls, and
 * load() finishes it at once when it is wanted sooner.
 */
#include "engine/sound/sound.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <utility>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "engine/sound/decoder.h"

static constexpr double WHOLE_BELOW = 12.0;  // seconds: a minute of music would take 10 MB

static bool read_packed(Sound &sound, std::string file) {
    const std::unique_ptr<Decoder> decoder = Decoder::open(file);
    if (!decoder) return false;
    sound.channels = decoder->channels;
    sound.rate = decoder->rate;
    sound.frames = decoder->frames;
    if (sound.seconds() < WHOLE_BELOW) {
        sound.samples.resize(size_t(sound.frames) * size_t(sound.channels));
        sound.frames = decoder->read(sound.samples.data(), sound.frames);
        // Fewer frames may come than were announced: this drops the silent rest.
        sound.samples.resize(size_t(sound.frames) * size_t(sound.channels));
    } else {
        // The decoder points into these bytes, so they may move only after its last read.
        sound.file = std::move(file);
    }
    return sound.frames > 0;
}

// PCM of 16 bits, as our own tools write it.
static bool read_wav(Sound &sound, const std::string &file) {
    // Beyond the end of the file a number reads as 0, so a cut format chunk fails the checks
    // below.
    const auto number = [&](size_t at, size_t bytes) {
        uint32_t value = 0;
        if (at + bytes <= file.size()) std::memcpy(&value, file.data() + at, bytes);
        return value;
    };
    if (!file.starts_with("RIFF") || file.compare(8, 4, "WAVE") != 0) return false;
    // A chunk is 8 bytes of name and length, then its body padded to an even size: a body of 5
    // bytes moves on by 14.
    for (size_t at = 12, length; at + 8 <= file.size(); at += 8 + length + length % 2) {
        length = std::min<size_t>(number(at + 4, 4), file.size() - at - 8);
        if (file.compare(at, 4, "fmt ") == 0) {
            if (number(at + 8, 2) != 1 || number(at + 22, 2) != 16) return false;
            sound.channels = int(number(at + 10, 2));
            sound.rate = int(number(at + 12, 4));
        }
        if (file.compare(at, 4, "data") != 0) continue;
        // Also turns away data that comes before its format, as `channels` is still 0 then.
        if (sound.channels < 1 || sound.channels > 2 || sound.rate <= 0) return false;
        // Whole frames only: 11 bytes of stereo hold 5 samples, of which 4 are kept.
        const size_t there = length / 2 / size_t(sound.channels) * size_t(sound.channels);
        sound.samples.resize(there);
        std::memcpy(sound.samples.data(), file.data() + at + 8, there * 2);
        sound.frames = int64_t(there) / sound.channels;
        return there > 0;
    }
    return false;
}

void Sound::read(std::string bytes) {
    const bool is_wav = bytes.starts_with("RIFF");
    if (!(is_wav ? read_wav(*this, bytes) : read_packed(*this, std::move(bytes)))) frames = 0;
}

static std::map<std::string, std::shared_ptr<Sound>> sounds;  // by path

// The short one that is being read ahead.
static struct Ahead {
    std::string path, file;
    std::unique_ptr<Decoder> decoder;
    std::shared_ptr<Sound> sound;
    int64_t done = 0;  // frames
} ahead;

bool Sound::read_ahead(const std::string &path) {
    constexpr int64_t PIECE = 8192;  // a millisecond in the page
    if (sounds.contains(path)) return true;
    if (ahead.path != path) {
        ahead = {};
        // The decoder reads from ahead.file itself, so this string has to stay untouched as long
        // as the decoder is in use.
        ahead.file = read_resource(path).value_or("");
        ahead.decoder = Decoder::open(ahead.file);
        // ahead.path is still empty here, so load() does not come back to this function.
        if (!ahead.decoder || double(ahead.decoder->frames) >= WHOLE_BELOW * ahead.decoder->rate) return load(path), true;
        ahead.path = path;
        ahead.sound = std::make_shared<Sound>();
        ahead.sound->channels = ahead.decoder->channels;
        ahead.sound->rate = ahead.decoder->rate;
        ahead.sound->samples.resize(size_t(ahead.decoder->frames) * size_t(ahead.decoder->channels));
        return false;
    }
    // 20000 frames take pieces of 8192, 8192 and 3616: with the call that opened the file, the
    // fourth call returns true.
    const int64_t wanted = std::min(PIECE, ahead.decoder->frames - ahead.done);
    const int64_t found = ahead.decoder->read(ahead.sound->samples.data() + ahead.done * ahead.sound->channels, wanted);
    ahead.done += found;
    if (found > 0 && ahead.done < ahead.decoder->frames) return false;
    ahead.sound->frames = ahead.done;
    ahead.sound->samples.resize(size_t(ahead.done) * size_t(ahead.sound->channels));
    sounds[path] = ahead.done > 0 ? ahead.sound : nullptr;
    ahead = {};
    return true;
}

std::shared_ptr<Sound> Sound::load(const std::string &path) {
    // The last read_ahead() clears ahead.path, which ends the loop, and leaves the result in the
    // map.
    while (ahead.path == path && !read_ahead(path)) {}
    const auto known = sounds.find(path);
    if (known != sounds.end()) return known->second;
    auto sound = std::make_shared<Sound>();
    if (std::optional<std::string> file = read_resource(path)) {
        sound->read(std::move(*file));
        if (sound->frames == 0) warn("Not a sound: " + path);
    } else if (Portions::is_coming(path)) sound->awaited = path;
    if (sound->frames == 0 && sound->awaited.empty()) sound = nullptr;
    return sounds[path] = sound;
}

bool Sound::is_awaited() {
    // `awaited` is emptied before reading, so the file is tried once, whether or not it turns out
    // to be a sound.
    if (!awaited.empty() && !Portions::is_coming(awaited)) read(read_resource(std::exchange(awaited, "")).value_or(""));
    return !awaited.empty();
}
