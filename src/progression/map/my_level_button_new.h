// A level on the map.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/map/level_status.h"

namespace vantorel {

class MyLevelButtonNew : public Component {
    COMPONENT(MyLevelButtonNew, face, number, halo, unlocked, parking)
    ACTIONS(OpenLevelPanel)

    Ref<Image> face;
    Ref<Text> number;
    Ref<Object> halo;      // around the level at which the player goes on
    Ref<Object> unlocked;  // the burst when it opens
    Ref<Object> parking;   // where the truck stands beside it

    void SetLevelButton(const LevelStatus&, bool isCurrent);
    /// The tap: its start panel, or the way to another level when all of this one is won.
    void OpenLevelPanel();
    void SetFirstTimeUnlocked();

    const LevelStatus& status() const { return status_; }

private:
    LevelStatus status_;
};

}  // namespace vantorel
