// The whole game with its tutorials switched on, driven by script commands.
#pragma once
#include "core/service.h"
#include "engine/script/lookup.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "progression/tutorial/purchase_tutorial_helper.h"
#include "support/whole_game_test.h"
#include "ui/tutorial/tutorial_manager.h"
#include "ui/tutorial/tutorial_view.h"

/// A shop of two buttons. The free one pays at every click, so that a test sees a second one.
struct ScriptedShop : vantorel::BoosterShop {
    static constexpr int Gift = 3;
    std::string calls;
    engine::Ref<engine::Object> panel;
    engine::Ref<engine::Button> free, close;

    bool exists() const override { return true; }
    void OpenPanel(int tab) override {
        calls += "open" + std::to_string(tab) + " ";
        panel = &engine::world().scene().add("Shop");
        panel->add<engine::Canvas>().order = 100;
        free = &addButton("Free", {-800, 0});
        free->click.add([] { vantorel::MyDB::SaveRewardData(vantorel::RewardType::InstaServe, Gift); });
        close = &addButton("CloseShop", {800, 400});
        close->click.add([this] { panel->setActive(false); });
    }
    void EnableFreeButton(int booster) override { calls += "free" + std::to_string(booster) + " "; }
    engine::Button* GetFreeButtonTransform(int) override { return free.get(); }
    engine::Button* GetCloseButton() override { return close.get(); }
    void ScrollToBooster() override { calls += "scroll "; }
    void EnableScrollView(bool on) override { calls += on ? "unlock " : "lock "; }

    engine::Button& addButton(const char* id, engine::Vec2 position) const {
        engine::Object& button = panel->add(id);
        button.position = position;
        button.size = {200, 120};
        return button.add<engine::Button>();
    }
};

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
    static ScriptedShop& provideShop() {
        vantorel::provide<vantorel::BoosterShop>(std::make_unique<ScriptedShop>());
        return dynamic_cast<ScriptedShop&>(vantorel::service<vantorel::BoosterShop>());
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
