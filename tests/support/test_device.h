// One of several devices on a shared store. Each is a Game of its own, without scenes, with its save in memory:
//
//     TestDevice phone(store, "phone"), tablet(store, "tablet");
//     phone.use();  // SPrefs and state<T>() are now the phone's
#pragma once
#include <gtest/gtest.h>

#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "core/online/cloud.h"
#include "core/online/document_store.h"
#include "engine/scene/current_game.h"
#include "support/given_back_end.h"
#include "support/unsteady_documents.h"

class TestDevice {
public:
    /// The new device is the one in use.
    TestDevice(const std::shared_ptr<vantorel::DocumentStore>& store, const std::string& deviceKey) {
        using namespace vantorel;
        makeCurrent(nullptr);
        game_ = std::make_unique<Game>();
        connection = connectThrough(std::make_unique<UnsteadyDocuments>(clientOf(store)));
        UseScriptedProvider.set(true);
        state<Identity>().start(deviceKey);
        state<SignInFlow>().start([this](const std::string& saveId, const std::function<void()>& done) {
            synced.push_back(saveId);
            done();
        });
        state<FirebaseCommonInitilizer>().InitializeFirebase();
    }
    ~TestDevice() {
        EXPECT_EQ(game_->errors(), 0) << testing::PrintToString(game_->errorTexts());
        use();
    }

    void use() { engine::makeCurrent(game_.get()); }
    void step(double seconds = 1. / 60) {
        use();
        game_->step(seconds);
    }

    UnsteadyDocuments* connection = nullptr;
    std::vector<std::string> synced;  // the save id of each full sync that the sign-in flow has asked for

private:
    std::unique_ptr<engine::Game> game_;
};
