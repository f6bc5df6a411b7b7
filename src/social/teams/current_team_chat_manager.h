// The chat of the player's team, kept up to date:
//
//     auto& chat = state<CurrentTeam_ChatManager>();
//     chat.onNewMsgAddUpdate.listen(*this, [this] { refresh(); });
//     chat.ListenMyTeamChat();
#pragma once
#include <compare>
#include <functional>
#include <limits>
#include <map>
#include <set>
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
    std::vector<DocumentPath> senders() const;  // the documents of all who have written
    /// Returns the document with a player's messages as it was last received, or one without a path.
    Document messagesOf(const std::string& team, const std::string& player) const;
    /// Returns the time of the last message until then, or 0 if there is none or the chat isn't loaded.
    int64_t newestTime(const std::string& team, int64_t latest) const;
    /// Returns the messages as the list shows them: the founding notice, the others by time, and the requests to join.
    /// A chat may be long, so its list asks only for the last ones that it can show.
    std::vector<ChatMessage> GetChatMessageData(
        size_t most = std::numeric_limits<size_t>::max(),
        const std::function<bool(const MessageTypesClass&)>& canShow = {}) const;
    void RemoveMessage(const MessageTypesClass&);  // until the store says otherwise

    /// The leader's button that clears the chat. It answers with a toast.
    void DeleteChatTypeAllMessages();

    Signal<> onNewMsgAddUpdate;        // a message was added, changed or removed
    Signal<> onTeamPanelChatModified;  // the chat has begun anew, or the player has removed a message

private:
    struct Sender {
        Document document;                            // as it was last received
        std::string name;                             // when the messages were read
        std::map<std::string, ChatMessage> messages;  // by field
        bool isCurrent = false;                       // the messages are those of the document
        double nextLoad = 0;                          // real time; some senders have no record
    };
    /// Where a message is in the list. Changed messages must leave it before they change.
    struct Place {
        enum class Group { Founding, Others, Requests } group;
        int64_t time;
        std::string sender;
        ChatMessage message;
        explicit Place(const ChatMessage&);
        auto operator<=>(const Place&) const = default;
    };
    void receive(const Snapshot&);
    Routine loadSenders(std::vector<std::string> ids);
    void readAgain();
    void read(Sender&, const Document& now);

    std::string previousTeamChatID;
    Listening listening_;
    ChatLoading loading_ = ChatLoading::None;
    std::map<std::string, Sender> senders_;  // by id
    std::set<Place> places_;                 // of all messages
};

}  // namespace vantorel
