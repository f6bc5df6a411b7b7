/*
 * Checks how a device's values and a cloud save are merged, written and deleted, with a phone and
 * a tablet that share one document store. A test changes values on a device, starts an operation
 * and lets the game step until its outcome has come through a callback. The inspector, a third
 * client, reads and changes the store directly, often from a hook that runs just before a device
 * commits, which makes a race between devices repeatable. A restart builds the tested object again
 * on the same values, so only what it has put into them survives.
 */
#include "accounts/cloud_save/firebase_data_save.h"

#include "accounts/account_keys.h"
#include "connection/cloud.h"
#include "connection/document_store.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "support/game_test.h"
#include "support/memory_device.h"
#include "support/unsteady_documents.h"

using namespace vantorel;
using enum SyncResult::Outcome;

namespace {

// A connection that can lose the answer to a write which has arrived, and lets a test act between
// a device's reading and its writing.
struct Line : UnsteadyDocuments {
    using UnsteadyDocuments::UnsteadyDocuments;
    bool losesAnswersToWrites = false;
    std::function<void(const Batch&)> beforeWrite;

    // The hook runs first, so it can still change the documents that this commit builds on, or
    // make this very commit fail. With a lost answer the batch is sent all the same and only the
    // callback is replaced.
    void sendCommit(Batch batch, std::vector<Document> unchanged, Documents::Done done) override {
        if (beforeWrite) beforeWrite(batch);
        if (losesAnswersToWrites) done = [](const Reply&) {};
        UnsteadyDocuments::sendCommit(std::move(batch), std::move(unchanged), std::move(done));
    }
};

struct Device : MemoryDevice {
    // The key decides the device's id, while the Google id and save 1 are the same for both
    // devices.
    Device(const std::shared_ptr<DocumentStore>& shared, const std::string& key) {
        id = deviceIdOf(key);
        store = std::make_unique<Line>(clientOf(shared));
        store->actAs({key, {{"Google", "ann", ""}}, "1"});
        values = {{"LastTruckUnlocked", 1}, {"GameTotalCoins", 800}, {"GameTotalDiamonds", 50}, {"LifeStorage", 5}};
    }
    // The cast holds because the constructor puts a Line into the store. It must not be called
    // after a test has reset the store.
    Line& line() { return static_cast<Line&>(*store); }
    // Keeps the values and the connection, but drops what was known only in memory, along with
    // listeners and deletion steps registered on the old object.
    void restart() { cloud.emplace(*this); }
    // Built before the constructor's body has set the id, the store and the values, so it can use
    // them only later, through the reference.
    std::optional<FirebaseDataSave> cloud{std::in_place, *this};
};

/// Ann's phone and tablet are signed in to save 1.
struct FirebaseDataSaveTest : GameTest {
    std::shared_ptr<DocumentStore> shared = openDocumentStore();
    Device phone{shared, "phone"}, tablet{shared, "tablet"};
    std::unique_ptr<Documents> inspector = clientOf(shared);
    std::vector<SyncResult::Outcome> answers;

