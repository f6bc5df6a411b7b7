// A message of the inbox. An operator writes it for all players (tools/community); the game adds notes of its own.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

struct InboxRewardDataType {
    int SelectRewardType = 0;  // the number of a RewardType; a newer game may have more of them
    int Amount = 0;
    RECORD(InboxRewardDataType, SelectRewardType, Amount)
};

/// Its fields are those of the document.
struct InboxMessage {
    int64_t messageSendTime = 0;  // in ticks; its text is the document's id
    std::string messageText{};    // may hold markup, and in the document \n for a line break
    std::vector<InboxRewardDataType> messageRewardData{};
    std::vector<std::string> sendTo{};     // begins with the platform, "Android" or "IOS"
    std::vector<std::string> claimedBy{};  // the players who have claimed the rewards
    std::string version{};
    RECORD(InboxMessage, messageSendTime, messageText, messageRewardData, sendTo, claimedBy, version)

    /// Returns nothing for a broken document, which is logged.
    static std::optional<InboxMessage> read(const Document&);

    std::string id() const { return std::to_string(messageSendTime); }
    DocumentPath document() const;
    bool isClaimedBy(const std::string& player) const;
    /// Returns nothing unless all rewards are known to this game and positive.
    std::vector<RewardDataType> rewards() const;
};

}  // namespace vantorel
