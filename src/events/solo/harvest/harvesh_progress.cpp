/*
 * Fills the progress widget from three sources: the cell list, the stored progress and the state
 * of the harvest event. InitProgress picks the cell and keeps its target in target_, which
 * showCount and ChangeToFinishView then rely on.
 */
#include "events/solo/harvest/harvesh_progress.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/harvest/harvest_keys.h"
#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

DEFINE_COMPONENT(HarveshProgress)

void HarveshProgress::InitProgress(bool isAnimated, HarvestTrack subType) {
    const std::vector<HarvestData> cells = HarvestDataFile::load(ActiveHarvestType);
    const bool isCooking = ActiveHarvestType == HarvestType::CookingHarvest;
    const int active = isCooking ? 1 : HarvestEvent::GetActiveCirlceIndex(), last = int(cells.size());
    // The active number counts from 1 and passes the last cell once all crates are open. With 10
    // cells, 11 is cut to 10 and reads index 9.
    const HarvestData& cell = cells.at(size_t(std::min(active, last)) - 1);
    target_ = cell.RewardCellTarget;
    const int stored =
        isCooking
            ? SaveCommonEventData::GetData<HarvestSaveData>(HarvestKeys::cookingHarvestSaveData).HarvestCurrentProgress
            : HarvestEvent::progress();
    showCount(active >= last ? target_ : stored);  // the last cell needs no dishes
    if (HarvestImage) HarvestImage->picture = cell.HarvestSprite;
    if (HarvestBGImage && !cell.HarvestBGSprite.empty()) HarvestBGImage->picture = cell.HarvestBGSprite;
    showReward(cell.rewards(isCooking ? HarvestTrack::DishHarvest : subType));

    const auto* harvest = state<StartChecks>().find<HarvestEvent>();
    for (const auto& image : AllImageForBlackAndWhite) image->grey = harvest && harvest->isRunning() ? 0 : 1;
    // A scale tween left over from an earlier call would otherwise keep changing the size after it
    // is set below.
    killTweens(object());
    if (isAnimated)
        StartAnimPlay();
    else
        object().scale = {1, 1};
}

void HarveshProgress::StartAnimPlay() { scaleTo(object(), 1, .5f).realTime(); }

void HarveshProgress::ChangeToFinishView() { showCount(target_); }

void HarveshProgress::showCount(int served) {
    // 30 of 40 dishes fill .75 of the bar. 50 of 40 stop at 1, though the text still says 50/40. A
    // target of 0 gives a full bar instead of a division by zero.
    GreenFiller->amount = target_ > 0 ? std::clamp(float(served) / float(target_), 0.f, 1.f) : 1;
    CurrentProgress->text = std::to_string(served) + "/" + std::to_string(target_);
}

void HarveshProgress::showReward(const std::vector<RewardDataType>& rewards) {
    // An empty list also counts as not single: it shows the chest without an amount, and front()
    // is not touched.
    const bool isSingle = rewards.size() == 1;
    if (HarvestTargetRewardImage)
        HarvestTargetRewardImage->picture = isSingle
                                                ? service<RewardCatalogue>().GetRewardSprite(rewards.front().rewardType)
                                                : PictureName("icon_reward_chest#closed");
    if (rewardAmountParent) rewardAmountParent->setActive(isSingle);
    if (HarvestTargetRewardAmount)
        HarvestTargetRewardAmount->text = isSingle ? rewards.front().GetAmountString() : std::string();
}

}  // namespace vantorel
