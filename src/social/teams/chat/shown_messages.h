// Which messages have a row in a chat.
#pragma once
#include "core/vantorel.h"
#include "records/chat/message_types_class.h"
#include "records/players/friends_records.h"

namespace vantorel {

/// No screen opens the global chat yet. Its documents are in FirebaseDocumentPaths::GetGlobalChatCollection().
enum class ChatKind { Team, Private, Global };

using GlobalChatData = GameFriendChatData;
/// Returns a message of a private or the global chat as the rows show it.
ChatMessage messageOf(const GameFriendChatData&);

/// Says no to requests that are answered, or that concern others, and to what this kind of chat doesn't have.
/// An invitation names its team by the id only. It shows when the team is loaded (see TeamManager::findOrFetch), and
/// not if the team is gone.
bool canShowMessage(const MessageTypesClass&, ChatKind);

}  // namespace vantorel
