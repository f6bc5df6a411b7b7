// Small additions to the screens before and in a level.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the level that unlocks a booster.
class BoosterLockedTextSetter : public Component {
    COMPONENT(BoosterLockedTextSetter, rewardType, UnlockedAtText)

    RewardType rewardType = RewardType::InstaServe;
    Ref<Text> UnlockedAtText;

    void SetUnlockedAt();
    void onStart() override { SetUnlockedAt(); }
};

/// Lets the diamonds shine that a level's next sub-levels pay.
class CoinDiamondShineLevelPanel : public Component {
    COMPONENT(CoinDiamondShineLevelPanel, DiamondsShines, AllShines)

    std::vector<Ref<Object>> DiamondsShines;  // one for each sub-level
    std::vector<Ref<Object>> AllShines;       // the last one always shines

    void TurnOnDiamondsShine(int No);  // from this sub-level on
    void TurnOffAllShines();
};

}  // namespace vantorel
