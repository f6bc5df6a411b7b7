// Several players with a device each, on one store:
//
//     struct ChatTest : SocialTest {
//         SocialDevice ann{*this, "Ann"}, bob{*this, "Bob"};
//     };
//     ann.use();                       // SPrefs and state<T>() are now Ann's
//     await(state<APIHandler>().load());
#pragma once
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/documents/document_paths.h"
#include "records/players/won_for_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"
#include "social/teams/team_form.h"
#include "social/teams/team_membership.h"
#include "support/test_device.h"

struct SocialTest : testing::Test {
    std::shared_ptr<vantorel::DocumentStore> store = vantorel::openDocumentStore();
    std::vector<TestDevice*> devices;

    /// Runs all devices until the answer is given. The device in use stays in use.
    template <class T>
    T await(const engine::Answer<T>& answer) {
        for (int frame = 0; frame < 1500 && !answer.given(); frame++) steps(.02);
        EXPECT_TRUE(answer.given()) << "no answer within 30 seconds";
        std::optional<T> result;
        run(engine::lastingHost(), [&]() -> engine::Routine { result = co_await answer; });
        return result.value_or(T());
    }
    void steps(double seconds) {
        engine::Game* const inUse = &engine::game();
        for (double passed = 0; passed < seconds - 1e-9; passed += .02)
            for (TestDevice* device : devices) device->step(.02);
        engine::makeCurrent(inUse);
    }
    /// Reads a document without access rules.
    engine::Data stored(const vantorel::DocumentPath& path) {
        const auto reader = vantorel::operatorOf(store);
        return await(reader->get(path)).value.fields;
    }
    void write(const vantorel::Batch& batch) {
        const auto writer = vantorel::operatorOf(store);
        EXPECT_TRUE(await(writer->commit(batch)));
        vantorel::Caller someOperator;
        someOperator.isOperator = true;
        if (commitLog) commitLog->push_back({someOperator, engine::game().clock.utc, {}, batch});
    }
    /// Adds what somebody else writes into a player's record, as a server keeps it.
    void changeTeam(vantorel::Batch& batch, const std::string& player, const vantorel::Data::Map& fields) {
        const vantorel::DocumentPath path = vantorel::FirebaseDocumentPaths::GetLBUserData(player);
        const vantorel::Data::Map before = stored(path).map();
        vantorel::Data::Map record = before;
        for (const auto& [name, value] : fields) record[name] = value;
        vantorel::noteTeamChange(record, before, engine::game().clock.utc);
        batch.set(path, record);
    }
    /// Returns whether the player in use has asked to join the team, as the game shows it.
    bool hasAsked(const std::string& team) {
        std::optional<bool> shown;
        const auto following = vantorel::TeamMembership::followRequest(team, [&](bool now) { shown = now; });
        steps(.3);
        EXPECT_TRUE(shown);
        return shown.value_or(false);
    }
    /// Makes the change on a slow line, while the document changes all the time.
    bool succeedsWhileOthersWrite(TestDevice& player, const vantorel::DocumentPath& written,
                                  const std::function<engine::Answer<bool>()>& change) {
        player.use();
        player.connection->delay = .3;
        const engine::Answer<bool> answer = change();
        for (int i = 0; i < 150 && !answer.given(); i++) {
            const std::string text = std::to_string(i);
            write(vantorel::Batch().merge(
                written, {{"1", "ChatType:" + text}, {"DisplayName", text}, {"TeamName", text}, {"Request", i}}));
            steps(.1);
        }
        return answer.given() && await(answer);
    }
};

/// A signed-in player whose document exists.
struct SocialDevice : TestDevice {
    SocialDevice(SocialTest& test, const std::string& name, int level = 12)
        : TestDevice(test.store, name + "'s device") {
        using namespace vantorel;
        test.devices.push_back(this);
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
        SPrefs::SetInt(DBKeys::GameTotalDiamonds, 50);
        signIn(test, name);
        SPrefs::SetString(DBKeys::Login_UserName, name);
        id = Identity::saveId();
        EXPECT_TRUE(test.await(UserManager::CreateOrUpdateCurrentUserDetails(id)));
    }
    void signIn(SocialTest& test, const std::string& account) {
        using namespace vantorel;
        use();
        state<ScriptedProvider>().results = {
            {SignInStatus::SignedIn, {account + "@example.com", account, "", "t0ken"}}};
        EXPECT_TRUE(bool(test.await(state<SignInFlow>().signIn(SignInPlatform::Google))));
    }
    std::string id;
};

/// A form that passes the checks.
inline vantorel::TeamForm teamForm(const std::string& name,
                                   vantorel::SelectTeamType type = vantorel::SelectTeamType::Public) {
    vantorel::TeamForm form;
    form.name = name;
    form.description = "We cook";
    form.type = type;
    form.icon = 1;
    return form;
}
