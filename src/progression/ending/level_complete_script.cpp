/*
 * Shows what a won level earned and leads the player on. LevelComplete() copies the results and
 * opens the popup, then celebrate() plays reveal(), lets settle() set the final state, shows the
 * buttons and sends the earnings to their counters; on an early level it can go straight to the
 * next one instead of showing buttons. Skip() stops only the reveal, so whatever that leaves half
 * done is finished by settle(). The animations run in real time, as game time is paused.
 */
#include "progression/ending/level_complete_script.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/services/rewarded_ad.h"
#include "core/session/always_alive_script.h"
#include "core/session/player_state.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/boosters/select_booster_key.h"
#include "progression/ending/auto_next.h"
#include "progression/ending/ending_signals.h"
#include "progression/keys/game_keys.h"
#include "progression/progress_keys.h"
#include "progression/progress_sounds.h"
#include "progression/start/level_start.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/effects/counting.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/prompts/rate_us_script.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LevelCompleteScript)

namespace {

constexpr int AllStars = TruckData::SubLevels, BoosterGift = 3;
constexpr int LevelsWithoutDouble = 5, LevelsWithoutAds = 2;
constexpr int ShortestShownStreak = 3;
constexpr float PopsIn = .3f, CountsUp = .7f;
constexpr double FlightsAtMost = 3;

// A stored status of 0 gives 1 star and 1 gives 2, capped at AllStars. Levels outside the normal
// progress, or with an unknown truck, show all stars.
int starsOf(const WonLevel& won) {
    const TruckData* truck = state<GameDataSave>().GetTruckData(won.truck);
    const bool counts = truck && !won.isExtraShift && !won.isBuildupEvent && !won.isBonusLevel;
    return counts ? std::clamp(truck->GetLevelStatus(won.level) + 1, 1, AllStars) : AllStars;
}

// With lastLevelWithout at 5, the first ad is loaded when the highest unlocked level is 6. An ad
// that is ready is not loaded again.
void prepareAd(int lastLevelWithout) {
    if (highestLevelUnlocked() > lastLevelWithout && !service<AdsService>().IsRewardedVideoAdReady())
        GameUtilities::LoadRewardedAd();
}

void popIn(Object& thing) {
    thing.scale = {};
    scaleTo(thing, 1, PopsIn).ease(Ease::OutBack).realTime();
    create("levelplay/landing", thing);
}

void showButton(Button& button) {
    button.object().setActive(true);
    button.object().scale = {};
    scaleTo(button.object(), 1, PopsIn).ease(Ease::OutBack).realTime();
}

void count(Text& text, int from, int to) {
    countTo(text, from, to, CountsUp, [&text](double now) { text.text = std::to_string(std::lround(now)); }).realTime();
}

}  // namespace

void LevelCompleteScript::preloadAd() { prepareAd(LevelsWithoutDouble); }

// ---- the celebration

void LevelCompleteScript::LevelComplete(const WonLevel& won) {
    coins_ = won.coins;
    doubledCoins_ = won.play.GetExtraCoinsEarnedByTwoX();
    diamonds_ = won.diamonds;
    subLevel_ = won.subLevel;
    canDouble_ = won.coins > 0 && highestLevelUnlocked() > LevelsWithoutDouble && !InternetConnection::IsInternetOff();
    prepareAd(LevelsWithoutAds);
    // Amounts of 0 get no payout. The others wait in earned_ until flyRewards() hands them over.
    for (const RewardDataType& earned :
         {RewardDataType{RewardType::Coin, won.coins}, {RewardType::Diamond, won.diamonds}})
        if (earned.Amount > 0) {
            const Ref<Object>& card = earned.rewardType == RewardType::Coin ? coinObj : diamondObj;
            RewardSource from{.flyFrom = &card->need("Picture")};
            earned_.push_back(std::make_shared<Payout>(from, std::vector{earned}, false));
        }

    const int wonStars = starsOf(won);
    for (int i = 0; i < AllStars; i++) stars.at(size_t(i))->setActive(i < wonStars);
    diamondObj->setActive(won.diamonds > 0);
    keyObj->setActive(won.hasKey);
    coinTxt->text = diamondTxt->text = "0";
    watchAdButtn->object().setActive(false);
    nextButtn->object().setActive(false);
    streakButton->object().setActive(false);

    playerState<RateUsScript::LastLevel>().IsLevelComplete = true;
    popOpenCloseAnim->OpenPanel();
    state<BalancesInView>().coins.take(*this);
    if (!won.isExtraShift) state<EventStrip>().run(*EventRewardsParent, won);
    // The steps add what they show as children, so a strip without children has nothing to show.
    EventRewardsParent->setActive(EventRewardsParent->childCount() > 0);
    state<EndingSignals>().completeOpened.raise();
    celebrate();
}

