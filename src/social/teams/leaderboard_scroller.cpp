/*
 * Turns a type of leaderboard into a list of ids and fills one row for each. reload and
 * listRecords sort what has changed, fetch the ids through GetData and show them, and fill looks
 * up the record when a row needs it. News about players and teams goes through refreshSoon, which
 * gathers it and then lists anew or just refreshes the rows. The player's own row and the notice
 * depend on ids_, so showAround and showNotice must follow each change to it.
 */
#include "social/teams/leaderboard_scroller.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/time/time_rules.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/leaderboard_delegates.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(LeaderBoardScroller)

namespace {

constexpr double RefreshInterval = .5;
constexpr size_t ShownAtOnce = 3;  // rows that fit without scrolling

const char* emptyText(LeaderBoardType list) {
    switch (list) {
        case LeaderBoardType::DailyLeaderBoard:
            return translatable("Nobody has won a level today. Be the first!");
        case LeaderBoardType::WeeklyLeaderBoard:
            return translatable("Nobody has won a level this week. Be the first!");
        case LeaderBoardType::TopPlayers:
            return translatable("Nobody from your country is here yet.");
        case LeaderBoardType::FindTeams:
            return translatable("No team was found.");
        default:
            return translatable("There is no team here yet. Start one!");
    }
}

/// What fills the space below a few rows.
const char* shortListText(LeaderBoardType list) {
    return list == LeaderBoardType::FindTeams ? "Type a part of a team's name, or its ID."
                                              : "Cook together, share lives and climb the leaderboards!";
}

/// Returns the player without points that are from an earlier day or week.
Player withCurrentScore(const Player& player) {
    const Date now = GameUtilities::Now();
    // Works on a copy, because the record is shared and would lose its scores for everybody else.
    const auto current = std::make_shared<LBUserDetail>(*player);
    if (!isCurrentDay(player->DailyLeaderBoardDate, now)) current->DailyLeaderBoardScore = 0;
    if (!isCurrentWeek(player->WeeklyLeaderBoardDate, now)) current->WeeklyLeaderBoardScore = 0;
    return current;
}

}  // namespace

// Lists from the start, so nothing is lost by not listening while the component was disabled.
void LeaderBoardScroller::onEnable() {
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] { refreshSoon(); });
    GameDelegates::onUpdateLeaderBoardTeams().listen(*this, [this] { refreshSoon(); });
    NoRecordFound->reconnected = [this] { listWhenBack(); };
    reload();
}

void LeaderBoardScroller::onDisable() {
    GameDelegates::onUpdateLeaderBoardUsers().leave(*this);
    GameDelegates::onUpdateLeaderBoardTeams().leave(*this);
    // A refresh that still waits would otherwise work on a disabled list.
    refreshing_.stop();
}

void LeaderBoardScroller::show(LeaderBoardType type, bool isGlobal) {
    leaderBoardType = type;
    IsGlobal = isGlobal;
    // Before the component runs, the choice is only remembered, and onEnable lists it.
    if (running()) reload();
}

// IsGlobal matters only for the rankings. The teams to join, the members and the found teams
// ignore it.
std::vector<std::string> LeaderBoardScroller::GetData() const {
    switch (leaderBoardType) {
        case LeaderBoardType::DailyLeaderBoard:
            return IsGlobal ? AllUsers::GetGlobalDailyUsersListIds() : AllUsers::GetLocalDailyUsersListIds();
        case LeaderBoardType::WeeklyLeaderBoard:
            return IsGlobal ? AllUsers::GetGlobalWeeklyUsersListIds() : AllUsers::GetLocalWeeklyUsersListIds();
        case LeaderBoardType::TopPlayers:
            return IsGlobal ? AllUsers::GetGlobalUsersListIds() : AllUsers::GetLocalUsersListIds();
        case LeaderBoardType::TopTeams:
            return IsGlobal ? AllTeams::GetTopGlobalTeam() : AllTeams::GetTopLocalTeam();
        case LeaderBoardType::JoinTeams:
            return AllTeams::GetJoinTeams();
        case LeaderBoardType::MyTeamMembers:
            return AllUsers::GetMyTeamMembersListIds();
        case LeaderBoardType::FindTeams:
            return foundTeams;
    }
    return {};
}

/// Players whom other lists have brought would stand in the places of better ones.
bool LeaderBoardScroller::isMissing() const {
    using enum LeaderBoardType;
    // These lists are shown before loading has finished. The daily and weekly ones, those of the
    // country and the teams to join have to wait.
    const bool comesFirst = leaderBoardType == MyTeamMembers || leaderBoardType == FindTeams ||
                            (IsGlobal && (leaderBoardType == TopPlayers || leaderBoardType == TopTeams));
    return !comesFirst && !APIHandler::IsLoadedUsersAndTeams();
}

// Unlike listRecords alone, this also goes back to the top.
void LeaderBoardScroller::reload() {
    listRecords();
    list->scrollTo(0);
}

