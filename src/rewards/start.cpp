/*
 * Connects the rewards module to the interfaces that other modules call. Presenter, Offer and Show
 * are thin adapters that pass requests on to claim, the booster popup, the reward boxes and the
 * side balances. startRewards hands them to the service registry, so it has to run before anything
 * asks for these services; OutOfBoosterScript, for one, uses both RewardCatalogue and RewardShow.
 */
#include "rewards/start.h"

#include "core/service.h"
#include "levelplay/serving/serve_boosters.h"
#include "rewards/arrival_gifts/update_checker.h"
#include "rewards/arrival_gifts/welcome_back_panel.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/catalogue/reward_sprites_data.h"
#include "rewards/claim.h"
#include "rewards/popups/out_of_booster_script.h"
#include "rewards/script_commands.h"
#include "ui/reward_presenter.h"

namespace vantorel {
namespace {

// Turns a single reward into a claim without a box, with its receipt as a list of one. The unnamed
// string parameter is ignored.
struct Presenter : RewardPresenter {
    void GenerateSpecificReward(const RewardDataType& reward, const std::string& header, const std::string&,
                                const std::string& receipt, const ClaimMark& mark,
                                std::function<void()> collected) override {
        claim({.header = header, .box = RewardBoxType::None, .receipts = {receipt}}, {reward}, mark)
            ->listen(std::move(collected));
    }
};

// The instance is tested on each call, and the request is dropped if the popup doesn't exist at
// that moment.
struct Offer : OutOfBooster {
    void OpenPanel(RewardType booster) override {
        if (OutOfBoosterScript::instance) OutOfBoosterScript::instance->OpenOffer(booster);
    }
};

/// Shows nothing while the boxes or the side balances don't exist. The rewards are stored either way.
struct Show : RewardShow {
    void show(std::shared_ptr<Payout> payout) override {
        if (RewardBoxes::instance) RewardBoxes::instance->Show(std::move(payout));
    }
    // OutOfBoosterScript calls this after a purchase, with its buy button as the object.
    void showSpent(RewardType type, Object& bought) override {
        if (SideDiamondCoinPanel::instance) SideDiamondCoinPanel::instance->moveSpent(type, bought);
    }
};

}  // namespace

void startRewards() {
    provide<RewardPresenter>(std::make_unique<Presenter>());
    provide<RewardCatalogue>(std::make_unique<RewardSpritesData>());
    provide<RewardShow>(std::make_unique<Show>());
    provide<OutOfBooster>(std::make_unique<Offer>());
    UpdateCheckFirst::start();
    WelcomeBackPanel::start();
    addRewardCommands();
}

}  // namespace vantorel
