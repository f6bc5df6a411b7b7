/*
 * Checks that a save belongs to the device and the accounts that its mapping names, and that
 * anybody else can neither read it, change it nor learn that it exists. SaveAccessTest runs on two
 * kinds of store with the same helpers: write and reads choose the caller, send the request and
 * step the store until the answer is there. Its start is built with ordinary commits that follow
 * the rules themselves. The last test does without the fixture and hands Caller values straight to
 * a MemoryStore, because it needs two saves that share one device.
 */
#include "records/access/save_access.h"

#include "records/documents/document_rules.h"
#include "server/memory_store.h"
#include "support/game_test.h"
#include "support/store_under_test.h"

using namespace vantorel;
using Error = Reply::Error;

namespace {

const CollectionPath Profiles("TestProfiles");
// Constructing the rule is what puts it in force, so nothing refers to the object later. It
// compares the player that the store has accepted with the name that the asterisk stands for,
// which lets the cases at the end of the table test the claim to be player 1.
const DocumentRule profiles("TestProfiles/*", [](const Access& access) { return access.player == access.names[0]; });

// Credentials are the key of a device, its accounts and the player it claims to be. The strangers
// claim player 1 as well, so a claim without a fitting device or account has to be worthless.
const Credentials AnnsPhone{"phone", {}, "1"}, AnnsTablet{"tablet", {{"Google", "ann", "ann"}}, "1"};
const Credentials Stranger{"other", {{"Google", "eve", "eve"}}, "1"}, Nobody{"", {}, "1"};

DocumentPath mapping(const std::string& id) { return saveMappings() / id; }
DocumentPath progress() { return saveDocuments("1") / "GlobalData"; }
// Writes the counter from which ids of saves are drawn. It may rise by one in a commit, so after
// the fixture's 2 the value 3 is the single one that passes.
Batch counterAt(int value) { return Batch().set(saveIdCounter(), {{SaveIdCounterField, value}}); }
Batch changeMapping(const std::string& field, FieldValue value) {
    return Batch().merge(mapping("1"), {{field, std::move(value)}});
}

/// Save 1 belongs to Ann's phone and to her account. Save 2 has been deleted.
struct SaveAccessTest : WithBothStores, GameTest {
    std::unique_ptr<Documents> store;
    Mortal owner;

