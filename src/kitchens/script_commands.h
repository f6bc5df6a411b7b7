// Script commands for kitchens. `kitchen 3` opens the third truck's kitchen fully upgraded, and `kitchen 3 0` opens it
// without upgrades.
#pragma once

namespace vantorel {

void addKitchenCommands();
/// Opens a kitchen without a level, with all items unlocked and ready for taps.
void openKitchen(int truck, int upgradeLevel);

}  // namespace vantorel
