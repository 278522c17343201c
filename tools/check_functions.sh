#!/usr/bin/env bash
# Above each function that scripts call stands its line of demo/*.functions: what it takes, and gives.
set -eu
cd "$(dirname "$0")/.."
listed() { sed -nE 's/^ +([0-9]+ [A-Z][A-Z0-9_]*\()/\1/p' demo/*.functions | sed -E 's/ +#.*//' | sort; }
told() { grep -rhE '^// [0-9]+ [A-Z][A-Z0-9_]*\(' src | cut -c4- | sort; }
diff <(listed) <(told) && exit
echo "These lines of demo/*.functions (<) and comments in src/ (>) differ"
exit 1
