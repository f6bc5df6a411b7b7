// Whole games play together on a real server, with its database and a sign-in provider.
#include <fcntl.h>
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
#include "support/wait_for_output.h"

using namespace vantorel;

namespace {

/// A game in a process of its own that plays tests/server/games/NAME.play.
class PlayedGame {
public:
    PlayedGame(const std::string& name, const std::string& server) : name_(name) {
        const std::string script = "tests/server/games/" + name + ".play",
                          date = Date::now().text("yyyy-MM-ddTHH:mm:ss");
        int output[2];
        if (pipe2(output, O_CLOEXEC)) throw std::runtime_error("no pipe");
        output_ = output[0];
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vantorel";
        process_ = fork();
        if (process_ > 0) {
            close(output[1]);
            return;
        }
        dup2(output[1], STDOUT_FILENO);
        prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
        execl(program.c_str(), "vantorel", "--play", script.c_str(), "--server", server.c_str(), "--date", date.c_str(),
              nullptr);
        _exit(127);
    }
    PlayedGame(const PlayedGame&) = delete;
    /// Waits until the script prints a line.
    void awaitLine() const {
        waitForOutput(output_);
        for (char next; read(output_, &next, 1) == 1 && next != '\n';) {
        }
    }
    ~PlayedGame() {
        int status = 0;
        waitpid(process_, &status, 0);  // the script has time limits
        EXPECT_EQ(status, 0) << name_ << " has failed";
        close(output_);
    }

private:
    const std::string name_;
    pid_t process_;
    int output_;
};

struct GamesOnAServer : testing::Test {
    const Postgres database;
    const TestAccounts accounts;

    Data::Map settings() const {
        Data google = toData<SignInIssuer>(accounts.issuer);
        google["trustUnverifiedEmails"] = true;
        return {{"database", database.connection}, {"signIn", Data::Map{{"Google", google}}}};
    }
};

}  // namespace

TEST_F(GamesOnAServer, BecomeFriendsShareATeamAndTakeTheirSaveToAnotherDevice) {
    const ServerProcess server(settings());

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

TEST_F(GamesOnAServer, CookOnWhileItIsAwayAndCatchUp) {
    const ReservedPort port;
    Data::Map fixed = settings();
    fixed["port"] = port.number;
    auto server = std::make_unique<ServerProcess>(fixed);
    const PlayedGame game("outage", server->address);
    game.awaitLine();
    server->stop(SIGKILL);
    game.awaitLine();
    server = std::make_unique<ServerProcess>(fixed);
}
