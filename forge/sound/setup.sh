#!/bin/sh
# What making the sounds needs: a synthesiser and its SoundFont (330 MB), voices, Praat to bend them, encoders.
set -eu
packages="python3-numpy python3-scipy python3-matplotlib fluidsynth musescore-general-soundfont-lossless ffmpeg lame vorbis-tools
    flite festival festvox-us-slt-hts festlex-cmu festlex-poslex praat"
# shellcheck disable=SC2086
dpkg -s $packages > /dev/null 2>&1 && exit
as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}
as_root apt-get -q -o DPkg::Lock::Timeout=600 update
# shellcheck disable=SC2086
as_root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600 install -y --no-install-recommends $packages
