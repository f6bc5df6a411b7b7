/*
 * Keeps the state of the refill in saved keys, so that it outlasts the game. The refill is either
 * ready, which the mere presence of CandyClaimReady tells, or it counts down to the date in
 * CandyRefillEnd. Update() moves it from one state to the other and repairs a missing or too
 * distant end date; collecting starts the next countdown. Diamonds or an ad shorten the wait.
 */
#include "shop/candy/candy_refill.h"

#include <algorithm>
#include <cmath>

#include "accounts/cloud_save_keys.h"
#include "core/game_utilities.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

// The countdown as it was last set: the whole slots after the running one, the seconds of that one and of both, and the
// time of day. It replaces an end date that the save lacks.
SAVE_KEYS(ClockStatus, CandyHoursCounter, CandyMytime, LastTotalSeconds, CandyStartHour, MTimeCandy, STimeCandy)
constexpr const char *ClockOn = "ClockOn", *ClockOff = "ClockOff";

Span wholeWait() { return Span::hours(CandyRefill::Slot.totalHours() * CandyRefill::SlotsToWait); }

// Splits the time into whole slots and the running one, which is never counted among the slots.
// With slots of an hour, 2.5 hours are 9000 seconds: 2 slots and 1800 seconds. Exactly 4 hours are
// 3 slots and 3600 seconds. A negative time is saved as zero.
void saveClock(Span left) {
    const double total = std::max(left.totalSeconds(), 0.), slot = CandyRefill::Slot.totalSeconds();
    const double slots = std::max(std::ceil(total / slot) - 1, 0.);
    const Date now = GameUtilities::Now();
    SPrefs::SetString(ClockStatus, ClockOn);
    SPrefs::SetFloat(CandyHoursCounter, float(slots));
    SPrefs::SetFloat(CandyMytime, float(total - slots * slot));
    SPrefs::SetFloat(LastTotalSeconds, float(total));
    SPrefs::SetFloat(CandyStartHour, float(now.hour()));
    SPrefs::SetFloat(MTimeCandy, float(now.minute()));
    SPrefs::SetFloat(STimeCandy, float(now.second()));
}

// Returns zero when the clock is off or has run out, and at most the whole wait. It doesn't
// subtract the time that has passed since the clock was saved.
Span savedClock() {
    const double seconds =
        SPrefs::GetFloat(CandyHoursCounter) * CandyRefill::Slot.totalSeconds() + SPrefs::GetFloat(CandyMytime);
    const bool isOn = SPrefs::GetString(ClockStatus) == ClockOn && seconds > 0;
    return isOn ? Span::seconds(std::min(seconds, wholeWait().totalSeconds())) : Span{};
}

int dayNumber(Date date) { return Span{date.ticks}.wholeDays(); }

/// Pays the price, and lets the diamonds fly to the button. Returns false when there are too few.
bool spendDiamonds(int price, Object& button) {
    // The price is checked first because it is then booked as a negative amount.
    if (MyDB::GetRewardData(RewardType::Diamond) < price) return false;
    MyDB::SaveRewardData(RewardType::Diamond, -price);
    service<RewardShow>().showSpent(RewardType::Diamond, button);
    return true;
}

}  // namespace

bool CandyRefill::IsUnlocked() { return service<RewardCatalogue>().IsBoosterUnlocked(RewardType::CandyBooster); }
bool CandyRefill::isReady() { return SPrefs::HasKey(CandyClaimReady); }
int CandyRefill::Stored() { return MyDB::GetRewardData(RewardType::CandyBooster); }
int CandyRefill::Capacity() { return AlwaysAliveScript::instance->GetCandyStorageCapacity(); }
// With a capacity of 12 and 9 candies stored, 3 fit. A store filled beyond its capacity gives 0,
// not a negative number.
int CandyRefill::collectable() { return std::clamp(Capacity() - Stored(), 0, Candies); }
int CandyRefill::UpgradeCost() { return std::max(SPrefs::GetInt(CloudSaveKeys::LastUpgradeCost), FirstUpgradePrice); }

/// A clock that was set back can't lengthen the wait.
Span CandyRefill::untilReady() {
    return isReady() ? Span{} : std::min(GlobalTimerScript::GetRemainningTime(CandyRefillEnd), wholeWait());
}

