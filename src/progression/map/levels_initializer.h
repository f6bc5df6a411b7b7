// Builds a truck's map, which has its level buttons along a road, ten to a page.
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

    Ref<Object> levels;  // the parent of the pages and their buttons

    /// Lays out the map and scrolls to the next level to play. Call it again after progress changes.
    void InitializeLevels(int TruckID);

    int currentTruck() const { return truck_; }
    int pages() const;
    MyLevelButtonNew* buttonOf(int level) const;  // null for other trucks' levels
    MyLevelButtonNew* current() const { return buttonOf(current_); }

    /// Scrolls to the page of a level.
    void JumpToLevel(int level, float seconds = 0);

    void onWake() override;

private:
    std::vector<MyLevelButtonNew*> buttons_;
    int truck_ = 0, current_ = 0;
};

}  // namespace vantorel
