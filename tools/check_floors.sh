#!/usr/bin/env bash
# A folder of src/ uses only itself and the folders before it in this list: no include points upward. And no random
# numbers but the game's own.
set -eu
cd "$(dirname "$0")/../src"
floors="platform core graphics party sound actors script menu event save screens battle monster fishing town dungeon game"
below=""
wrong=0
for folder in $floors; do
    below="${below:+$below|}$folder"
    [ -d "$folder" ] || continue
    if grep -rnE '#include "[a-z_]+/' "$folder" | grep -vE "#include \"($below)/"; then wrong=1; fi
done
unknown=$(ls -d */ | tr -d / | grep -vxE "$below" || true)
[ -z "$unknown" ] || { echo "Which floor is src/$unknown?"; wrong=1; }
[ $wrong = 0 ] || echo "These includes point upward: see the order of folders in ARCHITECTURE.md"
# Floors and monsters follow from the game's own numbers alone: GameRand() and its like, core/numbers.h.
if grep -rnE '(^|[^A-Za-z0-9_.>])(std::)?(s?rand|rand_r|drand48)\(' . ../overlays; then
    wrong=1
    echo "These draw the host's random numbers"
fi
exit $wrong
