// Reports to the achievements what happens in levels, in the kitchen and to the diamonds.
#include <algorithm>

#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/my_db.h"
#include "core/time/game_time_record.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/achievements/start_achievements.h"
#include "leveldata/truck_menu.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/serve_boosters.h"
#include "progression/ending/level_won.h"
#include "progression/upgrades/upgrade_purchase.h"

namespace vantorel {
namespace {

using Store = AchievementStaticClass;
using enum Achievements;

/// What the end of the running level depends on.
struct RunningLevel {
    // Burn and Throw events set these flags, and countWin reads them once the level is won.
    bool IsFoodBurn = false, IsUseDustbin = false;
    int LevelCompleteWithOutFailedCounter = 0;  // the levels won in a row before this one
};

// The record of the last level is cleared first, even where no streak is touched, so that its
// burnt food or dustbin doesn't count against this level.
void startLevel() {
    state<RunningLevel>() = {};
    const LevelChoice& level = *AlwaysAliveScript::instance;
    // In these levels the stored streak stays as it is, and the counter stays 0.
    if (level.IsExtraShiftLevel || level.IsBuildEvent || state<StaticGameVariables>().BonusLevelOn) return;
    // The streak must be read before it is set to 0. With 4 wins stored, the counter takes 4 and
    // the store drops to 0. A win then adds 4 + 1 and stores 5, while after a loss the next level
    // starts from 0.
    state<RunningLevel>().LevelCompleteWithOutFailedCounter = Store::GetAmount(WithoutFailedLevel);
    Store::SetAmount(WithoutFailedLevel, 0);  // a win gives it back, so that a loss, a quit or a crash ends the streak
}

void countEvent(const LevelEvent& event) {
    switch (event.kind) {
        case LevelEvent::Started:
            return startLevel();
        case LevelEvent::Tip:
            return Store::AddAmount(EarnTips, event.amount);
        case LevelEvent::Combo:
            // Only the exact size counts, so an event with an amount of 5 adds to neither kind.
            if (event.amount == 3) Store::AddAmount(Make3Combos, 1);
            if (event.amount == 4) Store::AddAmount(Make4Combos, 1);
            return;
        case LevelEvent::BoosterUsed:
            if (event.booster == RewardType::CandyBooster) Store::AddAmount(UseCandy, 1);
            return;
        case LevelEvent::Burn:
            // Setting the amount to 0 ends the row at once. The flag is needed as well, or winning
            // this same level would already start a new row at 1.
            state<RunningLevel>().IsFoodBurn = true;
            return Store::SetAmount(WinLevelsInRowWithoutburningAnything, 0);
        case LevelEvent::Throw:
            state<RunningLevel>().IsUseDustbin = true;
            return Store::SetAmount(WinLevelsInRowWithoutputtingDishInDustbin, 0);
        default:
            return;
    }
}

/// Boosters also count in bonus rounds and in the levels of the build-up event.
void countBoosters(const WonLevel& won) {
    if (won.isExtraShift) return;
    const GameController& level = won.play;
    const ServeBoosters& served = *ServeBoosters::instance;
    // Each use in the level counts, but a chosen pre-level booster adds just 1, and nothing while
    // its unlimited timer runs. Two candies, one insta-serve and one chosen booster without a
    // timer make 4.
    int used = served.useOfCandyBooster + served.useOfInstaServeBooster + served.useOfMagicServeBooster;
    for (const PreLevelBooster& booster : PreLevelBoosters)
        used += isChosen(booster) && !AlwaysAliveScript::instance->IsUnlimitedTimerRunning(booster.timer);
    // Adding 0 would still stamp a new date and raise the update signal.
    if (used > 0) Store::AddAmount(UseAnyPowerups, used);
    if (level.NoBurnBooster) Store::AddAmount(WinwithNoburn, 1);
    if (level.TwoXBooster) Store::AddAmount(Winwith2xcoins, 1);
    if (level.InstaCookBooster) Store::AddAmount(WinwithInstacook, 1);
    if (level.AutoServeBooster) Store::AddAmount(WinwithAutoserve, 1);
    // This kind grows by the number of uses, whereas the four above grow by one for each win.
    if (served.useOfMagicServeBooster > 0) Store::AddAmount(WinwithMagicserve, served.useOfMagicServeBooster);
}

void countDay() {
    const Date today = GameUtilities::Now().midnight(), yesterday = today - Span::days(1);
    // A kind that has never changed gives Date{}, which matches neither today nor yesterday, so
    // its count starts at 1.
    const auto dayOf = [](Achievements kind) {
        const auto last = Store::GetAchievemetScoreDate(kind);
        return last ? last->midnight() : Date{};
    };
    // SetAmount stamps the date on every change, so the stored date tells which day the count
    // belongs to. A third win today turns 2 into 3, and the first win tomorrow sets it to 1.
    if (dayOf(WinLevelsInaDay) == today)
        Store::AddAmount(WinLevelsInaDay, 1);
    else
        Store::SetAmount(WinLevelsInaDay, 1);

    // Only the first win of a day changes this count: it goes from 3 to 4 if the last change was
    // yesterday, and back to 1 after a gap. Later wins find today's date and leave it alone.
    if (dayOf(PlayFor7Days) == yesterday)
        Store::AddAmount(PlayFor7Days, 1);
    else if (dayOf(PlayFor7Days) != today)
        Store::SetAmount(PlayFor7Days, 1);
}

void countWin(const WonLevel& won) {
    const GameController& level = won.play;
    const RunningLevel& running = state<RunningLevel>();
    Store::AddAmount(EarnCoins, won.coins);
    Store::AddAmount(ServeCustomers, level.GetCustomerServerd());
    Store::AddAmount(ServeDishes, level.GetDishServerd());
    Store::AddAmount(CollectLikes, level.GetTotalLikeAchieved());
    // This counts only where serving customers is the main goal and the number served has reached
    // the level's target.
    if (level.mainConstraint == MainConstraint::CUSTOMERS &&
        level.GetCustomerServerd() >= level.MyLevel->_constraintValue())
        Store::AddAmount(CompleteLevelWitoutlossingAnyCustomer, 1);
    // startLevel has set the stored amount to 0, so this restores the old streak and adds the win.
    Store::AddAmount(WithoutFailedLevel, running.LevelCompleteWithOutFailedCounter + 1);
    if (!running.IsUseDustbin) Store::AddAmount(WinLevelsInRowWithoutputtingDishInDustbin, 1);
    if (!running.IsFoodBurn) Store::AddAmount(WinLevelsInRowWithoutburningAnything, 1);
    countDay();
}

Routine countHours(const Mortal&) {
    constexpr int Hour = 3600;
    // The target rises by an hour each round: 3600 seconds, then 7200. If the time jumps past
    // several hours, the loop catches up by one count for each.
    for (int hours = 1;; hours++) {
        co_await until([hours] { return state<GameTimeRecord>().TimeSinceStart >= hours * Hour; });
        Store::AddAmount(Play1hourStraight, 1);
    }
}

}  // namespace

void recordUpgradesOf(int truck) {
    // A truck already recorded as upgraded is skipped before its menu is loaded. One recorded as
    // false is checked again after its next upgrade.
    const TruckMenu* menu = truck > 0 && !Store::IsTruckUpgarded(truck) ? TruckMenu::Load(truck) : nullptr;
    if (menu) Store::AddUpgradeTruck(truck, std::ranges::all_of(menu->items, isFullyUpgraded));
}

void countForAchievements() {
    levelEvents().listen(countEvent);
    state<LevelWon>().add(LevelWonPlace::OwnCounter, countBoosters);
    state<LevelWon>().add(LevelWonPlace::Achievements, countWin);
    state<UpgradeBought>().listen([](const ItemMaster& item, const UpgradePrice& price) {
        // An upgrade that cost no coins adds nothing here but can still complete the truck.
        if (price.coins > 0) Store::AddAmount(SpendCoinsForUpgrade, price.coins);
        recordUpgradesOf(item.TruckNo);
    });
    MyDB::rewardChanged().listen([](RewardType type, int amount, const auto&) {
        // Spending arrives as a negative change, so -50 adds 50, and gains are ignored.
        if (type == RewardType::Diamond && amount < 0) Store::AddAmount(SpendDiamonds, -amount);
    });
    countHours(lastingHost());
}

}  // namespace vantorel
