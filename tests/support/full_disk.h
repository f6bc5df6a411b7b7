/*
 * Sets the soft limit for file sizes to zero, for the whole process, and ignores SIGXFSZ, whose
 * default action would end the process. The destructor restores both.
 */
#pragma once
#include <sys/resource.h>

#include <csignal>

/// While this object exists, every write to a file fails.
class FullDisk {
public:
    FullDisk() : signal_(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before_);
        // The hard limit stays, because an unprivileged process couldn't raise it again.
        const rlimit none{0, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, signal_);
    }

private:
    rlimit before_{};
    void (*signal_)(int);
};
