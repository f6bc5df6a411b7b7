/*
 * Holds the one shared record of the player, which is replaced as a whole. User() fills in an
 * empty record where there is none, while the login checks read the pointer directly, so that
 * asking them creates no record.
 */
#include "social/data/current_user.h"

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

bool hasId(const Player& player) { return player && !trimmed(player->ID).empty(); }

}  // namespace

const Player& CurrentUser::User() {
    Player& user = state<CurrentUser>().currentUserDetail;
    if (!user) user = std::make_shared<LBUserDetail>();
    return user;
}

void CurrentUser::Initialize() {
    state<CurrentUser>().currentUserDetail = std::make_shared<LBUserDetail>();
    DebugClass::DebugNormalMessage("CurrentUser Initilized");
}

void CurrentUser::SetCurrentUser(Player player) {
    if (!InternetConnection::isStoreOff()) state<CurrentUser>().currentUserDetail = std::move(player);
}

bool CurrentUser::IfUserLogin() {
    return !state<SignInState>().IsLoggedIn || hasId(state<CurrentUser>().currentUserDetail);
}

bool CurrentUser::IfUserNotLogin() {
    return SPrefs::HasKey(DBKeys::Device_UserID) && hasId(state<CurrentUser>().currentUserDetail);
}

// Before loading, the record's own ID can be empty too, and without the first check it would match
// an empty id.
bool CurrentUser::isMe(const std::string& playerId) { return !playerId.empty() && User()->ID == playerId; }

}  // namespace vantorel
