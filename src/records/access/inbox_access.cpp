// Who may access the messages of the inbox.
#include <algorithm>

#include "core/vantorel.h"
#include "records/documents/document_rules.h"

namespace vantorel {
namespace {

/// Operators write messages, see operatorOf. A player may only add their own id to those who have claimed one.
const DocumentRule inbox("FBLeaderBoardNew/LeaderBoard/Inbox/*", [](const Access& access) {
    if (!access.writes) return true;
    if (access.player.empty() || !access.before.exists() || !access.after.exists()) return false;
    Data expected = access.before.fields;
    Data::List& claimedBy = expected["claimedBy"].list();
    if (std::ranges::find(claimedBy, Data(access.player)) != claimedBy.end()) return false;
    claimedBy.emplace_back(access.player);
    return access.after.fields == expected;
});

}  // namespace
}  // namespace vantorel
