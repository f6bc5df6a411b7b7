#pragma once
#include "core/vantorel.h"

namespace vantorel {

class GameController;

/// Returns the level that the player plays. Throws ScriptError if there is none.
GameController& runningLevel();

/// Registers the script commands of the levelplay module.
void addLevelPlayCommands();

}  // namespace vantorel
