// Combines the progress of two devices, in both directions.
#include "core/game_utilities.h"
#include "core/online/document_connection.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/time/server_time_check_controller.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/daily_reward/daily_reward_initilizer.h"
#include "engine/scene/world.h"
#include "records/documents/document_paths.h"
#include "records/players/published_field.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/own_progress_listener.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

// One key of the save, with its value on either device and the value that both must end up with.
// An empty value means that the key isn't saved, or must be gone after the merge.
struct Values {
    const char* key;  // in the save
    Data phone, tablet, both;
};

// This month is bought six days before DayOfVip, yet it has to win from both sides, so the later
// purchase alone doesn't decide. The winner's text is kept whole: its reward date stays December
// 24, although the other one has December 26.
const char* const MonthOfVip =
    R"({"OfferType":"Monthly","VIPOfferPurchaseDay":"12/20/2026 00:00:00","lastDailyRewardCollectedDayTime":"12/24/2026 10:00:00"})";
const char* const DayOfVip =
    R"({"OfferType":"Daily","VIPOfferPurchaseDay":"12/26/2026 00:00:00","lastDailyRewardCollectedDayTime":"12/26/2026 00:00:00"})";

// All rows are saved together and merged once, so a key can be judged with its neighbours. The
// main pass has one season: 12 keys beat 10, and a$c with b$c gives a$b$c. The gem pass is in a
// later season on the tablet, so its 2 keys replace the phone's 40, which move to the keys ending
// in SeasonBefore. In the same way, crate 8 keeps its own 5 dishes and doesn't take the 70 of
// crate 2.
const Values Owned[] = {
    {"vipOfferPlayerDataKeyNew", MonthOfVip, DayOfVip, MonthOfVip},
    {"CardFound", 3, 5, 5},

    // The main pass is in the same season on both devices, and the gem pass in two.
    {"seasonPassActiveIDZQSP", "ZQSP#01/01/2027 00:00:00#", "ZQSP#01/01/2027 00:00:00#", "ZQSP#01/01/2027 00:00:00#"},
    {"seasonPassCollectedKeyCountZQSP", 12, 10, 12},
    {"seasonPassCollectedRewardsIDsZQSP", "a$c", "b$c", "a$b$c"},
    {"seasonPassActiveIDGMSP", "GMSP#12/01/2026 00:00:00#", "GMSP#01/01/2027 00:00:00#", "GMSP#01/01/2027 00:00:00#"},
    {"seasonPassCollectedKeyCountGMSP", 40, 2, 2},
    {"seasonPassCollectedRewardsIDsGMSP", "a", {}, {}},
    {"seasonPassActiveIDGMSPSeasonBefore", {}, {}, "GMSP#12/01/2026 00:00:00#"},
    {"seasonPassCollectedKeyCountGMSPSeasonBefore", {}, {}, 40},
    {"seasonPassCollectedRewardsIDsGMSPSeasonBefore", {}, {}, "a"},
    {"seasonPassPurchaseIDsGMSP", "GMSP#12/01/2026 00:00:00#", {}, "GMSP#12/01/2026 00:00:00#"},

    // The dishes count for the crate that was reached with them.
    {"lastHarvestEndDate", "12/28/2026 00:00:00", "12/28/2026 00:00:00", "12/28/2026 00:00:00"},
    {"HarvestActiveCellID", 8, 2, 8},
    {"HarvestCurrentProgress", 5, 70, 5},
    {"BoosterHarvestActiveCellID", 1, 2, 2},
    {"BoosterDishHarvestPurchaseDate", "12/21/2026 00:00:00", "12/28/2026 00:00:00", "12/28/2026 00:00:00"},

    {"VaruFortuneEventBoardLastSetDate", "01/15/2027 00:00:00", "01/15/2027 00:00:00", "01/15/2027 00:00:00"},
    {"VaruFortuneData", R"({"CapCounter":4,"ChestMainCounter":3,"GemBuy":true})",
     R"({"CapCounter":60,"ChestMainCounter":1,"ChestBoosterCounter":1,"BoosterBuy":true})",
     R"({"BoosterBuy":true,"CapCounter":4,"ChestBoosterCounter":1,"ChestMainCounter":3,"ChestSpoonCounter":0,"GemBuy":true,"StartDate":""})"},

    // The phone has won the jackpot with its spins, and the tablet doesn't know that yet.
    {"SpinnerJackpotsDiamond", 1, {}, 1},
    {"SpinnerPurchasedCountDiamond", {}, 4, {}},
    {"DiceSpoonPurchases", "x 30", "y 60", "x 30$y 60"},
    {"DiceSpoonsSpent", 10, 25, 25},
    {"PeriodPurchasesKept", "fortune_gems x", {}, "fortune_gems x"},

    {"BuildUpEventLevel", 31, 3, 31},
    {"BuildUpEventAreas", "gate", "tent", "gate$tent"},

    // The first step has used up 120 of the phone's 900 dishes. On the tablet, it has used up 40 tips and lost those
    // beyond the last step's 2500. A streak may fall, so its last change counts.
    {"AchievementDataKey",
     R"({"StartDate":"","achivementProgressDatas":[{"Claimed":[true,false,false],"CurrentProgress":780,"type":1}]})",
     R"({"StartDate":"","achivementProgressDatas":[{"Claimed":[false,false,false],"CurrentProgress":130,"type":1},{"Claimed":[true,false,false],"CurrentProgress":2460,"type":11}]})",
     R"({"StartDate":"","achivementProgressDatas":[{"Claimed":[true,false,false],"CurrentProgress":780,"type":1},{"Claimed":[true,false,false],"CurrentProgress":2460,"type":11}]})"},
    {"ProgressDictKey", R"({"EarnTips":9000,"PlayFor7Days":6,"ServeDishes":780})",
     R"({"EarnTips":2460,"PlayFor7Days":1,"ServeDishes":130})",
     R"({"EarnTips":2460,"PlayFor7Days":1,"ServeDishes":780})"},
    {"ProgressDateDictKey", R"({"PlayFor7Days":"12/20/2026 10:00:00"})", R"({"PlayFor7Days":"12/26/2026 09:00:00"})",
     R"({"PlayFor7Days":"12/26/2026 09:00:00"})"},
};

