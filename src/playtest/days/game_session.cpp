/*
 * Starts the game on the save in the folder, at the date where the plan goes on, and plays it
 * frame by frame until that visit is over. The constructor chooses the session and sets the clock
 * and the random numbers before the game starts. If no session is left it returns early without a
 * player, so isAfterTheLast() must be checked before step() or player().
 */
#include "playtest/days/game_session.h"

#include <algorithm>

#include "ads_analytics/ads/start_ads.h"
#include "app/app.h"
#include "levelplay/driver/game_controller.h"
#include "playtest/ledger.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {
namespace {

constexpr double Frame = 1. / 30;
constexpr Span ShortestRest = Span::minutes(1);  // of a session that is worth another start
constexpr Span LongestFarewell = Span::minutes(2);

GameOptions optionsIn(const std::filesystem::path& folder) {
    GameOptions options = gameOptions();
    options.data = folder / "players" / "first";
    std::filesystem::create_directories(options.data);
    return options;
}

}  // namespace

GameSession::GameSession(const PlayerPlan& plan, const std::filesystem::path& folder, std::optional<Date> now)
    : game_(optionsIn(folder)) {
    // What differs from the defaults is as in the game's window.
    AdNetworkName.set("house");
    ShowTutorials.set(true);
    AskForNotifications.set(true);

    const auto& ledger = state<Ledger>();
    const Date last = now ? *now : Date::parse(ledger.date()).value_or(plan.firstDay);
    // A session must have more than a minute left: a save from 10:00 skips one that ends at 10:01.
    time_ = plan.sessionAfter(last + ShortestRest);
    if (!time_) return;
    // A session that is already under way goes on from the save's date.
    game_.clock.utc = std::max(time_->begins, last);
    game_.random = Random(plan.seed ^ uint64_t(game_.clock.utc.ticks));
    startGame();
    player_.emplace(plan);
    player_->frame = Frame;
}

bool GameSession::step() {
    player_->step();
    Date& now = game_.clock.utc;
    if (player_->isOutOfLives()) now = std::max(now, time_->ends);  // the device sleeps until then
    // A running GameController keeps the session going beyond its planned end.
    if (GameController::instance || now < time_->ends) return true;
    // The next session begins after the ledger's date.
    const auto saved = Date::parse(state<Ledger>().date());
    // Goes on until the ledger's date is at most a minute before the end, or the next constructor
    // would choose this session again. A missing date compares as earlier, and two minutes after
    // the end it stops anyway.
    return saved < time_->ends - ShortestRest && now < time_->ends + LongestFarewell;
}

void GameSession::quit() {
    world().each([](Component& component) { component.onQuit(); });
}

}  // namespace vantorel
