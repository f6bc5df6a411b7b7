// From the choice of a level to its first customer. The start panel, the upgrade screen and the early levels that
// follow one another all start levels here.
#pragma once
#include <vector>

#include "core/session/always_alive_script.h"
#include "core/steps.h"
#include "core/store/reward.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Takes a life and the boosters, remembers the choice and opens the kitchen, all in one step. Without a life the lives
/// panel opens, and the answer is false.
bool PlayLevel(const LevelChoice&, const std::vector<RewardType>& boostersFromStock = {});

/// A level that never began gives back what was taken for it.
void GiveBackLevelStart();

/// Banners on the start panel: each feature adds its own to `panel`, or nothing.
enum class StartBannerPlace { Offer, WatchAdReplay, MoreApps };
struct StartBanners : Steps<StartBannerPlace, Object&> {};

}  // namespace vantorel
