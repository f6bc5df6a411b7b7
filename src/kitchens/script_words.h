// Kitchens in scripts: `kitchen 3` opens the third truck's, with all its upgrades, `kitchen 3 0` with none.
#pragma once

namespace vantorel {

void addKitchenWords();
/// In an empty scene, ready for taps. Everything is unlocked.
void openKitchen(int truck, int upgradeLevel);

}  // namespace vantorel
