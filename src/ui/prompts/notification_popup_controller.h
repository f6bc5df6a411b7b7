// Asks the player to allow notifications, and rewards those who do or who came back for one.
#pragma once
#include <functional>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Provided by the notifications.
class NotificationOffers {
public:
    virtual ~NotificationOffers() = default;
    virtual bool OpenNotificationAllowance() const { return false; }  // it's time to ask for the permission
    virtual bool Has7ClaimAvailable() const { return false; }  // a notification brought the player back after a week
    virtual void SetClaimed7DaysRewards() {}
};

class NotificationPopupController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(NotificationPopupController, PopOpenCloseAnim, RewardText, NormalText)
    ACTIONS(TurnOnClick)

    SAVE_KEYS(GetNotificationRewardKey)  // stored: it was granted

    static bool wantsToOpen();
    /// Opens at most once in a run.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void OpenPopup();
    void TurnOnClick();

    Ref<Object> RewardText, NormalText;  // before and after the reward for allowing them

    void onFocus(bool) override;

private:
    void RewardGranted();
    bool isClick = false;  // the player went to allow them
};

}  // namespace vantorel
