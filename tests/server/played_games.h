// Whole games that play together on a real server, with its database and a sign-in provider.
#pragma once
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "support/game_test.h"
#include "support/postgres.h"
#include "support/test_accounts.h"
#include "support/wait_for_output.h"

/// A game in a process of its own that plays tests/server/games/NAME.play. With a folder, the next game goes on there.
class PlayedGame {
public:
    PlayedGame(const std::string& name, const std::string& server, const std::filesystem::path& folder = {})
        : name_(name) {
        const std::string script = "tests/server/games/" + name + ".play", option = "--folder=" + folder.string(),
                          date = engine::Date::now().text("yyyy-MM-ddTHH:mm:ss");
        if (!folder.empty())
            std::filesystem::copy_file(script, folder / "script", std::filesystem::copy_options::overwrite_existing);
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
              folder.empty() ? nullptr : option.c_str(), nullptr);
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

    engine::Data::Map settings() const {
        engine::Data google = engine::toData<vantorel::SignInIssuer>(accounts.issuer);
        google["trustUnverifiedEmails"] = true;
        return {{"database", database.connection}, {"signIn", engine::Data::Map{{"Google", google}}}};
    }
};
