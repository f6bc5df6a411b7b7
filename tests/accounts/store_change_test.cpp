#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "connection/server_back_end.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "support/game_test.h"

using namespace vantorel;

struct StoreChange : GameTest {
    static void playOn(const std::string& server) {
        provide<CloudBackEnd>(server.empty() ? std::make_unique<CloudBackEnd>()
                                             : std::make_unique<ServerBackEnd>(ServerAddress::parse(server).value()));
        state<Identity>().start();
    }
};

TEST_F(StoreChange, SignsThePlayerOutAndKeepsTheProgress) {
    SPrefs::SetInt(DBKeys::GameTotalCoins, 700);
    for (const char* server : {"", "ws://127.0.0.1:9", "ws://127.0.0.1:10", ""}) {
        playOn(server);
        EXPECT_EQ(Identity::saveId(), "") << server;
        EXPECT_FALSE(Identity::isSignedIn()) << server;
        EXPECT_FALSE(SPrefs::HasKey(AccountKeys::IsWriteDeviceIDData)) << server;

        SPrefs::SetString("Google", "ann");
        SPrefs::SetString(DBKeys::Login_UserID, "7");
        SPrefs::SetString(DBKeys::Device_UserID, "8");
        SPrefs::SetBool(AccountKeys::IsWriteDeviceIDData, true);
        playOn(server);  // the next start
        EXPECT_EQ(Identity::saveId(), "7") << server;
        EXPECT_TRUE(Identity::isSignedIn()) << server;
    }
    EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 700);
}

TEST_F(StoreChange, NotesAboutOneStoreDontCountInAnother) {
    playOn("");
    SPrefs::SetString(keyForStore("Note_7"), "paid");
    EXPECT_EQ(SPrefs::GetString("Note_7"), "paid") << "saves of earlier versions have this key";
    playOn("ws://127.0.0.1:9");
    EXPECT_EQ(SPrefs::GetString(keyForStore("Note_7")), "");
    playOn("");
    EXPECT_EQ(SPrefs::GetString(keyForStore("Note_7")), "paid");
}
