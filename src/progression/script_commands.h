#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the progression module.
void addProgressionCommands();

}  // namespace vantorel
