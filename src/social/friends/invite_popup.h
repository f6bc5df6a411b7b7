// Invites friends from outside the game. The first invitation pays diamonds.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class InvitePopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(InvitePopupController, PopOpenCloseAnim, InviteBtn, reward, infobuttonRect)
    ACTIONS(OnInviteFriendsClick, OnMessengerInviteButton_Click, OnInfoButton_Click)

    static constexpr int Diamonds = 10;

    Ref<Object> InviteBtn;
    Ref<Object> reward;  // shown until it is paid
    Ref<Object> infobuttonRect;

    static bool isPaid();
    void OnInviteFriendsClick();
    void OnMessengerInviteButton_Click();
    void OnInfoButton_Click();

    void onOpening() override;
    void onClosed() override;

private:
    void pay();
};

}  // namespace vantorel
