#include "events/team/team_scores.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "accounts/account_keys.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/past_periods.h"
#include "core/store/receipts.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/limited.h"
#include "engine/scene/routine.h"
#include "events/framework/calendar.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/save_common_event_data.h"
#include "records/players/published_field.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/own_progress_listener.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

std::string playerId() { return SPrefs::GetString(DBKeys::Login_UserID); }
std::string teamId() { return SPrefs::GetString(AccountKeys::CurrentUser_TeamID); }

/// Drops the earliest ones, so that the list doesn't grow for ever.
Data uniteLatest(const Data& a, const Data& b) {
    constexpr int64_t Most = 20;
    Data all = unite(a, b);
    if (!all.isText()) return all;
    std::string latest = all.text();
    for (int64_t more = std::ranges::count(latest, '$') + 1 - Most; more > 0; more--)
        latest.erase(0, latest.find('$') + 1);
    return latest;
}

SAVE_KEYS(ScoresInFormerTeams)
/// What the player has won for the teams that she has left, each as "DATE/EVENT/PLAYER/TEAM/SCORE/TURN". The
/// team with the greatest turn is the one that she entered last.
const Published<std::string> keptScores(ScoresInFormerTeams, {.merges = uniteLatest, .endsWithPlayer = true});

/// Returns the ids of those who are in the team now, the player first.
std::vector<std::string> memberIds() {
    std::vector<std::string> ids{playerId()};
    std::ranges::copy(AllTeams::GetCurrentTeamMembersIds(), std::back_inserter(ids));
    return ids;
}

/// Returns the loaded player, or what the record knows about somebody who isn't loaded.
Player asPlayer(const TeamEventUser& member) {
    if (const Player loaded = AllUsers::GetUserDetail(member.UserID)) return loaded;
    const auto player = std::make_shared<LBUserDetail>();
    player->ID = member.UserID;
    player->DisplayName = member.DisplayName;
    player->AvtarPic = member.Avtar;
    player->AvtarFrame = member.Frame;
    return player;
}

/// Whoever is back on the leader's word may not win anything for a while. The document may be in a write just now.
void publishSoon() {
    run(lastingHost(), []() -> Routine {
        co_await nextFrame();
        UserManager::UpdatedUserIfRequire();
    });
}

/// Returns the date of a score that was begun on another device. No visit begins at this moment.
int64_t dateFromOther(const EventWindow& window) { return window.start.ticks + 1; }

/// What is won before the first visit has the start of its window as its date, or none in earlier versions of the game.
bool isBeforeVisit(int64_t date) { return Date{date}.sinceMidnight() == Span{}; }

}  // namespace

int gainedScore(int start, int reached) { return std::max(0, limitedDifference(reached, start)); }
int addScores(int a, int b) { return std::max(0, limitedSum(a, b)); }

void TeamScores::start(const std::string& recordKey) const {
    const std::string formerKey = recordKey + "_OfFormerTeam";
    state<SocialSignals>().leavingTeam.listen([this] { keepForReturn(teamId(), own(), ownDate()); });
    state<SocialSignals>().leftTeam.listen([this, recordKey, formerKey] {
        // A record whose window is over was settled just now.
        if (SPrefs::HasKey(recordKey)) SPrefs::SetString(formerKey, SPrefs::GetString(recordKey));
        SPrefs::DeleteKey(recordKey);
        SPrefs::DeleteKey(date.key);
        // Another device may have won something for the next team already, and this one goes on with it.
        takeOver(*CurrentUser::User(), /*hasRecord=*/false);
    });
    state<SocialSignals>().listingEventPlayers.listen([recordKey](std::vector<std::string>& ids) {
        for (const TeamEventUser& member : SaveCommonEventData::GetData<TeamRecord>(recordKey).eventGrpUsers)
            ids.push_back(member.UserID);
    });
    state<SocialSignals>().playerChanged.listen(
        [past = PastPeriods(event, {recordKey, score.key, date.key})](const std::string& from, const std::string& to) {
            past.changeOrClear(from, to);
        });
    state<OwnProgressListener>().onRead.listen([this, recordKey, formerKey](const LBUserDetail& published) {
        if (SPrefs::HasKey(formerKey) && !CurrentTeam::hasEventsOfOther(published.TeamID))
            bringBack(recordKey, formerKey, published.TeamID);
        takeOver(published, SPrefs::HasKey(recordKey));
    });
}

