/*
 * Taps through the rows of the settings with playtest scripts and checks what each one opens,
 * first online and then offline. Tables list the rows of the front and of the side behind the turn
 * button, and one walk goes through both. It runs on the title and on the map, for a guest and
 * then with an account, all in one game. Each step therefore has to leave the settings, the
 * switches and the network as the next one expects them.
 */
#include "accounts/screens/delete_data_popup.h"
#include "engagement/more_apps/more_apps_side_panel.h"
#include "engine/platform/storage.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

/// A tap on a row of the settings, and what the player then sees.
struct Row {
    // For a popup, shows is the condition that a script waits for. For a row behind the turn, it
    // is a word that the opened page must contain.
    std::string tap, shows;
    // Set for rows that answer with the NoInternet popup while the device is offline.
    bool needsNetwork = false;
};

// These rows are on the front of the settings, where the walk begins.
const std::vector<Row> popups{
    {"Options/Language", "open Languages"},   {"Options/Help", "open FAQ"},
    {"Who/Profile/Edit", "open EditProfile"}, {"Account/Save", "open SaveProgress", true},
    {"Account/Invite", "open ShareSheet"},
};
// Within reach only after Settings/Turn. Community and Support lead to the same page.
const std::vector<Row> behindMore{
    {"Pages/Facebook", "facebook", true},    {"Pages/Instagram", "instagram", true},
    {"Pages/YouTube", "youtube", true},      {"Pages/Twitter", "twitter", true},
    {"Pages/Community", "community", true},  {"More/Terms", "terms", true},
    {"More/PrivacyPolicy", "privacy", true}, {"More/OurGames", "games", true},
    {"More/Support", "community", true},
};

struct SettingsRows : WholeGameTest {
    static bool play(const std::string& script) { return Script("script", script).run(1) == Script::End::Done; }
    /// Plays the lines and goes back to the settings.
    static void expectPopup(const std::string& lines) {
        // The back key has to close the popup and bring the settings back before the next row can
        // be tapped. They return on the side they were left on.
        EXPECT_TRUE(play(lines + "\nwait 1\nkey back\nuntil open Settings\nwait 1")) << lines;
    }
    /// Switches it off and on again.
    static void expectSwitch(const std::string& name, const std::string& whenOn = "") {
        // The Off object exists only while the switch is off. The first tap makes it appear and
        // the second removes it, so the switch ends as it began. The lines in whenOn run after the
        // second tap, for a switch that asks something when turned on.
        const std::string option = "Options/Switches/" + name;
        EXPECT_TRUE(play("expect no " + option + "/Off\ntap " + option + "\nexpect " + option + "/Off\ntap " + option +
                         "\n" + whenOn + "\nexpect no " + option + "/Off"))
            << name;
    }
    // The order matters, as Settings/Turn flips between the two sides. The walk goes front, back,
    // front while online, and the same again offline before a last turn to the back for the
    // deletion.
    static void expectEachRowToWork(bool signedIn) {
        ASSERT_TRUE(play("tap OpenSettings\nuntil open Settings"));
        for (const char* name : {"Sound", "Music", "Hints"}) expectSwitch(name);
        expectSwitch("Notifications", "until open Question\ntap Question/No\nuntil closed Question");
        for (const Row& row : popups) expectPopup("tap " + row.tap + "\nuntil " + row.shows);
        EXPECT_TRUE(play("tap Settings/Turn"));
        for (const Row& row : behindMore) EXPECT_TRUE(play("tap " + row.tap + "\nexpect page: contains " + row.shows));
        EXPECT_TRUE(play("tap More/Privacy\ntap PrivacyForm/Panel/Save\nuntil no PrivacyForm"));
        expectPopup("tap More/Rate\nuntil open RateUs");
        expectPopup("tap More/Delete\nuntil open DeleteData");
        // Waits until the toast is gone, so that the toast check further down cannot be met by
        // this one.
        EXPECT_TRUE(play("tap Settings/Turn\ntap Who/Copy\nuntil Toast/Bubble/Words.text = \"" +
                         std::string(signedIn ? "User ID copied" : "Please sign in") + "\"\nuntil no Toast/Bubble"));

        ASSERT_TRUE(play("network off\ncontent offline"));
        // Each list is followed by a turn, so the second one leads back to the front, where
        // DownloadAll is.
        for (const auto* rows : {&popups, &behindMore}) {
            for (const Row& row : *rows)
                if (row.needsNetwork) expectPopup("tap " + row.tap + "\nuntil open NoInternet");
            EXPECT_TRUE(play("tap Settings/Turn"));
        }
        expectPopup("tap DownloadAll/Start\nuntil open NoInternet");
        // Deleting while offline answers with a toast and not with the NoInternet popup, so it has
        // no place in the tables.
        EXPECT_TRUE(
            play("tap Settings/Turn\ntap More/Delete\nuntil Toast/Bubble/Words.text contains internet\nuntil no "
                 "Toast/Bubble"));
        // The same game plays the next walk, so the network has to be back and the settings
        // closed.
        EXPECT_TRUE(play("network on\ncontent online\nwait 1\ntap Settings/Close\nuntil closed Settings"));
    }
};

TEST_F(SettingsRows, WorkOnTheTitleAndOnTheMapForGuestsAndWithAnAccount) {
    skipFirstStart();
    SPrefs::plainPreferences().set("ConsentFormOpenOnce", "1");
    applySettings({"ui.arrivalPopups=false", "ads.network=house"});
    addPlaytestCommands();
    SPrefs::SetInt("LastHighestLevelUnlocked", 12);
    ASSERT_TRUE(boot());
    for (const bool signedIn : {false, true}) {
        // Signing in on the map leads back to the title, so the second round starts where the
        // first did.
        if (signedIn) ASSERT_TRUE(play("sign_in ann@example.com\nwait 3\nuntil Start/Title/Play"));
        {
            // The inner block ends this trace before the map's begins, so a failure names one
            // place.
            SCOPED_TRACE(signedIn ? "title, with an account" : "title, as a guest");
            expectEachRowToWork(signedIn);
        }
        tapStart();
        ASSERT_EQ(scene(), "LevelScene");
        SCOPED_TRACE(signedIn ? "map, with an account" : "map, as a guest");
        expectEachRowToWork(signedIn);
    }
}

TEST_F(SettingsRows, APopupCoversThePanelBesideTheSettingsThoughItIsStillSlidingIn) {
    skipFirstStart();
    addPlaytestCommands();
    ASSERT_TRUE(boot());
    // The taps follow each other without a wait, so the popup opens while the side panel is still
    // moving. The final second lets the panel arrive before the order is compared.
    ASSERT_TRUE(play("tap OpenSettings\ntap Settings/Turn\ntap More/Delete\nuntil open DeleteData\nwait 1"));
    EXPECT_GT(DeleteUserDataPop::instance->object().index(), MoreAppsSidePanel::instance->object().index());
}

}  // namespace
