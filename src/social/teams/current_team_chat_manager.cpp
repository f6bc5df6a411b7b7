/*
 * Holds the chat of one team in memory, as a document for each sender with a message in each
 * field. Snapshots from the listener go through receive to read, which updates two views of the
 * same messages: senders_, by player and field, and places_, in the order of display. Whoever
 * changes one has to change the other. GetChatMessageData walks places_ and mixes in what the
 * outbox hasn't sent yet. Messages of players who aren't loaded yet wait in their document until
 * loadSenders has fetched the names.
 */
#include "social/teams/current_team_chat_manager.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/online/internet.h"
#include "core/session/player_state.h"
#include "engine/scene/game.h"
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
    // A call for the team already listened to ends here, so repeated calls don't load the chat
    // again.
    if (isSocialOff() || !Identity::isSignedIn() || trimmed(team).empty() || team == previousTeamChatID) return;
    // This clears the id and the loading state, so both are set after it. The id has to be there
    // before a snapshot comes, because read passes it on.
    FlusOldChatPanel();
    previousTeamChatID = team;
    loading_ = ChatLoading::All;
    listening_ = documents()->listen(Query(FirebaseDocumentPaths::GetLBTeamChatHistory(team)),
                                     [self = Ref(this)](const Snapshot& snapshot) {
                                         if (self) self->receive(snapshot);
                                     });
}

void CurrentTeam_ChatManager::FlusOldChatPanel() {
    // Stopped first, so that the old team's messages don't flow into the emptied maps. The event
    // comes last, when listeners find the chat empty.
    listening_.stop();
    loading_ = ChatLoading::None;
    previousTeamChatID.clear();
    senders_.clear();
    places_.clear();
    onTeamPanelChatModified.raise();
}

void CurrentTeam_ChatManager::receive(const Snapshot& snapshot) {
    // While a snapshot offers older messages, they are requested at once. The state returns to
    // None with the first snapshot that offers none.
    loading_ = snapshot.loadOlder ? ChatLoading::Older : ChatLoading::None;
    if (snapshot.loadOlder) snapshot.loadOlder(true);
    for (const DocumentChange& change : snapshot.changes) {
        const std::string& id = change.document.id();
        // A removed document is read as an empty one, which takes its messages out of places_.
        // Erasing just the sender would leave them on display.
        read(senders_[id],
             change.kind == DocumentChange::Kind::Removed ? Document{change.document.path, {}} : change.document);
        if (change.kind == DocumentChange::Kind::Removed) senders_.erase(id);
    }
    readAgain();
    constexpr double Pause = 10;  // others may write all the time, and each request delays the player's own
    const double now = gameClock().realTime;
    std::vector<std::string> unknown;
    for (auto& [id, sender] : senders_) {
        if (AllUsers::Users().has(id) || now < sender.nextLoad) continue;
        // Set before the request starts, so that snapshots arriving meanwhile don't repeat it. A
        // sender asked for at 100 is asked for again at 110 at the earliest.
        sender.nextLoad = now + Pause;
        unknown.push_back(id);
    }
    if (!unknown.empty()) loadSenders(unknown);
}

std::vector<DocumentPath> CurrentTeam_ChatManager::senders() const {
    std::vector<DocumentPath> all;
    for (const auto& [id, sender] : senders_) all.push_back(sender.document.path);
    return all;
}

Document CurrentTeam_ChatManager::messagesOf(const std::string& team, const std::string& player) const {
    // An empty document without a path means that nothing is known, because it is another team or
    // the chat is still loading. A path without fields means that the player has no messages here.
    if (team != previousTeamChatID || loading_ == ChatLoading::All) return {};
    const auto found = senders_.find(player);
    return found == senders_.end() ? Document{FirebaseDocumentPaths::GetChatUserDoc(team, player), {}}
                                   : found->second.document;
}

int64_t CurrentTeam_ChatManager::newestTime(const std::string& team, int64_t latest) const {
    int64_t newest = 0;
    // Goes through all places, because they are sorted by group before time. With times 100, 250
    // and 400 and a latest of 300, the result is 250; without a match it is 0.
    if (team == previousTeamChatID)
        for (const Place& place : places_)
            if (place.time <= latest) newest = std::max(newest, place.time);
    return newest;
}

Routine CurrentTeam_ChatManager::loadSenders(std::vector<std::string> ids) {
    co_await LoadTeamUsersFromFirebase::LoadUsersData(std::move(ids));
    readAgain();
}

/// Notices have the name of their sender, who may have been renamed or loaded in the meantime.
void CurrentTeam_ChatManager::readAgain() {
    for (auto& [id, sender] : senders_) {
        const Player player = AllUsers::GetUserDetail(id);
        // A sender isn't current if the player was unknown at the last reading, or if
        // RemoveMessage took something out.
        if (player && (!sender.isCurrent || sender.name != player->DisplayName)) read(sender, sender.document);
    }
    onNewMsgAddUpdate.raise();
}

