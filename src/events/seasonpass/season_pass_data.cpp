/*
 * Finds what a step of a season pass pays, and turns a star count into a place on the ladder. A
 * downloaded sheet wins over the pass's own table, step by step and track by track. Progress is
 * worked out afresh from the total of stars, so it keeps no state between calls.
 */
#include "events/seasonpass/season_pass_data.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {
namespace {

// Gives null for a missing sheet, pass, step or track, and also for an empty reward list, so the
// caller then falls back to the file. The pointer leads into the sheet's data.
const std::vector<RewardDataType>* downloadedRewards(SidePanels panel, int step, SeasonPassState track) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<CookPass_GoogleSheet>(EventCalenderName::CookPass);
    if (!sheet) return nullptr;
    const auto pass = std::ranges::find(sheet->_PassList, panel, &CookPassType::type);
    if (pass == sheet->_PassList.end()) return nullptr;
    const auto target = std::ranges::find(pass->TargetList, step, &CookPassRewardTargetData::PassRewardId);
    if (target == pass->TargetList.end()) return nullptr;
    const auto& tracks = target->SeasonPassRewardDatas;
    const auto found = std::ranges::find(tracks, track, &CookPassRewardData::seasonPassState);
    return found == tracks.end() || found->reward.givenRewards.empty() ? nullptr : &found->reward.givenRewards;
}

}  // namespace

const std::vector<SeasonPassData>& seasonPasses() {
    return resource<SeasonPassTable>("events/seasonpass/passes").passes;
}

std::vector<RewardDataType> SeasonPassData::rewards(int step, SeasonPassState track) const {
    if (const auto* downloaded = downloadedRewards(panel, step, track)) return *downloaded;
    const SeasonPassRewardTargetData& own = steps.at(size_t(step));
    return track == SeasonPassState::PURCHASED ? own.paidRewards : own.freeRewards;
}

SeasonPassProgress::SeasonPassProgress(const SeasonPassData& pass, int stars) : stars(stars), collected(stars) {
    // Step 0's own target is never read. With targets 0, 5 and 10, 12 stars pay 5 for step 1 and
    // leave 7 of 10 for step 2.
    while (reachedStep < pass.lastStep()) {
        needed = pass.steps[size_t(reachedStep) + 1].passRewardTarget;
        if (collected < needed) return;
        collected -= needed;
        reachedStep++;
    }
    isComplete = true;
    needed = pass.totalEquivalentKeysForGoldenChest;
    // With 20 stars a group and 50 coins, 47 spare stars fill 2 groups: 7 remain, chestCoins is
    // 100 and nextChestCoins 150. A group size of 0 must not divide.
    const int filled = needed > 0 ? collected / needed : 0;
    if (needed > 0) collected %= needed;
    chestCoins = filled * pass.totalEquivalentCoinsForGoldenChest;
    nextChestCoins = chestCoins + pass.totalEquivalentCoinsForGoldenChest;
}

}  // namespace vantorel
