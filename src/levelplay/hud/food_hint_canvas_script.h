// The intro: what the level asks for, shown and then flown to the board above the counter.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/routine.h"

namespace vantorel {

class FoodHintCanvasScript : public Component {
    COMPONENT(FoodHintCanvasScript)

    static inline Ref<FoodHintCanvasScript> instance;

    /// Time stands still meanwhile. Given once it is over; the driver then starts the level.
    Answer<bool> StartAnimation();

    void onWake() override;
};

}  // namespace vantorel
