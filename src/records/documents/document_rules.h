// Access rules for documents. The store checks them on every request, so no screen can bypass them.
#pragma once
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date.h"
#include "records/documents/documents.h"

namespace vantorel {

/// Returns a document that stays valid while the rules are asked. It may not exist.
using DocumentLookup = std::function<const Document&(const DocumentPath&)>;

/// One read or write of one document. All the writes of a commit to the same document count as one.
struct Access {
    const Caller& caller;
    const std::string& player;  // the player that the caller has proved to be, or empty
    bool writes;
    const Document& before;                              // the stored document
    const Document& after;                               // the document after the commit; equals `before` for a read
    const DocumentLookup& other;                         // looks up another document as the commit leaves it
    const DocumentLookup& otherBefore;                   // looks it up as it is stored
    const std::function<bool(const Query&)>& anyStored;  // whether a stored document matches, readable or not
    std::vector<std::string> names;                      // the names that the pattern's stars matched
    /// Counts the documents that the commit writes and that match then.
    std::function<int64_t(const Query&)> countWritten = [](const Query&) { return 0; };
    Date now = {};  // of a commit, on the store's clock
    /// Fields that the commit writes with their stored values, which the player doesn't see. They count as changed, or
    /// a commit that is otherwise allowed would tell whether a guess is right.
    std::set<std::string> guessed = {};
};

/// Grants access to the documents that match a pattern. All rules are in src/records/access:
///
///     const DocumentRule saves("Saves/{player}/Data/*", [](const Access& a) { return a.player == a.names[0]; });
///
/// `{player}` is a star that stands for the player who owns the document. Without it, the document counts as that of
/// others, whatever its name is: players choose the names of teams and chats, also one that is somebody's save id.
///
/// Nobody can access a document that no rule matches.
class DocumentRule {
public:
    /// Changes a document before it is stored: it shortens one that grows with time, such as a chat, and corrects what
    /// the writer's clock got wrong. `bytes` is the document's size as JSON. The writer's `claimedPlayer` is
    /// proven. Returns whether it has changed anything.
    using Tidy =
        std::function<bool(Document&, size_t bytes, const Caller& writer, const DocumentLookup& stored, Date now)>;
    DocumentRule(std::string pattern, std::function<bool(const Access&)> allows, Tidy = {});
};

/// Lets players search the collections that match a pattern: everybody, or whom `allows` accepts before the store reads
/// any of it. Nobody can search a collection that no rule matches. A query for one document needs no such rule, but
/// must be plain.
class QueryRule {
public:
    struct Request {
        const Caller& caller;
        const Query& query;
        const DocumentLookup& stored;
        std::vector<std::string> names;  // the names that the pattern's stars matched
    };
    explicit QueryRule(std::string pattern, std::function<bool(const Request&)> allows = {});
};

/// Lets everybody read a collection. Only writes then need a rule.
class PublicCollection {
public:
    explicit PublicCollection(CollectionPath);
};

/// A collection to which strangers may add, such as the chat of a team. A player's query finds all that its members
/// have written, but of the others only a few documents, which were written last. So strangers can't push out the
/// members'. When those of the others are too long together, it finds only their requests in some.
class SharedCollection {
public:
    /// Gets the names that the pattern's stars matched, and returns the ids of the members' documents.
    using Members =
        std::function<std::vector<std::string>(const std::vector<std::string>& names, const DocumentLookup&)>;
    /// A request is a text that begins with `request`, in a field with a number as its name.
    SharedCollection(std::string pattern, Members, std::string request);
};

/// A collection whose documents grow with time, such as a chat. Games get the newest part of them first, because all of
/// it takes minutes on a slow line.
class GrowingCollection {
public:
    /// Leaves about the newest `bytes` in the documents. Returns whether it has removed anything.
    using KeepNewest = std::function<bool(std::vector<Document>&, size_t bytes)>;
    GrowingCollection(std::string pattern, KeepNewest);
};

/// Decides whether a caller is the player that it claims to be. A claim that no rule accepts counts for nothing.
class PlayerClaimRule {
public:
    using Accepts = std::function<bool(const Caller&, const DocumentLookup& stored)>;
    explicit PlayerClaimRule(Accepts);
};

/// The patterns of all rules. The endurance test of the server makes up paths from them.
std::vector<std::string> documentPatterns();

/// A star in the pattern stands for any name.
bool matches(std::string_view pattern, std::string_view path);

bool isOwn(const DocumentPath&, const std::string& player);
/// Returns patterns of the same documents, for a database that looks for them.
std::vector<std::string> ownDocuments(const std::string& player);

// Stores call these.
std::string provenPlayer(const Caller&, const DocumentLookup& stored);  // the value of Access::player
bool isPublic(const CollectionPath&);
bool isAllowed(Access);                                                // fills in `names` for each rule
const DocumentRule::Tidy* tidyingOf(const DocumentPath&);              // null for most
const GrowingCollection::KeepNewest* newestOf(const CollectionPath&);  // null unless it is a GrowingCollection
/// Asks the QueryRules.
bool maySearch(const Caller&, const Query&, const DocumentLookup& stored);
/// Returns nothing unless it is a SharedCollection.
std::optional<std::vector<std::string>> membersOf(const CollectionPath&, const DocumentLookup& stored);
std::string requestIn(const CollectionPath&);  // how the requests in a SharedCollection begin

}  // namespace vantorel
