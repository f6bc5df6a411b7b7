// The two shows around a match of the lava quest: finding the other players, and sharing the prize.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/payout.h"

namespace vantorel {

/// A show locks the input until its "tap to continue" has appeared.
class FrozenQuestPanel : public Component {
    COMPONENT(FrozenQuestPanel, bgImage, scaleUpAnimationObjects, myPlayerProfile, tapToContinueObject)
    ACTIONS(OnButtonClick_TapToContinue)

    Ref<Image> bgImage;
    std::vector<Ref<Object>> scaleUpAnimationObjects;  // these appear first, one after another
    Ref<Object> myPlayerProfile;
    Ref<Object> tapToContinueObject;

    Signal<> continued;
    void OnButtonClick_TapToContinue();

protected:
    /// Gives the players new faces, and hides everything that pops in later.
    void prepare(std::vector<Object*> players);
    Routine enter();
    Routine popIn(Object&, float delay, float size = 1);
};

class FrozenQuestMatchmakingPanelUI : public FrozenQuestPanel {
    COMPONENT_FROM(FrozenQuestMatchmakingPanelUI, FrozenQuestPanel, playersCountText, matchMakeParticle,
                   firstAnimationQueue, secondAnimationQueue, thirdAnimationQueue)

    Ref<Text> playersCountText;
    Ref<Particles> matchMakeParticle;
    Ref<Object> firstAnimationQueue, secondAnimationQueue, thirdAnimationQueue;  // groups of players

    void ShowMatchmakingAnimation();

private:
    void showFound(float part);
    Routine play();
    Routine countPlayers();
};

class FrozenQuestResultPanelUI : public FrozenQuestPanel {
    COMPONENT_FROM(FrozenQuestResultPanelUI, FrozenQuestPanel, sharingTextObj, coinsTextUI, rewardParent,
                   coinsParticleSystem, botsPlayersProfiles)

    Ref<Text> sharingTextObj, coinsTextUI;
    Ref<Object> rewardParent;
    Ref<Particles> coinsParticleSystem;
    Ref<Object> botsPlayersProfiles;  // the other winners, as far as there is room

    /// Shows a prize that is already stored.
    void ShowEventWinAnimation(std::shared_ptr<Payout> prize, int others);
    /// Lets the coins fly to their counter. Returns the prize.
    std::vector<RewardDataType> flyCoins();

private:
    Routine play(int coins);
    std::shared_ptr<Payout> prize_;
};

}  // namespace vantorel
