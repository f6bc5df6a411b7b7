#include "progression/extra_chance/extra_chance_bundles.h"

#include "core/store/my_db.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

using ExtraChanceBundles = GameTest;

TEST_F(ExtraChanceBundles, ArriveInFullAndShowOnlyTheMinutesThatTheTimersHaveRoomFor) {
    const auto minutesOf = [](const std::vector<RewardDataType>& contents) {
        return contents.size() < 2 ? 0 : contents.back().Amount;
    };
    ASSERT_EQ(allExtraChanceBundles().size(), 9u);
    for (const ExtraChanceBundle& bundle : allExtraChanceBundles())
        EXPECT_EQ(contentsNow(bundle).back().Amount, bundle.extraChanceDatas.back().Amount) << bundle.product;

    ExtraChanceBundle bundle;
    bundle.extraChanceDatas = {{RewardType::ExtraChanceTime, 5}, {RewardType::InfiniteHeartTime, 60}};
    const std::string timer = MyDB::TimerOf(RewardType::InfiniteHeartTime);
    for (const int expected : {60, 40, 0}) {
        const std::vector<RewardDataType> contents = contentsNow(bundle);
        EXPECT_EQ(minutesOf(contents), expected);
        const Span before = MyDB::TimeLeft(timer);
        for (const RewardDataType& reward : contents) MyDB::SaveRewardData(reward.rewardType, reward.Amount);
        EXPECT_EQ((MyDB::TimeLeft(timer) - before).totalMinutes(), expected);
    }
    steps(90);
    EXPECT_EQ(minutesOf(contentsNow(bundle)), 1);
}

}  // namespace
}  // namespace vantorel
