// The card with the last winner of a wheel's jackpot.
#pragma once
#include "core/vantorel.h"
#include "engagement/wheel/spin_wheels.h"
#include "engine/base/date.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

class SpinnerJacpotUserHandler : public Component {
    COMPONENT(SpinnerJacpotUserHandler, portrait, userName, timeAgo)

    Ref<ProfilePictureController> portrait;
    Ref<Text> userName, timeAgo;

    /// Shows the latest known winner, or a made-up one.
    void SetWonData(SpinnerType);
    /// The player has won this wheel's jackpot. A player who is signed in is shown to everybody.
    static void UserWonJackpot(SpinnerType);

    void onEnable() override;  // asks for the published winner
    void onUpdate(float) override;

private:
    SpinnerType wheel_ = SpinnerType::Premium;
};

}  // namespace vantorel
