#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the commands for gifts and bubbles that no screen opens yet.
void addGiftCommands();

}  // namespace vantorel
