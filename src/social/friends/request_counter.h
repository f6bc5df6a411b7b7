// Shows how many friend requests wait for the player's answer.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

class GameFriendRequestNotificationCounter : public Component {
    COMPONENT(GameFriendRequestNotificationCounter, counterParent, counterText)

    Ref<Object> counterParent;  // hidden at 0
    Ref<Text> counterText;

    void onWake() override;

private:
    void RefreshUI();
};

}  // namespace vantorel
