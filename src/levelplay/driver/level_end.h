// The interface that handles the end of a level. The progression module provides it.
#pragma once
#include "core/service.h"
#include "engine/data/describe.h"
#include "engine/scene/routine.h"

namespace vantorel {

ENUM(ExtraChanceType, Time = 0, Customer = 1, Constraint = 2)

/// The default implementation offers no extra chance and does nothing when a level ends.
class LevelEnd {
public:
    virtual ~LevelEnd() = default;
    /// The level is paused until the answer arrives. To continue it, give time or customers first and then answer true.
    virtual Answer<bool> OpenExtraChancePanel(ExtraChanceType) { return Answer(false); }
    /// Stores and shows the result, and pays the rewards for a win.
    virtual void GameCompleted(bool /*won*/) {}
    virtual void QuitGame();  // returns to the map without a result
    /// Called when the level could not start. Refunds what the player paid for it and returns to the map.
    virtual void levelUnavailable();
};

}  // namespace vantorel
