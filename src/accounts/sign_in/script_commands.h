#pragma once

namespace vantorel {

/// Registers the script commands for signing in.
void addSignInCommands();

}  // namespace vantorel
