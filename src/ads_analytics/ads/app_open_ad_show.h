// Shows an app-open ad when the player returns to the game.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// It outlives scenes. Minimising the window counts as a press of the home key. A player in a level gets no ad.
class AppOpenAdShow : public Component {
    COMPONENT(AppOpenAdShow)

    void onPause(bool paused) override;

private:
    void OnAppStateChanged();
    Routine ShowOpenAd();

    bool canShowAd_ = false;  // the player has left since the last return
};

}  // namespace vantorel
