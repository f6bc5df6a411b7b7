#include "social/data/all_users.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/document_paths.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

struct Players : SocialTest {
    Data document(const std::string& id) { return stored(FirebaseDocumentPaths::GetLBUserData(id)); }
};

TEST_F(Players, SeeEachOthersProgress) {
    SocialDevice ann(*this, "Ann"), bob(*this, "Bob");
    bob.use();
    ASSERT_TRUE(await(state<APIHandler>().load()));
    ASSERT_TRUE(AllUsers::GetUserDetail(ann.id));
    EXPECT_EQ(AllUsers::GetUserDetail(ann.id)->DisplayName, "Ann");

    ann.use();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
    UserManager::UpdatedUserIfRequire();
    steps(1);
    EXPECT_EQ(document(ann.id)["ReachLevel"], 13);
    bob.use();
    EXPECT_EQ(AllUsers::GetUserDetail(ann.id)->ReachLevel, 13);
    EXPECT_EQ(AllUsers::GetGlobalUsersListIds().front(), ann.id);
}

}  // namespace
