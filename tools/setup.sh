#!/bin/sh
# Prepares a fresh Debian 12 machine, as root or with sudo: packages, and the sources of the libraries that the page
# needs compiled. Safe to run again; with nothing to do it takes a fraction of a second.
set -eu
cd "$(dirname "$0")/.."
sources=/usr/src/velkorin  # shared by all checkouts on this machine

packages="g++ cmake ninja-build ccache pkg-config dpkg-dev git ca-certificates emscripten chromium
    libsdl2-dev libgles-dev libegl-dev libgl1-mesa-dri libegl-mesa0 libopenal-dev libfreetype-dev libzstd-dev
    libstb-dev nlohmann-json3-dev libgtest-dev"
command -v npm > /dev/null || packages="$packages nodejs npm"  # keep a newer node

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}
apt_get() {
    as_root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600 "$@"
}

if ! dpkg -s $packages > /dev/null 2>&1; then
    apt_get update
    apt_get install -y --no-install-recommends $packages
fi

if [ ! -d $sources ]; then
    list=/etc/apt/sources.list.d/sources-too  # Debian offers sources only to those who ask
    if [ -f /etc/apt/sources.list.d/debian.sources ]; then
        sed 's/^Types: deb$/Types: deb-src/' /etc/apt/sources.list.d/debian.sources | as_root tee $list.sources > /dev/null
    else
        sed -n 's/^deb /deb-src /p' /etc/apt/sources.list | as_root tee $list.list > /dev/null
    fi
    apt_get update
    new=$(mktemp -d)
    (cd "$new" && apt-get source -q libsdl2 freetype libzstd && rm ./*.dsc ./*.tar.*)
    mv "$new"/libsdl2-* "$new/sdl2"
    mv "$new"/freetype-* "$new/freetype"
    mv "$new"/libzstd-* "$new/zstd"
    chmod 755 "$new"
    as_root mv "$new" $sources
fi

[ -d node_modules/playwright-core ] || npm install --no-audit --no-fund
