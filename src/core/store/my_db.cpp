/*
 * Keeps the player's balances and timed rewards in SPrefs and sets up a new save. SaveRewardData
 * looks the type up in stocks() and takes one of three paths: a counted balance, an event's
 * balance or a timer. A counted change writes the balance first, then the record of spending for
 * the cloud save, then the totals, and raises rewardChanged at the end. A timer is an end date
 * beside a start date, and minutes above the limit wait under a third key until goOnWithRest adds
 * them. A reset deletes the save, so installWhenFresh has to run before other writes.
 */
#include "core/store/my_db.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/services/purchases.h"
#include "core/services/statistics.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/old_save.h"
#include "core/store/online_changes.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/base/limited.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(MyDB)

namespace {

using Totals = RewardTotals;

// The key's presence counts, not its value. SPrefs::DeleteAll removes it with the rest, so a reset
// also takes back the request.
SAVE_KEYS(DeletionIsDue)

// Suffixes for the name of a timer:
constexpr const char* StartTime = "_StartTime";
constexpr const char* Rest = "_Rest";  // the minutes that it couldn't hold

/// Describes how the stock of a reward is stored.
struct Stock {
    // Counted is a number with totals and a record of spending. OfEvent is a number without
    // either. Timer is a date as text, which GetRewardData reports as 0.
    enum Kind { Counted, OfEvent, Timer } kind;
    std::string key;
    const char* event = nullptr;  // the stock changes only while this event runs
};

Stock counted(const char* key) { return {Stock::Counted, key}; }
Stock timer(TimerKeys key) { return {Stock::Timer, nameOf(key)}; }
Stock card(int number) {
    return {Stock::OfEvent, DBKeys::VaruDeliveryCard + std::to_string(number),
            DBKeys::IsCurretlyRunningEventVaruDelivery};
}
Stock dish(int number) {
    return {Stock::OfEvent, DBKeys::SignatureDishCurrentTask + std::to_string(number),
            DBKeys::IsCurretlyRunningSignatureEvent};
}

/// Features store the other rewards themselves.
const std::map<RewardType, Stock>& stocks() {
    using enum RewardType;
    // A type that is missing here is ignored by SaveRewardData and read as 0 by GetRewardData. The
    // map lives on after the first call, so callers may hold references to its entries.
    static const std::map<RewardType, Stock> all{
        {Coin, counted(DBKeys::GameTotalCoins)},
        {Diamond, counted(DBKeys::GameTotalDiamonds)},
        {MagicBooster, counted(DBKeys::MagicBoosterStorage)},
        {InstaServe, counted(DBKeys::InstaServeBoosterStorage)},
        {CandyBooster, counted(DBKeys::CandyBoosterStorage)},
        {InstaCook, counted(DBKeys::InstaCookBoosterStorage)},
        {NoBurn, counted(DBKeys::NoBurnBoosterStorage)},
        {TwoXCoin, counted(DBKeys::TwoXBoosterStorage)},
        {ExtraChanceCustomer, counted(DBKeys::ChancesOutOfCustomer)},
        {ExtraChanceTime, counted(DBKeys::ChancesOutOfTime)},
        {ExtraChanceThreeConstraint, counted(DBKeys::ChancesSpecialConstraint)},
        {AutoServeBooster, counted(DBKeys::AutoServeBoosterStorage)},
        {BronzeCard, card(0)},
        {SilverCard, card(1)},
        {GoldCard, card(2)},
        {PinkCard, card(3)},
        {Dish1, dish(0)},
        {Dish2, dish(1)},
        {Dish3, dish(2)},
        {Dish4, dish(3)},
        {InfiniteHeartTime, timer(TimerKeys::UnlimitedPlayTimeTimer)},
        {NoBurnInfinite, timer(TimerKeys::NoburnTimer)},
        {InstaCookInfinite, timer(TimerKeys::InstaCookTimer)},
        {TwoXCoinInfinite, timer(TimerKeys::TwoXCoinTimer)},
        {AutoServeInfinite, timer(TimerKeys::AutoServeTimer)},
    };
    return all;
}

int total(RewardType type, const char* suffix) {
    // The value is widened before abs, because the absolute value of the lowest int doesn't fit an
    // int.
    return limitedSum(std::abs(int64_t(SPrefs::GetInt(nameOf(type) + suffix))), 0);
}
void addToTotal(RewardType type, const char* suffix, int amount) {
    SPrefs::SetInt(nameOf(type) + suffix, limitedSum(total(type, suffix), std::abs(int64_t(amount))));
}
// Call it after the stock was written: the balance total is a copy of what GetRewardData returns
// now. The sign of the amount picks the pair of totals, and both totals of the pair grow by its
// absolute value, so spending 30 adds 30 to Spent and to SpentSinceReport.
void addToTotals(RewardType type, int amount) {
    if (!service<Statistics>().areAllowed()) return;
    addToTotal(type, amount > 0 ? Totals::Earned : Totals::Spent, amount);
    addToTotal(type, amount > 0 ? Totals::EarnedSinceReport : Totals::SpentSinceReport, amount);
    SPrefs::SetInt(nameOf(type) + Totals::Balance, limitedSum(std::abs(int64_t(MyDB::GetRewardData(type))), 0));
}

void addCoins(int amount) {
    const int coins = limitedSum(SPrefs::GetInt(DBKeys::GameTotalCoins), amount);
    // With 300 coins, an amount of -500 gives -200, so the balance starts over at 1000. Both
    // records of spending go with it, since they belong to the balance that was replaced. These
    // writes bypass SETDATA, so OnGameBalanceChanceEvent isn't raised for them.
    if (coins < 0) {
        SPrefs::SetInt(DBKeys::GameTotalCoins, 1000);
        SPrefs::SetInt(std::string(DBKeys::GameTotalCoins) + DBKeys::OfflinePrefix, 0);
        SPrefs::DeleteKey(DBKeys::GameTotalCoins + std::string(SpentSinceLastWrite));
    } else {
        MyDB::SETDATA(DBKeys::GameTotalCoins, coins);
        // The record has the opposite sign of the change: an amount of -200 adds 200 to it, and
        // earning 50 takes 50 off again.
        OfflineDeductionForDB::DeductOffline(DBKeys::GameTotalCoins, limitedDifference(0, amount));
    }
}

void addCounted(RewardType type, const std::string& key, int amount) {
    const int stock = limitedSum(SPrefs::GetInt(key), amount);
    // Only diamonds start over here, at 50. The other counted stocks keep a negative result as it
    // is.
    if (type == RewardType::Diamond && stock < 0) {
        MyDB::SETDATA(key, 50);
        MyDB::SETDATA(key + DBKeys::OfflinePrefix, 0);
        SPrefs::DeleteKey(key + SpentSinceLastWrite);
    } else {
        MyDB::SETDATA(key, stock);
        OfflineDeductionForDB::DeductOffline(key, limitedDifference(0, amount));
    }
}

/// What the player has paid for. Unlike MyDB::timeLeft, it also counts while a clock that was set back hasn't reached
/// the timer's start again.
Span paidTime(std::string_view key) {
    const Date start = MyDB::GetStartTime(key), now = MyDB::Now(), end = MyDB::getTimerEnd(key).value_or(now);
    // Measuring from the later of start and now keeps a clock that was set back from adding time.
    // For a timer from 12:00 to 12:30 and a clock at 11:00, the result is 30 minutes and not 90.
    return isExpired(end, start, now) ? Span{} : end - std::max(start, now);
}

}  // namespace

