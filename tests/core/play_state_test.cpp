// What the player has chosen to play, and the flags that features share.
#include "core/game_delegates.h"
#include "core/input_button.h"
#include "core/platform.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

using namespace vantorel;

// boot adds the AlwaysAliveScript that root reaches through its static instance, so root needs a
// boot before it. Values that the script has to find at its start are written to SPrefs before
// boot.
struct PlayState : GameTest {
    AlwaysAliveScript& root() { return *AlwaysAliveScript::instance; }
    void boot() { world().scene().add("Root").add<AlwaysAliveScript>(); }
};

TEST_F(PlayState, TheChoiceOutlivesScenesAndBeginsTheLevelsRecord) {
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 3);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 90);
    SPrefs::SetInt(DBKeys::LevelFailedString(84, 2), 5);
    boot();
    EXPECT_EQ(root().CurrentTruckIndex, 3);  // at once, not seconds later

    // Left open on purpose: the flag must be gone once the chosen level runs.
    root().IsSecondChanceOpen = true;
    root().SetCurrentLevelInfo(
        {.ThiscurrentLevel = 84, .SubLevel = 2, .ThisTwoX = true, .ThisNoBurn_ForceFully = true});
    world().replaceScene("Gameplay");
    boot();  // the first scene comes again with its own copy
    game.step(.1);
    const LevelProgress& record = *root().CurrentLevelProgress;
    EXPECT_EQ(record.Truck, 3);
    EXPECT_EQ(record.Level, 84);
    // Stored above for level 84 and sublevel 2, the pair that was chosen.
    EXPECT_EQ(record.FailCount, 5);
    EXPECT_EQ(record.B_DoubleCoin, 1);
    EXPECT_EQ(record.B_BurnProof, 0);  // given, not taken from the stock
    EXPECT_FALSE(root().IsSecondChanceOpen);
    EXPECT_TRUE(root().AnyBoosterIsActivated());

    // Without a choice GetCurrentLevel falls back to the highest unlocked level, 90, while the
    // choice itself reads 0.
    root().ResetCurrentLevelInfo();
    EXPECT_FALSE(root().AnyBoosterIsActivated());
    EXPECT_EQ(root().GetCurrentLevel().level, 90);
    EXPECT_EQ(root().GetCurrentTruck_Level_SublevelValues().level, 0);
}

TEST_F(PlayState, WithoutALifeTheLivesPanelIsAskedFor) {
    boot();
    int asked = 0;
    AlwaysAliveScript::noLifeLeft().listen([&] { asked++; });
    MyDB::SETDATA(DBKeys::LifeStorage, 0);
    // HasLife is more than a question: when the answer is no, it raises noLifeLeft.
    EXPECT_FALSE(root().HasLife());
    EXPECT_EQ(asked, 1);
    // Unlimited play time counts as a life although LifeStorage is still 0.
    SPrefs::SetString(DBKeys::UnlimitedPlayTime, "30");
    EXPECT_TRUE(root().HasLife());
    EXPECT_EQ(asked, 1);
}

TEST_F(PlayState, OneFailingListenerCostsNobodyAWonLevel) {
    std::string calls;
    // Registered first, so a throw that ended the whole call would keep the next listener from
    // running.
    GameDelegates::onLevelWin().listen([&] { throw std::runtime_error("broken feature"); });
    GameDelegates::onLevelWin().listen([&] { calls += "win "; });
    GameDelegates::onLevelEnd().listen([&] { calls += "end "; });
    GameDelegates::RaiseOnLevelWin();
    GameDelegates::RaiseOnLevelWin();
    EXPECT_EQ(calls, "win win ");
    // One report for each of the two raises.
    expectedErrors = 2;
}

TEST_F(PlayState, DevicesStartInTheirLanguage) {
    const std::pair<const char*, std::string> devices[]{
        {"de-DE", "gr"}, {"es_MX.UTF-8", "sp"}, {"pt-BR", "po"}, {"zh-Hans-CN", "ch"}, {"fr", "fr"}, {"tl-PH", "fl"},
        {"pl-PL", "pl"}, {"be-BY", "en"},       {"xx-YY", "en"}, {"C", "en"},          {"", "en"},
    };
    for (auto& [culture, code] : devices) {
        platform().culture = culture;
        // The ID is an index into Languages, and at() throws if it is out of range. Region, script
        // and encoding don't matter, so zh-Hans-CN gives ch, and a language without an entry falls
        // back to en.
        EXPECT_EQ(StaticMethods::Languages.at(size_t(StaticMethods::GetApplicationCurrentLanguage_ID())).code, code)
            << culture;
    }
}

TEST_F(PlayState, FacebookCountsOnlyBesideAnotherAccount) {
    SPrefs::SetInt(DBKeys::IsNewFormat, 1);
    SPrefs::SetString("Facebook", "1234");
    EXPECT_FALSE(StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook));
    // A single space is enough to make Facebook count, though Google itself doesn't count with it.
    SPrefs::SetString("Google", " ");
    EXPECT_TRUE(StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook));
    EXPECT_FALSE(StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Google));
}

struct Station : InputButton {
    COMPONENT_FROM(Station, InputButton)
    int taps = 0;
    void onTap() override { taps++; }
};
DEFINE_COMPONENT(Station)

TEST_F(PlayState, StationsTakeTapsOnlyWhilePlayIsOn) {
    // Stations are 1 wide and stand at 0 and 3, so a press in the middle of one can't hit the
    // other.
    auto add = [](const char* id, float x) -> Station& {
        Station& station = world().scene().add(id).add<Station>();
        station.object().position = {x, 0};
        station.object().size = {1, 1};
        return station;
    };
    Station &fryer = add("Fryer", 0), &hidden = add("Hidden", 3);
    // Press and release each get a frame of their own. The count starts at 0, so the result is
    // that of this tap alone.
    auto taps = [&](Station& station) {
        Input& input = state<Input>();
        station.taps = 0;
        input.press(0, station.object().worldPosition());
        game.step(.1);
        input.release(0);
        game.step(.1);
        return station.taps;
    };
    // Inactive while input is switched on, the station misses the call and still takes no taps
    // once it is shown again.
    hidden.object().setActive(false);
    EXPECT_EQ(taps(fryer), 0);
    InputManager::RaiseOnSetInputButtonState(true);
    hidden.object().setActive(true);
    EXPECT_EQ(taps(hidden), 0);

    // A held clock refuses taps, and a refused tap doesn't mark the item as clicked either.
    game.clock.holds.take(fryer);  // paused
    EXPECT_EQ(taps(fryer), 0);
    EXPECT_FALSE(fryer.GetIsItemClicked());
    game.clock.holds.drop(fryer);
    EXPECT_EQ(taps(fryer), 1);
    EXPECT_TRUE(fryer.GetIsItemClicked());

    int thrown = 0;
    // The action is used up by its first call, so the second MultipleClicked runs nothing.
    fryer.SetMultipleClickAction([&] { thrown++; });
    fryer.MultipleClicked();
    fryer.MultipleClicked();
    EXPECT_EQ(thrown, 1);
}
