/*
 * Sets up four races on top of RivalEvent and overrides what differs between them. The
 * constructors hand over their rules, and the base calls back: present has scoreFor turn a rival's
 * points into a score, then lets settle and GetRank finish the group. The like and spring races
 * change little beyond the score, the key league draws its group's size and takes a prize per rank
 * from the sheet, and the car race has its own finish, ranks and end.
 */
#include "events/rivals/races.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/services/byte_brew_events_header.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/rivals/rival_keys.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "records/players/published_field.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

SAVE_KEYS(LikeTizzoStartKey, LikeTizzoCompleteKey, SpringSeasonStartKey, SpringSeasonCompleteKey, KeyLeagueStartKey,
          KeyLeagueCompleteKey)
SAVE_KEYS(LastWinClaimDate_CarRace)
SAVE_KEYS(LikeTizzoNewDataKey, SpringSeasonNewDataKey)

/// A device that hasn't taken part leaves what another one has published.
const PublishedRules Counted{.publishes = ifSaved};
const Published<int> likes(RivalKeys::LikeScore, Counted);
const Published<int> springPoints(RivalKeys::SpringScore, Counted);
const Published<int> keys(RivalKeys::KeyLeagueScore, Counted);
const Published<int> carLevels(RivalKeys::CarRaceScore, Counted);
const Published<std::string> weeklyContest(RivalKeys::WeeklyContestDataKey, {.key = "WeeklyContestPrefsDataString",
                                                                             .takes = ifNotBlank,
                                                                             .endsWithTeam = true});

// Goes into the rules as .missing. The car race passes no such list, since its settle is what sets
// FinishedDate.
const std::vector<std::string> NotInLongRaces{"FinishedDate"};
const std::vector<std::string> NotInKeyLeague{"FinishedDate", "IsSelectedFBPhoto", "FBProfileLink",
                                              "GoogleProfileLink"};

}  // namespace

// minRange and maxRange bound the random part of the play time that made() draws. With rivalsRest,
// Activate puts the rivals to rest, and present doesn't advance them as long as that lasts.
LikeTizzo::LikeTizzo()
    : RivalEvent({.event = "LikeTizzo",
                  .dataKey = RivalKeys::LikeDataKey,
                  .scoreKey = RivalKeys::LikeScore,
                  .formerDataKey = LikeTizzoNewDataKey,
                  .fields = {.score = "LikeScore", .missing = NotInLongRaces},
                  .minRange = 120,
                  .maxRange = 360,
                  .maxSpendTime = 2 * 3600,
                  .reports = {.feature = ByteBrewEventsHeader::LikeTizzo,
                              .start = {LikeTizzoStartKey},
                              .completion = {LikeTizzoCompleteKey}},
                  .rivalsRest = true,
                  .prize = {.header = translatable("Like Tizzo Rewards!"), .allowDouble = false}}) {}

// The factor is drawn anew at each call, so a lower draw could take points away; the maximum with
// ReachScore prevents that. From a start of 0, 5 points with factor 2 give 10, but a rival who
// already has 15 keeps 15.
int LikeTizzo::scoreFor(const Rival& rival, int points, Random& random) const {
    return std::max(rival.ReachScore, rival.StartScore + points * random.range(1, 4));
}

SpringSeason::SpringSeason()
    : RivalEvent({.event = "SpringSeason",
                  .dataKey = RivalKeys::SpringDataKey,
                  .scoreKey = RivalKeys::SpringScore,
                  .formerDataKey = SpringSeasonNewDataKey,
                  .fields = {.score = "SpringScore", .missing = NotInLongRaces},
                  .minRange = 60,
                  .maxRange = 240,
                  .maxSpendTime = 4 * 3600,
                  .reports = {.feature = ByteBrewEventsHeader::SpringSeason,
                              .start = {SpringSeasonStartKey},
                              .completion = {SpringSeasonCompleteKey}},
                  .rivalsRest = true,
                  .prize = {.header = translatable("Spring Season Rewards!")}}) {}

