#include "events/team/quest/team_quest_event.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <utility>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/session/always_alive_script.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/team/quest/team_quest_icon_setter.h"
#include "progression/ending/gameplay_collection.h"
#include "progression/ending/level_won.h"
#include "progression/progress_keys.h"
#include "rewards/payout.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/own_progress_listener.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

SAVE_KEYS(TeamQuestPrefsDatastring)  // the player's state

namespace {

SAVE_KEYS(TeamQuestUser)           // whose state it is
SAVE_KEYS(TeamQuestIsPublished)    // true until the player changes on this device what the document has
SAVE_KEYS(TeamQuestPublishedTask)  // the quest that ran then

std::string teamId() { return SPrefs::GetString(AccountKeys::CurrentUser_TeamID); }

/// Returns whether another device plays already in a later window, or for the present team. A device with a wrong date
/// may have begun a window of the future, which doesn't count.
bool isLeftBehind(const TeamQuestPlayerPrefs& saved, const TeamQuestPlayerPrefs& published) {
    const int64_t now = GameUtilities::Now().ticks;
    const auto begun = [now](const TeamQuestPlayerPrefs& state) {
        return state.EventStartDate <= now || state.isOfWindow(now) ? state.EventStartDate : 0;
    };
    if (!published.isOfWindow(saved.EventStartDate)) return begun(published) > begun(saved);
    return published.currentTeamID != saved.currentTeamID && published.currentTeamID == teamId();
}

}  // namespace

/// A device that only lies open must not replace what the player has done on another one since.
const PublishedGroup LatestState{.publishes = [](const LBUserDetail& published, const auto& publishEach) {
    const std::string player = keyForStore(published.ID);
    if (CurrentTeam::hasEventsOfOther(published.TeamID) || SPrefs::GetString(TeamQuestUser, player) != player)
        return false;
    const auto saved = TeamQuestPlayerPrefs::read(SPrefs::GetString(TeamQuestPrefsDatastring));
    const auto there = TeamQuestPlayerPrefs::read(publishedQuest.of(published));
    const bool isOlder = there && (!saved || SPrefs::GetBool(TeamQuestIsPublished) || isLeftBehind(*saved, *there));
    return !isOlder && publishEach();
}};
const Published<std::string> publishedQuest(TeamQuestPrefsDatastring, {.publishes = ifSaved, .group = &LatestState});

namespace {

SAVE_KEYS(TeamQuestEventShowedTime, TeamQuestStartKey, TeamQuestCompleteKey)

constexpr const char* PaidAs = "Team Quest Event Rewards!";
const char* const NoTeam = translatable("Team not Found Please create or join!");

TeamEventRules rulesOfQuest() {
    TeamEventRules rules;
    rules.event = "TeamQuest";
    rules.info = "events/team/quest/info";
    rules.reports = {.feature = ByteBrewEventsHeader::TeamQuest,
                     .start = {TeamQuestStartKey, ReportPeriod::Week},
                     .completion = {TeamQuestCompleteKey, ReportPeriod::Day}};
    rules.membersToPlay = TeamQuestEvent::RequiredMembers;
    rules.tooFewToPlay = translatable("Your Team Should have at least 10 Members participate in Team Quest!");
    rules.buttonClosesInfo = true;
    rules.interstitial = "TeamQuest";
    return rules;
}

ByteBrewGameEvents withMembers() { return {.ParticipatedMembers = int(AllTeams::GetCurrentTeamMembersIds().size())}; }

/// Combines the state in the save with the one in the user document, which another device may have changed.
TeamQuestPlayerPrefs combined(TeamQuestPlayerPrefs saved, TeamQuestPlayerPrefs published, bool hasChosenHere) {
    const bool isBehind = isLeftBehind(saved, published);
    if (!published.isOfWindow(saved.EventStartDate)) return isBehind ? published : saved;
    if (published.currentTeamID != saved.currentTeamID) {
        TeamQuestPlayerPrefs& state = isBehind ? published : saved;
        state.takeChests(isBehind ? saved : published);
        return state;
    }
    // The player may have chosen another quest since. One that has begun here goes on, because the document may be old.
    const bool hasBegun = std::ranges::any_of(saved.myActiveTaskProgress, [](int progress) { return progress > 0; });
    if (!hasChosenHere && !hasBegun && !published.myActiveTask.empty() && !saved.isDone(published.myActiveTask))
        saved.endActiveTask();
    saved.takeOver(published);
    return saved;
}

/// A reward that can't be claimed, because the table no longer has it, would keep the event from ever beginning anew.
void dropUnknownRewards(TeamQuestPlayerPrefs& prefs) {
    const TeamQuestData data = teamQuestData();
    std::set<std::string> known;
    if (data.GetQuestOf(prefs.myActiveTask)) known.insert(prefs.myActiveTask);
    for (size_t i = 0; i < data.chests.size(); i++) known.insert(TeamQuestData::GetChestRewardIDOf(i));
    std::erase_if(prefs.myRewardsToCollectIds, [&](const std::string& id) { return !known.contains(id); });
}

}  // namespace

