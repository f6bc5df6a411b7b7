/*
 * Shows one quest with its goals, progress and members, and lets the player choose, switch to or
 * leave it. ShowPanel sets the quest and opens the popup; onOpening fills it and starts a watch
 * that closes it when it is outdated. While it is open, changes of quest or user data lead back to
 * refresh, which reads the event and the table anew. The buttons pass through askToEndTask if a
 * running quest would be lost, then tell TeamQuestEvent and close the popup.
 */
#include "events/team/quest/team_quest_detail_popup.h"

#include <algorithm>
#include <iterator>

#include "core/game_delegates.h"
#include "engine/input/input.h"
#include "events/team/quest/team_quest_event.h"
#include "rewards/popups/unclaimed_reward_popup.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "ui/language/localization.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(TeamQuestPlace)
DEFINE_COMPONENT(TeamQuestEventQuestInfoPopUp)

void TeamQuestPlace::show(const Player& player, bool isOwn, bool isDone) {
    card->picture = player && isOwn ? "panel_card#selected" : player ? "panel_card#normal" : "bar_value#card";
    portrait->object().setActive(bool(player));
    name->text = player ? player->DisplayName : GetLocalizedString("Free place");
    done->setActive(player && isDone);
    nobody->setActive(!player);
    if (player) portrait->SetData(player);
}

void TeamQuestEventQuestInfoPopUp::onCreated() {
    TeamQuestEvent::Instance()->onCurrentQuestDataChanged.listen(*this, [this] {
        if (isOpen()) refresh();
    });
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] {
        // Signals that come while followTeam still waits for the finger need no second routine,
        // since its refresh reads the data only at the end.
        if (isOpen() && !following_.running()) following_ = followTeam();
    });
}

void TeamQuestEventQuestInfoPopUp::ShowPanel(size_t quest) {
    // Must be set before OpenPanel, because onOpening refreshes for this quest.
    quest_ = quest;
    OpenPanel();
}

/// The board beneath then closes too, so this waits for the answer to a question that stands above both.
Routine TeamQuestEventQuestInfoPopUp::closeWhenOutdated() {
    // canPlay and the team are remembered as they were at opening. A popup opened when play was
    // already impossible therefore isn't closed for that reason, only for a change of team.
    co_await until([this, couldPlay = TeamQuestEvent::Instance()->canPlay(), team = CurrentUser::User()->TeamID] {
        const bool isOver = couldPlay && !TeamQuestEvent::Instance()->canPlay();
        const bool isInFront = isPopupOn && OpenPopupContainer::GetOpenPopupCount() == 1;
        return (isOver || CurrentUser::User()->TeamID != team) && isInFront && state<Input>().touches().empty();
    });
    ClosePanel();
}

/// If "Choose" went away under a finger, its tap would be lost. So it stays until then, and the tap says what is wrong.
Routine TeamQuestEventQuestInfoPopUp::followTeam() {
    co_await until([] { return state<Input>().touches().empty(); });
    refresh();
}

void TeamQuestEventQuestInfoPopUp::onOpening() {
    // Forgets the places of the last opening, so that the finished members are put first again.
    holders_.clear();
    refresh();
    closeWhenOutdated();
}

void TeamQuestEventQuestInfoPopUp::refresh() {
    const TeamQuestEvent& event = *TeamQuestEvent::Instance();
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData& quest = data.quests.at(quest_);
    const TeamQuestEventCalculationData totals = event.totals();
    const bool isFree = totals.quests.at(quest_).CanTakeQuest();
    const bool isMine = event.GetActiveTaskID() == id(), isDone = event.prefs() && event.prefs()->isDone(id());
    // The reward shows for the own quest, or for one that can still be taken and isn't done.
    // Otherwise the tick replaces it, also when the quest is merely full.
    const bool isOpen = isMine || (isFree && !isDone);

    goals->SetUI(quest.goals);
    info->text = quest.InfoString();
    for (size_t i = 0; i < stars.size(); i++) stars[i]->setActive(int(i) < quest.starRewardOfQuest);
    reward->setActive(isOpen);
    rewardAmount->text = std::to_string(quest.questReward.Amount);
    starAmount->text = std::to_string(quest.starRewardOfQuest);
    tick->setActive(!isOpen);
    showPlaces(totals);

    const std::vector<int> current = event.progressOf(id());
    for (size_t i = 0; i < progress.size(); i++) {
        const bool isShown = i < quest.goals.size() && (isMine || isDone);
        progress[i]->object().setActive(isShown);
        if (!isShown) continue;
        const int goal = quest.goals[i].requiredAmount;
        // A done quest shows its full goal, whatever progress is stored. Otherwise a missing count
        // is 0 and a surplus is cut: 45 of 40 reads "40/40".
        progress[i]->InitializeProgressView(goal, isDone ? goal : i < current.size() ? std::min(current[i], goal) : 0);
    }
    select->setActive(event.canPlay() && isFree && !isDone && !isMine);
    // With another quest running, taking this one gives that one up, so the button says "Switch".
    selectLabel->text =
        GetLocalizedString(event.GetActiveTaskID().empty() ? translatable("Choose") : translatable("Switch"));
    leave->setActive(event.canPlay() && isMine);
}

