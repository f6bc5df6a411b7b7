#include "social/teams/current_team_chat_manager.h"

#include <algorithm>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/online/internet.h"
#include "core/session/player_state.h"
#include "records/documents/document_paths.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/team_chat_operations.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

void CurrentTeam_ChatManager::ListenMyTeamChat() {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!!");
    const std::string& team = CurrentUser::User()->TeamID;
    if (isSocialOff() || !Identity::isSignedIn() || trimmed(team).empty() || team == previousTeamChatID) return;
    FlusOldChatPanel();
    previousTeamChatID = team;
    loading_ = ChatLoading::All;
    listening_ = documents()->listen(Query(FirebaseDocumentPaths::GetLBTeamChatHistory(team)),
                                     [self = Ref(this)](const Snapshot& snapshot) {
                                         if (self) self->receive(snapshot);
                                     });
}

void CurrentTeam_ChatManager::FlusOldChatPanel() {
    listening_.stop();
    loading_ = ChatLoading::None;
    previousTeamChatID.clear();
    senders_.clear();
    messages_.clear();
    onTeamPanelChatModified.raise();
}

void CurrentTeam_ChatManager::receive(const Snapshot& snapshot) {
    loading_ = snapshot.loadOlder ? ChatLoading::Older : ChatLoading::None;
    if (snapshot.loadOlder) snapshot.loadOlder();
    senders_ = snapshot.documents;
    rebuild();
    std::vector<std::string> unknown;
    for (const Document& sender : senders_)
        if (!AllUsers::Users().has(sender.id())) unknown.push_back(sender.id());
    if (!unknown.empty()) loadSenders(unknown);
}

Document CurrentTeam_ChatManager::messagesOf(const std::string& team, const std::string& player) const {
    if (team != previousTeamChatID || loading_ == ChatLoading::All) return {};
    const auto found = std::ranges::find(senders_, player, &Document::id);
    return found == senders_.end() ? Document{FirebaseDocumentPaths::GetChatUserDoc(team, player), {}} : *found;
}

Routine CurrentTeam_ChatManager::loadSenders(std::vector<std::string> ids) {
    co_await LoadTeamUsersFromFirebase::LoadUsersData(std::move(ids));
    rebuild();
}

/// A message that is still there keeps its record, because rows hold it.
void CurrentTeam_ChatManager::rebuild() {
    const auto before = std::exchange(messages_, {});
    for (const Document& sender : senders_) {
        const Player player = AllUsers::GetUserDetail(sender.id());
        if (!player) continue;
        for (const auto& [field, value] : sender.fields.map()) {
            auto message = readMessage(field, value, previousTeamChatID, player->ID, player->DisplayName);
            if (!message) continue;
            const std::pair key(message->Messagetime, player->ID);
            const auto known = before.find(key);
            ChatMessage& kept = messages_[key] =
                known == before.end() ? std::make_shared<MessageTypesClass>() : known->second;
            *kept = std::move(*message);
        }
    }
    onNewMsgAddUpdate.raise();
}

std::vector<ChatMessage> CurrentTeam_ChatManager::GetChatMessageData() const {
    std::vector<ChatMessage> founding, others, requests;
    // They are in order, because the store gives each new one a later time than all others have.
    for (const auto& [key, message] : messages_) {
        const MessageType type = message->type();
        if (type == MessageType::StartNewTeamType)
            founding.push_back(message);
        else
            (type == MessageType::RequestToJoinTeamType ? requests : others).push_back(message);
    }
    if (founding.size() > 1) founding.resize(1);
    playerState<ChatOutbox>().addTo(others, previousTeamChatID);
    founding.insert(founding.end(), others.begin(), others.end());
    founding.insert(founding.end(), requests.begin(), requests.end());
    return founding;
}

void CurrentTeam_ChatManager::RemoveMessage(const MessageTypesClass& message) {
    if (messages_.erase({message.Messagetime, message.UserID})) onNewMsgAddUpdate.raise();
}

void CurrentTeam_ChatManager::DeleteChatTypeAllMessages() {
    run(lastingHost(), [team = CurrentUser::User()->TeamID]() -> Routine {
        const bool deleted = co_await Team_Chat_Operations::DeleteAllChatTypeMessages(team);
        ToastMessageController::ShowToastMessage(deleted ? "Chat history has been deleted"
                                                         : "Something Went Wrong ! Please Try Again Later !");
    });
}

}  // namespace vantorel
