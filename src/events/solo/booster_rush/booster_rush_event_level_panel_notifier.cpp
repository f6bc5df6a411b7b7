/*
 * Shows on the start popup which boosters the streak lends and for how many seconds.
 * addToStartPopup() registers the banner, onWake() fills it, and closing the level panel plays its
 * exit clip.
 */
#include "events/solo/booster_rush/booster_rush_event_level_panel_notifier.h"

#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "events/solo/booster_rush/booster_rush_event_static_data.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/start/level_start.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterRushEventLevelPanelNotifier)

using Rush = BoosterRushEventStaticData;

void BoosterRushEventLevelPanelNotifier::addToStartPopup() {
    state<StartBanners>().add(StartBannerPlace::BoosterRush, [](Object& banners) {
        // The first tier stands for all of them: as long as the targets rise, no later one is
        // reached before it.
        if (Rush::CanApplyBooster(Rush::TierBoosters[0])) create("events/booster_rush/banner", banners);
    });
}

void BoosterRushEventLevelPanelNotifier::onWake() {
    for (size_t i = 0; i < boosters.size(); i++) {
        const SelectBoosterKey key = Rush::TierBoosters[i];
        boosters[i]->picture = service<RewardCatalogue>().GetRewardSprite(preLevelBooster(key).reward);
        // Boosters of tiers not yet reached are hidden, not greyed.
        boosters[i]->object().setActive(Rush::CanApplyBooster(key));
    }
    time->text = GetLocalizedString("{0}s", Rush::BoostersRunTime());
    GameDelegates::onLevelPanelClose().listen(*this, [this] { ClosePanel(); });
}

}  // namespace vantorel
