/*
 * Writes the saved streak count into the popup as it opens, and leaves the sharing itself to the
 * Sharing service.
 */
#include "progression/start/streak_hint_panel.h"

#include "core/services/sharing.h"
#include "core/store/sprefs.h"
#include "progression/progress_keys.h"

namespace vantorel {

DEFINE_COMPONENT(StreakHintPanel)

void StreakHintPanel::onOpening() { StreakCount->text = std::to_string(SPrefs::GetInt(ProgressKeys::StreakCount)); }

void StreakHintPanel::ShareStreakScore() { service<Sharing>().ShareStreakScoreWithFriendsThroughNativeShare(); }

}  // namespace vantorel
