/*
 * Fills in the level below a booster's lock when the widget starts, and switches shine effects on
 * by sub-level or off together.
 */
#include "progression/start/small_widgets.h"

#include "levelplay/boosters/reward_catalogue.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterLockedTextSetter)
DEFINE_COMPONENT(CoinDiamondShineLevelPanel)

void BoosterLockedTextSetter::SetUnlockedAt() {
    UnlockedAtText->text =
        GetLocalizedString("Level {0} (below a lock)", service<RewardCatalogue>().GetBoosterUnlockedAt(rewardType));
}

void CoinDiamondShineLevelPanel::TurnOnDiamondsShine(int No) {
    // Sub-levels count from 1: a No of 3 leaves the first two entries as they are and turns on
    // index 2 and later.
    for (size_t i = size_t(No - 1); i < DiamondsShines.size(); i++) DiamondsShines[i]->setActive(true);
}

void CoinDiamondShineLevelPanel::TurnOffAllShines() {
    for (size_t i = 0; i + 1 < AllShines.size(); i++) AllShines[i]->setActive(false);
}

}  // namespace vantorel
