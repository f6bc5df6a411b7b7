/*
 * Draws the treasure board and turns taps into payments. NewSetUp redraws the boxes, the info and
 * the members from the event, on opening, after a box was paid and when the leaderboard users
 * change. isOver_ holds the state read on opening, so the board doesn't switch to its finished
 * look midway. isRewardCollecting_ is set while a payment is shown, and holds back both closing
 * and redraws from the leaderboard.
 */
#include "events/team/treasure/team_treasure_popup.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "social/data/current_team.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TeamTreasure_InfoPopupScript)
DEFINE_COMPONENT(TeamTreasurePopupController)

// ---- what the team plays for

void TeamTreasure_InfoPopupScript::SetData(int collectedStars, int totalStars, const PictureName& box,
                                           const std::vector<RewardDataType>& rewards) {
    show(box, GetLocalizedString("Collect {0} more stars as a team!", totalStars - collectedStars), rewards);
}

void TeamTreasure_InfoPopupScript::show(const PictureName& shown, const std::string& text,
                                        const std::vector<RewardDataType>& rewards) {
    picture->picture = shown;
    DescriptionText->text = text;
    TotalRewards->show(rewards);
}

// ---- the board

void TeamTreasurePopupController::onCreated() {
    // Read before NewSetUp first changes the height, as the value to return to.
    fullHeight_ = members->object().size.y;
    FillerObject->claimTapped.listen(*this, [this](int box) { OpenBox(box); });
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] {
        // A redraw during a payment would disturb the boxes while rewards are still being shown.
        // The callback in OpenBox redraws afterwards.
        if (!isOpen() || isRewardCollecting_) return;
        event().refresh();  // a team-mate has won a star
        NewSetUp(true);
    });
}

void TeamTreasurePopupController::onOpening() {
    const TeamDetail& team = *CurrentTeam::Team();
    TeamIcon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team.TeamIcon);
    TeamNameText->text = team.TeamName;
    isRewardCollecting_ = false;
    isOver_ = event().isOver();
    NewSetUp();
}

void TeamTreasurePopupController::NewSetUp(bool isUpdate) {
    // The record can disappear while the board is open, and showMembers dereferences it.
    if (!event().record()) return;
    ClaimButton->setActive(isOver_);
    ClaimText->text = GetLocalizedString(event().hasPrize() ? translatable("Claim") : translatable("Continue"));
    Object& list = members->object();
    // Measured from the present height, so repeated calls add no further shift. From 800 to 600,
    // shorter is 200 and the centre moves up by 100; the next call finds 0. Going back gives -200
    // and undoes both.
    const float shorter = list.size.y - (isOver_ ? heightAboveClaim : fullHeight_);
    list.size.y -= shorter;
    list.position.y += shorter / 2;  // its upper edge stays
    SetRewardBoxes();
    showInfo();
    showMembers(isUpdate);
}

void TeamTreasurePopupController::SetRewardBoxes() {
    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    std::vector<Milestone> milestones;
    for (size_t i = 0; i < boxes.size(); i++)
        milestones.push_back({.threshold = boxes[i].GoalScore,
                              .rewards = boxes[i].ContainsRewards,
                              .claimed = event().isClaimed(i),
                              .picture = FillerObject->chests.at(i),
                              .withheld = event().GetUserScore() == 0});
    const bool isFinished = std::ranges::all_of(milestones, &Milestone::claimed);
    FillerObject->object().setActive(!isFinished);
    EndFillerObject->setActive(isFinished);
    // Starts from the stars shown last and runs to the present score: 40 shown and 45 reached
    // fills from 40 to 45. If the score has fallen to 10, as in a new hunt, min starts it at 10.
    FillerObject->show(milestones, std::min(shownStars_, event().GetTeamScore()));
    shownStars_ = event().GetTeamScore();
    FillerObject->animateTo(shownStars_);
}

void TeamTreasurePopupController::showInfo() {
    const TeamTreasureData data = teamTreasureData();
    if (isOver_)
        return info->show("event_treasure_box#open", GetLocalizedString("The treasure hunt is over!"),
                          event().waitingRewards());
    // The first unclaimed box decides, as each path below returns. With goals of 100, 200 and 300,
    // the first box claimed and 150 stars, the text asks for 50 more. The podium appears once all
    // boxes are claimed.
    for (size_t i = 0; i < data.boxes.size(); i++) {
        if (event().isClaimed(i)) continue;
        const TeamTreasureGiftBox& box = data.boxes[i];
        const PictureName& picture = FillerObject->chests.at(i);
        if (event().GetTeamScore() < box.GoalScore)
            return info->SetData(event().GetTeamScore(), box.GoalScore, picture, box.ContainsRewards);
        // The team has enough stars at this point, so a box that is still locked means that the
        // player has none.
        const char* const reached = event().isUnlocked(i) ? translatable("Your team has reached this box!")
                                                          : translatable("Win a level to open this box!");
        return info->show(picture, GetLocalizedString(reached), box.ContainsRewards);
    }
    info->show("icon_podium", GetLocalizedString("The best members get a prize at the end"), data.givenRewards);
}

void TeamTreasurePopupController::showMembers(bool isUpdate) {
    std::vector<RankedEntry> entries = TreasureStars.memberEntries(
        *event().record(), TeamTreasure::RequiredScoreForClaimReward, teamTreasureData().givenRewards);
    for (RankedEntry& entry : entries)
        if (entry.score == 0) entry.prize.clear();
    isUpdate ? members->update(entries) : members->show(entries);
}

// ---- rewards

void TeamTreasurePopupController::OpenBox(int box) {
    if (NewAlertPopupController::CheckServerTimeIsMisMatched()) {
        openPopup<NewAlertPopupController>();
        return;
    }
    if (!event().record())  // the player was removed from the team while the board is open
        return ToastMessageController::ShowToastMessage("Team not Found Please create or join!");
    const Shown shown = event().OpenBox(size_t(box), &FillerObject->marker(box));
    // The box is locked or already claimed, so nothing was paid and the board stays as it is.
    if (!shown) return;
    FillerObject->setClaimed(box);
    isRewardCollecting_ = true;
    shown->listen(*this, [this] {
        isRewardCollecting_ = false;
        NewSetUp();
        // NewSetUp has just shown the end picture if this was the last box. ClosePopup then
        // collects what else is waiting, and works because the flag was cleared first.
        if (EndFillerObject->active()) ClosePopup();
    });
}

void TeamTreasurePopupController::ClosePopup() {
    if (isRewardCollecting_) return;
    // The window may have ended while the device is offline. The next visit reads the result, and then settles it.
    const Shown shown = event().isOver() && !isOver_ ? nullptr : event().collect();
    // Nothing was paid, so there is nothing to wait for.
    if (!shown) return ClosePanel();
    // Stays set while the panel closes, so a second tap can't collect again. onOpening clears it.
    isRewardCollecting_ = true;
    shown->listen(*this, [this] { ClosePanel(); });
}

// ---- for testers

void TeamTreasurePopupController::TestAdd10Score() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    event().TestAdd10Score();
    NewSetUp();
}

void TeamTreasurePopupController::TestFinishedEvent() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    // Both flags are needed: with isOver_ still false, ClosePopup would leave the result for the
    // next visit instead of settling it.
    event().IsTestFinished = isOver_ = true;
    ClosePopup();
}

}  // namespace vantorel
