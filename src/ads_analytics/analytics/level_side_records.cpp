/*
 * Keeps a running JSON document of coins, boosters and purchases, and builds the parameters that
 * describe the extra chances of a level. The balance document is loaded from the preferences on
 * first use, changed in memory, and written back only by Save, which AddEntry calls on request.
 * The extra-chance record has no storage of its own here and only reads its fields.
 */
#include "ads_analytics/analytics/level_side_records.h"

#include <algorithm>

#include "core/store/sprefs.h"
#include "engine/platform/storage.h"

namespace vantorel {

LevelCurrencyBalanceData& LevelCurrencyBalanceByteBrewData::document() {
    if (!isLoaded_) InitOfflineSavedData();
    return document_;
}

void LevelCurrencyBalanceByteBrewData::AddEntry(int usedCoins, int collectedCoins, const std::string& boosterId,
                                                int usedBoosterCount, int collectedBoosterCount, int inAppcount,
                                                bool canSaveToPref) {
    LevelCurrencyBalanceData& data = document();
    data.Coins.Used += usedCoins;
    data.Coins.Col += collectedCoins;
    if (!boosterId.empty()) {
        auto group = std::ranges::find(data.Boosters, boosterId, &BoosterDataGroup::Id);
        // insert returns an iterator to the new group. The old one can't be used afterwards, since
        // the vector may have moved its elements.
        if (group == data.Boosters.end()) group = data.Boosters.insert(group, BoosterDataGroup{boosterId, {}});
        group->Data.Used += usedBoosterCount;
        // Two entries with used 1, collected 3 and then used 2, collected 5 leave Used at 3 and
        // Col at 5.
        group->Data.Col = collectedBoosterCount;
    }
    data.IapPurchased += inAppcount;
    if (canSaveToPref) Save();
}

void LevelCurrencyBalanceByteBrewData::Init() {
    document_ = {};
    // An empty document counts as loaded too. Otherwise the next document() call would read the
    // preferences again and overwrite it.
    isLoaded_ = true;
}

void LevelCurrencyBalanceByteBrewData::InitOfflineSavedData() {
    // Starting from an empty document covers both a missing key and failed parsing: if fromJson
    // throws, the assignment never happens and the document stays empty.
    Init();
    const std::string* json = SPrefs::plainPreferences().find(LEVELCURRENCY_BB_KEY);
    if (!json) return;
    try {
        document_ = fromJson<LevelCurrencyBalanceData>(*json);
    } catch (const DataError&) {
        Delete();
    }
}

void LevelCurrencyBalanceByteBrewData::Save() { SPrefs::plainPreferences().set(LEVELCURRENCY_BB_KEY, GetDocJson()); }

// Going through document() means that a Save before any other use loads the stored data first,
// instead of overwriting it with an empty document.
std::string LevelCurrencyBalanceByteBrewData::GetDocJson() { return toJson(document()); }

void LevelCurrencyBalanceByteBrewData::ClearInAppData() {
    InitOfflineSavedData();
    document_.IapPurchased = 0;
    Save();
}

AnalyticsParameters LevelCurrencyBalanceByteBrewData::GetInAppData() {
    InitOfflineSavedData();
    AnalyticsParameters map;
    map.add("inapppurchased", document_.IapPurchased);
    return map;
}

void LevelCurrencyBalanceByteBrewData::Delete() { SPrefs::plainPreferences().remove(LEVELCURRENCY_BB_KEY); }

void LevelCurrencyBalanceByteBrewData::Reset() {
    Delete();
    Init();
}

AnalyticsParameters LevelFailByteBrewData::GetExtraChanceData(bool isLevelComplete) const {
    static constexpr const char* movesKeys[] = {"FirstRemainingMoves", "SecondRemainingMoves", "ThirdRemainingMoves"};
    AnalyticsParameters map;
    // Stops at the chances taken, and at the three stored tries even if the counter is higher,
    // which also keeps movesKeys[i] in range.
    for (size_t i = 0; i < taken.tries.size() && int(i) < ExtraChanceTakenCounter; i++) {
        map.add(movesKeys[i], taken.tries[i].RemainingMoves);
        int target = 0;
        // Tries and targets are numbered from 1, so the third target of the second try gets the
        // key "TargetRemaining2Try_T3".
        for (const std::string& remaining : taken.tries[i].TargetRemaining)
            map.add("TargetRemaining" + std::to_string(i + 1) + "Try_T" + std::to_string(++target), remaining);
    }
    const std::string complete = isLevelComplete ? "True" : "False";
    // Joins the outcome and the number of chances: a level completed after two gives "True2".
    map.add("Result", complete + std::to_string(ExtraChanceTakenCounter));
    if (ExtraChanceTakenCounter > 2) map.add("IsFailedEvenAfter3Chance", complete);
    return map;
}

}  // namespace vantorel
