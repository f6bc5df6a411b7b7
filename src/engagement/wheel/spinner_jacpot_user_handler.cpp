/*
 * Decides whom the jackpot card names and keeps its age text current. One JackpotWinners record in
 * the player state is fed from two sides: UserWonJackpot stores the player's own wins by wheel,
 * and onEnable stores the published winner once the request answers. SetWonData and onUpdate both
 * choose through lastWinner, which falls back to a made-up entry when it knows neither.
 */
#include "engagement/wheel/spinner_jacpot_user_handler.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include "accounts/identity/identity.h"
#include "core/game_utilities.h"
#include "core/session/player_state.h"
#include "social/data/current_user.h"
#include "social/data/spin_wheel_jackpot.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SpinnerJacpotUserHandler)

namespace {

struct JackpotWinnerData {
    Player user;
    Date wonAt;
};

struct JackpotWinners {
    JackpotWinnerData published;  // without a user until one is known
    std::map<SpinnerType, JackpotWinnerData> own, madeUp;
};

JackpotWinnerData makeUp() {
    constexpr int LeastMinutes = 5, MostMinutes = 59;
    const TeamModuleScriptable& screens = socialScreens();
    Random& random = game().random;
    auto user = std::make_shared<LBUserDetail>();
    user->DisplayName = screens.GetRandomName(random);
    user->AvtarPic = random.range(1, int(screens.AvtarSpritePicList.size()));  // the first one is for photos
    user->AvtarFrame = random.range(0, int(screens.AvtarFrameList.size()));
    return {user, GameUtilities::Now() - Span::minutes(random.range(LeastMinutes, MostMinutes + 1))};
}

JackpotWinnerData lastWinner(SpinnerType wheel) {
    auto& winners = playerState<JackpotWinners>();
    // The player's own win is shown if it is at least as new as the published one, so a tie goes
    // to the player.
    const JackpotWinnerData& own = winners.own[wheel];
    if (own.user && own.wonAt >= winners.published.wonAt) return own;
    if (winners.published.user) return winners.published;
    JackpotWinnerData& madeUp = winners.madeUp[wheel];
    // Made once for each wheel and then kept. onUpdate comes through here too, so a fresh one on
    // each call would make the time jump.
    if (!madeUp.user) madeUp = makeUp();
    return madeUp;
}

}  // namespace

void SpinnerJacpotUserHandler::SetWonData(SpinnerType wheel) {
    // The free spin shares the card of the Premium wheel.
    wheel_ = wheel == SpinnerType::Lucky ? SpinnerType::Premium : wheel;
    const JackpotWinnerData winner = lastWinner(wheel_);
    portrait->SetData(winner.user);
    userName->text = winner.user->DisplayName;
    // Sets the time at once, so the new name doesn't stand beside the previous winner's time.
    onUpdate(0);
}

void SpinnerJacpotUserHandler::UserWonJackpot(SpinnerType wheel) {
    if (wheel == SpinnerType::Lucky) return;
    // Stores a copy, so replacing fields of the current user later doesn't alter the recorded
    // winner.
    playerState<JackpotWinners>().own[wheel] = {std::make_shared<LBUserDetail>(*CurrentUser::User()),
                                                GameUtilities::Now()};
    SpinWheelJackpot::AddSpinJackPotUser(Identity::saveId());
}

void SpinnerJacpotUserHandler::onEnable() {
    run(*this, [this]() -> Routine {
        const SpinWheelJackpot::Winner winner = co_await SpinWheelJackpot::GetSpinJackPotUser();
        if (!winner.user) co_return;
        // The winner's clock may be ahead.
        playerState<JackpotWinners>().published = {winner.user,
                                                   std::clamp(Date{winner.time}, Date{}, GameUtilities::Now())};
        // Uses the wheel chosen by now, which may have changed during the wait.
        SetWonData(wheel_);
    });
}

void SpinnerJacpotUserHandler::onUpdate(float) {
    const Span since = GameUtilities::Now() - lastWinner(wheel_).wonAt;
    timeAgo->text = GetLocalizedString("{0} mins ago", std::abs(int(since.totalMinutes())));
}

}  // namespace vantorel