TeamQuestEvent::TeamQuestEvent() : TeamEvent(rulesOfQuest()) {
    state<EventsStarterController>().onGameEventTargetRaise.listen(
        *this, [this](EventGoalTarget goal, int amount) { addProgress(goal, amount); });
    state<OwnProgressListener>().onRead.listen(*this, [this](const LBUserDetail& me) { follow(me); });
}

// ---- the player's state

TeamQuestEventState TeamQuestEvent::currentTeamQuestEventState() const {
    using enum TeamQuestEventState;
    if (!prefs_) return NOT_ACTIVE;
    if (prefs_->EventFinishedDate != 0) return EVENT_FINISHED;
    const auto window = timer().window();
    if (isRunning() && window && prefs_->isOfWindow(window->start.ticks)) return ACTIVE_AND_RUNNING;
    return timer().IsEventIsUnlocked() && IsAnyRewardCollectionPending() ? QUEST_RESULT : NOT_ACTIVE;
}

void TeamQuestEvent::InitializeBasicEvent() {
    load();
    renewIfDue();
    onCurrentQuestDataChanged.raise();
}

void TeamQuestEvent::load() {
    const std::string me = Identity::isSignedIn() ? Identity::saveId() : "";
    prefs_.reset();
    if (std::exchange(player_, me) != me) forgetRun();  // the next player may run a quest that the last one has left
    if (me.empty()) return;
    if (SPrefs::GetString(TeamQuestUser) == keyForStore(me))
        prefs_ = Prefs::read(SPrefs::GetString(TeamQuestPrefsDatastring));
    if (CurrentUser::isMe(me))
        if (const auto published = Prefs::read(publishedQuest.of(*CurrentUser::User()))) takeOver(*published);
    if (prefs_) {
        dropUnknownRewards(*prefs_);
        reopenIfRunning();
        store(*prefs_);
    } else if (CurrentUser::isMe(me)) {
        SPrefs::DeleteKey(TeamQuestPrefsDatastring);  // it belongs to another player
    }
}

/// A device with a wrong date may have settled the event.
void TeamQuestEvent::reopenIfRunning() {
    const auto window = timer().window();
    if (!window || !prefs_->isOfWindow(window->start.ticks)) return;
    prefs_->EventFinishedDate = 0;
    service<EventActivation>().release(key());
}

/// Another of the player's devices may have claimed or chosen a quest since this one has loaded its state. Without a
/// connection, the save knows more than the user document.
void TeamQuestEvent::catchUp() {
    if (prefs_ && isSocialOff()) return;
    load();
    onCurrentQuestDataChanged.raise();
}

