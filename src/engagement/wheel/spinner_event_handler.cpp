/*
 * Runs the popup of the wheels, its list of odds, its rotating hints and its entries on the map.
 * Spins arrive already paid, from the free button or from a delivered purchase, and wait in a
 * queue. One at a time, the wheel turns to the front spin, its reward is shown and the next turn
 * begins. While a spin waits or a reward is on show, the popup keeps its wheel and hides the
 * buttons for spinning. Otherwise each frame checks whether the free spin has come or gone and
 * changes the wheel to match.
 */
#include "engagement/wheel/spinner_event_handler.h"

#include <array>
#include <cmath>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/services/panel_snapshots.h"
#include "core/services/purchases.h"
#include "core/store/save_key.h"
#include "core/time/base_timer.h"
#include "events/news/news_feed.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SpinnerEventHandler)
DEFINE_COMPONENT(SpinnerOddsRow)
DEFINE_COMPONENT(SpinnerOdds)
DEFINE_COMPONENT(SpinnerRewardScreenHandler)

namespace {

SAVE_KEYS(LastAutoOpenDay_Spinner)

struct WheelLook {
    const char *disc, *title, *odds;
};
WheelLook lookOf(SpinnerType type) {
    switch (type) {
        case SpinnerType::Premium:
            return {"wheel_premium", translatable("Premium Spin"), translatable("Premium Spin Odds")};
        case SpinnerType::Diamond:
            return {"wheel_diamond", translatable("Diamond Spin"), translatable("Diamond Spin Odds")};
        case SpinnerType::Booster:
            return {"wheel_booster", translatable("Booster Spin"), translatable("Booster Spin Odds")};
        default:
            return {"wheel_lucky", translatable("Lucky Spin"), translatable("Lucky Spin Odds")};
    }
}

// The popup's tabs are matched to this list by index, so there can't be more tabs than entries.
constexpr std::array TabOrder{SpinnerType::Premium, SpinnerType::Diamond, SpinnerType::Booster};
// The Lucky and Premium wheels share a tab, and the free spin decides which of them it shows.
SpinnerType tabOf(SpinnerType type) { return type == SpinnerType::Lucky ? SpinnerType::Premium : type; }

std::vector<RewardDataType> rewardsOf(SpinnerType type) {
    std::vector<RewardDataType> rewards;
    for (const SpinWheelRewardData& slice : SpinWheels::slicesOf(type)) rewards.push_back(slice.reward);
    return rewards;
}

}  // namespace

// ---- opening and closing

void SpinnerEventHandler::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Remembers today for the automatic offer of the free spin, which then doesn't ask for the
    // popup again on this day.
    AutoOpenDay(LastAutoOpenDay_Spinner).store();
    CloseAction = std::move(closeCallback);
    OpenPanel();
}

void SpinnerEventHandler::onCreated() {
    SpinWheels::spinDelivered().listen(*this, [this](Spin& spin) {
        // A closed popup leaves the payout in the spin, and the reward is then shown without the
        // wheel. An open one moves the spin into its queue, which tells the sender that it has
        // been taken.
        if (!isOpen()) return;
        waiting_.push_back(std::move(spin));
        spinNext();
    });
}

void SpinnerEventHandler::onOpening() {
    SpinWheels::reportStart();
    service<PanelSnapshots>().InitPanelOpenBalance();
    type_ = SpinnerType::None;
    ResetSpinner();
}

void SpinnerEventHandler::onShown() { state<BalancesInView>().coins.take(*this); }
void SpinnerEventHandler::onHidden() { state<BalancesInView>().coins.drop(*this); }

void SpinnerEventHandler::CloseSpinnerPanel() {
    // A waiting spin keeps the popup open until its turn has ended and its reward has been handed
    // over.
    if (waiting_.empty()) ClosePanel();
}

void SpinnerEventHandler::onClosed() {
    // Nothing is left here unless the popup was closed from outside while the wheel turned.
    for (Spin& spin : std::exchange(waiting_, {})) giveReward(std::move(spin));
    service<PanelSnapshots>().InitPanelCloseBalance("SpinnerPanel", false);
}

// ---- the shown wheel

void SpinnerEventHandler::ResetSpinner() {
    // The free spin comes first, then the first tab on offer. If nothing is on offer, the Premium
    // wheel appears with its built-in slices and without its buy button.
    if (SpinWheels::IsFreeSpinAvailable()) return ChangeSpinner(SpinnerType::Lucky);
    for (const SpinnerType type : TabOrder)
        if (SpinWheels::isOffered(type)) return ChangeSpinner(type);
    ChangeSpinner(SpinnerType::Premium);
}

