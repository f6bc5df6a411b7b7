/*
 * Counts booster uses from the level's events and turns them, with the boosters that are on for
 * the whole level, into a score on request. `start` has to run before the first level, or its uses
 * are missed.
 */
#include "events/rivals/spring_booster_count_collecter.h"

#include <algorithm>

#include "core/store/sprefs.h"
#include "events/framework/week_monthly_event_timer.h"
#include "events/rivals/rival_keys.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"

namespace vantorel {
namespace {

constexpr int ForServing = 10, ForWholeLevel = 20;

}  // namespace

void SpringBoosterCountCollecter::start() {
    levelEvents().listen(*this, [this](const LevelEvent& event) {
        // Reset at the start and not at the end, so the count can still be read once the level is
        // won.
        if (event.kind == LevelEvent::Started) uses_ = 0;
        if (event.kind != LevelEvent::BoosterUsed) return;
        uses_ += event.booster == RewardType::InstaServe || event.booster == RewardType::MagicBooster ||
                 event.booster == RewardType::CandyBooster;
    });
}

int SpringBoosterCountCollecter::GetScore() const {
    const auto& level = GameController::instance;
    const WeekMonthlyEventTimer season(state<GameCalendar>().row("SpringSeason"));
    if (!level || !season.IsEventActiveAndUnlocked() || !SPrefs::HasKey(RivalKeys::SpringDataKey)) return 0;
    const bool boosters[]{level->NoBurnBooster, level->InstaCookBooster, level->TwoXBooster, level->AutoServeBooster};
    // Two uses and one booster for the whole level give 10 * 2 + 20 * 1 = 40.
    return ForServing * uses_ + ForWholeLevel * int(std::ranges::count(boosters, true));
}

}  // namespace vantorel
