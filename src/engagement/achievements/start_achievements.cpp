/*
 * Hooks the achievements into the parts of the game that show or trigger them: the map feature,
 * the arrival popup, the news feed and the deletion of user data. They receive functions instead
 * of current values, so a prize or an unlock is looked up when they ask.
 */
#include "engagement/achievements/start_achievements.h"

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_pop_animation.h"
#include "engagement/achievements/achievement_popup_controller.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/map_features.h"
#include "events/news/news_feed.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

void startAchievements() {
    countForAchievements();
    // HasClaimAvailable is passed without being called, so a prize is looked up afresh at each
    // call. The arrived callback reads the truck index only when it runs, so it records the truck
    // that is current then, not the one at registration.
    state<MapFeatures>().add("Achievements", {.hasPrize = AchievementClaims::HasClaimAvailable, .arrived = [] {
                                                  AchievementClaims::Initlized();
                                                  recordUpgradesOf(AlwaysAliveScript::instance->CurrentTruckIndex);
                                              }});
    state<ArrivalPanels>().addPopup<AchievementPopAnimation>(
        ArrivalPlace::NewAchievement, [] { return AchievementClaims::newAchievement().has_value(); });
    state<NewsFeed>().add({.EventName = "Achievements",
                           .Name = translatable("Achievements"),
                           .Description = translatable("Fill the shelf with trophies"),
                           .ClaimDescription = translatable("A trophy is ready for your shelf"),
                           .Icon = "icon_trophy",
                           .checkIsActiveEvent = AchievementStaticClass::IsUnlocked,
                           .checkEventClaim = AchievementClaims::HasClaimAvailable,
                           .EventUnlockedClick = [] { openPopup<AchievementPopupController>(); }});
    GameDelegates::deleteUserDataInvoke().listen(AchievementStaticClass::DeleteAllData);
}

}  // namespace vantorel