void CandyRefill::startCountdown(Span left) {
    // The mark has to go, since isReady() looks at nothing else and untilReady() would stay at
    // zero.
    SPrefs::DeleteKey(CandyClaimReady);
    GlobalTimerScript::SetTimer(CandyRefillEnd, GameUtilities::Now() + left);
    saveClock(left);
}

// CandyRefillEnd may stay in the save: while the mark exists, untilReady() doesn't read it.
void CandyRefill::setReady() {
    SPrefs::SetString(CandyClaimReady, CandyClaimReady);
    SPrefs::SetString(ClockStatus, ClockOff);
}

void CandyRefill::Update() {
    if (!SPrefs::HasKey(FirstStartCandyStore)) {
        SPrefs::SetString(FirstStartCandyStore, FirstStartCandyStore);
        // The cloud save may have restored a higher level.
        if (SPrefs::GetInt(DBKeys::LastAchivedPos) < 1) SPrefs::SetInt(DBKeys::LastAchivedPos, 1);
        // The check of the day below can still make this first refill ready in the same call.
        startCountdown(wholeWait());
    }
    const int today = dayNumber(GameUtilities::Now());
    // Only a later day counts, so a clock that is set back and then forward to the same day brings
    // no second refill.
    if (SPrefs::GetInt(NewDayCandyStore) < today) {
        SPrefs::SetInt(NewDayCandyStore, today);
        setReady();
    }
    if (isReady()) return;
    // Without a saved clock this starts a countdown of zero, which the last line of Update() turns
    // into a ready refill.
    if (!SPrefs::HasKey(CandyRefillEnd)) startCountdown(savedClock());
    // An end more than four hours away means that the clock went back, so the end date itself is
    // rewritten. The limit in untilReady() changes only what is shown.
    if (GlobalTimerScript::GetRemainningTime(CandyRefillEnd) > wholeWait()) startCountdown(wholeWait());
    if (untilReady() <= Span{}) setReady();
}

bool CandyRefill::Collect(Object& from) {
    const int candies = collectable();
    if (!isReady() || candies == 0) return false;
    // The amount is fixed before the claim. The callback removes the ready mark through
    // startCountdown(), which is what keeps the same refill from being collected twice.
    claim({.flyFrom = &from, .onEachDevice = true}, {{RewardType::CandyBooster, candies}},
          [] { startCountdown(wholeWait()); });
    return true;
}

bool CandyRefill::finishNow(Object& button) {
    // A refill that became ready before the tap costs nothing.
    if (isReady()) return true;
    if (!spendDiamonds(FinishPrice, button)) return false;
    setReady();
    return true;
}

bool CandyRefill::raiseCapacity(Object& button) {
    // The price is read once, so that the next one builds on what was paid: 25, then 75, then 125
    // diamonds.
    const int price = UpgradeCost();
    if (!spendDiamonds(price, button)) return false;
    SPrefs::SetInt(DBKeys::LastAchivedPos, SPrefs::GetInt(DBKeys::LastAchivedPos) + 1);
    SPrefs::SetInt(CloudSaveKeys::LastUpgradeCost, price + UpgradePriceStep);
    return true;
}

void CandyRefill::skipSlots(int slots) {
    // With three hours left, two slots leave one hour. With one and a half hours left the end lies
    // half an hour in the past, and Update() makes the refill ready at once.
    if (!isReady()) startCountdown(untilReady() - Span::hours(Slot.totalHours() * slots));
    Update();
}

void CandyRefill::giveUnlockGift() {
    const int unlockedAt = service<RewardCatalogue>().GetBoosterUnlockedAt(RewardType::CandyBooster);
    // The level must be exactly the one that unlocks the booster; a player already beyond it gets
    // nothing here. The key makes sure that the gift comes once, though this runs at each start of
    // the map button and after each win.
    if (SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) != unlockedAt || SPrefs::HasKey(AutoAddCandyKey)) return;
    SPrefs::SetBool(AutoAddCandyKey, true);
    MyDB::SaveRewardData(RewardType::CandyBooster, Candies);
}

}  // namespace vantorel
