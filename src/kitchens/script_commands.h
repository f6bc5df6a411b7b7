#pragma once
#include <string>

namespace vantorel {

/// Registers the script commands of the kitchens module.
void addKitchenCommands();
/// Opens the kitchen in an empty scene, with everything unlocked and ready for taps.
void openKitchen(const std::string& name, int upgradeLevel);
void openKitchen(int truck, int upgradeLevel);

}  // namespace vantorel
