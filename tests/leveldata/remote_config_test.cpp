/*
 * Feeds made-up documents to the remote configuration and checks which values it takes over,
 * announces and keeps for a later run. A scripted database stands in for the real one and answers
 * a read at once, so a test can look at the controller right after a fetch. Further tests cover
 * how a fetch or the server's time sets the game's clock, and what the whole game receives from
 * its embedded store at boot.
 */
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/time/server_time_check_controller.h"
#include "engine/scene/world.h"
#include "leveldata/remote/remote_config_controller.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

/// A server that answers every read with `fields`, or fails while they are null.
struct Server : Documents {
    // Null stands for a failing server, so the fetch of the JSON text "null" is a failed one,
    // while "{}" is a success without any values.
    Data fields;
    void actAs(const Credentials&) override {}
    Listening listen(const Query&, OnSnapshot) override { return {}; }
    void sendFind(const Query&, FoundAll) override {}
    void sendCommit(Batch, std::vector<Document>, Done) override {}
    // Calls back before it returns, which spares the tests from stepping the game.
    void sendGet(const std::vector<DocumentPath>& paths, FoundAll found) override {
        found(fields.isNull() ? Reply{Reply::Error::Failed, "no answer"} : Reply{}, {{paths.front(), fields}});
    }
};

struct RemoteConfig : GameTest {
    RemoteConfig() {
        auto made = std::make_unique<Server>();
        // The pointer is taken before the ownership moves to the game's state, and is valid for as
        // long as that keeps this database.
        server = made.get();
        state<FirebaseCommonInitilizer>().db = std::move(made);
        config.onInterstitialSeconds.listen([this](float seconds) { gaps.push_back(seconds); });
        config.onFetched.listen([this] { ++fetches; });
    }
    void fetch(const char* json) {
        server->fields = Data::fromJson(json);
        config.FetchDataAsync();
    }

    Server* server;
    RemoteConfigController& config = state<RemoteConfigController>();
    std::vector<float> gaps;
    int fetches = 0;
};

}  // namespace

TEST_F(RemoteConfig, ABadValueSkipsOnlyItsKey) {
    // The text "perhaps" and the list can't be converted, so their settings keep the defaults of
    // true and 1. The texts "false" and "2.5" and the number 0 can, and are applied.
    fetch(R"({"appopendisplay": "perhaps", "appopenonstart": true, "bannerdisplay": "false", "interstitial_sec": [],
              "unknown": 1, "videoballoondisplay": 0, "videoballoontime": "2.5"})");
    EXPECT_TRUE(config.IsInitlized);
    EXPECT_EQ(fetches, 1);
    EXPECT_TRUE(config.IsAppOpenAdDisplay_Value);
    EXPECT_EQ(config.interstitial_sec_Value, 1);
    EXPECT_TRUE(config.IsAppOpenAdDisplayStart_Value);
    EXPECT_FALSE(config.IsBannerAdDisplay_Value);
    EXPECT_FALSE(config.AdBubble_Value);
    EXPECT_EQ(config.AdBubbleTime_Value, 2.5f);
}

TEST_F(RemoteConfig, ThePacingGetsOnlyADeliveredGapThatIsLongEnough) {
    fetch("{}");
    EXPECT_TRUE(config.IsInitlized);
    fetch(R"({"interstitial_sec": 0.05})");
    EXPECT_EQ(config.interstitial_sec_Value, .05f);
    fetch(R"({"interstitial_sec": 30})");
    // The missing gap and the one of 0.05 seconds are not announced, although the latter is
    // stored.
    EXPECT_EQ(gaps, std::vector{30.f});
    EXPECT_EQ(fetches, 3);
}

TEST_F(RemoteConfig, AFailedFetchAppliesTheValuesOfAnEarlierRun) {
    fetch(R"({"bannerdisplay": false})");
    // A second controller has none of the first one's values in memory, so the false below must
    // come from what was saved.
    RemoteConfigController nextRun;
    server->fields = {};
    nextRun.FetchDataAsync();
    EXPECT_TRUE(nextRun.IsInitlized);
    EXPECT_FALSE(nextRun.IsBannerAdDisplay_Value);
}

TEST_F(RemoteConfig, OnlyTheFirstSuccessfulFetchSeedsTheClock) {
    platform().automaticTime = false;
    world().kept().add("Clock").add<ServerTimeCheckController>();
    steps(.1);
    // Moves the device's clock by an hour and tells whether the game's time went along. Each call
    // therefore shifts the clock for the lines after it.
    const auto followsTheDevice = [this] {
        game.clock.utc = game.clock.utc + Span::seconds(3600);
        return GameUtilities::Now() == game.clock.utc;
    };
    fetch("null");
    EXPECT_TRUE(followsTheDevice());
    fetch("{}");
    const Date seeded = GameUtilities::Now();
    EXPECT_FALSE(followsTheDevice());
    fetch("{}");
    // The device's clock has moved by an hour since the seeding, so seeding again would show here.
    EXPECT_EQ(GameUtilities::Now(), seeded);
}

TEST_F(WholeGameTest, TheEmbeddedStoreDeliversTheShippedRemoteValues) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    EXPECT_TRUE(state<RemoteConfigController>().IsInitlized);
    EXPECT_EQ(state<RemoteConfigController>().interstitial_sec_Value, 600);
}

TEST_F(GameTest, TheServersTimeReplacesASeededOne) {
    state<Identity>().start("key");
    platform().automaticTime = false;
    auto& clock = world().kept().add("Clock").add<ServerTimeCheckController>();
    // Seeded with a year other than the device's, so the last check can only pass once the
    // server's time has replaced it.
    clock.seed(Date::of(2030, 1, 1));
    state<FirebaseCommonInitilizer>().InitializeFirebase();
    steps(1);
    EXPECT_EQ(GameUtilities::Now().year(), game.clock.utc.year());
}
