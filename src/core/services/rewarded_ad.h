// Pays for a rewarded ad, even if the panel that offered it is gone when the ad ends:
//
//     watchAdFor(WatchAdTypes::DiamondAds, [panel = Ref(this)] {
//         claim({.header = "Free diamonds"}, {{RewardType::Diamond, 2}}, NoMark);
//         if (panel) panel->refresh();
//     });
#pragma once
#include <functional>

#include "core/services/ads_service.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Shows a rewarded ad and calls `pay` once if the player earns the reward. `pay` outlives the caller, so it captures
/// values and Refs, never `this`. A new request replaces a pending one of the same type. `started` is called with
/// whether the ad is on the screen.
void watchAdFor(WatchAdTypes, std::function<void()> pay, std::function<void(bool)> started = {});

/// Starts to load a rewarded ad, and waits until one is ready, which may be never. Show a watch button after it.
Until untilRewardedAdIsReady();

}  // namespace vantorel
