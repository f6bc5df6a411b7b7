#include "rewards/start.h"

#include "core/service.h"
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

}  // namespace

void startRewards() { provide<RewardPresenter>(std::make_unique<Presenter>()); }

}  // namespace vantorel