/// Also notes whether the published state has all that this device knows.
void TeamQuestEvent::takeOver(Prefs published) {
    const bool isNew = !prefs_ || isLeftBehind(*prefs_, published);
    // An earlier version of the game, too, may have published an older state, which lacks a claim.
    const bool wasUnchanged = SPrefs::GetBool(TeamQuestIsPublished), isOlder = prefs_ && !published.covers(*prefs_);
    const bool wasPublished = prefs_ && wasUnchanged && !isOlder;
    Prefs next = published;
    if (prefs_) {
        // On a slow line, the user document arrives as it was before the player has left the quest.
        if (!wasPublished && left_.contains(published.myActiveTask)) published.endActiveTask();
        const bool hasChosenHere = prefs_->myActiveTask != SPrefs::GetString(TeamQuestPublishedTask);
        next = combined(*prefs_, published, hasChosenHere || (wasUnchanged && isOlder));
    }
    prefs_ = next;
    reopenIfRunning();
    store(*prefs_);
    setPublished((isNew || wasPublished) && published.covers(next));
}

/// The player may go on with another device while this one stays on the map, where it doesn't load the user document
/// again. This also comes before each write, with what the document has by then.
void TeamQuestEvent::follow(const LBUserDetail& published) {
    const auto other = Prefs::read(publishedQuest.of(published));
    if (!prefs_) load();
    if (!prefs_ || !other || SPrefs::GetString(TeamQuestUser) != keyForStore(published.ID) ||
        isLeftBehind(*prefs_, *other))
        return;
    const std::string before = toJson(*prefs_);
    takeOver(*other);
    const bool hasChanged = toJson(*prefs_) != before;
    if (hasChanged && !SPrefs::GetBool(TeamQuestIsPublished)) readStreak();  // it may have ended here since
    if (toJson(*prefs_) == toJson(*other)) setPublished(true);
    if (hasChanged) onCurrentQuestDataChanged.raise();
}

/// Begins anew in each window. What is left to collect from an earlier one comes first.
void TeamQuestEvent::renewIfDue() {
    const auto window = timer().window();
    const bool isKnown = isRunning() && window && Identity::isSignedIn() && CurrentUser::isMe(Identity::saveId());
    if (!isKnown || (prefs_ && (prefs_->isOfWindow(window->start.ticks) || IsAnyRewardCollectionPending()))) return;
    Prefs fresh;
    fresh.EventStartDate = window->start.ticks;
    fresh.currentTeamID = CurrentUser::User()->TeamID;
    store(fresh);
    prefs_ = fresh;
    forgetRun();
    publish();
}

void TeamQuestEvent::forgetRun() {
    left_.clear();
    gain_.reset();
}

/// What the player changes here is published with the next write.
void TeamQuestEvent::store(const Prefs& changed) const {
    const std::string text = toJson(changed), me = keyForStore(Identity::saveId());
    if (SPrefs::GetString(TeamQuestPrefsDatastring) == text && SPrefs::GetString(TeamQuestUser) == me) return;
    SPrefs::transaction([&] {
        SPrefs::SetString(TeamQuestPrefsDatastring, text);
        SPrefs::SetString(TeamQuestUser, me);
        SPrefs::DeleteKey(TeamQuestIsPublished);
    });
}

void TeamQuestEvent::setPublished(bool isPublished) const {
    if (isPublished && SPrefs::GetString(TeamQuestPublishedTask) != prefs_->myActiveTask)
        SPrefs::SetString(TeamQuestPublishedTask, prefs_->myActiveTask);
    if (SPrefs::GetBool(TeamQuestIsPublished) != isPublished) SPrefs::SetBool(TeamQuestIsPublished, isPublished);
}

void TeamQuestEvent::publish() { UserManager::UpdatedUserIfRequire(); }

void TeamQuestEvent::change(const std::function<void(Prefs&)>& edit) {
    if (!prefs_) return;
    edit(*prefs_);
    store(*prefs_);
    onCurrentQuestDataChanged.raise();
}

bool TeamQuestEvent::isOfThisTeam() const { return prefs_ && prefs_->currentTeamID == teamId(); }

bool TeamQuestEvent::IsAnyRewardCollectionPending() const {
    return isOfThisTeam() && !prefs_->myRewardsToCollectIds.empty();
}

std::vector<int> TeamQuestEvent::progressOf(const std::string& questId) const {
    return !questId.empty() && GetActiveTaskID() == questId ? prefs_->myActiveTaskProgress : std::vector<int>();
}

