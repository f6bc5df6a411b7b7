/*
 * Draws the ladder's cells from the SeasonPassPanelUIData handed to show, while claims go to the
 * pass itself. A step's cell passes the data on to its free and its paid half, then sets its own
 * badge and bar. show stores the pass that the button handlers use later, so it has to run before
 * them. After a claim the cell plays its tick, but its other parts keep their state until show
 * runs again.
 */
#include "events/seasonpass/season_pass_cells.h"

#include "events/seasonpass/season_pass_screens.h"
#include "events/seasonpass/season_pass_sounds.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassUICellRewardInfo)
DEFINE_COMPONENT(SeasonPassRewardCellUI)
DEFINE_COMPONENT(SeasonPassCoinChestUI)

using enum SeasonPassState;

namespace {

constexpr float AboveButton = 26, WithoutButton = -14;  // the heights of a card's contents
constexpr float SizeAboveButton = .78f;

}  // namespace

// ---- one reward

bool SeasonPassUICellRewardInfo::isLocked(const SeasonPassPanelUIData& shown) const {
    // On the main pass only the paid track waits for the purchase, on other passes both tracks do.
    // This reads pass_, so show has to store the pass before it asks.
    return !shown.isSeasonPassPurchased && (track == PURCHASED || !pass_->isMainPass());
}

void SeasonPassUICellRewardInfo::show(SeasonPassController& pass, int step, const SeasonPassPanelUIData& shown) {
    pass_ = &pass;
    step_ = step;
    showRewards(pass.data.rewards(step, track));
    if (track == PURCHASED) card->picture = inColours("panel_stage", pass.look().frame);

    // The step is compared with the shown progress, but the claim is read from the save. If the
    // save has reached step 5 while the popup still shows 4, the button of step 5 stays hidden.
    const bool isReached = step <= shown.progress.reachedStep, isClaimed = pass.IsRewardClaimed(step, track);
    // The free track of a pass that isn't bought has a button too. It leads to the purchase.
    const bool leadsToPurchase = track == NORMAL && isLocked(shown) && !isClaimed;
    animation().OnResetBurstParticleAnimations();
    animation().OnResetLockObjectAnimation(isLocked(shown));
    Object& button = claimButton->object();
    // A tween left over from an earlier pop would keep writing the scale, so it is stopped before
    // the resting values are set. The same goes for the contents below.
    killTweens(button);
    button.scale = {1, 1};
    button.setActive(isReached && (leadsToPurchase || (!isLocked(shown) && canClaim())));
    killTweens(*contents);
    contents->position.y = button.active() ? AboveButton : WithoutButton;
    contents->scale = button.active() ? Vec2{SizeAboveButton, SizeAboveButton} : Vec2{1, 1};
    animation().tickObjAnimator->object().setActive(isClaimed && !isLocked(shown));
}

// One reward or two get views of their own, three or more are represented by the gift box, and an
// empty list leaves everything hidden.
void SeasonPassUICellRewardInfo::showRewards(const std::vector<RewardDataType>& rewards) {
    single->object().setActive(rewards.size() == 1);
    first->object().setActive(rewards.size() == 2);
    second->object().setActive(rewards.size() == 2);
    giftbox->setActive(rewards.size() > 2);
    if (rewards.size() == 1) single->Show(rewards[0]);
    if (rewards.size() != 2) return;
    first->Show(rewards[0]);
    second->Show(rewards[1]);
}

void SeasonPassUICellRewardInfo::explain() {
    // A claimable reward has its button, so the bubble is for the other cases. Their order
    // matters: a collected reward says so even if it is a box, and a box shows its contents even
    // while the paid track is locked.
    if (canClaim()) return;
    const std::vector<RewardDataType> rewards = pass_->data.rewards(step_, track);
    RewardInfo info;
    if (pass_->IsRewardClaimed(step_, track))
        info.text = translatable("This reward has already been collected!");
    else if (rewards.size() > 2)
        info.rewards = rewards;
    else if (track == PURCHASED && !pass_->IsSeasonPassPurchased())
        info.text = GetLocalizedString("Activate {0} to get this reward!", pass_->GetPassName());
    else
        info.text = translatable("Collect more star to unlock this stage and get this reward!");
    showRewardInfo(object(), info);
}

void SeasonPassUICellRewardInfo::claim() {
    // This comes first because the pass refuses every claim until it is bought, and the button
    // would then do nothing.
    if (pass_->needsPurchase()) return openSeasonPassPurchase(*pass_);
    // The pass checks again and returns false for a reward that is already collected, so a second
    // tap plays no tick.
    if (!pass_->OnClaimSeasonPassReward(step_, track, object())) return;
    animation().OnPlayTickObjectAnimation();
    if (track == NORMAL) SoundManager::PlayGameplayAudios(SeasonPassSounds::COOKPASS_RIGHT_TICK);
}

