#pragma once

namespace vantorel {

/// Registers the script commands of the core module.
void addCoreCommands();

}  // namespace vantorel