bool MyDB::isAlwaysStocked(RewardType type) {
    const auto found = stocks().find(type);
    return found != stocks().end() && found->second.kind != Stock::OfEvent;
}

Signal<bool, int, const std::string&>& MyDB::OnGameBalanceChanceEvent() {
    struct Tag : Signal<bool, int, const std::string&> {};
    return state<Tag>();
}
Signal<const std::string&>& MyDB::timerExtended() {
    struct Tag : Signal<const std::string&> {};
    return state<Tag>();
}
Signal<RewardType, int, const std::source_location&>& MyDB::rewardChanged() {
    struct Tag : Signal<RewardType, int, const std::source_location&> {};
    return state<Tag>();
}
Signal<>& MyDB::wasReset() {
    struct Tag : Signal<> {};
    return state<Tag>();
}

// ---- balances

void MyDB::SETDATA(std::string_view key, int value) {
    // The difference is taken in 64 bits, since two ints can lie further apart than an int can
    // hold. Going from 800 to 750 raises false and 50. Writing the same value again still raises,
    // with false and 0.
    const int64_t change = int64_t(value) - SPrefs::GetInt(key);
    OnGameBalanceChanceEvent().raise(change > 0, limitedSum(std::abs(change), 0), std::string(key));
    SPrefs::SetInt(key, value);
}

