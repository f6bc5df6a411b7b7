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
    const HarvestData& cell = cells.at(size_t(std::min(active, last)) - 1);
    const int target = cell.RewardCellTarget;
    const int stored =
        isCooking
            ? SaveCommonEventData::GetData<HarvestSaveData>(HarvestKeys::cookingHarvestSaveData).HarvestCurrentProgress
            : HarvestEvent::progress();
    const int served = active >= last ? target : stored;  // the last cell needs no dishes

    GreenFiller->amount = target > 0 ? std::clamp(float(served) / float(target), 0.f, 1.f) : 1;
    CurrentProgress->text = std::to_string(served) + "/" + std::to_string(target);
    if (HarvestImage) HarvestImage->picture = cell.HarvestSprite;
    if (HarvestBGImage && !cell.HarvestBGSprite.empty()) HarvestBGImage->picture = cell.HarvestBGSprite;
    showReward(cell.rewards(isCooking ? HarvestTrack::DishHarvest : subType));

    const auto* harvest = state<StartChecks>().find<HarvestEvent>();
    for (const auto& image : AllImageForBlackAndWhite) image->grey = harvest && harvest->isRunning() ? 0 : 1;
    killTweens(object());
    if (isAnimated)
        scaleTo(object(), 1, .5f).realTime();
    else
        object().scale = {1, 1};
}

void HarveshProgress::showReward(const std::vector<RewardDataType>& rewards) {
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
