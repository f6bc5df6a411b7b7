/*
 * Runs the popup of the dish harvest. onCreated builds the crates, show redraws everything for one
 * track, and claimReachedCells starts once the popup is open and pays the reached crates one by
 * one. Progress and claims belong to HarvestEvent; the popup keeps only what it has on show.
 * Changing the track and claiming share isPlayingAnimation_ and the input lock, so that a crate
 * does not open while the track is changing, and onClosed resets both.
 */
#include "events/solo/harvest/harvest_controller.h"

#include <algorithm>
#include <utility>

#include "core/services/panel_snapshots.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "events/solo/harvest/harvest_keys.h"
#include "progression/map/auto_open_level_panel.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(HarvestTab)
DEFINE_COMPONENT(HarvestController)

// ---- opening and closing

void HarvestController::onCreated() {
    // drawCells reads one data entry for each crate made here, so the number of cells must stay
    // the same for the life of the popup. The settings sheet changes cells but adds none.
    for (size_t i = 0; i < HarvestDataFile::load().size(); i++) {
        Object& cell = create("events/harvest/cell", *RewardCellsGroup, "Cell-" + std::to_string(i + 1));
        cells_.emplace_back(&cell.need<HarvestCell>());
        numbers_.emplace_back(&cell.need("Number").need<HarvestRoundBlock>());
    }
    // The first opening scrolls before the layout has set this length.
    RewardCellsGroup->size.x = float(cells_.size()) * cells_.front()->object().size.x;
}

void HarvestController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // The callback must run on this path too, or the caller would wait for a popup that does not
    // open.
    if (!event().hasPrize()) return closeCallback();
    openOn(HarvestTrack::DishHarvest, std::move(closeCallback));
}

void HarvestController::openOn(HarvestTrack track, std::function<void()> closeCallback) {
    // Both values must be stored before the panel opens: onOpening takes the track, and onClosed
    // takes the callback.
    openOn_ = track;
    closeCallback_ = std::move(closeCallback);
    OpenPanel();
}

void HarvestController::onOpening() {
    SPrefs::SetInt(HarvestKeys::DishHarvestFirstTimePlay, 1);
    service<PanelSnapshots>().InitPanelOpenBalance();
    // Taking the track also resets it, so an opening that names no track starts on the free one.
    // The scroll takes 0 seconds, so the row stands at its place from the start.
    show(std::exchange(openOn_, HarvestTrack::DishHarvest), 0);
}

void HarvestController::onOpened() { claiming_ = claimReachedCells(); }

void HarvestController::onClosed() {
    // The popup can close while a claim or a change of track is unfinished. A lock left behind
    // would block the input, and a flag left set would refuse the tabs and hold up the next claim.
    state<Input>().locks.drop(*this);
    isPlayingAnimation_ = false;
    service<PanelSnapshots>().InitPanelCloseBalance("HarvestPanel", false);
    // The member is emptied before the call, so a callback that opens the popup again can store a
    // new one without losing it.
    if (const auto done = std::exchange(closeCallback_, nullptr)) done();
}

/// At the end of the week, the crates are closed again.
void HarvestController::onUpdate(float) {
    // show stores the new date in shownWeek_, so one change leads to one redraw.
    if (shownWeek_ != SPrefs::GetString(HarvestKeys::lastHarvestEndDate)) show(currentOpenHarvest_);
}

