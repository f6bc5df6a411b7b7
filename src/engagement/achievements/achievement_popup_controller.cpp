/*
 * Fills the list of achievement cells and runs the claiming of their rewards. A cell passes its
 * button press to the popup, which claims, lets the star fly and refills the list after a pause.
 * From the claim to the end of that pause isRewardCollecting_ blocks further claims, closing and
 * refreshes from new progress. A callback given to InitialPanelOpenCall runs once the popup has
 * closed, and whether there is one also decides if a level opens after the last claims.
 */
#include "engagement/achievements/achievement_popup_controller.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/progress/game_data_save.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_keys.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/achievements/achievement_tutorial_condition.h"
#include "engine/loading/scenes.h"
#include "progression/map/auto_open_level_panel.h"
#include "progression/progress_sounds.h"
#include "social/data/user_manager.h"
#include "ui/effects/counting.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(AchievementCell)
DEFINE_COMPONENT(AchievementPopupController)
DEFINE_COMPONENT(AchievementTutorialCondition)

namespace {

// This is the length of StarMoveAnimation: .3 + .5 for the star and .12 + .1 + .08 for the
// trophy's bounce. Change them together, because finishClaims waits this long before it refills
// the cells.
constexpr float StarSeconds = 1.1f;  // until the trophy has changed
constexpr int LastLevelOfBeginners = 10;

/// A finished kind is golden, however many steps it has.
PictureName trophy(int claimedSteps, bool isFinished) {
    // With five steps, the finishes are 0, 1 and 2 for as many claims, then still 2 until the
    // fifth claim gives 3.
    return AchievementClaims::trophyOf(isFinished ? 3 : std::min(claimedSteps, 2));
}

}  // namespace

// ---- a cell

void AchievementCell::SetCell(const AchivementProgressData& data) {
    // A cell that was empty before has its sign and trophy hidden, so they are shown again here.
    showSign(true);
    data_ = data;
    const AchievementTargetData& step = data.nextStep();
    const int target = step.AchievedTargetAmount;
    HeaderText->text = GetLocalizedString(AchievementClaims::GetAchievemtCellData(data.type)->header);
    DescriptionText->text = AchievementClaims::GetDescription(data.type, target);
    showProgress(data, target);
    RewardAmount->Show(step.rewardData);
    Trophy->picture = trophy(data.claimedSteps(), data.HasAllClaimed());
    StarObject->setActive(false);
    // A finished kind is Claimed whatever its progress, so this is tested before isClaimable().
    state_ = data.HasAllClaimed() ? AchivementState::Claimed
             : data.isClaimable() ? AchivementState::Claim
                                  : AchivementState::Go;
    SetClaimBtn();
}

void AchievementCell::setEmpty() {
    showSign(false);
    state_ = AchivementState::Go;
    animator->play(nameOf(state_));
}

void AchievementCell::showSign(bool shown) {
    sign->setActive(shown);
    Trophy->object().setActive(shown);
}

/// Counts up to a reached target. Other progress is shown at once.
void AchievementCell::showProgress(const AchivementProgressData& data, int target) {
    const auto show = [this, target](double progress) {
        ProgressText->text = std::to_string(int(progress)) + " / " + std::to_string(target);
    };
    // A count still running from the cell's former content would go on overwriting the new text.
    counting_.kill();
    // A claimable bar starts empty and then rises to full. Otherwise 30 of 120 fills a quarter,
    // and without the casts the whole-number division would give 0.
    Progress->set(data.isClaimable() ? 0 : float(data.CurrentProgress) / float(target));
    show(data.CurrentProgress);
    if (!data.isClaimable()) return;
    Progress->riseTo(1);
    counting_ = countTo(*this, 0, data.CurrentProgress, .5f, show).ease(Ease::Linear).realTime();
}

void AchievementCell::SetClaimBtn() {
    struct Look {
        const char *label, *picture, *outline;
    };
    // The state is the index, so the rows must keep the order of AchivementState.
    static const Look Looks[] = {{translatable("Go"), "button_primary#normal|Green>Teal", "#0C3F4C"},
                                 {translatable("Claim"), "button_primary#normal", "#1C5420"},
                                 {translatable("Claimed"), "button_primary#disabled", "#5E5052"}};
    const Look& look = Looks[int(state_)];
    BtnText->text = GetLocalizedString(look.label);
    BtnText->outline = fromData<Colour>(look.outline);
    ClaimBtn->object().need<Image>().picture = look.picture;
    ClaimBtn->interactable = state_ != AchivementState::Claimed;
    animator->play(nameOf(state_));
}

void AchievementCell::ButtonClick() {
    auto& popup = *object().getInParents<AchievementPopupController>();
    if (state_ == AchivementState::Go) popup.goToLevel();
    if (state_ == AchivementState::Claim) popup.claim(*this, data_.type);
}