    FirebaseDataSaveTest() {
        inspector->actAs({"phone", {{"Google", "ann", ""}}, "1"});
        // The mapping names the phone's id only. The tablet gets to the save through the Google
        // id.
        inspector->commit(Batch()
                              .set(saveIdCounter(), {{SaveIdCounterField, 1}})
                              .set(saveMappings() / "1", {{"Device", phone.id}, {"Google", Data::List{"ann"}}}));
    }
    FirebaseDataSave::Done record() {
        return [this](const SyncResult& result) { answers.push_back(result.outcome); };
    }
    /// Waits for longer than an operation may take, and returns its only answer.
    SyncResult::Outcome answer() {
        for (int i = 0; i < 200; i++) game.step(.1);
        // Empties the list, so an operation that answers twice fails this wait, or the next one if
        // the second answer is late.
        const auto given = std::exchange(answers, {});
        EXPECT_EQ(given.size(), 1u);
        return given.empty() ? Failed : given.front();
    }
    SyncResult::Outcome sync(Device& device, const std::string& saveId = "1") {
        device.cloud->DoFullSyncReadWrite(saveId, record());
        return answer();
    }
    SyncResult::Outcome write(Device& device) {
        device.cloud->writeGlobalAndTruckDataToServer("1", 1, record());
        return answer();
    }
    SyncResult::Outcome erase(Device& device) {
        device.cloud->DeleteUserAllData("1", record());
        return answer();
    }
    // Gives null if the document doesn't exist. The step delivers the answer, which is written to
    // a local variable and so has to come before the return.
    Data stored(const std::string& document = "GlobalData") {
        Data fields;
        inspector->get(*inspector, saveDocuments("1") / document,
                       [&](const Reply&, const Document& found) { fields = found.fields; });
        game.step(.1);
        return fields;
    }
};

const char* const ThreeStars = R"({"levelsInfo":{"1":3}})";

TEST_F(FirebaseDataSaveTest, ASyncBringsEveryTruckToANewDeviceAndKeepsThemInTheCloud) {
    phone.values["LastTruckUnlocked"] = 2;
    phone.values["TruckLevels_1"] = ThreeStars;
    phone.values["TruckLevels_2"] = R"({"levelsInfo":{"5":1}})";
    EXPECT_EQ(sync(phone), Done);
    // The phone has no upgrades for this truck, and the missing value is stored as an empty text.
    EXPECT_EQ(stored("TruckDoc_1"), (Data::Map{{"TruckLevels_1", ThreeStars}, {"TruckUpgrades_1", ""}}));
    // Only trucks up to the last unlocked one, here the second, get a document.
    EXPECT_TRUE(stored("TruckDoc_3").isNull());

    // The tablet knows of one truck, so it has to learn from GlobalData that there is a second
    // before it can fetch that one's levels.
    EXPECT_EQ(sync(tablet), Done);
    for (const char* key : {"LastTruckUnlocked", "TruckLevels_1", "TruckLevels_2"})
        EXPECT_EQ(tablet.values[key], phone.values[key]) << key;
    // The tablet had no levels of its own, and their absence must not wipe out those in the cloud.
    EXPECT_EQ(stored("TruckDoc_1")["TruckLevels_1"], ThreeStars);
}

TEST_F(FirebaseDataSaveTest, AStaleDevicesWriteKeepsProgressThatArrivesJustBeforeIt) {
    sync(tablet);
    tablet.values["GameTotalCoins"] = 5;
    // The hook acts on the first commit only. It runs again when the tablet tries once more, and
    // another change at that point would put the new attempt in the same position.
    tablet.line().beforeWrite = [&, isFirst = true](const Batch&) mutable {
        if (!std::exchange(isFirst, false)) return;
        inspector->merge(saveDocuments("1") / "GlobalData", {{"BoxKeyCounter", 3}, {"GameTotalCoins", 900}});
        inspector->merge(saveDocuments("1") / "TruckDoc_1", {{"TruckLevels_1", ThreeStars}});
    };
    EXPECT_EQ(write(tablet), Done);
    EXPECT_EQ(stored()["BoxKeyCounter"], 3);
    // The tablet wanted to write 5, but the 900 are newer than what it last merged, so they stay.
    EXPECT_EQ(stored()["GameTotalCoins"], 900);
    EXPECT_EQ(stored("TruckDoc_1")["TruckLevels_1"], ThreeStars);
    EXPECT_FALSE(tablet.values.contains("BoxKeyCounter")) << "A write merges nothing.";
}

TEST_F(FirebaseDataSaveTest, AWriteLeavesAloneWhatAnotherDeviceHasWrittenSinceTheLastSync) {
    phone.values = {{"GameTotalDiamonds", 1000}, {"DailyRewardClaimedKey", 1}, {"TodaysRewardID", 2}};
    sync(phone);
    sync(tablet);
    phone.values["GameTotalDiamonds"] = 1480;
    phone.values["DailyRewardStreak"] = 41;
    write(phone);

    tablet.values["GameTotalCoins"] = 70;
    // One more diamond without an entry in the ledger. It can't be told from an old balance, so
    // the last sync gives 1480 and not 1481.
    tablet.values["GameTotalDiamonds"] = 1001;
    tablet.values["DailyRewardClaimedKey"] = 0;
    tablet.values["TodaysRewardID"] = 3;
    // What the tablet knows of its last sync has to survive the restart, or it couldn't tell the
    // phone's changes from its own.
    tablet.restart();
    EXPECT_EQ(write(tablet), Done);
    EXPECT_EQ(stored()["GameTotalDiamonds"], 1480);
    EXPECT_EQ(stored()["DailyRewardStreak"], 41);
    EXPECT_EQ(stored()["DailyRewardClaimedKey"], 1) << "It belongs to the phone's streak.";
    // Since the sync only the tablet has changed the coins and the reward's id, so these two are
    // written.
    EXPECT_EQ(stored()["GameTotalCoins"], 70);
    EXPECT_EQ(stored()["TodaysRewardID"], 3);

    sync(tablet);
    EXPECT_EQ(tablet.values["GameTotalDiamonds"], 1480);
}

TEST_F(FirebaseDataSaveTest, WhatTwoDevicesBuyAtTheSameTimeAddsUp) {
    phone.values["GameTotalDiamonds"] = 1000;
    sync(phone);
    sync(tablet);
    // The ledger counts what was spent, so a purchase of 480 diamonds is entered as -480.
    const auto buy = [](Device& device, int diamonds) {
        device.values["GameTotalDiamonds"] = *device.number("GameTotalDiamonds") + diamonds;
        device.values["GameTotalDiamondsSpentSinceLastWrite"] = -diamonds;
    };
    buy(phone, 480);
    buy(tablet, 50);
    write(phone);
    write(tablet);
    // The phone has changed the balance since the tablet's last sync, so the tablet's write leaves
    // it alone. Its 50 stay in the ledger for the next sync.
    EXPECT_EQ(stored()["GameTotalDiamonds"], 1480);

    // The phone buys again just before the tablet writes what it has merged.
    tablet.line().beforeWrite = [&, isFirst = true](const Batch&) mutable {
        if (std::exchange(isFirst, false))
            inspector->merge(saveDocuments("1") / "GlobalData", {{"GameTotalDiamonds", 1960}});
    };
    // The first attempt would store 1480 + 50 = 1530. After the phone's second purchase the sum
    // has to be made again from the new balance: 1960 + 50 = 2010.
    EXPECT_EQ(sync(tablet), Done);
    EXPECT_EQ(tablet.values["GameTotalDiamonds"], 2010);
    EXPECT_EQ(stored()["GameTotalDiamonds"], 2010);
    // Another sync must not add the 50 a second time.
    sync(tablet);
    sync(phone);
    EXPECT_EQ(phone.values["GameTotalDiamonds"], 2010);
}

TEST_F(FirebaseDataSaveTest, AStreakThatBeganAgainPaysTheSameOnEachDevice) {
    // Sets the date, the time of the claim and both day counters together, as they describe one
    // claim.
    const auto claim = [](Device& device, const std::string& date, int day) {
        device.values["DailyRewardCurrentDateKey"] = date;
        device.values["DailyRewardClaimedDay"] = date + " 10:00:00";
        device.values["DailyRewardIndexKey"] = device.values["DailyFirst6DaySaved"] = day;
    };
    claim(phone, "12/20/2026", 3);
    sync(phone);
    sync(tablet);
    // The later claim has the lower day. A merge that kept the greater number would leave both
    // devices at 3, so the values have to follow the claim's date as a group.
    claim(tablet, "12/24/2026", 0);
    sync(tablet);
    sync(phone);
    EXPECT_EQ(phone.values["DailyRewardIndexKey"], 0);
    EXPECT_EQ(phone.values["DailyFirst6DaySaved"], 0) << "The second day would pay the lower reward once more.";
}

TEST_F(FirebaseDataSaveTest, ADeviceThatHasNeverMergedTheSaveWritesOnlyItsProgress) {
    phone.values["GameTotalDiamonds"] = 900;
    phone.values["DailyRewardStreak"] = 6;
    EXPECT_EQ(write(phone), Done);  // the first write has nothing to overwrite

    // The failed sync leaves the tablet without any merge, so it can't know whether its balance is
    // newer than the one in the cloud.
    tablet.line().failures = 1;
    EXPECT_EQ(sync(tablet), Failed);
    tablet.values["TruckLevels_1"] = ThreeStars;
    tablet.values["GameTotalDiamonds"] = 55;
    // The tablet has earned 5 diamonds, which are part of its 55.
    tablet.values["GameTotalDiamondsOfflinePrefix"] = -5;
    // The second round has to replace the 1 that the tablet itself wrote in the first, and still
    // must not touch the balance or the streak.
    for (const int keys : {1, 2}) {
        tablet.values["BoxKeyCounter"] = keys;
        EXPECT_EQ(write(tablet), Done);
        EXPECT_EQ(stored()["BoxKeyCounter"], keys);
        EXPECT_EQ(stored()["GameTotalDiamonds"], 900);
        EXPECT_EQ(stored()["DailyRewardStreak"], 6);
    }
    EXPECT_EQ(stored("TruckDoc_1")["TruckLevels_1"], ThreeStars);

    EXPECT_EQ(sync(tablet), Done);
    // The account's 900 and the 5 from the ledger. The rest of the tablet's 55 is its starting
    // balance and isn't added.
    EXPECT_EQ(tablet.values["GameTotalDiamonds"], 905);
}

TEST_F(FirebaseDataSaveTest, ADeviceNeverMergesItsOwnWriteBack) {
    for (const bool isAnswerLost : {false, true}) {
        const int coins = isAnswerLost ? 700 : 900;
        phone.line().losesAnswersToWrites = isAnswerLost;
        phone.values["GameTotalCoins"] = coins;
        phone.values["DailyRewardClaimedDay"] = "day " + std::to_string(coins);
        // The write is in the store in both rounds, as the next line checks, but in the second the
        // phone never hears of it.
        EXPECT_EQ(write(phone), isAnswerLost ? TimedOut : Done);
        EXPECT_EQ(stored()["GameTotalCoins"], coins);

        phone.line().losesAnswersToWrites = false;
        phone.values["GameTotalCoins"] = 100;
        phone.values["DailyRewardClaimedDay"] = "today";
        // What was sent has to be noted among the values before the answer comes, as in the second
        // round none does. Without the note, the sync would take the 700 for another device's and
        // overwrite the newer 100.
        phone.restart();
        EXPECT_EQ(sync(phone), Done);
        EXPECT_EQ(phone.values["GameTotalCoins"], 100);
        EXPECT_EQ(phone.values["DailyRewardClaimedDay"], "today");
    }
    // Gives the tablet the present state first, so that its 700 below is a change of its own and
    // gets written.
    sync(tablet);
    tablet.values["GameTotalCoins"] = 700;  // the phone has forgotten that it once sent this
    write(tablet);
    sync(phone);
    EXPECT_EQ(phone.values["GameTotalCoins"], 700);
}

TEST_F(FirebaseDataSaveTest, AWriteClearsTheLedgerAndWaitsUntilThatIsOnDisk) {
    phone.values["GameTotalDiamonds"] = 70;
    phone.values["GameTotalDiamondsOfflinePrefix"] = -20;
    // Makes saving to disk wait until the test gives the answer.
    phone.saved = {};
    phone.cloud->WriteGlobalDataToServer("1", record());
    steps(1);
    // Nothing has been sent, though the ledger is already cleared. In the opposite order, a kill
    // between the two steps would leave the 20 diamonds both in the cloud's balance and in the
    // ledger, and the next sync would add them again.
    EXPECT_TRUE(stored().isNull());
    EXPECT_EQ(phone.values["GameTotalDiamondsOfflinePrefix"], 0);
    phone.saved.give(true);
    EXPECT_EQ(answer(), Done);

    sync(tablet);
    tablet.values["GameTotalDiamonds"] = 71;
    write(tablet);
    sync(phone);
    // The cloud had 70 and the tablet made it 71. With the old entry still in the ledger, the
    // phone would get 91.
    EXPECT_EQ(phone.values["GameTotalDiamonds"], 71);
}

// The guest's save includes the earnings already, but the account has never seen them.
TEST_F(FirebaseDataSaveTest, WhatAGuestEarnsIsAddedOnceToTheAccountOfTheFirstSignIn) {
    // The tablet is a guest for now: it has no Google id, and save 2 is mapped to its device
    // alone.
    tablet.store->actAs({"tablet", {}, "2"});
    tablet.store->commit(
        Batch().set(saveIdCounter(), {{SaveIdCounterField, 2}}).set(saveMappings() / "2", {{"Device", tablet.id}}));
    phone.values["GameTotalDiamonds"] = 1000;
    sync(phone);

    tablet.signedIn = false;
    // The 50 diamonds of a new player and 480 earned, which the ledger holds as -480.
    tablet.values["GameTotalDiamonds"] = 530;
    tablet.values["GameTotalDiamondsOfflinePrefix"] = -480;
    // The restart and the second sync each offer a chance to add the earnings again, which would
    // give 1010.
    for (int start = 0; start < 2; start++) {
        tablet.restart();
        EXPECT_EQ(sync(tablet, "2"), Done);
        tablet.values["CloudSaveHistory_2"] = "";  // as if another device had written the same
        EXPECT_EQ(sync(tablet, "2"), Done);
        EXPECT_EQ(tablet.values["GameTotalDiamonds"], 530);
    }

    // From here the tablet uses Ann's save, which holds the phone's 1000. The 480 are added once,
    // for 1480, and the second round must not make that 1960.
    tablet.signedIn = true;
    tablet.store->actAs({"tablet", {{"Google", "ann", ""}}, "1"});
    for (int start = 0; start < 2; start++) {
        tablet.restart();
        EXPECT_EQ(sync(tablet), Done);
        EXPECT_EQ(tablet.values["GameTotalDiamonds"], 1480);
        EXPECT_EQ(stored()["GameTotalDiamonds"], 1480);
    }
}

TEST_F(FirebaseDataSaveTest, OnlyASyncRemovesFieldsAndNeitherOverwritesAnUnreadableOne) {
    phone.values["SpinnerTimer"] = "soon";
    sync(phone);
    phone.values.erase("SpinnerTimer");
    // A text where a number belongs. It can be neither merged nor replaced, so both operations end
    // as Partial.
    inspector->merge(saveDocuments("1") / "GlobalData", {{"GameTotalCoins", "many"}});

    EXPECT_EQ(write(phone), Partial);
    EXPECT_EQ(stored()["SpinnerTimer"], "soon");
    EXPECT_EQ(sync(phone), Partial);
    // Partial doesn't stop the rest: the sync has still removed the field that the phone no longer
    // has.
    EXPECT_FALSE(stored().has("SpinnerTimer"));
    EXPECT_EQ(stored()["GameTotalCoins"], "many");
    ASSERT_FALSE(phone.problems.empty());
    // The message begins with the field's name, which tells the reader where to look.
    EXPECT_TRUE(phone.problems.back().starts_with("GameTotalCoins"));
}

TEST_F(FirebaseDataSaveTest, ASyncThatCannotRunAnswersOnceAndChangesNothing) {
    // Puts 900 coins into the cloud, while a new device has 800. A sync that ran in spite of the
    // obstacle would show as a changed value.
    tablet.values["GameTotalCoins"] = 900;
    sync(tablet);
    const struct {
        SyncResult::Outcome expected;
        std::string saveId;
        std::function<void(Device&)> prepare;
    } cases[] = {
        {NoSaveId, " ", [](Device&) {}},
        {Denied, "2", [](Device&) {}},
        {Offline, "1", [](Device& device) { device.online = false; }},
        {LevelRunning, "1", [](Device& device) { device.levelRuns = true; }},
        {Failed, "1", [](Device& device) { device.line().failures = 1; }},
        {TimedOut, "1", [](Device& device) { device.line().delay = 19; }},
        {TimedOut, "1", [](Device& device) { device.store.reset(); }},
    };
    // A blank id counts as none, and save 2 has no mapping. A late answer and a missing store both
    // have to time out within the 20 seconds that the helper waits.
    for (const auto& [expected, saveId, prepare] : cases) {
        SCOPED_TRACE(nameOf(expected));
        Device device(shared, "phone");
        const Data::Map before = device.values;
        std::string deniedId;
        // Listens before the sync, as the signal belongs to it. Only a refusal by the store may
        // raise it, and with the id that was asked for.
        device.cloud->denied.listen([&](const std::string& id) { deniedId = id; });
        prepare(device);
        EXPECT_EQ(sync(device, saveId), expected);
        EXPECT_EQ(device.values, before);
        EXPECT_EQ(deniedId, expected == Denied ? saveId : "");
    }
}

TEST_F(FirebaseDataSaveTest, OperationsRunInTurnWithTheirOwnIdsAndDeadlines) {
    phone.cloud->DoFullSyncReadWrite("1", record());
    // Stands between two operations on save 1. Its refusal must neither stop the third nor change
    // the id that the others use.
    phone.cloud->WriteGlobalDataToServer("2", record());
    phone.cloud->WriteGlobalDataToServer("1", record());
    steps(1);
    EXPECT_EQ(std::exchange(answers, {}), (std::vector{Done, Denied, Done}));

    phone.line().losesAnswersToWrites = true;
    for (int i = 0; i < 3; i++) phone.cloud->DoFullSyncReadWrite("1", record());
    // None of the commits is ever answered, yet the three have to give up within this time: a
    // stuck operation must not hold up the ones behind it for good.
    steps(20);
    EXPECT_EQ(answers, (std::vector{TimedOut, TimedOut, TimedOut}));
}

TEST_F(FirebaseDataSaveTest, TheFirstDeviceToCheckHoldsTheSaveUntilAnotherClaimsIt) {
    const auto guardedSync = [&](Device& device) {
        device.cloud->syncUnlessOnOtherDevice("1", record());
        return answer();
    };
    phone.values["GameTotalCoins"] = 900;
    EXPECT_EQ(guardedSync(phone), Done);
    EXPECT_EQ(stored("LogInDevice")["LogInDevice_Id"], phone.id);
    EXPECT_EQ(guardedSync(tablet), OtherDevice);
    // The refused sync has merged nothing, or the tablet would have the phone's 900.
    EXPECT_EQ(tablet.values["GameTotalCoins"], 800);

    // Isn't waited for, because operations run in turn and the sync below comes after it.
    tablet.cloud->WriteDeviceID("1");
    EXPECT_EQ(guardedSync(tablet), Done);
    EXPECT_EQ(guardedSync(phone), Done) << "A device checks once in a run.";
    phone.restart();
    // The restarted phone checks again and finds the tablet's id in the document.
    EXPECT_EQ(guardedSync(phone), OtherDevice);
}

TEST_F(FirebaseDataSaveTest, ADeletionThatFailsCanBeRepeated) {
    sync(phone);
    bool stepWorks = false;
    // Reads the flag when it is called, so the same step refuses the first deletion and lets the
    // later ones pass.
    phone.cloud->addDeletionStep([&](const std::string& id) { return Answer<bool>(stepWorks && id == "1"); });
    EXPECT_EQ(erase(phone), Failed);
    stepWorks = true;
    // Sets the failure just before the commit, so the reads that come earlier succeed and it is
    // the commit itself that fails.
    phone.line().beforeWrite = [&](const Batch&) { phone.line().failures = 1; };
    EXPECT_EQ(erase(phone), Failed);
    EXPECT_TRUE(stored().isMap());

    phone.line().beforeWrite = {};
    EXPECT_EQ(erase(phone), Done);
    // The mapping is gone, so the tablet's Google id no longer leads to the save.
    EXPECT_EQ(write(tablet), Denied);
}

TEST_F(FirebaseDataSaveTest, ADeletionAlsoRemovesWhatAnotherDeviceWritesMeanwhile) {
    sync(phone);
    phone.cloud->WriteDeviceID("1");
    std::vector<size_t> documentsLeft;  // each time that the mapping is about to be deleted
    phone.line().beforeWrite = [&](const Batch& batch) {
        // Ignores the commits that remove documents and waits for the one that removes the
        // mapping.
        if (batch.writes.front().document.collection() != saveMappings()) return;
        // Only before the first attempt, when nothing has been counted, does the other device
        // write again.
        if (documentsLeft.empty()) inspector->set(saveDocuments("1") / "GlobalData", {{"LifeStorage", 1}});
        inspector->find(*inspector, Query(saveDocuments("1")), [&](const Reply& reply, const auto& found) {
            EXPECT_TRUE(reply);
            documentsLeft.push_back(found.size());
        });
    };
    EXPECT_EQ(erase(phone), Done);
    // The first attempt finds the new document. The deletion has to remove it and try again, and
    // at the second attempt none is left. With the mapping gone but the document still there,
    // nobody could reach it any more.
    EXPECT_EQ(documentsLeft, (std::vector<size_t>{1, 0}));
}

/// A game that gets no answer to the last commit, and has signed out, can only read the public record.
TEST_F(FirebaseDataSaveTest, ADeletionThatMayBeOverShowsInThePublicRecord) {
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData("1");
    inspector->set(record, {{"DisplayName", "Ann"}});
    sync(phone);
    // A deletion step that takes the player off the public record, which happens before the save
    // itself is deleted.
    phone.cloud->addDeletionStep([&](const std::string&) {
        phone.line().remove(record);
        return Answer<bool>(true);
    });
    std::vector<std::string> states;
    const auto look = [&] {
        // Taken now and copied into the callback, because the mark on the device may change before
        // the answer comes.
        const std::string mark = phone.values.contains(keyForStore(AccountKeys::SaveInDeletion)) ? "may be over" : "";
        inspector->get(*inspector, {saveMappings() / "1"}, [&, mark](const Reply& mapping, const Document&) {
            states.push_back(mark + (mapping ? " mapping" : ""));
        });
        inspector->get(*inspector, record, [&](const Reply&, const Document& found) {
            // Adds to the entry that the first answer has made, so it relies on the two answers
            // coming in the order of the requests.
            if (found.exists()) states.back() += found["DisplayName"].isNull() ? " empty record" : " record";
        });
    };
    phone.line().beforeWrite = [&](const Batch&) { look(); };
    EXPECT_EQ(erase(phone), Done);
    look();
    game.step(.1);
    // One entry for each of three commits and one for the end. The step has removed the record by
    // the second commit, so its absence alone doesn't prove a deletion. Before the last commit the
    // device is marked and an empty record is there, and that commit removes it together with the
    // mapping. So a marked game that finds no record knows that the deletion is over, and one that
    // finds the empty record knows that it isn't.
    EXPECT_EQ(states, (std::vector<std::string>{" mapping record", " mapping", "may be over mapping empty record",
                                                "may be over"}));
}

}  // namespace