void HarvestController::Play() {
    ClosePanel();
    if (AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

// ---- the tracks

void HarvestController::SwitchSubHarvestType(HarvestTrack track) {
    const auto tab = std::ranges::find(myPanelThemes, track, [](const auto& each) { return each->visualType; });
    if (isPlayingAnimation_)
        ToastMessageController::ShowToastMessage(
            GetLocalizedString("Opening {0}, Please Wait", GetLocalizedString((*tab)->headerName)), false);
    else if (track == currentOpenHarvest_)
        ToastMessageController::ShowToastMessage("Panel Already Open!");
    else
        switchTo(track);
}

Routine HarvestController::switchTo(HarvestTrack track) {
    // While this is set, other tabs answer with a message, and the claim loop waits before its
    // next crate.
    isPlayingAnimation_ = true;
    Object& market = stall->object();
    market.scale = {.9f, .9f};
    Sequence pop(*this);
    // The stall swings from .9 through 1.03, .99 and 1.01 to 1, in .54 seconds altogether. The new
    // track is already drawn during this, because show comes before the wait.
    for (const auto& [size, seconds] : {std::pair{1.03f, .15f}, {.99f, .14f}, {1.01f, .13f}, {1.f, .12f}})
        pop.append(scaleTo(market, size, seconds).ease(Ease::Linear));
    pop.realTime();
    show(track);
    co_await pop;
    isPlayingAnimation_ = false;
}

void HarvestController::show(HarvestTrack track, float scrollSeconds) {
    currentOpenHarvest_ = track;
    shownWeek_ = SPrefs::GetString(HarvestKeys::lastHarvestEndDate);
    const bool isLocked = !event().isPurchased(track);
    boosterHarvestBuyBtn->setActive(isLocked && track == HarvestTrack::BoosterHarvest);
    spoonHarvestBuyBtn->setActive(isLocked && track == HarvestTrack::DiamondHarvest);
    playButton->setActive(!isLocked);
    UpdateDesign();
    drawCells();
    DishHarvestUserProgressInPanel->InitProgress(true, track);
    ScrollToCurrentCell(scrollSeconds);
}

void HarvestController::UpdateDesign() {
    for (const auto& tab : myPanelThemes) {
        const bool isShown = tab->visualType == currentOpenHarvest_;
        tab->buttonHighlight->setActive(isShown);
        tab->notification->setActive(!event().isPurchased(tab->visualType));
        // Highlight and lock mark are set on all tabs; the colours and the title come only from
        // the one on show.
        if (!isShown) continue;
        backImage->picture = inColours("panel_popup", tab->frame, ColourRow::Coral);
        ribbon->picture = inColours("panel_ribbon", tab->ribbon, ColourRow::Coral);
        stall->picture = inColours("harvest_stall", tab->frame, ColourRow::Gold);
        headerText->text = GetLocalizedString(tab->headerName);
        headerText->outline = outlineOf(tab->ribbon);
    }
    captionText->text = caption();
}

std::string HarvestController::caption() const {
    if (!event().isPurchased(currentOpenHarvest_))
        return GetLocalizedString(currentOpenHarvest_ == HarvestTrack::BoosterHarvest
                                      ? translatable("Unlock boosters in all crates of this week!")
                                      : translatable("Unlock diamonds in all crates of this week!"));
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    const int last = int(cells.size());
    if (HarvestEvent::activeCell(currentOpenHarvest_) > last)
        return GetLocalizedString("All crates are open! The next harvest begins on Monday.");
    // The free track may be past its last crate while a paid one still has crates to open. With 10
    // cells, 11 becomes 10, which keeps the index below within the list.
    const int active = std::min(HarvestEvent::GetActiveCirlceIndex(), last);
    return GetLocalizedString("Collect {0} dishes to win the reward! Complete all steps to win the grand prize!",
                              cells[size_t(active) - 1].RewardCellTarget);
}

void HarvestController::drawCells() {
    using enum HarvestRoundBlock::Look;
    const std::vector<HarvestData> data = HarvestDataFile::load();
    // Crates follow the track on show, numbers the free track. With the booster track at 3 and the
    // free one at 5, crates 1 and 2 are open and crate 3 hops, while numbers 1 to 4 are collected
    // and 5 is selected.
    const int active = HarvestEvent::activeCell(currentOpenHarvest_), free = HarvestEvent::GetActiveCirlceIndex();
    const bool isUnlocked = event().isPurchased(currentOpenHarvest_);
    for (int i = 0; i < int(cells_.size()); i++) {
        const int cell = i + 1;
        cells_[size_t(i)]->InitThisCell(cell, data.at(size_t(i)), cell < active, currentOpenHarvest_);
        if (cell == active && isUnlocked) cells_[size_t(i)]->showAsNext();
        numbers_[size_t(i)]->show(cell, cell < free ? Collected : cell == free ? Selected : LockedLine);
    }
}

/// Brings the active crate to the middle.
void HarvestController::ScrollToCurrentCell(float seconds) {
    const float last = float(cells_.size()) - 1, active = float(HarvestEvent::activeCell(currentOpenHarvest_)) - 1;
    constexpr float HalfTheView = 1.5f;
    // With 10 crates and the fifth active, this is (4 - 1.5) / (9 - 3), about .42. The first two
    // crates give a negative value and the last two more than 1, so both ends are clamped. The row
    // needs more than four crates to keep the divisor above 0.
    const float position = (active - HalfTheView) / (last - 2 * HalfTheView);
    MyscrollRect->scrollTo({std::clamp(position, 0.f, 1.f), 0}, seconds);
}

void HarvestController::ClickOnTargetImage() {
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    // The same cell as in the progress widget: the free track's active one, with the rewards of
    // the track on show.
    const size_t active = std::min(size_t(HarvestEvent::GetActiveCirlceIndex()), cells.size());
    const auto& rewards = cells[active - 1].rewards(currentOpenHarvest_);
    if (rewards.size() > 1)
        showRewardInfo(DishHarvestUserProgressInPanel->HarvestTargetRewardImage->object(), {.rewards = rewards});
}

void HarvestController::showUnlocked() {
    // A closed popup needs nothing, since onOpening draws it afresh.
    if (isOpen()) show(currentOpenHarvest_);
}

// ---- opening the crates

/// Changes the track by itself when a bought one is behind. The player may change it back between two crates.
Routine HarvestController::claimReachedCells() {
    constexpr double BeforeACrate = 1.2;
    // The input is locked before the first pause, but only when there is a crate to open.
    if (event().nextClaim(currentOpenHarvest_)) state<Input>().locks.take(*this);
    while (event().nextClaim(currentOpenHarvest_)) {
        co_await realSeconds(BeforeACrate);
        co_await until([this] { return !isPlayingAnimation_; });
        // Asked again after the waits, because the player may have changed the track or the claim
        // may be gone by now.
        const auto track = event().nextClaim(currentOpenHarvest_);
        if (!track) break;
        if (*track != currentOpenHarvest_) co_await switchTo(*track);
        // PlayUnlockAnimation releases the lock for the payout, so it has to be taken again for
        // each crate.
        state<Input>().locks.take(*this);
        co_await PlayUnlockAnimation(*track);
    }
    state<Input>().locks.drop(*this);
}

Routine HarvestController::PlayUnlockAnimation(HarvestTrack track) {
    // Active crate 4 has index 3, and the crate after it has index 4. Both are fixed before the
    // claim, and the rest of the routine works with them.
    const size_t cell = size_t(HarvestEvent::activeCell(track)) - 1, next = cell + 1;
    HarvestCell& crate = *cells_.at(cell);
    auto payout = event().claimCell(track, crate.crate->object());
    if (!payout) co_return;
    // This is not awaited: the number changes its colour while the lid opens.
    numbers_[cell]->PlayRoundGreen();
    co_await crate.PlayUnlockCell();

    // The player can act again while the payout is on show, and may even change the track.
    state<Input>().locks.drop(*this);
    Answer<bool> landed;
    // The payout is handed over, and its listener gives the answer that the routine waits for. The
    // next crate is not announced before that.
    Payout::show(std::exchange(payout, nullptr))->listen(*this, [landed] { landed.give(true); });
    co_await landed;
    DishHarvestUserProgressInPanel->InitProgress(true, track);
    captionText->text = caption();
    // After the last crate there is none to announce, and next would be outside both lists.
    if (next >= cells_.size()) co_return;
    // A claim on a paid track does not move the numbers.
    if (track == HarvestTrack::DishHarvest) numbers_[next]->TurnOrange();
    ScrollToCurrentCell(.5f);
    cells_[next]->showAsNext();
    UnlockedParticle->object().setWorldPosition(cells_[next]->object().worldPosition());
    UnlockedParticle->play();
}

// ---- for testers

void HarvestController::TestIncreaseDishHarvest(int IncreaseVal) {
    HarvestEvent::TestIncreaseDishHarvest(IncreaseVal);
    show(currentOpenHarvest_);
    // A second loop beside a running one would go for the same crates. The running one asks for
    // the next claim after each crate and so finds the new dishes itself.
    if (!claiming_.running()) claiming_ = claimReachedCells();
}

void HarvestController::RemoveDate() { HarvestEvent::RemoveDate(); }

void HarvestController::_cheatAddData(int cell, int dishes) {
    HarvestEvent::_cheatAddData(cell, dishes);
    // Adding 0 dishes just redraws the popup and starts the claims.
    TestIncreaseDishHarvest(0);
}

}  // namespace vantorel
