// What a player does with the messages of team-mates. Each pays coins exactly once, and says why it does nothing.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "records/chat/message_types_class.h"

namespace vantorel {

struct ChatAnswers {
    static constexpr int HelpReward = 100;

    /// Sends a life to the team-mate who asks for lives. It costs none of the player's own.
    static Answer<bool> help(const MessageTypesClass& request, Ref<Object> flyFrom);
    /// Takes the player's share of a season pass gift.
    static Answer<bool> claimGift(const MessageTypesClass& gift, Ref<Object> flyFrom);

    /// True for a request that has been answered, or whose sender has gone, as far as this device knows.
    static bool isObsolete(const MessageTypesClass&);
    /// Deletes all such messages of a sender, if the store agrees.
    static Answer<bool> removeObsolete(const std::string& teamId, const std::string& senderId);
};

}  // namespace vantorel
