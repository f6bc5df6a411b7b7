/*
 * Runs one booster toggle, from its state to its look. MyBoosterState isn't stored: it is worked
 * out from the unlock level, the stock, the unlimited timer and a possible loan. A tap changes
 * selected_ or forced_, reports the lock or leads to the shop, and show redraws the toggle from
 * the current values. Initialize comes first, because it resets the flags and links the timer.
 * BoosterDeductCondition tells whether the choice costs one from the stock.
 */
#include "progression/start/my_booter_button.h"

#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/driver/game_controller.h"
#include "progression/start/new_level_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"
#include "ui/top_panel_objects.h"

namespace vantorel {

DEFINE_COMPONENT(MyBooterButton)

namespace {

constexpr int UnlockGift = 3, UnlockEffects = 2, ShopBoosterPage = 2;

RewardType rewardOf(SelectBoosterKey key) { return preLevelBooster(key).reward; }
int stockOf(SelectBoosterKey key) { return MyDB::GetRewardData(rewardOf(key)); }
int unlockLevelOf(SelectBoosterKey key) { return service<RewardCatalogue>().GetBoosterUnlockedAt(rewardOf(key)); }

}  // namespace

bool isNewlyUnlocked(RewardType booster) {
    // For a booster unlocked at level 5, levels 5 and 6 give 0 and 1, which are true. Level 4
    // gives -1 and level 7 gives 2, which are false.
    const int levelsSince = highestLevelUnlocked() - service<RewardCatalogue>().GetBoosterUnlockedAt(booster);
    return levelsSince == 0 || levelsSince == 1;
}

bool MyBooterButton::IsTimerActive() const { return !MyDB::IsTimerExpired(nameOf(preLevelBooster(BoosterType).timer)); }
// The timer object stays active until the next show, so an active object with an expired timer
// marks the gap between the two.
bool MyBooterButton::hasTimerJustEnded() const { return buttonTimer->object().active() && !IsTimerActive(); }

/// A lent booster is active from the start of a level. Once its time is over, the pause popup offers only the stock.
bool MyBooterButton::IsBoosterHuntAvailable() const {
    return !GameController::instance && service<LentBoosters>().CanApplyBooster(BoosterType);
}

MyBooterButton::BoosterState MyBooterButton::MyBoosterState() const {
    // The lock is tested first, so neither stock nor a loan opens a booster before its level.
    if (highestLevelUnlocked() < unlockLevelOf(BoosterType)) return BoosterState::Locked;
    const bool isThere = stockOf(BoosterType) > 0 || IsTimerActive() || IsBoosterHuntAvailable();
    return isThere ? BoosterState::Available : BoosterState::NeedToPurchase;
}

void MyBooterButton::Initialize(bool inForce) {
    // With inForce, the toggle is selected and later ignores taps.
    inForce_ = selected_ = inForce;
    forced_ = false;
    buttonTimer->storageID = preLevelBooster(BoosterType).timer;
    // This comes before show, which draws the lock for as long as the unlock effect runs.
    ActiveUnlockedEffect();
    show();
}

void MyBooterButton::selectWhenFree() {
    if (MyBoosterState() == BoosterState::Locked || !(IsTimerActive() || IsBoosterHuntAvailable())) return;
    selected_ = true;
    show();
}

// A forced booster is paid for even while a loan or unlimited use covers it, provided that the
// stock has one. Otherwise a selected booster costs one only if neither makes it free. With a
// stock of 4 and a loan, the result is false until a tap sets forced_.
bool MyBooterButton::BoosterDeductCondition() const {
    if (forced_ && stockOf(BoosterType) > 0) return true;
    return IsBoosterSelected() && !IsTimerActive() && !IsBoosterHuntAvailable();
}

void MyBooterButton::SelectUnselectBooster() {
    // During the unlock effect the toggle still looks locked, so a tap would act on a state that
    // the player can't see yet.
    if (inForce_ || unlocking_.running()) return;
    switch (MyBoosterState()) {
        case BoosterState::Locked:
            if (!ToastMessageController::THIS && EventComingSoonScriptObject)
                return EventComingSoonScriptObject->OpenComingSoonTextAnim();
            ToastMessageController::ShowToastMessage(GetLocalizedString("Unlock At Level-", unlockLevelOf(BoosterType)),
                                                     false);
            return;
        case BoosterState::NeedToPurchase:
            return buy();
        case BoosterState::Available:
            break;
    }
    SoundManager::PlayGameplayAudios(SoundManager::BoosterTap);
    if (selected_ && IsBoosterHuntAvailable())
        useLent();
    else
        selected_ = !selected_;
    show();
    punch(*BoosterImage, BoosterImage->object().scale, {.15f, .15f}, .3f, 3).realTime();
}

/// A lent booster is always active, so a tap toggles whether one from the player's stock is added.
void MyBooterButton::useLent() {
    if (forced_) {
        forced_ = false;
    } else if (stockOf(BoosterType) > 0) {
        // The stock isn't touched here. The cost is settled when the level starts.
        forced_ = true;
        ToastMessageController::ShowToastMessage(
            translatable("You Also have earned this reward from Booster Rush Event"));
    } else {
        ToastMessageController::ShowToastMessage(
            translatable("You don't have booster, But you earned Booster Rush event reward!"));
        buy();
    }
}

void MyBooterButton::buy() {
    // On the map the shop replaces the start popup. In a level it opens above the pause popup, so that nothing goes on.
    auto* start = builtPopup<NewLevelPanel>();
    if (start && object().isInside(start->object())) start->PopAnimInstance->Back();
    TopPanelObjects::shopWanted().raise(ShopBoosterPage);
}

/// Celebrates a newly unlocked booster and gives three for free.
void MyBooterButton::ActiveUnlockedEffect() {
    const std::string shown = nameOf(BoosterType) + "_IsUnlocked";
    const int times = SPrefs::GetInt(shown);
    // The stored count allows two showings, at counts 0 and 1, and stops at 2.
    if (inForce_ || times >= UnlockEffects || !isNewlyUnlocked(rewardOf(BoosterType))) return;
    // The count and the gift are written together, because the count is what prevents a second
    // gift.
    SPrefs::transaction([&] {
        SPrefs::SetInt(shown, times + 1);
        if (times == 0 && stockOf(BoosterType) == 0) MyDB::SaveRewardData(rewardOf(BoosterType), UnlockGift);
    });

    // Initialize can run again during the effect, so the old sequence is stopped first. The scale
    // is reset because a finished run leaves the lock at 0.
    unlocking_.kill();
    LockedImage->scale = {1, 1};
    // The particles start after 0.7 + 0.15 + 0.15 = 1 s. The closing show then replaces the lock
    // with the real state.
    unlocking_ = Sequence(*LockedImage)
                     .wait(.7f)
                     .append(scaleTo(*LockedImage, 1.3f, .15f))
                     .append(scaleTo(*LockedImage, 0, .15f))
                     .call([this] {
                         BoosterUnlockedParticle->play();
                         SoundManager::PlayGameplayAudios(SoundManager::UI_BOJECT_ADD_SPARKLE);
                     })
                     .realTime()
                     .finally(*this, [this] { show(); });
}

/// A reward may arrive while the popup is open, for example from the wheel above it.
void MyBooterButton::onUpdate(float) {
    // No redraw happens just after the timer ends: show would hide the timer object,
    // hasTimerJustEnded would turn false, and the old selection would count again before
    // OnTimerRunsOutLevelP resets it.
    if (shownStock_ != stockOf(BoosterType) && !hasTimerJustEnded()) show();
}

void MyBooterButton::show() {
    const BoosterState now = unlocking_.running() ? BoosterState::Locked : MyBoosterState();
    const bool isLocked = now == BoosterState::Locked;
    const bool runs = !isLocked && IsTimerActive();
    BackImage->picture = isLocked ? "panel_card#locked" : selected_ ? "panel_card#selected" : "panel_card#normal";
    BoosterImage->picture = service<RewardCatalogue>().GetRewardSprite(rewardOf(BoosterType));
    BoosterImage->colour.a = isLocked ? .35f : 1;
    BoosterImage->grey = isLocked ? 1 : 0;
    LockedImage->setActive(isLocked);
    UnlockedAtText->text = GetLocalizedString("Level {0}", unlockLevelOf(BoosterType));
    GreenTickImage->setActive(selected_);
    PlusPurchaseImage->setActive(!selected_ && now == BoosterState::NeedToPurchase);
    // At most one of the tick, the plus and the badge is visible. This line reads the plus image,
    // so it must follow the line that sets it.
    StateCounterObject->setActive(!selected_ && !runs && !isLocked && !PlusPurchaseImage->active());
    // onUpdate compares the stock with this value, so a redraw happens only after a change.
    shownStock_ = stockOf(BoosterType);
    CounterText->text = std::to_string(shownStock_);
    buttonTimer->object().setActive(runs);
    if (runs) buttonTimer->RunTimer();
}

}  // namespace vantorel
