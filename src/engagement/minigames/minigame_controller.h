// The icon of the mini-games on the map, with its dot.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class MinigameController : public Component {
    COMPONENT(MinigameController, minigameIcon, minigameUnlockLevel, redExclaminationIcon)
    ACTIONS(OnMinigameIconClicked)

    Ref<Object> minigameIcon;
    int minigameUnlockLevel = 9999;
    Ref<Object> redExclaminationIcon;  // the dot

    /// Offers the download of missing packs, or else opens the list.
    void OnMinigameIconClicked();
    /// Raises the dot when the level that was just won unlocks a mini-game.
    void AfterDataLoaded();
    void DecideNotificationView();
    void NotificationIconStatus(bool shown);

    void onWake() override;
    void onStart() override;

private:
    void openList();
};

}  // namespace vantorel
