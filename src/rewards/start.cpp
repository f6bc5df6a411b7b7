#include "rewards/start.h"

#include "core/service.h"
#include "engine/play/script.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/catalogue/reward_sprites_data.h"
#include "rewards/claim.h"
#include "ui/reward_presenter.h"

namespace vantorel {
namespace {

struct Presenter : RewardPresenter {
    void GenerateSpecificReward(const RewardDataType& reward, const std::string& header, const std::string&,
                                std::function<void()> collected) override {
        claim({.header = header, .box = RewardBoxType::None}, {reward})->listen(std::move(collected));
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

/// claim Common "A gift" Coin 50 Diamond 2
void claimByScript(const Words& words) {
    RewardSource source{.header = words.at(2, "a header"),
                        .box = fromData<RewardBoxType>(Data(words.at(1, "a kind of box")))};
    std::vector<RewardDataType> rewards;
    for (size_t i = 3; i < words.all.size(); i += 2)
        rewards.push_back({fromData<RewardType>(Data(words.all[i])), int(words.number(i + 1, "an amount"))});
    claim(source, rewards);
}

}  // namespace

void startRewards() {
    provide<RewardPresenter>(std::make_unique<Presenter>());
    provide<RewardCatalogue>(std::make_unique<RewardSpritesData>());
    provide<RewardShow>(std::make_unique<Show>());
    state<Vocabulary>().commands["claim"] = claimByScript;
}

}  // namespace vantorel
