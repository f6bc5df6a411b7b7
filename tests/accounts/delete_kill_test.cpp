// Kills the process while the player deletes their data. For a long player: KILLS=60 ./test Deletion
#include <unistd.h>

#include <random>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "accounts/screens/delete_data_popup.h"
#include "accounts/sign_in/local_accounts.h"
#include "app/app.h"
#include "app/boot/main_scene.h"
#include "connection/server_back_end.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/service.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "server/memory_store.h"
#include "server/running_server.h"
#include "support/cutting_proxy.h"
#include "support/kill_count.h"
#include "support/killed_process.h"
#include "support/killed_rewrite.h"
#include "support/step_until.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

// Enough values that a save which is kept or removed only in part shows as a count between 0 and
// 300.
constexpr int OldValues = 300;
constexpr const char* OldEvents = "analytics.1.jsonl";  // a file that isn't part of the save
std::string nameOfOldValue(int index) { return "test_old_" + std::to_string(index); }

/// A start of the game with the save and the cloud in this folder.
struct Player {
    explicit Player(const std::filesystem::path& folder) : game(wholeGameOptions(folder)) {
        applySettings({"ui.arrivalPopups=false"});
    }
    // Plays in frames of a tenth of a second, and a tenth that has begun counts as a whole frame:
    // .25 seconds take three.
    void steps(double seconds) {
        for (double t = 0; t < seconds; t += .1) game.step(.1);
    }
    void start() {
        startGame();
        steps(3);
    }
    void goToMap() {
        MainScene::instance->PlayButtonClicked();
        steps(4);
        ASSERT_EQ(state<Scenes>().name(), "LevelScene");
    }
    // Counts the names that still exist and doesn't compare their values.
    static int oldValues() {
        int count = 0;
        for (int i = 0; i < OldValues; i++) count += SPrefs::HasKey(nameOfOldValue(i));
        return count;
    }
    // Tells the saves apart by the highest level: a new one has 1, and the old ones in these tests
    // have 12.
    static bool isNew() { return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) == 1; }

    Game game;
};

void makeOldSave(const std::filesystem::path& folder) {
    Player player(folder);
    WholeGameTest::skipFirstStart();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    for (int i = 0; i < OldValues; i++) SPrefs::SetInt(nameOfOldValue(i), i);
    player.start();
    // The start has given the save its id in the cloud. Without one there would be nothing to
    // delete there.
    ASSERT_FALSE(Identity::saveId().empty());
    ASSERT_TRUE(writeFile(folder / OldEvents, "{}"));
}

TEST(KilledDeletion, LeavesTheWholeOldSaveOrTheWholeNewOneAndCanBeRepeated) {
    // The fixed seed gives the same sequence of random numbers in each run.
    std::mt19937 random(27);
    int old = 0, anew = 0;
    for (int kills = killCount(6); kills > 0; kills--) {
        const TempFolder folder;
        makeOldSave(folder.path);
        // The cloud, the message and the new start take turns in this time.
        const double seconds = std::uniform_real_distribution(0., 2.)(random);
        // The function doesn't return by itself: after the chosen time it goes on calling frame
        // until the process is killed. So the kill can fall before, during or after the deletion.
        killWhilePlaying(random, [&](const auto& frame) {
            Player player(folder.path);
            player.start();
            player.goToMap();
            getPopup<DeleteUserDataPop>().DeleteMyData();
            player.steps(seconds);
            while (true) frame();
        });

        // Starts again with whatever the killed process has left in the folder.
        Player player(folder.path);
        player.start();
        // Either 0 or 300 of the old values may be there, and nothing in between.
        ASSERT_EQ(Player::oldValues(), Player::isNew() ? 0 : OldValues);
        // The events lie outside the save, so they could be removed at another moment. After the
        // next start they must have gone the same way as the save.
        ASSERT_EQ(std::filesystem::exists(folder.path / OldEvents), !Player::isNew());
        (Player::isNew() ? anew : old)++;
        // A finished deletion leaves nothing to repeat. The rest is for the old save, where a
        // second deletion without a kill has to succeed.
        if (Player::isNew()) continue;
        player.goToMap();
        getPopup<DeleteUserDataPop>().DeleteMyData();
        player.steps(8);
        ASSERT_TRUE(Player::isNew());
        ASSERT_EQ(Player::oldValues(), 0);
    }
    // Shows how the kills were spread. If one number is 0, the run has tested only one of the two
    // results.
    std::printf("%d old saves, %d new ones\n", old, anew);
}

