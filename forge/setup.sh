#!/bin/sh
# What making the art needs besides the game's own tools: Blender with Debian's numpy, scipy and zstandard, cairo and Pillow for pictures.
set -eu
. "$(dirname "$0")/../tools/install.sh"
install_missing blender python3-numpy python3-scipy python3-cairo python3-pil python3-zstandard
