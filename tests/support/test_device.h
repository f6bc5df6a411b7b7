// One of several devices on a shared store. Each is a Game of its own, without scenes, with its save in memory:
//
//     TestDevice phone(store, "phone"), tablet(store, "tablet");
//     phone.use();  // SPrefs and state<T>() are now the phone's
//     phone.restart();
#pragma once
#include <gtest/gtest.h>

#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "connection/cloud.h"
#include "connection/document_store.h"
#include "core/store/save_files.h"
#include "core/store/sprefs.h"
#include "engine/scene/current_game.h"
#include "support/given_back_end.h"
#include "support/unsteady_documents.h"

class TestDevice {
public:
    /// The new device is the one in use.
    TestDevice(const std::shared_ptr<vantorel::DocumentStore>& store, const std::string& deviceKey)
        : store_(store), deviceKey_(deviceKey) {
        engine::makeCurrent(nullptr);
        boot({}, {});
    }
    ~TestDevice() { end(); }

    /// Kills the game and starts it again with its save. It is then the one in use.
    void restart() {
        using namespace vantorel;
        use();
        SaveBackup save;
        save.settings = state<SaveFiles>().settings();
        SPrefs::plainPreferences().each([&](const auto& name, const auto& value) { save.entries[name] = value; });
        GameOptions options;
        options.date = game_->clock.utc;
        end();
        boot(options, save);
    }

    void use() { engine::makeCurrent(game_.get()); }
    void step(double seconds = 1. / 60) {
        use();
        game_->step(seconds);
    }

    UnsteadyDocuments* connection = nullptr;
    std::vector<std::string> synced;  // the save id of each full sync that the sign-in flow has asked for

private:
    void boot(const engine::GameOptions& options, const std::optional<vantorel::SaveBackup>& save) {
        using namespace vantorel;
        game_ = std::make_unique<Game>(options);
        if (save) state<SaveFiles>().continueFrom(*save);
        connection = connectThrough(std::make_unique<UnsteadyDocuments>(clientOf(store_)));
        UseScriptedProvider.set(true);
        state<Identity>().start(deviceKey_);
        state<SignInFlow>().start([this](const std::string& saveId, const std::function<void()>& done) {
            synced.push_back(saveId);
            done();
        });
        state<FirebaseCommonInitilizer>().InitializeFirebase();
    }
    void end() {
        EXPECT_EQ(game_->errors(), 0) << testing::PrintToString(game_->errorTexts());
        use();
        game_.reset();
    }

    std::shared_ptr<vantorel::DocumentStore> store_;
    std::string deviceKey_;
    std::unique_ptr<engine::Game> game_;
};
