#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the UI module.
void addUiCommands();

}  // namespace vantorel
