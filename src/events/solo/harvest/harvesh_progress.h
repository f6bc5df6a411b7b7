// Shows the crate that the player is working on: what it holds, and how many dishes are served.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/solo/harvest/harvest_data_file.h"

namespace vantorel {

/// One stands in the popup, and a small one on the harvest's button on the map.
class HarveshProgress : public Component {
    COMPONENT(HarveshProgress, ActiveHarvestType, HarvestImage, HarvestBGImage, GreenFiller, CurrentProgress,
              HarvestTargetRewardImage, HarvestTargetRewardAmount, rewardAmountParent, AllImageForBlackAndWhite)
    ACTIONS(StartAnimPlay, ChangeToFinishView)

    HarvestType ActiveHarvestType{};
    Ref<Image> GreenFiller;
    Ref<Text> CurrentProgress;
    // Optional from here on.
    Ref<Image> HarvestImage, HarvestBGImage;
    Ref<Image> HarvestTargetRewardImage;  // a chest stands for several rewards
    Ref<Text> HarvestTargetRewardAmount;
    Ref<Object> rewardAmountParent;
    std::vector<Ref<Image>> AllImageForBlackAndWhite;  // these are grey while no harvest runs

    /// Always shows the free track's progress, with the reward of the given track.
    void InitProgress(bool isAnimated, HarvestTrack subType);
    void StartAnimPlay();       // grows to its full size
    void ChangeToFinishView();  // fills the bar, whatever the progress is

    void onEnable() override { InitProgress(false, HarvestTrack::DishHarvest); }

private:
    void showCount(int served);
    void showReward(const std::vector<RewardDataType>&);

    int target_ = 0;  // the dishes that open the crate
};

}  // namespace vantorel