int TeamQuestEvent::GetTaskScore(const std::string& questId) const {
    int score = 0;
    for (const int progress : progressOf(questId)) score += progress;
    return score;
}

TeamQuestEventCalculationData TeamQuestEvent::totals() const {
    return TeamQuestEventCalculationData::of(prefs_.value_or(Prefs()), teamQuestData());
}

// ---- progress

void TeamQuestEvent::completeIfReached(Prefs& prefs) const {
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData* quest = data.GetQuestOf(prefs.myActiveTask);
    if (!quest || prefs.myActiveTaskProgress.size() < quest->goals.size()) return;
    for (size_t i = 0; i < quest->goals.size(); i++)
        if (prefs.myActiveTaskProgress[i] < quest->goals[i].requiredAmount) return;
    prefs.setPending(prefs.myActiveTask);
}

/// Returns how much the quest's goals have gained.
int TeamQuestEvent::count(Prefs& prefs, const TeamSingleQuestData& quest, EventGoalTarget target, int amount) {
    int gained = 0;
    for (size_t i = 0; i < quest.goals.size(); i++) {
        if (quest.goals[i].taskTarget != target) continue;
        int& progress = prefs.myActiveTaskProgress[i];
        const int before = progress;
        progress = int(std::clamp<int64_t>(int64_t(before) + amount, 0, quest.goals[i].requiredAmount));
        gained += progress - before;
    }
    return gained;
}

void TeamQuestEvent::addProgress(const std::vector<std::pair<EventGoalTarget, int>>& amounts) {
    const TeamQuestData data = teamQuestData();
    const std::string id = GetActiveTaskID();
    const TeamSingleQuestData* quest = data.GetQuestOf(id);
    if (!quest || !canPlay()) return;
    change([&](Prefs& prefs) {
        prefs.myActiveTaskProgress.resize(quest->goals.size());
        int gained = 0;
        for (const auto& [target, amount] : amounts) gained += count(prefs, *quest, target, amount);
        completeIfReached(prefs);
        if (gained < 1) return;
        int total = 0;
        for (const int progress : prefs.myActiveTaskProgress) total += progress;
        gain_ = {.taskID = id,
                 .previousScoreValue = total - gained,
                 .totalAddedProgress = gained,
                 .totalTargetProgress = quest->TotalTarget(),
                 .isTaskCompleted = prefs.isPending(id),
                 .taskCompletedStarAdded = quest->starRewardOfQuest};
    });
}

void TeamQuestEvent::addProgress(EventGoalTarget target, int amount) {
    catchUp();
    addProgress({{target, amount}});
    publish();
}

/// A level counts once, when it is won, and only for the quest that runs then. The level's last step publishes it.
void TeamQuestEvent::levelWon() {
    catchUp();
    readStreak();
    const auto& level = AlwaysAliveScript::instance->lastGameplayCollection;
    std::vector<std::pair<EventGoalTarget, int>> amounts;
    for (const GameplayCollection::Collection& entry : level->collections)
        if (std::ranges::find(amounts, entry.goalTarget, &std::pair<EventGoalTarget, int>::first) == amounts.end())
            amounts.emplace_back(entry.goalTarget, entry.amount);
    addProgress(amounts);
}

/// A goal of levels won in a row follows the player's streak, until it is reached.
void TeamQuestEvent::readStreak() {
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData* quest = data.GetQuestOf(GetActiveTaskID());
    if (!quest || !canPlay()) return;
    const int streak = SPrefs::GetInt(ProgressKeys::StreakCount);
    change([&](Prefs& prefs) {
        prefs.myActiveTaskProgress.resize(quest->goals.size());
        for (size_t i = 0; i < quest->goals.size(); i++) {
            int& progress = prefs.myActiveTaskProgress[i];
            if (quest->goals[i].taskTarget != EventGoalTarget::LevelWinNoLose ||
                progress >= quest->goals[i].requiredAmount)
                continue;
            progress = streak < progress ? 0 : streak;
        }
        completeIfReached(prefs);
    });
}

// ---- choosing a quest

