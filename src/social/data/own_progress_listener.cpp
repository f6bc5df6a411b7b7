/*
 * Listens to the document of the signed-in player and merges each snapshot into the save, profile
 * first, before onRead passes the record on.
 */
#include "social/data/own_progress_listener.h"

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/time/server_time_check_controller.h"
#include "records/documents/document_paths.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"

namespace vantorel {

void OwnProgressListener::follow() {
    const std::string player = documents() && Identity::isSignedIn() ? Identity::saveId() : "";
    // follow() may be called repeatedly: the same player keeps the running listener, and an empty
    // id, as after a sign-out, only stops it.
    if (player == player_) return;
    player_ = player;
    listening_.stop();
    if (player.empty()) return;
    listening_ = documents()->listen(
        Query(FirebaseDocumentPaths::GetLBUserData(player)), [self = Ref(this)](const Snapshot& now) {
            // A late snapshot may belong to a player who has left, and must not get into the next
            // one's save.
            if (!self || self->player_ != Identity::saveId()) return;
            // The first merge waits for the date, see UserManager.
            if (ServerTimeCheckController::isDateAwaited() && !CurrentUser::isMe(self->player_)) return;
            for (const Document& document : now.documents) {
                LBUserDetail published(document.fields, document.id());
                CurrentUserDataManager::takeProfile(published);
                CurrentUserDataManager::merge(published);
                self->onRead.raise(published);
            }
        });
}

}  // namespace vantorel
