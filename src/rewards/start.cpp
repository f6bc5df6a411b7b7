#include "rewards/start.h"

#include "core/service.h"
#include "engine/script/script.h"
#include "levelplay/serving/serve_boosters.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/catalogue/reward_sprites_data.h"
#include "rewards/claim.h"
#include "rewards/popups/out_of_booster_script.h"
#include "rewards/popups/truck_complete_new_script.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/popups/common_panel_handler.h"
#include "ui/reward_presenter.h"

namespace vantorel {
namespace {

struct Presenter : RewardPresenter {
    void GenerateSpecificReward(const RewardDataType& reward, const std::string& header, const std::string&,
                                const ClaimMark& mark, std::function<void()> collected) override {
        claim({.header = header, .box = RewardBoxType::None}, {reward}, mark)->listen(std::move(collected));
    }
};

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
    void showSpent(RewardType type, Object& bought) override {
        if (SideDiamondCoinPanel::instance) SideDiamondCoinPanel::instance->MoveSpent(type, bought);
    }
};

std::vector<RewardDataType> rewardsIn(const Arguments& arguments, size_t from) {
    std::vector<RewardDataType> rewards;
    for (size_t i = from; i < arguments.all.size(); i += 2)
        rewards.push_back({fromData<RewardType>(Data(arguments.all[i])), int(arguments.number(i + 1, "an amount"))});
    return rewards;
}

}  // namespace

void startRewards() {
    provide<RewardPresenter>(std::make_unique<Presenter>());
    provide<RewardCatalogue>(std::make_unique<RewardSpritesData>());
    provide<RewardShow>(std::make_unique<Show>());
    provide<OutOfBooster>(std::make_unique<Offer>());

    auto& commands = state<ScriptCommands>().commands;
    commands["claim"] = [](const Arguments& arguments) {  // claim Common "A gift" Coin 50 Diamond 2
        claim({.header = arguments.at(2, "a header"),
               .box = fromData<RewardBoxType>(Data(arguments.at(1, "a kind of box")))},
              rewardsIn(arguments, 3), NoMark);
    };
    commands["info"] = [](const Arguments& arguments) {  // info Hud/Play "Play a level" Coin 50
        CommonPanelHandler::instance->MessageRewardInfoPopup->OnShowPopUpInformation(
            scriptObject(arguments.at(1, "what to explain")),
            {.text = arguments.at(2, "words"), .rewards = rewardsIn(arguments, 3)});
    };
    commands["truck_gifts"] = [](const Arguments& arguments) {  // truck_gifts Coin 500 Diamond 10
        TruckCompleteNewScript::instance->Open(claimWithoutShowing({}, rewardsIn(arguments, 1), NoMark), {});
    };
    commands["fly"] = [](const Arguments& arguments) {  // fly Hud/Play Coin 50
        claim({.flyFrom = &scriptObject(arguments.at(1, "where from"))}, rewardsIn(arguments, 2), NoMark);
    };
}

}  // namespace vantorel