/// Runs the celebration and then shows the buttons. A tap or an error only makes the celebration shorter.
Routine LevelCompleteScript::celebrate() {
    // Kept in a member so that Skip() can stop it; the wait below then ends early and the rest
    // goes on.
    revealing_ = reveal();
    co_await revealing_;
    guard("the end of a celebration", [this] { settle(); });
    // When the next level is to start by itself, the buttons stay away; they return only if that
    // step fails, so the player is not stuck.
    const bool leadsOn = AutoNext::IsAutoNextLevelComplete() && subLevel_ < 2;
    if (!leadsOn) showButtons();
    co_await flyRewards();
    state<EndingSignals>().earningsArrived.raise();
    if (!leadsOn) co_return;
    co_await realSeconds(1);
    if (!guard("the way on from a won level", [this] { AutoNextStep(); })) showButtons();
}

Routine LevelCompleteScript::reveal() {
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelCompleteSparks);
    for (const auto& star : stars) star->scale = {};
    for (const auto& card : {coinObj, diamondObj, keyObj}) card->scale = {};
    panel->scale = {.5f, .5f};
    scaleTo(*panel, 1, .4f).ease(Ease::OutBack).realTime();
    co_await realSeconds(.2);
    chef->SetonAnimation();
    for (const auto& star : stars) {
        if (!star->active()) continue;
        popIn(*star);
        SoundManager::PlayGameplayAudios(SoundManager::UI_OJECT_ADD_SPARKLE);
        co_await realSeconds(.15);
    }
    popIn(*coinObj);
    // Counts up without the doubled part, which twoX adds at the end: with 120 coins of which 20
    // come from doubling, this stops at 100 and settle() writes 120.
    count(*coinTxt, 0, coins_ - doubledCoins_);
    SoundManager::PlayGameplayAudios(SoundManager::COIN_ADD_SPARKLE);
    co_await realSeconds(.25);
    if (diamonds_ > 0) {
        popIn(*diamondObj);
        count(*diamondTxt, 0, diamonds_);
        SoundManager::PlayGameplayAudios(SoundManager::DIAMOND_ADD_SPARKLE);
        co_await realSeconds(.25);
    }
    if (keyObj->active()) {
        popIn(*keyObj);
        SoundManager::PlayGameplayAudios(ProgressSounds::KEY_ADD_SPARKLE);
    }
    co_await realSeconds(CountsUp);
    if (doubledCoins_ <= 0) co_return;
    co_await twoX->PlayExtraCoinCollectAnimation(coins_ - doubledCoins_, doubledCoins_);
}

/// Puts everything into its final state, even if the celebration was cut short.
void LevelCompleteScript::settle() {
    std::vector<Ref<Object>> all = stars;
    all.insert(all.end(), {panel, coinObj, diamondObj, keyObj});
    // Tweens are killed before the values are set, since one still running would overwrite them.
    for (const auto& thing : all) {
        killTweens(*thing);
        thing->scale = {1, 1};
    }
    killTweens(*coinTxt);
    killTweens(*diamondTxt);
    coinTxt->text = std::to_string(coins_);
    diamondTxt->text = std::to_string(diamonds_);
    twoX->ScaleZero();
}

Routine LevelCompleteScript::flyRewards() {
    // Weak pointers watch the payouts without keeping them alive: a flight counts as over when the
    // last owner lets go. After three seconds the wait ends in any case.
    std::vector<std::weak_ptr<Payout>> flying(earned_.begin(), earned_.end());
    for (auto& payout : std::exchange(earned_, {}))
        guard("the flight of what was earned", [&] { service<RewardShow>().show(std::move(payout)); });
    co_await untilOrAtMost(FlightsAtMost, [flying] {
        return std::ranges::all_of(flying, [](const auto& payout) { return payout.expired(); });
    });
}

void LevelCompleteScript::showButtons() {
    showButton(*nextButtn);
    if (canDouble_) offerAd();
    showStreak();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    stepAside();
}