void SeasonPassUICellRewardInfo::popClaimButton(float delay) {
    if (!canClaim()) return;
    Sequence(*contents)
        .wait(delay)
        .append(moveToY(*contents, AboveButton, .2f))
        .join(scaleTo(*contents, SizeAboveButton, .2f));
    MainRewardCellUIAnimation& cell = object().parent()->need<MainRewardCellUIAnimation>();
    // The condition is handed over as a function, so the animation can ask again after the delay
    // instead of relying on the answer from above.
    cell.OnPlayClaimButtonPopAnimation(*claimButton, [this] { return canClaim(); }, delay);
}

// ---- one step

void SeasonPassRewardCellUI::show(SeasonPassController& pass, int step, const SeasonPassPanelUIData& shown) {
    step_ = step;
    free->show(pass, step, shown);
    paid->show(pass, step, shown);

    const SeasonPassProgress& progress = shown.progress;
    const int next = progress.reachedStep + 1;
    bar->setActive(step > 0);
    rewardCellIndexText->text = std::to_string(step);
    // Running tweens are stopped before the reset, or they would overwrite the values set here.
    killTweens(object());
    killTweens(animation());
    animation().ResetUIAnimations();
    animation().LockImagesParent->setActive(step == next);
    // With step 3 reached and 4 of 10 stars collected towards step 4, the bar of step 3 is full,
    // that of step 4 is at 0.4 and that of step 5 is empty. A step that needs no stars gives 0
    // instead of a division by zero.
    animation().progressBarFillImage->amount = step < next ? 1
                                               : step > next || progress.needed <= 0
                                                   ? 0
                                                   : float(progress.collected) / float(progress.needed);
    RefreshTargetCountBG(shown);
}

void SeasonPassRewardCellUI::RefreshTargetCountBG(const SeasonPassPanelUIData& shown) {
    const bool isReached = step_ <= shown.progress.reachedStep;
    badge->picture = isReached ? "icon_star#won" : "icon_star#empty|6E1628>D9A468,A8243A>FADDAE";
    rewardCellIndexText->colour = isReached ? Colour{} : Colour::hex(0x8A4A3A);
    rewardCellIndexText->outline = isReached ? Colour::hex(0x7A3310) : Colour{0, 0, 0, 0};
}

// ---- the chest

void SeasonPassCoinChestUI::show(SeasonPassController& pass, const SeasonPassPanelUIData& shown) {
    using enum SeasonPassCoinsChestState;
    pass_ = &pass;
    const SeasonPassProgress& progress = shown.progress;
    const SeasonPassCoinsChestState state = pass.chestState();
    int sum = 0;
    for (const RewardDataType& reward : pass.chestRewards())
        if (reward.rewardType == RewardType::Coin) sum += reward.Amount;
    coins->text = std::to_string(sum);
    next->text = GetLocalizedString("{0} more coins for every {1} stars", pass.data.totalEquivalentCoinsForGoldenChest,
                                    pass.data.totalEquivalentKeysForGoldenChest);
    bar->amount = progress.isComplete ? 1 : 0;
    // A complete but unbought pass is ACTIVE and shows the lock and the rays together.
    lock->object().setActive(state == NOT_ACTIVE || state == ACTIVE);
    claimButton->setActive(state == READY_TO_CLAIM_REWARDS);
    claimedMark->setActive(state == REWARDS_CLAIMED);
    rays->setActive(state == READY_TO_CLAIM_REWARDS || state == ACTIVE);
    picture->picture = state == REWARDS_CLAIMED ? "icon_reward_chest#open" : "icon_reward_chest#closed";
}

void SeasonPassCoinChestUI::OnButtonClick_ClaimChest() {
    // The result is null when nothing could be claimed, and then no summary opens.
    if (const auto payout = pass_->collectAllRewards()) showSeasonPassSummary(*pass_, payout->rewards());
}

void SeasonPassCoinChestUI::OnShowInfoPopUp() {
    if (lock->object().active()) lock->playFrom("Open", 0);
    RewardInfo info;
    if (!pass_->IsSeasonPassPurchased())
        info.text = GetLocalizedString("Unlock this stage and Activate {0} to get this reward!", pass_->GetPassName());
    else if (pass_->chestState() == SeasonPassCoinsChestState::READY_TO_CLAIM_REWARDS)
        info.text = translatable("Collect more keys to unlock higher reward and get reward after season ends!");
    else
        return;
    showRewardInfo(picture->object(), info);
}

}  // namespace vantorel
