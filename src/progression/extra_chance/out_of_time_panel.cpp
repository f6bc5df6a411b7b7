/*
 * Offers ten more seconds for a stored chance or a watched ad. OpenTimeOutSmall hands out an
 * answer that is given later: goOn gives true after either way of paying, and closing the popup
 * gives false.
 */
#include "progression/extra_chance/out_of_time_panel.h"

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "core/store/my_db.h"
#include "levelplay/driver/game_controller.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(OutOfTimePanel)

Answer<bool> OutOfTimePanel::OpenTimeOutSmall() {
    // Each opening needs a fresh answer, since the last one has already been given.
    answer_ = {};
    OpenPanel();
    return answer_;
}

void OutOfTimePanel::onOpening() {
    const int chances = MyDB::GetRewardData(RewardType::ExtraChanceTime);
    OutOfTimeMyChances->text = GetLocalizedString("You have: {0}", chances);
    YesButtonOutOfTime->setActive(chances > 0);
    GameUtilities::LoadRewardedAd();
    // Sets the ad button at once instead of waiting for the next update.
    onUpdate(0);
}

void OutOfTimePanel::onUpdate(float) { WatchAdButtonOutOfTime->setActive(GameUtilities::IsRewardedVideoAdReady()); }

void OutOfTimePanel::UseChanceSuccessOutOfTime() {
    // Once the answer is given, another tap must not spend a second chance.
    if (answer_.given() || MyDB::GetRewardData(RewardType::ExtraChanceTime) < 1) return;
    MyDB::SaveRewardData(RewardType::ExtraChanceTime, -1);
    goOn();
}

void OutOfTimePanel::WatchAds() {
    // The panel may be gone when the ad ends, so the callback checks its Ref first.
    watchAdFor(WatchAdTypes::ExtraChance, [panel = Ref(this)] {
        if (panel) panel->WatchAdSuccess();
    });
}

void OutOfTimePanel::WatchAdSuccess() {
    if (!answer_.given()) goOn();
}

void OutOfTimePanel::goOn() {
    constexpr int Seconds = 10;
    GameController::instance->giveTime(Seconds);
    // Answer before closing, because onClosed gives false.
    answer_.give(true);
    ClosePanel();
}

}  // namespace vantorel
