#!/usr/bin/env bash
# A new place on the disc, made from another one: tools/copy_place.sh s13 s14
#
# Its files and what they call each other take the new name. Then change whatever shall be different.

set -eu
[ $# = 2 ] || { echo "Usage: $0 OLD NEW, such as s13 s14"; exit 1; }
old=$1 new=$2
cd "$(dirname "$0")/../demo/gedit"
[ -d "$old" ] || { echo "There is no demo/gedit/$old"; exit 1; }
[ ! -e "$new" ] || { echo "demo/gedit/$new is there already"; exit 1; }

cp -a "$old" "$new"
find "$new" -depth -name "*$old*" | while read -r file; do
    name=$(basename "$file")
    mv "$file" "$(dirname "$file")/${name//$old/$new}"
done
find "$new" -type l | while read -r link; do
    target=$(readlink "$link")
    ln -sfn "${target//$old/$new}" "$link"
done
grep -rlI "$old" "$new" | xargs -r sed -i "s/$old/$new/g"
echo "demo/gedit/$new: begin with its mapinfo.cfg"
