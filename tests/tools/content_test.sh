#!/bin/bash
# content_test.sh TOOLS: tests make_content and import_content, from the folder TOOLS.
set -euo pipefail
PATH=$(realpath "$1"):$PATH
project=$(mktemp -d)
trap 'rm -rf "$project"' EXIT
cd "$project"

write() { mkdir -p "$(dirname "$1")" && echo "$2" >"$1"; }

# The same files give the same pack, whatever their order, times and permissions, and the time zone.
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

# import_content refuses what the game would refuse, and names the file and the row.
cd "$OLDPWD"
refuses() {
    rm -rf "$project/sources"
    write "$project/sources/$1" "$2"
    if message=$(import_content "$project/sources" "$project/out" 2>&1); then echo "$1 was accepted."; exit 1; fi
    [[ $message == *"$1: $3"* ]] || { echo "Unexpected message: $message"; exit 1; }
}
refuses eventsdata/C/TruckComplete.csv $'RewardType,RewardAmount\nCoin,5\nCoins,5' "row 2"
refuses eventsdata/C/Unknown.csv "Rank" "no feature"
refuses eventsdata/C/CarRace.csv "Rank,RewardType,Rank" "the header 'Rank' is repeated"
tuning=targetjson/T1_TruckData.json level='"GlobleLevel": 2, "Sub Level": 1'
refuses $tuning '{"Order": [{'"$level"', "Order_1": "1"}, {'"$level"', "Order_1": "77"}]}' "Order: row 2: the menu"
refuses $tuning '{"Target": [{"GlobleLevel": 99, "Sub Level": 1}]}' "Target: row 1: the truck has no level 99-1"
refuses $tuning '{"Target": [{'"$level"', "targetValue": -5}]}' "Target: row 1: a number is negative"
refuses $tuning '{"Target": [{'"$level"', "levelTarget": "coins"}]}' "Target: row 1: unknown value 'coins'"
refuses $tuning '{"Target": [{'"$level"', "levelTarget": "LIKES"}]}' "Target: row 1: levelTarget needs"
refuses $tuning '{"ItemData": [{"Id": "Donut", "ItemCost": "12"}]}' "ItemData: the rows of Donut: ItemCost needs"
refuses remote_config.json '{"interstitial_sec": "soon"}' "interstitial_sec"

write "$project/sources/remote_config.json" '{}'
write "$project/out/eventsdata/Gone/AllEventRewardFile.json" '[]'
import_content "$project/sources" "$project/out" bannerdisplay=false
[[ ! -e $project/out/eventsdata/Gone ]] || { echo "A group without sources is still published."; exit 1; }
grep -q '"bannerdisplay": false' "$project/out/remote_config.json"