void LeaderBoardScroller::listRecords(bool keepsPlaces) {
    // Clears each mark as it sorts, so one change causes one sorting. This must come before
    // GetData, which would otherwise return the old order.
    if (std::exchange(state<AllUsers>().IsUsersNeedToRearrange, false)) AllUsers::SortList();
    if (std::exchange(state<AllTeams>().IsNeedTeamsUpdate, false)) AllTeams::SortAllTeams();
    // Empties ids_, which stays empty while social features are off or the data is missing.
    const std::vector<std::string> before = std::exchange(ids_, {});
    if (!isSocialOff() && !isMissing()) ids_ = GetData();
    if (keepsPlaces) {  // newcomers stand below the others
        // An id that wasn't listed gets the place after the last one, and newcomers are ordered by
        // id among themselves. With B, A before and A, C, B now, the places are 1, 2 and 0, which
        // gives B, A, C.
        const auto place = [&](const std::string& id) { return std::ranges::find(before, id) - before.begin(); };
        std::ranges::sort(ids_, {}, [&](const std::string& id) { return std::pair(place(id), id); });
    }
    showAround();
    list->patternOf = [this](int) -> Object& { return listsTeams(leaderBoardType) ? *teamRow : *playerRow; };
    list->show(ids_, [this](Object& row, int index) { fill(row, index); });
    showNotice();
}

/// The outage may have interrupted the first loading.
Routine LeaderBoardScroller::listWhenBack() {
    // Shows at once what is already there, and lists again if the loading succeeds.
    listRecords();
    if (co_await state<APIHandler>().load()) listRecords();
}

void LeaderBoardScroller::fill(Object& row, int index) const {
    const std::string& id = ids_[size_t(index)];
    const bool areTeams = listsTeams(leaderBoardType);
    // Looked up at each filling, so refreshing a row is enough to show a changed record.
    const Team team = areTeams ? AllTeams::Teams().find(id) : nullptr;
    const Player player = areTeams ? nullptr : AllUsers::GetUserDetail(id);
    row.setActive(team || player);  // a team may have ended since the list was made
    if (team) row.need<TeamCell>().SetData(team, index, leaderBoardType);
    if (player) row.need<PlayerCell>().SetData(player, index, leaderBoardType);
}

/// Players and teams arrive in many small batches.
void LeaderBoardScroller::refreshSoon() {
    // The first news starts the wait and later news doesn't prolong it, so a steady stream still
    // gets shown.
    if (refreshing_.running()) return;
    refreshing_ = afterReal(*this, RefreshInterval, [this] {
        // An empty list has no rows to refresh, and one that was still loading may lack records.
        if (ids_.empty() || isLoading_) return listRecords();
        if (followsNewcomers) return list->showNews([this] { listRecords(true); });
        // Ids and order stay as they are here. A changed ranking shows when the list is next made.
        list->refresh();
        showAround();
        showNotice();
    });
}

void LeaderBoardScroller::showNotice() {
    using enum LeaderBoardType;
    // Found teams come from the search and don't depend on this loading.
    isLoading_ = leaderBoardType != FindTeams && !APIHandler::IsLoadedUsersAndTeams();
    if (leaderBoardType == MyTeamMembers)  // the player may have just joined
        isLoading_ = isLoading_ || !state<AllUsersListener>().hasLoaded();
    NoRecordFound->say(isLoading_     ? translatable("The list is loading.")
                       : ids_.empty() ? emptyText(leaderBoardType)
                                      : shortListText(leaderBoardType));
    NoRecordFound->showBelow(*list);
}

void LeaderBoardScroller::showAround() {
    // A list without this row skips all of it. One that has it needs ownTeamRow too, because
    // showOwn uses both.
    if (!ownRow) return;
    const bool isShortened = showOwn();
    // The height changes by a difference, so only when the own row appears or goes. With a space
    // of 100, a list of 600 shrinks to 500 and later grows back, however often this is called
    // between.
    if (isShortened != isShortened_) object().size.y += isShortened ? -ownRowSpace : ownRowSpace;
    isShortened_ = isShortened;
}

/// Returns whether the player, or the player's team, has a row of their own below the list. A list without scrolling
/// already shows them.
bool LeaderBoardScroller::showOwn() {
    const Player& me = CurrentUser::User();
    const bool areTeams = listsTeams(leaderBoardType), isKnown = Identity::isSignedIn() && !me->ID.empty();
    const Team team = areTeams && isKnown ? AllTeams::Teams().find(me->TeamID) : nullptr;
    const auto found = std::ranges::find(ids_, areTeams ? me->TeamID : me->ID);
    const int index = found == ids_.end() ? -1 : int(found - ids_.begin());
    // In a list of three that includes the player no extra row appears, but with four it does,
    // since the player may be out of sight. A player who isn't listed gets the row at any length.
    const bool isShown = (areTeams ? bool(team) : isKnown) && (index < 0 || ids_.size() > ShownAtOnce);
    ownRow->object().setActive(!areTeams && isShown);
    ownTeamRow->object().setActive(areTeams && isShown);
    if (!isShown) return false;

    if (areTeams)
        ownTeamRow->SetData(team, index, leaderBoardType);
    else
        ownRow->SetData(withCurrentScore(me), index, leaderBoardType);
    // Not being in a full list means a rank beyond its end, so 100 ids give "100+". In a shorter
    // list the rank stays empty. This has to follow SetData, which clears the text for index -1.
    if (index < 0 && ids_.size() >= APIHandler::LeaderBoardUsersCount)
        (areTeams ? ownTeamRow->rankText : ownRow->rankText)->text = std::to_string(ids_.size()) + "+";
    return true;
}

}  // namespace vantorel