void SpinnerEventHandler::spinnerSwitch(SpinnerType tab) {
    // A tap on the Premium tab does nothing while the Lucky wheel is shown, because both count as
    // the same tab.
    if (tabOf(type_) == tab || wheel->isSpinnerRunning()) return;
    ChangeSpinner(tab == SpinnerType::Premium && SpinWheels::IsFreeSpinAvailable() ? SpinnerType::Lucky : tab);
    popIn->OnPlayObjectsPopInAnimation(popIn->objectLists, {});
}

void SpinnerEventHandler::ChangeSpinner(SpinnerType type) {
    type_ = type;
    const WheelLook look = lookOf(type);
    const std::vector<RewardDataType> rewards = rewardsOf(type);
    wheel->show(look.disc, rewards);
    m_headerText->text = GetLocalizedString(look.title);
    // The front reward is the jackpot, since the slices keep their order and slice 0 is the
    // jackpot.
    m_jackpotText->text = rewards.front().GetAmountString();
    m_jackpotImage->picture = service<RewardCatalogue>().GetRewardSprite(rewards.front().rewardType);
    for (size_t i = 0; i < tabs.size(); i++) {
        tabs[i]->picture = TabOrder[i] == tabOf(type) ? "panel_card#selected" : "panel_card#normal";
        tabs[i]->object().setActive(SpinWheels::isOffered(TabOrder[i]));
    }
    winner->SetWonData(type);
    // The Lucky wheel has no product, and so no price.
    if (type != SpinnerType::Lucky) price->SetPriceText(SpinWheels::productOf(type));
    // Updates the buttons in the same frame. The update may change the wheel once more, but it
    // can't go round in circles: with a free spin Premium becomes Lucky, and without one Lucky
    // becomes another wheel.
    onUpdate(0);
}

void SpinnerEventHandler::onUpdate(float) {
    // Idle means that no spin is waiting and that nothing holds the last payout any more. Without
    // this test a free spin would lose its wheel as soon as it was paid, because from then on no
    // free spin is available.
    const bool isFree = SpinWheels::IsFreeSpinAvailable(), isIdle = waiting_.empty() && onShow_.expired();
    if (isIdle && isFree && type_ == SpinnerType::Premium) return ChangeSpinner(SpinnerType::Lucky);  // midnight
    if (isIdle && !isFree && type_ == SpinnerType::Lucky) return ResetSpinner();                      // after a like
    luckySpinnerPanel->setActive(isIdle && type_ == SpinnerType::Lucky);
    buySpinPanel->setActive(isIdle && type_ != SpinnerType::Lucky && SpinWheels::isOffered(type_));
    hand->setActive(isIdle && type_ == SpinnerType::Lucky);
    timerText->text = isFree ? GetLocalizedString("Ready!") : BaseTimer::text(SpinWheels::untilFreeSpin());
    const int likes = LikeFreeSpinScript::GetProgress();
    // Three likes fill the bar to .6 and read "3 / 5".
    likeBar->amount = float(likes) / LikeFreeSpinScript::MostLikes;
    likeCount->text = std::to_string(likes) + " / " + std::to_string(LikeFreeSpinScript::MostLikes);
    likeButton->need<Button>().interactable = LikeFreeSpinScript::canLike();
}

// ---- spinning

void SpinnerEventHandler::LuckySpinTheWheel() {
    Spin spin = SpinWheels::spinForFree();
    // The free spin can be gone by the time of the tap. Nothing was paid then, and the popup moves
    // on to a wheel that fits.
    if (!spin.payout) return ResetSpinner();
    waiting_.push_back(std::move(spin));
    spinNext();
}

// Only starts the purchase. The spin comes back through the signal that onCreated listens to,
// possibly after other spins.
void SpinnerEventHandler::buySpin() { state<Purchases>().buy(SpinWheels::productOf(type_)); }

void SpinnerEventHandler::spinNext() {
    // A spin that arrives during a turn stays in the queue, and the callback of that turn starts
    // it.
    if (waiting_.empty() || wheel->isSpinnerRunning()) return;
    // A delivered purchase can belong to another wheel than the one on view, and its slice number
    // makes sense only on its own wheel.
    if (type_ != waiting_.front().wheel) ChangeSpinner(waiting_.front().wheel);
    wheel->StartSpinner(waiting_.front().slice, [this](bool hasTurned) {
        // The queue can be empty here if the popup was closed during the turn, as onClosed has
        // then handed out its rewards.
        if (!hasTurned || waiting_.empty()) return;
        // Taken out of the queue before its reward is shown, so that it can't be given a second
        // time.
        Spin spin = std::move(waiting_.front());
        waiting_.pop_front();
        giveReward(std::move(spin));
        spinNext();
    });
}

void SpinnerEventHandler::giveReward(Spin spin) {
    if (spin.slice == SpinWheels::JackpotID) {
        SpinnerJacpotUserHandler::UserWonJackpot(spin.wheel);
        winner->SetWonData(type_);
    }
    // Has to come before the next line, which moves the payout away.
    onShow_ = spin.payout;
    service<RewardShow>().show(std::move(spin.payout));
}

