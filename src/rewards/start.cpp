#include "rewards/start.h"

#include "core/service.h"
#include "engine/play/script.h"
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
                                std::function<void()> collected) override {
        claim({.header = header, .box = RewardBoxType::None}, {reward})->listen(std::move(collected));
    }
};

struct Offer : OutOfBooster {
    void OpenPanel(RewardType booster) override {
        if (OutOfBoosterScript::instance) OutOfBoosterScript::instance->OpenOffer(booster);
    }
};

/// Where there is nothing to show them with, they are just there.
struct Show : RewardShow {
    void show(std::shared_ptr<Payout> payout) override {
        if (RewardBoxes::instance) RewardBoxes::instance->Show(std::move(payout));
    }
    void showSpent(RewardType type, Object& bought) override {
        if (SideDiamondCoinPanel::instance) SideDiamondCoinPanel::instance->MoveSpent(type, bought);
    }
};

std::vector<RewardDataType> rewardsIn(const Words& words, size_t from) {
    std::vector<RewardDataType> rewards;
    for (size_t i = from; i < words.all.size(); i += 2)
        rewards.push_back({fromData<RewardType>(Data(words.all[i])), int(words.number(i + 1, "an amount"))});
    return rewards;
}

}  // namespace

void startRewards() {
    provide<RewardPresenter>(std::make_unique<Presenter>());
    provide<RewardCatalogue>(std::make_unique<RewardSpritesData>());
    provide<RewardShow>(std::make_unique<Show>());
    provide<OutOfBooster>(std::make_unique<Offer>());

    auto& commands = state<Vocabulary>().commands;
    commands["claim"] = [](const Words& words) {  // claim Common "A gift" Coin 50 Diamond 2
        claim({.header = words.at(2, "a header"), .box = fromData<RewardBoxType>(Data(words.at(1, "a kind of box")))},
              rewardsIn(words, 3));
    };
    commands["info"] = [](const Words& words) {  // info Hud/Play "Play a level" Coin 50
        CommonPanelHandler::instance->MessageRewardInfoPopup->OnShowPopUpInformation(
            scriptObject(words.at(1, "what to explain")),
            {.text = words.at(2, "words"), .rewards = rewardsIn(words, 3)});
    };
    commands["truck_gifts"] = [](const Words& words) {  // truck_gifts Coin 500 Diamond 10
        const auto gifts = rewardsIn(words, 1);
        for (const RewardDataType& gift : gifts) MyDB::SaveRewardData(gift.rewardType, gift.Amount);
        TruckCompleteNewScript::instance->Open(std::make_shared<Payout>(RewardSource{}, gifts, true), {});
    };
    commands["fly"] = [](const Words& words) {  // fly Hud/Play Coin 50
        claim({.flyFrom = &scriptObject(words.at(1, "where from"))}, rewardsIn(words, 2));
    };
}

}  // namespace vantorel
