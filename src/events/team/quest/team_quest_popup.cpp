/*
 * Draws the board from the event's current state and passes the player's taps back to it. Opening
 * redraws everything first, and only once the board is open does it play the last gain or scroll
 * to the running quest. While it is open, signals from the event and from the team's data lead to
 * UpdateView, which reads the totals once and hands them to the rows, the chests and the member
 * list. Closing lets the event settle itself. The testers' view at the end changes the event
 * directly, for testers only.
 */
#include "events/team/quest/team_quest_popup.h"

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(TeamQuestMainPopUp)
DEFINE_COMPONENT(TeamQuestTestView)

namespace {

const Setting<bool> PlayProgress("events.questProgress", false,
                                 "Plays the last progress of the running quest when the Team Quest's board opens.");
constexpr float ScrollSeconds = .3f;

}  // namespace

// Creates one row for each quest, in the order of the data, so that a row's position is also its
// quest's index. UpdateView and the progress animation rely on that.
void TeamQuestMainPopUp::onCreated() {
    const size_t count = teamQuestData().quests.size();
    for (size_t i = 0; i < count; i++)
        quests_.emplace_back(&create("events/team/quest/quest", *rows).need<SingleTeamQuestInfoUI>());
    chests->claimTapped.listen(*this, [this](int index) { claimChest(size_t(index)); });
    // Signals that come while the board is closed are ignored, since onOpening redraws it anyway.
    const auto refresh = [this] {
        if (isOpen()) UpdateView();
    };
    event().onCurrentQuestDataChanged.listen(*this, refresh);
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this, refresh] {  // a team-mate has taken or completed one
        // New stars may have reached a chest. The pending rewards are updated before the redraw,
        // because showChests reads them.
        if (isOpen()) event().notePrizes();
        refresh();
    });
}

void TeamQuestMainPopUp::onOpening() {
    const TeamDetail& team = *CurrentTeam::Team();
    teamIcon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team.TeamIcon);
    teamName->text = team.TeamName;
    // Writes the star count before UpdateView does, so that the second call finds the same text
    // and plays no sparks.
    showChests(event().totals().totalStarsCollected);
    UpdateView();
    onButtonClickTasks();
    view->scrollTo({0, 0});
    constexpr float Interval = .04f, GrowSeconds = .22f;
    // The rows pop up one after the other: the third one starts after 2 * .04 = .08 seconds.
    for (size_t i = 0; i < quests_.size(); i++) {
        Object& row = quests_[i]->object();
        row.scale = {.8f, .8f};
        scaleTo(row, 1, GrowSeconds).delay(Interval * float(i)).ease(Ease::OutBack).realTime();
    }
}

void TeamQuestMainPopUp::onOpened() {
    // Taking the gain uses it up, even when the setting is off. A gain that was skipped isn't
    // played at a later opening.
    const auto gain = event().takeProgressAnimation();
    if (gain && PlayProgress.get()) return void(OnPlayProgressAnimation(*gain));
    // With no running quest the index is negative, and the list stays at the top.
    const int running = teamQuestData().GetQuestIndex(event().GetActiveTaskID());
    if (running >= 0) view->reveal(quests_.at(size_t(running))->object(), ScrollSeconds);
}

void TeamQuestMainPopUp::onClosed() {
    // The board may close in the middle of the progress animation, which holds this lock. Without
    // the drop, the input would stay locked.
    state<Input>().locks.drop(*this);
    const auto& scene = OpenPopupContainer::instance;  // it no longer runs when the game or the map ends
    if (scene && scene->running()) event().OnCheckForEventOver();
}

void TeamQuestMainPopUp::UpdateView() {
    const TeamQuestData data = teamQuestData();
    const TeamQuestEventCalculationData totals = event().totals();
    for (size_t i = 0; i < quests_.size(); i++) quests_[i]->SetUI(i, event(), data, totals);
    showChests(totals.totalStarsCollected);
    helpers->text = GetLocalizedString("Helpers: {0} of {1}", totals.ranked(true).size(), totals.ranked().size());
    // The member list is refreshed only while it can be seen. Otherwise OnButtonClick_TeamMembers
    // fills it when its tab is chosen.
    if (members->object().activeInTree()) showMembers(totals, true);
}

