// Puts nonsense into the save's values, one key at a time.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers `stored_keys` and `nonsense`.
void addNonsenseCommands();

}  // namespace vantorel
