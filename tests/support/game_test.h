// An empty game without a window. The test fails when the game reports an unexpected error.
#pragma once
#include <gtest/gtest.h>

#include "engine/scene/game.h"

struct GameTest : testing::Test {
    explicit GameTest(engine::GameOptions options = {}) : game(std::move(options)) {}

    engine::Game game;
    int expectedErrors = 0;  // the number of errors that the test causes on purpose

    void steps(double seconds) {
        for (double t = 0; t < seconds - 1e-9; t += 1. / 60) game.step(1. / 60);
    }
    void TearDown() override { EXPECT_EQ(game.errors(), expectedErrors) << testing::PrintToString(game.errorTexts()); }
};