/// Without the record, a player who returns would get no prize for a rank until the next visit, and none at all after
/// the window. Whoever has played for another team in that window gets it back only before the end, as with the score.
void TeamScores::bringBack(const std::string& recordKey, const std::string& formerKey, const std::string& team) const {
    const auto former = SaveCommonEventData::GetData<TeamRecord>(formerKey);
    const EventWindow window = windowOf(former);
    const bool hasEnded = isOver(former);
    if (hasEnded && (windowAt(GameUtilities::Now()) || hasPlayedElsewhereSince(former.TeamId, window)))
        return SPrefs::DeleteKey(formerKey);
    if (former.TeamId != team || former.CurrentUserID != playerId()) return;
    if (SPrefs::HasKey(recordKey)) return SPrefs::DeleteKey(formerKey);  // a visit has made the next one
    SPrefs::transaction([&] {
        SPrefs::SetString(recordKey, SPrefs::GetString(formerKey));
        SPrefs::DeleteKey(formerKey);
        if (!window.has(Date{ownDate()})) SPrefs::DeleteKey(score.key);
        // The next window mustn't begin only with a visit.
        SPrefs::SetString(date.key, std::to_string(hasEnded ? window.start.ticks : former.StartDate));
    });
    publishSoon();  // or another device with an earlier version would win stars that this visit ends
}

std::optional<EventWindow> TeamScores::windowAt(Date now) const {
    const CalendarRow* row = state<GameCalendar>().find(event);
    return row ? windowAround(*row, now) : std::nullopt;
}

// ---- the player's own score

int TeamScores::own() const { return std::max(0, SPrefs::GetInt(score.key)); }
int64_t TeamScores::ownDate() const { return numberIn<int64_t>(trimmed(SPrefs::GetString(date.key))).value_or(0); }

/// Another device may have won more since this one has started. The next win here must not take that from the team.
/// Where this device has no record, the own score may be of an earlier window, which the other device has left behind.
void TeamScores::takeOver(const LBUserDetail& published, bool hasRecord) const {
    const bool isOfLastTeam = CurrentTeam::hasScoresOfLast(published);
    if (isOfLastTeam) {
        const std::string& removal = published.IsUserRemovedBytheLeader;
        keepForReturn(removal.substr(0, removal.find(':')), published.*score.field, published.*date.field);
    }
    if (CurrentTeam::hasEventsOfOther(published.TeamID)) return;
    if (endsWithoutTeam(published)) {
        SPrefs::DeleteKey(score.key);
        SPrefs::DeleteKey(date.key);
        return;
    }
    if (isOfLastTeam) return;
    if (goOnIn(published.TeamID)) publishSoon();
    const Date begun{published.*date.field};
    const auto window = windowAt(begun);
    const bool hasBegun = window && window->start <= GameUtilities::Now();  // the other clock may be a little ahead
    const int64_t taken = hasBegun ? std::min(begun.ticks, dateFromOther(*window)) : 0;
    if (!hasRecord && taken > ownDate())
        SPrefs::transaction([&] {
            SPrefs::SetInt(score.key, published.*score.field);
            SPrefs::SetString(date.key, std::to_string(taken));
        });
    else if (!mustNotMix(published) && published.*score.field > own())
        SPrefs::SetInt(score.key, published.*score.field);
}

std::vector<TeamScores::FormerScore> TeamScores::formerScores() const {
    std::vector<FormerScore> scores;
    for (const std::string& kept : storedTexts(ScoresInFormerTeams)) {
        std::vector<std::string> parts;
        for (const auto part : kept | std::views::split('/')) parts.emplace_back(part.begin(), part.end());
        if (parts.size() < 5 || parts[1] != event || parts[2] != playerId()) continue;
        scores.push_back({numberIn<int64_t>(parts[0]).value_or(0), parts[3], numberIn<int>(parts[4]).value_or(0),
                          parts.size() > 5 ? numberIn<int>(parts[5]).value_or(0) : 0});
    }
    return scores;
}

