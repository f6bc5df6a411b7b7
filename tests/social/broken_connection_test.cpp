// Each operation that players can start, with a connection that breaks at its first, second, third ... request.
#include "social/operations.h"

using namespace operations_test;

namespace {

// Each test instance gets one entry of operations through GetParam(), which supplies prepare,
// start and hasHappened for a fresh Community.
struct BrokenConnection : testing::TestWithParam<SocialOperation> {
    /// Returns what the operation answers. It must do so in time, and take the spinner down.
    static std::optional<bool> perform(Community& community) {
        community.ann.use();
        const std::optional<Answer<bool>> answer = GetParam().start(community);
        // An empty answer means that the operation reports nothing, so there is nothing to wait
        // for. Otherwise about ten seconds pass at most, in steps of a tenth.
        for (double passed = 0; passed < 10 && answer && !answer->given(); passed += .1) community.steps(.1);
        EXPECT_TRUE(!answer || answer->given());
        // For operations without an answer, this second is all the time they get to finish.
        community.steps(1);
        EXPECT_FALSE(state<LoaderController>().isActive);
        return answer && answer->given() ? std::optional(community.await(*answer)) : std::nullopt;
    }
};

TEST_P(BrokenConnection, LeavesNothingHalfDoneAndAllowsARetry) {
    constexpr int MostRequests = 20;
    int request = 0;
    // Each pass starts afresh and breaks one request later than the last. An operation with three
    // requests breaks in passes 0, 1 and 2; in pass 3 the failure stays unused, broke becomes
    // false, and request ends at 4.
    for (bool broke = true; broke && request < MostRequests; request++) {
        SCOPED_TRACE("request " + std::to_string(request + 1));
        Community community(false);
        GetParam().prepare(community);
        community.markAll();
        const auto before = community.contents();

        UnsteadyDocuments& connection = *community.ann.connection;
        connection.successes = request;
        connection.failures = 1;
        const std::optional<bool> answer = perform(community);
        // A failure count of 0 tells that the operation got as far as the request that breaks.
        // This must be read before the next line resets both counters for the retry.
        broke = connection.failures == 0;
        connection.successes = connection.failures = 0;

        const bool happened = GetParam().hasHappened(community);
        if (answer) EXPECT_EQ(*answer, happened);
        if (!broke) EXPECT_TRUE(happened);
        if (!happened) {
            EXPECT_EQ(community.contents(), before);
            // Somebody else changes Ann's document before she tries again.
            community.write(Batch().update(Paths::GetLBUserData(community.ann.id), {{"ViewedUsers", community.cy.id}}));
            // An operation without an answer gives nullopt, which also differs from false.
            // hasHappened then decides alone.
            EXPECT_NE(perform(community), false);
            EXPECT_TRUE(GetParam().hasHappened(community)) << "the retry";
            EXPECT_EQ(community.stored(Paths::GetLBUserData(community.ann.id))["ViewedUsers"], community.cy.id);
        }
        // A write that replaces a whole document instead of merging fields would lose "Later".
        // Documents that weren't there before, and those in the team collection, are exempt.
        for (const Document& document : community.all())
            if (before.contains(document.path.text()) && document.path.collection() != Paths::GetLBTeamPath())
                EXPECT_TRUE(document.fields.has("Later")) << document.path.text();
    }
    // Without any request, the first pass would already end the loop with request at 1.
    EXPECT_GT(request, 1) << "the operation makes no request";
    EXPECT_LT(request, MostRequests);
}

TEST_P(BrokenConnection, MalformedDocumentsStopNothing) {
    Community community(true);
    GetParam().prepare(community);
    EXPECT_NE(perform(community), false);
    EXPECT_TRUE(GetParam().hasHappened(community));
}

/// Changes what players may change as often as they like.
void distract(Community& community, int value) {
    Batch batch;
    if (!community.annsTeam.empty())
        batch.merge(Paths::GetChatUserDoc(community.annsTeam, Stranger),
                    {{std::to_string(1000 + value), "ChatType:hi"}});
    for (const Document& document : community.all()) {
        const CollectionPath& collection = document.path.collection();
        if (collection == Paths::GetLBTeamPath())
            batch.update(document.path, {{"TrmScore", value}, {"Help", value}, {"LastUpdateTime", value}});
        else if (document.id() != community.ann.id && collection == Paths::GetLBDataPath())
            batch.update(document.path, {{"Slogan", std::to_string(value)}, {"MaxWinStreak", value}});
        else if (document.id() != community.ann.id && collection.text().ends_with("/Messages"))
            batch.update(document.path, {{std::to_string(1000 + value), "ChatType:hi"}});
    }
    const auto others = operatorOf(community.store);
    community.await(others->commit(batch));  // fails when a document has just been deleted
    // Many strangers together can ask for friendship and withdraw that all the time.
    const auto askOrWithdraw = [&](const std::vector<Document>& found) {
        auto list = FriendDocuments::friends(found[0]).value();
        const GameFriendRequest request{"999", community.ann.id, 1};
        // Removing first keeps the request single: it is in the list after odd values and gone
        // after even ones.
        list.removeRequest(request);
        if (value % 2) list.gameFriendRequests.push_back(request);
        return Batch().merge(found[0].path, FriendDocuments::fields(list));
    };
    community.await(others->transact({FriendDocuments::UserGameFriendDataBase() / community.ann.id}, askOrWithdraw));
}

TEST_P(BrokenConnection, NobodyHoldsItUpByWritingAllTheTime) {
    Community community(false);
    GetParam().prepare(community);
    community.ann.use();
    // A request takes longer than the .1 between two calls of distract, so documents change while
    // it is under way.
    community.ann.connection->delay = .3;
    const std::optional<Answer<bool>> answer = GetParam().start(community);
    for (int i = 1; i < 150 && (answer ? !answer->given() : !GetParam().hasHappened(community)); i++) {
        distract(community, i);
        community.steps(.1);
    }
    EXPECT_TRUE(GetParam().hasHappened(community));
}

TEST_P(BrokenConnection, NobodyHoldsItUpWithOddValuesInTheOwnRecord) {
    Community community(false);
    GetParam().prepare(community);
    Data::Map record = LBUserDetail().ToDictionary();
    // The merge below leaves out these three fields, so Bob's record keeps its own values for
    // them.
    for (const char* needed : {"TeamID", "LastUpdateTime", "ReachLevel"}) record.erase(needed);
    FieldValues odd;
    // Each value gets the wrong kind: texts become the number 7, everything else the text "x".
    for (const auto& [field, value] : record) odd.emplace(field, value.isText() ? Data(7) : Data("x"));
    community.bob.use();
    EXPECT_TRUE(community.await(documents()->merge(Paths::GetLBUserData(community.bob.id), odd)));
    community.steps(.3);
    community.ann.use();
    if (const auto answer = GetParam().start(community)) community.await(*answer);
    community.steps(1);
    EXPECT_TRUE(GetParam().hasHappened(community));
}

// The prefix is empty, and the operations' names become part of the test names, so they must be
// unique and fit for that.
INSTANTIATE_TEST_SUITE_P(, BrokenConnection, testing::ValuesIn(operations),
                         [](const auto& test) { return std::string(test.param.name); });

}  // namespace
