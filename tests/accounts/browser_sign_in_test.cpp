// Signs in with a real OpenID Connect provider, without a game server.
#include "accounts/sign_in/browser_sign_in.h"

#include <future>

#include "accounts/sign_in/redirect_receiver.h"
#include "app/app.h"
#include "connection/cloud.h"
#include "core/online/server_sign_in.h"
#include "server/account_check.h"
#include "support/game_test.h"
#include "support/step_until.h"
#include "support/test_accounts.h"
#include "ui/outside_pages.h"

using namespace vantorel;
using namespace std::chrono_literals;
using enum SignInPlatform;

namespace {

// Supplies a server address to the game, while `accountOnServer` hands the tokens straight to the
// account check.
struct OnAServer : CloudBackEnd {
    std::string server() const override { return "ws://127.0.0.1:1"; }
};

struct BrowserSignInTest : GameTest {
    TestAccounts accounts;
    // Declared after `accounts`, because members are constructed in this order and the check needs
    // the issuer. The game gets the same issuer below.
    std::unique_ptr<AccountCheck> server = makeAccountCheck({{"Google", {accounts.issuer, true}}});
    // A reference, so the tests see each newly opened address and `begin` can clear it.
    std::string& opened = service<OutsidePages>().lastOpened;

    BrowserSignInTest() : GameTest(gameOptions()) {
        provide<CloudBackEnd>(std::make_unique<OnAServer>());
        state<ServerSignIn>().issuers["Google"] = accounts.issuer;
        state<ServerSignIn>().nonce = "first nonce";
    }

