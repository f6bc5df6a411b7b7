#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the levelplay module.
void addLevelPlayCommands();

}  // namespace vantorel