/// Reads what has changed, because a chat may be long, and its members may write all the time. A message that is still
/// there keeps its record, because rows hold it.
void CurrentTeam_ChatManager::read(Sender& sender, const Document& now) {
    const Player player = AllUsers::GetUserDetail(now.id());
    const std::string name = player ? player->DisplayName : "";
    std::map<std::string, ChatMessage> messages;
    const Data::Map none;
    for (const auto& [field, value] : now.exists() ? now.fields.map() : none) {
        // Taking each known message out of the old map leaves there, after the loop, just those
        // whose field has vanished.
        auto known = sender.messages.extract(field);
        if (known && sender.name == name && sender.document[field] == value) {
            messages.insert(messages.end(), std::move(known));
            continue;
        }
        // The place is looked up by the message's contents, so it has to go before they are
        // overwritten below.
        if (known) places_.erase(Place(known.mapped()));
        auto message = player ? readMessage(field, value, previousTeamChatID, player->ID, name) : std::nullopt;
        if (!message) continue;
        ChatMessage& kept = messages[field] = known ? known.mapped() : std::make_shared<MessageTypesClass>();
        *kept = std::move(*message);
        places_.emplace(kept);
    }
    for (const auto& [field, gone] : sender.messages) places_.erase(Place(gone));
    // Assigned at the end, because the loop compares with the old name and document. Without a
    // player the sender stays not current, and readAgain tries again once the player is loaded.
    sender = {now, name, std::move(messages), bool(player), sender.nextLoad};
}

// The key copies what it sorts by. Founding comes first and requests last, so requests stand below
// all other messages, however old they are.
CurrentTeam_ChatManager::Place::Place(const ChatMessage& of)
    : group(of->type() == MessageType::StartNewTeamType        ? Group::Founding
            : of->type() == MessageType::RequestToJoinTeamType ? Group::Requests
                                                               : Group::Others),
      time(of->Messagetime),
      sender(of->UserID),
      message(of) {}

std::vector<ChatMessage> CurrentTeam_ChatManager::GetChatMessageData(
    size_t most, const std::function<bool(const MessageTypesClass&)>& canShow) const {
    // The outbox finds out which of the player's own messages have arrived, and adds the others.
    std::vector<ChatMessage> unsent;
    if (const auto me = senders_.find(CurrentUser::User()->ID); me != senders_.end())
        for (const auto& [field, message] : me->second.messages) unsent.push_back(message);
    const auto arrived = ptrdiff_t(unsent.size());
    playerState<ChatOutbox>().addTo(unsent, previousTeamChatID);
    // With 3 arrived messages and 2 added by the outbox, the first 3 of the 5 go and the 2 unsent
    // ones remain.
    unsent.erase(unsent.begin(), unsent.begin() + arrived);

    std::vector<ChatMessage> all;  // the last one first
    const auto add = [&](const ChatMessage& message) {
        if (!canShow || canShow(*message)) all.push_back(message);
    };
    auto place = places_.rbegin();
    // Goes from the bottom of the chat upwards. With a limit of 5, one request and two unsent
    // messages leave room for the two newest others. Messages that canShow rejects don't count,
    // and unsent ones are added without regard to the limit.
    for (; place != places_.rend() && place->group == Place::Group::Requests && all.size() < most; ++place)
        add(place->message);
    for (const ChatMessage& message : unsent | std::views::reverse) add(message);
    for (; place != places_.rend() && place->group != Place::Group::Founding && all.size() < most; ++place)
        add(place->message);
    // With room left, the walk can only have stopped at the founding group, which is at the start
    // of places_.
    if (place != places_.rend() && all.size() < most) add(places_.begin()->message);  // a team is founded once
    std::ranges::reverse(all);
    return all;
}

void CurrentTeam_ChatManager::RemoveMessage(const MessageTypesClass& message) {
    const auto sender = senders_.find(message.UserID);
    if (sender == senders_.end()) return;
    const auto gone = sender->second.messages.extract(message.field());
    if (!gone) return;
    places_.erase(Place(gone.mapped()));
    // The document itself is unchanged, so the next readAgain goes through it again, and a message
    // whose field is still there comes back.
    sender->second.isCurrent = false;
    onTeamPanelChatModified.raise();
}

void CurrentTeam_ChatManager::DeleteChatTypeAllMessages() {
    // The team's id is copied before the wait, so the deletion keeps to this team even if the
    // player changes teams meanwhile.
    run(lastingHost(), [team = CurrentUser::User()->TeamID]() -> Routine {
        const bool deleted = co_await Team_Chat_Operations::DeleteAllChatTypeMessages(team);
        ToastMessageController::ShowToastMessage(deleted ? "Chat history has been deleted"
                                                         : "Something Went Wrong ! Please Try Again Later !");
    });
}

}  // namespace vantorel
