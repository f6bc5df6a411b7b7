#pragma once

namespace vantorel {

/// Registers the script commands of the levelplay module.
void addLevelPlayCommands();

}  // namespace vantorel
