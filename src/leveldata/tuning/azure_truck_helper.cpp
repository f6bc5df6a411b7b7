/*
 * Looks up single tuning values for a truck, level and sub-level. The typed getters build a Cells
 * for their row and name a column; Cells then walks the truck's data in the order the downloader
 * gives it and takes the first usable cell. Orders and upgrades are searched in the same order,
 * but by map key. No tuning is kept here: it lives in the downloader, and without a downloader
 * instance the lookups find nothing and a request does nothing.
 */
#include "leveldata/tuning/azure_truck_helper.h"

#include "core/diagnostics/debug_class.h"
#include "leveldata/tuning/azure_truk_downloader.h"

namespace vantorel {
namespace {

using Azure::Target;
using TextCell = std::optional<std::string>;

// The pointers lead into the downloader's maps, so they are good only until the loaded tuning next
// changes.
std::vector<const Azure::AzureTruckData*> dataOf(int truck) {
    if (!AzureTrukDownloader::instance) return {};
    return AzureTrukDownloader::instance->dataOf(truck);
}

/// Finds the cells of one sub-level.
struct Cells {
    int truck, level, subLevel;

    /// A cell that holds `notFound` defers to the stored copy, as a missing row does.
    template <class T>
    std::optional<T> find(T Target::* column, const T& notFound = -1) const {
        // The choice is made cell by cell, not row by row. With a targetValue of -1 in the
        // download and 20 in the stored copy, the result is 20, while the other columns may still
        // come from the download.
        for (const auto* data : dataOf(truck))
            if (const Target* row = data->target(level, subLevel); row && row->*column != notFound) return row->*column;
        return {};
    }

    // The 0 is tested after the search, so it doesn't defer to the stored copy. A download of 0
    // over a stored 5 gives nothing, whereas -1 over 5 gives 5.
    template <class Number>
    std::optional<Number> nonZero(Number Target::* column) const {
        const auto number = find(column);
        return number == 0 ? std::nullopt : number;
    }

    // A missing row, a null cell and a blank text all give no value silently. A text that
    // cellValue doesn't know is logged under the getter's name, which callers pass as __func__.
    template <class T>
    std::optional<T> named(const char* lookup, TextCell Target::* column, const TextCell& notFound = "") const {
        const std::string text(trimmed(find(column, notFound).value_or("").value_or("")));
        const auto value = cellValue<T>(text);
        // This tests whether there is a value, not what it is, so a bool cell of "false" is a
        // valid result and isn't logged.
        if (!value && !text.empty())
            DebugClass::DebugErrorMessage("Truck[" + std::to_string(truck) + "]-" + std::to_string(level) + "-" +
                                          std::to_string(subLevel) + " " + lookup + " Error: unknown value '" + text +
                                          "'");
        return value;
    }
};

}  // namespace

void AzureTruckHelper::Raise_OnEventDataUpdate(int truck) {
    try {
        if (AzureTrukDownloader::instance) AzureTrukDownloader::instance->LoadSingleTrucksFromServer(truck);
    } catch (const std::exception& error) {
        DebugClass::DebugErrorMessage("AzureTruck-" + std::to_string(truck) + " Retrived Error: " + error.what());
    }
}

// The stored copy alone is enough. Tuning::level also relies on the false result without an
// instance, because it uses the instance right after this check.
bool AzureTruckHelper::IsTruckLoaded(int truck) {
    return AzureTrukDownloader::instance && AzureTrukDownloader::instance->IsTruckLoaded(truck);
}

// A 0 comes back as 0 here, unlike in the nonZero getters. lookUpLevel must tell it from a missing
// number, since a 0 discards the target's kind and a missing number doesn't.
std::optional<int> AzureTruckHelper::GetLevelTargetValue(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.find(&Target::targetValue);
}
std::optional<int> AzureTruckHelper::GetMainConstraintValue(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.find(&Target::constraintValue);
}

std::optional<int> AzureTruckHelper::GetBurnTime(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.nonZero(&Target::BurnTime);
}
std::optional<float> AzureTruckHelper::GetfirstCustomerSpawnTime(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.nonZero(&Target::firstCustomerSpawnTime);
}
std::optional<int> AzureTruckHelper::GetCustomerWaitTime(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.nonZero(&Target::customerWaitTime);
}
std::optional<float> AzureTruckHelper::GetNextCustomerTime(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.nonZero(&Target::nextCustomerTime);
}
std::optional<int> AzureTruckHelper::GetGems(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.nonZero(&Target::Gems);
}

std::optional<LevelTarget> AzureTruckHelper::GetLevelTarget(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.named<LevelTarget>(__func__, &Target::levelTarget);
}
std::optional<MainConstraint> AzureTruckHelper::GetMainConstraint(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.named<MainConstraint>(__func__, &Target::mainConstraint);
}
std::optional<SpecialConstraint> AzureTruckHelper::GetSpecialConstraint(int truck, int level, int subLevel) {
    // With std::nullopt as the sentinel, a null cell defers to the stored copy. In the other text
    // columns a null cell ends the search without a value.
    return Cells{truck, level, subLevel}.named<SpecialConstraint>(__func__, &Target::SpecialConstraint, std::nullopt);
}
std::optional<bool> AzureTruckHelper::GetAutoUpgradeOpen(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.named<bool>(__func__, &Target::AutoUpgradeOpen);
}
std::optional<RecommandedBooster> AzureTruckHelper::GetBoosterRecommonded(int truck, int level, int subLevel) {
    return Cells{truck, level, subLevel}.named<RecommandedBooster>(__func__, &Target::BoosterRecommandation);
}

// The list comes whole from the first copy that has this sub-level. Orders of the two copies are
// never mixed.
std::optional<std::vector<Order>> AzureTruckHelper::GetOrders(int truck, int level, int subLevel) {
    for (const auto* data : dataOf(truck))
        if (const auto found = data->parsedOrderData.find({level, subLevel}); found != data->parsedOrderData.end())
            return found->second;
    return {};
}

// The result points into the loaded data and must not be kept beyond the next change of the
// tuning.
const Azure::UpgradeParsedData* AzureTruckHelper::GetUpgrade(int truck, const std::string& itemID) {
    for (const auto* data : dataOf(truck))
        if (const auto found = data->parsedUpgradeData.find(itemID); found != data->parsedUpgradeData.end())
            return &found->second;
    return nullptr;
}

}  // namespace vantorel
