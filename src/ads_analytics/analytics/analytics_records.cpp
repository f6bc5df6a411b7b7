/*
 * Turns records of levels, balances, purchases and event rewards into the named parameters of
 * analytics events. Each record finishes with the tester flag. Most of the values are copied from
 * the record, but CurrencyBalance reads its totals from MyDB and then deletes the SP entries
 * there. AddEventRewardData goes one step further: it fills a reward record from the player's
 * current level and sends it.
 */
#include "ads_analytics/analytics/analytics_records.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>

#include "ads_analytics/analytics/byte_brew_events.h"
#include "core/game_utilities.h"
#include "core/progress/truck_table.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "leveldata/sheets/event_calender.h"

namespace vantorel {
namespace {

/// Maps the header of a reward box to the name of its event's calendar.
const std::map<std::string_view, EventCalenderName>& calendarsByHeader() {
    using enum EventCalenderName;
    // The lookup needs the exact header, down to the exclamation mark, which "Dice Event Rewards"
    // doesn't have. A header that is changed in the game must be changed here too, or its event
    // loses its unlock level. Several headers may lead to one calendar, as the three for
    // VaruFortune do. The keys only point at literals, which last for the whole run.
    static const std::map<std::string_view, EventCalenderName> calendars = {
        {"Dice Event Rewards", Dice},
        {"Food Rush Event Rewards!", FoodRush},
        {"Team Treasure Rewards!", TeamTreasure},
        {"TeamTournament Event Rewards!", TeamTournamnet},
        {"Dish Harvest Rewards!", SignatureDish},
        {"Cooking Harvest Rewards!", CookingHarvest},
        {"KeyLeague Event Rewards!", KeyLeague},
        {"Varu Fortune Event Rewards!", VaruFortune},
        {"Varu Booster Fortune!", VaruFortune},
        {"Varu Gem Fortune!", VaruFortune},
        {"Endless Treasure Rewards!", EndlessTreasure},
        {"Gem Treasure Rewards!", EndlessTreasure},
        {"Booster Treasure Rewards!", EndlessTreasure},
        {"Color Event Rewards!", ColorEvent},
        {"Like Tizzo Rewards!", LikeTizzo},
        {"Spring Season Rewards!", SpringSeason},
        {"Car Race Rewards!", CarRace},
        {"Weekly Hunt Rewards!", WeeklyHunt},
        {"Team Quest Event Rewards!", TeamQuest},
        {"BuildUp Event Rewards!", BuildUp},
        {"LightningClash Event Rewards!", LightningClash},
        {"Lava Quest Rewards!", LavaQuest},
        {"Varu Delivery Rewards!", VaruDelivery},
        {"Signature Dish Rewards!", SignatureDish},
        {"Roda Dero Rewards!", CookPass},
        {"Gem Pass Rewards!", CookPass},
        {"Season Pass Rewards!", CookPass},
        {"Grocery Event Rewards!", Grocery}};
    return calendars;
}

// Adds one parameter for each booster column, named by the prefix and the column's name. The
// caller passes the MyDB function that supplies the totals, so one loop serves earned, spent and
// current amounts.
void addBoosterTotals(AnalyticsParameters& map, const std::string& prefix, int (*total)(RewardType)) {
    for (const RewardColumn& column : BoosterColumns) map.add(prefix + column.name, total(column.type));
}

}  // namespace

// A failed level leaves out FailCount, Ads_DoubleCoin and Complete altogether instead of sending
// them as 0. A won level has all three, with Complete set to 1.
AnalyticsParameters ToDictionary(const LevelProgress& level, bool isUserFailed, float secondsPlayed) {
    AnalyticsParameters map;
    map.add("Truck", level.Truck);
    map.add("Level", level.Level);
    map.add("SubLevel", level.SubLevel);
    map.add("T1_MC", level.T1_MC);
    map.add("T2_MT", level.T2_MT);
    map.add("T3_ST", level.T3_ST);
    map.add("T1_MC_Value", level.T1_MC_Value);
    map.add("T2_MT_Value", level.T2_MT_Value);
    map.add("Coin", level.Coin);
    map.add("Dish", level.Dish);
    map.add("Like", level.Like);
    map.add("FSCCoin", level.FSC_Coin);
    map.add("FSCDish", level.FSC_Dish);
    map.add("FSCLike", level.FSC_Like);
    map.add("Customer", level.Customer);
    // By default 62.5 seconds are sent as 62, and 63.5 as 64.
    map.add("Time", int(std::lrint(secondsPlayed)));  // a half rounds to the even number
    map.add("FoodBurns", level.FoodBurns);
    map.add("FoodDiscard", level.FoodDiscard);
    map.add("CustomerLeave", level.CustomerLeave);
    if (!isUserFailed) map.add("FailCount", level.FailCount);
    map.add("SC_Customer", level.SC_Customer);
    map.add("SC_Timer", level.SC_Timer);
    map.add("SC_ExtraChance", level.SC_ExtraChance);
    map.add("B_AutoServe", level.B_AutoServe);
    map.add("B_InstaCook", level.B_InstaCook);
    map.add("B_BurnProof", level.B_BurnProof);
    map.add("B_DoubleCoin", level.B_DoubleCoin);
    map.add("B_InstaServe", level.B_InstaServe);
    map.add("B_MagicDish", level.B_MagicDish);
    map.add("B_Candy", level.B_Candy);
    map.add("ComboCoins", level.ComboCoins);
    map.add("Combo3", level.Combo3);
    map.add("Combo4", level.Combo4);
    map.add("Combo5", level.Combo5);
    map.add("Ads_SC", level.Ads_SC);
    if (!isUserFailed) map.add("Ads_DoubleCoin", level.Ads_DoubleCoin);
    map.add("InApp", level.InApp);
    // A level that has no attempt recorded is still sent as the first attempt, so 0 becomes 1
    // while 3 stays 3.
    map.add("LevelAttempt", std::max(1, level.LevelAttempt));
    if (!isUserFailed) map.add("Complete", 1);
    map.add("SCFailCount", level.SCFailCount);
    map.addTesterFlag();
    return map;
}

// Although it is const, this changes the store: it deletes the SP entries that it has read. Call
// it once for each event that is sent, and not just to look at the values, because a second call
// no longer finds those entries.
AnalyticsParameters CurrencyBalance::ToDictionary() const {
    constexpr RewardType Coin = RewardType::Coin, Gems = RewardType::Diamond;
    AnalyticsParameters map;
    map.add("Truck", Truck);
    map.add("Level", Level);
    map.add("SubLevel", SubLevel);
    map.add("Coin_Earn", MyDB::GetEarnedRewardAmount(Coin));
    map.add("Coin_Spend", MyDB::GetSpendRewardAmount(Coin));
    map.add("Gems_Earn", MyDB::GetEarnedRewardAmount(Gems));
    map.add("Gems_Spend", MyDB::GetSpendRewardAmount(Gems));
    map.add("BalanceCoin", MyDB::GetRewardData(Coin));
    map.add("BalanceGems", MyDB::GetRewardData(Gems));
    // BE_ marks boosters earned, BS_ boosters spent and BB_ the present balance. The SP_ names
    // below follow the same pattern, but have no balance.
    addBoosterTotals(map, "BE_", MyDB::GetEarnedRewardAmount);
    addBoosterTotals(map, "BS_", MyDB::GetSpendRewardAmount);
    addBoosterTotals(map, "BB_", MyDB::GetRewardData);
    map.add("SP_Coin_Earn", MyDB::GetSP_EarnedRewardAmount(Coin));
    map.add("SP_Gems_Earn", MyDB::GetSP_EarnedRewardAmount(Gems));
    addBoosterTotals(map, "SP_BE_", MyDB::GetSP_EarnedRewardAmount);
    map.add("SP_Coin_Spend", MyDB::GetSP_SpendRewardAmount(Coin));
    map.add("SP_Gems_Spend", MyDB::GetSP_SpendRewardAmount(Gems));
    addBoosterTotals(map, "SP_BS_", MyDB::GetSP_SpendRewardAmount);
    map.addTesterFlag();
    // This must stay behind the last SP read above, or those amounts would be gone before they are
    // reported.
    MyDB::DeleteSP_Entries();
    return map;
}

AnalyticsParameters PurchaseBalance::ToDictionary() const {
    AnalyticsParameters map;
    map.add("Truck", Truck);
    map.add("Level", Level);
    map.add("InApp_Id", InApp_Id);
    boosters.writeBoosters(map);
    map.addTesterFlag();
    return map;
}

// Finds the level at which the event opens, by way of its header and calendar. It returns 0 if the
// header is unknown or no such event is found, and ToDictionary then leaves the parameter out.
int ByteBrewEventsRewards::GetUnlockedAt() const {
    const auto calendar = calendarsByHeader().find(Eventname);
    if (calendar == calendarsByHeader().end()) return 0;
    const EventCalender_GoogleSheet* event = state<EventCalendars>().find(calendar->second);
    if (!event) return 0;
    // UnlockedAt holds either a truck or a level, depending on the type. A value of 3 means level
    // 3 for an event that is unlocked by level, but the first level of truck 3 for one unlocked by
    // truck.
    const bool byTruck = event->unlockedType == UnlockedType::TruckType;
    return byTruck ? service<TruckTable>().levels(event->UnlockedAt).first : event->UnlockedAt;
}

// Not const, because the unlock level is worked out here and stored in the record. A value set by
// the caller beforehand is overwritten.
AnalyticsParameters ByteBrewEventsRewards::ToDictionary() {
    Event_Levelunlock = GetUnlockedAt();
    AnalyticsParameters map;
    map.add("Eventname", Eventname);
    map.add("WeekDay", weekdayName(WeekDay));
    map.add("Truck", Truck);
    map.add("Level", Level);
    map.add("SubLevel", SubLevel);
    writeReachedLevel(ReachLevel, ReachSubLevel, map);
    map.addIfPositive("Event_Levelunlock", Event_Levelunlock);
    rewards.writeAll(map);
    map.addTesterFlag();
    return map;
}

void GameEventsDataCollect::AddEventRewardData(const std::string& EventName,
                                               const std::vector<RewardDataType>& rewards) {
    // A name made up only of spaces counts as empty, and nothing is sent for it.
    if (trimmed(EventName).empty()) return;
    guard("ByteBrew Events Entry Error: " + EventName, [&] {
        // Without a running AlwaysAliveScript there is no current level to ask for, so level 1 is
        // used, and the truck follows from it.
        const int level = AlwaysAliveScript::instance ? AlwaysAliveScript::instance->GetCurrentLevel().level : 1;
        ByteBrewEventsRewards record{.Eventname = EventName,
                                     .WeekDay = GameUtilities::Now().weekday(),
                                     .Truck = service<TruckTable>().truckOf(level),
                                     .Level = level};
        // All the rewards go into the same record, so one call sends a single event however long
        // the list is. An empty list still sends one.
        for (const RewardDataType& reward : rewards) record.AddScore(reward);
        ByteBrewEvents::RewardsEvent(record.ToDictionary());
    });
}

}  // namespace vantorel