// Only the look and state_ change here. data_ still holds the steps from before the claim, which
// is why the trophy is worked out with one more: with 2 of 3 steps claimed, it becomes golden.
void AchievementCell::StarMoveAnimation() {
    state_ = AchivementState::Claimed;
    SetClaimBtn();
    Object& star = *StarObject;
    star.setActive(true);
    // The last flight left the star at the trophy and at full size.
    star.position = {};
    star.scale = {};
    Sequence(*this)
        .append(scaleTo(star, 1.2f, .3f))
        .append(jumpTo(star, Trophy->object().worldPosition(), 1.2f, .5f))
        .call([this] {
            StarObject->setActive(false);
            Trophy->picture = trophy(data_.claimedSteps() + 1, data_.claimedSteps() + 1 == int(data_.Claimed.size()));
            TrophyParticle->play();
            SoundManager::PlayGameplayAudios(ProgressSounds::KEY_ADD_SPARKLE);
        })
        .append(scaleTo(Trophy->object(), 1.18f, .12f))
        .append(scaleTo(Trophy->object(), .92f, .1f))
        .append(scaleTo(Trophy->object(), 1, .08f))
        .realTime();
}

// ---- the popup

bool AchievementPopupController::IsFirstTimeUnlocked() {
    // onClosed sets this flag, and only if the popup was opened with a callback.
    return !SPrefs::GetBool(AchievementKeys::IsFirstTimeOpenAchievementPopup);
}

void AchievementPopupController::onCreated() {
    AchievementStaticClass::onPanelUpdate().listen(*this, [this] {
        // A refresh during a claim would refill the cells while the star is flying. finishClaims
        // makes up for it if the popup stays open.
        if (isOpen() && !isRewardCollecting_) SetDataInUI();
    });
}

void AchievementPopupController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    panelCloseCall_ = std::move(closeCallback);
    OpenPanel();
}

void AchievementPopupController::SetDataInUI() {
    const auto kinds = AchievementClaims::sorted();
    // The number is rounded up to an even one: 5 kinds give 6 cells, the last of them empty, and 6
    // stay 6.
    const int cells = int(kinds.size() + 1) / 2 * 2;  // the last shelf is as wide as the others
    list->show(cells, [kinds](Object& row, int index) {
        auto& cell = row.need<AchievementCell>();
        size_t(index) < kinds.size() ? cell.SetCell(kinds[size_t(index)]) : cell.setEmpty();
    });
    list->scrollTo(0);
}

void AchievementPopupController::claim(AchievementCell& cell, Achievements kind) {
    // A second press during the animation is ignored, so one claim is finished before the next
    // begins.
    if (std::exchange(isRewardCollecting_, true)) return;
    AchievementClaims::Claim(kind, cell.ClaimBtn->object());
    cell.StarMoveAnimation();
    finishClaims(false);
}

Routine AchievementPopupController::finishClaims(bool closes) {
    co_await realSeconds(StarSeconds + .4);
    isRewardCollecting_ = false;
    if (!closes) {
        SetDataInUI();
        co_return;
    }
    // This must be read before ClosePanel, because onClosed empties the callback. If there is one,
    // it decides what comes next and no level is opened here.
    const bool opensLevel = !panelCloseCall_;
    ClosePanel();
    if (opensLevel) AutoOpenLevelPanel::instance->Play();
}

// While rewards are being collected this does nothing, and with nothing to claim it closes at
// once. Otherwise it claims everything first, and unless the player is a beginner the popup then
// stays open until the next press.
void AchievementPopupController::ClosePopup() {
    if (isRewardCollecting_) return;
    if (!AchievementClaims::HasClaimAvailable()) return ClosePanel();
    isRewardCollecting_ = true;
    list->scrollTo(0);
    // The rewards start from the last claimable cell on show, or from the popup itself if there is
    // none.
    Object* from = &object();
    for (AchievementCell* cell : object().allInChildren<AchievementCell>())
        if (cell->object().active() && cell->state() == AchivementState::Claim) {
            from = &cell->ClaimBtn->object();
            cell->StarMoveAnimation();
        }
    AchievementClaims::claimAll(*from);
    // At level 10 the popup closes after the claims, and from level 11 on it refreshes instead.
    finishClaims(highestLevelUnlocked() <= LastLevelOfBeginners);
}

void AchievementPopupController::goToLevel() {
    if (isRewardCollecting_) return;
    // ClosePopup claims everything, so this has to be asked before it. If there was something to
    // claim, finishClaims decides about closing and the level, and opening one here would cut into
    // the animation.
    const bool hadClaim = AchievementClaims::HasClaimAvailable();
    ClosePopup();
    if (!hadClaim) AutoOpenLevelPanel::instance->Play();
}

void AchievementPopupController::Tst_AddProgress() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    AchievementStaticClass::AddAmount(Tst_Achievement, Tst_Progress);
}

void AchievementPopupController::onClosed() {
    AchievementClaims::SaveAllRemaingNotification();
    UserManager::UpdatedUserIfRequire();
    if (const auto closed = std::exchange(panelCloseCall_, nullptr)) {
        // The flag is saved before the callback runs, and from then on the condition of the
        // tutorial no longer passes.
        SPrefs::SetBool(AchievementKeys::IsFirstTimeOpenAchievementPopup, true);
        closed();
    }
}

}  // namespace vantorel
