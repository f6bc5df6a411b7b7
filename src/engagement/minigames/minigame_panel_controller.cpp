/*
 * Fills the panel with a mini-game's name and rewards, and passes a retry, paid with coins or an
 * ad, to GamePlayEventHandler.
 */
#include "engagement/minigames/minigame_panel_controller.h"

#include <algorithm>

#include "core/services/rewarded_ad.h"
#include "core/store/my_db.h"
#include "engagement/minigames/game_play_event_handler.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(MinigamePanelController)

namespace {

// An amount of 30 reads "+30 m" for a type in onlyTimers and "+30" for others. Without a MyDB
// instance, nothing counts as timed.
std::string amountText(const RewardDataType& reward) {
    const bool isTimed = MyDB::instance && std::ranges::count(MyDB::instance->onlyTimers, reward.rewardType) > 0;
    return isTimed ? GetLocalizedString("+{0} m", reward.Amount) : "+" + std::to_string(reward.Amount);
}

}  // namespace

void MinigamePanelController::SetData(const MinigameInfoScriptable& info) {
    title->text = nameOfMinigame(info.unlockOrder);
    rewards->show(info.RewardData);
    const auto cards = rewards->cards();
    // Cards and rewards are matched by position, so show has to come first.
    for (size_t i = 0; i < cards.size(); i++) cards[i]->amount->text = amountText(info.RewardData[i]);
    if (dreamImage) dreamImage->picture = info.MiniGameSquareButtonImage;
    tryAgainCoinsText->text = std::to_string(TryAgainCoinsCost);
}

void MinigamePanelController::offerRetry() {
    // Further moves change nothing while the buttons are up, so the coins are taken and the ad is
    // followed once per showing.
    if (retryButtons->active()) return;
    retryButtons->setActive(true);
    state<BalancesInView>().coins.take(*this);
    followAdReadiness(*this, [this](bool ready) { adButton->setActive(ready); });
}

void MinigamePanelController::ButtonClick_OnTryAgain() {
    if (MyDB::GetRewardData(RewardType::Coin) < TryAgainCoinsCost)
        return ToastMessageController::ShowToastMessage("You Don't Have Enough Coins !");
    // The coins are charged only when the retry has really started.
    if (GamePlayEventHandler::instance->TryAgain()) MyDB::SaveRewardData(RewardType::Coin, -TryAgainCoinsCost);
}

void MinigamePanelController::WatchAdToUnlockIt() {
    // The scene is tested because it may be gone when the ad ends.
    watchAdFor(WatchAdTypes::MiniGameTryAgain, [scene = GamePlayEventHandler::instance] {
        if (scene) scene->TryAgain();
    });
}

}  // namespace vantorel
