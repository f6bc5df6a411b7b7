// Runs the program vantorel-server for one test, on a free port of the loopback address.
#pragma once
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/data/data.h"
#include "engine/platform/storage.h"
#include "support/temp_folder.h"

class ServerProcess {
public:
    /// Throws with the program's messages when it ends instead of listening.
    explicit ServerProcess(const engine::Data::Map& settings) {
        engine::writeFile(folder_.path / "settings.json", engine::Data(settings).toJson());
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vantorel-server";
        int output[2];
        if (pipe2(output, O_CLOEXEC)) throw std::runtime_error("no pipe");
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            dup2(output[1], STDOUT_FILENO);
            dup2(open((folder_.path / "log").c_str(), O_CREAT | O_WRONLY, 0600), STDERR_FILENO);
            execl(program.c_str(), "vantorel-server", "--settings", (folder_.path / "settings.json").c_str(), nullptr);
            _exit(127);
        }
        close(output[1]);
        std::string line;
        for (char next; read(output[0], &next, 1) == 1 && next != '\n';) line += next;
        close(output[0]);
        if (!line.starts_with("Listening on ")) {
            stop(SIGKILL);
            throw std::runtime_error(log());
        }
        address = line.substr(13);
    }
    ~ServerProcess() { stop(SIGKILL); }
    ServerProcess(const ServerProcess&) = delete;

    /// Returns the exit status, or -1 when the signal has killed the program.
    int stop(int signal = SIGTERM) {
        if (process_ <= 0) return -1;
        int status = 0;
        kill(process_, signal);
        waitpid(std::exchange(process_, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    std::string log() const {
        std::string text;
        engine::readFile(folder_.path / "log", text);
        return text;
    }

    pid_t id() const { return process_; }
    /// Returns the bytes of its memory, or 0 when it has ended.
    double memory() const {
        std::ifstream file("/proc/" + std::to_string(process_) + "/statm");
        double size = 0, resident = 0;
        file >> size >> resident;
        return resident * double(sysconf(_SC_PAGESIZE));
    }

    std::string address;  // "ws://127.0.0.1:4321"

private:
    TempFolder folder_;
    pid_t process_ = 0;
};
