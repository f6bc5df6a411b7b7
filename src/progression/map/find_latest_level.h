// Leads the player to the level that comes next, from one that has nothing left to do.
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

    void LevelButtonClick();  // a level was tapped that is completely won
    void FindExtraJobsClick();
    /// Its truck's map, and there its start panel when that is wanted.
    static void GoToLatestExtraJobAvailable(bool IsAutoOpenLevelPanel);

    Ref<Object> keys, extraShift;  // what is shown: the keys so far, or that an extra shift waits
    Ref<Text> InfokeyTxt;
    Ref<Image> TruckImage;
};

}  // namespace vantorel
