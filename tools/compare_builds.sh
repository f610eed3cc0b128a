#!/bin/bash
# Runs the same programs natively and as WebAssembly: all that they print must be equal, to the last bit.
set -euo pipefail
cd "$(dirname "$0")/.."

for preset in release page; do
    cmake --build --preset $preset --target sweep mapdump battle town simrun tournament
done

compare() {
    # A match's last line tells how long it took.
    build/release/tools/"$@" | sed '/"kind": *"end"/d' > build/native.txt
    node build/page/tools/"$1".js "${@:2}" | sed '/"kind": *"end"/d' > build/page.txt
    if ! diff --side-by-side --suppress-common-lines --width 200 build/native.txt build/page.txt | head -5 >&2; then
        echo "$*: the desktop (left) and the page (right) part here" >&2
        exit 1
    fi
    printf '%s\n    desktop %s\n    page    %s\n' "$*" "$(tail -n 1 build/native.txt)" "$(tail -n 1 build/page.txt)"
}

compare sweep
compare mapdump --digests
compare mapdump --digests --map_version=1
compare battle --digest
compare town --digests --steps=100
for scenario in tests/scenarios/*.json; do
    compare simrun "$scenario"
done
compare tournament --digest --minutes=20 --seeds=1-2 --map=continental,islands
