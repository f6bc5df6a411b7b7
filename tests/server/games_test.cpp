// Whole games play together on a real server, with its database and a sign-in provider.
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "core/platform.h"
#include "engagement/inbox/operator_mail.h"
#include "server/operator_client.h"
#include "support/game_test.h"
#include "support/postgres.h"
#include "support/server_process.h"
#include "support/test_accounts.h"

using namespace vantorel;

namespace {

/// A game in a process of its own that plays tests/server/games/NAME.play.
class PlayedGame {
public:
    PlayedGame(const std::string& name, const std::string& server) : name_(name) {
        const std::string script = "tests/server/games/" + name + ".play",
                          date = Date::now().text("yyyy-MM-ddTHH:mm:ss");
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vantorel";
        process_ = fork();
        if (process_ > 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
        execl(program.c_str(), "vantorel", "--play", script.c_str(), "--server", server.c_str(), "--date", date.c_str(),
              nullptr);
        _exit(127);
    }
    PlayedGame(const PlayedGame&) = delete;
    ~PlayedGame() {
        int status = 0;
        waitpid(process_, &status, 0);  // the script has time limits
        EXPECT_EQ(status, 0) << name_ << " has failed";
    }

private:
    const std::string name_;
    pid_t process_;
};

}  // namespace

TEST(GamesOnAServer, BecomeFriendsShareATeamAndTakeTheirSaveToAnotherDevice) {
    const Postgres database;
    const TestAccounts accounts;
    Data google = toData<SignInIssuer>(accounts.issuer);
    google["trustUnverifiedEmails"] = true;
    const ServerProcess server({{"database", database.connection}, {"signIn", Data::Map{{"Google", google}}}});

    {
        GameOptions options;
        options.date = Date::now();
        Game game(options);
        const auto operators = operatorOf(std::shared_ptr(openServerStore({database.connection})));
        const Answer<Reply> sent = SendInboxMessageTo(*operators, {.messageSendTime = game.clock.utc.ticks,
                                                                   .messageText = "Welcome to the server!",
                                                                   .messageRewardData = {{int(RewardType::Coin), 300}},
                                                                   .sendTo = {"Android"},
                                                                   .version = Platform().appVersion});
        for (int frame = 0; frame < 600 && !sent.given(); frame++) game.step(.02);
        ASSERT_TRUE(sent.given());
    }
    {
        const PlayedGame ben("ben", server.address), ann("ann", server.address);
    }
    const PlayedGame tablet("anns_tablet", server.address);
}
