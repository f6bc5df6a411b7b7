// The popup that starts a mini-game: for free the first time, and after that for a rewarded ad.
#pragma once
#include "engagement/minigames/minigame_data.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// The first play, the retry after a loss, and a later play from the list.
ENUM(MinigamePlayPopupStatus, PlayView = 0, TryAgainView = 1, PlayWithCoin = 2)

class MinigamePlayPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(MinigamePlayPopupController, PopOpenCloseAnim, headerText, minigameImage, PlayBtn, PlayAgainBtn,
                   PlayAgainHeaderText, noAdNote, coinPrice, rewardObject)
    ACTIONS(ClickedOnPlayBtn, ClickedOnTryAgainBtn, CloseClickedOnMinigameScene)

    static inline const PopupRef<MinigamePlayPopupController> instance;

    static constexpr const char* headerPlayString = translatable("MiniGame");
    static constexpr const char* headerTryAgainString = translatable("Failed!");
    static constexpr const char* retryString = translatable("Play Again");
    static constexpr const char* failString = translatable("Try Again");

    Ref<Text> headerText, PlayAgainHeaderText;
    Ref<Image> minigameImage;
    Ref<Object> PlayBtn, PlayAgainBtn;
    Ref<Object> noAdNote;  // stands in for PlayAgainBtn until an ad is ready
    Ref<Text> coinPrice;   // of the retry that only the mini-game's scene offers
    Ref<RewardRow> rewardObject;

    void OpenPanel(const MinigameInfoScriptable&, MinigamePlayPopupStatus);
    void SetPanelView(const MinigameInfoScriptable&);

    void ClickedOnPlayBtn();
    void ClickedOnTryAgainBtn();
    void CloseClickedOnMinigameScene();

    void onOpening() override;
    void onClosed() override;

private:
    void showAdButton(bool adIsReady);

    int minigameUnlockOrder = 0;
    MinigamePlayPopupStatus openType = MinigamePlayPopupStatus::PlayView;
};

}  // namespace vantorel
