// Tests that kill the game at random moments run a sample. For a long run: KILLS=200 ./test Killed
#pragma once
#include <cstdlib>

inline int killCount(int sample) {
    const char* wanted = std::getenv("KILLS");
    return wanted ? std::atoi(wanted) : sample;
}
