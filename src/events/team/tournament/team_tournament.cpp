#include "events/team/tournament/team_tournament.h"

#include <algorithm>
#include <map>
#include <utility>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/online/internet.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "events/framework/save_common_event_data.h"
#include "progression/ending/level_won.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = TeamEventKeys;
using Record = TeamTournamentUsersClass;
using Members = Answer<ReadResult<std::vector<Document>>>;

TeamEventRules rulesOfTournament() {
    TeamEventRules rules;
    rules.event = TournamentPoints.event;
    rules.info = "events/team/tournament/info";
    rules.reports = {.feature = ByteBrewEventsHeader::TeamTournament,
                     .start = {"", ReportPeriod::None},
                     .completion = {"", ReportPeriod::None}};
    rules.membersToPlay = 10;
    rules.tooFewToPlay = translatable("Your Team Should have at least 10 Members participate in Team Tournament!");
    rules.closeButtonPlays = true;
    rules.interstitial = "TeamTournament";
    return rules;
}

/// Adds up what the members of an opponent have published. Those who have begun the next window by now keep what they
/// had. A team that has ended takes no rank.
void update(TeamTournamentTeam& opponent, const std::vector<Document>& players, const EventWindow& window) {
    const Team team = AllTeams::Teams().find(opponent.TeamID);
    if (team) opponent.UpdateTeamData(*team);
    std::map<std::string, int> known = std::exchange(opponent.Scores, {});
    opponent.Member = opponent.ReachScore = 0;
    for (const Document& document : players) {
        if (team && !team->lists(document.id())) continue;
        const Player player = UserManager::recordOf(document);
        const bool isOfWindow = TeamScores::IsCurrentInterval(player->TeamTournamentScore_Date, window);
        const int score = isOfWindow ? TournamentPoints.scoreOf(*player, window) : known[document.id()];
        if (score > 0) opponent.Scores[document.id()] = score;
        opponent.ReachScore = addScores(opponent.ReachScore, score);
        opponent.Member++;
    }
}

}  // namespace

TeamTournamentManager::TeamTournamentManager() : TeamEvent(rulesOfTournament()) {}

// ---- the player's tournament

const Record* TeamTournamentManager::record() const {
    const std::string text = SPrefs::GetString(Keys::TeamTournamentDataKey);
    if (text != text_) parsed_ = SaveCommonEventData::GetData<Record>(Keys::TeamTournamentDataKey);
    text_ = text;
    return TeamScores::isUsable(parsed_) && !parsed_.eventGrpTeams.empty() ? &parsed_ : nullptr;
}

bool TeamTournamentManager::isOver() const {
    return record() && (IsTestFinished || TournamentPoints.isOver(*record()));
}

int TeamTournamentManager::GetMyTeamRank() const { return record() ? GetTeamRank(*record(), record()->TeamId) + 1 : 0; }

// ---- the prize

RewardDataType TeamTournamentManager::shareOf(const RewardDataType& prize) {
    return {prize.rewardType, prize.Amount / Shares};
}

std::optional<RewardDataType> TeamTournamentManager::teamPrize() const {
    const std::vector<RewardDataType> prizes = tournamentPrizes();
    const int rank = GetMyTeamRank();
    if (rank < 1 || rank > int(prizes.size())) return {};
    return prizes[size_t(rank) - 1];
}

std::string TeamTournamentManager::receipt() const { return TournamentPoints.receipt(*record(), "share"); }

bool TeamTournamentManager::HasClaimAvailable() const {
    if (!isOver() || record()->IsClaimed || Receipts::has(receipt())) return false;
    const std::vector<TeamEventUser>& members = record()->eventGrpUsers;
    const auto me = std::ranges::find(members, record()->CurrentUserID, &TeamEventUser::UserID);
    return me != members.end() && me->gain() >= RequiredScore && teamPrize();
}

