#include "social/teams/lives_mail.h"

#include "accounts/identity/identity.h"
#include "core/online/cloud.h"
#include "progression/lives/heart_refill_timer.h"
#include "rewards/claim.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/document_changes.h"
#include "social/data/document_paths.h"
#include "social/data/user_manager.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

/// Removes the fields. A document without fields is deleted.
Batch removeLives(const Document& mail, const std::vector<std::string>& fields) {
    if (fields.size() >= mail.fields.map().size()) return Batch().remove(mail.path);
    FieldValues values;
    for (const std::string& field : fields) values.emplace(field, removed());
    return Batch().update(mail.path, values);
}

}  // namespace

void LifeReqSendGetFunctionality::addLife(Batch& batch, const Document& mail, const std::string& giver) {
    const Player player = AllUsers::GetUserDetail(giver);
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
                               for (const auto& [field, value] : found[0].fields.map())
                                   if (int(fields.size()) < maxRemoveLives) fields.push_back(field);
                               return removeLives(found[0], fields);
                           });
}

Answer<bool> LifeReqSendGetFunctionality::DeleteLifeRequestOf(const std::string& userId) {
    return changeDocuments("DeleteLifeRequestOf", {FirebaseDocumentPaths::GetLBLifeUserData(userId)},
                           [](const auto& found) { return Batch().remove(found[0].path); });
}

void LifeDocListener::ListenLivesMails() {
    const std::string userId = Identity::saveId();
    if (isSocialOff() || !Identity::isSignedIn() || userId.empty() || userId == LastLoadMailUserID) return;
    stop();
    LastLoadMailUserID = userId;
    listening_ = documents()->listen(Query(FirebaseDocumentPaths::GetLBLifeUserData(userId)),
                                     [self = Ref(this)](const Snapshot& snapshot) {
                                         if (self) self->receive(snapshot);
                                     });
}

void LifeDocListener::accept(int64_t time) {
    if (HeartRefillTimer::AreUnlimited()) return ToastMessageController::ShowToastMessage("You Have Unlimited Life");
    if (HeartRefillTimer::IsFull()) return ToastMessageController::ShowToastMessage("Your Life is already Full");
    const auto life = lives.extract(time);
    if (life.empty()) return;
    changed.raise();
    run(lastingHost(), [this, time, sender = life.mapped(), id = Identity::saveId()]() -> Routine {
        if (!co_await LifeReqSendGetFunctionality::RemoveLifeRequest(id, time)) {  // it is still in the mail
            if (id == Identity::saveId()) lives.emplace(time, sender);
            changed.raise();
            ToastMessageController::ShowToastMessage("Something Went Wrong ! Please Try Again Later !");
            co_return;
        }
        state<HeartRefillTimer>().AddLife();
        showStored({.box = RewardBoxType::None}, {{RewardType::NormalHeart, 1}});
        ToastMessageController::ShowToastMessage("Congratulations, You have got 1 more life");
    });
}

void LifeDocListener::stop() {
    listening_.stop();
    LastLoadMailUserID.clear();
    lives.clear();
}

void LifeDocListener::receive(const Snapshot& snapshot) {
    lives.clear();
    for (const Document& document : snapshot.documents)
        for (const auto& [field, value] : document.fields.map()) {
            const auto time = numberIn<int64_t>(field);
            const size_t colon = value.isText() ? value.text().find(':') : std::string::npos;
            if (time && colon != std::string::npos)
                lives[*time] = {value.text().substr(0, colon), value.text().substr(colon + 1)};
        }
    changed.raise();
}

}  // namespace vantorel