struct MergeRules : SocialTest {
    SocialDevice device{*this, "Ann"};

    // The key is deleted first because an empty value runs neither branch, and a value of an
    // earlier round would stay.
    static void save(const std::string& key, const Data& value) {
        SPrefs::DeleteKey(key);
        if (value.isText()) SPrefs::SetString(key, value.text());
        if (value.isInt()) SPrefs::SetInt(key, int(value.asInt()));
    }
    // Text is tried before the number. A stored 0 and an absent key both come back as empty, so a
    // row that expects an empty value also passes with 0.
    static Data saved(const std::string& key) {
        if (const std::string text = SPrefs::GetString(key); !text.empty()) return text;
        const int number = SPrefs::GetInt(key);
        return number == 0 ? Data() : Data(number);
    }
    // The result of the search is used without a check, so the key must be the saveKey of a
    // published field.
    static const PublishedField& fieldOf(const std::string& key) {
        return **std::ranges::find(PublishedField::all(), key, &PublishedField::saveKey);
    }
};

TEST_F(MergeRules, GiveTheSameInEitherOrder) {
    // The second round swaps the roles, with the tablet's values in the save and the phone's in
    // the document. The expected values stay the same, so no rule may favour its own side.
    for (const bool isPhonesSave : {true, false}) {
        LBUserDetail published;
        for (const Values& each : Owned) {
            save(each.key, isPhonesSave ? each.phone : each.tablet);
            fieldOf(each.key).set(published, isPhonesSave ? each.tablet : each.phone);
        }
        CurrentUserDataManager::merge(published);
        for (const Values& each : Owned) {
            const PublishedField& field = fieldOf(each.key);
            EXPECT_EQ(saved(each.key), each.both) << each.key;
            // The merge also writes its result into the document that it was given. field.read
            // turns the expected value from the save's form into the document's.
            EXPECT_EQ(field.in(published), field.read(each.both)) << each.key;
        }
        EXPECT_FALSE(CurrentUserDataManager::merge(published)) << "Merging again changes nothing.";
        EXPECT_TRUE(SPrefs::GetBool("IsVIP"));
    }
}

