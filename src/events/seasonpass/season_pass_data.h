// The definitions of the season passes, from assets/data/events/seasonpass/passes.xml.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "leveldata/sheets/sheet_enums.h"
#include "ui/colour_row.h"

namespace vantorel {

/// One step of the ladder. Step 0 needs no stars, and its paid rewards come with the purchase.
struct SeasonPassRewardTargetData {
    int passRewardTarget = 0;  // the stars that this step needs after the one before it
    std::vector<RewardDataType> freeRewards{}, paidRewards{};
    RECORD(SeasonPassRewardTargetData, passRewardTarget, freeRewards, paidRewards)
};

struct SeasonPassLook {
    ColourRow frame = ColourRow::Violet, ribbon = ColourRow::Coral;
    PictureName picture{};                        // the thing on the stage
    RewardType token = RewardType::CookPassStar;  // stands for the pass beside its name
    RECORD(SeasonPassLook, frame, ribbon, picture, token)
};

struct SeasonPassData {
    SidePanels panel = SidePanels::MainPanel;  // names the downloaded rewards, and the pass in analytics
    std::string seasonPassID{};                // part of save keys
    std::string seasonPassName{};
    std::string product{};                     // of the store
    int allowNumberOfDaysToCollectReward = 0;  // after the season, for a pass that was bought
    // After the last step, each further group of this many stars adds coins to the chest.
    int totalEquivalentKeysForGoldenChest = 0, totalEquivalentCoinsForGoldenChest = 0;
    int passPurchaseMaxLifeCount = 0;  // the limit of lives while the pass is bought; 0 leaves it unchanged
    bool hasLeaderboard = false;
    std::vector<SeasonPassLook> looks{};  // a pass with several changes its look with the season
    std::vector<RewardDataType> purchaseRewards{}, chestRewards{};
    std::vector<SeasonPassRewardTargetData> steps{};
    RECORD(SeasonPassData, panel, seasonPassID, seasonPassName, product, allowNumberOfDaysToCollectReward,
           totalEquivalentKeysForGoldenChest, totalEquivalentCoinsForGoldenChest, passPurchaseMaxLifeCount,
           hasLeaderboard, looks, purchaseRewards, chestRewards, steps)

    int lastStep() const { return int(steps.size()) - 1; }
    /// Returns the downloaded rewards if there are any, otherwise those of the file.
    std::vector<RewardDataType> rewards(int step, SeasonPassState track) const;
};

struct SeasonPassTable {
    std::vector<SeasonPassData> passes{};  // the main pass is the first
    RECORD(SeasonPassTable, passes)
};
const std::vector<SeasonPassData>& seasonPasses();

/// How far a number of stars leads.
struct SeasonPassProgress {
    SeasonPassProgress(const SeasonPassData&, int stars);

    int stars;
    int reachedStep = 0;  // the last step that is complete
    // The stars collected for the next step, or for the chest's next coins, and the stars needed.
    int collected = 0, needed = 0;
    bool isComplete = false;  // all steps are reached, and stars now fill the chest
    int chestCoins = 0, nextChestCoins = 0;
};

}  // namespace vantorel
