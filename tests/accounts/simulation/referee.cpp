#include "accounts/simulation/referee.h"

#include <algorithm>

namespace simulation {

using engine::Data;
using enum vantorel::RewardType;

const std::vector<Balance> Balances{{Coin, "GameTotalCoins", 800},
                                    {Diamond, "GameTotalDiamonds", 50},
                                    {MagicBooster, "MagicBoosterStorage", 3},
                                    {CandyBooster, "CandyBoosterStorage", 0},
                                    {InstaServe, "InstaServeBoosterStorage", 3},
                                    {InstaCook, "InstaCookBoosterStorage", 0},
                                    {TwoXCoin, "TwoXBoosterStorage", 3},
                                    {NoBurn, "NoBurnBoosterStorage", 0},
                                    {AutoServeBooster, "AutoServeBoosterStorage", 0},
                                    {ExtraChanceCustomer, "ChancesOutOfCustomer", 3},
                                    {ExtraChanceTime, "ChancesOutOfTime", 3},
                                    {ExtraChanceThreeConstraint, "ChancesSpecialConstraint", 3}};
const std::vector<const char*> DailyNumbers{"DailyRewardIndexKey", "DailyRewardStreak", "TodaysRewardID"};
const std::vector<const char*> DailyTexts{"DailyRewardClaimedDay", "SpinnerTimer"};

namespace {

const Data& valueOf(const Values& values, const std::string& field) {
    static const Data missing;
    const auto found = values.find(field);
    return found == values.end() ? missing : found->second;
}

int64_t numberOf(const Data& value) { return value.isNull() ? 0 : value.asInt(); }
int64_t numberOf(const Values& values, const std::string& field) { return numberOf(valueOf(values, field)); }

Data parse(const Data& json) { return json.isNull() || json.text().empty() ? Data() : Data::fromJson(json.text()); }

/// Compares two truck records or key lists. Every number must be at least as great, and every name still listed.
bool covers(const Data& now, const Data& old) {
    if (old.isInt()) return numberOf(now) >= old.asInt();
    if (old.isMap())
        return std::ranges::all_of(old.map(),
                                   [&](const auto& entry) { return covers(now[entry.first], entry.second); });
    if (old.isList())
        return std::ranges::all_of(old.list(), [&](const Data& element) {
            return now.isList() && std::ranges::any_of(now.list(), [&](const Data& candidate) {
                       if (!element.isMap()) return candidate == element;
                       return candidate["Item1"] == element["Item1"] && covers(candidate, element);
                   });
        });
    return true;
}

std::string change(const std::string& field, const Values& before, const Values& after) {
    return field + " went from " + valueOf(before, field).toJson() + " to " + valueOf(after, field).toJson();
}

}  // namespace

void Referee::fail(const std::string& reason) {
    if (!report_.empty()) return;
    for (const std::string& event : log_) report_ += event + "\n";
    report_ += "FAILED: " + reason;
}

void Referee::expectProgressKept(const std::string& where, const Values& before, const Values& after) {
    static const std::vector<std::string> counters{
        "LastTruckUnlocked",        "TotalKeysToCollect",         "BoxKeyCounter",
        "LastHighestLevelPlayed",   "LastHighestLevelUnlocked",   "LastHighestLevelCompleted",
        "CandyStorageLastPosValue", "CandyStorageLastAchivedPos", "CandyLastUpgradeCost",
        "PurchaseCounter",          "NoAds_PurchasedKey"};
    const auto fell = [&](const std::string& field) {
        fail("progress fell on " + where + ": " + change(field, before, after));
    };
    for (const std::string& field : counters)
        if (numberOf(after, field) < numberOf(before, field)) fell(field);

    const auto compareRecord = [&](const std::string& field) {
        const Data &old = valueOf(before, field), &now = valueOf(after, field);
        if (old != now && !covers(parse(now), parse(old))) fell(field);
    };
    if (numberOf(after, "LastTruckUnlocked") == numberOf(before, "LastTruckUnlocked")) compareRecord("KeysOfLevels");
    for (auto field = before.lower_bound("Truck"); field != before.end() && field->first.starts_with("Truck"); ++field)
        compareRecord(field->first);
}

void Referee::expectBalancesKept(const std::string& where, const Values& before, const Values& after) {
    for (const Balance& balance : Balances)
        if (numberOf(after, balance.field) < numberOf(before, balance.field))
            fail("a sync lowered a balance on " + where + ": " + change(balance.field, before, after));
}

void Referee::expectBalancesEarned(const std::string& where, const Values& values) {
    for (const Balance& balance : Balances) {
        const int64_t most = balance.atStart + earned_[balance.field], amount = numberOf(values, balance.field);
        if (amount > most)
            fail("a balance exceeds all earnings on " + where + ": " + balance.field + " is " + std::to_string(amount) +
                 " of " + std::to_string(most));
    }
}

void Referee::expectOwnValuesUnchanged(const std::string& where, const Values& before, const Values& after) {
    const auto compare = [&](const std::string& field) {
        const Data &old = valueOf(before, field), &now = valueOf(after, field);
        if (old != now) fail("no other device has written, yet on " + where + " " + change(field, before, after));
    };
    compare("LifeStorage");
    for (const Balance& balance : Balances) compare(balance.field);
    for (const char* field : DailyNumbers) compare(field);
    for (const char* field : DailyTexts) compare(field);
}

std::string Referee::difference(const Values& a, const Values& b) {
    for (const Values* side : {&a, &b})
        for (const auto& [field, value] : *side)
            if (valueOf(a, field) != valueOf(b, field)) return field;
    return "";
}

}  // namespace simulation
