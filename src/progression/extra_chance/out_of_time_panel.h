// A small popup in place of the extra chance offer when the time of a level is over. The setting
// progression.smallTimeOffer turns it on.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

inline const Setting<bool> SmallTimeOffer("progression.smallTimeOffer", false,
                                          "Offers more time in a small popup, without diamonds and bundles.");

class OutOfTimePanel : public PopOpenCloseAnim {
    COMPONENT_FROM(OutOfTimePanel, PopOpenCloseAnim, YesButtonOutOfTime, WatchAdButtonOutOfTime, OutOfTimeMyChances)
    ACTIONS(UseChanceSuccessOutOfTime, WatchAds)

    static inline const PopupRef<OutOfTimePanel> instance;

    Ref<Object> YesButtonOutOfTime;      // spends a stored chance
    Ref<Object> WatchAdButtonOutOfTime;  // shown while an ad is ready
    Ref<Text> OutOfTimeMyChances;

    /// Answers whether the level goes on. Closing the popup declines.
    Answer<bool> OpenTimeOutSmall();
    void UseChanceSuccessOutOfTime();
    void WatchAds();
    void WatchAdSuccess();

    void onOpening() override;
    void onClosed() override { answer_.give(false); }
    void onUpdate(float) override;

private:
    void goOn();
    Answer<bool> answer_;
};

}  // namespace vantorel
