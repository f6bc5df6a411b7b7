/*
 * Checks how the mystery box gathers keys, pays its rewards, takes over downloaded reward lists
 * and decides when to offer itself. The fixture installs a fresh database before it starts the
 * box, and replaces the analytics service with one that records events. Wins go through the
 * `LevelWon` steps, limited to the box's own place, so no other step of a win touches the
 * balances. Keys, rewards and availability are then read through the static functions of the box.
 */
#include "progression/mystery_box/mystery_box_static_data.h"

#include "core/services/analytics_service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"
#include "support/game_test.h"

using namespace vantorel;
using MysteryBox = MysteryBoxStaticData;

namespace {

struct Analytics : AnalyticsService {
    explicit Analytics(std::vector<std::string>& events) : sent(events) {}
    void GameEventsEvent(const std::string& header, AnalyticsParameters event) override {
        sent.push_back(header + event.toJson());
    }
    // Refers to the fixture's vector, because the service itself is handed over to `provide` and
    // the test still has to read the events.
    std::vector<std::string>& sent;
};

struct MysteryBoxTest : GameTest {
    MysteryBoxTest() {
        MyDB::installWhenFresh();
        MysteryBox::start();
        world().scene().add("Player").add<AlwaysAliveScript>();
        provide<AnalyticsService>(std::make_unique<Analytics>(sent));
        // 34 is the first highest level at which keys count, so a test that needs an earlier state
        // must lower it.
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 34);
    }
    void win(bool hasKey) {
        const WonLevel won{3, 34, 1, hasKey, 0, 0, false, false, false, play};
        // The same place as start and end runs the box's step alone.
        state<LevelWon>().run(LevelWonPlace::MysteryBox, LevelWonPlace::MysteryBox, won);
    }
    GameController play;
    std::vector<std::string> sent;
};

}  // namespace

TEST_F(MysteryBoxTest, TakesTheKeysFromLevel34On) {
    // The won level is 34 in this test throughout. What decides is the stored highest level, so
    // with 33 the key is ignored.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 33);
    win(true);
    EXPECT_EQ(MysteryBox::GetKeyCount(), 0);

    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 34);
    win(false);
    EXPECT_EQ(MysteryBox::GetKeyCount(), 0);
    // The box holds three keys: the fourth win leaves the count at 3.
    for (int keys : {1, 2, 3, 3}) {
        win(true);
        EXPECT_EQ(MysteryBox::GetKeyCount(), keys);
    }
    ASSERT_EQ(sent.size(), 1u);  // when the first key went in
    EXPECT_NE(sent[0].find("Mystery Box"), std::string::npos);
}

TEST_F(MysteryBoxTest, PaysOneRandomAndAllFixedRewardsAndIsEmptyAgain) {
    // These keys serve the first round only. The other rounds pay out with a count of 0, so
    // `GiveReward` does not ask for keys itself.
    for (int i = 0; i < 3; i++) win(true);
    std::set<RewardType> seen;
    for (int i = 0; i < 60; i++) {
        // Taken anew in each round, since the rewards add up over the 60 rounds.
        std::map<RewardType, int> before;
        for (const RewardDataType& reward : MysteryBox::RandomRewardList())
            before[reward.rewardType] = MyDB::GetRewardData(reward.rewardType);
        const int coins = MyDB::GetRewardData(RewardType::Coin);
        MysteryBox::GiveReward();
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins + 150);
        EXPECT_EQ(MysteryBox::GetKeyCount(), 0);
        int more = 0;
        for (const RewardDataType& reward : MysteryBox::RandomRewardList())
            if (MyDB::GetRewardData(reward.rewardType) > before[reward.rewardType])
                more++, seen.insert(reward.rewardType);
        // At most one and not exactly one, because a draw of unlimited lives raises no balance.
        EXPECT_LE(more, 1);
    }
    // Eight random rewards less the one without a balance leave seven, and 60 draws have to hit
    // each of them.
    EXPECT_GE(seen.size(), 7u);  // unlimited lives have no balance
    const std::string text = MysteryBox::textInPanel();
    EXPECT_NE(text.find('3'), std::string::npos) << text;
}

TEST_F(MysteryBoxTest, DownloadedRewardsReplaceTheBuiltInOnes) {
    const auto supply = [](const char* rows) {
        state<ABTestingEventsManager>().supply("MysteryBox", Data::fromJson(rows));
    };
    // This table changes neither list: there are still eight random rewards, and the fixed coins
    // stay at 150 although the second row offers 9.
    supply(R"([{"Rank":1,"RewardType":"Spoon","RewardAmount":0},{"Rank":3,"RewardType":"Coin","RewardAmount":9}])");
    EXPECT_EQ(MysteryBox::RandomRewardList().size(), 8u);
    EXPECT_EQ(MysteryBox::FixedRewardList().at(0).Amount, 150);
    // Here both rows are taken over: rank 1 becomes the random reward and rank 2 the fixed one.
    supply(R"([{"Rank":1,"RewardType":"Diamond","RewardAmount":7},{"Rank":2,"RewardType":"Coin","RewardAmount":9}])");
    EXPECT_EQ(MysteryBox::RandomRewardList().at(0).Amount, 7);
    EXPECT_EQ(MysteryBox::FixedRewardList().at(0).Amount, 9);
}

TEST_F(MysteryBoxTest, OffersItselfAfterMoreThanOneLevelUntilItHasBeenSeen) {
    const auto playLevels = [](int count) {
        while (count-- > 0) levelEvents().raise({.kind = LevelEvent::Started});
    };
    playLevels(2);
    // Two levels have been played, but the box has no keys yet.
    EXPECT_FALSE(MysteryBox::CheckMysteryBoxAvailability());
    for (int i = 0; i < 3; i++) win(true);
    EXPECT_TRUE(MysteryBox::CheckMysteryBoxAvailability());
    // A positive answer uses up the offer, so asking twice gives true and then false. After that,
    // the count of levels starts again, and one more level is too few.
    EXPECT_FALSE(MysteryBox::CheckMysteryBoxAvailability());
    playLevels(1);
    EXPECT_FALSE(MysteryBox::CheckMysteryBoxAvailability());
    playLevels(1);
    // Two levels have passed since the last offer, which would be enough again, but opening the
    // box ends the offers.
    MysteryBox::noteOpened();
    EXPECT_FALSE(MysteryBox::CheckMysteryBoxAvailability());
}
