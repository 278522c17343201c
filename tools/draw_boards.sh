#!/usr/bin/env bash
# For makers: draws the pieces and the people of the towns from Tavoraki on, as the boards in the menus show them, from
# their models. Run it after these have changed. Needs imagemagick and pngquant.
set -eu
cd "$(dirname "$0")/.."
. tools/prepare.sh
build release game_runs
rm -f build/pictures/piece_* build/pictures/person_*
build/release/game_runs --gtest_also_run_disabled_tests --gtest_filter='Boards.*' >/dev/null
boards=demo/commenu/a_usa

# cut_out PICTURE: with its mask as opacity, and a dark outline
cut_out() {
    convert "$1.png" "$1_mask.png" -alpha off -compose CopyOpacity -composite -modulate 118,108 \
        \( +clone -channel A -morphology Dilate Disk:1 +channel -fill '#241a30' -colorize 100 \) +swap \
        -compose Over -composite "$1.png"
}

# put PICTURE X Y: into the sheet, in place of what was there
sheet=build/pictures/board.png
put() {
    cut_out "$1"
    convert $sheet "$1.png" -geometry "+$2+$3" -compose Copy -composite $sheet
}

# save TOWN NAME
save() {
    local out=$boards/a$(($1 + 1)).pak/a$(($1 + 1)).img/$2.png
    rm -f "$out"
    pngquant --speed 1 --output "$out" 256 $sheet
}

for town in 1 2 3 4; do
    # The frames of all boards, without Brellin's pieces
    convert $boards/a1.pak/a1.img/sozai.png -alpha set -region 252x512+260+0 -alpha transparent +region $sheet
    for kind in $(seq 0 17); do
        piece=build/pictures/piece_${town}_$kind
        if [ -f "$piece.png" ]; then put "$piece" $((260 + 84 * (kind / 6))) $((84 * (kind % 6))); fi
    done
    save $town sozai
    # Whoever isn't there is a shape, like Brellin's seventh
    convert $boards/a1.pak/a1.img/obperson.png -alpha set $sheet
    convert $boards/a1.pak/a1.img/obperson.png -crop 36x36+216+0 +repage build/pictures/nobody.png
    for number in $(seq 0 27); do
        person=build/pictures/person_${town}_$number x=$((36 * (number % 7))) y=$((36 * (number / 7)))
        if [ -f "$person.png" ]; then
            put "$person" $x $y
        else
            convert $sheet build/pictures/nobody.png -geometry +$x+$y -compose Copy -composite $sheet
        fi
    done
    save $town obperson
done
