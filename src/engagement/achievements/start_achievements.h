// The parts of the achievements that run without their popup.
#pragma once

namespace vantorel {

void startAchievements();
void countForAchievements();
/// Records whether the truck's whole kitchen is upgraded.
void recordUpgradesOf(int truck);

}  // namespace vantorel
