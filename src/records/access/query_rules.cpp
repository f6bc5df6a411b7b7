// Which searches players may make. They find only what the player may read, but their time and their cost depend on all
// that the store reads for them. So these are the searches of games, and all others are refused before it reads
// anything.
#include <algorithm>

#include "core/vantorel.h"
#include "records/access/save_access.h"
#include "records/documents/document_rules.h"

namespace vantorel {
namespace {

using Request = QueryRule::Request;

/// Otherwise anybody could find out whether a mail address has an account.
bool forOwnDeviceOrAccount(const Request& request) {
    return std::ranges::any_of(request.query.conditions, [&](const Query::Condition& condition) {
        const std::string own =
            condition.field == MappingDeviceField ? request.caller.device : request.caller.account(condition.field);
        return !own.empty() && condition.value == own;
    });
}

bool inOwnSave(const Request& request) {
    return isHolder(request.caller, request.stored(saveMappings() / request.names[0]));
}

bool plain(const Request& request) { return request.query.isPlain(); }

// Private chats, lists of playmates, lives, visitors and claims are missing, because games know the paths of their own.
const QueryRule searches[] = {
    QueryRule("FBLeaderBoardNew/LeaderBoard/LBDataNewTST"),              // players, only with an index
    QueryRule("FBLeaderBoardNew/LeaderBoard/LBTeam"),                    // teams, only with an index
    QueryRule("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages", plain),  // strangers find only their own words
    QueryRule("FBLeaderBoardNew/LeaderBoard/Inbox", plain),
    QueryRule("UniqueIDPlatformRootNewTST", forOwnDeviceOrAccount),
    QueryRule("SaveUserDataRoot/*/Data", inOwnSave),
};

}  // namespace
}  // namespace vantorel
