#!/bin/sh
# What making the art needs besides the game's own tools: Blender with Debian's numpy, scipy and zstandard, cairo and Pillow for pictures.
set -eu
as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}
apt_get() {
    as_root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600 "$@"
}
dpkg -s blender python3-numpy python3-scipy python3-cairo python3-pil python3-zstandard > /dev/null 2>&1 && exit
apt_get update
apt_get install -y --no-install-recommends blender python3-numpy python3-scipy python3-cairo python3-pil python3-zstandard
