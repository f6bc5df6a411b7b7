/*
 * Owns one controller for each pass and keeps them on the same season and the same star count.
 * InitializeAllController does the central work: it reads the calendar, adds waiting stars, starts
 * the season in each pass and sets the life limit. Arriving on the map, winning a star and
 * granting a pass all go through it first. Rewards owed for an earlier season are queued in
 * summaries for the popup.
 */
#include "events/seasonpass/season_pass_controller_handler.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/seasonpass/season_pass_analytics.h"
#include "events/seasonpass/season_pass_keys.h"
#include "progression/lives/heart_refill_timer.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

SeasonPassControllerHandler::SeasonPassControllerHandler() {
    // Each controller has its own allocation, so the pointers kept in summaries stay valid when
    // the vector grows.
    for (const SeasonPassData& pass : seasonPasses()) passes_.push_back(std::make_unique<SeasonPassController>(pass));
}

SeasonPassController& SeasonPassControllerHandler::GetSeasonPassController(const std::string& name) const {
    const auto found =
        std::ranges::find_if(passes_, [&](const auto& pass) { return pass->data.seasonPassName == name; });
    if (found == passes_.end()) throw std::invalid_argument("EVENT NOT Found : " + name);
    return **found;
}

void SeasonPassControllerHandler::arrive() {
    // The looks are taken before a season can begin, so a look chosen below appears only at the
    // next arrival.
    for (const auto& pass : passes_) pass->takeLook();
    InitializeAllController();
}

void SeasonPassControllerHandler::InitializeAllController() {
    // A wrong clock must not end the season, which would delete the player's progress.
    const CalendarRow& calendar = state<GameCalendar>().row("CookPass");
    const auto season = windowAround(calendar, GameUtilities::Now());
    if (!season || !calendar.IsUnlocked() || NewAlertPopupController::CheckServerTimeIsMisMatched()) return;
    // Waiting stars are added while the stored season is still in place, so they count towards
    // what it owes if a new one begins below.
    foldPendingStars();
    auto& running = state<StaticGameVariables>().IsSeasonPassOnGoing;
    running.clear();
    for (const auto& pass : passes_) {
        if (const auto owed = pass->startSeason(*season)) summaries.push_back({pass.get(), owed->rewards(), true});
        // This is asked after startSeason, since a pass may have just moved to another season or
        // kept its old one.
        if (pass->IsSeasonPassPeriodActive()) running.push_back(pass->data.seasonPassID);
    }
    applyLifeLimit();
}

/// Adds the stars that were won on another device.
void SeasonPassControllerHandler::foldPendingStars() {
    const int pending = SPrefs::GetInt(SeasonPassKeys::seasonPasseslevelPlayCount);
    if (pending == 0) return;
    // The count is cleared once it is read: 3 waiting stars turn 10 into 13, and the next call
    // finds 0 and adds nothing.
    SPrefs::SetInt(SeasonPassKeys::seasonPasseslevelPlayCount, 0);
    for (const auto& pass : passes_) pass->setStars(pass->GetTotalCollectedKeys() + pending);
}

bool SeasonPassControllerHandler::countsStars() const { return !GetDefaultController().SeasonPassID().empty(); }

bool SeasonPassControllerHandler::addStar() {
    if (!countsStars()) return false;
    InitializeAllController();
    // The count is read after the call above, which may have added stars or begun a season. All
    // passes get the main count, so one that lagged behind catches up.
    const int stars = GetDefaultController().GetTotalCollectedKeys() + 1;
    for (const auto& pass : passes_) pass->setStars(stars);
    state<StaticGameVariables>().IsSeasonPassKeyCollectedFromLevel = true;
    return true;
}

std::vector<RewardDataType> SeasonPassControllerHandler::grant(SeasonPassController& pass) {
    InitializeAllController();
    // Thrown before anything is paid or noted, so a failed grant leaves the pass unbought.
    if (!pass.IsSeasonPassPeriodActive()) throw std::runtime_error("no season runs, so a pass can't be granted yet");
    std::vector<RewardDataType> rewards = pass.OnSeasonPassPurchased();
    if (pass.data.passPurchaseMaxLifeCount > 0) applyLifeLimit(true);
    return rewards;
}

void SeasonPassControllerHandler::applyLifeLimit(bool refill) {
    // The highest limit wins: bought passes with 7 and 8 lives give 8, unless the default is
    // higher. Once their season ends they no longer count, and the default returns.
    int limit = HeartRefillTimer::DefaultMaxLives;
    for (const auto& pass : passes_)
        if (pass->IsSeasonPassPurchased() && pass->IsSeasonPassPeriodActive())
            limit = std::max(limit, pass->data.passPurchaseMaxLifeCount);
    // A refill has to go through even if the limit is unchanged.
    if (refill || limit != HeartRefillTimer::maxLifeCanHold()) state<HeartRefillTimer>().SetMaxLife(limit, refill);
}

void SeasonPassControllerHandler::OnSeasonPassEnded() {
    if (GetDefaultController().IsSeasonPassPeriodActive()) return;  // the next one has begun
    applyLifeLimit();
    SeasonPassAnalytics::CompletEvent(GetDefaultController().data.panel);
    for (const auto& pass : passes_) pass->changed.raise();
}

}  // namespace vantorel
