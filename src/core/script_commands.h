#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the core module.
void addCoreCommands();

}  // namespace vantorel
