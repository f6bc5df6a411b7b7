/*
 * Works out the bought spoons that are left from two published records: a list of purchases and
 * the number spent. DiceSpoonsInHand holds what this device last accounted for, and takeChange
 * returns the difference to the present number and moves it forward. spendDownTo changes both
 * numbers together, so spending here isn't reported as a change.
 */
#include "events/solo/dice/bought_spoons.h"

#include <algorithm>

#include "core/platform.h"
#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "events/solo/dice/dice_keys.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = DiceKeys;

// Each entry starts with its transaction, so the union counts a purchase known to two devices
// once.
const Published<std::string> purchases(Keys::DiceSpoonPurchases, {.merges = unite});
const Published<int> spent(Keys::DiceSpoonsSpent, {.merges = greater, .endsWithPlayer = true});

void adoptThoseOfEarlierVersion() {
    if (!SPrefs::HasKey(Keys::DiceSpoonsBought) && !SPrefs::HasKey(Keys::DiceSpoonsBoughtBetweenRuns)) return;
    // With 10 spoons in hand, 4 of them bought, and 2 bought between runs, inHand is 4 and all is
    // 6. takeChange then reports the 2 as new.
    const int inHand = std::min(SPrefs::GetInt(Keys::DiceSpoonCount), SPrefs::GetInt(Keys::DiceSpoonsBought)),
              all = inHand + SPrefs::GetInt(Keys::DiceSpoonsBoughtBetweenRuns);
    if (all > 0) BoughtSpoons::add(platform().deviceId, all);
    SPrefs::SetInt(Keys::DiceSpoonsInHand, inHand);
    // Without the old keys the next call returns at once, so nothing is added twice.
    SPrefs::DeleteKey(Keys::DiceSpoonsBought);
    SPrefs::DeleteKey(Keys::DiceSpoonsBoughtBetweenRuns);
}

}  // namespace

int BoughtSpoons::left() {
    constexpr int64_t Most = 100'000'000;  // the numbers may come from a changed game
    int64_t bought = 0;
    // The number follows the last space, so "abc 20" adds 20. An entry without a readable number
    // adds 0.
    for (const std::string& purchase : storedTexts(Keys::DiceSpoonPurchases))
        bought += numberIn<int>(std::string_view(purchase).substr(purchase.rfind(' ') + 1)).value_or(0);
    return int(std::clamp<int64_t>(bought - SPrefs::GetInt(Keys::DiceSpoonsSpent), 0, Most));
}

void BoughtSpoons::add(const std::string& transaction, int spoons) {
    addToStored(Keys::DiceSpoonPurchases, {transaction + " " + std::to_string(spoons)});
}

// With 10 left and 7 in hand, 3 more are noted as spent. If the hand holds at least as many as are
// left, no bought spoon was used.
void BoughtSpoons::spendDownTo(int inHand) {
    const int more = left() - inHand;
    if (more <= 0) return;
    SPrefs::SetInt(Keys::DiceSpoonsSpent, SPrefs::GetInt(Keys::DiceSpoonsSpent) + more);
    SPrefs::SetInt(Keys::DiceSpoonsInHand, inHand);
}

int BoughtSpoons::takeChange() {
    // Runs first, because it can change both numbers compared below.
    adoptThoseOfEarlierVersion();
    const int now = left(), before = SPrefs::GetInt(Keys::DiceSpoonsInHand);
    if (now != before) SPrefs::SetInt(Keys::DiceSpoonsInHand, now);
    // Negative when more was spent than this device knew of.
    return now - before;
}

}  // namespace vantorel