void TeamQuestEvent::OnChooseQuest(const std::string& questId) {
    catchUp();
    if (!isOfThisTeam()) return ToastMessageController::ShowToastMessage(NoTeam);  // removed while the board is open
    const TeamQuestData data = teamQuestData();
    const int index = data.GetQuestIndex(questId);
    // The player's other device may have taken or completed it meanwhile, and team-mates its last place.
    if (index < 0 || !canPlay() || GetActiveTaskID() == questId || prefs_->isDone(questId)) return;
    const TeamQuestSinglQuestCalculationData standing = totals().quests[size_t(index)];
    if (!standing.CanTakeQuest()) return ToastMessageController::ShowToastMessage(standing.takenText(), false);
    left_.insert(GetActiveTaskID());
    left_.erase(questId);
    change([&](Prefs& prefs) {
        std::erase(prefs.myRewardsToCollectIds, prefs.myActiveTask);  // the chests stay, even if their stars have left
        prefs.myActiveTask = questId;
        prefs.myActiveTaskProgress.assign(data.quests[size_t(index)].goals.size(), 0);
    });
    gain_.reset();
    publish();
}

void TeamQuestEvent::OnLeaveQuest(const std::string& questId) {
    catchUp();
    left_.insert(questId);
    change([&](Prefs& prefs) {
        std::erase(prefs.myRewardsToCollectIds, questId);
        if (prefs.myActiveTask == questId) prefs.endActiveTask();
    });
    gain_.reset();
    publish();
}

// ---- rewards

void TeamQuestEvent::reportPaid(const std::string& target, const std::vector<RewardDataType>& rewards) const {
    rules().reports.paid(target, rewards, withMembers());
}

Shown TeamQuestEvent::OnQuestEventDataClaim(const std::string& questId, Object* flyFrom) {
    catchUp();
    const TeamQuestData data = teamQuestData();
    const int index = data.GetQuestIndex(questId);
    if (index < 0 || GetActiveTaskID() != questId || !IsRewardCollectionPending(questId)) return nullptr;
    Prefs next = *prefs_;
    next.setCollected(questId);
    next.myDoneTasks.push_back(questId);
    next.endActiveTask();
    const RewardDataType& reward = data.quests[size_t(index)].questReward;
    const Shown shown =
        claim({.header = PaidAs, .flyFrom = flyFrom}, {{RewardType::Coin, reward.Amount}}, [&] { store(next); });
    change([&](Prefs& prefs) { prefs = next; });
    gain_.reset();
    UpdateChestRewardState();  // its stars may have opened a chest
    publish();
    reportPaid("TargetQuest_" + std::to_string(index + 1), {reward});
    return shown;
}

/// Also after the player has settled the event, because team-mates may claim their last quests later.
void TeamQuestEvent::UpdateChestRewardState() {
    if (!prefs_ || prefs_->myDoneTasks.empty() || !isOfThisTeam()) return;
    const TeamQuestData data = teamQuestData();
    const int stars = totals().totalStarsCollected;
    Prefs next = *prefs_;
    for (size_t i = 0; i < data.chests.size(); i++)
        if (stars >= data.chests[i].goalToReach) next.setPending(TeamQuestData::GetChestRewardIDOf(i));
    if (next.myRewardsToCollectIds == prefs_->myRewardsToCollectIds) return;
    change([&](Prefs& prefs) { prefs = next; });
    publish();  // or the device would take its quest for the newer one later
}

Shown TeamQuestEvent::OnQuestChestDataClaim(size_t chestIndex, Object* flyFrom) {
    catchUp();
    const TeamQuestData data = teamQuestData();
    const std::string id = TeamQuestData::GetChestRewardIDOf(chestIndex);
    if (chestIndex >= data.chests.size() || !IsRewardCollectionPending(id)) return nullptr;
    const bool isLast = chestIndex + 1 == data.chests.size();
    const int rank = isLast ? totals().rankOf(CurrentUser::User()->ID) : 0;
    const std::vector<RewardDataType>& rewards = data.chests[chestIndex].rewards;

    Prefs next = *prefs_;
    next.setCollected(id);
    Shown shown;
    SPrefs::transaction([&] {
        // The members' list shows this prize, so the chest doesn't.
        if (rank >= 1 && rank <= int(data.firstRankRewards.size()))
            claimWithoutShowing({.header = PaidAs}, {data.firstRankRewards[size_t(rank) - 1]}, NoMark);
        shown = claim({.header = PaidAs, .flyFrom = flyFrom}, rewards, [&] { store(next); });
    });
    change([&](Prefs& prefs) { prefs = next; });
    publish();
    reportPaid("TargetChest_" + std::to_string(chestIndex + 1), rewards);
    if (isLast || IsAllIsQuestCompleted()) completed();
    return shown;
}

