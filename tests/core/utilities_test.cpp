/*
 * Checks the static helpers of GameUtilities and the error reports of CrashlyticsInitializer
 * against a game that each test gets anew from its fixture. The tests set the device through
 * platform() and the date through game.clock, then compare the results. For ads, a TestAds object
 * with a chosen habit is handed to the game with provide, and a test lets seconds pass with steps
 * to see when the answer arrives. The tests of reports let the game write into a temporary folder
 * and read its log back as text.
 */
#include "core/game_utilities.h"

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/platform.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

using namespace vantorel;

struct Utilities : GameTest {};

TEST_F(Utilities, NamesFitIntoLists) {
    EXPECT_EQ(GameUtilities::GetPlayerLoginName("   "), "UserName");
    EXPECT_EQ(GameUtilities::GetPlayerLoginName("Mia"), "Mia");
    // The limit is 12 characters: "Maximiliane" has 11, so the blank after it still fits and is
    // kept. The name below counts the same way, 5 letters, a blank and 6 more.
    EXPECT_EQ(GameUtilities::GetPlayerLoginName("Maximiliane Berg"), "Maximiliane ");
    EXPECT_EQ(GameUtilities::GetPlayerLoginName("Ölçün Yıldırım"), "Ölçün Yıldır");  // letters, not bytes
}

TEST_F(Utilities, ColoursOfTablesComeWithAndWithoutAMark) {
    EXPECT_EQ(GameUtilities::HexToColor("0C2A71"), Colour::hex(0x0C2A71));
    // With eight digits the last two are the opacity: 80 is 128 of 255. The leading 0x is skipped.
    EXPECT_EQ(GameUtilities::HexToColor("0xFF000080"), Colour::hex(0xFF0000, 128 / 255.f));
    EXPECT_THROW(GameUtilities::HexToColor("#12"), std::exception);
}

TEST_F(Utilities, ColoursAreWrittenAsSixCapitalDigits) {
    // The opacity of .5 is dropped, and the blue part 1 keeps its leading zero.
    EXPECT_EQ(GameUtilities::ColorToHex(Colour::hex(0xFF1001, .5f)), "FF1001");
}

TEST_F(Utilities, HalvesRoundToEvenAndEasingIsNotClamped) {
    const struct {
        float value;
        int digits;
        float rounded;
    } cases[] = {{2.5f, 0, 2}, {3.5f, 0, 4}, {-2.5f, 0, -2}, {.125f, 2, .12f}, {1.26f, 1, 1.3f}};
    // .125 can be stored exactly in binary, so at two digits it is a true half, 12.5 hundredths,
    // and goes to the even 12. 1.26 is no half at one digit: 12.6 becomes 13.
    for (const auto& c : cases) EXPECT_FLOAT_EQ(GameUtilities::RoundToDigits(c.value, c.digits), c.rounded) << c.value;
    // The fourth power of the time scales the distance: 10 + 16 * .0625 = 11. On the next line a
    // time of 2 gives 2^4 = 16, far beyond the end value 1.
    EXPECT_FLOAT_EQ(GameUtilities::EaseInQuart(10, 26, .5f), 11);
    EXPECT_FLOAT_EQ(GameUtilities::EaseInQuart(0, 1, 2), 16);
}

TEST_F(Utilities, DescribesTheDeviceAndTheDay) {
    // The limit itself still counts as lower end, but a reading of 0 does not. The free memory
    // below follows the same pattern with a limit of 100.
    for (auto [megabytes, isLowerEnd] : {std::pair{0, false}, {2048, true}, {2049, false}}) {
        platform().memory = megabytes;
        EXPECT_EQ(GameUtilities::IsLowerEndDevice(), isLowerEnd) << megabytes;
    }
    for (auto [megabytes, isShort] : {std::pair{0, false}, {100, true}, {101, false}}) {
        platform().freeMemory = megabytes;
        EXPECT_EQ(GameUtilities::CheckIsNotEnoughtMemory(), isShort) << megabytes;
    }
    // The time of day, 17:45, must not show up in the text, which has midnight in its place.
    game.clock.utc = Date::of(2026, 12, 18, 17, 45);
    platform().appVersion = "2.0";
    EXPECT_EQ(GameUtilities::GetDataEntryDateString(), "12/18/2026 00:00:00_v2.0");
}

// ---- ads

struct TestAds : AdsService {
    // The habit decides whether an ad is ready at once, what a load answers, and whether a call
    // throws or leaves its callback unanswered.
    enum Habit { Shows, Loads, Refuses, NeverLoads, NeverCloses, ClosesTwice, FailsToLoad, FailsToShow } habit;
    bool loaded, showing = false;
    std::function<void(bool)> closed;
    int requests = 0;

    // Four habits begin with a loaded ad and four without one, so both ways into an ad are
    // covered.
    explicit TestAds(Habit h)
        : habit(h), loaded(h == Shows || h == NeverCloses || h == ClosesTwice || h == FailsToShow) {}
    bool CanShow_InterstitialAd() const override { return loaded; }
    bool IsShowingAds() const override { return showing; }
    void LoadRewardedAd() override { requests++; }
    void LoadInterstitialAd(const std::string&, std::function<void(bool)> answer) override {
        if (habit == FailsToLoad) throw std::runtime_error("broken on purpose");
        // The answer is given inside the call itself, before LoadInterstitialAd returns.
        // NeverLoads gives none, so the caller has to stop waiting by itself.
        loaded = habit == Loads;
        if (habit != NeverLoads) answer(loaded);
    }
    void ShowAds(std::function<void(bool)> answer) override {
        if (habit == FailsToShow) throw std::runtime_error("broken on purpose");
        showing = habit != NeverCloses;
        // The callback is only kept here. The test calls it later, to choose the moment at which
        // the ad closes.
        closed = answer;
    }
};

