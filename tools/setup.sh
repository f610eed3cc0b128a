#!/bin/sh
# Prepares a Debian 12 machine, as root or with sudo. "tools/setup.sh page" also brings what the page in the browser
# needs. Safe to run again: with nothing to do it takes a moment.
set -eu
cd "$(dirname "$0")/.."
. tools/install.sh

install_missing g++ cmake ninja-build ccache pkg-config libgtest-dev nlohmann-json3-dev libzstd-dev libstb-dev \
    libsdl2-dev libgles-dev libegl-dev libgl1-mesa-dri libegl-mesa0 libopenal-dev libmpg123-dev libfreetype-dev libwebp-dev \
    libwebsockets-dev \
    python3-numpy python3-zstandard python3-pil  # these check the art
[ "${1:-}" = page ] || exit 0

install_missing emscripten chromium dpkg-dev ca-certificates
command -v npm > /dev/null || install_missing nodejs npm  # a newer node is as good
[ -d node_modules/playwright-core ] || npm install --no-audit --no-fund --no-package-lock

# The page has SDL2, FreeType, Zstandard, WebP and mpg123 compiled from Debian's sources. All checkouts on a machine share them.
sources=/usr/src/velkorin
[ -d $sources/mpg123 ] && exit
list=/etc/apt/sources.list.d/sources-too  # Debian offers sources only to those who ask
if [ -f /etc/apt/sources.list.d/debian.sources ]; then
    sed 's/^Types: deb$/Types: deb-src/' /etc/apt/sources.list.d/debian.sources | as_root tee $list.sources > /dev/null
else
    sed -n 's/^deb /deb-src /p' /etc/apt/sources.list | as_root tee $list.list > /dev/null
fi
apt_get update
new=$(mktemp -d)
(cd "$new" && apt-get source -q libsdl2 freetype libzstd libwebp && rm ./*.dsc ./*.tar.*)
for name in libsdl2:sdl2 freetype:freetype libzstd:zstd libwebp:webp; do
    mv "$new/${name%:*}"-* "$new/${name#*:}"
done
# Not every mirror keeps the signature that belongs to mpg123's archive; apt has checked the archive itself.
(
    cd "$new"
    apt-get source -q --download-only mpg123 || touch "$(sed -n 's/.* \(mpg123.*\.asc\)$/\1/p' mpg123_*.dsc | head -1)"
    dpkg-source --no-check -x mpg123_*.dsc mpg123
    rm ./mpg123_*
)
chmod 755 "$new"
as_root rm -rf $sources  # of an earlier version
as_root mv "$new" $sources
