// Explains to the player that the save was damaged or can't be used.
#pragma once
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SaveNoticePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(SaveNoticePopup, PopOpenCloseAnim, restored, lost, unavailable)

    Ref<Object> restored, lost, unavailable;  // one message for each SaveProblem

    static void openIfNeeded();
    static void warnWhenDiskIsFull();  // with a toast, in any scene; call it once in each run

private:
    void onOpening() override;
};

}  // namespace vantorel
