/*
 * Gives a returning player a gift or asks for notifications, once per player state. The caller's
 * callback is handed to whatever is shown: to the reward presenter for the gift, or to CloseAction
 * for the prompt. After a tap on the button, a focus change that finds notifications allowed pays
 * the reward, unless it was paid before, and then closes the popup.
 */
#include "ui/prompts/notification_popup_controller.h"

#include <utility>

#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/session/player_state.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/preference_keys.h"
#include "ui/reward_presenter.h"

namespace vantorel {

DEFINE_COMPONENT(NotificationPopupController)

namespace {

constexpr int FirstLevelToAsk = 13, LevelsUntilNextTime = 10;
constexpr const char* Receipt = "Notifications";

struct OpenedOnce {
    bool yes = false;
};

void giveDiamonds(const std::string& header, const std::string& receipt, const std::function<void()>& mark,
                  std::function<void()> collected) {
    service<RewardPresenter>().GenerateSpecificReward({RewardType::Diamond, 5}, header,
                                                      "Lvl_" + std::to_string(highestLevelUnlocked()), receipt, mark,
                                                      std::move(collected));
}

}  // namespace

bool NotificationPopupController::wantsToOpen() {
    using Notifications = LocalNotificationManager;
    const bool asks = highestLevelUnlocked() >= FirstLevelToAsk && Notifications::OpenNotificationAllowance();
    return !playerState<OpenedOnce>().yes && (Notifications::Has7ClaimAvailable() || asks);
}

void NotificationPopupController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // A refused call still runs the callback, so that the caller isn't left waiting. During an
    // animation the flag stays untouched.
    if (isOpenClose || std::exchange(playerState<OpenedOnce>().yes, true)) return closeCallback();
    if (LocalNotificationManager::Has7ClaimAvailable())
        return giveDiamonds("WelcomeBack After 7 Rewards!", LocalNotificationManager::ReceiptOf7Days,
                            LocalNotificationManager::SetClaimed7DaysRewards, std::move(closeCallback));
    // A player who is asked at level 15 gets 25 stored here.
    SPrefs::SetInt(PreferenceKeys::NotificationAllowedLevel, highestLevelUnlocked() + LevelsUntilNextTime);
    CloseAction = std::move(closeCallback);
    OpenPopup();
}

bool NotificationPopupController::wasRewarded() {
    // Either record is enough, the preference or the receipt.
    return SPrefs::HasKey(GetNotificationRewardKey) || Receipts::has(Receipt);
}

void NotificationPopupController::OpenPopup() {
    if (RewardText) RewardText->setActive(!wasRewarded());
    if (NormalText) NormalText->setActive(wasRewarded());
    OpenPanel();
}

void NotificationPopupController::TurnOnClick() {
    isClick = true;
    LocalNotificationManager::TurnOnClick();
}

void NotificationPopupController::onFocus(bool) {
    // Without isClick, any focus change would pay a player who allowed notifications already.
    if (isClick && isPopupOn && service<DeviceSettings>().allowsNotifications()) RewardGranted();
}

void NotificationPopupController::RewardGranted() {
    // Cleared first, so that another focus change while the reward is on view doesn't ask for it
    // again.
    isClick = false;
    if (wasRewarded()) return ClosePanel();
    const auto mark = [] { SPrefs::SetInt(GetNotificationRewardKey, 1); };
    giveDiamonds("Notification Allowance Rewards!", Receipt, mark, [self = Ref<Self>(this)] {
        // The popup may be gone by the time the reward is collected.
        if (self) self->ClosePanel();
    });
}

}  // namespace vantorel
