/*
 * Keeps the rules of the plate game: when a run may start, what it costs and what is stored at its
 * end. A run starts free or paid, moves on through OpenPlateClick, and stops at burnt food until
 * diamonds or an ad let it go on. The run itself lives in memory, while the free play, the count
 * of paid runs and the unused price are saved. pay() notes a price as unused, the next lifted lid
 * clears the note, and StartThisEvent gives back what is still noted.
 */
#include "events/solo/pick_plate/pick_plate_event.h"

#include <sstream>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/event_reports.h"
#include "events/solo/pick_plate/pick_plate_keys.h"

namespace vantorel {
namespace {

using Keys = PickPlateKeys;

const EventReports Reports{.feature = ByteBrewEventsHeader::PickPlate,
                           .start = {Keys::PickPlateStartKey, ReportPeriod::Day},
                           .completion = {{}, ReportPeriod::None}};

// Reads numbers up to the first thing that isn't one: "3 7" gives both steps, but "3 x 7" only the
// 3.
bool isBadFoodStep(int step) {
    std::istringstream steps(BadFoodCounter.get());
    for (int next; steps >> next;)
        if (next == step) return true;
    return false;
}

}  // namespace

bool PickPlateEvent::wantsToOpen() const {
    return isRunning() && !CheckEventActivateDeActivate::CheckIsOpenOnce(key());
}

void PickPlateEvent::StartThisEvent() {
    run_.reset();  // it has ended with the last scene, or with the game
    // Lets the setting spoil each of its steps again on this visit.
    LastBadfoodCounter = -1;
    returnUnusedPrice();
    TimedEvent::StartThisEvent();
}

// ---- the start

bool PickPlateEvent::IsFreePlay() const {
    if (!isRunning()) return false;
    const auto last = Date::parse(SPrefs::GetString(Keys::PickPlateTime));
    // Compares days and not hours: after a game at 23:50, the next free one is there at 0:00. A
    // date that can't be read counts as never played.
    return !last || last->midnight() < GameUtilities::Now().midnight();
}

bool PickPlateEvent::startFree() {
    if (!canStart() || !IsFreePlay()) return false;
    const std::string now = GameUtilities::Now().text();
    SPrefs::SetString(Keys::PickPlateTime, now);
    // A free game also begins a new count of paid runs.
    SPrefs::SetInt(Keys::PickPlateRestartCounter, 0);
    SPrefs::SetString(Keys::PickPlateRestartKey, now);
    run_.emplace(true);
    Reports.started({.Event_Start_Level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked)});
    return true;
}

bool PickPlateEvent::startPaid() {
    if (!canStart() || MyDB::GetRewardData(RewardType::Diamond) < PurchaseDiamond) return false;
    const int counter = GetReStartCounter() + 1;
    // The price, its note and the new count belong together, so they are saved in one transaction.
    SPrefs::transaction([&] {
        pay(PurchaseDiamond);
        SPrefs::SetInt(Keys::PickPlateRestartCounter, counter);
    });
    run_.emplace(false);
    Reports.paid("Target_RS_" + std::to_string(counter));
    return true;
}

/// Returns how many runs the player has paid for today.
int PickPlateEvent::GetReStartCounter() {
    const auto last = Date::parse(SPrefs::GetString(Keys::PickPlateRestartKey));
    // The count is reset when it is read, so callers needn't know whether the day has changed.
    if (!last || !isCurrentDay(last->ticks, GameUtilities::Now())) {
        SPrefs::SetInt(Keys::PickPlateRestartCounter, 0);
        SPrefs::SetString(Keys::PickPlateRestartKey, GameUtilities::Now().text());
    }
    return SPrefs::GetInt(Keys::PickPlateRestartCounter);
}

void PickPlateEvent::pay(int diamonds) {
    MyDB::SaveRewardData(RewardType::Diamond, -diamonds);
    SPrefs::SetInt(Keys::PickPlateUnusedPrice, diamonds);
}

/// A game that ended before the player could touch the plates has sold nothing.
void PickPlateEvent::returnUnusedPrice() {
    // This is what DiamondCount would ask if OverCounter had reached the number of steps.
    constexpr int HighestPrice = FirstContinueDiamonds + PickPlateRun::Steps * IncrementDiamonds;
    const int diamonds = SPrefs::GetInt(Keys::PickPlateUnusedPrice);
    if (diamonds <= 0 || diamonds > HighestPrice) return;  // a damaged save may hold anything
    SPrefs::transaction([&] {
        MyDB::SaveRewardData(RewardType::Diamond, diamonds);
        SPrefs::DeleteKey(Keys::PickPlateUnusedPrice);
    });
}

// ---- the run

std::optional<PickPlateEvent::Pick> PickPlateEvent::OpenPlateClick(int plate) {
    if (!run_ || run_->state() != PickPlateRun::State::Picking) return {};
    const int step = run_->LevelIncCounter();
    // The order matters. hideBadFood comes last because it changes the plates, and the step is
    // remembered only if that worked. After a continue, the same step isn't spoiled again.
    if (isBadFoodStep(step) && LastBadfoodCounter != step && run_->hideBadFood(plate)) LastBadfoodCounter = step;
    // From here on the price is used up and won't be given back.
    SPrefs::DeleteKey(Keys::PickPlateUnusedPrice);
    // Copies the plates before pick() can change the run, so that the caller sees what lay under
    // the lids.
    Pick pick{run_->plates(), plate};
    run_->pick(plate);
    return pick;
}

int PickPlateEvent::DiamondCount() const {
    // The price is 20 at first, and 50 when OverCounter is 2.
    return FirstContinueDiamonds + (run_ ? run_->OverCounter * IncrementDiamonds : 0);
}

bool PickPlateEvent::playonDiamond() {
    if (!isBurnt() || MyDB::GetRewardData(RewardType::Diamond) < DiamondCount()) return false;
    SPrefs::transaction([this] { pay(DiamondCount()); });
    run_->playAgain();
    return true;
}

bool PickPlateEvent::WatchAdCompleted() {
    // The ad is marked as used only while the run is burnt, because the first test ends the line
    // otherwise.
    if (!isBurnt() || std::exchange(run_->isAlreadyWatched, true)) return false;
    run_->playAgain();
    return true;
}

std::shared_ptr<Payout> PickPlateEvent::exitAndClaim() {
    if (!run_ || isBurnt()) return nullptr;
    // Works on a copy and drops the run first, so that a second call finds nothing to claim.
    const PickPlateRun over = *run_;
    run_.reset();
    SPrefs::DeleteKey(Keys::PickPlateUnusedPrice);
    // Entry 5 is reported as Target_5 in a free run, and as Target_RS_2_5 in the second paid one.
    const std::string target = over.IsFreeTurn ? "Target_" : "Target_RS_" + std::to_string(GetReStartCounter()) + "_";
    for (const PickPlateEntry& entry : over.Entries())
        Reports.paid(target + std::to_string(entry.Counter), {entry.reward});
    if (over.state() == PickPlateRun::State::Cleared) Reports.completed();
    if (over.CollectedRewardsList().empty()) return nullptr;
    return claimWithoutShowing({.header = "Pick Plate Event Rewards!", .allowDouble = false},
                               over.CollectedRewardsList(), NoMark);
}

// ---- for testers

void PickPlateEvent::testFreePlay() {
    if (CheckQNL_STORE::CheckIsTester()) SPrefs::DeleteKey(Keys::PickPlateTime);
}

void PickPlateEvent::testSkip(int steps) {
    if (CheckQNL_STORE::CheckIsTester() && run_ && !isBurnt()) run_->skip(steps);
}

}  // namespace vantorel
