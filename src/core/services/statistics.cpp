/*
 * Adds one to a saved counter, after asking the current Statistics service for permission.
 */
#include "core/services/statistics.h"

#include "core/store/sprefs.h"

namespace vantorel {

void Statistics::countUp(const std::string& key) {
    if (service<Statistics>().areAllowed()) SPrefs::SetInt(key, SPrefs::GetInt(key) + 1);
}

}  // namespace vantorel
