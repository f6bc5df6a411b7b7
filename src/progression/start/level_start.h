// Starts a level. The start popup, the upgrade screen and the automatic start of early levels all use it.
#pragma once
#include <vector>

#include "core/session/always_alive_script.h"
#include "core/steps.h"
#include "core/store/reward.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Takes a life and the boosters, stores the choice and starts loading the level, all in one frame. If the player has
/// no life, it opens the lives popup and returns false. After an update of the game, it asks for a restart. A tester
/// may have chosen to win each level at once.
bool PlayLevel(const LevelChoice&, const std::vector<RewardType>& boostersFromStock = {});

/// Stores the chosen level as won without playing it, for a tester. Nothing is paid.
void CompletedThisLevel();

/// Refunds the life and the boosters of a level that could not start, and raises LevelStartRefunded.
void giveBackLevelStart();
struct LevelStartRefunded : Signal<> {};

/// The banners on the start popup. Each feature can add its banner to the object that it is given.
enum class StartBannerPlace { Offer, WatchAdReplay, BoosterRush, TeamQuest, MoreApps };
struct StartBanners : Steps<StartBannerPlace, Object&> {};

}  // namespace vantorel
