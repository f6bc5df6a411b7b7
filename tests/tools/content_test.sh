#!/bin/bash
# content_test.sh TOOLS: checks that make_content, from the folder TOOLS, makes the same pack from the same files.
set -euo pipefail
PATH=$(realpath "$1"):$PATH
project=$(mktemp -d)
trap 'rm -rf "$project"' EXIT
cd "$project"

write() { mkdir -p "$(dirname "$1")" && echo "$2" >"$1"; }

# The copies differ in the order, times and permissions of their files, and in the time zone.
for name in a b c; do write one/packs/truck6/data/$name.xml "<$name/>"; done
for name in c b a; do write two/packs/truck6/data/$name.xml "<$name/>"; done
touch -d 2001-02-03 two/packs/truck6/data/*
chmod 755 two/packs/truck6/data/*
TZ=UTC0 make_content one out_one sounds_one
TZ=EAST-9 make_content two out_two sounds_two
diff -r out_one out_two

# A changed file changes the pack, and the list has the new hash.
write two/packs/truck6/data/a.xml "<changed/>"
make_content two out_two sounds_two
if cmp -s out_one/truck6 out_two/truck6; then echo "The pack was not made again."; exit 1; fi
hash=$(sha256sum <out_two/truck6)
grep -qF "${hash%% *}" out_two/packs.json || { echo "packs.json lacks the pack's hash."; exit 1; }
