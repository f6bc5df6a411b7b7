/*
 * Runs a list of booster cards that are sold for diamonds, or given away during a tutorial. A
 * card's place in the list is its number everywhere: it selects the booster, the price and the
 * target of an action. Every update reads stock and unlocking anew, so actions change the saved
 * data and leave the card's count to the next refresh. The card's state decides which button is
 * visible and which action is accepted.
 */
#include "progression/booster_shop/booster_panel_handler.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/hud/pause_script.h"
#include "progression/booster_shop/flipping_card.h"
#include "progression/start/new_level_panel.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/payout.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterContentSetter)
DEFINE_COMPONENT(BoosterPanelHandler)

// ---- a card

void BoosterContentSetter::show(RewardType shown) {
    booster = shown;
    iconImg->picture = service<RewardCatalogue>().GetRewardSprite(booster);
    howMutchAmountGetTxt->text = "+" + std::to_string(BoosterPanelHandler::HowMuchUserGet);
}

// Works out the state from the player's progress in every update, so a card unlocks while the list
// is open.
void BoosterContentSetter::refresh() {
    const RewardCatalogue& catalogue = service<RewardCatalogue>();
    const int unlockedAt = catalogue.GetBoosterUnlockedAt(booster);
    name->text = GetLocalizedString(catalogue.GetRewardName(booster));
    unlockedMsgTxt->text = GetLocalizedString("This booster will unlocked at level {0}", unlockedAt);
    const bool isLocked = highestLevelUnlocked() < unlockedAt;
    // A free card stays free here only if its booster is unlocked. Being locked takes precedence,
    // so a free offer on a locked booster ends at the next refresh.
    if (isLocked || currentState != BoosterContState::Free)
        Init(isLocked ? BoosterContState::Locked : BoosterContState::Unlocked);
    currentCountTxt->text = GetLocalizedString("You have: {0}", MyDB::GetRewardData(booster));
}

void BoosterContentSetter::Init(BoosterContState state) {
    // Repeated calls with the same state cost nothing, which matters because refresh() comes here
    // in every update. The first call always takes effect, since a card starts as None.
    if (std::exchange(currentState, state) == state) return;
    const bool isLocked = state == BoosterContState::Locked;
    iconImg->grey = isLocked ? 1 : 0;
    iconImg->colour.a = isLocked ? .45f : 1;
    lock->setActive(isLocked);
    unlockedMsgTxt->object().setActive(isLocked);
    howMutchAmountGetTxt->object().parent()->setActive(!isLocked);
    currentCountTxt->object().setActive(!isLocked);
    BuyBtn->object().setActive(state == BoosterContState::Unlocked);
    FreeBtn->object().setActive(state == BoosterContState::Free);
}

// ---- the list

void refreshBoosterToggles() {
    // Popups that haven't been built or aren't open are passed over.
    if (auto* start = builtPopup<NewLevelPanel>(); start && start->PopAnimInstance->isOpen()) start->SetBoosterBtns();
    if (auto* pause = builtPopup<PausePopup>(); pause && pause->isOpen()) PauseScript::instance->UpdateBoosters();
}

void BoosterPanelHandler::setPrices(std::vector<int> given) {
    // The check comes before the assignment, so a list of the wrong length leaves the old prices
    // in place.
    if (given.size() != cards.size()) throw std::invalid_argument("the booster shop needs a price for each booster");
    prices = std::move(given);
    for (size_t i = 0; i < cards.size(); i++) cards[i]->price->text = std::to_string(prices[i]);
}

RewardType BoosterPanelHandler::rewardOf(BoosterType type) {
    using enum RewardType;
    // The position is the number of the BoosterType, so the order here must follow that enum: 7,
    // DoubleCoin, gives TwoXCoin.
    static constexpr RewardType rewards[] = {ExtraChanceTime,
                                             ExtraChanceThreeConstraint,
                                             ExtraChanceCustomer,
                                             InstaServe,
                                             NoBurn,
                                             InstaCook,
                                             MagicBooster,
                                             TwoXCoin,
                                             AutoServeBooster};
    return rewards[int(type)];
}

void BoosterPanelHandler::onWake() {
    for (size_t i = 0; i < cards.size(); i++) cards[i]->show(rewardOf(BoosterType(i)));
}

void BoosterPanelHandler::onEnable() {
    instance = this;
    state<BalancesInView>().coins.take(*this);
    // Passes a copy of the field through the same check, so a wrong number of prices in the markup
    // throws when the list is shown. It also writes the prices on the cards.
    setPrices(prices);
    // Fills the cards at once instead of leaving them stale until the next update.
    onUpdate(0);
}

