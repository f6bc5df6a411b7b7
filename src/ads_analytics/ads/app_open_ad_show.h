// Shows an app-open ad when the player returns to the game after a press of a phone's home key.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// It outlives scenes. A player in a level gets no ad, nor does one who has only minimised the window. A desktop has no
/// home key.
class AppOpenAdShow : public Component {
    COMPONENT(AppOpenAdShow)

    void onHomePressed() { canShowAd_ = true; }
    void onPause(bool paused) override;

private:
    void OnAppStateChanged();
    Routine ShowOpenAd();

    bool canShowAd_ = false;  // the home key was pressed since the last return
};

}  // namespace vantorel