/// The record goes in the same frame in which the share is stored. The score stays published, because team-mates who
/// settle later add it up too.
Shown TeamTournamentManager::settle(Object* flyFrom) {
    if (!isOver()) return nullptr;
    const std::string target = "Target_" + std::to_string(GetMyTeamRank());
    const ByteBrewGameEvents teams{.ParticipatedTeams = int(record()->eventGrpTeams.size())};
    const auto forget = [] { SPrefs::DeleteKey(Keys::TeamTournamentDataKey); };
    std::vector<RewardDataType> share;
    Shown shown;
    if (HasClaimAvailable()) {
        share = {shareOf(*teamPrize())};
        shown = claim({.header = "TeamTournament Event Rewards!", .flyFrom = flyFrom, .receipts = {receipt()}}, share,
                      forget);
    } else {
        forget();
    }
    IsTestFinished = IsOpenOnce_ = false;
    rules().reports.paid(target, share, teams);
    rules().reports.completed(teams);
    return shown;
}

void TeamTournamentManager::payBeforeLeaving() {
    if (!record()) return;
    Record next = *record();
    TournamentPoints.updateLast(next);
    TournamentPoints.countFormer(next);
    next.eventGrpTeams.front().ReachScore = teamTotal(next);
    SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, next);
    settle(nullptr);
}

// ---- a visit

/// The result opens by itself, so that nobody misses it.
bool TeamTournamentManager::wantsToOpen() const {
    const bool hasResult = isOver() && Identity::isSignedIn() && !InternetConnection::isStoreOff();
    return hasResult || TeamEvent::wantsToOpen();
}

TeamPage TeamTournamentManager::choosePage() {
    if (isOver()) return TeamPage::Board;
    if (!isRunning() || !hasTeam() || (!record() && !IsOpenOnce_)) {
        IsOpenOnce_ = true;
        return TeamPage::Info;
    }
    return teamHasMembers(Keys::TeamTournamentEvent_RequiredMembers, translatable("Please join the team!"),
                          translatable("Atleast {0} Members in your team to start this Event!"))
               ? TeamPage::Board
               : TeamPage::None;
}

/// The board itself says when a team is too small.
bool TeamTournamentManager::admitsPlayer() const { return (canPlay() && hasTeam()) || TeamEvent::admitsPlayer(); }

Answer<bool> TeamTournamentManager::loadBoard() {
    return readOpponents(Purpose::Board, [this](const auto& opponents) { refresh(opponents); });
}

Answer<bool> TeamTournamentManager::updateOpponents() {
    return readOpponents(Purpose::Prize, [this](const auto& opponents) {
        if (!record()) return;
        Record next = *record();
        next.eventGrpTeams.resize(1);
        next.eventGrpTeams.insert(next.eventGrpTeams.end(), opponents.begin(), opponents.end());
        SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, next);
    });
}

Answer<bool> TeamTournamentManager::readOpponents(Purpose purpose, std::function<void(const Opponents&)> use) {
    Answer<bool> done;
    run(*this, [this, purpose, done, use = std::move(use)]() -> Routine {
        Opponents opponents;
        bool isRead = false;
        co_await read(purpose, opponents, isRead);
        if (isRead) use(opponents);
        done.give(isRead && record());
    });
    return done;
}

