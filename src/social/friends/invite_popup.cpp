/*
 * Opens the share sheet or the messenger for an invitation and pays the reward for the first one.
 * Both buttons check the connection, start the sharing and then call pay, which does nothing once
 * isPaid is true. The same check decides at each opening whether the reward is shown.
 */
#include "social/friends/invite_popup.h"

#include "accounts/account_keys.h"
#include "core/online/internet.h"
#include "core/services/panel_snapshots.h"
#include "core/services/sharing.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "rewards/claim.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(InvitePopupController)

namespace {

constexpr const char* Receipt = "Invitation";

}  // namespace

bool InvitePopupController::isPaid() {
    // Either mark is enough: the number in the preferences or the receipt that pay hands to claim.
    // Whoever changes the receipt's name must keep both places on the same constant.
    return SPrefs::GetInt(AccountKeys::IsInviteOnce) != 0 || Receipts::has(Receipt);
}

void InvitePopupController::onOpening() {
    service<PanelSnapshots>().InitPanelOpenBalance();
    reward->setActive(!isPaid());
}
void InvitePopupController::onClosed() { service<PanelSnapshots>().InitPanelCloseBalance("InvitePopup", false); }

void InvitePopupController::OnInviteFriendsClick() {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    service<Sharing>().InviteFriendsThroughNativeShare();
    pay();
}
void InvitePopupController::OnMessengerInviteButton_Click() {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    service<Sharing>().InviteFriendsThroughFBMessenger();
    pay();
}

void InvitePopupController::OnInfoButton_Click() {
    showRewardInfo(
        *infobuttonRect,
        {.text = translatable("Your friend need to approve the friend request.\nYour friend need to complete "
                              "the in-game tutorial.\nYou will get rewards for new players only.")});
}

void InvitePopupController::pay() {
    if (isPaid()) return;
    // Hidden here already, because onOpening would only update it the next time.
    reward->setActive(false);
    // The preference is set in the callback and not before claim, so starting a claim doesn't set
    // it by itself.
    claim({.header = "Invite friends", .flyFrom = &*InviteBtn, .receipts = {Receipt}},
          {{RewardType::Diamond, Diamonds}}, [] { SPrefs::SetInt(AccountKeys::IsInviteOnce, 1); });
}

}  // namespace vantorel