void SpinnerEventHandler::OnLikeButtonClicked() { LikeFreeSpinScript::OnLikeButtonClicked(); }

void SpinnerEventHandler::testData4Purchase() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    // Sets each count to 4, so the next bought spin of each of these wheels is the fifth and wins
    // the jackpot.
    for (const SpinnerType wheelType : TabOrder)
        SpinWheels::countPurchasedSpins(wheelType, SpinWheels::SpinsForJackpot - 1);
}

// ---- the odds and the messages

void SpinnerEventHandler::InfoOpen() { openPopup<SpinnerOdds>().show(type_); }

void SpinnerOdds::show(SpinnerType type) {
    header->text = GetLocalizedString(lookOf(type).odds);
    const auto& slices = SpinWheels::slicesOf(type);
    const std::vector<double> chances = SpinWheels::chancesOf(type);
    for (size_t i = 0; i < rows.size(); i++) {
        // The number of rows is fixed: spare ones are hidden, and slices beyond the last row
        // aren't listed.
        rows[i]->object().setActive(i < slices.size());
        if (i >= slices.size()) continue;
        const RewardDataType& reward = slices[i].reward;
        rows[i]->picture->picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
        rows[i]->name->text =
            GetLocalizedString(service<RewardCatalogue>().countedName(reward.rewardType), reward.Amount);
        rows[i]->amount->text = reward.GetAmountString();
        // The computed chance of the jackpot is 0, because the draw leaves it out. The bought
        // wheels show their fixed rule in its place, and the Lucky wheel, which has no forced
        // jackpot, shows the computed chance.
        const bool isForced = i == SpinWheels::JackpotID && type != SpinnerType::Lucky;
        rows[i]->chance->text = isForced ? GetLocalizedString("Every 5th spin") : shownPercent(chances[i]);
    }
}

namespace {

struct HowTo {
    const char *header, *text;
};
const std::array HowTos{
    HowTo{translatable("How to play ?"), translatable("Simply Press on SPIN button!!")},
    HowTo{translatable("How to win a JACKPOT?"), translatable("Spin the wheel till it lands on JACKPOT!")}};

}  // namespace

// The first hint is random. After that they take turns, and the remainder leads from the last back
// to the first.
void SpinnerRewardScreenHandler::onWake() { currentMSGIndex_ = size_t(game().random.range(0, int(HowTos.size()))); }

void SpinnerRewardScreenHandler::onEnable() {
    // Fills the texts at once, since the loop waits five seconds before its first change.
    ChangeText();
    run(*this, [this]() -> Routine {
        constexpr double ReadingTime = 5;
        while (true) {
            co_await realSeconds(ReadingTime);
            currentMSGIndex_ = (currentMSGIndex_ + 1) % HowTos.size();
            ChangeText();
        }
    });
}

void SpinnerRewardScreenHandler::ChangeText() {
    textHead->text = GetLocalizedString(HowTos[currentMSGIndex_].header);
    textBlock->text = GetLocalizedString(HowTos[currentMSGIndex_].text);
}

// ---- on the map

void startSpinWheels() {
    SpinWheels::start();
    state<NewsFeed>().add(
        {.EventName = "Spinner",
         .Name = translatable("Spin the Wheel"),
         .Description = translatable("One spin a day is free"),
         .ClaimDescription = translatable("Your free spin is ready"),
         .Icon = "icon_wheel",
         .checkIsActiveEvent = SpinWheels::IsUnlocked,
         .checkEventClaim = [] { return SpinWheels::IsUnlocked() && SpinWheels::IsFreeSpinAvailable(); },
         .EventUnlockedClick = [] { openPopup<SpinnerEventHandler>(); }});
    state<LevelPanelPromos>().add(LevelPanelButtonType::SPINNER, {.isAvailable = SpinWheels::IsUnlocked,
                                                                  .open = [] { openPopup<SpinnerEventHandler>(); }});
    // Gives null when the popup doesn't exist, which the offers read as nothing to open.
    const auto popup = []() -> IBasePanelOpenConditionInterface* {
        return hasPopup<SpinnerEventHandler>() ? &getPopup<SpinnerEventHandler>() : nullptr;
    };
    // The regular offer needs a free spin and a day without an automatic opening. The one after a
    // loss asks for neither.
    state<AutoOpenOffers>().add(AutoOpenOfferType::SPIN_WHEEL,
                                {.wanted =
                                     [popup] {
                                         const bool isDue = SpinWheels::IsFreeSpinAvailable() &&
                                                            !AutoOpenDay(LastAutoOpenDay_Spinner).isToday();
                                         return isDue ? popup() : nullptr;
                                     },
                                 .afterLoss = popup});
}

}  // namespace vantorel