/// A chest that the team has reached stays closed for a member who has claimed no quest.
void TeamQuestMainPopUp::showChests(int teamStars) {
    const TeamQuestData data = teamQuestData();
    const bool hasHelped = event().prefs() && !event().prefs()->myDoneTasks.empty();
    std::vector<Milestone> milestones;
    for (size_t i = 0; i < data.chests.size(); i++) {
        const std::string id = TeamQuestData::GetChestRewardIDOf(i);
        const TeamQuestCheckPointRewardData& chest = data.chests[i];
        // With a goal of 10 and 12 team stars, a member without a claimed quest is told to
        // contribute. One who has claimed a quest gets the usual text, and can collect the chest
        // if it is pending.
        const bool isMissed = teamStars >= chest.goalToReach && !hasHelped;
        milestones.push_back(
            {.threshold = chest.goalToReach,
             .rewards = chest.rewards,
             .claimed = event().IsRewardCollected(id),
             .withheld = !event().IsRewardCollectionPending(id),
             .info = isMissed ? GetLocalizedString("You Must Contribute to the Tournament to claim this Reward !")
                              : GetLocalizedString("Collect {0} Stars\nRewards for each Team Members !",
                                                   chest.goalToReach)});
    }
    chests->show(milestones, teamStars);
    // The old text serves as the memory of the last count shown, so the effects play only when the
    // number changes on an open board.
    const std::string before = std::exchange(stars->text, std::to_string(teamStars));
    if (!isPopupOn || before == stars->text) return;
    sparks->play();
    constexpr float PunchSize = .4f, PunchSeconds = .5f;
    punch(*starIcon, starIcon->scale, {PunchSize, PunchSize}, PunchSeconds, 4).realTime();
}

void TeamQuestMainPopUp::claimChest(size_t index) { event().OnQuestChestDataClaim(index, &chests->marker(int(index))); }

void TeamQuestMainPopUp::OnCloseButtonClicked() {
    const size_t count = teamQuestData().chests.size();
    // A tap claims at most one chest, the first pending one, and leaves the board open. ClosePanel
    // is reached only when no chest is pending.
    for (size_t i = 0; i < count; i++)
        if (event().IsRewardCollectionPending(TeamQuestData::GetChestRewardIDOf(i))) return claimChest(i);
    ClosePanel();
}

// ---- the members

void TeamQuestMainPopUp::OnButtonClick_TeamMembers() {
    selectTab(tabs, 1);
    showMembers(event().totals(), false);
}

void TeamQuestMainPopUp::showMembers(const TeamQuestEventCalculationData& totals, bool isUpdate) {
    const std::vector<RewardDataType> prizes = teamQuestData().firstRankRewards;
    std::vector<RankedEntry> entries;
    const auto add = [&](const TeamQuestParticipant& member) {
        RankedEntry entry{.id = member.player->ID, .player = member.player, .score = member.stars};
        entry.isOwn = CurrentUser::isMe(member.player->ID);
        entry.showsTeam = false;
        entry.isPaid = entry.hasMedal = member.quests > 0;
        // The number of entries added so far is the member's rank from 0, because those who have
        // helped are added first. With three prizes and two helpers, the third prize is shown for
        // nobody.
        if (entry.isPaid && entries.size() < prizes.size()) entry.prize = {prizes[entries.size()]};
        entries.push_back(entry);
    };
    const std::vector<TeamQuestParticipant> ranked = totals.ranked();
    // The ranking goes by stars alone, so a quest that gives no stars could leave its helper among
    // members who did nothing. Two passes keep all helpers in front and preserve the order within
    // both groups.
    for (const bool helped : {true, false})
        for (const TeamQuestParticipant& member : ranked)
            if ((member.quests > 0) == helped) add(member);
    isUpdate ? members->update(entries) : members->show(entries);
    noReward->SetLocalizationTextKey(event().canPlay() ? translatable("Complete a quest to share the rewards")
                                                       : translatable("No quest completed, no reward"));
}

