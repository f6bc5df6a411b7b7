// Stored values in scripts: `set LifeStorage 3`, `expect stored:LifeStorage = 3`.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// The look of a value says what it is stored as: 3, 0.5, true, or else a text.
void addCoreCommands();

}  // namespace vantorel