std::pair<int, int> TeamScores::lastTurns(const std::string& team, const EventWindow& window) const {
    int inTeam = -1, inOthers = -1;
    for (const FormerScore& kept : formerScores()) {
        int& last = kept.team == team ? inTeam : inOthers;
        if (window.has(Date{kept.begun})) last = std::max(last, kept.turn);
    }
    return {inTeam, inOthers};
}

bool TeamScores::hasPlayedElsewhereSince(const std::string& team, const EventWindow& window) const {
    const auto [inTeam, inOthers] = lastTurns(team, window);
    return inOthers >= std::max(inTeam, 0);
}

void TeamScores::keepForReturn(const std::string& team, int points, int64_t begun) const {
    const auto window = windowAt(Date{begun});
    if (!window || begun == 0 || team.empty()) return;
    const int64_t start = isBeforeVisit(begun) ? window->start.ticks : dateFromOther(*window);
    // A device that was asleep may leave the team long after the player has.
    const auto [inTeam, inOthers] = lastTurns(team, *window);
    keep({start, team, std::max(0, points), inTeam < 0 ? inOthers + 1 : inTeam});
}

void TeamScores::keep(const FormerScore& former) const {
    std::string digits = std::to_string(former.points);
    digits.insert(0, 10 - digits.size(), '0');  // the lowest are dropped first
    const std::string text = std::to_string(former.begun) + "/" + event + "/" + playerId() + "/" + former.team + "/" +
                             digits + "/" + std::to_string(former.turn);
    if (!isStored(ScoresInFormerTeams, text)) addToStored(ScoresInFormerTeams, {text});
}

/// The greater score counts. Adding what was won since would count stars twice that an earlier version of the game has
/// published again.
bool TeamScores::goOnIn(const std::string& team) const {
    int64_t begun = 0;
    int points = 0;
    for (const FormerScore& kept : formerScores())
        if (kept.team == team)
            std::tie(begun, points) = std::max(std::tuple(begun, points), std::tuple(kept.begun, kept.points));
    if (begun == 0) return false;
    const auto window = windowAt(Date{begun}), running = windowAt(GameUtilities::Now());
    const int64_t here = ownDate();
    if (!window || (running && running != window) || (here != 0 && !window->has(Date{here}))) return false;
    if (!running) {
        // Whoever had left for another team before the end would bring both teams points, and take ranks from those who
        // haven't looked at the result yet.
        if (hasPlayedElsewhereSince(team, *window)) return false;
        begun = window->start.ticks;  // or the next window would begin only with a visit
    } else if (const auto [inTeam, inOthers] = lastTurns(team, *window); inTeam <= inOthers) {
        keep({begun, team, points, inOthers + 1});
    }
    const bool hasVisited = !isBeforeVisit(here), hadVisited = !isBeforeVisit(begun);
    if (hasVisited && !hadVisited) return false;  // the visit has ended what was won before
    if (points <= own() && (hasVisited || !hadVisited || (here == 0 && own() > 0))) return false;
    SPrefs::transaction([&] {
        SPrefs::SetInt(score.key, std::max(points, own()));
        if (!hasVisited) SPrefs::SetString(date.key, std::to_string(begun));
    });
    return true;
}

bool TeamScores::endsWithoutTeam(const LBUserDetail& published) const {
    if (!published.TeamID.empty() || !ServerTimeCheckController::isDateSure()) return false;
    const Date now = GameUtilities::Now();
    const auto window = windowAt(now);
    const int64_t begun = std::min(std::max(published.*date.field, ownDate()), now.ticks);  // a clock may be ahead
    return !window || !IsCurrentInterval(begun, *window);
}