void TeamQuestEvent::payBeforeLeaving() {
    catchUp();
    OnQuestEventDataClaim(GetActiveTaskID(), nullptr);
    UpdateChestRewardState();
    for (size_t chest = 0; chest < teamQuestData().chests.size(); chest++) OnQuestChestDataClaim(chest, nullptr);
}

/// True when the progress of the running quest would complete every quest.
bool TeamQuestEvent::IsAllIsQuestCompleted() const {
    const std::vector<int> progress = progressOf(GetActiveTaskID());
    return !progress.empty() && std::ranges::all_of(teamQuestData().quests, [&](const TeamSingleQuestData& quest) {
        for (size_t i = 0; i < quest.goals.size(); i++)
            if (i >= progress.size() || progress[i] < quest.goals[i].requiredAmount) return false;
        return true;
    });
}

bool TeamQuestEvent::IsAnyClaimAvailable() const {
    const TeamQuestData data = teamQuestData();
    for (size_t i = 0; i < data.chests.size(); i++)
        if (isOfThisTeam() && IsRewardCollectionPending(TeamQuestData::GetChestRewardIDOf(i))) return true;
    return false;
}

void TeamQuestEvent::completed() { rules().reports.completed(withMembers()); }

void TeamQuestEvent::OnCheckForEventOver() {
    if (timer().IsEventIsUnlocked() && !isRunning() && !IsAnyRewardCollectionPending()) {
        change([](Prefs& prefs) { prefs.EventFinishedDate = GameUtilities::Now().ticks; });
        publish();
    }
    renewIfDue();
}

// ---- a visit

/// Begins anew in the new team. The chests that the player has opened in this window stay open.
void TeamQuestEvent::changeTeam() {
    Prefs fresh;
    fresh.EventStartDate = prefs_->EventStartDate;
    fresh.currentTeamID = teamId();
    fresh.takeChests(*prefs_);
    forgetRun();
    SPrefs::DeleteKey(TeamQuestEventShowedTime);
    change([&](Prefs& prefs) { prefs = fresh; });
    publish();
}

TeamPage TeamQuestEvent::choosePage() {
    InitializeBasicEvent();
    if (canPlay() && hasTeam() && !isOfThisTeam()) changeTeam();
    UpdateChestRewardState();
    // After the window, a team that has shrunk still sees how it has ended.
    if (!canPlay() && hasTeam()) return IsAnyRewardCollectionPending() ? TeamPage::Board : TeamPage::Info;
    if (!teamHasMembers(RequiredMembers, NoTeam,
                        translatable("Your Team Should Have At Least {0} Members to Participate In Team Quest!")))
        return TeamPage::None;
    if (!canShowInfo()) return TeamPage::Board;
    SPrefs::SetString(TeamQuestEventShowedTime, std::to_string(prefs_->EventStartDate));
    return TeamPage::Info;
}

bool TeamQuestEvent::canShowInfo() const {
    const std::string shown = SPrefs::GetString(TeamQuestEventShowedTime);
    if (!canPlay() || shown.empty()) return canPlay();
    const auto start = numberIn<int64_t>(shown);
    return start && !prefs_->isOfWindow(*start);
}

void TeamQuestEvent::infoClosed() {
    OnCheckForEventOver();
    if (currentTeamQuestEventState() == TeamQuestEventState::EVENT_FINISHED) completed();
}