/// The guests make room for the panel that slides in at the right edge, and stand closer together.
void LevelCompleteScript::stepAside() {
    constexpr float Seconds = .4f;
    // Each guest moves half as far as the one before: 185, then 92.5, then 46.25.
    float distance = 185;
    for (const auto& guest : guests) {
        moveToX(*guest, guest->position.x - distance, Seconds).ease(Ease::InOutSine).realTime();
        distance /= 2;
    }
}

// ---- the win streak

void LevelCompleteScript::showStreak() {
    const int streak = SPrefs::GetInt(ProgressKeys::StreakCount);
    if (streak < ShortestShownStreak) return;
    streakText->text = GetLocalizedString("{0} in a row!", streak);
    showButton(*streakButton);
}

// ---- doubling the coins for an ad

Routine LevelCompleteScript::offerAd() {
    co_await untilRewardedAdIsReady();
    // The ad can become ready after the player has chosen to leave, when a new button would be out
    // of place.
    if (!isLeaving_) showButton(*watchAdButtn);
}

void LevelCompleteScript::WatchAds() {
    if (isLeaving_ || isDoubled_) return;
    // The coins are copied and the popup is held by a Ref, so the payment doesn't depend on the
    // popup still being there when the ad ends; only the display is skipped.
    auto pay = [self = Ref(this), from = coinObj, coins = coins_] {
        claim({.box = RewardBoxType::None, .flyFrom = from, .allowDouble = false}, {{RewardType::Coin, coins}}, NoMark);
        if (self) self->showDoubledCoins();
    };
    watchAdFor(WatchAdTypes::WatchAdLevelComplete, pay);
}

void LevelCompleteScript::showDoubledCoins() {
    isDoubled_ = true;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) record->Ads_DoubleCoin = coins_;
    watchAdButtn->object().setActive(false);
    // Only one more coins_ was claimed, since the first went out with the earnings: 120 becomes
    // 240 on the counter.
    count(*coinTxt, coins_, 2 * coins_);
    create("levelplay/landing", *coinObj);
    SoundManager::PlayGameplayAudios(SoundManager::DOUBLE_COIN_ADD_SINGLE);
}

// ---- leaving

void LevelCompleteScript::Skip() { revealing_.stop(); }

// One action has two meanings: while the next button is hidden it cuts the celebration short,
// afterwards it leaves.
void LevelCompleteScript::goOn() {
    if (nextButtn->object().active())
        QuitGamePlay();
    else
        Skip();
}

void LevelCompleteScript::reportLeaving() {
    // AutoNextStep() reports first and may then fall back to QuitGamePlay(), which reports too;
    // the flag keeps the signal to one per popup.
    if (!std::exchange(hasReportedLeaving_, true)) state<EndingSignals>().completeLeft.raise();
}

void LevelCompleteScript::AutoNextStep() {
    reportLeaving();  // before the next level replaces the record of this one
    if (!playAtOnce(highestLevelUnlocked())) QuitGamePlay();
}

/// Starts an early level directly, without the map, and with a new booster to try.
bool LevelCompleteScript::playAtOnce(int level) {
    const auto& boosters = AutoNext::levelsToSkipLevelScreen();
    if (!boosters.contains(level)) return false;
    // A level that doesn't start returns false before the gift is given, and AutoNextStep() then
    // quits the scene instead.
    if (!PlayLevel({.ThiscurrentLevel = level,
                    .SubLevel = 1,
                    .ThisContainsKey = GameKeys::HasKeyLevel(level, 1),
                    .ThisNoBurn = true}))
        return false;
    const std::string shown = nameOf(SelectBoosterKey::NoBurnBoosterStorage) + std::string("_IsUnlocked");
    if (service<RewardCatalogue>().IsBoosterUnlocked(RewardType::NoBurn) && !SPrefs::HasKey(shown)) {
        // The mark and the gift of 3 belong in one transaction, so that one isn't saved without
        // the other.
        SPrefs::transaction([&] {
            SPrefs::SetInt(shown, 1);
            MyDB::SaveRewardData(RewardType::NoBurn, BoosterGift);
        });
    }
    return true;
}

void LevelCompleteScript::QuitGamePlay() {
    // A second call ends here, so the scene is left once. isLeaving_ also keeps a late ad button
    // from showing and WatchAds() from acting.
    if (std::exchange(isLeaving_, true)) return;
    reportLeaving();
    MyInputController::DisableInputs();
    service<LevelEnd>().QuitGame();
}

}  // namespace vantorel
