/*
 * Shows the mini-games as rows of cards, locked or playable by the player's stars. The first
 * opening fills the list: it takes the star total, cuts the mini-games into rows and gives the
 * long list a callback that hands a row's data to its cards. A card compares its own need with the
 * total kept in the popup's shared instance, so the total has to be set before any card is filled.
 * A tap leads to the play popup or, on a locked card, to a toast.
 */
#include "engagement/minigames/minigame_selection_popup_controller.h"

#include <algorithm>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/session/global_variable.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_asset_bundle_downloader.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/minigames/minigame_keys.h"
#include "engagement/minigames/minigame_play_popup_controller.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(MinigamePanelCard)
DEFINE_COMPONENT(MinigamePanelRow)
DEFINE_COMPONENT(MinigameSelectionPopupController)

namespace {

constexpr int FirstLevelWithMinigames = 6;

// Zero or less means unlocked. A mini-game that needs 12 stars gives 3 at a total of 9, and -2 at
// 14. The total dates from the last filling of the list.
int starsMissingFor(const MinigameInfoScriptable& info) {
    return info.unlockAtLevel - MinigameSelectionPopupController::instance->totalStars;
}

}  // namespace

// ---- a card

void MinigamePanelCard::SetCardData(const std::optional<MinigameInfoScriptable>& info) {
    holder->setActive(info.has_value());
    if (!info) return;
    myDataSource = *info;
    unlocked = starsMissingFor(*info) <= 0 || state<GlobalVariable>()._Cheat_MinigameUnlockAll;
    const auto& minigames = state<MinigameDataHelper>();
    const bool isNew = minigames.IsFreePlayAvalible(info->unlockOrder);
    const bool playedLast = unlocked && minigames.GetLastPlayedMinigame() == info->unlockOrder;

    cardImage->picture = info->MiniGameSquareButtonImage;
    cardImage->grey = tabImage->grey = unlocked ? 0 : 1;
    lockObject->setActive(!unlocked);
    prize->show(info->RewardData);
    starsNeeded->text = std::to_string(info->unlockAtLevel);
    // A locked card shows neither icon, an unlocked one shows exactly one of the two.
    newIcon->setActive(unlocked && isNew);
    tryAgainIcon->setActive(unlocked && !isNew);
    lastPlayedGreen->setActive(playedLast);
    SetThemeData(playedLast ? 1 : 0);
    minigameText->text = nameOfMinigame(info->unlockOrder);
    minigameText->colour = unlocked ? fontNormalColor : fontDarkColor;
    // This comes last, because a mini-game that was played last is unlocked too and its colour
    // must win over the normal one.
    if (playedLast) minigameText->colour = fontLastPlayedColor;
}

void MinigamePanelCard::SetThemeData(int index) {
    for (const auto& each : changer) each->SetTheme(index);
}

void MinigamePanelCard::OnClickCard() {
    if (!unlocked)
        return ToastMessageController::ShowToastMessage(GetLocalizedString(unlockToast, starsMissingFor(myDataSource)),
                                                        false);
    using enum MinigamePlayPopupStatus;
    // Asked again at the tap, since the free play may have been used after the card was filled.
    const bool isFree = state<MinigameDataHelper>().IsFreePlayAvalible(myDataSource.unlockOrder);
    MinigamePlayPopupController::instance->OpenPanel(myDataSource, isFree ? PlayView : PlayWithCoin);
}

void MinigamePanelRow::UpdateData(const MinigameRowData& row) {
    for (size_t i = 0; i < myCards.size(); i++) {
        myCards[i]->object().setActive(i < row.rowCards.size());
        if (i < row.rowCards.size()) myCards[i]->SetCardData(row.rowCards[i]);
    }
    const auto emptySlots =
        size_t(std::ranges::count(row.rowCards, false, &std::optional<MinigameInfoScriptable>::has_value));
    // A filler's index tells how many slots it covers: two empty slots show fillers[1] alone. A
    // full row shows none, as i + 1 is never 0.
    for (size_t i = 0; i < fillers.size(); i++) fillers[i]->setActive(i + 1 == emptySlots);
}

// ---- the popup

bool MinigameSelectionPopupController::IsOpenOnce() {
    // onOpening writes the key that is looked for here, so after the first opening the answer
    // stays true.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) < FirstLevelWithMinigames ||
           !state<MiniGameAssetBundleDownloader>().IsDownloaded() || SPrefs::HasKey(MinigameKeys::IsAutoOpenOnce);
}

void MinigameSelectionPopupController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    OpenPanel();
    CloseAction = std::move(closeCallback);
}

void MinigameSelectionPopupController::onOpening() {
    SPrefs::SetBool(MinigameKeys::IsAutoOpenOnce, true);
    if (rows_.empty()) FillMinigameSelectionPopupData();
    MoveToFirstIfFirstTimeOpne();
}

void MinigameSelectionPopupController::FillMinigameSelectionPopupData() {
    totalStars = state<GameDataSave>().GetTotalStars();
    const auto& minigames = state<MinigameDataHelper>();
    rows_.clear();
    for (int first = 0; first < minigames.TotalMinigames(); first += totalCollums) {
        MinigameRowData& row = rows_.emplace_back();
        // Each row asks for totalCollums entries, the last one too: seven mini-games in three
        // columns ask for the indexes 0 to 8.
        for (int i = first; i < first + totalCollums; i++) row.rowCards.push_back(minigames.GetMinigameInfo(i));
    }
    const int total = minigames.TotalMinigames();
    const auto last = minigames.GetMinigameInfo(total - 1);
    // The last mini-game stands for the whole list, so it should be the one that needs the most
    // stars.
    const bool areMoreToCome = total <= totalCollums || (last && starsMissingFor(*last) > 0);
    footer->text = GetLocalizedString(areMoreToCome ? "Win stars to unlock more minigames!"
                                                    : "Pull the pins and bring the penguin to the treasure!");
    panelInfiniteScroll->show(int(rows_.size()), [this](Object& row, int index) {
        row.need<MinigamePanelRow>().UpdateData(rows_[size_t(index)]);
    });
}

void MinigameSelectionPopupController::MoveToFirstIfFirstTimeOpne() {
    // exchange returns the old flag, so only the first call scrolls.
    if (!std::exchange(isOpenedInSession, true)) panelInfiniteScroll->scrollTo(openMoveToIndex);
}

}  // namespace vantorel
