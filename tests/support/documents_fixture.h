// Two players on one document store, and collections with simple access rules.
#pragma once
#include <optional>

#include "records/documents/document_index.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "support/game_test.h"
#include "support/store_under_test.h"
#include "support/unsteady_documents.h"

namespace test_documents {

using namespace vantorel;

inline const CollectionPath Players("TestPlayers"), Teams("TestTeams");
// Everybody may read a player, but only the player may write it: ann can write TestPlayers/ann and
// not TestPlayers/bob.
inline const DocumentRule players("TestPlayers/*", [](const Access& a) { return !a.writes || a.player == a.names[0]; });
inline const DocumentRule teams("TestTeams/*", [](const Access&) { return true; });
// Membership is looked up in the player's own document, not in the team. If the Team of ann is
// "red", she may read all of TestTeams/red/Messages, but write only the message with the id "ann".
inline const DocumentRule chat("TestTeams/*/Messages/*", [](const Access& a) {
    const bool member = a.other(Players / a.player)["Team"] == a.names[0];
    return member && (!a.writes || a.player == a.names[1]);
});

/// A collection that grows with the number of players. Everybody may read it, except for secret entries.
inline const CollectionPath Ranks("TestRanks");
// Reading depends on the stored document, so an entry becomes unreadable once its Secret is true.
// Writing is open to all.
inline const DocumentRule ranks("TestRanks/*", [](const Access& a) { return a.writes || a.before["Secret"] != true; });
inline const DocumentIndex ranksIndexes[] = {
    DocumentIndex(Query(Ranks).equal("Name", "")),
    DocumentIndex(Query(Ranks).contains("Friends", "")),
    DocumentIndex(Query(Ranks).equal("Land", "").orderByDescending("Score")),
    DocumentIndex(Query(Ranks).greater("Date", 0).less("Date", 0).orderBy("Score"), {10}),
};
// TestPlayers has a rule for its documents above, but none for queries here.
inline const QueryRule searches[] = {QueryRule("TestTeams"), QueryRule("TestTeams/*/Messages"), QueryRule("TestRanks")};

// A claim holds only if the caller's "Test" account has the same id as the claimed player. An
// empty claim is refused whatever the accounts are.
inline const PlayerClaimRule claims([](const Caller& caller, const DocumentLookup&) {
    return !caller.claimedPlayer.empty() && caller.account("Test") == caller.claimedPlayer;
});

// Both clients come from the same store, so a test can write as one player and read as the other.
// The fixture borrows the store and doesn't own it.
struct DocumentsFixture : GameTest {
    explicit DocumentsFixture(StoreUnderTest& shared) : store(shared) {
        // Gives ann the device "ann's device", a "Test" account with the id "ann" and the claim to
        // be "ann", which is just what `claims` accepts.
        for (const auto& [client, player] : {std::pair(&ann, "ann"), std::pair(&bob, "bob")})
            client->actAs({player + std::string("'s device"), {{"Test", player, player}}, player});
    }

    using Error = Reply::Error;

    StoreUnderTest& store;
    Mortal owner;
    UnsteadyDocuments ann{store.client()}, bob{store.client()};

    // Running out of time fails the test but doesn't end it, so the lines after it still run.
    void until(const std::function<bool()>& isDone) { EXPECT_TRUE(store.stepUntil(isDone)) << "it takes too long"; }

    // Turns a call with a callback into one that waits. It also checks the rule that an answer
    // never comes inside the call itself, which callers could otherwise come to depend on. After a
    // timeout the result is a default Reply.
    Reply replyTo(const std::function<void(Documents::Done)>& call) {
        std::optional<Reply> result;
        call([&](const Reply& reply) { result = reply; });
        EXPECT_FALSE(result) << "answered inside the call";
        until([&] { return result.has_value(); });
        return result.value_or(Reply());
    }
    // Returns the error instead of expecting success, so that tests can check refused writes too.
    Error write(Documents& by, const Batch& batch, const std::vector<Document>& unchanged = {}) {
        return replyTo([&](auto done) { by.commit(owner, batch, unchanged, done); }).error;
    }
    // Pass the expected error to test a refusal; on a mismatch the query is printed as well.
    std::vector<Document> find(Documents& by, const Query& query, Error expected = Error::None) {
        std::vector<Document> all;
        const Reply reply = replyTo([&](auto done) {
            by.find(owner, query, [&all, done](const Reply& answer, const std::vector<Document>& found) {
                all = found;
                done(answer);
            });
        });
        EXPECT_EQ(reply.error, expected) << reply.text << toMessage(query).toJson();
        return all;
    }
    // Keeps the order of the results and puts a space after each id, so ann and bob give "ann bob
    // " and no results give "".
    std::string ids(Documents& by, const Query& query) {
        std::string all;
        for (const Document& document : find(by, query)) all += document.id() + " ";
        return all;
    }
    Document read(Documents& by, const DocumentPath& path, Error expected = Error::None) {
        Document found;
        const Reply reply = replyTo([&](auto done) {
            by.get(owner, path, [&found, done](const Reply& answer, const Document& document) {
                found = document;
                done(answer);
            });
        });
        EXPECT_EQ(reply.error, expected) << reply.text;
        return found;
    }
};

}  // namespace test_documents