void TeamScores::add(int points) const {
    const auto window = windowAround(state<GameCalendar>().row(event), GameUtilities::Now());
    if (!window) return;
    const bool isCurrent = window->has(Date{ownDate()});
    if (!isCurrent && !isBeforeVisit(ownDate())) return;
    SPrefs::SetInt(score.key, addScores(isCurrent ? own() : 0, points));
    if (!isCurrent) SPrefs::SetString(date.key, std::to_string(window->start.ticks));
}

// ---- the stored record

EventWindow TeamScores::windowOf(const TeamRecord& record) const {
    const Date start{record.StartDate};
    return windowAround(state<GameCalendar>().row(event), start).value_or(EventWindow{start, start});
}

/// It names the player, because each account of a shared device has to win its own prize.
std::string TeamScores::receipt(const TeamRecord& record, const std::string& prize) const {
    return Receipts::dated(event + " " + prize + " " + record.CurrentUserID, windowOf(record).start);
}

bool TeamScores::IsCurrentInterval(int64_t date, const EventWindow& window) {
    return date == 0 || window.has(Date{date});
}

bool TeamScores::mustNotMix(const LBUserDetail& published) const {
    const int64_t here = ownDate(), there = published.*date.field;
    const CalendarRow* row = state<GameCalendar>().find(event);
    if (!here || !row) return false;
    const auto window = windowAround(*row, Date{here});
    return !window || !window->has(Date{there}) || isBeforeVisit(here) != isBeforeVisit(there);
}

bool TeamScores::wouldUndoReturn(const LBUserDetail& published) const {
    const auto window = windowAt(Date{published.*date.field});
    if (!window || !window->has(Date{ownDate()}) || window->has(GameUtilities::Now())) return false;
    const bool hasReturned = lastTurns(published.TeamID, *window).first >= 0;
    return hasReturned && published.*score.field > own();
}

/// A score without a date comes from an earlier version of the game, and is no later than the player's last won level.
/// Sample players have neither.
int TeamScores::scoreOf(const LBUserDetail& player, const EventWindow& window) const {
    const int64_t begun = player.*date.field, lastWin = player.DailyLeaderBoardDate;
    if (begun == 0 && lastWin != 0 && lastWin < window.start.ticks) return 0;
    return IsCurrentInterval(begun, window) ? std::max(0, player.*score.field) : 0;
}

/// The player's own score comes from the save, which is ahead of the document while the device is offline.
void TeamScores::fill(TeamEventUser& member, const EventWindow& window) const {
    const Player player = AllUsers::GetUserDetail(member.UserID);
    if (player) {
        member.DisplayName = player->DisplayName;
        member.Avtar = player->AvtarPic;
        member.Frame = player->AvtarFrame;
        member.ReachScore = scoreOf(*player, window);
    }
    if (member.UserID != playerId()) return;
    member.ReachScore = IsCurrentInterval(ownDate(), window) ? own() : 0;
}

void TeamScores::renew(TeamRecord& record, const std::vector<std::string>& ids, bool keepsScores) const {
    const EventWindow window = windowOf(record);
    for (const std::string& id : ids) {
        const auto known = std::ranges::find(record.eventGrpUsers, id, &TeamEventUser::UserID);
        if (known == record.eventGrpUsers.end()) {
            record.eventGrpUsers.push_back(row(id, window));
            continue;
        }
        const int before = known->ReachScore;
        fill(*known, window);
        if (keepsScores) known->ReachScore = std::max(before, known->ReachScore);
    }
}

TeamEventUser TeamScores::row(const std::string& id, const EventWindow& window) const {
    TeamEventUser made;
    made.UserID = id;
    fill(made, window);
    return made;
}

bool TeamScores::isUsable(const TeamRecord& record) {
    return !record.eventGrpUsers.empty() && !record.TeamId.empty() && record.TeamId == teamId() &&
           record.CurrentUserID == playerId();
}

bool TeamScores::isOver(const TeamRecord& record) const {
    const std::string& key = state<GameCalendar>().row(event).key;
    return !windowOf(record).has(GameUtilities::Now()) || !CheckEventActivateDeActivate::IsEventUnlocked(key);
}

