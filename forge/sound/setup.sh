#!/bin/sh
# What making the sounds needs: a synthesiser and its SoundFont (330 MB), voices, Praat to bend them, encoders.
set -eu
. "$(dirname "$0")/../../tools/install.sh"
install_missing python3-numpy python3-scipy python3-matplotlib fluidsynth musescore-general-soundfont-lossless ffmpeg lame vorbis-tools \
    flite festival festvox-us-slt-hts festlex-cmu festlex-poslex praat
