// Compares the player with the other players whose records are loaded:
//
//     if (const auto& others = service<OtherPlayers>(); others.isLoaded()) compareWith(others.reachedLevels());
#pragma once
#include <vector>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The social module provides it.
class OtherPlayers {
public:
    virtual ~OtherPlayers() = default;
    virtual bool isLoaded() const { return false; }
    /// Returns the highest unlocked level of each loaded player.
    virtual std::vector<int> reachedLevels() const { return {}; }
};

}  // namespace vantorel
