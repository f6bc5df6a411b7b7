// The map of a truck: its levels along the road, ten to a screen, and its own truck beside the one that comes next.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "progression/map/my_level_button_new.h"

namespace vantorel {

class LevelsInitializer : public Component {
    COMPONENT(LevelsInitializer, levels)

    static inline Ref<LevelsInitializer> instance;
    static constexpr int LevelsOfAPage = 10;

    Ref<Object> levels;  // the pages with their buttons

    /// Also after anything has changed. The view goes to the level at which the player goes on.
    void InitializeLevels(int TruckID);

    int currentTruck() const { return truck_; }
    int pages() const;
    MyLevelButtonNew* buttonOf(int level) const;  // null for other trucks' levels
    MyLevelButtonNew* current() const { return buttonOf(current_); }

    /// The page of a level comes into view.
    void JumpToLevel(int level, float seconds = 0);

    void onWake() override;

private:
    std::vector<MyLevelButtonNew*> buttons_;
    int truck_ = 0, current_ = 0;
};

}  // namespace vantorel
