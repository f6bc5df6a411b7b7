// The popup that celebrates the levels won in a row, and shares them.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class StreakHintPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(StreakHintPanel, PopOpenCloseAnim, StreakCount)
    ACTIONS(ShareStreakScore)

    static inline const PopupRef<StreakHintPanel> instance;

    Ref<Text> StreakCount;

    void ShareStreakScore();

private:
    void onOpening() override;
};

}  // namespace vantorel
