// The popup that gives an hour of unlimited lives once a day.
#pragma once
#include <functional>

#include "engine/scene/object.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class Free1HrUnlimitedTime : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(Free1HrUnlimitedTime, PopOpenCloseAnim, heart)
    ACTIONS(Claim)

    static inline const PopupRef<Free1HrUnlimitedTime> instance;

    Ref<Object> heart;

    /// True if today's hour can be claimed. The check itself changes nothing.
    static bool CheckForDailyInfiniteHeart();
    /// Returns false if the hour was already claimed today.
    static bool claimDailyHour(Ref<Object> flyFrom);

    static bool wantsToOpen();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void Offer(std::function<void()> closed);
    void Claim();
};

}  // namespace vantorel