void MyDB::SaveRewardData(RewardType type, int amount, const std::source_location& by) {
    const auto found = stocks().find(type);
    if (found == stocks().end()) return;
    const Stock& stock = found->second;
    switch (stock.kind) {
        case Stock::Timer: {
            // Read this first, because AddInTimer replaces both the end and the start that it is
            // computed from.
            const Span before = paidTime(stock.key);
            AddInTimer(stock.key, amount);
            // Listeners get the minutes that really came on top, not the amount asked for. With 40
            // minutes left, adding 80 reaches the limit of 100, so they get 60. The other 20 are
            // announced when goOnWithRest adds them. Timers have no totals, hence the return.
            return rewardChanged().raise(type, int(std::lrint((timeLeft(stock.key) - before).totalMinutes())), by);
        }
        case Stock::OfEvent:
            // Without the event's key the amount is dropped. Neither totals nor rewardChanged
            // follow in either case.
            if (SPrefs::HasKey(stock.event)) SETDATA(stock.key, limitedSum(SPrefs::GetInt(stock.key), amount));
            return;
        case Stock::Counted:
            type == RewardType::Coin ? addCoins(amount) : addCounted(type, stock.key, amount);
    }
    addToTotals(type, amount);
    rewardChanged().raise(type, amount, by);
}

int MyDB::GetRewardData(RewardType type) {
    const auto found = stocks().find(type);
    // The balance of an event can be read even while the event isn't running.
    return found == stocks().end() || found->second.kind == Stock::Timer ? 0 : SPrefs::GetInt(found->second.key);
}

int MyDB::GetEarnedRewardAmount(RewardType type) { return total(type, Totals::Earned); }
int MyDB::GetSpendRewardAmount(RewardType type) { return total(type, Totals::Spent); }
int MyDB::GetBalanceRewardAmount(RewardType type) { return total(type, Totals::Balance); }
int MyDB::GetSP_EarnedRewardAmount(RewardType type) { return total(type, Totals::EarnedSinceReport); }
int MyDB::GetSP_SpendRewardAmount(RewardType type) { return total(type, Totals::SpentSinceReport); }

void MyDB::DeleteSP_Entries() {
    for (const auto& [type, stock] : stocks()) {
        // Totals are kept for counted stocks alone. The lifetime totals and the balance total
        // stay.
        if (stock.kind != Stock::Counted) continue;
        SPrefs::DeleteKey(nameOf(type) + Totals::EarnedSinceReport);
        SPrefs::DeleteKey(nameOf(type) + Totals::SpentSinceReport);
    }
}

void OfflineDeductionForDB::DeductOffline(std::string_view key, int amount) {
    // Each call changes one of two records: this one while the player is signed in and the store
    // is reachable, otherwise the offline ledger below.
    if (state<SignInState>().IsLoggedIn && !InternetConnection::isStoreOff()) {
        const std::string online = std::string(key) + SpentSinceLastWrite;
        return SPrefs::SetInt(online, limitedSum(SPrefs::GetInt(online), amount));
    }
    const std::string ledger = std::string(key) + DBKeys::OfflinePrefix;
    // The ledger is written through SETDATA, so listeners of OnGameBalanceChanceEvent also receive
    // keys that end in the offline prefix.
    MyDB::SETDATA(ledger, limitedSum(SPrefs::GetInt(ledger), amount));
}

// ---- timers

