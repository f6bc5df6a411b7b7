// Holds a truck's own tutorials and the anchors that its kitchen's code can ask for.
#pragma once
#include <vector>

#include "engine/scene/world.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// It queues the tutorials as soon as the kitchen is built, before the level decides whether to send customers.
class Food_Container_For_Hint : public TutorialGroup {
    COMPONENT_FROM(Food_Container_For_Hint, TutorialGroup, ObjectPositions)

    static inline Ref<Food_Container_For_Hint> instance;

    std::vector<Ref<Object>> ObjectPositions;

    Object& GetGameObjectAt(int index) const { return *ObjectPositions.at(size_t(index)); }

    void onWake() override { firstWins(instance, *this); }
};

}  // namespace vantorel