// Nothing is drawn here: 7 points from a start of 0 give 70, unless the rival already has more.
int SpringSeason::scoreFor(const Rival& rival, int points, Random&) const {
    return std::max(rival.ReachScore, rival.StartScore + 10 * points);
}

// ---- the key league

KeyLeague::KeyLeague()
    : RivalEvent({.event = "KeyLeague",
                  .dataKey = RivalKeys::KeyLeagueDataKey,
                  .scoreKey = RivalKeys::KeyLeagueScore,
                  .fields = {.score = "KeyScore", .missing = NotInKeyLeague},
                  .minRange = 180,
                  .maxRange = 360,
                  .maxSpendTime = 4 * 3600,
                  .reports = {.feature = ByteBrewEventsHeader::KeyLeague,
                              .start = {KeyLeagueStartKey},
                              .completion = {KeyLeagueCompleteKey}},
                  .groupSize = 10,
                  .canBeLarger = true,
                  .ranksEverybody = true,
                  .prize = {.header = translatable("KeyLeague Event Rewards!"), .box = RewardBoxType::None}}) {}

// The group has at least as many rows as there are prizes, and at least the 10 of the rules. With
// 12 prizes the draw starts at 12. The size varies, so the rules need canBeLarger, or group()
// would discard the stored race.
int KeyLeague::groupSize() const {
    const int smallest = std::max(int(rewards().ranks.size()), rules().groupSize);
    return game().random.range(smallest, smallest + 10);
}

// Rivals can't hold more keys than the stored total: 30 points from a start of 0 become 25 if the
// total is 25. ReachScore plays no part, unlike in the other races.
int KeyLeague::scoreFor(const Rival& rival, int points, Random&) const {
    return std::min(rival.StartScore + points, SPrefs::GetInt(DBKeys::TotalKeysToCollect));
}

void KeyLeague::introduced() { rules().reports.started({.Event_Start_Level = highestLevelUnlocked()}); }

// Update passes the rank counted from 1, and badgeText reads it back without working out the race
// again.
void KeyLeague::ranked(int rank) { CheckEventActivateDeActivate::SetRank(key(), rank); }

// A rank of 0 stands for no rank, as present adds 1 to the -1 of GetRank. It shows as a dash.
std::string KeyLeague::badgeText() const {
    const int rank = CheckEventActivateDeActivate::GetRank(key());
    return rank > 0 ? std::to_string(rank) : "-";
}

// A missing or empty sheet leaves the prizes as they are. Otherwise its entries replace them in
// list order, whatever their Rank says. groupSize depends on the number of entries too.
void KeyLeague::applySheet(RivalRewards& rewards) const {
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(EventCalenderName::KeyLeague);
    if (!sheet || sheet->list.empty()) return;
    rewards.ranks.clear();
    for (const EventRewardClass& given : sheet->list) rewards.ranks.push_back({given.rewardList});
}

// ---- the car race

CarRace::CarRace()
    : RivalEvent({.event = "CarRace",
                  .dataKey = RivalKeys::CarRaceDataKey,
                  .scoreKey = RivalKeys::CarRaceScore,
                  .fields = {.score = "ReachLevel", .start = "StartLevel"},
                  .minRange = 20,
                  .maxRange = 45,
                  .maxSpendTime = 8 * 3600,
                  .reports = {.feature = ByteBrewEventsHeader::CarRace,
                              .start = {{}, ReportPeriod::None},
                              .completion = {{}, ReportPeriod::None}},
                  .prize = {.header = translatable("Car Race Rewards!"), .allowDouble = false}}) {}

// standing stops at Finish, so the first number can't exceed the second even if the player wins
// more levels.
std::string CarRace::scoreText(const Rival& row) const {
    return std::to_string(standing(row)) + "/" + std::to_string(Finish);
}

void CarRace::explain() {
    RivalEvent::explain();
    // The base opens the help first, as the hint is hung into its content. Looking for "RaceHint"
    // avoids a second one if the content is still there from before.
    if (Object* overlay = world().scene().find("Popups/EventHelp/Content"))
        if (!overlay->find("RaceHint")) create("events/rivals/car_race_hint", *overlay, "RaceHint");
}