TEST_F(Utilities, AForcedAdAnswersExactlyOnce) {
    struct Case {
        TestAds::Habit habit;
        bool shown;
        // Read only for ads that are not shown. A shown ad gets one second after it has closed.
        double latest;  // seconds
    } cases[]{
        {TestAds::Shows, true, 20},       {TestAds::Loads, true, 20},       {TestAds::Refuses, false, 0},
        {TestAds::NeverLoads, false, 5},  {TestAds::NeverCloses, false, 5}, {TestAds::ClosesTwice, true, 20},
        {TestAds::FailsToLoad, false, 5}, {TestAds::FailsToShow, false, 5},
    };
    // FailsToLoad and FailsToShow throw once each, and the game reports these as errors.
    expectedErrors = 2;
    for (const Case& each : cases) {
        auto made = std::make_unique<TestAds>(each.habit);
        // The reference is taken before the pointer is moved away, because the game owns the ads
        // from then on.
        TestAds& ads = *made;
        provide<AdsService>(std::move(made));
        std::vector<bool> answers;
        GameUtilities::ForceFullyShowInstAds([&](bool shown) { answers.push_back(shown); });
        if (each.shown) {
            // 15 seconds exceed the 5 after which an ad that does not come is given up, so an open
            // ad must not fall under that limit.
            steps(15);  // a long one
            EXPECT_TRUE(answers.empty()) << each.habit;
            ads.showing = false;
            ads.closed(true);
            // The second close says the opposite of the first. It must not add a second answer.
            if (each.habit == TestAds::ClosesTwice) ads.closed(false);
        }
        steps(each.shown ? 1 : each.latest);
        EXPECT_EQ(answers, std::vector{each.shown}) << each.habit;
        // Six more seconds go past the limit of 5, so a timer left running would show itself as a
        // further answer.
        steps(6);
        EXPECT_EQ(answers.size(), 1u) << each.habit;
    }
}

TEST_F(Utilities, WhoPaidForNoAdsOrIsOfflineSeesNone) {
    auto made = std::make_unique<TestAds>(TestAds::Shows);
    TestAds& ads = *made;
    provide<AdsService>(std::move(made));
    int answers = 0;
    // A shown ad would add 100, so a total of 2 proves that both calls were answered with false.
    auto count = [&](bool shown) { answers += shown ? 100 : 1; };
    platform().online = false;
    GameUtilities::ForceFullyShowInstAds(count);
    GameUtilities::LoadRewardedAd();
    EXPECT_EQ(ads.requests, 0);
    platform().online = true;
    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1);
    GameUtilities::ForceFullyShowInstAds(count);
    EXPECT_EQ(answers, 2);

    // The purchase does not stop rewarded ads. Two requests at the same moment count as one, and
    // .15 seconds later another gets through.
    GameUtilities::LoadRewardedAd();
    GameUtilities::LoadRewardedAd();
    EXPECT_EQ(ads.requests, 1);
    steps(.15);
    GameUtilities::LoadRewardedAd();
    EXPECT_EQ(ads.requests, 2);
}

// ---- reports

struct Folder {
    std::filesystem::path path = std::filesystem::path(testing::TempDir()) / "vantorel-reports";
    Folder() { std::filesystem::remove_all(path), std::filesystem::create_directories(path); }
    ~Folder() { std::filesystem::remove_all(path); }
};

// Folder has to come first among the bases: it creates the directory before the game starts in it,
// and removes it after the game is gone.
struct Reports : Folder, GameTest {
    // Static, because it runs before the GameTest base exists.
    static GameOptions options(const std::filesystem::path& data) {
        GameOptions made;
        made.data = data;
        return made;
    }
    Reports() : GameTest(options(path)) {
        SPrefs::SetString(DBKeys::Login_UserID, "player-4711");
        SPrefs::SetString(DBKeys::Country, "Norway");
        world().scene().add("Reports").add<CrashlyticsInitializer>();
    }
    std::string written() {
        std::string text;
        readFile(path / "crashes.log", text);
        return text;
    }
};

TEST_F(Reports, ErrorsAreWrittenOnceAndWithoutTheAccount) {
    for (int i = 0; i < 3; i++) {
        reportError("the fryer", "no oil");
        game.step(.1);
    }
    CrashlyticsInitializer::ReportCaughtException(std::runtime_error("bad table"));
    expectedErrors = 3;
    std::string text = written();
    size_t first = text.find("the fryer: no oil");
    EXPECT_NE(first, std::string::npos);
    // The same error was reported three times, a tenth of a second apart, but a search after the
    // first hit finds no other.
    EXPECT_EQ(text.find("the fryer", first + 1), std::string::npos);
    EXPECT_NE(text.find("bad table"), std::string::npos);
    EXPECT_NE(text.find("Country: Norway"), std::string::npos);
    EXPECT_EQ(text.find("4711"), std::string::npos);
}

TEST_F(Reports, TestersDevicesSendNone) {
    // One existing folder is enough to mark a tester's device. Here the second one exists, as
    // Folder has created it.
    platform().testerFolders = {path / "absent", path};
    CrashlyticsInitializer::ReportCaughtException(std::runtime_error("bad table"));
    CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::TruckSpec, "truck 3");
    EXPECT_EQ(written(), "");
}
