// Runs a live query for those who listen to it, and finds out what each of them doesn't know yet.
#pragma once
#include <chrono>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "records/documents/credentials.h"
#include "records/documents/stored_documents.h"
#include "server/server_store.h"

namespace vantorel {

/// The texts of all documents that players know from their live queries. Above the limit, results keep no further
/// texts, and a change of these documents is sent as a whole. Any thread may use it.
class KnownTexts : public std::enable_shared_from_this<KnownTexts> {
public:
    explicit KnownTexts(size_t most) : most_(most) {}

    /// Against whom a text counts. Anybody can make up devices and have many addresses, but not many accounts.
    struct Payer {
        enum Kind { Anybody, Guest, Account } kind = Anybody;  // anybody on a server where nobody can sign in
        std::string name = {};  // the account or the network address; empty for a guest on this computer
    };
    /// Whether a query of this payer may keep further texts. Nobody can use up the room of all others, and all guests
    /// together not that of those who have signed in.
    bool hasRoom(const Payer&);
    /// Counts the text until nobody needs it any more.
    std::shared_ptr<const std::string> count(std::string text, const Payer&);

private:
    const size_t most_;
    std::mutex mutex_;
    size_t bytes_ = 0, ofGuests_ = 0;
    std::unordered_map<std::string, size_t> ofPayer_;
};

/// The result of a query as a player knows it. Players with the same result share it.
struct KnownResult {
    struct Entry {
        std::string id;
        int64_t version;
        std::shared_ptr<const std::string> text;  // the message with the document; null if a change is sent as a whole
        size_t bytes = 0;                         // of the text, unless the query is for a single document

        bool operator==(const Entry& other) const { return id == other.id && version == other.version; }
    };
    std::vector<Entry> documents;  // in the query's order
    Data lastOrder;  // for canAffect(): the fields of the last one that the query orders by; null below its limit
    bool isClaimed = false;  // by the game, which may say anything
    Data::Map pieces;        // of long documents, by their ids, if it is claimed; see piecesOf()

    bool operator==(const KnownResult& other) const { return documents == other.documents; }
};

/// Returns at least what it takes in memory, without the texts of its documents.
size_t bytesOf(const KnownResult&);

/// Returns whether the result may be another one now that these documents have changed.
bool canAffect(const std::vector<StoredDocument>& changed, const Query&, const KnownResult&);

/// How many parts of a chat a player may ask for one after the other. By then it has all of it.
inline constexpr int MostParts = 999;
/// Returns how many parts of a chat the game has, or 0 for all.
int partsIn(const KnownResult&);

/// A worker thread calls read(), and nothing else uses the run meanwhile.
class QueryRun {
public:
    using Text = std::shared_ptr<const std::string>;
    struct Delivery {
        std::shared_ptr<const Caller> caller;
        std::shared_ptr<const KnownResult> known;   // before the run, and then after it
        bool inParts = false;                       // as the game has asked for
        int parts = 0;                              // of a growing collection that it gets, or 0 for all
        std::vector<Text> messages = {};            // without their beginning; none when the result is the same
        Reply reply = {Reply::Error::Offline, {}};  // until the run has read it; an exception may end the run before
    };

    /// The query must outlive the run. The result of an earlier one saves memory when it is still the same.
    QueryRun(const Query& query, std::shared_ptr<const KnownResult> earlier, std::shared_ptr<KnownTexts> known,
             KnownTexts::Payer payer);

    std::vector<Delivery> deliveries;
    size_t postponed = 0;  // the last deliveries, which need another run because this one has taken too much
    std::shared_ptr<const KnownResult> latest;
    double seconds = 0;        // that it took
    size_t longestChange = 0;  // the bytes of a message to somebody who had got an earlier result

    void read(ServerStore&);

private:
    using Shared = std::shared_ptr<const KnownResult>;
    /// What a player gets who is on the list.
    struct WithOwn {
        Reply reply;
        StoredDocument own;
        Shared result;
    };

    bool isLongEnough() const;
    bool isLatest(const std::vector<StoredDocument>& found);
    void readOnce(ServerStore&);
    void readForEach(ServerStore&);
    void read(Delivery&, const std::vector<StoredDocument>& found);
    void readWithOwn(Delivery&, std::vector<StoredDocument> found, size_t place, StoreReading&);
    void deliver(Delivery&, const std::vector<StoredDocument>& found, const Shared& result);
    std::vector<StoredDocument> newestParts(const std::vector<StoredDocument>& found, int parts) const;
    Shared resultOf(const std::vector<StoredDocument>& found, const KnownResult* earlier);
    std::vector<std::string> differences(const Delivery&, const std::vector<StoredDocument>& found);
    const Text& textOf(const StoredDocument&);

    const Query& query_;
    const bool isSeenByAll_;  // or each player may see the same version differently, such as the own claim in a letter
    const std::shared_ptr<KnownTexts> known_;
    const KnownTexts::Payer payer_;
    std::chrono::steady_clock::time_point begin_;                             // of read()
    size_t bytes_ = 0;                                                        // of the messages
    std::map<std::tuple<Shared, Shared, bool>, std::vector<Text>> messages_;  // by what was and is known, and `inParts`
    std::unordered_map<StoredDocument, Text> texts_;                          // each document is serialised once
    // By the caller, and by the text of the own document if the caller knows it already.
    std::map<std::pair<Caller, std::optional<Text>>, WithOwn> withOwn_;
};

}  // namespace vantorel
