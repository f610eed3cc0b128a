/*
 * Opens the sound device at most once and closes it when the program exits. `tried` bars a second
 * attempt, also after a failure, and `awake` tells whether there is a context to talk to.
 */
#include "engine/sound/mixer.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <cstdlib>

#include "engine/core/check.h"

static bool tried = false, awake = false, muted = false;
static ALCdevice *device = nullptr;
static ALCcontext *context = nullptr;

static void close_device() {
    // The context must be let go before it is destroyed, and destroyed before its device closes.
    awake = false;
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}

void Mixer::wake() {
    if (tried) return;
    tried = true;
    device = alcOpenDevice(nullptr);
    context = device ? alcCreateContext(device, nullptr) : nullptr;
    if (!context) return warn("No sound device: the game stays silent");
    alcMakeContextCurrent(context);
    awake = true;
    std::atexit(close_device);
    // Muting chosen before the device was open was only stored; it takes effect here.
    set_muted(muted);
}

bool Mixer::is_awake() { return awake; }
bool Mixer::is_muted() { return muted; }
void Mixer::set_headless() { tried = true; }

void Mixer::set_muted(bool on) {
    muted = on;
    if (awake) alListenerf(AL_GAIN, muted ? 0.0f : 1.0f);
}

void Mixer::set_halted(bool on) {
    if (!awake) return;
    const auto call = reinterpret_cast<void (*)(ALCdevice *)>(alcGetProcAddress(device, on ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"));
    if (call) call(device);
}
