// The interface of an event whose levels have a kitchen of its own. The build-up event provides it.
#pragma once
#include <optional>

#include "core/service.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "leveldata/kitchen.h"
#include "leveldata/level_config.h"

namespace vantorel {

/// Used for a level with LevelChoice::IsBuildEvent. By default no such level can start.
class EventLevels {
public:
    virtual ~EventLevels() = default;
    /// Answers the menu, the upgrades and the unlocked items for this level, or nothing if the event's pack is missing.
    virtual Answer<std::optional<Kitchen>> openKitchen(const LevelConfig&) {
        return Answer<std::optional<Kitchen>>(std::nullopt);
    }
    /// Shows the event's own street behind the truck, and answers when that is done.
    virtual Answer<bool> addBackdrop(Object& /*truck*/) { return Answer(false); }
    /// Returns the number that the player sees for a level.
    virtual int numberOf(int level) const { return level; }
};

}  // namespace vantorel
