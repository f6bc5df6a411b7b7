#include "events/team/quest/team_quest_detail_popup.h"

#include <algorithm>

#include "events/team/quest/team_quest_event.h"
#include "rewards/popups/unclaimed_reward_popup.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "ui/language/localization.h"
#include "ui/popups/confirmation_popups.h"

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
        if (isOpen()) onOpening();
    });
}

void TeamQuestEventQuestInfoPopUp::ShowPanel(size_t quest) {
    quest_ = quest;
    OpenPanel();
}

Routine TeamQuestEventQuestInfoPopUp::closeWhenOver() {
    co_await until([] { return !TeamQuestEvent::Instance()->canPlay(); });
    ClosePanel();
}

void TeamQuestEventQuestInfoPopUp::onOpening() {
    const TeamQuestEvent& event = *TeamQuestEvent::Instance();
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData& quest = data.quests.at(quest_);
    const TeamQuestEventCalculationData totals = event.totals();
    const bool isFree = totals.quests.at(quest_).CanTakeQuest();
    const bool isMine = event.GetActiveTaskID() == id(), isDone = event.prefs() && event.prefs()->isDone(id());
    const bool isOpen = isMine || (isFree && !isDone);
    if (event.canPlay() && !closing_.running()) closing_ = closeWhenOver();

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
        progress[i]->InitializeProgressView(goal, isDone ? goal : i < current.size() ? std::min(current[i], goal) : 0);
    }
    select->setActive(event.canPlay() && isFree && !isDone && !isMine);
    selectLabel->text =
        GetLocalizedString(event.GetActiveTaskID().empty() ? translatable("Choose") : translatable("Switch"));
    leave->setActive(event.canPlay() && isMine);
}

/// Those who have completed the quest come first.
void TeamQuestEventQuestInfoPopUp::showPlaces(const TeamQuestEventCalculationData& totals) {
    const TeamQuestSinglQuestCalculationData& standing = totals.quests.at(quest_);
    const auto &finished = standing.completedQuestByParticipants, &running = standing.runningQuestByParticipants;
    const std::string me = CurrentUser::User()->ID;
    const auto has = [&](const std::vector<std::string>& ids) { return std::ranges::find(ids, me) != ids.end(); };
    const bool isMine = has(finished) || has(running);
    size_t place = isMine ? 1 : 0;
    if (isMine) places.front()->show(CurrentUser::User(), true, has(finished));
    for (const auto* ids : {&finished, &running})
        for (const std::string& member : *ids)
            if (member != me && place < places.size())
                places[place++]->show(AllUsers::GetUserDetail(member), false, ids == &finished);
    for (; place < places.size(); place++) places[place]->show(nullptr, false, false);
    for (size_t i = 0; i < places.size(); i++) places[i]->object().setActive(int(i) < standing.totalQuestsNumber);
}

// ---- the buttons

void TeamQuestEventQuestInfoPopUp::OnButtonClick_SelectTask() {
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
    const auto goOn = [self = Ref(this), next] {
        if (self) (*self.*next)();
    };
    const std::string running = TeamQuestEvent::Instance()->GetActiveTaskID();
    if (!TeamQuestEvent::Instance()->IsRewardCollectionPending(running))
        return ConfimationPopupController::instance->ShowConfimationPopUp(GetLocalizedString("Are you sure?"), question,
                                                                          goOn, {}, "icon_event_team_quest");
    const TeamQuestData data = teamQuestData();
    UnclaimedRewardPopup::ask(
        {{RewardType::Coin, data.GetQuestOf(running)->questReward.Amount}}, button,
        [this, running, goOn] {
            TeamQuestEvent::Instance()->OnQuestEventDataClaim(running, &goals->object());
            goOn();
        },
        goOn);
}

void TeamQuestEventQuestInfoPopUp::OnChooseSelectedTask() {
    TeamQuestEvent::Instance()->OnChooseQuest(id());
    ClosePanel();
}

void TeamQuestEventQuestInfoPopUp::OnChooseToLeaveTask() {
    TeamQuestEvent::Instance()->OnLeaveQuest(id());
    ClosePanel();
}

}  // namespace vantorel
