/*
 * Adds words to the script vocabulary for playing through levels and for looking at the money
 * earned and spent on the way. "ledger" exists twice: as a value it gives one number to compute
 * with, as a command it prints the table.
 */
#include "app/journey/words.h"

#include <cstdio>

#include "app/journey/ledger.h"
#include "app/journey/traveller.h"
#include "engine/game.h"
#include "engine/play/script.h"

namespace vantorel {

void addJourneyWords() {
    state<Vocabulary>().commands["travel"] = [](const Words& words) {
        // The level has no default, while the other three fall back to .5, .02 and 1e9.
        travelTo(int(words.number(1, "a level")), float(words.number(2, "the seconds from tap to tap", .5)),
                 float(words.number(3, "the part of taps that go wrong", .02)),
                 words.number(4, "the seconds to play at most", 1e9));
    };
    state<Vocabulary>().values["ledger"] = [](const std::string& what) {
        const auto& totals = state<Ledger>().totals();
        const auto found = totals.find(what);
        // Coins and diamonds are added up, so 30 coins and 2 diamonds read as 32. An unknown name
        // gives 0.
        return found == totals.end() ? 0 : found->second.coins + found->second.diamonds;
    };
    state<Vocabulary>().commands["ledger"] = [](const Words&) {
        const Ledger& ledger = state<Ledger>();
        for (const auto& [what, money] : ledger.totals())
            std::printf("%8d coins %5d diamonds  %s\n", money.coins, money.diamonds, what.c_str());
        const Money purse = Money::inPurse();
        std::printf("%8d coins %5d diamonds  in the purse\n", purse.coins, purse.diamonds);
    };
}

}  // namespace vantorel
