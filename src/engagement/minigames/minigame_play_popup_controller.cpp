/*
 * Presents a mini-game before it is played or retried, and loads its scene from the buttons. The
 * status given to OpenPanel chooses the texts and buttons, and SetPanelView keeps the number that
 * the buttons load. Both are set before the base class opens the panel, because onOpening reads
 * the status.
 */
#include "engagement/minigames/minigame_play_popup_controller.h"

#include "core/services/rewarded_ad.h"
#include "engagement/minigames/game_play_event_handler.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/minigames/minigame_panel_controller.h"
#include "rewards/balances/balances_in_view.h"

namespace vantorel {

DEFINE_COMPONENT(MinigamePlayPopupController)

using enum MinigamePlayPopupStatus;

void MinigamePlayPopupController::OpenPanel(const MinigameInfoScriptable& info, MinigamePlayPopupStatus status) {
    openType = status;
    const bool failed = status == TryAgainView;
    headerText->text = GetLocalizedString(failed ? headerTryAgainString : headerPlayString);
    PlayAgainHeaderText->text = GetLocalizedString(failed ? failString : retryString);
    if (coinPrice) coinPrice->text = std::to_string(MinigamePanelController::instace->TryAgainCoinsCost);
    SetPanelView(info);
    PopOpenCloseAnim::OpenPanel();
}

void MinigamePlayPopupController::SetPanelView(const MinigameInfoScriptable& info) {
    minigameImage->picture = info.MiniGameWideImage;
    rewardObject->show(info.RewardData);
    minigameUnlockOrder = info.unlockOrder;
}

void MinigamePlayPopupController::onOpening() {
    PlayBtn->setActive(openType == PlayView);
    // The button starts hidden and appears only when an ad is ready. In PlayView nothing follows
    // the ads, so it stays hidden.
    showAdButton(false);
    if (openType != PlayView) followAdReadiness(*this, [this](bool ready) { showAdButton(ready); });
    if (openType == TryAgainView) state<BalancesInView>().coins.take(*this);
}

void MinigamePlayPopupController::onClosed() { state<BalancesInView>().coins.drop(*this); }

void MinigamePlayPopupController::showAdButton(bool adIsReady) {
    PlayAgainBtn->setActive(adIsReady);
    // Without an ad, PlayWithCoin shows the note, while TryAgainView shows neither note nor
    // button.
    noAdNote->setActive(!adIsReady && openType == PlayWithCoin);
}

void MinigamePlayPopupController::ClickedOnPlayBtn() {
    // The free play is used up only if the scene loads.
    if (loadMinigameScene(minigameUnlockOrder)) state<MinigameDataHelper>().PlayedMinigameForFree(minigameUnlockOrder);
}

void MinigamePlayPopupController::ClickedOnTryAgainBtn() {
    // Copies the number, so the callback does not depend on the popup still being there.
    watchAdFor(WatchAdTypes::MiniGameTryAgain, [number = minigameUnlockOrder] { loadMinigameScene(number); });
}

void MinigamePlayPopupController::CloseClickedOnMinigameScene() {
    ClosePanel();
    GamePlayEventHandler::instance->ClickedOnCloseBtn();
}

}  // namespace vantorel
