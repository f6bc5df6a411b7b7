/*
 * Connects the season passes to the rest of the game through callbacks. Won levels add stars, the
 * store gets one entry for each pass, and the map and the lives offer can open a pass.
 * startSeasonPass() registers all of this, and the work happens later, when a callback runs. Most
 * callbacks look the passes up again each time, but a store entry holds on to its own controller,
 * which therefore has to live as long as the entry does.
 */
#include "events/seasonpass/start_season_pass.h"

#include "core/services/purchase_cart.h"
#include "core/services/purchases.h"
#include "core/session/static_game_variables.h"
#include "core/store/my_db.h"
#include "events/framework/event_strip.h"
#include "events/seasonpass/season_pass_collection_summary_view.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_keys.h"
#include "events/seasonpass/season_pass_screens.h"
#include "events/seasonpass/season_pass_ui_panel.h"
#include "progression/ending/level_won.h"
#include "progression/lives/season_pass_offer.h"
#include "records/chat/chat_payloads.h"
#include "rewards/tickets/event_tickets.h"
#include "social/data/social_signals.h"
#include "social/teams/season_pass_gifts.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/popups/get_popup.h"

namespace vantorel {
namespace {

SeasonPassControllerHandler& passes() { return state<SeasonPassControllerHandler>(); }

// The ticket flag is only ever raised here. A win for which addStar() returns false leaves it as
// it was.
void countStars() {
    state<LevelWon>().add(LevelWonPlace::SeasonPass, [](const WonLevel&) {
        if (passes().addStar()) state<EventTickets>().hasContainsCookPassRewards = true;
    });
    // This only draws the star. The counting is done by addStar() in the callback above.
    state<EventStrip>().add(EventStripPlace::SeasonPass, [](Object& strip, const WonLevel& won) {
        if (won.isOrdinary() && passes().countsStars()) showInStrip(strip, {RewardType::CookPassStar, 1});
    });
}

/// Opens the paid track, shows in a cart what came with it, and then celebrates in the pass.
std::vector<RewardDataType> grant(SeasonPassController& pass) {
    const std::vector<RewardDataType> rewards = passes().grant(pass);
    ChatHandler::SendCookPassMessage(RewardType::Coin, PassGift::MostCoins);
    // A copy, because the lives are added for the cart alone and must not appear in the returned
    // rewards. With a passPurchaseMaxLifeCount of 8 the cart gets an extra NormalHeart entry of 8,
    // and with 0 it gets none.
    std::vector<RewardDataType> shown = rewards;
    if (const int lives = pass.data.passPurchaseMaxLifeCount) shown.push_back({RewardType::NormalHeart, lives});
    // Captures the controller and none of the local lists, since the callback may run after they
    // are gone. Without a pass popup it skips the celebration, and the rewards have been granted
    // by then.
    service<PurchaseCart>().show(shown, [&pass] {
        if (!hasPopup<SeasonPassUIPanel>()) return;
        openSeasonPass(pass);
        getPopup<SeasonPassUIPanel>().OnPlayPassClaimAnimations();
    });
    return rewards;
}

void sell() {
    for (const auto& each : passes().GetAllController()) {
        // Refers to the controller itself and not to the loop variable, which is gone by the time
        // the store calls these lambdas.
        SeasonPassController& pass = *each;
        state<Purchases>().add(pass.data.product, {.grant = [&pass](const Purchase&) { return grant(pass); },
                                                   .isOwned = [&pass] { return pass.IsSeasonPassPurchased(); }});
    }
}

struct LivesOffer : SeasonPassOffer {
    bool isOffered() const override { return mainPass().CanPurchaseSeasonPass(); }
    void open() override { openSeasonPassPurchase(mainPass()); }
};

void advertise() {
    provide<SeasonPassOffer>(std::make_unique<LivesOffer>());
    // Null stands for no panel to open. The popup is fetched only after hasPopup() has confirmed
    // it.
    const auto panelIf = [](bool wanted) -> IBasePanelOpenConditionInterface* {
        return wanted && hasPopup<SeasonPassUIPanel>() ? &getPopup<SeasonPassUIPanel>() : nullptr;
    };
    state<AutoOpenOffers>().add(
        AutoOpenOfferType::COOK_PASS,
        {.wanted = [panelIf] { return panelIf(mainPass().HasClaimAvailableOnClose()); },
         .afterLoss =
             [panelIf] { return panelIf(!mainPass().IsSeasonPassPurchased() && mainPass().IsAnyRewardClaimable()); }});

    // The first match in the handler's order wins, so with two bought and active passes the button
    // leads to the earlier one.
    const auto bought = []() -> SeasonPassController* {
        for (const auto& pass : passes().GetAllController())
            if (pass->IsSeasonPassPurchased() && pass->IsSeasonPassPeriodActive()) return pass.get();
        return nullptr;
    };
    state<LevelPanelPromos>().add(LevelPanelButtonType::COOK_PASS,
                                  {.isAvailable = [bought] { return bought() != nullptr; },
                                   .open =
                                       [bought] {
                                           // Looked up again on the press, because the period of
                                           // the pass may have ended since the button appeared. In
                                           // that case the press does nothing.
                                           if (SeasonPassController* pass = bought()) openSeasonPass(*pass);
                                       }});
    // What the player already owns comes before any offer.
    state<ArrivalPanels>().addPopup<SeasonPassCollectionSummaryView>(ArrivalPlace::HarvestNotice,
                                                                     [] { return !passes().summaries.empty(); });
}

}  // namespace

void startSeasonPass() {
    countStars();
    sell();
    advertise();
    passes().applyLifeLimit();  // before lives refill for the first time
    state<SocialSignals>().playerChanged.listen([](const std::string&, const std::string&) {
        for (const auto& pass : passes().GetAllController()) pass->changePlayer();
    });
    MyDB::wasReset().listen(passes(), [] {
        state<StaticGameVariables>().IsSeasonPassOnGoing.clear();
        passes().applyLifeLimit();
    });
}

}  // namespace vantorel
