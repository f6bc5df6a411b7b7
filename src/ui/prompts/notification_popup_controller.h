// Asks the player to allow notifications. It rewards players who allow them, or who return through one.
#pragma once
#include <functional>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class NotificationPopupController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(NotificationPopupController, PopOpenCloseAnim, RewardText, NormalText)
    ACTIONS(TurnOnClick)

    SAVE_KEYS(GetNotificationRewardKey)  // stored: it was granted

    static bool wantsToOpen();
    /// Opens at most once in a run.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void OpenPopup();
    void TurnOnClick();

    Ref<Object> RewardText, NormalText;  // shown before and after the reward was paid

    void onFocus(bool) override;

private:
    static bool wasRewarded();
    void RewardGranted();
    bool isClick = false;  // the player has tapped the button that allows them
};

}  // namespace vantorel