void BoosterPanelHandler::onDisable() {
    using State = BoosterContentSetter::BoosterContState;
    state<BalancesInView>().coins.drop(*this);
    // A free offer ends when the list is hidden; afterwards the booster costs its price again.
    for (const auto& each : cards)
        if (each && each->currentState == State::Free) each->Init(State::Unlocked);
}

/// The stock also changes without a purchase here, for example when a reward arrives.
void BoosterPanelHandler::onUpdate(float) {
    for (const auto& each : cards) each->refresh();
}

void BoosterPanelHandler::BuyBooster(int index) {
    BoosterContentSetter& bought = card(index);
    // Both lookups are checked, so a wrong index, even a negative one, throws before anything is
    // spent.
    const int diamonds = prices.at(size_t(index));
    if (bought.currentState != BoosterContentSetter::BoosterContState::Unlocked) return;
    // Exactly the price is enough: 20 diamonds buy a booster for 20 and leave none.
    if (MyDB::GetRewardData(RewardType::Diamond) < diamonds)
        return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
    // Both amounts are changes to the stock, here for example -20 diamonds and +3 boosters. They
    // share a transaction so that the payment and the goods are stored together.
    SPrefs::transaction([&] {
        MyDB::SaveRewardData(RewardType::Diamond, -diamonds);
        MyDB::SaveRewardData(bought.booster, HowMuchUserGet);
    });
    refreshBoosterToggles();
    SoundManager::PlayGameplayAudios(SoundManager::BoosterTap);
    // This comes last because the purchase is already stored and doesn't depend on the display.
    guard("showing spent diamonds",
          [&] { service<RewardShow>().showSpent(RewardType::Diamond, bought.BuyBtn->object()); });
}

void BoosterPanelHandler::BuyBoosterFree(int index) {
    BoosterContentSetter& taken = card(index);
    if (taken.currentState != BoosterContentSetter::BoosterContState::Free) return;
    // The gift is added to the stock: a player with 2 ends up with 5, while one with 3 stays at 3.
    if (MyDB::GetRewardData(taken.booster) < HowMuchUserGet) MyDB::SaveRewardData(taken.booster, HowMuchUserGet);
    // Happens even if nothing was given. Otherwise refresh() would leave the card free, and it
    // could be taken again.
    taken.Init(BoosterContentSetter::BoosterContState::Unlocked);
}

/// A locked booster is explained in a bubble, because its card says when it unlocks.
void BoosterPanelHandler::ShowInfo(int index) {
    const BoosterContentSetter& asked = card(index);
    const std::string& description = service<RewardCatalogue>().GetRewardDescription(asked.booster);
    SoundManager::PlayGameplayAudios(SoundManager::SMALL_POPUP_IN);
    if (asked.currentState == BoosterContentSetter::BoosterContState::Locked)
        return showRewardInfo(asked.iconImg->object(), {.text = description});
    // The back is filled in before the card is told to turn. The name was already translated by
    // refresh(), but the description still has to be.
    const Object& back = *asked.object().need<FlippingCard>().InfoCard;
    back.need("Name").need<Text>().text = asked.name->text;
    back.need("Words").need<Text>().text = GetLocalizedString(description);
    asked.object().need<FlippingCard>().OnInfoClick();
}

// ---- the tutorial

void BoosterPanelHandler::EnableFreeButton(int index) {
    card(index).Init(BoosterContentSetter::BoosterContState::Free);
}

Button* BoosterPanelHandler::GetFreeButtonTransform(int index) const { return card(index).FreeBtn.get(); }

Button* BoosterPanelHandler::GetCloseButton() const {
    // A button set in the markup wins over the one found in the surrounding popup. The result is
    // null if there is neither, so callers have to check.
    if (closeButton) return closeButton.get();
    const auto* popup = object().getInParents<PopOpenCloseAnim>();
    return popup ? popup->object().getInChildren<PopupCloseButton>(true) : nullptr;
}

void BoosterPanelHandler::ScrollToBooster() {
    // Finds the first free card; without one, the list stays where it is.
    const auto free = std::ranges::find(cards, BoosterContentSetter::BoosterContState::Free,
                                        [](const auto& each) { return each->currentState; });
    if (free != cards.end()) scrollRect->reveal((*free)->object());
}

}  // namespace vantorel
