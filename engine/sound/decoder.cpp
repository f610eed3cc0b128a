/*
 * Turns Ogg Vorbis or MP3 bytes held in memory into interleaved 16-bit samples behind one
 * interface. Decoder::open chooses by the first four bytes and builds the decoder. A constructor
 * that fails leaves `frames` and `rate` at 0, and open() then returns null, so read() and seek()
 * are not reached without a working reader. Both decoders read the caller's string in place.
 */
#include "engine/sound/decoder.h"

#include <mpg123.h>

#include <algorithm>
#include <cstring>
#define STB_VORBIS_HEADER_ONLY
#include <stb/stb_vorbis.h>

namespace {

class VorbisDecoder final : public Decoder {
public:
    explicit VorbisDecoder(const std::string &file)
        : reader(stb_vorbis_open_memory(reinterpret_cast<const uint8_t *>(file.data()), int(file.size()), nullptr, nullptr)) {
        if (!reader) return;
        const stb_vorbis_info info = stb_vorbis_get_info(reader);
        // stb_vorbis mixes down to the number of channels that read() asks for: a file with six
        // comes out as stereo.
        channels = info.channels > 1 ? 2 : 1;
        rate = int(info.sample_rate);
        frames = stb_vorbis_stream_length_in_samples(reader);
    }
    ~VorbisDecoder() override { stb_vorbis_close(reader); }
    int64_t read(int16_t *to, int64_t wanted) override {
        // The room is given in single samples, but the result counts frames: 1000 stereo frames
        // are asked for as 2000.
        return stb_vorbis_get_samples_short_interleaved(reader, channels, to, int(wanted) * channels);
    }
    void seek(int64_t frame) override { stb_vorbis_seek(reader, unsigned(frame)); }

private:
    stb_vorbis *reader;
};

class Mp3Decoder final : public Decoder {
public:
    explicit Mp3Decoder(const std::string &file) : file(file) {
        // Static, so the library starts up once, with the first MP3.
        static const int READY = mpg123_init();
        reader = READY == MPG123_OK ? mpg123_new(nullptr, nullptr) : nullptr;
        if (!reader) return;
        mpg123_param(reader, MPG123_ADD_FLAGS, MPG123_QUIET, 0.0);
        // Forbids every output format; the loop then allows 16-bit samples alone, at all rates.
        // Otherwise the library could choose an encoding that read() would take for something
        // else.
        mpg123_format_none(reader);
        const long *rates;
        size_t count;
        mpg123_rates(&rates, &count);
        for (size_t i = 0; i < count; ++i) mpg123_format(reader, rates[i], MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16);
        mpg123_replace_reader_handle(reader, read_bytes, seek_byte, nullptr);
        long hertz;
        int encoding;
        // The scan goes through the whole file, so that the length below is exact and not an
        // estimate.
        const bool sound = mpg123_open_handle(reader, this) == MPG123_OK && mpg123_scan(reader) == MPG123_OK &&
                           mpg123_getformat(reader, &hertz, &channels, &encoding) == MPG123_OK;
        if (!sound) return;
        rate = int(hertz);
        // An error comes as a negative number, which open() turns away.
        frames = int64_t(mpg123_length(reader));
    }
    ~Mp3Decoder() override { mpg123_delete(reader); }
    int64_t read(int16_t *to, int64_t wanted) override {
        const size_t frame = size_t(channels) * 2;
        size_t done = 0;
        mpg123_read(reader, reinterpret_cast<unsigned char *>(to), size_t(wanted) * frame, &done);
        return int64_t(done / frame);
    }
    void seek(int64_t frame) override { mpg123_seek(reader, off_t(frame), SEEK_SET); }

private:
    static ssize_t read_bytes(void *self, void *to, size_t wanted) {
        Mp3Decoder &d = *static_cast<Mp3Decoder *>(self);
        // seek_byte() keeps `at` within the file, so this subtraction cannot wrap around.
        const size_t there = std::min(wanted, d.file.size() - d.at);
        std::memcpy(to, d.file.data() + d.at, there);
        d.at += there;
        return ssize_t(there);
    }
    static off_t seek_byte(void *self, off_t to, int from) {
        Mp3Decoder &d = *static_cast<Mp3Decoder *>(self);
        // With 1000 bytes, -128 from the end leads to 872.
        const off_t size = off_t(d.file.size()), start = from == SEEK_SET ? 0 : from == SEEK_CUR ? off_t(d.at) : size;
        d.at = size_t(std::clamp(off_t(start + to), off_t(0), size));
        return off_t(d.at);
    }

    const std::string &file;
    size_t at = 0;
    mpg123_handle *reader = nullptr;
};

}  // namespace

std::unique_ptr<Decoder> Decoder::open(const std::string &file) {
    std::unique_ptr<Decoder> made;
    if (file.starts_with("OggS")) made = std::make_unique<VorbisDecoder>(file);
    else made = std::make_unique<Mp3Decoder>(file);
    if (made->frames <= 0 || made->rate <= 0) return nullptr;
    return made;
}
