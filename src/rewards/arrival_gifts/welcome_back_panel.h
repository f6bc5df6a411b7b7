// The gift for a player who comes back after a day, and later after a week or more.
#pragma once
#include "core/vantorel.h"
#include "rewards/arrival_gifts/arrival_gift_popup.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// Use playerState<WelcomeBackTimer>(). It decides when the next gift is due, and which one.
class WelcomeBackTimer {
public:
    static constexpr int MaxDays = 2;                          // so many gifts are due after a day
    static constexpr int AfterFirstWelcomebackRewardDays = 7;  // the later ones

    /// Returns whether to open the popup. Starts the wait for the first gift if none has begun.
    bool CheckWelcomePanelAppearance();
    bool IsTimerExpired();
    static void SetTimer();  // starts the wait for the next gift

    int ComebackDays = 7;     // the day whose gift is due, set when the timer has expired
    bool IsOpenOnce = false;  // the popup opens at most once in each run

private:
    bool CheckTime(Span sinceDue);
};

class WelcomeBackPanel : public ArrivalGiftPopup {
    COMPONENT_FROM(WelcomeBackPanel, ArrivalGiftPopup)

    static inline const PopupRef<WelcomeBackPanel> instance;
    /// Enters the popup among the offers that the shop opens when the player arrives on the map.
    static void start();

protected:
    std::shared_ptr<ArrivalGift> nextGift() override;
    bool offersAd() const override;
};

}  // namespace vantorel
