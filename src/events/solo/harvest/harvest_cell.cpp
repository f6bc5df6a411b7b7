/*
 * Draws one crate and the number below it for the popup, which calls InitThisCell and show on each
 * redraw. The crate keeps its cell and track, so that a later tap can explain the right rewards.
 * The number keeps only its look, which decides whether it may still turn to the selected picture.
 */
#include "events/solo/harvest/harvest_cell.h"

#include "engine/motion/tween.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/harvest/harvest_sounds.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(HarvestCell)
DEFINE_COMPONENT(HarvestRoundBlock)

namespace {

constexpr size_t ManyRewards = 5;  // these are shown as a chest

// Views without a reward are switched off too, so nothing from an earlier track stays visible.
// Rewards beyond the number of views are not shown.
void fill(const std::vector<Ref<RewardView>>& views, const std::vector<RewardDataType>& rewards, bool shown) {
    for (size_t i = 0; i < views.size(); i++) {
        views[i]->object().setActive(shown && i < rewards.size());
        if (shown && i < rewards.size()) views[i]->Show(rewards[i]);
    }
}

}  // namespace

// ---- the crate

void HarvestCell::InitThisCell(int CellID, const HarvestData& Celldata, bool IsCellRewardCollected,
                               HarvestTrack track) {
    // The data is copied because the popup passes an element of a list that lives only during its
    // redraw. All three members must be set before showRewards reads them.
    CellID_ = CellID;
    Celldata_ = Celldata;
    track_ = track;
    for (const auto& one : produce) one->picture = Celldata.HarvestSprite;
    crate->play(IsCellRewardCollected ? "Opened" : "Closed");
    showRewards();
}

void HarvestCell::showRewards() {
    const std::vector<RewardDataType>& rewards = Celldata_.rewards(track_);
    // Two rewards go in the row with a plus between them, four go in the grid, and five leave both
    // empty and show the chest. All three groups are set on each call, since a crate can change
    // its track.
    const bool inRow = rewards.size() < 3, inGrid = !inRow && rewards.size() < ManyRewards;
    fill(horizontalRewardCell, rewards, inRow);
    fill(verticaleRewardCell, rewards, inGrid);
    horizontalReward_Plus->setActive(rewards.size() == 2);
    CenterImage->object().setActive(rewards.size() >= ManyRewards);
}

Routine HarvestCell::PlayUnlockCell() {
    SoundManager::PlayGameplayAudios(HarvestSounds::HarvestCrateOpens);
    crate->play("Open");
    // Whoever awaits this goes on only when the clip has played to its end.
    co_await realSeconds(crate->length("Open"));
}

void HarvestCell::ShowRewardsDetails() {
    const HarvestEvent& harvest = *state<StartChecks>().find<HarvestEvent>();
    // The order of the checks matters: a locked track gets its offer first, an opened crate then
    // stays silent, and a chest lists its rewards. Only closed crates with fewer rewards reach the
    // text about dishes.
    if (!harvest.isPurchased(track_))
        return ToastMessageController::ShowToastMessage(
            track_ == HarvestTrack::BoosterHarvest ? translatable("Unlock the booster harvest to claim this reward!")
                                                   : translatable("Unlock the diamond harvest to claim this reward!"));
    if (crate->is("Opened")) return;
    const std::vector<RewardDataType>& rewards = Celldata_.rewards(track_);
    if (rewards.size() >= ManyRewards) return showRewardInfo(crate->object(), {.rewards = rewards});
    const bool isNext = CellID_ == HarvestEvent::GetActiveCirlceIndex();
    // A target of 40 with 25 dishes served leaves 15. If nothing is missing, or the crate is not
    // the free track's active one, the general text is shown.
    const int missing = Celldata_.RewardCellTarget - HarvestEvent::progress();
    showRewardInfo(
        crate->object(),
        {.text = isNext && missing > 0 ? GetLocalizedString("Serve {0} more dishes to open this crate!", missing)
                                       : translatable("The crates open one after another!")});
}

// ---- its number

void HarvestRoundBlock::show(int number, Look look) {
    // The number may be redrawn in the middle of its fade, so the tween is stopped and the full
    // alpha restored.
    killTweens(*RoundBlockImage);
    RoundBlockImage->colour.a = 1;
    RoundBlockText->text = std::to_string(number);
    setLook(look);
}

void HarvestRoundBlock::setLook(Look look) {
    look_ = look;
    RoundBlockImage->picture = look == Look::Collected  ? "harvest_number#collected"
                               : look == Look::Selected ? "harvest_number#selected"
                                                        : "harvest_number#locked";
}

void HarvestRoundBlock::PlayRoundGreen() {
    constexpr float FadeSeconds = .2f;
    // The picture changes while it is invisible, between two fades of .2 seconds each.
    Sequence(*this)
        .append(fadeTo(*RoundBlockImage, 0, FadeSeconds))
        .call([this] { setLook(Look::Collected); })
        .append(fadeTo(*RoundBlockImage, 1, FadeSeconds))
        .realTime();
}

void HarvestRoundBlock::TurnOrange() {
    // A collected number must not fall back to selected.
    if (look_ != Look::Collected) setLook(Look::Selected);
}

}  // namespace vantorel
