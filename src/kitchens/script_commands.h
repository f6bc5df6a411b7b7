// Kitchens in scripts: `kitchen 3` opens the third truck's, with all its upgrades, `kitchen 3 0` with none.
// `cook 0.5 0.02` works the running level to its end, with half a second from tap to tap, of which 2 % go wrong;
// a third number is the seconds after which the cook leaves.
#pragma once

namespace vantorel {

void addKitchenCommands();
/// In an empty scene, ready for taps. Everything is unlocked.
void openKitchen(int truck, int upgradeLevel);

}  // namespace vantorel
