// Invites friends from outside the game. The first invitation pays diamonds.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class InvitePopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(InvitePopupController, PopOpenCloseAnim, InviteBtn, reward)
    ACTIONS(OnInviteFriendsClick, OnMessengerInviteButton_Click)

    static constexpr int Diamonds = 10;

    Ref<Object> InviteBtn;
    Ref<Object> reward;  // shown until it is paid

    static bool isPaid();
    void OnInviteFriendsClick();
    void OnMessengerInviteButton_Click();

    void onOpening() override;

private:
    void pay();
};

}  // namespace vantorel
