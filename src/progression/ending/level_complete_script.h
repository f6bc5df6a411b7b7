// The "level complete" popup, which celebrates a win and leads to the map or the next level.
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "progression/ending/level_won.h"
#include "rewards/effects/two_x_coin_add_animation.h"
#include "rewards/payout.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/level_complete_character.h"

namespace vantorel {

class LevelCompleteScript : public Component {
    COMPONENT(LevelCompleteScript, popOpenCloseAnim, panel, stars, coinObj, diamondObj, keyObj, coinTxt, diamondTxt,
              twoX, EventRewardsParent, watchAdButtn, nextButtn, streakButton, streakText, chef, guests)
    ACTIONS(Skip, goOn, WatchAds)

    static inline const PopupRef<LevelCompleteScript> instance;

    /// Loads the ad that doubles the coins, so that it is ready when the level ends.
    static void preloadAd();
    /// Opens the popup. Call it before the win is stored, because it reads the old values.
    void LevelComplete(const WonLevel&);
    void Skip();      // jumps to the end of the celebration
    void goOn();      // skips the celebration, or leaves the level if it is over
    void WatchAds();  // doubles the coins

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Object> panel;
    std::vector<Ref<Object>> stars;  // one for each sub-level
    Ref<Object> coinObj, diamondObj, keyObj;
    Ref<Text> coinTxt, diamondTxt;
    Ref<TwoXCoinAddAnimation> twoX;  // shows the effect of the double-coins booster
    Ref<Object> EventRewardsParent;
    Ref<Button> watchAdButtn, nextButtn, streakButton;
    Ref<Text> streakText;  // on the streakButton, which opens the StreakHintPanel
    Ref<LevelCompleteCharacterControler> chef;
    std::vector<Ref<Object>> guests;  // at the right, from the edge inwards

private:
    Routine celebrate();
    Routine reveal();
    void settle();
    Routine flyRewards();
    void showButtons();
    void stepAside();
    void showStreak();
    Routine offerAd();
    void showDoubledCoins();
    void reportLeaving();
    void AutoNextStep();
    bool playAtOnce(int level);
    void QuitGamePlay();

    int coins_ = 0, doubledCoins_ = 0, diamonds_ = 0;  // doubledCoins_ is the booster's share of coins_
    int subLevel_ = 1;
    Routine revealing_;  // the celebration, which Skip stops
    bool canDouble_ = false, isDoubled_ = false;
    bool isLeaving_ = false, hasReportedLeaving_ = false;
    std::vector<std::shared_ptr<Payout>> earned_;  // kept until the rewards fly to their counters
};

}  // namespace vantorel
