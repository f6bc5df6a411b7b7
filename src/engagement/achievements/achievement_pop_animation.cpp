/*
 * Announces a new achievement on a banner and then lets the caller's callback continue. Opening
 * fills the banner, records the achievement as announced and starts hold(), which ends in leave()
 * unless a click got there first. Once the panel has closed, onClosed() either hands the callback
 * on to the achievements popup or runs it itself.
 */
#include "engagement/achievements/achievement_pop_animation.h"

#include <utility>

#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_popup_controller.h"
#include "ui/arrival/offer_sounds.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(AchievementPopAnimation)

void AchievementPopAnimation::InitialPanelOpenCall(std::function<void()> closeCallback) {
    if (!AchievementClaims::newAchievement()) return closeCallback();
    panelCloseCall_ = std::move(closeCallback);
    OpenPanel();
}

void AchievementPopAnimation::onOpening() {
    hasClicked_ = wantOpenPopup_ = false;
    if (const auto fresh = AchievementClaims::newAchievement()) {
        Header->text = GetLocalizedString(fresh->first);
        trophy->picture = AchievementClaims::trophyOf(fresh->second + 1);
        AchievementClaims::AddAchievedString(fresh->first, fresh->second);
    }
    banner->play("In");
    hold();
}

Routine AchievementPopAnimation::hold() {
    constexpr float EntranceSeconds = .5f, HoldSeconds = 1.7f;
    co_await realSeconds(EntranceSeconds + HoldSeconds);
    if (hasClicked_) co_return;
    SoundManager::PlayGameplayAudios(OfferSounds::OFFER_POPUP_SPARKLE);
    particle->play();
    leave();
}

void AchievementPopAnimation::Click(bool wantOpenPopup) {
    wantOpenPopup_ = wantOpenPopup;
    leave();
}

Routine AchievementPopAnimation::leave() {
    // The click and the end of hold() both lead here, and only the first of them may close the
    // panel.
    if (std::exchange(hasClicked_, true)) co_return;
    banner->play("Out");
    co_await realSeconds(.2);
    ClosePanel();
}

void AchievementPopAnimation::onClosed() {
    // The member is emptied before the callback runs, so a callback that opens the banner again
    // can store a new one.
    const auto closed = std::exchange(panelCloseCall_, nullptr);
    if (wantOpenPopup_ && hasPopup<AchievementPopupController>())
        getPopup<AchievementPopupController>().InitialPanelOpenCall(closed ? closed : [] {});
    else if (closed)
        closed();
}

}  // namespace vantorel
