#pragma once

namespace vantorel {

/// Adds the script commands that control downloads.
void addContentCommands();

}  // namespace vantorel
