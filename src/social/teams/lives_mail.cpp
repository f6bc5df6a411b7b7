/*
 * Changes the documents of waiting lives in the store, and follows the current player's own one.
 * The static functions go through changeDocuments, which hands the found documents to a callback
 * that builds the batch. LifeDocListener takes a snapshot into document_, and lives() offers it
 * without the times that the save lists as accepted. accept() writes a time to that list before
 * its removal starts, removeAccepted() works the list off, and receive() shortens it once the life
 * is gone from a snapshot. LastLoadMailUserID names the player whose list this is.
 */
#include "social/teams/lives_mail.h"

#include <algorithm>
#include <set>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "progression/lives/heart_refill_timer.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/document_changes.h"
#include "social/data/user_manager.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

SAVE_KEYS(AcceptedLives)

namespace {

constexpr double RetrySeconds = 30;

/// Removes the fields. A document without fields is deleted.
Batch removeLives(const Document& mail, const std::vector<std::string>& fields) {
    // The document goes when nothing else would remain: 3 fields to remove of 3 delete it, 1 of 3
    // only updates it. The count suffices because both callers pass fields that the document has.
    if (fields.size() >= mail.fields.map().size()) return Batch().remove(mail.path);
    FieldValues values;
    for (const std::string& field : fields) values.emplace(field, removed());
    return Batch().update(mail.path, values);
}

/// The lives that the player has received, but which the store may still hold, by their times of sending.
std::set<int64_t> acceptedLives(const std::string& userId) {
    std::set<int64_t> times;
    for (const std::string& each : splitIds(SPrefs::GetString(keyForStore(AcceptedLives + ("_" + userId)))))
        if (const auto time = numberIn<int64_t>(each)) times.insert(*time);
    return times;
}
void storeAcceptedLives(const std::string& userId, const std::set<int64_t>& times) {
    const std::string key = keyForStore(AcceptedLives + ("_" + userId));
    std::string text;
    for (const int64_t time : times) text += (text.empty() ? "" : ",") + std::to_string(time);
    // receive() stores the list with each snapshot, so an unchanged one isn't written again, and
    // an empty one leaves no key behind.
    if (text != SPrefs::GetString(key)) text.empty() ? SPrefs::DeleteKey(key) : SPrefs::SetString(key, text);
}

}  // namespace

void LifeReqSendGetFunctionality::addLife(Batch& batch, const Document& mail, const std::string& giver) {
    const Player player = AllUsers::GetUserDetail(giver);
    // The second is the field's name, so two lives under the same one would overwrite each other.
    // That is why the mail is needed to choose it.
    const std::string field = std::to_string(freeSecond(mail, UserManager::unixNow()));
    batch.merge(mail.path, {{field, giver + ":" + (player ? player->DisplayName : "")}});
}

Answer<bool> LifeReqSendGetFunctionality::AddLifeRequest(const std::string& userId, const std::string& helpUserId) {
    if (!Identity::isSignedIn() || !AllUsers::Users().has(userId) || !AllUsers::Users().has(helpUserId))
        return Answer(false);
    return changeDocuments("AddLifeRequest", {FirebaseDocumentPaths::GetLBLifeUserData(userId)},
                           [helpUserId](const std::vector<Document>& found) {
                               Batch batch;
                               addLife(batch, found[0], helpUserId);
                               return batch;
                           });
}

Answer<bool> LifeReqSendGetFunctionality::RemoveLifeRequest(const std::string& userId, int64_t time) {
    return changeDocuments("RemoveLifeRequest", {FirebaseDocumentPaths::GetLBLifeUserData(userId)},
                           [field = std::to_string(time)](const auto& found) -> std::optional<Batch> {
                               if (!found[0].fields.has(field)) return {};
                               return removeLives(found[0], {field});
                           });
}

Answer<bool> LifeReqSendGetFunctionality::RemoveLifeRequests(const std::string& userId, int maxRemoveLives) {
    return changeDocuments("RemoveLifeRequests", {FirebaseDocumentPaths::GetLBLifeUserData(userId)},
                           [maxRemoveLives](const auto& found) -> std::optional<Batch> {
                               if (!found[0].exists()) return {};
                               std::vector<std::string> fields;
                               // Takes fields in the map's order until the limit is reached. Of 5
                               // lives, a limit of 2 takes the first 2; a limit of 5 or more takes
                               // them all, and removeLives() then deletes the document.
                               for (const auto& [field, value] : found[0].fields.map())
                                   if (int(fields.size()) < maxRemoveLives) fields.push_back(field);
                               return removeLives(found[0], fields);
                           });
}