// Leaves the mark of a begun deletion in the save and starts again. Only if the mark names the
// current save, on the current server, and the mapping is gone, may the game remove the progress.
TEST(KilledDeletion, EndsAtTheNextStartIfTheCloudHasDeletedEverything) {
    enum class Since { Nothing, OtherSignIn, OtherStore };
    for (const Since since : {Since::Nothing, Since::OtherSignIn, Since::OtherStore}) {
        const bool isOfThisSave = since == Since::Nothing;
        const TempFolder folder;
        makeOldSave(folder.path);
        {
            // The block ends this run before the next player opens the same folder.
            Player player(folder.path);
            player.start();
            state<LocalAccounts>().use({"ann@example.com", "Ann"});
            // The script's sign_in is one of the playtest commands, so they have to be added
            // before it runs.
            addPlaytestCommands();
            ASSERT_EQ(Script("script", "sign_in ann@example.com\nwait 3").run(1), Script::End::Done);
            const std::string saveId = Identity::saveId();
            // With the 7 in front, the mark names a different save from the one signed in: for
            // save 1 it would be "71".
            SPrefs::SetString(AccountKeys::SaveInDeletion, since == Since::OtherSignIn ? "7" + saveId : saveId);
            // Does in the cloud what a deletion does last, as if the game had ended before it
            // heard of it.
            if (since != Since::OtherSignIn) documents()->remove(saveMappings() / saveId);
            if (since == Since::OtherStore) SPrefs::SetString(AccountKeys::ServerOfSaveId, "wss://play.example.org");
            player.steps(.1);
        }
        Player player(folder.path);
        player.start();
        player.steps(3);
        EXPECT_EQ(Player::isNew(), isOfThisSave) << "the progress may have gone on in another save";
        EXPECT_EQ(Player::oldValues(), isOfThisSave ? 0 : OldValues);
        EXPECT_EQ(state<LocalAccounts>().all().empty(), isOfThisSave) << "the chooser offers a deleted account";
    }
}

/// A server ends the sign-ins with the save. But it also ends those that are too old, and the player has to keep
/// theirs. The game may get no answer for long, and must not put the old progress into a new save then.
TEST(KilledDeletion, EndsAfterTheSignInOnlyIfTheServerHasDeletedTheSave) {
    for (const auto& [isDeleted, startsOffline] :
         {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
        // The test holds the store as well as the server, so it can read at the end what the
        // server has written.
        const auto store = std::make_shared<MemoryStore>();
        const RunningServer server(store);
        // An empty store stands for a finished deletion. Otherwise the public record is there
        // along with the mapping, as it is what a game without a sign-in can still read.
        if (!isDeleted)
            store->write(Batch()
                             .set(saveMappings() / "7", {{"Google", Data::List{"ann"}}})
                             .set(FirebaseDocumentPaths::GetLBUserData("7"), {{"DisplayName", "Ann"}}));
        const TempFolder folder;
        Player player(folder.path);
        WholeGameTest::skipFirstStart();
        CuttingProxy line;
        // The game gets the proxy's address in both cases. Until the proxy has a server to forward
        // to, nobody answers there.
        if (!startsOffline) line.forwardTo({server.address()});
        const auto address = line.address();
        provide<CloudBackEnd>(std::make_unique<ServerBackEnd>(address));
        // Has to equal the address of the connection, or the mark would count as one for another
        // server, and the progress would stay.
        SPrefs::SetString(AccountKeys::ServerOfSaveId, address.text());
        SPrefs::SetInt(DBKeys::IsNewFormat, 1);
        SPrefs::SetString("Google", "ann");
        SPrefs::SetString(DBKeys::Login_UserID, "7");
        // The mark of a deletion whose end the game hasn't heard of, for the same save 7 that it
        // is signed in to.
        SPrefs::SetString(keyForStore(AccountKeys::SaveInDeletion), "7");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
        startGame();
        ASSERT_EQ(Identity::saveId(), "7");
        if (startsOffline) {
            stepUntil([] { return InternetConnection::isStoreOff(); });
            player.steps(3);
            player.goToMap();
            // Silence proves nothing about the save, so the player goes on with the old progress
            // until the server can be asked.
            EXPECT_FALSE(Player::isNew());
            line.forwardTo({server.address()});
        }
        // The mark disappears once the question is settled, whichever way it went, so the check
        // below has to wait for it.
        stepUntil([] { return !SPrefs::HasKey(keyForStore(AccountKeys::SaveInDeletion)); });
        EXPECT_EQ(Player::isNew(), isDeleted);

        stepUntil([] { return !Identity::saveId().empty(); });
        Caller anybody;
        // Reads as the operator, so the query finds the mappings of other players too.
        anybody.isOperator = true;
        std::vector<StoredDocument> saves;
        ASSERT_TRUE(store->read()->find(anybody, Query(saveMappings()), saves));
        // After a deletion only the mapping of the new save is there. Otherwise it stands beside
        // mapping 7. A greater number would mean that a save was made on the way and then left
        // behind.
        EXPECT_EQ(saves.size(), isDeleted ? 1 : 2) << "nobody can delete a guest's save after its device key";
    }
}

TEST(KilledRewrite, ADeletionIsOneWrite) {
    const TempFolder old;
    makeOldSave(old.path);
    // The start and its first frame come before begin, so that their own writes stay apart from
    // the one that is tested. The signal is raised directly, without the popup and the cloud, and
    // the frame after it lets the deletion reach the disk.
    expectOldOrNewSave(old.path, killCount(12), [](const auto& folder, const auto& begin) {
        Game game(wholeGameOptions(folder));
        startCore();
        game.step(0);
        begin();
        GameDelegates::RaiseOnDeleteUserDataInvoke();
        game.step(0);
    });
}

}  // namespace
