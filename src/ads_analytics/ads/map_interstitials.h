// The interstitials on the map.
#pragma once

namespace vantorel {

/// Offers an interstitial whenever a popup leaves the map, unless the player is busy with a truck or the kitchen.
void showInterstitialsBetweenPopups();

/// True while the highest unlocked level is the first or the last one of a truck.
bool IsNewTruckUnlocked();

}  // namespace vantorel