/// Whoever has taken part sees how it has ended.
bool TeamQuestEvent::hasResult() const {
    const bool tookPart = prefs_ && isOfThisTeam() && !(prefs_->myDoneTasks.empty() && prefs_->myActiveTask.empty());
    return hasPrize() || (tookPart && !canPlay() && prefs_->EventFinishedDate == 0);
}

bool TeamQuestEvent::wantsToOpen() const {
    if (InternetConnection::isStoreOff() || !Identity::isSignedIn() || !APIHandler::IsLoadedUsersAndTeams())
        return false;
    const bool isFirstVisit = canShowInfo() && !CheckEventActivateDeActivate::CheckIsOpenOnce(key());
    return isFirstVisit || (canPlay() && isOfThisTeam() && gain_) ||
           currentTeamQuestEventState() == TeamQuestEventState::QUEST_RESULT;
}

void TeamQuestEvent::InitialPanelOpenCall(std::function<void()> closeCallback) {
    open();
    run(*this, [this, closeCallback]() -> Routine {
        co_await until([this] { return !isVisited(); });
        closeCallback();
    });
}

PictureName TeamQuestEvent::badgePicture() const {
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData* quest = data.GetQuestOf(GetActiveTaskID());
    return quest && !quest->goals.empty() ? goalPicture(quest->goals.front().taskTarget) : PictureName();
}

// ---- on the map

void TeamQuestEvent::StartThisEvent() {
    TeamEvent::StartThisEvent();
    readStreak();
}

// ---- for testers

void TeamQuestEvent::ForceAddProgress(int progress) {
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData* quest = data.GetQuestOf(GetActiveTaskID());
    if (!quest) return;
    for (const TaskSingleQuestGoalData& goal : quest->goals) addProgress(goal.taskTarget, progress);
}

void TeamQuestEvent::ForceCompleteQuestWithID(int index) {
    const TeamQuestData data = teamQuestData();
    if (index < 0 || index >= int(data.quests.size())) return;
    const std::string id = TeamQuestData::GetQuestIDOf(size_t(index));
    change([&](Prefs& prefs) {
        if (prefs.myActiveTask == id) prefs.endActiveTask();
        if (!prefs.isDone(id)) prefs.myDoneTasks.push_back(id);
        prefs.setCollected(id);
    });
    publish();
}

void TeamQuestEvent::SetRewardChestIDToCollect(size_t chest) {
    if (chest >= teamQuestData().chests.size()) return;
    change([&](Prefs& prefs) {
        const std::string id = TeamQuestData::GetChestRewardIDOf(chest);
        std::erase(prefs.myRewardCollectedIds, id);
        prefs.setPending(id);
        completeIfReached(prefs);
    });
    publish();
}

void TeamQuestEvent::ClearData() {
    SPrefs::transaction([] {
        SPrefs::DeleteKey(TeamQuestPrefsDatastring);
        SPrefs::DeleteKey(TeamQuestEventShowedTime);
    });
    publishedQuest.set(*CurrentUser::User(), "");
    UserManager::updateUserFields(CurrentUser::User()->ID, {{publishedQuest.key, ""}});
    InitializeBasicEvent();
}

// ---- its connections

void startTeamQuest() {
    TeamQuestIconSetter::addToStartPopup();
    state<SocialSignals>().leavingTeam.listen([] {
        if (auto* quest = TeamQuestEvent::Instance()) quest->payBeforeLeaving();
    });
    state<SocialSignals>().leftTeam.listen([] {
        if (auto* quest = TeamQuestEvent::Instance()) quest->InitializeBasicEvent();
    });
    // Every won level reaches this step.
    state<LevelWon>().add(LevelWonPlace::OwnCounter, [](const WonLevel&) {
        if (auto* quest = TeamQuestEvent::Instance()) quest->levelWon();
    });
    state<AutoOpenOffers>().add(AutoOpenOfferType::TEAM_QUEST, {.wanted = []() -> IBasePanelOpenConditionInterface* {
                                    auto* quest = TeamQuestEvent::Instance();
                                    return quest && quest->IsAnyClaimAvailable() ? quest : nullptr;
                                }});
}

}  // namespace vantorel
