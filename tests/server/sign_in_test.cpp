// The whole game signs in on a server, with a real provider and a real database.
#include <future>

#include "accounts/identity/device_key.h"
#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "connection/server_back_end.h"
#include "core/platform.h"
#include "core/service.h"
#include "records/access/save_access.h"
#include "server/player_client.h"
#include "server/running_server.h"
#include "support/postgres.h"
#include "support/step_until.h"
#include "support/test_accounts.h"
#include "support/whole_game_test.h"
#include "ui/outside_pages.h"

namespace vantorel {
namespace {

// The store belongs to the fixture and not to the server, so a test can end the server and start
// another on the same data. The reserved port stays the same too, which lets the running game find
// the new server at the old address.
struct SignInOnServer : WholeGameTest {
    Postgres database;
    TestAccounts accounts;
    ReservedPort port;
    std::shared_ptr<ServerStore> store = openServerStore({.database = database.connection});
    std::optional<RunningServer> server;

    SignInOnServer() {
        startServer();
        // The address is taken from the running server, so startServer() has to come first.
        provide<CloudBackEnd>(std::make_unique<ServerBackEnd>(*ServerAddress::parse(server->address())));
        skipFirstStart();
    }
    void startServer() {
        SignInProviderSettings google;
        // Assigns only the issuer's part of the settings; the other fields keep their defaults.
        static_cast<SignInIssuer&>(google) = accounts.issuer;
        google.trustUnverifiedEmails = true;
        ServerSettings settings;
        settings.port = uint16_t(port.number);
        settings.signIn["Google"] = google;
        server.emplace(store, settings, makeAccountCheck(settings.signIn));
    }
};

TEST_F(SignInOnServer, TheServerKnowsWhoseSaveItIsUntilItForgetsTheSignIn) {
    startGame();
    stepUntil([] { return titleShown() && !Identity::saveId().empty(); });
    state<SignInFlow>().signIn(SignInPlatform::Google);
    std::string& opened = service<OutsidePages>().lastOpened;
    stepUntil([&] { return !opened.empty(); });
    // The browser's side runs on its own thread because the game must go on stepping meanwhile.
    // The future needs a name: a temporary one would wait for the thread in its destructor, and
    // the game would stand still.
    const auto browser = std::async(std::launch::async, [&] { return TestAccounts::signIn(opened, "ann"); });
    stepUntil([] { return Identity::isSignedIn(); });
    const std::string saveId = Identity::saveId();

    // Another device claims the account without a token, and its save.
    const DocumentPath mapping = saveMappings() / saveId;
    PlayerClient other(server->address(), "other-key", saveId);
    EXPECT_EQ(other.identify({"other-key", {{"Google", "ann@example.com", ""}}, saveId})["accounts"],
              Data(Data::List()));
    // A claim without a token gives the other device no rights, neither to read the mapping nor to
    // enter itself there.
    EXPECT_EQ(other.get(mapping)["error"], "Denied");
    EXPECT_EQ(other.commit(Batch().update(mapping, {{"Device", deviceIdOf("other-key")}}))["error"], "Denied");
    std::map<std::string, std::string> remembered;
    ASSERT_TRUE(store->signIns(platform().deviceId, remembered));
    EXPECT_EQ(remembered["Google"], "ann@example.com");

    // The old server has to be gone before the new one can take the same port.
    server.reset();
    startServer();
    bool isAnswered = false;
    // The answer can only come after the game has connected again by itself, and it shows that the
    // save is still open to it.
    documents()->get(lastingHost(), mapping,
                     [&](const Reply& reply, const Document& document) { isAnswered = reply && document.exists(); });
    stepUntil([&] { return isAnswered; });
    EXPECT_TRUE(Identity::isSignedIn()) << "a reconnection needs no new token";

    // Somebody has copied the device's key. That doesn't open the save, but signs Ann out.
    const std::string key = deviceKeyFor(service<CloudBackEnd>().server(), loadDeviceKey(engine::game().options.data));
    ASSERT_EQ(deviceIdOf(key), platform().deviceId);
    PlayerClient copy(server->address(), key, saveId);
    EXPECT_EQ(copy.get(mapping)["error"], "Denied");
    // The restart makes the game connect again, and so it learns that its sign-in is gone.
    server.reset();
    startServer();
    stepUntil([] { return !Identity::isSignedIn(); });
    stepUntil([] { return !Identity::saveId().empty(); });  // the player goes on as a guest
    EXPECT_NE(Identity::saveId(), saveId);
}

}  // namespace
}  // namespace vantorel
