/*
 * Fills the two tags whenever they are enabled, and hides a tag whose number is too low: a streak
 * under the minimum or a share of zero. The share is computed from the other players' levels and
 * stored, so that it can still be shown before they are loaded.
 */
#include "progression/start/level_tags.h"

#include <algorithm>
#include <cmath>

#include "core/services/other_players.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "progression/progress_keys.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(CheckhasStreak)
DEFINE_COMPONENT(UsersWonPercentage)

namespace {

SAVE_KEYS(WonUsers_Percentage)

}  // namespace

void CheckhasStreak::onEnable() {
    const int streak = SPrefs::GetInt(ProgressKeys::StreakCount);
    StreakCount->text = std::to_string(streak);
    TagParent->setActive(streak >= ProgressKeys::MinStreakCount);
}

void UsersWonPercentage::onEnable() {
    const float passed = percentage();
    PercentageText->text = GetLocalizedString("Won by {0} players!", shownPercent(double(passed) / 100, 2));
    TagParent->setActive(passed > 0);
}

/// Returns the stored value while the players aren't loaded.
float UsersWonPercentage::percentage() {
    const auto& players = service<OtherPlayers>();
    if (!players.isLoaded() || IsChecked) return SPrefs::GetFloat(WonUsers_Percentage);
    const std::vector<int> levels = players.reachedLevels();
    // This avoids a division by zero, and IsChecked stays false so that the next enabling tries
    // again.
    if (levels.empty()) return 0;
    const int reached = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
    const auto behind = double(std::ranges::count_if(levels, [&](int level) { return level < reached; }));
    // Two of three players behind give 6666.67, which rounds to 6667 and is stored as 66.67
    // percent.
    SPrefs::SetFloat(WonUsers_Percentage, float(std::nearbyint(behind / double(levels.size()) * 1e4) / 1e2));
    IsChecked = true;
    return SPrefs::GetFloat(WonUsers_Percentage);
}

}  // namespace vantorel
