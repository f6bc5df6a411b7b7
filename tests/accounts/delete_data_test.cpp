// Compares a player who has deleted their data with one who has just installed the game.
#include "core/store/db_keys.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "support/find_in_folder.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

/// Starts the game in the folder and plays the script.
void play(const std::filesystem::path& folder, const std::string& script) {
    Game game(wholeGameOptions(folder));
    applySettings({"ui.arrivalPopups=false", "shop.arrivalOffers=false"});
    startGame();
    addPlaytestCommands();
    EXPECT_EQ(Script("script", script).run(1), Script::End::Done);
    EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
}

TEST(Deletion, LeavesTheSaveOfANewPlayer) {
    constexpr const char* FirstMinute = R"(until open Languages
tap Languages/List/Buttons/0
tap Languages/OK
until Start/Title/Play
tap Start/Title/Play
wait 20
)";
    const TempFolder newPlayer, oldPlayer, copies;
    const std::string whilePlaying = copies.path / "while_playing";
    writeFile(oldPlayer.path / "local_accounts.7-0.new", "ann@example.com");  // left by a kill
    play(newPlayer.path, FirstMinute);
    // Won levels, events, tasks, rewards, purchases and a team's data leave values in memory as well as in the save.
    play(oldPlayer.path, std::string(R"(set FirstMulti 1
set ResetMultlilanguageKey true
reach 60
set NewTruckMumbai Done
until Start/Title/Play
sign_in ann@example.com
wait 3
start 11 2
until AtCounter.children > 0
win
wait 5
scene LevelScene
release_events
wait 5
store buy
tap Tabs/Shop
until open Shop
claim Common "A gift" Coin 50 Diamond 2
wait 5
scene LevelScene
wait 5
tap OpenSettings
tap Settings/Turn
tap More/Delete
tap DeleteData/Delete
)") + FirstMinute + "copy_save " +
                             whilePlaying + "\n");

    // Plain values, which have their names, include caches that aren't the player's.
    const auto count = [](const std::filesystem::path& folder) {
        return std::ranges::count_if(valuesInSave(folder),
                                     [](const std::string& value) { return value.find('=') == value.npos; });
    };
    EXPECT_EQ(count(oldPlayer.path), count(newPlayer.path));
    for (const std::filesystem::path& folder : {oldPlayer.path, std::filesystem::path(whilePlaying)})
        EXPECT_EQ(findInFolder(folder, "ann@example"), std::vector<std::string>());
}

}  // namespace
