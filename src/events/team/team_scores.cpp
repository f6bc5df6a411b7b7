#include "events/team/team_scores.h"

#include <algorithm>
#include <ranges>

#include "accounts/account_keys.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/past_periods.h"
#include "core/store/receipts.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/limited.h"
#include "engine/scene/routine.h"
#include "events/framework/calendar.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/save_common_event_data.h"
#include "records/players/published_field.h"
#include "records/players/won_for_teams.h"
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

SAVE_KEY_NAMED(WonForTeams, WonForTeamsField)
const Published<std::string> wonForTeams(WonForTeams, {.merges = uniteWon, .endsWithPlayer = true});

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

/// Returns whether a device wrote the date while its clock was wrong.
bool isAhead(int64_t date) { return date > (GameUtilities::Now() + Span::days(1)).ticks; }

/// Returns the date of a score that was begun on another device. No visit begins at this moment.
int64_t dateFromOther(const EventWindow& window) { return window.start.ticks + 1; }

/// The event's record for a team that the player has left, as it is in the save.
struct FormerRecord {
    std::string text;
    TeamRecord record;
};

std::vector<FormerRecord> formerRecords(const std::string& key) {
    std::vector<FormerRecord> records;
    if (!SPrefs::HasKey(key)) return records;
    guard("the stored records " + key, [&] {
        const Data stored = Data::fromJson(SPrefs::GetString(key));
        // An earlier version has kept only one, as it is.
        const Data::List texts = stored.isList() ? stored.list() : Data::List{SPrefs::GetString(key)};
        for (const Data& text : texts) records.push_back({text.text(), fromJson<TeamRecord>(text.text())});
    });
    return records;
}

void saveRecords(const std::string& key, const std::vector<FormerRecord>& records) {
    if (records.empty()) return SPrefs::DeleteKey(key);
    Data::List texts;
    for (const FormerRecord& each : records) texts.emplace_back(each.text);
    SPrefs::SetString(key, Data(std::move(texts)).toJson());
}

/// Does nothing without a record, or if it can't be read.
void keepRecord(const std::string& key, const std::string& recordKey) {
    constexpr size_t Most = 3;
    const auto record = SaveCommonEventData::GetData<TeamRecord>(recordKey);
    if (!SPrefs::HasKey(recordKey)) return;
    std::vector<FormerRecord> records = formerRecords(key);
    std::erase_if(records, [&](const FormerRecord& each) { return each.record.TeamId == record.TeamId; });
    if (records.size() == Most) records.erase(records.begin());
    records.push_back({SPrefs::GetString(recordKey), record});
    saveRecords(key, records);
}

}  // namespace

int gainedScore(int start, int reached) { return std::max(0, limitedDifference(reached, start)); }
int addScores(int a, int b) { return std::max(0, limitedSum(a, b)); }

