// Tests the race for the most bonus rounds on two devices of one player that are both open.
#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/store/my_db.h"
#include "events/framework/calendar.h"
#include "events/framework/my_events_initializer.h"
#include "events/rivals/bonus_level.h"
#include "social/data/own_progress_listener.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

using Rounds = BonusLevelStaticVariables;

struct Racer : SocialDevice {
    BonusLevel* race;

    // Each Racer is a device of the same player, Ann, so two of them share one result in the race.
    explicit Racer(SocialTest& test) : SocialDevice(test, "Ann") {
        state<GameCalendar>().load("calendar");
        StaticGameVariables::setAllLevelCompleted(true);
        race = &state<StartChecks>().add<BonusLevel>();
        state<OwnProgressListener>().follow();
        itIs("2026-12-29");
    }
    // use() has to come first, because the clock and state<> name no device and reach the one in
    // use.
    void itIs(const char* date) {
        use();
        engine::game().clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
    }
};

struct BonusRounds : SocialTest {
    // Sets the count of rounds as a total, not as an addition, and steps once so that the other
    // device can learn of it.
    void reach(Racer& racer, int rounds) {
        racer.use();
        Rounds::SetCurrentLevel(rounds);
        UserManager::UpdatedUserIfRequire();
        steps(1);
    }
};

TEST_F(BonusRounds, TwoOpenDevicesCountTogetherAndPayOnce) {
    Racer phone(*this), tablet(*this);
    reach(phone, 1);
    phone.race->Activate();
    reach(phone, 900);
    tablet.use();
    // The tablet has played nothing itself: the 900 came from the phone.
    EXPECT_EQ(Rounds::GetCurrentScore(), 900);
    reach(tablet, 901);
    phone.use();
    EXPECT_EQ(phone.race->Update()->player().ReachScore, 901);

    // Each device has its own clock, so both must be moved past the end of the race.
    for (Racer* device : {&phone, &tablet}) device->itIs("2027-01-05");
    EXPECT_TRUE(tablet.race->HasClaimAvailable());
    phone.use();
    EXPECT_TRUE(phone.race->collect({}));
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 2000);
    steps(1);
    tablet.use();
    // The phone's payout must also use up the claim on the tablet.
    EXPECT_FALSE(tablet.race->HasClaimAvailable());
    EXPECT_FALSE(tablet.race->canStart()) << "no round was won since";
}

}  // namespace
