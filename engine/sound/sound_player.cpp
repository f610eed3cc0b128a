/*
 * Plays a sound through an OpenAL source while keeping a clock of its own. `at` moves on in
 * frame() and decides when the sound ends or starts over; the voice only makes it audible and may
 * be missing. play() starts a voice when sound and device are ready, otherwise frame() does so
 * later, from the time reached. Volume and pitch are kept in the player and handed to each new
 * voice. A streamed voice is fed by refill() in every frame that plays.
 */
#include "engine/sound/sound_player.h"

#include <AL/al.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/sound/decoder.h"
#include "engine/sound/mixer.h"

static ALenum format_of(const Sound &sound) { return sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16; }

// All players of a sound read the same samples.
static ALuint buffer_of(const std::shared_ptr<Sound> &sound) {
    // Nothing is taken out of this map: a sound that was once played whole keeps its samples and
    // its buffer until the program ends.
    static std::map<std::shared_ptr<Sound>, ALuint> buffers;
    ALuint &buffer = buffers[sound];
    if (!buffer) {
        alGenBuffers(1, &buffer);
        alBufferData(buffer, format_of(*sound), sound->samples.data(), ALsizei(sound->samples.size() * 2), sound->rate);
    }
    return buffer;
}

struct SoundPlayer::Voice {
    // Four pieces of 0.35 seconds last about 1.4 seconds at normal pitch.
    static constexpr int QUEUED = 4;
    static constexpr double PIECE = 0.35;  // seconds: a slow frame must not outlast what is queued

    // Stands before `reader` so that it is destroyed after it: the reader points into sound->file.
    std::shared_ptr<Sound> sound;
    bool loops;
    ALuint source = 0;
    ALuint queue[QUEUED] = {};
    std::unique_ptr<Decoder> reader;  // of a streamed sound
    std::vector<int16_t> piece;

    Voice(std::shared_ptr<Sound> from, bool loops, double position) : sound(std::move(from)), loops(loops) {
        alGenSources(1, &source);
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);  // the game sets volumes itself: nothing has a place
        alSourcef(source, AL_MAX_GAIN, 4.0f);            // else nothing gets louder than it was recorded
        if (!sound->is_streamed()) {
            alSourcei(source, AL_BUFFER, ALint(buffer_of(sound)));
            // The device repeats a whole sound by itself; a streamed one is repeated in fill().
            alSourcei(source, AL_LOOPING, loops);
            alSourcef(source, AL_SEC_OFFSET, float(position));
            return;
        }
        reader = Decoder::open(sound->file);
        reader->seek(int64_t(position * sound->rate));
        alGenBuffers(QUEUED, queue);
        for (const ALuint buffer : queue)
            if (fill(buffer)) alSourceQueueBuffers(source, 1, &buffer);
    }
    ~Voice() {
        // Buffers cannot be deleted while a source holds them: hence stop, detach, and only then
        // delete.
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
        alDeleteSources(1, &source);
        if (reader) alDeleteBuffers(QUEUED, queue);
    }
    bool fill(ALuint buffer) {
        const int64_t wanted = int64_t(PIECE * sound->rate);
        piece.resize(size_t(wanted) * size_t(sound->channels));
        int64_t frames = reader->read(piece.data(), wanted);
        // The last piece before the end may be short. Only the read after it finds nothing and
        // starts over.
        if (frames == 0 && loops) {
            reader->seek(0);
            frames = reader->read(piece.data(), wanted);
        }
        if (frames > 0) alBufferData(buffer, format_of(*sound), piece.data(), ALsizei(frames * sound->channels * 2), sound->rate);
        return frames > 0;
    }
    void refill() {
        if (!reader) return;
        ALint done = 0, state = 0;
        alGetSourcei(source, AL_BUFFERS_PROCESSED, &done);
        for (; done > 0; --done) {
            ALuint buffer;
            alSourceUnqueueBuffers(source, 1, &buffer);
            // At the end of a sound that does not loop, the emptied buffers stay out of the queue
            // and the source runs dry.
            if (fill(buffer)) alSourceQueueBuffers(source, 1, &buffer);
        }
        ALint queued = 0;
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        alGetSourcei(source, AL_BUFFERS_QUEUED, &queued);
        if (state == AL_STOPPED && queued > 0) alSourcePlay(source);  // a very slow frame let it run dry
    }
};

SoundPlayer::SoundPlayer() = default;
SoundPlayer::~SoundPlayer() = default;

void SoundPlayer::play(double from_seconds) {
    voice.reset();
    // Asking may read the file on the spot, so `frames` counts only after this.
    const bool is_late = sound && sound->is_awaited();
    playing = sound && (is_late ? loops : sound->frames > 0);  // a single cry that comes too late would be wrong
    paused = false;
    at = from_seconds;
    begins = true;
    if (playing && !is_late && Mixer::is_awake()) start_voice();
}

void SoundPlayer::stop() {
    voice.reset();
    playing = false;
}

void SoundPlayer::start_voice() {
    voice = std::make_unique<Voice>(sound, loops, at);
    // A new source has default gain and pitch: both are set before it is heard.
    set_volume_db(volume);
    set_pitch(pitch_);
    alSourcePlay(voice->source);
}

void SoundPlayer::set_volume_db(double db) {
    volume = db;
    // -6 dB gives a gain of about 0.5; from -79.5 dB down it is silence.
    if (voice) alSourcef(voice->source, AL_GAIN, db <= -79.5 ? 0.0f : float(std::pow(10.0, db / 20)));
}

void SoundPlayer::set_pitch(double factor) {
    // Never 0 or less, so the clock in frame() keeps moving forward.
    pitch_ = std::max(0.01, factor);
    if (voice) alSourcef(voice->source, AL_PITCH, float(pitch_));
}

void SoundPlayer::set_paused(bool on) {
    if (paused == on) return;
    paused = on;
    if (voice) (paused ? alSourcePause : alSourcePlay)(voice->source);
}

void SoundPlayer::frame(double seconds) {
    if (!playing || paused) return;
    // The clock stands while the file is on its way, so nothing of the loop is skipped.
    if (sound && sound->is_awaited()) return;
    if (!sound || sound->frames == 0) return stop();  // taken away while it played
    if (std::exchange(begins, false)) seconds = 0.0;  // that time had passed before it began: after a slow frame it would be over
    // At pitch 2, half a second moves on by one second of sound.
    at += seconds * pitch_;
    const double length = sound->seconds();
    if (at >= length) {
        if (!loops) {
            // Stopped before the signal, so that a listener may call play() again; nothing may
            // touch the state after it.
            stop();
            finished.emit();
            return;
        }
        // A sound of 3 seconds that has got to 7.5 goes on at 1.5.
        at = std::fmod(at, length);
    }
    if (!voice && Mixer::is_awake()) start_voice();
    if (voice) voice->refill();
}
