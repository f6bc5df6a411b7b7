// Two records about a level's spending and its extra chances. No feature fills or sends them yet.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "core/services/analytics_service.h"
#include "core/store/save_key.h"
#include "engine/data/describe.h"

namespace vantorel {

struct CurrencyDataGroup {
    int Used = 0, Col = 0;  // Col: collected
    RECORD(CurrencyDataGroup, Used, Col)
};
struct BoosterDataGroup {
    std::string Id;
    CurrencyDataGroup Data;
    RECORD(BoosterDataGroup, Id, Data)
};
struct LevelCurrencyBalanceData {
    CurrencyDataGroup Coins;
    std::vector<BoosterDataGroup> Boosters;
    int IapPurchased = 0;
    RECORD(LevelCurrencyBalanceData, Coins, Boosters, IapPurchased)
};

/// playerState<LevelCurrencyBalanceByteBrewData>(). The document is JSON in the plain preferences.
class LevelCurrencyBalanceByteBrewData {
public:
    SAVE_KEY_NAMED(LEVELCURRENCY_BB_KEY, "LCBB_")

    /// Adds all counts, except that a booster's collected count replaces the earlier one. `boosterId` may be empty.
    void AddEntry(int usedCoins, int collectedCoins, const std::string& boosterId, int usedBoosterCount,
                  int collectedBoosterCount, int inAppcount, bool canSaveToPref);
    void InitOfflineSavedData();  // a document that can't be parsed counts as none
    void Init();
    void Save();
    std::string GetDocJson();
    // These two load the stored document first, which drops unsaved entries.
    void ClearInAppData();
    AnalyticsParameters GetInAppData();
    static void Delete();
    void Reset();

private:
    LevelCurrencyBalanceData& document();  // loads it on first use
    LevelCurrencyBalanceData document_;
    bool isLoaded_ = false;
};

struct GameExtraChanceTakenCount {
    struct Try {
        std::string RemainingMoves;
        std::array<std::string, 3> TargetRemaining;
    };
    std::array<Try, 3> tries;
};

/// state<LevelFailByteBrewData>()
struct LevelFailByteBrewData {
    GameExtraChanceTakenCount taken;
    int ExtraChanceTakenCounter = 0;

    AnalyticsParameters GetExtraChanceData(bool isLevelComplete) const;
    void Clear() { *this = {}; }
};

}  // namespace vantorel
