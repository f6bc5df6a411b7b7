#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the rewards module.
void addRewardCommands();

}  // namespace vantorel