/// Rivals are faster after a win on the same day.
int CarRace::baseTime() const {
    // A shortest time of 0 or less can't serve as a pace, so the usual base time applies. made()
    // stores the result in the group, so a win affects the next race and not one under way.
    const int shortest = GameTimeRecord::GetUserMinLevelPlayedTime();
    return IsWinToday() && shortest > 0 ? shortest : RivalEvent::baseTime();
}

// Compares calendar days, not 24 hours: a prize collected at 23:50 no longer counts at 00:10. A
// date that can't be parsed counts as no win.
bool CarRace::IsWinToday() {
    const auto won = Date::parse(SPrefs::GetString(LastWinClaimDate_CarRace));
    return won && won->midnight() == GameUtilities::Now().midnight();
}

// The clamp stops a rival at the line: with a Finish of 15, a start of 40 and 20 points give 55,
// not 60.
int CarRace::scoreFor(const Rival& rival, int points, Random&) const {
    return std::max(rival.ReachScore, rival.StartScore + std::clamp(points, 0, Finish));
}

// Stamps a row once, when it is first seen at the finish, and leaves earlier stamps alone, since
// they decide the order of arrival. present calls this on its copy after the scores and before the
// ranks; the stamp lasts once that copy is stored.
void CarRace::settle(RivalGroup& group) const {
    for (Rival& row : group.eventGrpUsers)
        if (row.gain() >= Finish && !row.FinishedDate) row.FinishedDate = GameUtilities::Now().ticks;
}

// Ranks count from 0, and an unknown user gets -1. With a Finish of 15, the scores 15, 15, 12, 12,
// 9 get 0, 1, 2, 2, 3: finished cars take separate places, equal scores below share one. Unlike in
// the base, a score of 0 gets a rank too.
int CarRace::GetRank(const RivalGroup& group, const std::string& userId) const {
    int rank = -1, last = -1, place = 0;
    for (const Rival* row : GetSortedParticipantDatas(group)) {
        const int score = standing(*row);
        if (score == Finish)
            rank = place++;
        else if (score != last)
            rank++;
        last = score;
        if (row->UserID == userId) return rank;
    }
    return -1;
}

// Counts stamps, not scores, so it sees a finish only after settle has run on this group.
int CarRace::GetFinishedUsersCount(const RivalGroup& group) {
    return int(std::ranges::count_if(group.eventGrpUsers, [](const Rival& row) { return row.FinishedDate != 0; }));
}

// Looks at the stored group and doesn't advance the rivals, so it counts the finishes that the
// last store kept.
bool CarRace::endsWithTrack() const {
    const auto last = group();
    return last && (!GetIsNewRecord(*last) || GetFinishedUsersCount(*last) >= 3);
}

void CarRace::trackClosed() {
    if (!endsWithTrack()) return;
    // Must come before ClearDataKey, which removes the group that holds IsClaimed. Without a
    // collected prize the win date goes, and the next race gets the usual pace.
    if (!group()->player().IsClaimed) SPrefs::DeleteKey(LastWinClaimDate_CarRace);
    ClearDataKey();
}

/// The user document takes over a 0, but not a missing score.
void CarRace::resetScore() { SPrefs::SetInt(rules().scoreKey, 0); }

// take calls this as part of the claim. The date makes IsWinToday true for the rest of the day.
void CarRace::collected() { SPrefs::SetString(LastWinClaimDate_CarRace, GameUtilities::Now().text()); }

void CarRace::applySheet(RivalRewards& rewards) const {
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(EventCalenderName::CarRace);
    if (!sheet) return;
    for (size_t i = 0; i < rewards.ranks.size(); i++) {
        // Prizes are matched by Rank, so index 0 takes the entry with Rank 1. Ranks that the sheet
        // lacks keep their prizes, and entries beyond the existing ranks are ignored.
        const auto given = std::ranges::find(sheet->list, int(i) + 1, &EventRewardClass::Rank);
        if (given != sheet->list.end()) rewards.ranks[i].givenRewards = given->rewardList;
    }
}

}  // namespace vantorel
