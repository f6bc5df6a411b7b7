// Keeps the progress of an event when its next period begins, because the clock may have been wrong for one start:
//
//     const PastPeriods pastWeeks("Harvest", {HarvestCurrentProgress, HarvestActiveCellID});
//
//     if (!pastWeeks.change("2027-01-04", "2027-01-11")) SPrefs::SetInt(HarvestCurrentProgress, 0);
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

class PastPeriods {
public:
    PastPeriods(std::string event, std::vector<std::string> keys) : event_(std::move(event)), keys_(std::move(keys)) {}

    bool has(const std::string& period) const;
    /// Keeps the progress of one period, and puts back that of another if it was kept. Returns whether it was.
    bool change(const std::string& from, const std::string& to) const;
    /// The same, but what wasn't kept begins without any progress.
    void changeOrClear(const std::string& from, const std::string& to) const;

private:
    std::string event_;
    std::vector<std::string> keys_;
};

}  // namespace vantorel
