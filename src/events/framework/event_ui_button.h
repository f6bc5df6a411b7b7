// The button of a timed event on the map. The framework creates it from the event's row.
#pragma once
#include <functional>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/balances/reward_target.h"
#include "ui/arrival/event_base_panel_initialzer.h"
#include "ui/widgets/side_column.h"

namespace vantorel {

class TimedEvent;

/// It shows and hides itself, and also stands in the arrival queue for the event's popup.
class EventUIButton : public EventBasePanelInitialzer {
    COMPONENT_FROM(EventUIButton, EventBasePanelInitialzer, place, tickets, ButtonImage, ButtonTimerText,
                   NotificationObject, badge, badgePicture, rim)
    ACTIONS(Click)

    Ref<SideButton> place;
    Ref<RewardTarget> tickets;
    Ref<Image> ButtonImage;
    Ref<Text> ButtonTimerText;
    Ref<Object> NotificationObject;  // the dot
    Ref<Text> badge;
    Ref<Image> badgePicture;
    Ref<Image> rim;  // shows the event's progress

    void show(TimedEvent&, Object& popup);
    /// Updates the countdown and the dot. It runs every second, so events need not call it.
    void InitMe();
    void Click();
    /// Replaces what a tap does.
    void SetOnClick(std::function<void()> action) { onClick_ = std::move(action); }

    std::string GetEventCode() const override;
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    const PopOpenCloseAnim* ownPopup() const override;

private:
    void giveTurnBackAfter(TimedEvent& visited);

    Ref<TimedEvent> event_;
    Ref<Object> popup_;
    std::function<void()> onClick_;
};

}  // namespace vantorel