/// Somebody has looked at the game on one of the devices while its clock was a year ahead.
TEST_F(MergeRules, ForgetTheDatesOfAClockThatWasAhead) {
    struct Case {
        const char* key;
        int days;  // the furthest date that can be right
        bool isInTicks = false;
    };
    const Case cases[] = {
        {"BoosterDishHarvestPurchaseDate", 8}, {"SpoonDishHarvestPurchaseDate", 8},
        {"DailyRewardClaimedDay", 0},          {"VaruEndlessTreasureEventTimerKey", 31, true},
        {"AskHeart_Timer", 1, true},
    };
    for (const Case& each : cases) {
        const PublishedField& field = fieldOf(each.key);
        const auto in = [&](int days) {
            const Date date = GameUtilities::Now().midnight() + Span::days(days);
            return Data(each.isInTicks ? std::to_string(date.ticks) : date.text());
        };
        // For a limit of 8 days, these dates lie 374, 8 and 7 days after today's midnight. The
        // middle one is the last that is still right.
        const Data wrong = in(each.days + 366), right = in(each.days), earlier = in(each.days - 1);
        // Merges one value in the save with one in a new document and returns what the save then
        // holds. The document has to hold the same.
        const auto merged = [&](const Data& here, const Data& there) {
            LBUserDetail published;
            save(each.key, here);
            field.set(published, there);
            CurrentUserDataManager::merge(published);
            EXPECT_EQ(field.in(published), field.read(saved(each.key))) << each.key;
            return saved(each.key);
        };
        platform().synchronisedTime = true;
        EXPECT_EQ(merged(wrong, right), right) << each.key;
        EXPECT_EQ(merged(right, wrong), right) << each.key;
        // With no right date on either side, the key has to end up empty. A wrong date isn't cut
        // down to the limit.
        EXPECT_EQ(merged(wrong, wrong), Data()) << each.key;
        EXPECT_EQ(merged(earlier, right), right) << each.key;
        platform().synchronisedTime = false;  // and today's date may be the wrong one
        EXPECT_EQ(merged(wrong, {}), wrong) << each.key;
    }
}

struct MergeRulesWithTime : MergeRules {
    struct SlowClock : DocumentConnection {
        // Holds the callback of the last readTime. It is empty until the game has asked, and
        // calling an empty std::function throws, so a test has to run some steps before it
        // answers.
        std::function<void(Date)> answer;
        bool isReady() const override { return true; }
        bool hasServer() const override { return true; }
        void whenReady(const Mortal&, std::function<void()> action) override { action(); }
        void readTime(const Mortal&, std::function<void(Date)> done) override { answer = std::move(done); }
    };
    const char* const track = "BoosterDishHarvestPurchaseDate";
    const Date now = GameUtilities::Now();
    const std::string right = (now.midnight() + Span::days(3)).text();

    // The order matters: the right date is published through the first connection and gets time to
    // be stored. Only then does the slow clock take its place, and the controller comes last so
    // that it asks this clock.
    MergeRulesWithTime() {
        save(track, right);
        UserManager::UpdatedUserIfRequire();
        steps(.3);
        provide<DocumentConnection>(std::make_unique<SlowClock>());
        world().kept().add("Clock").add<ServerTimeCheckController>();
    }
    static void answer(Date date) { static_cast<SlowClock&>(service<DocumentConnection>()).answer(date); }
    void expectRight() {
        EXPECT_EQ(saved(track), Data(right));
        EXPECT_EQ(stored(FirebaseDocumentPaths::GetLBUserData(device.id))[track], Data(right));
    }
};

/// The first answer after a start is the document, and only the next one says that the save's date is wrong.
TEST_F(MergeRulesWithTime, WaitForTheServersDate) {
    save(track, (now + Span::days(366)).text());
    const auto updated = UserManager::CreateOrUpdateCurrentUserDetails(device.id);
    steps(.5);
    // The document has had half a second to arrive. Now the time is known too, and the saved date
    // turns out to be 366 days ahead, where 8 are possible.
    answer(now);
    EXPECT_TRUE(await(updated));
    steps(.3);
    expectRight();
}

