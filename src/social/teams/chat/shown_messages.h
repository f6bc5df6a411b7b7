// Which messages have a row in a chat.
#pragma once
#include "core/vantorel.h"
#include "social/teams/message_types_class.h"

namespace vantorel {

/// No screen opens the global chat yet. Its messages have the form of GameFriendChatData, and its documents are in
/// FirebaseDocumentPaths::GetGlobalChatCollection().
enum class ChatKind { Team, Private, Global };

/// Says no to requests that are answered, or that concern others, and to what this kind of chat doesn't have.
bool canShowMessage(const MessageTypesClass&, ChatKind);

}  // namespace vantorel
