// Runs a private PostgreSQL for one test, with its data in a temporary folder. Only this test can reach it.
#pragma once
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/platform/storage.h"
#include "support/temp_folder.h"

class Postgres {
    TempFolder folder_;
    pid_t process_ = 0;

public:
    Postgres() { start(); }
    Postgres(const Postgres&) = delete;
    ~Postgres() { crash(); }

    /// Starts it again after a crash, with the same data.
    void start() {
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            execl("tools/postgres", "postgres", folder_.path.c_str(), "-c", "fsync=off", "-c", "log_min_messages=fatal",
                  nullptr);
            _exit(1);
        }
        for (int waited = 0; !isReady(); waited++) {
            if (waited == 6000) {
                crash();
                throw std::runtime_error("PostgreSQL did not start");
            }
            usleep(10'000);
        }
    }
    void crash() {
        if (process_ <= 0) return;
        kill(process_, SIGQUIT);  // ends it and its connections at once, without a shutdown
        waitpid(std::exchange(process_, 0), nullptr, 0);
    }

    const std::filesystem::path& folder() const { return folder_.path; }
    /// A libpq connection string.
    const std::string connection = "host=" + folder_.path.string() + " dbname=postgres user=vantorel";

private:
    /// A crash leaves the file of the earlier process.
    bool isReady() const {
        std::string status;
        return engine::readFile(folder_.path / "data/postmaster.pid", status) &&
               status.starts_with(std::to_string(process_) + "\n") && status.find("\nready") != status.npos;
    }
};
