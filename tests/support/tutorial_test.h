// The whole game with its tutorials switched on, driven by script commands.
#pragma once
#include "engine/script/lookup.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "support/whole_game_test.h"
#include "ui/tutorial/tutorial_manager.h"
#include "ui/tutorial/tutorial_view.h"

struct TutorialTest : WholeGameTest {
    void SetUp() override {
        skipFirstStart();
        ASSERT_TRUE(boot());
        vantorel::addPlaytestCommands();
        play("tutorials on");
    }

    /// Runs a line of a script, and throws when it fails.
    static void play(const std::string& line) {
        engine::rememberObjects();
        engine::state<engine::ScriptCommands>().run(line);
    }
    static vantorel::TutorialManager& manager() { return *vantorel::TutorialManager::instance; }
    static vantorel::TutorialView& view() { return vantorel::TutorialView::get(); }

    /// Runs frames until the condition holds. Returns false when the time is up first.
    static bool within(double seconds, const std::function<bool()>& condition) {
        constexpr double Frame = 1. / 30;
        for (double waited = 0; !condition(); waited += Frame) {
            if (waited > seconds) return false;
            engine::playFrame(Frame);
        }
        return true;
    }
};
