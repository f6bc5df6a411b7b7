// The pause, and the way out of a level.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"

namespace vantorel {

class PauseScript : public Component {
    COMPONENT(PauseScript, PauseBtn)
    ACTIONS(PauseGamePlay, ResumeGamePlay, OpenQuitConfirmation)

    static inline Ref<PauseScript> instance;

    Ref<Object> PauseBtn;

    void PauseGamePlay();  // when it is allowed now
    void ForcedPauseGamePlay();
    void ResumeGamePlay();  // switches on the boosters that were chosen meanwhile
    void OpenQuitConfirmation();
    void UpdateBoosters();  // their stock has changed
    bool CheckConditions_ForOpen() const;

    void onWake() override;
    void onFocus(bool) override;
};

}  // namespace vantorel
