// The chat of the player's team, kept up to date:
//
//     auto& chat = state<CurrentTeam_ChatManager>();
//     chat.onNewMsgAddUpdate.listen(*this, [this] { refresh(); });
//     chat.ListenMyTeamChat();
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "records/chat/message_types_class.h"
#include "records/documents/documents.h"
#include "social/data/chat_loading.h"

namespace vantorel {

class CurrentTeam_ChatManager : public Mortal {
public:
    /// Does nothing for a guest or without a team, or when it already listens. Offline it shows a toast.
    void ListenMyTeamChat();
    void FlusOldChatPanel();  // stops, and forgets the messages

    ChatLoading loading() const { return loading_; }
    const std::vector<Document>& senders() const { return senders_; }  // all of them, with the loaded messages
    /// Returns the document with a player's messages as it was last received, or one without a path.
    Document messagesOf(const std::string& team, const std::string& player) const;
    /// Returns the messages as the list shows them: the founding notice, the others by time, and the requests to join.
    std::vector<ChatMessage> GetChatMessageData() const;
    void RemoveMessage(const MessageTypesClass&);  // until the store says otherwise

    /// The leader's button that clears the chat. It answers with a toast.
    void DeleteChatTypeAllMessages();

    Signal<> onNewMsgAddUpdate;        // a message was added, changed or removed
    Signal<> onTeamPanelChatModified;  // the chat has begun anew

private:
    void receive(const Snapshot&);
    Routine loadSenders(std::vector<std::string> ids);
    void rebuild();

    std::string previousTeamChatID;
    Listening listening_;
    ChatLoading loading_ = ChatLoading::None;
    std::vector<Document> senders_;
    std::map<std::pair<int64_t, std::string>, ChatMessage> messages_;  // by time and sender
};

}  // namespace vantorel
