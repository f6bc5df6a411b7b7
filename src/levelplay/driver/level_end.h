// What comes after the last customer, the last second or a broken rule. The progression room provides it.
#pragma once
#include "core/service.h"
#include "engine/data/describe.h"
#include "engine/scene/routine.h"

namespace vantorel {

ENUM(ExtraChanceType, Time = 0, Customer = 1, Constraint = 2)

/// Alone it offers no chance, and leaves a level that has ended as it is.
class LevelEnd {
public:
    virtual ~LevelEnd() = default;
    /// The level stands still until the answer. True: it goes on, and time or customers were given before the answer.
    virtual Answer<bool> OpenExtraChancePanel(ExtraChanceType) { return Answer(false); }
    /// Pays, stores and celebrates, or consoles.
    virtual void GameCompleted(bool /*won*/) {}
    virtual void QuitGame();  // to the level screen, without a result
    /// The level could not begin: gives back what was paid for it and leads back.
    virtual void LevelUnavailable();
};

}  // namespace vantorel
