// Stored values in scripts: `set LifeStorage 3`, `expect stored:LifeStorage = 3`.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// The form of a value decides its stored type: 3 is an int, 0.5 a float, true a bool, and anything else a string.
void addCoreCommands();

}  // namespace vantorel
