// The messages in the player's inbox, and the claims of their rewards:
//
//     state<InboxHandler>().AddMessage({.messageText = GetLocalizedString("Welcome back!")});
//     if (co_await state<InboxHandler>().LoadInboxMessages()) show(state<InboxHandler>().messages());
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engagement/inbox/inbox_message.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

namespace vantorel {

enum class InboxClaim {
    Paid,
    TakenBefore,  // on another device, or on this one before the player signed in or out
    Failed
};

/// state<InboxHandler>()
class InboxHandler : public Mortal {
public:
    /// Reads the operator's messages, and answers whether that worked. If not, the old ones stay.
    Answer<bool> LoadInboxMessages();
    /// Returns the operator's messages for this platform, the newest first, and then the game's own notes.
    std::vector<InboxMessage> messages() const;

    /// Adds a note that only this player sees, until the game ends or `isCurrent` returns false. Of several with the
    /// same text, such as requests of players with the same name, one is shown.
    void AddMessage(InboxMessage, std::function<bool()> isCurrent = {});
    Signal<const InboxMessage&> onInboxMessageDataAdded;

    /// A message counts as claimed for everybody who plays on this save. Each sign-out may bring a new guest id.
    static bool isClaimed(const InboxMessage&);
    /// Pays a message's rewards once to each player, also when several devices claim them at once. The answer comes
    /// within 10 seconds, unless the store may have accepted the claim by then.
    Answer<InboxClaim> MakeUserMessageRewardClaimed(const InboxMessage&);
    /// Pays the claims that the store has accepted, but that a lost connection or the end of the game has cut off.
    void payNotedClaims();

    void clear();

private:
    struct ClaimProgress;
    struct Note {
        InboxMessage message;
        std::function<bool()> isCurrent;
    };
    Routine claimOnce(InboxMessage, std::string player, Answer<InboxClaim>, std::shared_ptr<ClaimProgress>);
    Routine payAccepted();
    std::vector<InboxMessage> received_;
    std::vector<Note> notes_;
    std::vector<std::string> underWay_;  // the messages whose claim is on its way to the store
};

}  // namespace vantorel
