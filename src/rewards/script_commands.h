#pragma once

namespace vantorel {

/// Registers the script commands of the rewards module.
void addRewardCommands();

}  // namespace vantorel
