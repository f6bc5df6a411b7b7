#include "ads_analytics/ads/replay/congrats_watch_ad_play_panel.h"

#include <optional>

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/start/level_start.h"
#include "progression/start/new_level_panel.h"
#include "progression/truck_level_configs.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(CongratsWatchAdPlayPanel)

namespace {

SAVE_KEYS(AdsChoosenBooster)      // the offered booster: its SelectBoosterKey plus 1
SAVE_KEYS(LastFailedPlayedLevel)  // the level that the offer started last

const Setting<bool> IsTesting("ads.testReplayOffer", false, "Offers the replay as if the player had lost a level.");

/// It outlives the sign, which is gone when the lives popup has replaced the start popup.
struct Replay {
    bool IsAlreadyAdPlayRunning = false;  // the ad has been watched, but its level has not started
};

/// Explains the offer.
class ReplayInfoPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ReplayInfoPopup, PopOpenCloseAnim)
};
DEFINE_COMPONENT(ReplayInfoPopup)

/// True if a level was lost in this run, and the offer has not helped with it or with the last level played.
bool needsHelp() {
    const auto& run = state<StaticGameVariables>();
    const int helped = SPrefs::GetInt(LastFailedPlayedLevel);
    return run.GameFailed && helped != run.LastFailedLevel && helped != SPrefs::GetInt(DBKeys::LastPlayedLevel);
}

std::optional<SelectBoosterKey> boosterToOffer(const LevelToStart& level) {
    if (SPrefs::GetInt(DBKeys::LastTruckUnlocked) < 1 || SPrefs::GetInt(LastFailedPlayedLevel) == level.level ||
        !(needsHelp() || IsTesting.get()))
        return {};
    const LevelConfig* config = TruckLevelConfigs::GetLevelData(level.level, level.subLevel);
    if (!config || config->_Booster_Recommandation() == RecommandedBooster::None) return {};
    const auto booster = SelectBoosterKey(config->_Booster_Recommandation());  // both list the boosters in one order
    if (AlwaysAliveScript::instance->IsUnlimitedTimerRunning(preLevelBooster(booster).timer)) return {};
    return booster;
}

std::optional<SelectBoosterKey> chosenBooster() {
    const int index = SPrefs::GetInt(AdsChoosenBooster) - 1;
    if (index < 0 || index >= std::ssize(PreLevelBoosters)) return {};
    return SelectBoosterKey(index);
}

/// The watched ad is used up only when the level starts, which it doesn't without a life.
void PlayGameWithChoosenBooster() {
    auto* popup = builtPopup<NewLevelPanel>();
    if (!popup || !popup->PopAnimInstance->isOpen()) return;
    const int level = popup->CurrentSelectedLevel().level;
    if (!popup->Start(chosenBooster())) return;
    state<Replay>().IsAlreadyAdPlayRunning = false;
    SPrefs::SetInt(LastFailedPlayedLevel, level);
}

void LetUsHelpBoosterReward() {
    state<Replay>().IsAlreadyAdPlayRunning = true;
    PlayGameWithChoosenBooster();
}

}  // namespace

void CongratsWatchAdPlayPanel::addToStartPopup() {
    state<StartBanners>().add(StartBannerPlace::WatchAdReplay, OpenCongratesRopePanel);
}

void CongratsWatchAdPlayPanel::OpenCongratesRopePanel(Object& banners) {
    NewLevelPanel& popup = *NewLevelPanel::instance;
    const auto booster = boosterToOffer(popup.shownLevel());
    popup.chef->object().setActive(!booster);  // the sign hangs where she stands
    if (!booster) return;
    SPrefs::SetInt(AdsChoosenBooster, int(*booster) + 1);
    if (!GameUtilities::IsRewardedVideoAdReady()) GameUtilities::LoadRewardedAd();
    create("ads_analytics/ads/replay_offer", banners).need<CongratsWatchAdPlayPanel>().booster_ = *booster;
}

void CongratsWatchAdPlayPanel::onStart() {
    const RewardType reward = preLevelBooster(booster_).reward;
    BoosterImage->picture = service<RewardCatalogue>().GetRewardSprite(reward);
    boosterName->text = GetLocalizedString(service<RewardCatalogue>().GetRewardName(reward));
    AdImage->setActive(!state<Replay>().IsAlreadyAdPlayRunning);

    Object& booster = BoosterImage->object();
    booster.scale = {};
    hiddenHeight_ = RopePanel->position.y;
    Sequence(*this)
        .wait(.3f)
        .append(moveToY(*RopePanel, 0, .5f).ease(Ease::OutBack))
        .append(scaleTo(booster, 1, .4f).ease(Ease::OutBack))
        .realTime();
}

void CongratsWatchAdPlayPanel::WatchAdNow() {
    if (!AlwaysAliveScript::instance->HasLife())
        ToastMessageController::ShowToastMessage("You don't have life!");
    else if (state<Replay>().IsAlreadyAdPlayRunning)
        PlayGameWithChoosenBooster();
    else
        watchAdFor(WatchAdTypes::LetUsHelpBooster, LetUsHelpBoosterReward);
}

void CongratsWatchAdPlayPanel::OpenCongrateInfoPanel() { openPopup<ReplayInfoPopup>(); }

void CongratsWatchAdPlayPanel::ResetOff() {
    state<Replay>().IsAlreadyAdPlayRunning = false;
    moveToY(*RopePanel, hiddenHeight_, .1f).delay(.3f).realTime().then([this] { object().setActive(false); });
}

}  // namespace vantorel
