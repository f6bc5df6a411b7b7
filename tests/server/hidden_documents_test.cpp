// Eve tries to find out what she may not see of Ann. Each of her requests grows by own bytes until the server's answer
// changes. That must happen at the same size, whatever Ann's documents hold.
#include <gtest/gtest.h>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "records/players/friends_records.h"
#include "server/memory_store.h"
#include "server/server_store.h"
#include "support/postgres.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

// The upper end of the search in learnsFrom(). The questions divide it to fit their documents: a
// half is 1,100,000 bytes, a quarter 550,000, and one absent document for every 5,000 bytes makes
// 440.
constexpr int MostBytes = 2'200'000;

std::string textOf(int bytes) { return std::string(size_t(bytes), 'x'); }

/// Everybody may write there, as in a team that has the same number as Ann.
const CollectionPath Notes = CollectionPath("TestNotes") / "ann" / "Data";
// Nothing below names this object or the next; constructing them is what makes the rules for their
// test collections known.
const DocumentRule notes("TestNotes/*/Data/*", [](const Access&) { return true; });

/// Like saves, but each document may be as long as the store allows.
const DocumentRule longSaves("TestLongSaves/{player}/Data/*", [](const Access& access) {
    // The first name in the path picks the save mapping that the caller must hold: for
    // TestLongSaves/eve/Data/1 it is Eve's.
    return isHolder(access.caller, access.other(saveMappings() / access.names[0]));
});

