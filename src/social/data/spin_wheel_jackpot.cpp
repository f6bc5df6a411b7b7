/*
 * Keeps the last jackpot winner in a single document, which each new win overwrites and
 * GetSpinJackPotUser() turns back into a Winner.
 */
#include "social/data/spin_wheel_jackpot.h"

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"

namespace vantorel {

void SpinWheelJackpot::AddSpinJackPotUser(const std::string& userId) {
    if (isSocialOff() || !Identity::isSignedIn() || trimmed(userId).empty()) return;
    // The time is taken now, because loading the player can take a while and would make the win
    // look later.
    run(lastingHost(), [userId, time = GameUtilities::Now().ticks]() -> Routine {
        // CurrentUser::User() is used below, so without a loaded record nothing is written.
        if (!co_await UserManager::loadCurrentUser()) co_return;
        const Player player = CurrentUser::User();
        DebugClass::debug(RequestType::Update, "AddSpinJackPotUser");
        documents()->set(FirebaseDocumentPaths::GetSpinJackpotUserRoot(), {{"Time", time},
                                                                           {"UserId", userId},
                                                                           {"DisplayName", player->DisplayName},
                                                                           {"AvtarPic", player->AvtarPic},
                                                                           {"AvtarFrame", player->AvtarFrame}});
    });
}

Answer<SpinWheelJackpot::Winner> SpinWheelJackpot::GetSpinJackPotUser() {
    if (isSocialOff()) return Answer(Winner());
    Answer<Winner> answer;
    documents()->get(lastingHost(), FirebaseDocumentPaths::GetSpinJackpotUserRoot(),
                     [answer](const Reply&, const Document& document) {
                         DebugClass::debug(RequestType::Read, "GetSpinJackPotUser");
                         Winner winner;
                         // Without a document the winner goes out as it is, with time 0 and a null
                         // user.
                         if (document.exists()) {
                             std::string id;
                             readField(document["Time"], winner.time);
                             readField(document["UserId"], id);
                             // The document lies at a path of its own, so its fields are put under
                             // the path of the winner. recordOf() takes the id from that path, and
                             // it replaces a blank name.
                             winner.user =
                                 UserManager::recordOf({FirebaseDocumentPaths::GetLBUserData(id), document.fields, 0});
                         }
                         answer.give(winner);
                     });
    return answer;
}

}  // namespace vantorel
