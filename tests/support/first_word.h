// For tests that kill a process: on a slow machine it would never get beyond its start.
#pragma once
#include <poll.h>

/// Until there is something to read from the pipe, or its other end is closed.
inline void awaitFirstWord(int pipe) {
    pollfd line{pipe, POLLIN, 0};
    poll(&line, 1, 60'000);
}
