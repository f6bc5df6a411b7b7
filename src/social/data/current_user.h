// The player's own record.
#pragma once
#include "core/vantorel.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

class CurrentUser {
public:
    /// Never returns null: before the record is loaded it is an empty one.
    static const Player& User();
    static void Initialize();  // starts again with an empty record
    /// Does nothing while offline, so that the last record stays in use.
    static void SetCurrentUser(Player);

    /// A guest always counts as loaded.
    static bool IfUserLogin();
    static bool IfUserNotLogin();  // the guest's own record is loaded
    static bool IsCurrentUserLoaded() { return IfUserLogin() || IfUserNotLogin(); }
    static bool isMe(const std::string& playerId);  // false for an empty id

private:
    Player currentUserDetail;
};

}  // namespace vantorel
