/*
 * Keeps the player's part in a treasure hunt as a saved record, and pays the boxes and the rank
 * prize from it. A visit goes through choosePage, which refreshes the members' stars and begins a
 * hunt if there is none. OpenBox pays a single box, while collect pays what is waiting and, once
 * the hunt is over, deletes the record. Both pass receipts along with the payment, and isClaimed
 * and rankReward look for these, so a prize stays paid even when the record is gone. Methods read
 * the stored record through record(), so a change counts for them after save.
 */
#include "events/team/treasure/team_treasure.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "events/framework/reward_sums.h"
#include "events/framework/save_common_event_data.h"
#include "events/framework/sheet_targets.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "progression/ending/level_won.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = TeamEventKeys;
using Record = TeamTreasureUsersClass;

SAVE_KEYS(TeamTreasureStartKey, TeamTreasureCompleteKey)

const char* const PaidAs = translatable("Team Treasure Rewards!");

TeamEventRules rulesOfTreasure() {
    TeamEventRules rules;
    rules.event = TreasureStars.event;
    rules.info = "events/team/treasure/info";
    rules.reports = {.feature = ByteBrewEventsHeader::TeamTreasure,
                     .start = {TeamTreasureStartKey, ReportPeriod::Week},
                     .completion = {TeamTreasureCompleteKey, ReportPeriod::Week}};
    rules.membersToPlay = 10;
    rules.tooFewToPlay = translatable("Your Team Should have at least 10 Members participate in Team Treasure!");
    rules.closeButtonPlays = true;
    return rules;
}

void save(const Record& record) { SaveCommonEventData::SaveData(Keys::TeamTreasureDataKey, record); }

/// It outlasts the record, which a player loses with the team. Otherwise each team would open the same boxes anew.
std::string receiptOf(const Record& record, size_t box) {
    // Names count from 1, so box 0 has the receipt "box 1". With other names, boxes that were
    // already paid would look unpaid.
    return TreasureStars.receipt(record, "box " + std::to_string(box + 1));
}
std::string receiptOfRank(const Record& record) { return TreasureStars.receipt(record, "rank"); }

}  // namespace

TeamTreasureData teamTreasureData() {
    TeamTreasureData data = resource<TeamTreasureData>("events/team/treasure");
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<CommonEventReward_WithTarget_GoogleSheet>(
        EventCalenderName::TeamTreasure);
    if (!sheet) return data;

    std::vector<TeamTreasureGiftBox> boxes = data.boxes;
    std::vector<int> goals, downloaded;
    for (size_t i = 0; i < boxes.size(); i++) {
        // Both lists have one goal for each box: the table's own, and the one after the download.
        // A box at index 0 takes the row with Rank 1, and a box without a row keeps its goal and
        // rewards.
        goals.push_back(boxes[i].GoalScore);
        const auto row = std::ranges::find(sheet->list, int(i) + 1, &EventRewardClass_WithTarget::Rank);
        if (row != sheet->list.end()) boxes[i] = {row->Target, row->rewardList};
        downloaded.push_back(boxes[i].GoalScore);
    }
    // When the new goals aren't taken, the table's prizes stay as well, so boxes and prizes never
    // come from different sources by halves.
    if (!replaceTargets(EventCalenderName::TeamTreasure, goals, downloaded)) return data;
    data.boxes = boxes;
    // The rows after those of the boxes are the prizes of the ranks.
    if (sheet->list.size() > boxes.size()) {
        // Here the position in the list counts, not Rank: with three boxes, the prizes start at
        // the fourth row. Without such rows, the table's prizes stay.
        data.givenRewards.clear();
        for (size_t i = boxes.size(); i < sheet->list.size(); i++)
            std::ranges::copy(sheet->list[i].rewardList, std::back_inserter(data.givenRewards));
    }
    return data;
}

TeamTreasure::TeamTreasure() : TeamEvent(rulesOfTreasure()) {}

// ---- the player's hunt

const Record* TeamTreasure::record() const {
    const std::string text = SPrefs::GetString(Keys::TeamTreasureDataKey);
    if (text != text_) {
        parsed_ = SaveCommonEventData::GetData<Record>(Keys::TeamTreasureDataKey);
        // The number of boxes can differ from when the record was saved. Added boxes start
        // unclaimed, and the other methods can index claims by box.
        parsed_.claims.resize(teamTreasureData().boxes.size());
    }
    text_ = text;
    // Points into the cache, which a later call overwrites once the stored text has changed.
    // Callers that save therefore work on a copy.
    return TeamScores::isUsable(parsed_) ? &parsed_ : nullptr;
}

bool TeamTreasure::isOver() const { return record() && (IsTestFinished || TreasureStars.isOver(*record())); }

/// An earlier hunt that isn't settled has no time left, even when the next one runs.
std::optional<Date> TeamTreasure::runEnd() const {
    if (!isOver()) return {};
    // A window that has ended gives its own end. A hunt that a tester finished early has its end
    // still ahead, so it gives the present time.
    return std::min(TreasureStars.windowOf(*record()).end, GameUtilities::Now());
}

