/*
 * Sells a booster for diamonds and, on closing, flies whatever was bought to the level's booster
 * buttons. OpenOffer records the stock of both boosters, BuyBooster changes only the stored
 * amounts, and CloseOffer compares the two to find what to animate. OpenOffer also takes holds on
 * the game clock and the coin balance, which CloseOffer drops again.
 */
#include "rewards/popups/out_of_booster_script.h"

#include "core/store/my_db.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "levelplay/boosters/booster_play_area_move_animation.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"

namespace vantorel {

DEFINE_COMPONENT(OutOfBoosterScript)

void OutOfBoosterScript::OpenOffer(RewardType booster) {
    game().clock.holds.take(*this);
    currentTypeSelected = booster;
    // Both stocks are recorded, whichever booster is offered, because CloseOffer looks for a gain
    // in either.
    for (RewardType type : {RewardType::MagicBooster, RewardType::InstaServe})
        stockBefore_[type] = MyDB::GetRewardData(type);
    boosterImg->picture = service<RewardCatalogue>().GetRewardSprite(booster);
    boosterDefinationTxt->text =
        GetLocalizedString(booster == RewardType::InstaServe ? translatable("Serve single Customer's Order")
                                                             : translatable("Serve all Customer's Full Order"));
    priceText->text = std::to_string(boosterPrice);
    state<BalancesInView>().coins.take(*this);
    OpenPanel();
}

void OutOfBoosterScript::BuyBooster() {
    if (!isPopupOn) return;
    // A balance equal to the price is enough: 33 diamonds buy one booster and leave 0, while 32
    // open the shortage popup.
    if (MyDB::GetRewardData(RewardType::Diamond) < boosterPrice)
        return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
    MyDB::SaveRewardData(currentTypeSelected, 1);
    MyDB::SaveRewardData(RewardType::Diamond, -boosterPrice);
    service<RewardShow>().showSpent(RewardType::Diamond, *buyButton);
}

void OutOfBoosterScript::CloseOffer() {
    if (!isPopupOn) return;
    ClosePanel();
    state<BalancesInView>().coins.drop(*this);
    game().clock.holds.drop(*this);

    std::vector<MoveItemDataFormat> bought;
    for (const auto& [type, before] : stockBefore_) {
        // Two purchases from a stock of 0 give 2 - 0 = 2, so one picture flies with the text 2.
        const int more = MyDB::GetRewardData(type) - before;
        const auto& button =
            type == RewardType::MagicBooster ? endPossForMagicBoosterAnim : endPossForInstaServeBoosterAnim;
        if (more > 0)
            bought.push_back({button, service<RewardCatalogue>().GetRewardSprite(type), std::to_string(more)});
    }
    if (!bought.empty()) BoosterPlayAreaMoveAnimation::instance->GoToPosition({}, bought);
}

}  // namespace vantorel
