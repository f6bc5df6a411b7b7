/*
 * Builds the keys of the per-level counters from a fixed prefix and two numbers.
 */
#include "core/store/db_keys.h"

namespace vantorel {
namespace {

// ofLevel("LevelFailed", 4, 1) gives "LevelFailed_4_1". The second underscore keeps level 1,
// sub-level 12 apart from level 11, sub-level 2.
std::string ofLevel(const char* what, int level, int subLevel) {
    return std::string(what) + "_" + std::to_string(level) + "_" + std::to_string(subLevel);
}

}  // namespace

std::string DBKeys::LevelFailedString(int level, int subLevel) { return ofLevel("LevelFailed", level, subLevel); }
std::string DBKeys::LevelAttemptString(int level, int subLevel) { return ofLevel("LevelAttempt", level, subLevel); }
std::string DBKeys::LevelSCFailedString(int level, int subLevel) { return ofLevel("LevelSCFailed", level, subLevel); }

}  // namespace vantorel
