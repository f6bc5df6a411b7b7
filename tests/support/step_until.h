// For tests that wait for another thread or process. That takes real time, which the game's clock doesn't follow.
#pragma once
#include <chrono>
#include <functional>
#include <stdexcept>
#include <thread>

#include "engine/scene/game.h"

/// Runs the game until the condition holds. Throws after a minute.
inline void stepUntil(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("timed out");
        engine::game().step(1. / 60);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}