/// Those who have completed the quest come first. While the popup is open, everybody keeps the own place.
void TeamQuestEventQuestInfoPopUp::showPlaces(const TeamQuestEventCalculationData& totals) {
    const TeamQuestSinglQuestCalculationData& standing = totals.quests.at(quest_);
    const std::vector<std::string>& finished = standing.completedQuestByParticipants;
    // Finished members go in before the running ones, and the loop below hands out free places in
    // this order.
    std::vector<std::string> members = finished;
    std::ranges::copy(standing.runningQuestByParticipants, std::back_inserter(members));
    const auto has = [](const std::vector<std::string>& ids, const std::string& id) {
        return std::ranges::find(ids, id) != ids.end();
    };
    const Player& me = CurrentUser::User();
    // An empty string marks a free place, and places added here begin empty.
    holders_.resize(std::min(places.size(), size_t(standing.totalQuestsNumber)));
    // Who has left the quest frees the place, and nobody else moves up.
    for (std::string& holder : holders_)
        if (!has(members, holder)) holder.clear();
    // The player takes the first place even if a member holds it. With A, B and a free place this
    // gives the player, B and a free place; the loop then puts A into the third.
    if (has(members, me->ID)) holders_.front() = me->ID;
    for (const std::string& member : members) {
        const auto free = std::ranges::find(holders_, "");
        // A member who already has a place keeps it, and one for whom none is free isn't shown.
        if (free != holders_.end() && !has(holders_, member)) *free = member;
    }
    for (size_t i = 0; i < places.size(); i++) {
        places[i]->object().setActive(i < holders_.size());
        if (i >= holders_.size()) continue;
        const std::string& holder = holders_[i];
        // The test for an empty holder keeps a free place from passing as the player's own when
        // the player's ID is empty too.
        const bool isOwn = !holder.empty() && holder == me->ID;
        places[i]->show(isOwn ? me : AllUsers::GetUserDetail(holder), isOwn, has(finished, holder));
    }
}

// ---- the buttons

void TeamQuestEventQuestInfoPopUp::OnButtonClick_SelectTask() {
    // With no quest running there is nothing to lose, so no question is asked.
    if (TeamQuestEvent::Instance()->GetActiveTaskID().empty()) return OnChooseSelectedTask();
    askToEndTask(translatable("Switch"),
                 GetLocalizedString("Do you want to switch Quest?\nCurrent Progress will be lost !"),
                 &TeamQuestEventQuestInfoPopUp::OnChooseSelectedTask);
}

void TeamQuestEventQuestInfoPopUp::OnButtonClick_LevelTask() {
    askToEndTask(translatable("Leave"),
                 GetLocalizedString("Do you want to Leave Quest?\nCurrent Progress will be lost !"),
                 &TeamQuestEventQuestInfoPopUp::OnChooseToLeaveTask);
}

/// Asks whether the running quest may end, and offers its reward if it is complete. Then it does what was asked for.
void TeamQuestEventQuestInfoPopUp::askToEndTask(const std::string& button, const std::string& question,
                                                void (TeamQuestEventQuestInfoPopUp::*next)()) {
    // The answer may come after this popup is gone, so the callback holds a Ref and does nothing
    // when it is empty.
    const auto goOn = [self = Ref(this), next] {
        if (self) (*self.*next)();
    };
    const std::string running = TeamQuestEvent::Instance()->GetActiveTaskID();
    // Without a reward waiting, a plain question is enough, and next runs only on its
    // confirmation.
    if (!TeamQuestEvent::Instance()->IsRewardCollectionPending(running))
        return ConfimationPopupController::instance->ShowConfimationPopUp(GetLocalizedString("Are you sure?"), question,
                                                                          goOn, {}, "icon_event_team_quest");
    const TeamQuestData data = teamQuestData();
    UnclaimedRewardPopup::ask(
        {{RewardType::Coin, data.GetQuestOf(running)->questReward.Amount}}, button,
        [this, running, goOn] {
            // The reward is claimed before goOn, which ends or replaces the running quest that it
            // belongs to.
            TeamQuestEvent::Instance()->OnQuestEventDataClaim(running, &goals->object());
            goOn();
        },
        goOn);
}

// Reached directly when no quest is running, otherwise as the last step of askToEndTask.
void TeamQuestEventQuestInfoPopUp::OnChooseSelectedTask() {
    TeamQuestEvent::Instance()->OnChooseQuest(id());
    ClosePanel();
}

void TeamQuestEventQuestInfoPopUp::OnChooseToLeaveTask() {
    TeamQuestEvent::Instance()->OnLeaveQuest(id());
    ClosePanel();
}

}  // namespace vantorel
