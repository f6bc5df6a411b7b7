// Shows how to throw burnt food away, the first time that some burns.
#pragma once
#include "core/input_button.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

class FoodBurnTutorial : public Component {
    COMPONENT(FoodBurnTutorial, burnHint)

    static inline Ref<FoodBurnTutorial> instance;

    Ref<Tutorial> burnHint;  // its first step is an ItemClickedTwice
    bool isFoodBurnHintRunning = false;

    bool IsFoodBurnHintAvailable() const;
    /// Holds the customers, the other stations and the level's end until the hint is over.
    void StartFoodBurnTutorial(InputButton* station);

    void onWake() override { instance = this; }

private:
    void holdLevel(bool);
};

}  // namespace vantorel
