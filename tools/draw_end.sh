#!/usr/bin/env bash
# For makers: draws the five towns at dusk from their models, as the end of the story shows them, first dark and then lit.
# Run it after a town has changed. Needs imagemagick and pngquant.
set -eu
cd "$(dirname "$0")/.."
. tools/prepare.sh
build release game_runs
rm -f build/pictures/dusk_*
build/release/game_runs --gtest_also_run_disabled_tests --gtest_filter='Boards.*Dusk' >/dev/null

# save TOWN NAME ARGUMENTS...: what convert makes of these, as the game loads it
save() {
    local out=demo/gedit/s30/town$1.pak/town$1.img/$2.png
    mkdir -p "$(dirname "$out")"
    convert "${@:3}" -resize '512x256!' png24:build/pictures/dusk.png
    rm -f "$out"
    pngquant --speed 1 --output "$out" 256 build/pictures/dusk.png
}

for town in 0 1 2 3; do
    dark=build/pictures/dusk_${town}_dark.png
    lit=build/pictures/dusk_${town}_lit.png
    light=build/pictures/dusk_light.png
    convert "$lit" "$dark" -compose MinusSrc -composite $light
    convert "$dark" -brightness-contrast -4x16 "$dark"
    save $town dark "$dark"
    save $town lit "$dark" $light -compose Plus -composite \( $light -blur 0x12 -evaluate multiply 1.8 \) \
        -compose Screen -composite
done
# Rorezo is lit by its stove: somebody opens its door.
save 4 dark build/pictures/dusk_4_lit.png -fill '#5a4a86' -tint 60 -evaluate multiply 0.5
save 4 lit build/pictures/dusk_4_lit.png -brightness-contrast 6x6