void TeamScores::begin(TeamRecord& record) const {
    record.StartDate = GameUtilities::Now().ticks;
    record.CurrentUserID = playerId();
    record.TeamId = teamId();
    const EventWindow window = windowOf(record);
    const bool hasBegunHere = window.has(Date{ownDate()}) && ownDate() != dateFromOther(window);
    if (const Player me = AllUsers::GetUserDetail(playerId());
        me && !hasBegunHere && window.has(Date{(*me).*date.field}))
        SPrefs::SetInt(score.key, scoreOf(*me, window));  // goes on with what was won on another device
    else
        SPrefs::DeleteKey(score.key);
    SPrefs::SetString(date.key, std::to_string(record.StartDate));
    record.eventGrpUsers.clear();
    for (const std::string& id : memberIds()) record.eventGrpUsers.push_back(row(id, window));
}

void TeamScores::update(TeamRecord& record, bool isOver) const {
    if (!APIHandler::IsLoadedUsersAndTeams()) return;
    const std::vector<std::string> ids = memberIds();
    if (!isOver)
        std::erase_if(record.eventGrpUsers,
                      [&](const TeamEventUser& member) { return std::ranges::count(ids, member.UserID) == 0; });
    renew(record, ids, isOver);
}

void TeamScores::updateLast(TeamRecord& record) const {
    std::vector<std::string> ids{playerId()};
    for (const Player& member : CurrentTeam::GetMembers()) ids.push_back(member->ID);
    renew(record, ids, /*keepsScores=*/true);
}

void TeamScores::countRemoved(TeamRecord& record) const {
    const EventWindow window = windowOf(record);
    for (TeamEventUser& member : record.eventGrpUsers)
        if (const Player player = AllUsers::GetUserDetail(member.UserID); player && player->TeamID.empty())
            member.ReachScore = std::max(member.ReachScore, scoreOf(*player, window));
}

// ---- totals and ranks

int teamTotal(const TeamRecord& record) {
    int total = 0;
    for (const TeamEventUser& member : record.eventGrpUsers) total = addScores(total, member.gain());
    return total;
}

/// After the window, the record keeps all that has counted for the team's total. It has no rank for whoever has left
/// since, or for what a player had won before the first visit.
std::vector<TeamEventUser> TeamScores::ranked(const TeamRecord& record) const {
    const EventWindow window = windowOf(record);
    std::vector<TeamEventUser> members;
    for (TeamEventUser member : record.eventGrpUsers) {
        const Player player = AllUsers::GetUserDetail(member.UserID);
        if (member.UserID != record.CurrentUserID) {
            if (player ? player->TeamID != record.TeamId : APIHandler::IsLoadedUsersAndTeams()) continue;
            if (player && IsCurrentInterval((*player).*date.field, window))  // or the next one has begun for the member
                member.ReachScore = scoreOf(*player, window);
        }
        members.push_back(member);
    }
    // Each device lists its own player first, but all must agree on the ranks of equal members.
    std::ranges::sort(members, {}, &TeamEventUser::UserID);
    sortBestFirst(members, [](const TeamEventUser& member) { return member.gain(); });
    return members;
}

int TeamScores::rankOf(const TeamRecord& record, const std::string& userId) const {
    const std::vector<TeamEventUser> members = ranked(record);
    const auto found = std::ranges::find(members, userId, &TeamEventUser::UserID);
    return found == members.end() ? -1 : int(found - members.begin());
}

std::vector<RankedEntry> TeamScores::memberEntries(const TeamRecord& record, int leastScore,
                                                   const std::vector<RewardDataType>& rankRewards) const {
    std::vector<RankedEntry> entries;
    for (const TeamEventUser& member : ranked(record)) {
        const size_t place = entries.size();
        RankedEntry entry{.id = member.UserID, .player = asPlayer(member), .score = member.gain()};
        entry.isOwn = member.UserID == record.CurrentUserID;
        entry.showsTeam = false;
        entry.isPaid = member.gain() >= leastScore;
        if (place < rankRewards.size()) entry.prize = {rankRewards[place]};
        entries.push_back(entry);
    }
    return entries;
}

}  // namespace vantorel
