#!/bin/bash
# texts_test.sh TOOLS: runs collect_texts and merge_texts, from the folder TOOLS, on a small project.
set -euo pipefail
PATH=$(realpath "$1"):$PATH
project=$(mktemp -d)
trap 'rm -rf "$project"' EXIT
cd "$project"

write() { mkdir -p "$(dirname "$1")" && echo "$2" >"$1"; }
has() { grep -qF "$2" "$1" || { echo "$1 lacks $2:"; cat "$1"; exit 1; }; }
failsWith() {  # failsWith MESSAGE COMMAND...
    if "${@:2}" >output 2>&1; then echo "${*:2} should have failed with: $1"; exit 1; fi
    has output "$1"
}

write assets/data/MultiLanguage/Languages.json '[{"LanguageCode": "en"}, {"LanguageCode": "fr"}]'
write src/ui/a.cpp 'GetLocalizedString("Play");  // toast("A comment")'
write src/shop/bank/a.cpp 'split(a, '\''"'\''); toast("Save {0} " "coins"); GetLocalizedString("Play");'
write assets/templates/shop/a.xml '<object><Text text="Buy"/><MultiLanguage_TextSet/></object>'
write assets/data/shop/packs.xml '<?texts fields="name"?><packs><pack id="small" name="Handful"/></packs>'
write assets/data/tips.json '{"$texts": {"table": "ui", "fields": "tips"}, "all": [{"id": "one", "tips": ["Hurry"]}]}'
write assets/texts/ui/en.json '{"Play": "Play", "Old": "Old"}'
write assets/texts/ui/fr.json '{"Play": "Jouer"}'
mkdir -p assets/texts/shop/bank

# New texts go to the tables of their module or feature, and a known text stays where it is.
failsWith 'src/shop/bank/a.cpp:1: no table has "Save {0} coins"' collect_texts --check
failsWith 'assets/texts/ui/fr.json: no translation of: Old' collect_texts
has output 'assets/texts/ui: unused: Old'
diff <(cd assets/texts && grep -r '""' . | tr -d ',' | tr -s ' ' | LC_ALL=C sort) - <<'END'
./shop/bank/fr.json: "Save {0} coins": ""
./shop/fr.json: "Buy": ""
./shop/fr.json: "Handful": ""
./ui/fr.json: "Hurry": ""
./ui/fr.json: "Old": ""
END

sed -i 's/""/"Texte"/' assets/texts/*/fr.json assets/texts/*/*/fr.json
failsWith 'shop/bank/fr.json: the placeholders differ' collect_texts --check
sed -i 's/Texte/Garde {0}/' assets/texts/shop/bank/fr.json
collect_texts --check

# The check fails when one table lacks a text, and when only the English text has a placeholder.
cp assets/texts/shop/fr.json fr.saved
write assets/texts/shop/fr.json '{"Buy": "Acheter"}'
failsWith 'shop/fr.json: no translation of: Handful' collect_texts --check
mv fr.saved assets/texts/shop/fr.json
sed -i 's/: "Handful"/: "Handful of {0}"/' assets/texts/shop/en.json
failsWith 'shop/fr.json: the placeholders differ from those of: Handful' collect_texts --check
sed -i 's/"Handful": "Texte"/"Handful": "Poignée de {0}"/' assets/texts/shop/fr.json
collect_texts --check

# A translation can have plural forms: all of its language, and no others.
plural() {  # plural CODE TRANSLATION
    write "assets/texts/shop/bank/$1.json" '{"Save {0} coins": '"$2}"
}
cp assets/texts/shop/bank/fr.json fr.saved
plural en '{"one": "Save a coin", "other": "Save {0} coins"}'
plural fr '{"one": "Garde {0} pièce", "other": "Garde {0} pièces"}'
collect_texts --check
plural fr '{"one": "Garde {0} pièce", "few": "Garde {0} pièces"}'
failsWith 'fr.json: this language has no plural form "few": Save {0} coins' collect_texts --check
has output 'fr.json: the plural form "other" is missing: Save {0} coins'
plural fr '{"one": "Garde une pièce", "other": "Garde {0} pièces"}'  # also for 0 coins
failsWith 'fr.json: the placeholders differ' collect_texts --check
plural fr '{"{1} one": "Garde {0} pièce", "{1} other": "Garde {0} pièces"}'
failsWith 'fr.json: no number chooses between the plural forms of: Save {0} coins' collect_texts --check
mv fr.saved assets/texts/shop/bank/fr.json