/// The device has started with an empty battery. The player sets the clock while the game runs.
TEST_F(MergeRulesWithTime, KeepRightDatesWhenTheClockWasYearsBehind) {
    // Seen from this clock, the saved date lies about 2003 days ahead, far beyond its limit of 8.
    // It has to survive as long as the server's time is missing.
    game().clock.utc = now - Span::days(2000);
    platform().automaticTime = true;
    steps(.1);
    platform().automaticTime = false;
    game().clock.utc = now;
    steps(.1);
    answer(now);
    steps(.1);
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    expectRight();
}

TEST_F(MergeRules, KeepAStreakThatWasWonAfterTheClockWasAhead) {
    platform().synchronisedTime = true;
    const auto streak = [](int days) { return R"({"PlayFor7Days":)" + std::to_string(days) + "}"; };
    const auto changed = [](int daysAgo) {
        return R"({"PlayFor7Days":")" + (GameUtilities::Now() - Span::days(daysAgo)).text() + "\"}";
    };
    // In the first round, the save has a streak of 1 dated a year ahead, and the document has 6
    // dated now. The second round swaps them. The later date alone would pick 1, but both rounds
    // must give 6.
    for (const bool isWrongHere : {true, false}) {
        LBUserDetail published;
        save("ProgressDictKey", streak(isWrongHere ? 1 : 6));
        save("ProgressDateDictKey", changed(isWrongHere ? -366 : 0));
        fieldOf("ProgressDictKey").set(published, streak(isWrongHere ? 6 : 1));
        fieldOf("ProgressDateDictKey").set(published, changed(isWrongHere ? 0 : -366));
        CurrentUserDataManager::merge(published);
        EXPECT_EQ(saved("ProgressDictKey"), Data(streak(6)));
        // The date is built again from the clock, so it is equal only if the time hasn't moved on
        // since the values were saved.
        EXPECT_EQ(saved("ProgressDateDictKey"), Data(changed(0)));
    }
}

TEST_F(MergeRules, ApplyToADeviceThatIsOpenWhileAnotherOnePays) {
    SocialDevice tablet(*this, "Ann");
    device.use();
    // The first device has to listen before the tablet publishes, since it asks for nothing itself
    // afterwards.
    state<OwnProgressListener>().follow();
    steps(.3);
    tablet.use();
    SPrefs::SetString("DiceSpoonPurchases", "x 30");
    SPrefs::SetString("DailyRewardClaimedDay", GameUtilities::Now().text());
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    device.use();
    EXPECT_EQ(SPrefs::GetString("DiceSpoonPurchases"), "x 30");
    // Only this flag is set by hand. The day that goes with it has come from the tablet.
    SPrefs::SetInt("DailyRewardClaimedKey", 1);
    EXPECT_TRUE(DailyRewardInitilizer::isTodayRewardClaimed());
}

TEST_F(MergeRules, LetThePlayerClaimAllTrophiesOnceAndThenStartAgain) {
    AchievementClaims::Initlized();
    const auto claimed = [] {
        int steps = 0;
        for (const auto& kind : AchievementClaims::all()) steps += kind.claimedSteps();
        return steps;
    };
    int all = 0;
    for (const auto& kind : AchievementClaims::all())
        for (const auto& step : kind.steps()) {
            // Starts an update before each claim without giving it time to finish, so claims are
            // made while earlier updates can be under way. None may be lost in a merge.
            UserManager::UpdatedUserIfRequire();
            AchievementStaticClass::SetAmount(kind.type, step.AchievedTargetAmount);
            AchievementClaims::Claim(kind.type, world().scene());
            all++;
        }
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    EXPECT_EQ(claimed(), all);
    // All steps are claimed and published by now, so this call starts a new round. The steps after
    // it leave time for a merge with the old document, which must not bring the claims back.
    AchievementClaims::Initlized();
    steps(.5);
    EXPECT_EQ(claimed(), 0);
}

}  // namespace
