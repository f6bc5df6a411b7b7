// The popup for a level that is fully won. It leads the player to the next playable level.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class FindLatestLevel : public PopOpenCloseAnim {
    COMPONENT_FROM(FindLatestLevel, PopOpenCloseAnim, keys, InfokeyTxt, TruckImage, extraShift)
    ACTIONS(FindExtraJobsClick)

    static inline const PopupRef<FindLatestLevel> instance;

    void LevelButtonClick();  // call it when a fully won level is tapped
    void FindExtraJobsClick();
    /// Shows the next playable level on its truck's map, and opens its start popup if IsAutoOpenLevelPanel is true.
    static void GoToLatestExtraJobAvailable(bool IsAutoOpenLevelPanel);

    Ref<Object> keys, extraShift;  // one is shown: the keys so far, or the hint at an extra shift
    Ref<Text> InfokeyTxt;
    Ref<Image> TruckImage;
};

}  // namespace vantorel
