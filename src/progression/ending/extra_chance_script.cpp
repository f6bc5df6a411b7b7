/*
 * Offers a way to go on with a level that is about to be lost, and answers the caller with true if
 * it goes on, false if it ends. open() resets the popup for the chosen type; from there either a
 * paying method settles its price and calls ContinueToGamePlay(), or the popup closes and its
 * CloseAction answers false. isOffered_ joins the two paths: the outcome that comes first clears
 * it, so the other has no effect. On the paid path the answer follows only after the icon's flight
 * and the gift itself.
 */
#include "progression/ending/extra_chance_script.h"

#include <utility>

#include "core/game_delegates.h"
#include "core/services/panel_snapshots.h"
#include "core/services/rewarded_ad.h"
#include "core/services/statistics.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/waiting.h"
#include "engine/input/focus.h"
#include "levelplay/boosters/booster_play_area_move_animation.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/ending_signals.h"
#include "progression/ending/level_won.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"

namespace vantorel {

DEFINE_COMPONENT(ExtraChanceScript)

namespace {

constexpr double FlightAtMost = 3;  // seconds
constexpr double LateTapSeconds = 1;

struct Chance {
    RewardType stored;
    int LevelProgress::* taken;
};
// The enum's value is the index, so the rows must stay in the order of ExtraChanceType; adsWatched
// and moveToTarget are indexed the same way.
const Chance& chanceOf(ExtraChanceType type) {
    static const Chance chances[] = {
        {RewardType::ExtraChanceTime, &LevelProgress::SC_Timer},
        {RewardType::ExtraChanceCustomer, &LevelProgress::SC_Customer},
        {RewardType::ExtraChanceThreeConstraint, &LevelProgress::SC_ExtraChance},
    };
    return chances[int(type)];
}

}  // namespace

// ---- the offer

void ExtraChanceScript::onWake() {
    // The player may get a chance from a bundle, or in the shop above this popup.
    MyDB::rewardChanged().listen(*this, [this](RewardType type, int amount, const auto&) {
        if (!isOffered_ || amount <= 0 || type != chanceOf(currentTypeSelected).stored) return;
        refresh();
        watchAdField->setActive(false);
    });
}

Answer<bool> ExtraChanceScript::OpenExtraChancePanel(ExtraChanceType type) {
    currentTypeSelected = type;
    answer_ = {};
    // If open() fails, the caller gets false at once instead of waiting for a choice that can't be
    // made.
    if (!guard("the extra chance", [this] { open(); })) answer_.give(false);
    return answer_;
}

void ExtraChanceScript::open() {
    AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    Statistics::countUp(DBKeys::LevelSCFailedString(player.ThiscurrentLevel, player.SubLevel));
    if (currentTypeSelected != ExtraChanceType::Constraint) player.IsSecondChanceOpen = true;

    isOffered_ = true;
    timesDeclined_ = 0;
    showWarning(nullptr);
    // Icons left from an earlier offer would make warn() see something to lose, since it goes by
    // the number of children.
    for (const auto& page : {eventWarning, harvestWarning})
        for (Object* icon : page->need("Events").children()) destroy(*icon);
    refresh();
    reason->Show(currentTypeSelected);
    goal->Show();
    state<BalancesInView>().coins.take(*this);
    // If the popup closes in any way without a chance being taken, the level is over.
    extraChanceBigPanel->CloseAction = [this] {
        if (!std::exchange(isOffered_, false)) return;
        state<EndingSignals>().extraChanceClosed.raise();
        answer_.give(false);
    };
    extraChanceBigPanel->OpenPanel();
    bundles->SetData(currentTypeSelected);
    // The routine of an earlier offer is stopped first; its wait for an ad could otherwise end
    // during this offer and show the field although this type has a stored chance.
    offeringAd_.stop();
    offeringAd_ = offerAd();
    ignoringTaps_.stop();
    ignoringTaps_ = ignoreLateTaps();
    levelEvents().raise({.kind = LevelEvent::ExtraChance, .chance = currentTypeSelected});
    GameDelegates::RaiseOnLevelExtraCustomerPopUpOpen();
    service<PanelSnapshots>().InitPanelOpenBalance();
}

/// The popup opens over the kitchen, where a tap that was meant for a plate must not spend anything.
Routine ExtraChanceScript::ignoreLateTaps() {
    ways->touchable = false;
    co_await realSeconds(LateTapSeconds);
    ways->touchable = true;
}

int ExtraChanceScript::stock() const { return MyDB::GetRewardData(chanceOf(currentTypeSelected).stored); }

void ExtraChanceScript::refresh() {
    const int stored = stock();
    chanceIcon->picture = pictureOf(currentTypeSelected);
    paidAmount->text = "+" + std::to_string(amountOf(Paid));
    offer->text = offerText(Paid);
    owned->text = GetLocalizedString("You have: {0}", stored);
    // Exactly one of the two buttons shows: with 0 stored chances the player can buy one, with 1
    // or more they use a stored one.
    DiamondPurchaseButton->setActive(stored < 1);
    UseChanceButton->setActive(stored > 0);
    adOffer->text = offerText(ForAnAd);
}

Routine ExtraChanceScript::offerAd() {
    watchAdField->setActive(false);
    if (stock() > 0 || adsWatched[int(currentTypeSelected)]) co_return;
    co_await untilRewardedAdIsReady();
    watchAdField->setActive(true);
}

int ExtraChanceScript::amountOf(Amount amount) const {
    if (currentTypeSelected == ExtraChanceType::Constraint) return 1;
    return currentTypeSelected == ExtraChanceType::Time ? amount.seconds : amount.customers;
}

std::string ExtraChanceScript::offerText(Amount amount) const {
    switch (currentTypeSelected) {
        case ExtraChanceType::Time:
            return GetLocalizedString("Add Extra {0} secs ?", amount.seconds);
        case ExtraChanceType::Customer:
            return amount.customers == 1 ? GetLocalizedString("Add 1 Customers ?")
                                         : GetLocalizedString("Add {0} Customers ?", amount.customers);
        case ExtraChanceType::Constraint:
            break;
    }
    return GetLocalizedString("Add 1 Extra Chance ?");
}

// ---- ways to go on

void ExtraChanceScript::PurchaseByDiamonds() {
    if (!isOffered_) return;
    // With 49 diamonds the shortage popup opens and isOffered_ stays true, so the player can still
    // choose afterwards.
    if (MyDB::GetRewardData(RewardType::Diamond) < Diamonds)
        return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
    MyDB::SaveRewardData(RewardType::Diamond, -Diamonds);
    // The diamonds are already spent here, so an error in the display must not keep the chance
    // from being given.
    guard("showing spent diamonds",
          [this] { service<RewardShow>().showSpent(RewardType::Diamond, chanceIcon->object()); });
    ContinueToGamePlay(Paid);
    service<PanelSnapshots>().InitPanelCloseBalance("ExtraChancePanel", true);
}

void ExtraChanceScript::UseExtraChance() {
    if (!isOffered_ || stock() < 1) return;
    MyDB::SaveRewardData(chanceOf(currentTypeSelected).stored, -1);
    ContinueToGamePlay(Paid);
}

void ExtraChanceScript::WatchAds() {
    if (isOffered_) service<AdsService>().WatchAdToGetReward(this, {}, WatchAdTypes::ExtraChance);
}

void ExtraChanceScript::GiveAdWatchReward() {
    if (!isOffered_) return;
    adsWatched[int(currentTypeSelected)] = true;
    ContinueToGamePlay(ForAnAd);
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) record->Ads_SC++;
}