void TeamTreasure::ActivateTeamTreasure() {
    SPrefs::transaction([] {
        Record next;
        TreasureStars.begin(next);
        // One false for each box, because isClaimed reads the claims with at(), which throws
        // beyond their end.
        next.claims.resize(teamTreasureData().boxes.size());
        save(next);
    });
    UserManager::UpdatedUserIfRequire();
}

void TeamTreasure::refresh() {
    if (!record()) return;
    // Both copies start from the same stored record and differ in how the update treats the hunt.
    // saveAfterOpening then compares the boxes that they reach.
    Record next = *record(), withFormer = next;
    TreasureStars.update(next, isOver());
    TreasureStars.update(withFormer, /*isOver=*/true);
    saveAfterOpening(withFormer, next);
}

/// Whoever leaves takes their stars along, but not the boxes that the team has reached with them.
void TeamTreasure::saveAfterOpening(Record withFormer, Record next) {
    TreasureStars.countFormer(withFormer);
    const auto hasReached = [](const Record& record) {
        return [total = teamTotal(record)](const TeamTreasureGiftBox& box) { return total >= box.GoalScore; };
    };
    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    // With goals of 100, 200 and 300, a total of 210 with the former members reaches two boxes and
    // 190 without them reaches one, so the second box must be opened now. If both reach the same
    // number, nothing would be lost and next is simply saved.
    if (std::ranges::count_if(boxes, hasReached(next)) < std::ranges::count_if(boxes, hasReached(withFormer))) {
        // OpenBox judges by the stored record, so the fuller one has to be saved first.
        save(withFormer);
        openBoxes();
        // The boxes just opened are marked in the stored record. Without this copy, the save below
        // would mark them as closed again.
        next.claims = record()->claims;
    }
    save(next);
}

int TeamTreasure::GetTeamScore() const {
    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    // Capped at the last goal: 350 stars with a last goal of 300 give 300. As the goals rise, the
    // cap never locks a box. The check for empty boxes guards back().
    return record() && !boxes.empty() ? std::min(teamTotal(*record()), boxes.back().GoalScore) : 0;
}

int TeamTreasure::GetUserScore() const {
    if (!record()) return 0;
    const std::vector<TeamEventUser>& members = record()->eventGrpUsers;
    const auto me = std::ranges::find(members, record()->CurrentUserID, &TeamEventUser::UserID);
    // A player who isn't among the members has no stars, which also keeps the boxes locked.
    return me == members.end() ? 0 : me->gain();
}

int TeamTreasure::GetRank() const { return record() ? TreasureStars.rankOf(*record(), record()->CurrentUserID) : -1; }

bool TeamTreasure::isClaimed(size_t box) const {
    // The claim covers this record, and the receipt covers a box that was paid under another one.
    return record() && (record()->claims.at(box) || Receipts::has(receiptOf(*record(), box)));
}

bool TeamTreasure::isUnlocked(size_t box) const {
    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    return box < boxes.size() && GetUserScore() > 0 && GetTeamScore() >= boxes[box].GoalScore;
}

// ---- rewards

Shown TeamTreasure::OpenBox(size_t box, Object* flyFrom) {
    // isUnlocked has to come first. It is false for an index out of range and without a record, so
    // the uses of at() and *record() that follow are valid.
    if (!isUnlocked(box) || isClaimed(box)) return nullptr;
    Record next = *record();
    next.claims[box] = true;
    const std::vector<RewardDataType> rewards = teamTreasureData().boxes[box].ContainsRewards;
    // The save goes into claim as a callback, so that the mark and the payment are stored
    // together.
    const Shown shown =
        claim({.header = PaidAs, .flyFrom = flyFrom, .receipts = {receiptOf(next, box)}}, rewards, [&] { save(next); });
    rules().reports.paid("Target_CHEST_" + std::to_string(box + 1), rewards,
                         {.ParticipatedMembers = int(next.eventGrpUsers.size())});
    return shown;
}

void TeamTreasure::openBoxes() {
    // OpenBox turns down locked and claimed boxes itself. One star of the player is enough here,
    // unlike in collect, which asks for RequiredScoreForClaimReward.
    for (size_t box = 0; box < teamTreasureData().boxes.size(); box++) OpenBox(box, nullptr);
}

/// Whether closing the board collects this box.
bool TeamTreasure::isCollected(size_t box) const {
    return isUnlocked(box) && !isClaimed(box) && GetUserScore() >= RequiredScoreForClaimReward;
}

bool TeamTreasure::HasClaimAvailable() const {
    if (!record()) return false;
    for (size_t box = 0; box < record()->claims.size(); box++)
        if (isCollected(box)) return true;
    return false;
}

std::optional<RewardDataType> TeamTreasure::rankReward() const {
    // isOver is false without a record, so the later conditions may dereference it.
    if (!isOver() || GetUserScore() == 0 || Receipts::has(receiptOfRank(*record()))) return {};
    const std::vector<RewardDataType> rewards = teamTreasureData().givenRewards;
    const int rank = GetRank();
    // Ranks beyond the prizes win nothing: with three prizes, rank 2 is the last that gets one.
    if (rank < 0 || rank >= int(rewards.size())) return {};
    return rewards[size_t(rank)];
}

