/*
 * Brings the duel into a level, as a card at the start and a strip once the level is won. Both
 * appear only if shownDuel() finds a stored duel that the player has seen in this run. The card
 * holds the level's clock from its creation until it is tapped or removed.
 */
#include "events/rivals/lightning_clash_level.h"

#include <utility>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "levelplay/boosters/gameplay_booster_activation.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(LightningClash_GamePlayStartPanel)
DEFINE_COMPONENT(LightningClash_LevelCompletePanel)

namespace {

constexpr float StripSliderSeconds = .5f;

const LightningClash* shownDuel() {
    const auto* clash = dynamic_cast<LightningClash*>(timedEvent("LightningClash"));
    // Returns null if the event is absent, unseen or without a stored duel, so callers need just
    // one check.
    return clash && clash->wasSeen && clash->duel() ? clash : nullptr;
}

}  // namespace

// ---- the card

void LightningClash_GamePlayStartPanel::onWake() {
    game().clock.holds.take(*this);
    // The card must be created only while shownDuel() finds a duel, as the result is used
    // directly.
    players->show(*shownDuel()->duel(), StripSliderSeconds);
}

void LightningClash_GamePlayStartPanel::Click() {
    // Once the hold is dropped, further taps do nothing, so the closing animation isn't started
    // again.
    if (!game().clock.holds.heldBy(*this)) return;
    game().clock.holds.drop(*this);
    animator->play("ClashEnd_Anim");
}

void LightningClash_GamePlayStartPanel::Leave() { destroy(object()); }

// ---- the level

Routine LightningClash_LevelCompletePanel::ActiveStartPanel() {
    const LightningClash* clash = shownDuel();
    if (!clash || clash->eventState() != OnlineEventState::Running) co_return;
    co_await realSeconds(1);
    // The card would stop the clock, so it waits until the level has begun and no booster
    // animation, popup or tutorial is under way.
    co_await until([] {
        const auto& boosters = GameplayBoosterActivation::instance;
        return GameController::instance->isGameStarted && (!boosters || !boosters->BoosterActivatedAimation) &&
               !OpenPopupContainer::IsActiveAnyPopup() && !OpenPopupContainer::CheckTutorialIsRunning();
    });
    // The level may have ended during the wait, and then the card would come too late.
    if (!GameController::instance->IsGameCompleted)
        create("events/rivals/lightning_clash_card", *OpenPopupContainer::instance->popupParent);
}

void LightningClash_LevelCompletePanel::UpdateScoreAtLevelComplete() {
    const LightningClash* clash = shownDuel();
    // A duel that has just been won or lost is shown too, unlike on the card, which needs a
    // running one.
    if (!clash || clash->eventState() == OnlineEventState::NotActivate) return;
    service<MoreAppsPanel>().CloseMoreAppsPanel();  // it lies at the same edge
    constexpr float FadeSeconds = .4f;
    Object& strip = create("events/rivals/lightning_clash_strip", *OpenPopupContainer::instance->popupParent);
    strip.need<LightningClashPlayers>().show(*clash->duel(), StripSliderSeconds);
    Group& group = strip.need<Group>();
    group.alpha = 0;
    fadeTo(group, 1, FadeSeconds).ease(Ease::Linear).realTime();
}

}  // namespace vantorel