void TeamScores::start(const std::string& recordKey) const {
    const std::string formerKey = recordKey + "_OfFormerTeam";
    state<SocialSignals>().leftTeam.listen([this, recordKey, formerKey] {
        // A record whose window is over was settled just now, or waits for the return.
        keepRecord(formerKey, recordKey);
        SPrefs::DeleteKey(recordKey);
        SPrefs::DeleteKey(date.key);
        // Another device may have won something for the next team already, and this one goes on with it.
        takeOver(*CurrentUser::User(), /*hasRecord=*/false);
    });
    state<SocialSignals>().listingEventPlayers.listen([recordKey](std::vector<std::string>& ids) {
        for (const TeamEventUser& member : SaveCommonEventData::GetData<TeamRecord>(recordKey).eventGrpUsers)
            ids.push_back(member.UserID);
    });
    state<SocialSignals>().listingFormerMembers.listen([this, recordKey](std::vector<FormerMembers::Search>& searches) {
        if (SPrefs::HasKey(recordKey))
            searches.push_back(searchFor(SaveCommonEventData::GetData<TeamRecord>(recordKey)));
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
/// the window. Whoever has won as much for another team since gets it back only before the end, as with the score.
void TeamScores::bringBack(const std::string& recordKey, const std::string& formerKey, const std::string& team) const {
    std::vector<FormerRecord> records = formerRecords(formerKey);
    std::optional<FormerRecord> back;
    const std::vector<WonForTeam> scores = ownScores();
    std::erase_if(records, [&](const FormerRecord& each) {
        const WonForTeam* won = latestFor(scores, event, each.record.TeamId);
        if (isOver(each.record) && (windowAt(GameUtilities::Now()) || (won && countsElsewhere(scores, *won))))
            return true;
        if (each.record.TeamId != team || each.record.CurrentUserID != playerId()) return false;
        back = each;
        return true;
    });
    const bool hasNext = SPrefs::HasKey(recordKey);  // a visit has made it
    SPrefs::transaction([&] {
        saveRecords(formerKey, records);
        if (!back || hasNext) return;
        const EventWindow window = windowOf(back->record);
        SPrefs::SetString(recordKey, back->text);
        if (!window.has(Date{ownDate()})) SPrefs::DeleteKey(score.key);
        // The next window mustn't begin only with a visit.
        const int64_t begun = isOver(back->record) ? window.start.ticks : back->record.StartDate;
        SPrefs::SetString(date.key, std::to_string(begun));
    });
    // Another device with an earlier version would win stars that this visit ends.
    if (back && !hasNext) publishSoon();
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
    if (CurrentTeam::hasEventsOfOther(published.TeamID)) return;
    const bool wasClockAhead = ServerTimeCheckController::isDateSure() && isAhead(ownDate());
    const bool hasEnded = endsWithoutTeam(published);
    if (hasEnded || wasClockAhead) {
        SPrefs::DeleteKey(score.key);
        SPrefs::DeleteKey(date.key);
    }
    if (hasEnded) return;
    if (isOfFormerTeam(published)) return;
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

std::vector<WonForTeam> TeamScores::ownScores() const {
    std::vector<WonForTeam> scores = wonIn(SPrefs::GetString(WonForTeams), playerId());
    std::erase_if(scores, [](const WonForTeam& each) { return isAhead(each.begun); });
    return scores;
}

void TeamScores::note(int64_t last) const {
    const auto window = windowAt(Date{ownDate()});
    if (!window || teamId().empty()) return;
    const WonForTeam won{window->end.ticks, event, playerId(), teamId(), ownDate(), own(), last};
    SPrefs::SetString(WonForTeams, noted(SPrefs::GetString(WonForTeams), won));
}

bool TeamScores::isOfFormerTeam(const LBUserDetail& published) const {
    const int points = published.*score.field;
    const int64_t begun = published.*date.field;
    return published.TeamID.empty() && begun != ownDate() &&
           std::ranges::any_of(ownScores(), [&](const WonForTeam& each) {
               return each.event == event && each.begun == begun && (points == 0 || points == each.points);
           });
}

/// The greater score counts. Adding what was won since would count stars twice that an earlier version of the game has
/// published again.
bool TeamScores::goOnIn(const std::string& team) const {
    const std::vector<WonForTeam> scores = ownScores();
    const WonForTeam* won = latestFor(scores, event, team);
    if (!won) return false;
    const auto window = windowAt(Date{won->begun}), running = windowAt(GameUtilities::Now());
    const int64_t here = ownDate();
    if (!window || (running && running != window) || (here != 0 && !window->has(Date{here}))) return false;
    // Whoever had left for another team before the end would bring both teams points, and take ranks from those who
    // haven't looked at the result yet.
    if (!running && countsElsewhere(scores, *won)) return false;
    const bool hasVisited = !isBeforeVisit(here);
    if (hasVisited && isBeforeVisit(won->begun)) return false;  // the visit has ended what was won before
    // The next window mustn't begin only with a visit.
    const int64_t begun = running ? std::min(won->begun, dateFromOther(*window)) : window->start.ticks;
    if (won->points <= own() && (hasVisited || isBeforeVisit(begun) || (here == 0 && own() > 0))) return false;
    SPrefs::transaction([&] {
        SPrefs::SetInt(score.key, std::max(won->points, own()));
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
    note(GameUtilities::Now().ticks);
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

/// A score without a date comes from an earlier version of the game, and is no later than the player's last won level.
/// Sample players have neither.
int TeamScores::scoreOf(const LBUserDetail& player, const EventWindow& window) const {
    const int64_t begun = player.*date.field, lastWin = player.DailyLeaderBoardDate;
    if (begun == 0 && lastWin != 0 && lastWin < window.start.ticks) return 0;
    return IsCurrentInterval(begun, window) ? std::max(0, player.*score.field) : 0;
}

std::set<std::string> TeamScores::fieldsOfScore() const {
    const TeamEventFields& names = *std::ranges::find(TeamEventScores, event, &TeamEventFields::event);
    return {names.score, names.date, "DailyLeaderBoardDate"};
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
    note();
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
    const std::vector<WonForTeam> scores = ownScores();
    const WonForTeam* won = latestFor(scores, event, record.TeamId);
    if (!won || !windowOf(record).has(Date{won->begun})) return;
    int& reached = std::ranges::find(record.eventGrpUsers, playerId(), &TeamEventUser::UserID)->ReachScore;
    reached = std::max(reached, won->points);
}

void TeamScores::countFormer(TeamRecord& record) const {
    std::vector<std::string> former;
    if (const auto found = state<FormerMembers>().found(searchFor(record)))
        former = *found;
    else
        for (const TeamEventUser& member : record.eventGrpUsers) former.push_back(member.UserID);
    std::erase_if(former, [](const std::string& id) {
        const Player player = AllUsers::GetUserDetail(id);
        return !player || !player->TeamID.empty();
    });
    renew(record, former, /*keepsScores=*/true);
}

FormerMembers::Search TeamScores::searchFor(const TeamRecord& record) const {
    return {std::ranges::find(TeamEventScores, event, &TeamEventFields::event)->lastTeam,
            WonForTeam::nameOf(record.TeamId, windowOf(record).start)};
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
