// The button of a level on the map.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/map/level_status.h"

namespace vantorel {

class MyLevelButtonNew : public Component {
    COMPONENT(MyLevelButtonNew, face, number, halo, unlocked, parking, KeyHolder, keyPositions)
    ACTIONS(OpenLevelPanel)

    Ref<Image> face;
    Ref<Text> number;
    Ref<Object> halo;                       // marks the next level to play
    Ref<Object> unlocked;                   // the effect that plays when the level is unlocked
    Ref<Object> parking;                    // where the truck parks
    Ref<Object> KeyHolder;                  // marks the sub-level that still holds the key
    std::vector<Ref<Object>> keyPositions;  // the star of each sub-level

    void SetLevelButton(const LevelStatus&, bool isCurrent);
    /// Opens the level's start popup, or FindLatestLevel if the level is fully won.
    void OpenLevelPanel();
    void SetFirstTimeUnlocked();

    const LevelStatus& status() const { return status_; }

private:
    LevelStatus status_;
};

}  // namespace vantorel
