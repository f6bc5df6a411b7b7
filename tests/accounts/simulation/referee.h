// Checks the simulation's invariants, and keeps the log that a failure prints. It parses saves on its own, so that it
// shares no mistake with the merge.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "engine/data/data.h"

namespace simulation {

/// The fields of all documents of a cloud save, or a device's values under the same names.
using Values = engine::Data::Map;

struct Balance {
    vantorel::RewardType type;
    const char* field;
    int atStart;
};
extern const std::vector<Balance> Balances;
extern const std::vector<const char*> DailyNumbers, DailyTexts;  // the marks of the daily rewards

class Referee {
public:
    void note(std::string event) { log_.push_back(std::move(event)); }
    /// Only the first failure is kept, and the log is cut there.
    void fail(const std::string& reason);
    const std::string& report() const { return report_; }  // empty while nothing has failed

    void earned(const Balance& balance, int amount) { earned_[balance.field] += amount; }

    // `where` names the device or the cloud save.
    void expectProgressKept(const std::string& where, const Values& before, const Values& after);
    void expectBalancesKept(const std::string& where, const Values& before, const Values& after);
    void expectBalancesEarned(const std::string& where, const Values&);
    void expectOwnValuesUnchanged(const std::string& where, const Values& before, const Values& after);

    /// Returns the name of a field that differs, or an empty text.
    static std::string difference(const Values&, const Values&);

private:
    std::vector<std::string> log_;
    std::string report_;
    std::map<std::string, int> earned_;  // by all devices together
};

}  // namespace simulation
