#!/bin/bash
# documents_test.sh GAME: plays each script that stands in a document, so that what a page shows works. A script is what
# stands between "./play - <<END" and "END", or a block of code that begins with one of the script commands.
set -euo pipefail
game=$(realpath "$1")
scripts=$(mktemp -d)
trap 'rm -rf "$scripts"' EXIT

commands=$("$game" --play - <<<help | sed -nE 's/^  (\w+).*/\1/p')
awk -v folder="$scripts" -v commands="$commands" '
    BEGIN { split(commands, names, "\n"); for (i in names) isCommand[names[i]] }
    /^ *```/ { isFenced = !isFenced }
    isFenced || !/^    / || !NF || $1 == "END" { script = ""; isCode = NF && /^    / && !isFenced; next }
    script { print >script }
    !script && ($1 " " $2 == "./play -" || !isCode && $1 in isCommand) {
        script = folder "/" substr(FILENAME, 6) ":" FNR
        if ($1 != "./play") print >script
    }
    { isCode = 1 }
' docs/*.md

cd "$scripts"  # they take screenshots
mkdir -p "$HOME/.local/share"
"$game" --play - <<<"start 1 1
wait 1
copy_save $HOME/.local/share/vantorel"
for script in *:*; do
    echo "docs/$script"
    sed "s|\$HOME|$HOME|" "$script" | "$game" --play - >"$scripts/output" 2>&1 || { cat "$scripts/output"; exit 1; }
done