// ---- the last progress

/// The quest's bar moves on. A quest that is complete is claimed, and its star flies to the chests.
Routine TeamQuestMainPopUp::OnPlayProgressAnimation(TeamQuestProgressAnimationData gain) {
    constexpr float FillSeconds = .8f, GrowSeconds = .2f, Grown = 1.08f;
    const int index = teamQuestData().GetQuestIndex(gain.taskID);
    // The gain may name a quest that the current data doesn't have. This comes before the lock is
    // taken, so nothing needs to be released.
    if (index < 0) co_return;
    SingleTeamQuestInfoUI& row = *quests_.at(size_t(index));
    state<Input>().locks.take(*this);
    // The event has already counted the gain, so UpdateView may have replaced the bar with the
    // claim button. Both are put back to how they were before the gain.
    row.progress->object().setActive(true);
    row.claim->setActive(false);
    row.progress->InitializeProgressView(gain.totalTargetProgress, gain.previousScoreValue);
    view->reveal(row.object(), ScrollSeconds);
    co_await realSeconds(ScrollSeconds);
    co_await scaleTo(row.object(), Grown, GrowSeconds).realTime();
    // With 3 points before and 4 added, the bar runs from 3 to 7.
    row.progress->SetProgressAnimation(gain.previousScoreValue, gain.previousScoreValue + gain.totalAddedProgress,
                                       FillSeconds);
    co_await realSeconds(FillSeconds);
    co_await scaleTo(row.object(), 1, GrowSeconds).realTime();
    if (gain.isTaskCompleted) co_await flyStar(row.object());
    // The lock ends before the claim, so that it isn't held while the reward is shown.
    state<Input>().locks.drop(*this);
    if (gain.isTaskCompleted)
        row.OnButtonClick_ShowQuest();
    else
        UpdateView();
}

Routine TeamQuestMainPopUp::flyStar(Object& from) {
    constexpr float GrowSeconds = .3f, Pause = .2f, FlightSeconds = .6f, FlightHeight = 160;
    flyingStar->setActive(true);
    flyingStar->setWorldPosition(from.worldPosition());
    flyingStar->scale = {.4f, .4f};
    co_await scaleTo(*flyingStar, 1.4f, GrowSeconds).ease(Ease::OutBack).realTime();
    co_await realSeconds(Pause);
    // This isn't awaited, so the star shrinks during its flight. Both motions take FlightSeconds
    // and end together.
    scaleTo(*flyingStar, .6f, FlightSeconds).realTime();
    co_await jumpTo(*flyingStar, stars->object().worldPosition(), FlightHeight, FlightSeconds).realTime();
    flyingStar->setActive(false);
}

// ---- for testers

void TeamQuestTestView::Toggle() { root->setActive(!root->active()); }

// Text that isn't a number does nothing, here and in the two methods below.
void TeamQuestTestView::Increase() {
    if (const auto progress = numberIn<int>(amount->text); progress && CheckQNL_STORE::CheckIsTester())
        TeamQuestEvent::Instance()->ForceAddProgress(*progress);
}

void TeamQuestTestView::Complete() {
    // Testers count quests from 1, the event from 0: entering 3 completes the quest with index 2.
    if (const auto number = numberIn<int>(quest->text); number && CheckQNL_STORE::CheckIsTester())
        TeamQuestEvent::Instance()->ForceCompleteQuestWithID(*number - 1);
}

void TeamQuestTestView::Chest() {
    // Zero must be refused before the conversion, as subtracting 1 from an unsigned 0 would give a
    // huge index.
    if (const auto number = numberIn<int>(quest->text); number && *number > 0 && CheckQNL_STORE::CheckIsTester())
        TeamQuestEvent::Instance()->SetRewardChestIDToCollect(size_t(*number) - 1);
}

void TeamQuestTestView::Clear() {
    if (CheckQNL_STORE::CheckIsTester()) TeamQuestEvent::Instance()->ClearData();
}

}  // namespace vantorel