    /// Runs the game while a browser does something.
    TestAccounts::Page browse(const std::function<TestAccounts::Page()>& visit) {
        // The visit blocks a thread of its own while this one steps the game, which may have to
        // answer the request before the visit can end.
        auto page = std::async(std::launch::async, visit);
        stepUntil([&] { return page.wait_for(0s) == std::future_status::ready; });
        return page.get();
    }
    Answer<SignInResult> begin() {
        // Cleared first, or the wait below would end at once with the address of an earlier
        // sign-in.
        opened.clear();
        const auto answer = providerOf(Google)->signIn(Google, SignInMode::Interactive);
        // A sign-in that fails early opens no page, so an answer ends the wait too.
        stepUntil([&] { return !opened.empty() || answer.given(); });
        return answer;
    }
    /// Follows the address that the game has opened, and returns what the provider's page is told.
    FormFields request() {
        const std::string page = browse([&] { return TestAccounts::open(opened); }).redirect;
        // Keeps what follows the '?', so "page?state=x" is parsed as "state=x". Without a '?',
        // `npos + 1` wraps to 0 and the whole text is parsed.
        return formFieldsIn(page.substr(page.find('?') + 1));
    }
    SignInResult resultOf(const Answer<SignInResult>& answer) {
        std::optional<SignInResult> result;
        // The routine holds `answer` and `result` by reference, so this method has to wait for it
        // before it returns.
        run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        stepUntil([&] { return result.has_value(); });
        return *result;
    }
    /// Returns whom the server takes the player for.
    std::string accountOnServer(const SignInResult& result, const std::string& nonce) {
        // An empty text means that the check has refused the token.
        return server->verify("Google", result.user.token, nonce);
    }
};

TEST_F(BrowserSignInTest, TheServerAcceptsTheAccountThatThePlayerChose) {
    const auto answer = begin();
    const auto page = browse([&] { return TestAccounts::signIn(opened, "ann"); });
    EXPECT_EQ(page.status, 200);
    EXPECT_NE(page.text.find("You can close this page"), page.text.npos) << page.text;
    const SignInResult result = resultOf(answer);
    EXPECT_EQ(result.status, SignInStatus::SignedIn);
    EXPECT_EQ(result.user.id, "ann@example.com");
    EXPECT_EQ(result.user.name, "Ann");
    EXPECT_EQ(accountOnServer(result, "first nonce"), "ann@example.com");
    // Only the nonce differs from the check above, so the refusal shows that a token belongs to
    // the connection it was requested for.
    EXPECT_EQ(accountOnServer(result, "nonce of another connection"), "");
}

/// Every user of the computer can read in the list of processes what the game has opened.
TEST_F(BrowserSignInTest, TheOpenedAddressWorksOnceAndNamesNothingOfTheSignIn) {
    const auto answer = begin();
    EXPECT_TRUE(opened.starts_with("http://127.0.0.1:")) << opened;
    EXPECT_EQ(opened.find("state"), opened.npos) << opened;
    const std::string first = opened;
    state<BrowserSignIn>().openPage();  // the player has closed the page
    // Opening the page again replaces the address: the first one gives 400 although nobody had
    // visited it. The new one redirects once with 302 and then gives 400 as well, and none of this
    // ends the sign-in.
    EXPECT_EQ(browse([&] { return TestAccounts::open(first); }).status, 400);
    EXPECT_EQ(browse([&] { return TestAccounts::open(opened); }).status, 302);
    EXPECT_EQ(browse([&] { return TestAccounts::open(opened); }).status, 400);
    EXPECT_FALSE(answer.given());
}

TEST_F(BrowserSignInTest, AnotherUserOfTheComputerCantComeBackInsteadOfThePlayer) {
    // `setpriv` below has to change the user id, which takes root.
    if (geteuid() != 0) GTEST_SKIP() << "only root can be somebody else";
    const auto answer = begin();
    const FormFields page = request();
    // The address that the provider would send the browser back to, with the real state. The
    // visits below therefore differ only in who makes them.
    const std::string back = page.find("redirect_uri")->second + "?code=own&state=" + page.find("state")->second;
    const auto visitAs = [&](const std::string& user) {
        return browse([&] {
            const std::string command = "setpriv --reuid=" + user +
                                        " --clear-groups curl --silent --output /dev/null " +
                                        "--noproxy '*' --write-out '%{http_code}' '" + back + "'";
            const std::unique_ptr<FILE, decltype(&pclose)> curl(popen(command.c_str(), "r"), pclose);
            // Room for a status of three digits and the closing zero.
            char status[4] = "";
            // If curl prints nothing, the status is 0 and matches neither expectation.
            return TestAccounts::Page{fgets(status, sizeof status, curl.get()) ? std::stol(status) : 0, "", ""};
        });
    };
    EXPECT_EQ(visitAs("65534").status, 403);
    EXPECT_FALSE(answer.given());
    // User 0 is the one that this test runs as. The refused visit before has not used up the
    // state, so the same address still works.
    EXPECT_EQ(visitAs("0").status, 200);
}

TEST_F(BrowserSignInTest, AWrongStateIsRefusedAndTheGameWaitsOn) {
    const auto answer = begin();
    // The address without its query, to which the loop attaches queries of its own.
    const std::string game = opened.substr(0, opened.find('?'));
    // A wrong state, a missing one, a refusal with a wrong state, and no query at all. The third
    // matters because a refusal with the right state would cancel the sign-in.
    for (const char* query : {"?code=stolen&state=guessed", "?code=stolen", "?error=access_denied&state=guessed", ""})
        EXPECT_EQ(browse([&] { return TestAccounts::open(game + query); }).status, 400) << query;
    EXPECT_EQ(browse([&] { return TestAccounts::open(game + "other"); }).status, 404);
    EXPECT_FALSE(answer.given());
    // The address from the start still works after all the refused visits.
    browse([&] { return TestAccounts::signIn(opened, "ben"); });
    EXPECT_EQ(resultOf(answer).user.id, "ben@example.com");
}

TEST_F(BrowserSignInTest, AReconnectedGameGetsATokenForItsNewConnection) {
    const auto answer = begin();
    // Changed after the page was opened but before the browser visits it. The token has to carry
    // the new nonce, so the sign-in can't settle on one when it begins.
    state<ServerSignIn>().nonce = "second nonce";
    EXPECT_EQ(browse([&] { return TestAccounts::signIn(opened, "ann"); }).status, 200);
    EXPECT_EQ(accountOnServer(resultOf(answer), "second nonce"), "ann@example.com");
}

TEST_F(BrowserSignInTest, APlayerWhoDeclinesOrCancelsIsNotSignedIn) {
    const auto declined = begin();
    const FormFields page = request();
    // Here the state is the right one, so the refusal counts and ends the sign-in as cancelled.
    browse(
        [&] { return TestAccounts::open(page.at("redirect_uri") + "?error=access_denied&state=" + page.at("state")); });
    EXPECT_EQ(resultOf(declined).status, SignInStatus::Cancelled);

    const auto cancelled = begin();
    state<BrowserSignIn>().cancel();
    EXPECT_EQ(resultOf(cancelled).status, SignInStatus::Cancelled);
    // Status 0 means that no answer came. The address is the first sign-in's, as the second one's
    // page was never visited.
    EXPECT_EQ(browse([&] { return TestAccounts::open(page.at("redirect_uri")); }).status, 0) << "it still listens";
}

TEST_F(BrowserSignInTest, WithoutAProviderOrAConnectionThereIsNoSignIn) {
    // These hold the issuer's ports for as long as they live, so they need names: temporaries
    // would free the ports before `begin` runs.
    const RedirectReceiver first(accounts.issuer.ports, {}), second(accounts.issuer.ports, {});
    EXPECT_EQ(resultOf(begin()).status, SignInStatus::Failed) << "no port is free";
    state<ServerSignIn>().nonce.clear();
    EXPECT_EQ(resultOf(begin()).status, SignInStatus::Failed) << "there is no connection";
    state<ServerSignIn>().issuers.clear();
    // Without an issuer there is no provider at all, so `begin`, which uses it unchecked, can't be
    // called here.
    EXPECT_FALSE(providerOf(Google)) << "the account chooser would prove nothing to the server";
    EXPECT_EQ(opened, "");
}

}  // namespace
