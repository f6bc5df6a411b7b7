/*
 * Hooks the races into the ending of a level: wins, likes and spring flowers are added to scores
 * in the save, and what the player stands to lose is shown among the events at risk. `startRivals`
 * just registers callbacks; they run later and look up the state of the races at that time. It
 * also keeps the invitation to sign in closed while one of three races is running.
 */
#include "events/rivals/start_rivals.h"

#include "accounts/screens/sign_in_invitation.h"
#include "core/session/always_alive_script.h"
#include "core/session/bonus_level_static_variables.h"
#include "core/store/sprefs.h"
#include "events/framework/event_strip.h"
#include "events/framework/timed_event.h"
#include "events/rivals/lightning_clash_level.h"
#include "events/rivals/rival_keys.h"
#include "events/rivals/spring_booster_count_collecter.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/level_won.h"
#include "rewards/tickets/event_tickets.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

void add(const char* key, int amount) { SPrefs::SetInt(key, SPrefs::GetInt(key) + amount); }

/// Returns the likes that count for the race, which are those of a level whose target are likes.
int likes(const LevelCounters& level) {
    const WeekMonthlyEventTimer race(state<GameCalendar>().row("LikeTizzo"));
    return race.IsEventActiveAndUnlocked() ? level.GetTotalLikeAchieved() : 0;
}

void countWins() {
    auto& won = state<LevelWon>();
    won.add(LevelWonPlace::OwnCounter, [](const WonLevel& level) {
        if (!level.isBonusLevel) return;
        BonusLevelStaticVariables::SetCurrentLevel(BonusLevelStaticVariables::GetCurrentLevel());
        UserManager::UpdatedUserIfRequire();  // the steps that follow are skipped
    });
    won.add(LevelWonPlace::KeyLeague, [](const WonLevel& level) {
        if (level.hasKey) add(RivalKeys::KeyLeagueScore, 1);
    });
    // Both races follow the same rule: a win adds one point if the save holds the data key of that
    // race. Another race of this kind needs just another tuple here.
    for (const auto& [place, data, score] :
         {std::tuple{LevelWonPlace::CarRace, RivalKeys::CarRaceDataKey, RivalKeys::CarRaceScore},
          std::tuple{LevelWonPlace::LightningClash, RivalKeys::LightningClashDataKey, RivalKeys::LightningClashScore}})
        won.add(place, [data, score](const WonLevel&) {
            if (SPrefs::HasKey(data)) add(score, 1);
        });
    won.add(LevelWonPlace::LightningClashPanel, [](const WonLevel&) {
        // The panel may not exist when a level is won, and then there is nothing to update.
        if (const auto& strip = LightningClash_LevelCompletePanel::instance) strip->UpdateScoreAtLevelComplete();
    });
}

void countGains() {
    auto& strip = state<EventStrip>();
    // The score is saved in the same step that shows the icon, so both use one `gain`. Without
    // likes the step leaves the save, the ticket flag and the strip as they are.
    strip.add(EventStripPlace::Likes, [](Object& icons, const WonLevel& level) {
        const int gain = likes(level.play);
        if (gain <= 0) return;
        add(RivalKeys::LikeScore, gain);
        state<EventTickets>().hasContainsLikeTizzoRewards = true;
        showInStrip(icons, {RewardType::Like, gain});
    });
    strip.add(EventStripPlace::SpringSeason, [](Object& icons, const WonLevel&) {
        const int gain = state<SpringBoosterCountCollecter>().GetScore();
        if (gain <= 0) return;
        add(RivalKeys::SpringScore, gain);
        state<EventTickets>().hasContainsSpringSerasonRewards = true;
        showInStrip(icons, {RewardType::Spring, gain});
    });

    auto& atRisk = state<EventsAtRisk>();
    // `gain` is a plain function pointer, so the lambdas passed in can't capture anything. The
    // callback copies `icon` and `gain` because it outlives this function, and asks for the amount
    // when the icons are shown.
    const auto warn = [&atRisk](EventAtRiskPlace place, const char* icon, int (*gain)()) {
        atRisk.add(place, [icon, gain](Object& icons) {
            // An extra shift level puts nothing at risk, and its gain isn't even computed.
            const int amount = AlwaysAliveScript::instance->IsExtraShiftLevel ? 0 : gain();
            if (amount > 0) showAtRisk(icons, icon, std::to_string(amount));
        });
    };
    warn(EventAtRiskPlace::Likes, "icon_like", [] { return likes(*GameController::instance); });
    warn(EventAtRiskPlace::SpringSeason, "icon_spring", [] { return state<SpringBoosterCountCollecter>().GetScore(); });
}

/// The invitation to sign in leaves its place beside the start popup to the races.
void keepInvitationClosed() {
    for (const char* race : {"CarRace", "LikeTizzo", "SpringSeason"})
        state<SignInInvitationHooks>().keepClosed.emplace_back([race] {
            // Looked up at each call, so the invitation follows a race that begins or ends during
            // the session. An unknown race doesn't keep it closed.
            const TimedEvent* event = timedEvent(race);
            return event && event->isRunning();
        });
}

}  // namespace

void startRivals() {
    keepInvitationClosed();
    countWins();
    countGains();
    state<SpringBoosterCountCollecter>().start();
}

}  // namespace vantorel
