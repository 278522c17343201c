#!/usr/bin/env bash
# For makers: draws the pieces of the towns from Tavoraki on, as the boards in the menus show them, from their models.
# Run it after houses have changed. Needs imagemagick and pngquant.
set -eu
cd "$(dirname "$0")/.."
. tools/prepare.sh
build release game_runs
build/release/game_runs --gtest_also_run_disabled_tests --gtest_filter='*PicturesOfPieces' >/dev/null
boards=demo/commenu/a_usa
for town in 1 2 3 4; do
    sheet=build/pictures/board.png
    # The frames of all boards, without Brellin's pieces
    convert $boards/a1.pak/a1.img/sozai.png -alpha set -region 252x512+260+0 -alpha transparent +region $sheet
    for kind in $(seq 0 17); do
        piece=build/pictures/piece_${town}_$kind
        [ -f "$piece.png" ] || continue
        convert "$piece.png" "${piece}_mask.png" -alpha off -compose CopyOpacity -composite -modulate 118,108 \
            \( +clone -channel A -morphology Dilate Disk:1 +channel -fill '#241a30' -colorize 100 \) +swap \
            -compose Over -composite "$piece.png"
        convert $sheet "$piece.png" -geometry +$((260 + 84 * (kind / 6)))+$((84 * (kind % 6))) -compose Over -composite $sheet
    done
    out=$boards/a$((town + 1)).pak/a$((town + 1)).img/sozai.png
    rm -f $out
    pngquant --speed 1 --output $out 256 $sheet
done
