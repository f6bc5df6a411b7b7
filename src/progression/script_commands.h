#pragma once

namespace vantorel {

/// Registers the script commands of the progression module.
void addProgressionCommands();

}  // namespace vantorel