/// Gives the chance that was paid for, even if its animation fails.
void ExtraChanceScript::ContinueToGamePlay(Amount amount) {
    // Must be cleared before close(): otherwise CloseAction would take the closing for a refusal
    // and answer false after the player has paid.
    isOffered_ = false;
    state<EndingSignals>().extraChanceClosed.raise();
    close();
    run(*GameController::instance, [this, amount]() -> Routine {
        // Copies of an Answer share their state, so the flight's callback can settle the one that
        // the wait below looks at.
        Answer<bool> landed;
        bool flies = guard("the flight of an extra chance", [&] {
            BoosterPlayAreaMoveAnimation::instance->GoToPosition(
                [landed] { landed.give(true); },
                {{moveToTarget.at(size_t(currentTypeSelected)), pictureOf(currentTypeSelected)}});
        });
        if (flies) co_await untilOrAtMost(FlightAtMost, [landed] { return landed.given(); });
        if (!hasFocus()) co_await until(hasFocus);  // the pause popup can't open before time runs again
        // The gift comes before the answer, so the time or customers are already there when the
        // caller is told to go on.
        give(amount);
        answer_.give(true);
    });
}

// Constraint only raises its counter in the level's record; nothing is added to the level here,
// and the true answer is left to the caller to act on.
void ExtraChanceScript::give(Amount amount) {
    GameController& level = *GameController::instance;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress)
        ((*record).*chanceOf(currentTypeSelected).taken)++;
    if (currentTypeSelected == ExtraChanceType::Time) level.giveTime(amount.seconds);
    if (currentTypeSelected == ExtraChanceType::Customer) level.giveCustomers(amount.customers);
}

// ---- the end

void ExtraChanceScript::close() {
    extraChanceBigPanel->ClosePanel();
    state<BalancesInView>().coins.drop(*this);
}

// Declining can take up to three taps. If events have something to lose, the first tap shows
// eventWarning; if the harvest does, the second shows harvestWarning; the third closes. When the
// first check finds nothing, times is still 0, so the second check is skipped and the popup closes
// at once.
void ExtraChanceScript::CloseButtonClicked() {
    if (!isOffered_) return;
    const bool losesProgress = countsForEvents() && !GameController::instance->isWonWithoutChance();
    const int times = timesDeclined_++;
    if (losesProgress && times == 0 && warn(*eventWarning, EventAtRiskPlace::FoodRush)) return;
    if (losesProgress && times == 1 && warn(*harvestWarning, EventAtRiskPlace::DishHarvest)) return;
    close();
}

/// Shows the page if one of the events up to `last` has something to lose.
bool ExtraChanceScript::warn(Object& page, EventAtRiskPlace last) {
    Object& icons = page.need("Events");
    // The steps from DishHarvest up to `last` run: FoodRush covers the whole enum, while
    // DishHarvest as `last` runs that step alone.
    state<EventsAtRisk>().run(EventAtRiskPlace::DishHarvest, last, icons);
    if (icons.childCount() == 0) return false;
    showWarning(&page);
    return true;
}

// A null page hides both warnings and brings back the objects they replaced.
void ExtraChanceScript::showWarning(const Object* page) {
    for (const auto& each : {eventWarning, harvestWarning}) each->setActive(each.get() == page);
    for (const auto& hidden : objectsToDisable) hidden->setActive(!page);
}

}  // namespace vantorel
