/*
 * Builds storage names by padding numbers to a fixed width and joining the parts with underscores,
 * then uses such names to look up a finished step or to delete the saved upgrades of each truck.
 */
#include "ads_analytics/analytics/test_data_names.h"

#include <algorithm>

#include "ads_analytics/analytics/byte_brew_events.h"
#include "core/platform.h"
#include "core/progress/truck_table.h"
#include "core/store/sprefs.h"

namespace vantorel {

std::string FirebaseAnalyticsStepCalls::GetStep_(int step) { return "Step_" + zeroPadded(step, 3); }

std::string FirebaseAnalyticsStepCalls::GetSub_Step_(int step, int subStep) {
    return "Sub_" + GetStep_(step) + "_" + zeroPadded(subStep, 2);
}

bool FirebaseAnalyticsStepCalls::IsStepMatchAlreadyCompleted(const std::string& LastStep) {
    return SPrefs::HasKey(LastStep);
}

std::string FirebaseTestEventsDocRoots::Version() { return CustomVersion(0, platform().appVersion); }

std::string FirebaseTestEventsDocRoots::CustomVersion(int VersionNo, std::string version) {
    // The parameter is a copy, so the caller's text keeps its dots.
    std::ranges::replace(version, '.', '_');
    return VersionNo == 0 ? version : zeroPadded(VersionNo, 4) + "_" + version;
}

void UpgradeDataCollect::ClearOnDeleteData() {
    // With three trucks this deletes TC_Upgrade_0, TC_Upgrade_1 and TC_Upgrade_2.
    for (int i = 0; i < service<TruckTable>().count(); i++) SPrefs::DeleteKey(TruckSaveCap + std::to_string(i));
}

}  // namespace vantorel
