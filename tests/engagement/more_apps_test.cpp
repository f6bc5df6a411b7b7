/*
 * Tests the list of other games and the links to their store pages. appSections turns JSON into
 * titled sections, and getStorePageOf builds an address from an id. Both follow platform().system,
 * so tests change it between calls to compare the two stores.
 */
#include "core/platform.h"
#include "engagement/more_apps/app_list.h"
#include "support/game_test.h"
#include "ui/outside_pages.h"

using namespace vantorel;

namespace {

struct MoreAppsTest : GameTest {
    /// Returns "title: name name, title: name".
    static std::string shown(const std::string& json) {
        std::string text;
        for (const AppSection& section : appSections(json)) {
            text += (text.empty() ? "" : ", ") + section.title + ":";
            for (const AppData& app : section.apps) text += " " + app.app_name;
        }
        return text;
    }
};

TEST_F(MoreAppsTest, ListsTheGamesOfTheDevicesStoreBySectionNumber) {
    // A section id is a number, a dot and a title. Sections are sorted by number, so 10 comes
    // after 2, and only the first dot splits, which keeps "First. Really" whole. B has no iOS
    // address and C no package name, so section 2 takes its game and its title from whichever fits
    // the device.
    const std::string list = R"([
        {"app_name": "A", "package_name": "a", "ios_url": "1", "section_id": "10.Last"},
        {"app_name": "B", "package_name": "b", "ios_url": "", "section_id": "2.Second"},
        {"app_name": "C", "package_name": "", "ios_url": "3", "section_id": "2.Other title"},
        {"app_name": "D", "package_name": "d", "ios_url": "4", "section_id": "1.First. Really"}])";
    EXPECT_EQ(shown(list), "First. Really: D, Second: B, Last: A");
    platform().system = Platform::System::iOS;
    EXPECT_EQ(shown(list), "First. Really: D, Other title: C, Last: A");
}

TEST_F(MoreAppsTest, SkipsAndReportsBrokenEntries) {
    EXPECT_EQ(shown(R"([{"app_name": "A", "package_name": "a", "section_id": "Puzzles"},
                        {"app_name": "B", "package_name": "b"},
                        "C",
                        {"app_name": "D", "package_name": "d", "section_id": "1.Puzzles"}])"),
              "Puzzles: D");
    // A, B and the bare "C" are each reported once, and D is still shown. A list of the wrong
    // shape is not skipped but thrown.
    expectedErrors = 3;
    EXPECT_THROW(appSections(R"({"apps": []})"), DataError);
}

TEST_F(MoreAppsTest, ShowsAHundredGamesOfAnEndlessList) {
    std::string list = "[";
    for (int i = 0; i < 5000; i++) list += R"({"app_name": "A", "package_name": "a", "section_id": "1.Games"},)";
    // Turns the last comma into the closing bracket, which makes the text valid JSON.
    list.back() = ']';
    EXPECT_EQ(appSections(list).at(0).apps.size(), 100u);
}

TEST_F(MoreAppsTest, AnIdFromOutsideStaysOnePartOfTheAddress) {
    // Signs that would begin a new parameter, path part or fragment are escaped, so the whole id
    // remains one value.
    EXPECT_TRUE(ExtentionMethods::getStorePageOf("a&b=c/../#d", "").ends_with("?id=a%26b%3Dc%2F..%2F%23d"));
    platform().system = Platform::System::iOS;
    EXPECT_TRUE(ExtentionMethods::getStorePageOf("", "1?x").ends_with("/id1%3Fx"));
}

}  // namespace
