// The names under which funnel steps and test data are stored. No feature records either yet.
#pragma once
#include <string>

#include "core/store/save_key.h"

namespace vantorel {

struct FirebaseAnalyticsStepCalls {
    static std::string GetStep_(int step);                   // "Step_007"
    static std::string GetSub_Step_(int step, int subStep);  // "Sub_Step_007_02"
    static bool IsStepMatchAlreadyCompleted(const std::string& LastStep);
};

/// The collections and documents of the test data in the document store.
struct FirebaseTestEventsDocRoots {
    static constexpr const char* FirebaseTestEvents_MainRoot = "TestingData";
    static constexpr const char* Users = "Users";
    static constexpr const char* FirebaseTestEvents_LevelDoc = "LevelDocRoot";
    static constexpr const char* FirebaseTestEvents_Levels = "Levels";
    static constexpr const char* FirebaseTestEvents_RewardDoc = "RewardDocRoot";
    static constexpr const char* FirebaseTestEvents_Rewards = "Rewards";
    static constexpr const char* FirebaseTestEvents_AdsDoc = "AdsDocRoot";
    static constexpr const char* FirebaseTestEvents_Ads = "Ads";
    static constexpr const char* FirebaseTestEvents_EventDoc = "EventDocRoot";
    static constexpr const char* FirebaseTestEvents_Event = "Events";
    static constexpr const char* FirebaseTestEvents_TrucksDoc = "TrucksDocRoot";
    static constexpr const char* FirebaseTestEvents_Trucks = "Trucks";
    static constexpr const char* FirebaseTestEvents_TrucksUpgradesDoc = "TrucksUpgradesDocRoot";
    static constexpr const char* FirebaseTestEvents_TrucksUpgrades = "TrucksUpgrades";
    static constexpr const char* AutoIncrementLevelRoot = "AutoIncrementLevelRoot";
    static constexpr const char* AutoIncrement_Key = "AutoIncrement_Key";

    static std::string Version();                                          // "1_7_1"
    static std::string CustomVersion(int VersionNo, std::string version);  // "0012_1_7_1"; no prefix for 0
};

struct UpgradeDataCollect {
    SAVE_KEY_NAMED(TruckSaveCap, "TC_Upgrade_")  // followed by the truck's index, from 0
    static void ClearOnDeleteData();
};

}  // namespace vantorel
