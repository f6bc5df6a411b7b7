#include "social/start.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/screens/sign_in_invitation.h"
#include "core/game_delegates.h"
#include "core/services/other_players.h"
#include "progression/ending/level_won.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

struct LoadedPlayers : OtherPlayers {
    bool isLoaded() const override { return APIHandler::IsLoadedUsersAndTeams(); }
    std::vector<int> reachedLevels() const override {
        std::vector<int> levels;
        for (const Player& player : AllUsers::Users().all()) levels.push_back(player->ReachLevel);
        return levels;
    }
};

}  // namespace

void startSocial() {
    provide<OtherPlayers>(std::make_unique<LoadedPlayers>());
    auto& cloudSave = state<LoginServerReadWriteController>();
    cloudSave.userDocumentDue.listen(
        [](const std::string& saveId) { UserManager::CreateOrUpdateCurrentUserDetails(saveId); });
    cloudSave.addDeletionStep(UserManager::DeleteUserRecord);
    state<LevelWon>().add(LevelWonPlace::UserDocument, [](const WonLevel&) { UserManager::UpdatedUserIfRequire(); });

    // The store answers a listener as the player who started it.
    GameDelegates::onUpdateLogInStatus().listen([] { state<AllUsersListener>().stopPersonal(); });
    state<LoadTeamUsersFromFirebase>().followTopTeams();

    auto& invitation = state<SignInInvitationHooks>();
    invitation.avatars = socialScreens().AvtarSpritePicList;
    invitation.frames = socialScreens().AvtarFrameList;
}

}  // namespace vantorel