Answer<bool> LifeReqSendGetFunctionality::DeleteLifeRequestOf(const std::string& userId) {
    return changeDocuments("DeleteLifeRequestOf", {FirebaseDocumentPaths::GetLBLifeUserData(userId)},
                           [](const auto& found) { return Batch().remove(found[0].path); });
}

// ---- the current player's lives

void LifeDocListener::ListenLivesMails() {
    const std::string userId = Identity::saveId();
    if (isSocialOff() || !Identity::isSignedIn() || userId.empty() || userId == LastLoadMailUserID) return;
    // Must come before the assignment, since stop() clears LastLoadMailUserID. It also drops the
    // lives of the player who was followed before.
    stop();
    LastLoadMailUserID = userId;
    listening_ = documents()->listen(Query(FirebaseDocumentPaths::GetLBLifeUserData(userId)),
                                     [self = Ref(this)](const Snapshot& snapshot) {
                                         if (self) self->receive(snapshot);
                                     });
}

std::map<int64_t, LifeDocListener::Life> LifeDocListener::lives() const {
    std::map<int64_t, Life> all = document_;
    for (const int64_t time : acceptedLives(LastLoadMailUserID)) all.erase(time);
    return all;
}

bool LifeDocListener::accept(int64_t time) {
    const auto waiting = lives();
    if (!waiting.contains(time)) return false;
    if (HeartRefillTimer::areUnlimited()) {
        ToastMessageController::ShowToastMessage("You Have Unlimited Life");
        return false;
    }
    if (HeartRefillTimer::isFull()) {
        ToastMessageController::ShowToastMessage("Your Life is already Full");
        return false;
    }
    ToastMessageController::ShowToastMessage("Congratulations, You have got 1 more life");
    state<HeartRefillTimer>().addLife();
    auto accepted = acceptedLives(LastLoadMailUserID);
    // removeAccepted() takes its work from the save, so the time has to be there first. From here
    // on lives() leaves the life out, and a second accept() of it answers false.
    accepted.insert(time);
    storeAcceptedLives(LastLoadMailUserID, accepted);
    removeAccepted();
    UserManager::UpdatedUserIfRequire();
    changed.raise();
    return true;
}

void LifeDocListener::stop() {
    listening_.stop();
    LastLoadMailUserID.clear();
    IsMailsLoaded = false;
    document_.clear();
    changed.raise();
}

void LifeDocListener::receive(const Snapshot& snapshot) {
    IsMailsLoaded = true;
    document_.clear();
    std::set<int64_t> accepted;
    for (const Document& document : snapshot.documents)
        for (const auto& [field, value] : document.fields.map()) {
            // A field "1767000000" with the text "A7:Ann:B" becomes the time 1767000000, the giver
            // "A7" and the name "Ann:B", as only the first colon divides. Fields whose name isn't
            // a number or whose text has no colon are left out.
            const auto time = numberIn<int64_t>(field);
            const size_t colon = value.isText() ? value.text().find(':') : std::string::npos;
            if (time && colon != std::string::npos)
                document_[*time] = {value.text().substr(0, colon), oneLine(value.text().substr(colon + 1))};
        }
    // With 100 and 200 accepted and a document that holds 200 and 300, the save keeps 200 alone:
    // 100 is gone from the store, and 300 is still on offer.
    for (const int64_t time : acceptedLives(LastLoadMailUserID))
        if (document_.contains(time)) accepted.insert(time);
    storeAcceptedLives(LastLoadMailUserID, accepted);
    removeAccepted();
    changed.raise();
}

/// Removes the accepted lives from the store. The next snapshot confirms it, and then the save forgets them. What fails
/// is tried again after a while.
void LifeDocListener::removeAccepted() {
    // One run at a time is enough, because next() reads the save anew and so finds lives accepted
    // meanwhile.
    if (removing_ || LastLoadMailUserID.empty()) return;
    removing_ = true;
    run(lastingHost(), [this, id = LastLoadMailUserID]() -> Routine {
        std::set<int64_t> tried;
        bool failed = false;
        const auto next = [&] {
            // A removed life stays in the save until a snapshot confirms it, so without `tried`
            // the loop would pick it again and again. 0 means that none is left.
            const auto accepted = acceptedLives(id);
            const auto left = std::ranges::find_if(accepted, [&](int64_t time) { return !tried.contains(time); });
            return left == accepted.end() ? 0 : *left;
        };
        while (const int64_t time = next()) {
            tried.insert(time);
            if (!co_await LifeReqSendGetFunctionality::RemoveLifeRequest(id, time)) failed = true;
        }
        removing_ = false;
        // One retry serves all that failed. It reads LastLoadMailUserID again, so it works for
        // whoever is followed by then.
        if (failed) afterReal(*this, RetrySeconds, [this] { removeAccepted(); });
    });
}

}  // namespace vantorel
