// The panel beside a running mini-game. It shows the rewards, and sells a retry for coins or an ad.
#pragma once
#include "engagement/minigames/minigame_data.h"
#include "rewards/widgets/reward_row.h"

namespace vantorel {

class MinigamePanelController : public Component {
    COMPONENT(MinigamePanelController, title, rewards, dreamImage, tryAgainCoinsText, TryAgainCoinsCost, retryButtons,
              adButton)
    ACTIONS(ButtonClick_OnTryAgain, WatchAdToUnlockIt)

    static inline Ref<MinigamePanelController> instace;

    Ref<Text> title;
    Ref<RewardRow> rewards;
    Ref<Image> dreamImage;  // optional
    int TryAgainCoinsCost = 10;
    Ref<Text> tryAgainCoinsText;
    Ref<Object> retryButtons, adButton;

    /// Shows the panel for the running mini-game.
    void SetData(const MinigameInfoScriptable&);
    /// The mini-game calls it at the first move, because until then a retry would change nothing.
    void offerRetry();
    void hideRetry() { retryButtons->setActive(false); }

    void ButtonClick_OnTryAgain();
    void WatchAdToUnlockIt();

    void onWake() override { instace = this; }
};

}  // namespace vantorel
