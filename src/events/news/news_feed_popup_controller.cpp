/*
 * Shows the feed's entries as rows and handles the taps on them. Initilization() asks NewsFeed for
 * both lists, and fill() spreads each over reusable rows. A tapped row closes the panel, reports
 * to the controller and runs the entry's callback. The controller sets the saved dot from the
 * number of rewards it has found.
 */
#include "events/news/news_feed_popup_controller.h"

#include "engine/loading/scenes.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(NewsFeedsCell)
DEFINE_COMPONENT(NewsFeedPopupController)

void NewsFeedPopupController::Initilization() {
    state<NewsFeed>().filling.raise();
    fill(News, state<NewsFeed>().news(), NewsFeedCellState::Go);
    const int rewards = fill(Rewards, state<NewsFeed>().rewards(), NewsFeedCellState::Collect);
    // With two or more rewards a tap leaves the dot on, and the next fill counts again.
    IsLastRewardClaim = rewards == 1;
    NewsFeed::SetNotificationKey(rewards > 0);
}

int NewsFeedPopupController::fill(const NewFeedBlock& block, const std::vector<NewsFeedEventBtnState>& entries,
                                  NewsFeedCellState cellState) {
    Object& content = *block.Content;
    const int count = int(entries.size());
    while (content.childCount() < count) create("events/news/row", content);
    // Surplus rows are hidden, not removed: after 5 entries, a list of 3 leaves rows 3 and 4
    // inactive for later use.
    for (int i = 0; i < content.childCount(); i++) {
        content.child(i).setActive(i < count);
        if (i < count) content.child(i).need<NewsFeedsCell>().SetData(entries[size_t(i)], cellState);
    }
    block.NoRewardFound->setActive(count == 0);
    return count;
}

void NewsFeedPopupController::rowTapped(NewsFeedCellState cellState) {
    if (cellState == NewsFeedCellState::Collect && IsLastRewardClaim) NewsFeed::SetNotificationKey(false);
}

// ---- a row

void NewsFeedsCell::SetData(const NewsFeedEventBtnState& entry, NewsFeedCellState wanted) {
    // The row needs its own copy, because the list that the entry comes from is gone after
    // Initilization().
    btnScript = entry;
    cellState = wanted;
    const bool collects = cellState == NewsFeedCellState::Collect;
    Icon->picture = entry.Icon;
    NameText->text = GetLocalizedString(entry.Name);
    DescriptionText->text = GetLocalizedString(collects ? entry.ClaimDescription : entry.Description);
    BtnText->text = collects ? GetLocalizedString("Collect") : GetLocalizedString("Go");
}

void NewsFeedsCell::Click() {
    auto* feed = object().getInParents<NewsFeedPopupController>();
    if (auto* popup = object().getInParents<PopOpenCloseAnim>()) popup->ClosePanel();
    // On a mismatch nothing is collected: the row and the dot stay as they are.
    if (NewAlertPopupController::CheckServerTimeIsMisMatched()) {
        openPopup<NewAlertPopupController>();
        return;
    }
    if (feed) feed->rowTapped(cellState);
    const bool collects = cellState == NewsFeedCellState::Collect;
    // Hidden before the callback runs, so the row can't be tapped again until the next fill.
    if (collects) object().setActive(false);
    (collects && btnScript.EventClaimClick ? btnScript.EventClaimClick : btnScript.EventUnlockedClick)();
}

}  // namespace vantorel
