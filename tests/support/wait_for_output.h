// For tests that kill a process. Without waiting, a slow machine would always kill it during its start-up.
#pragma once
#include <poll.h>

/// Waits until the pipe has data or its other end is closed, for a minute at most.
inline void waitForOutput(int pipe) {
    pollfd line{pipe, POLLIN, 0};
    poll(&line, 1, 60'000);
}