# Words that several files use are listed, because they may mean two things.
write src/shop/b.cpp 'GetLocalizedString("Buy"); GetLocalizedString("Save {0} coins");'
diff <(collect_texts --shared) - <<'END'
Buy
    assets/templates/shop/a.xml:1
    src/shop/b.cpp:1
Play
    src/shop/bank/a.cpp:1
    src/ui/a.cpp:1
END

# A translator's files fill gaps, add texts to the table with their path, and change no translation.
write src/ui/b.cpp 'GetLocalizedString("Pause")'
failsWith 'ui/fr.json: no translation of: Pause' collect_texts
write new/fr.json '{"Pause": "Pause", "Play": "Lecture", "Nowhere": "Nulle part"}'
write new/shop/fr.json '{"Sold out": "Épuisé"}'
write new/xx.json '{"Play": "?"}'
failsWith 'new/fr.json: no table has: Nowhere' collect_texts --merge new
diff <(grep -rhE '"(Pause|Play|Sold out)"' assets/texts/*/fr.json | tr -d ',' | tr -s ' ') - <<'END'
 "Sold out": "Épuisé"
 "Pause": "Pause"
 "Play": "Jouer"
END
collect_texts --check

merge_texts
has assets/data/MultiLanguage/fr.json '"Play": "Jouer"'
has assets/data/MultiLanguage/fr.json '"Save {0} coins": "Garde {0}"'

# Two tables may hold one key only with the same translation.
write assets/texts/app/fr.json '{"Play": "Jouer"}'
merge_texts
write assets/texts/app/fr.json '{"Play": "Lecture"}'
failsWith 'assets/texts/app/fr.json and assets/texts/ui/fr.json' merge_texts
write assets/texts/app/fr.json '{"Play": "Jouer", "Play": "Jouer"}'
failsWith 'holds this key twice: Play' merge_texts
rm -r assets/texts/app

# A language with one file for all modules may have gaps, but no mistakes.
write assets/data/MultiLanguage/Languages.json '[{"LanguageCode": "en"}, {"LanguageCode": "fr"}, {"LanguageCode": "ja"}]'
write assets/texts/ja.json '{"Play": "遊ぶ", "Save {0} coins": "{0}枚ためる", "Gone": "消えた"}'
collect_texts --check
collect_texts >output
has output 'not translated into ja: Pause'
has assets/texts/ja.json '"Play": "遊ぶ"'
! grep -F Gone assets/texts/ja.json
write sent/ja.json '{"Pause": "休憩", "Play": "再生"}'
collect_texts --merge sent >output
merge_texts
has assets/data/MultiLanguage/ja.json '"Pause": "休憩"'
has assets/data/MultiLanguage/ja.json '"Play": "遊ぶ"'
sed -i 's/{0}枚/<b>枚/' assets/texts/ja.json
failsWith 'assets/texts/ja.json: the placeholders differ from those of: Save {0} coins' collect_texts --check
sed -i 's/<b>枚/<b>{0}枚/' assets/texts/ja.json
failsWith 'assets/texts/ja.json: the tags differ from those of: Save {0} coins' collect_texts --check
rm assets/texts/ja.json
write assets/data/MultiLanguage/Languages.json '[{"LanguageCode": "en"}, {"LanguageCode": "fr"}]'

# Mistakes that would leave a text in English.
write assets/templates/shop/b.xml '<object><Text text="Buy"/></object>'
write assets/data/shop/offers.xml '<?texts fields="titel"?><offers><offer title="Sale"/></offers>'
write assets/scenes/main.xml '<scene><object><Text text="Hello"/><MultiLanguage_TextSet/></object></scene>'
failsWith 'b.xml:1: "Buy" stays English' collect_texts
has output 'offers.xml: the file has no field named titel'
has output 'main.xml:1: no table has "Hello". Say which table'
