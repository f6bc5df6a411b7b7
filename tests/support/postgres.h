// Runs a private PostgreSQL for one test or benchmark. Nobody else can reach it.
#pragma once
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/platform/storage.h"
#include "support/temp_folder.h"

class Postgres {
    std::optional<TempFolder> temporary_;
    const std::filesystem::path folder_;
    const std::vector<std::string> options_;
    pid_t process_ = 0;

public:
    /// Keeps its data in a temporary folder.
    Postgres() : temporary_(std::in_place), folder_(temporary_->path), options_{"fsync=off"} { start(); }
    /// Keeps its data in the folder, which must not be in use. The options are those of postgresql.conf.
    Postgres(const std::filesystem::path& folder, std::vector<std::string> options)
        : folder_(std::filesystem::absolute(folder)), options_(std::move(options)) {
        start();
    }
    Postgres(const Postgres&) = delete;
    ~Postgres() { crash(); }

    /// Starts it again after a crash, with the same data.
    void start() {
        std::filesystem::remove(pidFile());
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            std::vector<const char*> arguments{"postgres", folder_.c_str(), "-c", "log_min_messages=fatal"};
            for (const std::string& option : options_) arguments.insert(arguments.end(), {"-c", option.c_str()});
            arguments.push_back(nullptr);
            execv("tools/postgres", const_cast<char**>(arguments.data()));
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

    const std::filesystem::path& folder() const { return folder_; }
    /// A libpq connection string.
    const std::string connection = "host=" + folder_.string() + " dbname=postgres user=vantorel";

private:
    std::filesystem::path pidFile() const { return folder_ / "data/postmaster.pid"; }
    bool isReady() const {
        std::string status;
        return engine::readFile(pidFile(), status) && status.find("\nready") != status.npos;
    }
};