void MyDB::AddInTimer(std::string_view key, int minutes, bool notify) {
    const Date now = Now();
    // Time that is still left is carried over, so a new reward extends the timer instead of
    // replacing it.
    const Date base = now + paidTime(key);
    const Date most = now + Span::minutes(MaxMinutesAllowedInReward);
    const Date wanted = base + Span::minutes(minutes);
    // With 40 minutes left and 80 added, wanted is 120 minutes away and the end is cut to 100.
    // With a negative amount wanted lies before base, so base wins and the timer keeps its length.
    const Date end = std::max(base, std::min(wanted, most));  // never shortens the timer
    SPrefs::SetString(key, end.text());
    // In the example above, 20 minutes are put aside. They add up with what already waits there. A
    // difference that rounds to 0 minutes is dropped.
    if (const auto rest = std::lrint((wanted - end).totalMinutes()); rest > 0)
        SPrefs::SetInt(std::string(key) + Rest, limitedSum(SPrefs::GetInt(std::string(key) + Rest), rest));
    // This has to come after paidTime, which needs the old start. It also ties the new end to the
    // current clock, even if that was set back.
    SetStartTime(key);
    DebugClass::DebugMessageWithColor(std::string(key) + " runs until " + end.text(), "red");
    if (notify) timerExtended().raise(std::string(key));
}

/// The rest follows a little early, so that no life is lost between two calls.
void MyDB::goOnWithRest() {
    constexpr Span Early = Span::seconds(2);
    for (const auto& [type, stock] : stocks()) {
        if (stock.kind != Stock::Timer) continue;
        const std::string key = stock.key + Rest;
        const int minutes = SPrefs::GetInt(key);
        if (minutes <= 0 || paidTime(stock.key) > Early) continue;
        // Delete the entry before adding the minutes, because AddInTimer may store a new rest
        // under the same key. Of 150 waiting minutes, 100 start now and 50 are put aside again.
        // Deleting afterwards would lose those 50.
        SPrefs::DeleteKey(key);
        SaveRewardData(type, minutes);
    }
}

bool MyDB::IsTimerNull(std::string_view key) { return SPrefs::GetString(key).empty(); }

bool MyDB::IsTimerExpired(std::string_view key) {
    const std::optional<Date> end = getTimerEnd(key);
    // A missing end and an unreadable one both count as expired.
    if (!end) return true;
    const auto start = HasStartTime(key) ? std::optional(GetStartTime(key)) : std::nullopt;
    // A clock that was set back on the same day would make a reward longer. The next life only takes longer.
    constexpr Span Correction = Span::minutes(1);  // of a clock that is a little fast
    // For a start at 12:00, a clock at 11:58 ends the timer, while one at 11:59:30 is within the
    // correction and lets it run.
    return isExpired(*end, start, Now()) ||
           (start && Now() + Correction <= *start && key != nameOf(TimerKeys::LifeTimer));
}

std::optional<Date> MyDB::getTimerEnd(std::string_view key) {
    const std::string text = SPrefs::GetString(key);
    if (text.empty()) return {};
    const std::optional<Date> end = Date::parse(text);
    // The unreadable text stays stored, so IsTimerNull returns false for a timer that
    // IsTimerExpired calls expired.
    if (!end) DebugClass::DebugErrorMessage("Wrong Timer Key Format: " + std::string(key) + ", Error: " + text);
    return end;
}

// The end can be dereferenced because IsTimerExpired returns true when there is none.
Span MyDB::timeLeft(std::string_view key) { return IsTimerExpired(key) ? Span{} : *getTimerEnd(key) - Now(); }

std::string MyDB::timerOf(RewardType type) {
    const auto found = stocks().find(type);
    return found == stocks().end() || found->second.kind != Stock::Timer ? "" : found->second.key;
}

bool MyDB::HasStartTime(std::string_view key) { return SPrefs::HasKey(std::string(key) + StartTime); }

Date MyDB::GetStartTime(std::string_view key) {
    if (!HasStartTime(key)) return Now();
    const std::string entry = std::string(key) + StartTime, text = SPrefs::GetString(entry);
    if (const std::optional<Date> start = Date::parse(text)) return *start;
    // Removing the unreadable entry makes HasStartTime false from now on, so the error is reported
    // once and the timer counts as one without a start.
    SPrefs::DeleteKey(entry);
    DebugClass::DebugErrorMessage("Wrong StartTimer Key Format: " + text);
    return Now();
}

