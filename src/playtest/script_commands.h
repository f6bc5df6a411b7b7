#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the playtest module.
void addPlaytestCommands();

}  // namespace vantorel