/// No listener follows the members of the other teams, so each visit reads them anew, with one query for each team. On
/// a slow line, the answers to all queries at once would take longer than the store's connection waits, and the
/// player's own requests come behind them. After the window, no opponents come in, because they may have been too small
/// until then, and those that are now go.
Routine TeamTournamentManager::read(Purpose purpose, Opponents& opponents, bool& isRead) {
    const auto today = timer().window();
    const bool wasOver = isOver();
    if (isSocialOff() || (!wasOver && !today)) co_return;
    const std::string ownTeam = CurrentUser::User()->TeamID;
    const EventWindow window = wasOver ? TournamentPoints.windowOf(*record()) : *today;
    if (wasOver)
        opponents.assign(record()->eventGrpTeams.begin() + 1, record()->eventGrpTeams.end());
    else
        for (const std::string& id : GetRequiredTeam(window)) opponents.emplace_back().TeamID = id;

    const int64_t begun = record() ? record()->StartDate : 0;
    // The next team may be an opponent on this board. The prize may be paid by now, or another player signed in.
    const auto isWanted = [&] {
        return purpose == Purpose::Board ? CurrentUser::User()->TeamID == ownTeam
                                         : record() && record()->StartDate == begun;
    };
    constexpr size_t Together = 20;
    std::vector<Members> requests;
    for (size_t i = 0; i < opponents.size(); i++) {
        for (size_t next = requests.size(); next < std::min(i + Together, opponents.size()); next++)
            requests.push_back(documents()->find(Query(FirebaseDocumentPaths::GetLBDataPath())
                                                     .equal("TeamID", opponents[next].TeamID)
                                                     .only(TournamentPoints.fieldsOfScore())));
        const auto [reply, players] = co_await requests[i];
        if (!isWanted() || (!reply && purpose == Purpose::Board)) co_return;
        if (reply) update(opponents[i], players, window);
    }
    if (wasOver) {
        std::erase_if(opponents, [](const TeamTournamentTeam& team) {
            return team.Member < Keys::TeamTournamentEvent_RequiredMembers;
        });
        // Whoever was removed meanwhile is no member any more, and wasn't a former one before.
        if (!co_await FormerMembers::load(/*again=*/true) || !isWanted()) co_return;
    }
    isRead = true;
}

/// Makes the record of a new tournament, or brings the present one up to date.
void TeamTournamentManager::refresh(const Opponents& opponents) {
    const bool wasOver = isOver();
    if (!record() && !isRunning()) return;  // the window has ended while the teams were loading
    Record next = record() ? *record() : Record();
    const TeamDetail& team = *CurrentTeam::Team();
    SPrefs::transaction([&] {
        if (record())
            TournamentPoints.update(next, wasOver);
        else
            TournamentPoints.begin(next);
        if (wasOver) TournamentPoints.countFormer(next);
        TeamTournamentTeam own;
        own.TeamID = next.TeamId;
        own.UpdateTeamData(team);
        own.Member = int(next.eventGrpUsers.size());
        own.ReachScore = teamTotal(next);
        next.eventGrpTeams = {own};
        next.eventGrpTeams.insert(next.eventGrpTeams.end(), opponents.begin(), opponents.end());
        SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, next);
    });
    UserManager::UpdatedUserIfRequire();
    const int total = next.eventGrpTeams.front().ReachScore;
    if (wasOver || isSocialOff() || team.TrmScore == total) return;
    documents()->update(FirebaseDocumentPaths::GetLBTeamData(next.TeamId),
                        {{"TrmScore", total}, {"LastUpdateTime", UserManager::unixNow()}});
}

// ---- for testers

void TeamTournamentManager::TestAdd10Score() {
    if (!record()) return;
    TournamentPoints.add(10);
    refresh({record()->eventGrpTeams.begin() + 1, record()->eventGrpTeams.end()});
}

// ---- its connections

void startTeamTournament() {
    TournamentPoints.start(Keys::TeamTournamentDataKey);
    state<SocialSignals>().readingLastResults.listen([](std::vector<Answer<bool>>& answers) {
        auto* tournament = TeamTournamentManager::Instance();
        if (tournament && tournament->isOver()) answers.push_back(tournament->updateOpponents());
    });
    state<SocialSignals>().leavingTeam.listen([] {
        if (auto* tournament = TeamTournamentManager::Instance()) tournament->payBeforeLeaving();
    });
    state<LevelWon>().add(LevelWonPlace::TeamTournament, [](const WonLevel& won) {
        if (won.hasKey && SPrefs::HasKey(AccountKeys::CurrentUser_TeamID)) TournamentPoints.add();
    });
}

}  // namespace vantorel