void MyDB::SetStartTime(std::string_view key) { SPrefs::SetString(std::string(key) + StartTime, Now().text()); }

std::string MyDB::GetInfLifeTime() {
    const std::string& key = nameOf(TimerKeys::UnlimitedPlayTimeTimer);
    if (IsTimerExpired(key)) return {};
    // Rounded to the nearest minute, so the last seconds show as " 0 min".
    return " " + std::to_string(std::lrint(timeLeft(key).totalMinutes())) + " min";
}

Date MyDB::Now() { return GameUtilities::Now(); }

// ---- a new player

void MyDB::installWhenFresh() {
    if (isDeletionDue()) {
        DeleteData();
        // DeleteData has just removed the mark together with the save, so it is set again. A later
        // DeleteData in the same run clears it.
        return deleteDataAtNextStart();  // the modules that start after this one have yet to delete theirs
    }
    if (SPrefs::HasKey(DBKeys::IsFreshGameInstalled)) return;
    // The old entries are read before the reset and written back after it, so that they are still
    // there to be imported.
    const OldSave old = OldSave::read();
    ResetDatabase(false);
    old.write();
}

bool MyDB::isDeletionDue() { return SPrefs::HasKey(DeletionIsDue); }
void MyDB::deleteDataAtNextStart() { SPrefs::SetBool(DeletionIsDue, true); }

void MyDB::ResetDatabase(bool IsDeleteData) {
    // The purchase and the entries of other accounts must be read before DeleteAll. The entries
    // return in both modes, the purchase only when IsDeleteData is false.
    const bool noAds = !IsDeleteData && SPrefs::GetInt(DBKeys::NoAds_PurchasedKey) == 1;
    const auto paidByOthers = Purchases::paidByAccounts();
    SPrefs::DeleteAll();
    for (const auto& [key, value] : paidByOthers) SPrefs::SetString(key, value);

    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 1);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 1);
    SPrefs::SetInt(DBKeys::LastPlayedLevel, 1);
    // SETDATA raises its event in the middle of the reset, when later start values are still
    // missing. Code that needs the complete save should listen to wasReset.
    SETDATA(DBKeys::LifeStorage, 5);
    SPrefs::SetInt(DBKeys::BoxKeyCounter, 0);
    SPrefs::SetInt(DBKeys::TotalKeysToCollect, 10);

    SETDATA(DBKeys::GameTotalCoins, 800);
    SETDATA(DBKeys::GameTotalDiamonds, 50);
    SETDATA(DBKeys::TwoXBoosterStorage, 3);
    SETDATA(DBKeys::NoBurnBoosterStorage, 0);
    SETDATA(DBKeys::InstaCookBoosterStorage, 0);
    SETDATA(DBKeys::InstaServeBoosterStorage, 3);
    SETDATA(DBKeys::CandyBoosterStorage, 0);
    SETDATA(DBKeys::MagicBoosterStorage, 3);
    SETDATA(DBKeys::ChancesOutOfCustomer, 3);
    SETDATA(DBKeys::ChancesOutOfTime, 3);
    SETDATA(DBKeys::ChancesSpecialConstraint, 3);

    SPrefs::SetFloat(DBKeys::MusicVolume, 1.f);
    SPrefs::SetFloat(DBKeys::SoundVolume, 1.f);
    SPrefs::SetInt(DBKeys::MoveToDustbinMode, 2);
    SPrefs::SetInt(DBKeys::MultiLagSelect, StaticMethods::GetApplicationCurrentLanguage_ID());
    SPrefs::SetInt(DBKeys::GameFailedCounterSpecailOffer, 11);
    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, noAds ? 1 : 0);
    // installWhenFresh tests this with HasKey. Reading the value would not tell a save that is set
    // up from an empty one, as it is 0.
    SPrefs::SetInt(DBKeys::IsFreshGameInstalled, 0);  // the key's presence marks the save as set up

    wasReset().raise();
}

void MyDB::onWake() {
    if (IsResetDatabase) {
        DeleteData();
        game().quit();
    } else if (firstStays(instance, *this)) {
        keep(object());
    }
}

}  // namespace vantorel