    SaveAccessTest() { reset(); }
    // The first commit draws id 1 and creates the mapping at once, with no player claimed, because
    // there is none yet. The second raises the counter to 2 without a mapping, which is what a
    // deleted save 2 looks like. It also writes the progress, which needs the mapping from before.
    // Swapping the two commits would break both.
    void reset() {
        bothStores.clear();
        store = bothStores.client();
        const FieldValues entries{{"Device", deviceIdOf("phone")}, {"Google", Data::List{"ann"}}};
        EXPECT_EQ(write({"phone", AnnsTablet.accounts, ""}, counterAt(1).set(mapping("1"), entries)), Error::None);
        EXPECT_EQ(write(AnnsPhone, counterAt(2).set(progress(), {{"Coins", 5}})), Error::None);
        store = bothStores.client();  // a connection takes a token once, and the tablet has the same
    }
    /// A server disconnects a device without a key.
    bool canConnect(const Credentials& caller) const { return bothStores.isEmbedded() || !caller.deviceKey.empty(); }
    // unchanged lists documents as the caller has read them, and another version in the store
    // leads to a conflict. The answer is written into a local variable, so the function must not
    // return before stepUntil has seen it. Without an answer the result is Failed.
    Error write(const Credentials& caller, const Batch& batch, const std::vector<Document>& unchanged = {}) {
        std::optional<Error> error;
        store->actAs(caller);
        store->commit(owner, batch, unchanged, [&](const Reply& reply) { error = reply.error; });
        EXPECT_TRUE(bothStores.stepUntil([&] { return error.has_value(); }));
        return error.value_or(Error::Failed);
    }
    // Asks in both ways, by path and by query, and expects the same from both. A query that still
    // found a document which get hides would betray it.
    bool reads(const Credentials& caller, const DocumentPath& path) {
        std::optional<bool> got, found;
        store->actAs(caller);
        store->get(owner, path, [&](const Reply&, const Document& document) { got = document.exists(); });
        store->find(owner, Query(path), [&](const Reply&, const auto& all) { found = !all.empty(); });
        EXPECT_TRUE(bothStores.stepUntil([&] { return got && found; }));
        EXPECT_EQ(got, found) << path.text();
        return got == true;
    }
};

INSTANTIATE_TEST_SUITE_P(, SaveAccessTest, BothStores, nameOfStore);

TEST_P(SaveAccessTest, OnlyHoldersReadAndFindASave) {
    // The first of these has Ann's id but at another provider. The second sends the id of Ann's
    // phone as if it were the key: an id is derived from the key, so what stands in a mapping
    // can't be used to sign in.
    const Credentials sameIdElsewhere{"other", {{"Apple", "ann", "ann"}}, "1"};
    const Credentials knowsTheDeviceId{deviceIdOf("phone"), {}, "1"};
    for (const DocumentPath& path : {progress(), mapping("1")}) {
        for (const Credentials& holder : {AnnsPhone, AnnsTablet}) EXPECT_TRUE(reads(holder, path));
        for (const Credentials& other : {Stranger, sameIdElsewhere, knowsTheDeviceId}) EXPECT_FALSE(reads(other, path));
        EXPECT_FALSE(canConnect(Nobody) && reads(Nobody, path));
    }
    // A stranger has to read the counter to draw the next id for a new save. Without a device key
    // even that is refused.
    EXPECT_TRUE(reads(Stranger, saveIdCounter()));
    EXPECT_FALSE(canConnect(Nobody) && reads(Nobody, saveIdCounter()));
}

TEST_P(SaveAccessTest, AConflictTellsAStrangerNothing) {
    for (const DocumentPath& path : {progress(), mapping("1"), saveDocuments("1") / "TruckDoc_9", mapping("2")})
        EXPECT_EQ(write(Stranger, counterAt(3), {{path, {}, 0}}), Error::Denied) << path.text();
    EXPECT_EQ(write(AnnsTablet, counterAt(3), {{progress(), {}, 0}}), Error::Conflict);
}

TEST_P(SaveAccessTest, EachWriteIsAllowedOrDenied) {
    const Credentials bobOnThePhone{"phone", {{"Google", "bob", "bob"}}, "1"};
    const std::string strangersDevice = deviceIdOf("other");
    const FieldValues own{{"Device", strangersDevice}};
    const Batch joins = changeMapping("Google", Data::List{"ann", "eve"});
    // A batch is judged as a whole: a forbidden write isn't excused by a permitted one beside it,
    // nor by a change to the mapping in the same commit. A new save needs the counter raised from
    // 2 to 3 together with mapping 3, which must name the caller's own device or accounts and no
    // account that has a save. Holders may add or remove what is their own, but not what belongs
    // to another.
    const struct {
        const char* what;
        const Credentials& caller;
        Batch batch;
        bool allowed;
    } cases[] = {
        {"the device writes", AnnsPhone, Batch().merge(progress(), {{"Coins", 6}}), true},
        {"the account deletes", AnnsTablet, Batch().remove(progress()), true},
        {"a stranger writes", Stranger, Batch().merge(progress(), {{"Coins", 0}}), false},
        {"a stranger deletes", Stranger, Batch().remove(progress()), false},
        {"a stranger deletes the mapping", Stranger, Batch().remove(mapping("1")), false},
        {"a stranger joins", Stranger, joins, false},
        {"a stranger joins and writes at once", Stranger, Batch(joins).remove(progress()), false},
        {"a stranger replaces the mapping", Stranger, counterAt(3).remove(mapping("1")).set(mapping("1"), own), false},
        {"a stranger fills the next save", Stranger, Batch().set(saveDocuments("3") / "GlobalData", {}), false},
        {"a stranger binds a device", Stranger, changeMapping("Device", strangersDevice), false},
        {"a write to a deleted save", AnnsPhone, Batch().set(saveDocuments("2") / "GlobalData", {}), false},

        {"a holder deletes the mapping", AnnsTablet, Batch().remove(mapping("1")), true},
        {"the device adds its account", bobOnThePhone, changeMapping("Google", Data::List{"ann", "bob"}), true},
        {"it adds another's account", bobOnThePhone, joins, false},
        {"it replaces an account", bobOnThePhone, changeMapping("Google", Data::List{"bob"}), false},
        {"it removes the accounts", bobOnThePhone, changeMapping("Google", removed()), false},
        {"it adds an unknown field", bobOnThePhone, changeMapping("Note", Data()), false},
        {"a holder binds its device", AnnsTablet, changeMapping("Device", deviceIdOf("tablet")), true},
        {"a holder binds another device", AnnsTablet, changeMapping("Device", strangersDevice), false},
        {"the device unbinds itself", AnnsPhone, changeMapping("Device", removed()), true},
        {"a holder unbinds another device", AnnsTablet, changeMapping("Device", removed()), false},

        {"a new save", Stranger, counterAt(3).set(mapping("3"), own), true},
        {"a new save without drawing", Stranger, Batch().set(mapping("3"), own), false},
        {"a new save under a deleted id", Stranger, Batch().set(mapping("2"), own), false},
        {"a new save under another id", Stranger, counterAt(3).set(mapping("4"), own), false},
        {"a new save of nobody", Stranger, counterAt(3).set(mapping("3"), {}), false},
        {"a new save that names another", Stranger,
         counterAt(3).set(mapping("3"), own).merge(mapping("3"), {{"Google", Data::List{"bob"}}}), false},
        {"a second save of an account", AnnsTablet, counterAt(3).set(mapping("3"), {{"Google", Data::List{"ann"}}}),
         false},
        {"two saves of an account at once", bobOnThePhone,
         changeMapping("Google", Data::List{"ann", "bob"})
             .set(saveIdCounter(), {{SaveIdCounterField, 3}})
             .set(mapping("3"), {{"Google", Data::List{"bob"}}}),
         false},

        {"lowering the counter", Stranger, counterAt(1), false},
        {"making it a fraction", Stranger, Batch().set(saveIdCounter(), {{SaveIdCounterField, 3.}}), false},
        {"raising it by 2", Stranger, counterAt(4), false},
        {"raising it twice in a commit", Stranger,
         counterAt(3).merge(saveIdCounter(), {{SaveIdCounterField, increment(1)}}), false},
        {"deleting it", Stranger, Batch().remove(saveIdCounter()), false},
        {"raising it without a device key", Nobody, counterAt(3), false},

        {"a holder acts as the player", AnnsTablet, Batch().set(Profiles / "1", {}), true},
        {"a stranger claims the player", Stranger, Batch().set(Profiles / "1", {}), false},
    };
    for (const auto& test : cases) {
        if (!canConnect(test.caller)) continue;
        // Batches that pass change the mapping or the counter, so each case starts from a fresh
        // store. Callers that a server would disconnect are skipped before that, as they would get
        // no answer.
        reset();
        EXPECT_EQ(write(test.caller, test.batch), test.allowed ? Error::None : Error::Denied) << test.what;
    }
}

/// Ann has signed in on a shared computer, where Eve had linked a profile to the guest's save. Save 2 is a guest's.
TEST(SaveOfAnAccount, BelongsToNobodyElseAtASharedComputer) {
    using Accounts = decltype(Caller::accounts);
    const std::string shared = deviceIdOf("shared"), home = deviceIdOf("home");
    // Facebook stands for a linked profile here. It is in both mappings and gives no right to
    // Ann's save, unlike her Google account.
    const Accounts none, ann{{"Google", "ann"}}, eve{{"Apple", "eve"}}, profile{{"Facebook", "eve"}},
        annAndEve{{"Google", "ann"}, {"Apple", "eve"}}, bobAndEve{{"Google", "bob"}, {"Apple", "eve"}};
    const auto callerOf = [](const std::string& device, const Accounts& accounts) {
        // needsAccount is set for all these callers. A save that has an account then no longer
        // opens for the bare device, though its mapping still names it.
        return Caller{device, accounts, "", false, /*needsAccount=*/true};
    };
    const Batch annPlays = Batch().merge(progress(), {{"Coins", 6}});
    const Batch guestPlays = Batch().merge(saveDocuments("2") / "GlobalData", {{"Coins", 6}});
    const Batch joinsAnn = changeMapping("Apple", Data::List{"eve"});
    const Batch joinsGuest = Batch().merge(mapping("2"), {{"Apple", Data::List{"eve"}}});
    const Batch bothJoinGuest = Batch(joinsGuest).merge(mapping("2"), {{"Google", Data::List{"bob"}}});
    const struct {
        const char* what;
        Caller caller;
        const Batch& batch;
        bool allowed;
    } cases[] = {
        {"the next player writes", callerOf(shared, none), annPlays, false},
        {"the next player's account joins", callerOf(shared, eve), joinsAnn, false},
        {"the linked profile writes", callerOf(home, profile), annPlays, false},
        {"Ann writes at home", callerOf(home, ann), annPlays, true},
        {"Eve's account joins while Ann is signed in", callerOf(shared, annAndEve), joinsAnn, false},
        {"Eve's account joins before Bob's has a save", callerOf(shared, bobAndEve), bothJoinGuest, false},
        {"a guest writes", callerOf(shared, none), guestPlays, true},
        {"a guest signs in", callerOf(shared, eve), joinsGuest, true},
    };
    for (const auto& test : cases) {
        MemoryStore store;
        // Both mappings hold the shared device and the linked profile, and Ann's has her account
        // in addition. The different results for the two saves therefore come from that one field.
        const FieldValues guests{{"Device", shared}, {"Facebook", Data::List{"eve"}}};
        FieldValues anns = guests;
        anns.emplace("Google", Data::List{"ann"});
        store.write(Batch().set(mapping("1"), anns).set(mapping("2"), guests));
        std::vector<StoredDocument> found;  // a game goes on with what it finds for the device
        // The query asks for the device, which both mappings name. Finding exactly one shows that
        // the rules also filter the results of a query and that Ann's save isn't offered to the
        // next player.
        EXPECT_TRUE(store.read()->find(callerOf(shared, none), Query(saveMappings()).equal("Device", shared), found));
        EXPECT_EQ(found.size(), 1u) << "the next player finds Ann's save";
        EXPECT_EQ(store.commit(test.caller, test.batch, {}, nullptr).error, test.allowed ? Error::None : Error::Denied)
            << test.what;
    }
}

}  // namespace
