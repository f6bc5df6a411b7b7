// Runs nginx for one test, on a free port of the loopback address and with all its files in a temporary folder.
#pragma once
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/platform/storage.h"
#include "support/reserved_port.h"
#include "support/temp_folder.h"

// The constructor does all the setup: it writes the configuration, makes a certificate for HTTPS,
// forks nginx and returns once the port is open, so url() can be used at once. put() then adds
// files below the folder that the server block has as its root. process_ is the child's id while
// there is one to signal; stop() sets it to 0, after which freeze() and stop() do nothing.
class Nginx {
public:
    enum class Protocol { Http, SelfSignedHttps };

    /// `locations` goes into the server's block.
    explicit Nginx(const std::string& locations, Protocol protocol = Protocol::Http)
        : isSecure_(protocol == Protocol::SelfSignedHttps) {
        // Without a daemon or a master process, the forked child itself is the server, so one
        // signal to process_ reaches all of nginx.
        std::string config = "daemon off; master_process off; pid nginx.pid; events {}\nhttp { access_log off;\n";
        if (geteuid() == 0) config = "user root; " + config;  // or it would give its folders to "nobody"
        for (const std::string kind : {"client_body", "proxy", "fastcgi", "uwsgi", "scgi"})
            config += kind + "_temp_path temp;\n";
        config += "server { root files; listen " + host_;
        if (isSecure_) config += " ssl; ssl_certificate certificate.pem; ssl_certificate_key key.pem";
        engine::writeFile(prefix_.path / "nginx.conf", config + ";\n" + locations + "}}\n");
        if (isSecure_) makeCertificate();

        // This comes before the fork, so that a missing program throws in the test and not in the
        // child.
        const std::string program = findProgram();
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            execl(program.c_str(), "nginx", "-p", prefix_.path.c_str(), "-c", "nginx.conf", "-e", "stderr", nullptr);
            // Reached only if execl fails. A normal exit would run the test's own exit handlers in
            // the child.
            _exit(1);
        }
        waitUntilListening();
    }
    Nginx(const Nginx&) = delete;
    ~Nginx() { stop(); }

    std::string url(const std::string& path) const { return (isSecure_ ? "https://" : "http://") + host_ + "/" + path; }
    std::filesystem::path certificate() const { return prefix_.path / "certificate.pem"; }
    void put(const std::string& path, const std::string& bytes) const {
        engine::writeFile(prefix_.path / "files" / path, bytes);
    }
    /// Keeps its connections open, but sends nothing more.
    void freeze() const {
        // A stopped process can still be killed, so stop() works after this too.
        if (process_ > 0) kill(process_, SIGSTOP);
    }
    void stop() {
        if (process_ <= 0) return;
        kill(process_, SIGKILL);
        waitpid(std::exchange(process_, 0), nullptr, 0);
    }

private:
    void makeCertificate() const {
        const std::string command = "cd '" + prefix_.path.string() +
                                    "' && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes"
                                    " -subj /CN=test -addext subjectAltName=IP:127.0.0.1"
                                    " -keyout key.pem -out certificate.pem 2>/dev/null";
        if (std::system(command.c_str()) != 0) throw std::runtime_error("openssl made no certificate");
    }
    /// nginx writes its process id after it has opened the port.
    void waitUntilListening() {
        for (int waited = 0; !std::filesystem::exists(prefix_.path / "nginx.pid"); waited++) {
            if (waited == 3000) {
                // The destructor doesn't run when the constructor throws, so the child is ended
                // here, after 3000 waits of 10 ms, or 30 seconds.
                stop();
                throw std::runtime_error("nginx did not start");
            }
            usleep(10'000);
        }
    }
    static std::string findProgram() {
        for (const char* path : {"build/unpacked/nginx/usr/sbin/nginx", "/usr/sbin/nginx"})
            if (std::filesystem::exists(path)) return path;
        throw std::runtime_error("nginx is missing: run tools/setup tools/test_packages.txt");
    }

    bool isSecure_;
    TempFolder prefix_;
    ReservedPort port_;
    // This reads port_.number, so port_ must stay declared above it.
    std::string host_ = "127.0.0.1:" + std::to_string(port_.number);
    pid_t process_ = 0;
};