// Eve with a database of her own, in which only what is hidden from her differs from that of
// another Eve. The order of the members matters: the store needs the connection, so the database
// is made before it and goes after it.
struct Eve {
    const Postgres postgres;
    // The device's limit is chosen to lie within reach of the questions: the sixteen saves take
    // 15,760,000 of its 17,000,000 bytes. The hourly limit is far higher, because every step of
    // every search writes again.
    const std::unique_ptr<ServerStore> store = openServerStore(
        {.database = postgres.connection, .limits = {.deviceBytes = 17'000'000, .writtenBytesPerHour = 2'000'000'000}});
    const Caller eve{"phone", {}, "eve", false}, guest{"phone", {}, "eve", false, true};
    const DocumentPath annsList = FriendDocuments::UserGameFriendDataBase() / "ann",
                       ownList = FriendDocuments::UserGameFriendDataBase() / "eve",
                       record = Paths::GetLBUserData("ann"), visitors = Paths::getLBVisitors("ann");
    const FieldValues request = FriendDocuments::fields(UserGameFriendsData{{{"eve", "ann", 1}}, {}});
    // Kept so that learnsFrom() can write it again before each question.
    const Batch hidden;
    std::vector<DocumentPath> saves;

    explicit Eve(Batch hiddenOfAnn) : hidden(std::move(hiddenOfAnn)) {
        write(Batch()
                  .set(saveMappings() / "eve", {{MappingDeviceField, "phone"}})
                  .set(Paths::GetLBUserData("eve"), {{"ReachLevel", 1}})
                  .set(record, {{"ReachLevel", 1}}));
        EXPECT_TRUE(commit(asking())) << "the first who asks creates the list";
        // The search for Ann's name stops soon after all these, and Ann's and Eve's records.
        for (int i = 0; i < 203; i++)
            write(Batch().set(Paths::GetLBUserData(i < 198 ? std::to_string(i) : "zoe" + std::to_string(i)),
                              {{"DisplayName", "Ann"}, {"x", textOf(42'250)}}));
        // Sixteen documents of 985,000 bytes bring Eve close to several limits. About 1.2 MB are
        // left on the device, which is less than MostBytes, so the searches find the point at
        // which the answer changes.
        for (int i = 1; i <= 16; i++) {
            saves.push_back(save(i));
            EXPECT_TRUE(commit(Batch().set(save(i), {{"a", textOf(985'000)}})));
        }
    }
    // The numbers 1 to 16 stay for good, 17 and 18 are filled by single questions and removed
    // before the next, and those from 100 on are never written.
    static DocumentPath save(int number) {
        return CollectionPath("TestLongSaves") / "eve" / "Data" / std::to_string(number);
    }
    // A request stands in both lists, the sender's and the receiver's, and both are written in one
    // commit.
    Batch asking() const { return Batch().merge(ownList, request).merge(annsList, request); }
    void write(const Batch& batch) const {
        Caller someOperator;
        someOperator.isOperator = true;
        EXPECT_TRUE(store->commit(someOperator, batch, {}, nullptr));
    }
    Reply commit(const Batch& batch) const { return store->commit(eve, batch, {}, nullptr); }
    // What was found is dropped. Only the reply counts here, as the question is whether the size
    // of Ann's documents shows in it.
    Reply get(std::vector<DocumentPath> paths) const {
        std::vector<StoredDocument> found;
        return store->read()->get(eve, paths, found);
    }

    /// Returns the first answer, and how many own bytes change it.
    std::string learnsFrom(const std::function<Reply(int bytes)>& ask) const {
        const auto answer = [&](int bytes) {
            // Each question must meet the same state, whatever the one before has changed. A
            // request that went through, for example, would otherwise still be in Ann's list and
            // in Eve's at the next size.
            write(Batch(hidden).remove(ownList).remove(save(17)).remove(save(18)));
            const Reply reply = ask(bytes);
            // The wording counts as much as the kind of error, since either could give something
            // away.
            return std::string(nameOf(reply.error)) + " " + reply.text;
        };
        std::string first = answer(0);
        int same = 0, other = MostBytes;
        // If even the largest size changes nothing, there is no point to search for. Questions
        // that ignore the size end here, too, with the answer alone.
        if (answer(other) == first) return first;
        // Halves the range while `same` gets the first answer and `other` a different one. It
        // starts in the middle at 1,100,000 and needs about 21 turns until the two are neighbours.
        // This presumes that the answer changes only once as the size grows.
        while (other - same > 1) {
            const int middle = (same + other) / 2;
            (answer(middle) == first ? same : other) = middle;
        }
        return first + " until " + std::to_string(same);
    }
    /// Returns what happens to writes that would leave nothing of Eve's, or only her own visit.
    std::string learnsFromWrites() const {
        std::string all;
        // `empty` is a well-formed list with nobody in it, and `sum` adds a number to the field
        // that holds the list. Ann's list may be missing, short or full, so each write meets a
        // different state in each database.
        const FieldValues empty = FriendDocuments::fields(UserGameFriendsData()), visit{{"eve", true}},
                          sum{{FriendDocuments::DocumentGameFriendsData, increment(2)}};
        // Four contents with four kinds make sixteen writes. A removal carries no fields, so the
        // three removals of the list are the same write.
        for (const auto& [path, fields] : {std::pair(annsList, empty), std::pair(annsList, FieldValues()),
                                           std::pair(annsList, sum), std::pair(visitors, visit)})
            for (const auto kind : {Batch::Kind::Set, Batch::Kind::Merge, Batch::Kind::Update, Batch::Kind::Remove}) {
                Batch batch;
                batch.writes.push_back({kind, path, kind == Batch::Kind::Remove ? FieldValues() : fields});
                all += learnsFrom([&](int) { return commit(batch); }) + ", ";
            }
        return all;
    }
    // Asks everything in a fixed order, as the elements of a braced list are evaluated from left
    // to right. What one question leaves behind is therefore the same for each Eve. The
    // description before each answer shows in a failed comparison what has differed.
    std::vector<std::string> learns() const {
        return {"whether the list and the visitors exist: " + learnsFromWrites(),
                "a long field in the list: " +
                    learnsFrom([&](int bytes) { return commit(Batch().merge(annsList, {{"x", textOf(bytes)}})); }),
                "a long field in the record: " +
                    learnsFrom([&](int bytes) { return commit(Batch().merge(record, {{"x", textOf(bytes)}})); }),
                "a long field after a number that may grow too large: " + learnsFrom([&](int bytes) {
                    // The sum fits or not depending on what is hidden: 5 Gems make INT64_MAX - 4,
                    // but 50 go beyond the largest number. An answer about the overflow would tell
                    // Eve how many Ann has.
                    return commit(Batch().merge(record, {{"Gems", increment(INT64_MAX - 9)}, {"x", textOf(bytes)}}));
                }),
                "a long field after a number that is added to a text: " + learnsFrom([&](int bytes) {
                    // Only one of the three databases holds a text in PaidReceipts, to which
                    // nothing can be added. In the others the field is absent.
                    return commit(Batch().merge(record, {{"PaidReceipts", increment(1)}, {"x", textOf(bytes)}}));
                }),
                "the list beside own documents: " + learnsFrom([&](int bytes) {
                    // An operator writes these, so that only the reading meets a limit. Ann's list
                    // comes last, beside eighteen documents of Eve's, and its length must not move
                    // the size at which the answer changes.
                    write(Batch().set(save(17), {{"a", textOf(bytes / 2)}}).set(save(18), {{"a", textOf(bytes / 2)}}));
                    std::vector<DocumentPath> paths = saves;
                    paths.insert(paths.end(), {save(17), save(18), annsList});
                    return get(paths);
                }),
                "a request beside own documents: " + learnsFrom([&](int bytes) {
                    Batch batch = asking();
                    // Each small increment touches a save of 985,000 bytes, 3,940,000 together, so
                    // the commit is large before save 17 adds its part. Ann's list is in the same
                    // batch and differs in length between the databases.
                    for (int i = 1; i <= 4; i++) batch.merge(save(i), {{"b", increment(1)}});
                    return commit(batch.set(save(17), {{"a", textOf(bytes / 4)}}));
                }),
                "a guess of what Ann has written to her team, beside many documents: " + learnsFrom([&](int bytes) {
                    // The guess is exactly what Ann has written in one database, where the merge
                    // would change nothing. In another she has written "ChatType:No", and in the
                    // third nothing.
                    Batch batch = Batch().merge(Paths::GetChatUserDoc("t", "ann"), {{"3", "ChatType:Yes"}});
                    for (const DocumentPath& path : saves) batch.merge(path, {});
                    std::vector<Document> absent;
                    // Says of documents that were never stored that they are absent, with version
                    // 0. One more for every 5,000 bytes makes the request grow without writing
                    // more.
                    for (int i = 0; i < bytes / 5'000; i++) absent.push_back({save(100 + i), Data(), 0});
                    return store->commit(guest, batch, absent, nullptr);
                }),
                "what the device may still store: " + learnsFrom([&](int bytes) {
                    return commit(
                        Batch().set(save(17), {{"a", textOf(bytes / 2)}}).set(save(18), {{"a", textOf(bytes / 2)}}));
                }),
                "what it may still store beside documents that name Ann, when Eve claims to be her: " +
                    learnsFrom([&](int bytes) {
                        // Eve's device with Ann's id. The claim is false, so it must not open up
                        // room that Eve would not have under her own name.
                        const Caller claimer{"phone", {}, "ann", false};
                        const FieldValues half{{"a", textOf(bytes / 2)}};
                        // These two documents have Ann's name in their path but are written by
                        // Eve. If they were charged to Ann, Eve's device would seem to have more
                        // room left.
                        Reply reply = commit(Batch().set(Notes / "1", half).set(Notes / "2", half));
                        if (reply)
                            reply = store->commit(claimer, Batch().set(save(17), {{"a", textOf(70'000)}}), {}, nullptr);
                        // learnsFrom() does not know these two, so they have to go here, or the
                        // next size would start with less room.
                        write(Batch().remove(Notes / "1").remove(Notes / "2"));
                        return reply;
                    }),
                "how many have Ann's name: " + learnsFrom([&](int bytes) {
                    // A record may grow only a little, so 100 bytes of the question become one
                    // here, 22,000 at most. It adds to the 203 records called Ann, whose texts
                    // alone make 8,576,750 bytes, until the search meets its limit.
                    write(Batch().set(Paths::GetLBUserData("eve"),
                                      {{"TeamID", ""}, {"DisplayName", "Ann"}, {"x", textOf(bytes / 100)}}));
                    std::vector<StoredDocument> found;
                    const Reply reply =
                        store->read()->find(eve, Query(Paths::GetLBDataPath()).equal("DisplayName", "Ann"), found);
                    // The number of records is part of the answer, so one record more or less is
                    // noticed even if no error comes.
                    return Reply{reply.error, reply.text + std::to_string(found.size())};
                }),
                "a guess who has visited Ann: " +
                    learnsFrom([&](int) { return commit(Batch().merge(visitors, {{"eve", true}, {"bob", true}})); }),
                "whether Ann has an account: " + learnsFrom([&](int) {
                    // Writes the save and its mapping together. In one database Ann has no mapping
                    // at all, so this could pass there for the first save of a new player, while
                    // in the others the id is taken. The answer has to be the same.
                    const Batch takeOver = Batch()
                                               .merge(saveDocuments("ann") / "GlobalData", {{"a", 1}})
                                               .merge(saveMappings() / "ann", {{MappingDeviceField, "phone"}});
                    return store->commit(guest, takeOver, {}, nullptr);
                })};
    }
};

TEST(HiddenDocuments, ChangeNoAnswerToAStranger) {
    const DocumentPath list = FriendDocuments::UserGameFriendDataBase() / "ann", record = Paths::GetLBUserData("ann"),
                       visitors = Paths::getLBVisitors("ann"), messages = Paths::GetChatUserDoc("t", "ann");
    UserGameFriendsData many;
    for (int i = 0; i < 50; i++) many.gameFriends.push_back({std::to_string(i), std::to_string(i)});
    // The next request makes room for itself, in the list of the one who asked first, too.
    const GameFriendRequest oldest{"bob", "ann", 1};
    many.gameFriendRequests.assign(UserGameFriendsData::MostReceived, oldest);
    // Index 0 keeps bob as its sender, the others become "1", "2" and so on. Otherwise the list
    // would hold one request many times over instead of being full of different ones.
    for (int i = 1; i < UserGameFriendsData::MostReceived; i++)
        many.gameFriendRequests[size_t(i)].sentFromUser = std::to_string(i);
    // TeamID and DisplayName are the same in all three databases, because Eve searches for the
    // name. What differs is the rest: the list, Gems, PaidReceipts, the visitors, the message and
    // the account.
    const Eve few(Batch()
                      .set(list, FriendDocuments::fields(UserGameFriendsData()))
                      .set(record, {{"TeamID", ""}, {"DisplayName", "Ann"}, {"Gems", 5}})
                      .set(visitors, {{"cat", true}})
                      .set(messages, {{"3", "ChatType:Yes"}})
                      .set(saveMappings() / "ann", {{"Google", Data::List{"ann@example.com"}}}));
    // The removals are not idle: this batch is written again before each question, and Eve's own
    // requests create such documents. The constructor alone already makes a list for Ann.
    const Eve none(Batch()
                       .remove(list)
                       .set(record, {{"TeamID", ""}, {"DisplayName", "Ann"}})
                       .remove(visitors)
                       .remove(messages)
                       .remove(saveMappings() / "ann"));
    // Ann's list is full here, and bob's own list holds the oldest request, too, since making room
    // reaches into it.
    const Eve much(
        Batch()
            .set(list, FriendDocuments::fields(many))
            .set(FriendDocuments::UserGameFriendDataBase() / "bob",
                 FriendDocuments::fields(UserGameFriendsData{{oldest}, {}}))
            .set(record, {{"TeamID", ""}, {"DisplayName", "Ann"}, {"Gems", 50}, {"PaidReceipts", textOf(1000)}})
            .set(visitors, {{"bob", true}})
            .set(messages, {{"3", "ChatType:No"}})
            .set(saveMappings() / "ann", {{MappingDeviceField, "tablet"}}));
    // Asked once and kept, since the whole round is slow and both comparisons need it.
    const std::vector<std::string> learnt = few.learns();
    EXPECT_EQ(learnt, much.learns());
    EXPECT_EQ(learnt, none.learns());
}

/// The time of the answer would tell what is stored if a false claim allowed more, or if a refusal ended the work
/// early.
TEST(HiddenDocuments, CostAFalseClaimerAsMuchAsAnybody) {
    // Static, so that the rule's lambda can reach it without a capture. The comma operator lets
    // the rule count the checks for a write and still allow everything.
    static int asked;
    static const DocumentRule counting("TestNotes/*/Counted/*",
                                       [](const Access& access) { return asked += access.writes, true; });
    MemoryStore store;
    // Ann's save belongs to the tablet, so the claim that the phone makes below is false.
    store.write(Batch().set(saveMappings() / "ann", {{MappingDeviceField, "tablet"}}));
    const auto answer = [&](const std::string& claimed, const Batch& batch) {
        const Reply reply = store.commit({"phone", {}, claimed, false}, batch, {}, nullptr);
        return std::string(nameOf(reply.error)) + " " + reply.text;
    };
    const DocumentPath save = saveDocuments("ann") / "GlobalData";
    const Batch huge = Batch().merge(save, {{"GameTotalCoins", increment(INT64_MAX)}});
    // The same batch goes in with the false claim and with no claim. Error and text have to agree,
    // so nothing about the sum may come through for the claimer.
    EXPECT_EQ(answer("ann", huge), answer("", huge));

    // The answer is of no interest here. What counts is that the rule of the second document was
    // still asked after the first had been refused.
    answer("ann", Batch().merge(save, {{"a", 1}}).merge(CollectionPath("TestNotes") / "ann" / "Counted" / "1", {}));
    EXPECT_EQ(asked, 1) << "the save, which is refused, comes first";
}

/// Otherwise the time and the cost of a search would tell something of them.
TEST(HiddenDocuments, AreNotReadForAStrangersSearch) {
    const Caller eve{"phone", {{"Google", "eve@example.com"}}, "eve", false, true};
    MemoryStore store;
    store.write(Batch().set(saveMappings() / "eve",
                            {{MappingDeviceField, "phone"}, {"Google", Data::List{"eve@example.com"}}}));
    // An account may be searched for only by what the caller has proved: the address counts for
    // Google but not for Apple, and the device only if it is the caller's own. For the inbox and a
    // team's chat the plain query passes, while a limit or an order added to it is refused.
    const struct {
        Query query;
        bool isAllowed;
    } cases[] = {
        {Query(saveMappings()).contains("Google", "eve@example.com"), true},
        {Query(saveMappings()).contains("Google", "ann@example.com"), false},
        {Query(saveMappings()).contains("Apple", "eve@example.com"), false},
        {Query(saveMappings()).equal(MappingDeviceField, "phone"), true},
        {Query(saveMappings()).equal(MappingDeviceField, "tablet"), false},
        {Query(saveMappings()), false},
        {Query(saveDocuments("eve")), true},
        {Query(saveDocuments("ann")), false},
        {Query(FriendDocuments::UserGameFriendDataBase()), false},
        {Query(FriendDocuments::UserGameFriendshipDataBase()), false},
        {Query(Paths::getLBLives()), false},
        {Query(Paths::getLBVisitors("ann").collection()), false},
        {Query(Paths::getInboxClaims("ann").collection()), false},
        {Query(Paths::GetInboxCollection()), true},
        {Query(Paths::GetInboxCollection()).limit(1), false},
        {Query(Paths::GetLBTeamChatHistory("t")), true},
        {Query(Paths::GetLBTeamChatHistory("t")).orderBy("1"), false},
        {Query(Paths::GetChatUserDoc("t", "ann")).equal("1", ""), false},
    };
    for (const auto& [query, isAllowed] : cases) {
        store.scans = 0;
        std::vector<StoredDocument> found;
        const Reply reply = store.read()->find(eve, query, found);
        EXPECT_EQ(reply.error, isAllowed ? Reply::Error::None : Reply::Error::Denied) << toMessage(query).toJson();
        // A search that is allowed scans once. A refused one must not scan at all, so the decision
        // has to come from the query and the caller alone.
        EXPECT_EQ(store.scans, int(isAllowed)) << toMessage(query).toJson();
    }
}

}  // namespace
