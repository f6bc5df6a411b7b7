// The crates of the dish harvest's popup, and the numbers below them.
#pragma once
#include <vector>

#include "engine/motion/animator.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/solo/harvest/harvest_data_file.h"
#include "rewards/catalogue/reward_view.h"

namespace vantorel {

/// A crate with its rewards: template events/harvest/cell. Its clips are in assets/animations/harvest.xml.
class HarvestCell : public Component {
    COMPONENT(HarvestCell, crate, produce, CenterImage, horizontalRewardCell, horizontalReward_Plus,
              verticaleRewardCell)
    ACTIONS(ShowRewardsDetails)

    Ref<Animator> crate;
    std::vector<Ref<Image>> produce;  // lies in the open crate
    Ref<Image> CenterImage;           // a chest, which stands for five rewards or more
    std::vector<Ref<RewardView>> horizontalRewardCell, verticaleRewardCell;  // for up to two rewards, or up to four
    Ref<Object> horizontalReward_Plus;

    void InitThisCell(int CellID, const HarvestData&, bool IsCellRewardCollected, HarvestTrack);
    /// Lets a closed crate hop, because it opens next.
    void showAsNext() { crate->play("Next"); }
    /// The lid flies off, and the produce comes out.
    Routine PlayUnlockCell();
    /// Explains in a bubble what is inside, or how to get it.
    void ShowRewardsDetails();

private:
    void showRewards();
    int CellID_ = 0;
    HarvestData Celldata_;
    HarvestTrack track_{};
};

/// The number below a crate. It always follows the free track.
class HarvestRoundBlock : public Component {
    COMPONENT(HarvestRoundBlock, RoundBlockImage, RoundBlockText)
    INNER_ENUM(Look, LockedLine, Selected, Collected)

    Ref<Image> RoundBlockImage;
    Ref<Text> RoundBlockText;

    void show(int number, Look);
    void PlayRoundGreen();
    void TurnOrange();

private:
    void setLook(Look);
    Look look_{};
};

}  // namespace vantorel
