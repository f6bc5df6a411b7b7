// Who may access the messages of the inbox, and where the claims of their rewards are kept.
//
// A message lists in claimedBy who has claimed it. Thousands may do that at once, so each player's claims are in a
// document of their own, and players see only themselves in the list. Lists from earlier versions count too.
#include <algorithm>

#include "core/vantorel.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

bool lists(const Data& claimedBy, const std::string& player) {
    return claimedBy.isList() && std::ranges::find(claimedBy.list(), Data(player)) != claimedBy.list().end();
}

Document withOwnClaim(const Document& message, const std::string& player, const DocumentLookup& stored) {
    const Document& claims = stored(Paths::getInboxClaims(player));
    const bool isClaimed = claims.fields.has(message.id()) || lists(message["claimedBy"], player);
    Data::Map shown{{"claimedBy", isClaimed ? Data::List{player} : Data::List()}};
    shown.insert(message.fields.map().begin(), message.fields.map().end());  // keeps this list
    // With the version of the claims, two devices can't claim at the same moment.
    return {message.path, std::move(shown), std::max(message.version, claims.version)};
}

/// Stores the claim of a player who adds the own id to the list.
void toOwnClaims(const Batch::Write& write, const Caller& caller, Batch& stored) {
    const auto claimedBy = write.fields.find("claimedBy");
    const bool isClaim = write.kind == Batch::Kind::Update && write.fields.size() == 1 &&
                         claimedBy != write.fields.end() && claimedBy->second.data.isList() &&
                         !claimedBy->second.data.list().empty() &&
                         claimedBy->second.data.list().back() == caller.claimedPlayer;
    if (isClaim)
        stored.merge(Paths::getInboxClaims(caller.claimedPlayer), {{write.document.id(), true}});
    else
        stored.writes.push_back(write);
}

const DocumentView messages(Paths::GetInboxCollection(), {withOwnClaim, toOwnClaims});

/// Operators write messages, see operatorOf.
const DocumentRule inbox("FBLeaderBoardNew/LeaderBoard/Inbox/*", [](const Access& access) { return !access.writes; });

/// A player claims each message once.
const DocumentRule claims("FBLeaderBoardNew/LeaderBoard/InboxClaims/{player}", [](const Access& access) {
    if (access.player.empty() || access.player != access.names[0]) return false;
    if (!access.writes) return true;
    if (!access.after.exists()) return false;
    Data expected = access.before.exists() ? access.before.fields : Data(Data::Map());
    for (const auto& [message, value] : access.after.fields.map()) {
        if (expected.has(message)) continue;
        const Document& claimed = access.other(Paths::GetInboxDocument(message));
        if (!claimed.exists() || lists(claimed["claimedBy"], access.player)) return false;
        expected[message] = true;
    }
    return expected == access.after.fields && expected != access.before.fields;
});

}  // namespace
}  // namespace vantorel