std::vector<RewardDataType> TeamTreasure::waitingRewards() const {
    std::vector<RewardDataType> rewards;
    if (!record()) return rewards;
    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    for (size_t box = 0; box < boxes.size(); box++)
        if (isCollected(box)) addRewards(rewards, boxes[box].ContainsRewards);
    if (const auto prize = rankReward()) addRewards(rewards, {*prize});
    return rewards;
}

/// The record changes in the same frame in which the rewards are stored. After the window it goes, but the player's
/// stars stay published, because team-mates who settle later add them up too.
Shown TeamTreasure::collect() {
    if (!record()) return nullptr;
    const bool settles = isOver();
    const std::vector<RewardDataType> rewards = waitingRewards();
    // A running hunt with nothing to pay stays as it is. One that is over goes on even without
    // rewards, because its record must still be removed.
    if (!settles && rewards.empty()) return nullptr;

    const std::vector<TeamTreasureGiftBox> boxes = teamTreasureData().boxes;
    const ByteBrewGameEvents members{.ParticipatedMembers = int(record()->eventGrpUsers.size())};
    std::vector<std::pair<std::string, std::vector<RewardDataType>>> reports;
    std::vector<std::string> receipts;
    Record next = *record();
    // Claims, receipts and reports are gathered before the mark runs. isCollected, rankReward and
    // GetRank read the stored record, which the mark changes or deletes.
    for (size_t box = 0; box < boxes.size(); box++) {
        if (!isCollected(box)) continue;
        next.claims[box] = true;
        receipts.push_back(receiptOf(next, box));
        reports.emplace_back("Target_CHEST_" + std::to_string(box + 1), boxes[box].ContainsRewards);
    }
    if (settles && std::ranges::count(next.claims, false) > 0)
        reports.emplace_back("Target_4", std::vector<RewardDataType>());
    if (const auto prize = rankReward()) {
        receipts.push_back(receiptOfRank(next));
        reports.emplace_back("Target_URANK_" + std::to_string(GetRank() + 1), std::vector{*prize});
    }

    const auto mark = [&] { settles ? SPrefs::DeleteKey(Keys::TeamTreasureDataKey) : save(next); };
    Shown shown;
    // Without rewards there is no claim to carry the mark, so it runs directly and the result
    // stays null.
    if (rewards.empty())
        mark();
    else
        shown = claim({.header = PaidAs, .receipts = receipts}, rewards, mark);
    if (settles) {
        completed();
        // The next hunt shows the info page first again, and doesn't count as over because of an
        // earlier test.
        IsOpenOnce_ = IsTestFinished = false;
    }
    for (const auto& [target, paid] : reports) rules().reports.paid(target, paid, members);
    return shown;
}

void TeamTreasure::payBeforeLeaving() {
    if (!record()) return;
    Record last = *record();
    TreasureStars.updateLast(last);
    // The same record serves as both versions, so the difference comes from the former members
    // alone. Afterwards openBoxes opens what the team reaches without them, and collect adds the
    // rank prize if the hunt is over.
    saveAfterOpening(last, last);
    openBoxes();
    if (isOver()) collect();
}

// ---- a visit

/// A hunt that is over is settled before the next one begins.
TeamPage TeamTreasure::choosePage() {
    refresh();
    // A finished hunt goes to the board when the next one is waiting to begin or something can be
    // collected, since closing the board settles it.
    if (isOver() && (isRunning() || hasPrize())) return TeamPage::Board;
    // Without a record, the first visit shows the info page and sets IsOpenOnce_. A later visit
    // passes this check and begins the hunt below.
    if (!isRunning() || !hasTeam() || (!record() && !IsOpenOnce_)) {
        IsOpenOnce_ = true;
        return TeamPage::Info;
    }
    if (!teamHasMembers(RequiredMembers, translatable("Please join the team!"),
                        translatable("Atleast {0} Members in your team to start this Event!")))
        return TeamPage::None;
    if (!record()) ActivateTeamTreasure();
    return TeamPage::Board;
}

void TeamTreasure::started() const { rules().reports.started({.Event_Start_Level = highestLevelUnlocked()}); }

// ---- for testers

void TeamTreasure::TestAdd10Score() {
    if (!record() || GetTeamScore() >= teamTreasureData().boxes.back().GoalScore) return;
    TreasureStars.add(10);
    UserManager::UpdatedUserIfRequire();
    refresh();
}

// ---- its connections

void startTeamTreasure() {
    TreasureStars.start(Keys::TeamTreasureDataKey);
    // Pays while the record of the team still exists. The event may be missing from the game, so
    // both handlers check the instance.
    state<SocialSignals>().leavingTeam.listen([] {
        if (auto* treasure = TeamTreasure::Instance()) treasure->payBeforeLeaving();
    });
    state<LevelWon>().add(LevelWonPlace::TeamTreasure, [](const WonLevel&) {
        const auto* treasure = TeamTreasure::Instance();
        // Asks whether the event is running, not whether the player has a record yet.
        if (treasure && treasure->isRunning()) TreasureStars.add();
    });
}

}  // namespace vantorel
