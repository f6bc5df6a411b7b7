/*
 * Runs the cloud operations of one device as coroutines, one after another. The public methods
 * pack their arguments into an Operation and hand it with a private method to perform(), which
 * waits for its turn, runs the method against a deadline and reports the result. Syncs and plain
 * writes share exchange(): read, merge if it is a full sync, put the history on disk, commit, and
 * start over if a document has changed since the read. read() and commit() turn a missing
 * connection into an ordinary failed reply.
 */
#include "accounts/cloud_save/firebase_data_save.h"

#include <algorithm>
#include <utility>

#include "accounts/account_keys.h"
#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/merge.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/store/db_keys.h"
#include "core/waiting.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"

namespace vantorel {
namespace {

using Outcome = SyncResult::Outcome;

constexpr int Attempts = 5;  // when other devices keep writing in between

Reply offline() { return {Reply::Error::Offline, "the device is offline"}; }

// Trucks count from 1, so 0 gives an empty list.
std::vector<int> trucksUpTo(int last) {
    std::vector<int> trucks;
    for (int truck = 1; truck <= last; truck++) trucks.push_back(truck);
    return trucks;
}

/// "GlobalData" comes first.
std::vector<DocumentPath> pathsOf(const std::string& saveId, const std::vector<int>& trucks) {
    const CollectionPath save = saveDocuments(saveId);
    std::vector<DocumentPath> paths{save / DataStructure::GlobalData};
    for (const int truck : trucks) paths.push_back(save / DataStructure::truckDocument(truck));
    return paths;
}

DocumentPath deviceRecord(const std::string& saveId) { return saveDocuments(saveId) / DataStructure::LogInDevice; }

void reportSkipped(SyncDevice& device, const char* side, const SaveContents& contents) {
    for (const auto& [field, reason] : contents.rejected)
        device.reportProblem(field + " of the " + side + " save was skipped: " + reason);
}

/// Makes the write replace "GlobalData", apart from the fields that must not be overwritten.
void removeOtherFields(CloudWrite& write, const Document& global, const SaveContents& cloud,
                       const SaveContents& device) {
    if (!global.exists()) return;
    // emplace() keeps a value that the write already has. The null marks a field to delete, which
    // batchOf() turns into removed(). Rejected fields stay as they are in the cloud, because their
    // values couldn't be read.
    for (const auto& [name, value] : global.fields.map())
        if (!cloud.rejected.contains(name) && !device.rejected.contains(name)) write.global.emplace(name, Data());
}

/// Leaves out the trucks that the cloud already has. "GlobalData" is always written: that gives it a new version, so
/// that an earlier write that is still on its way fails.
Batch batchOf(const CloudWrite& write, const std::vector<Document>& stored) {
    // Relies on the order of pathsOf(): the first stored document is "GlobalData".
    FieldValues global;
    for (const auto& [name, value] : write.global) global.emplace(name, value.isNull() ? removed() : value);
    Batch batch;
    batch.merge(stored.front().path, std::move(global));
    for (const auto& [truck, fields] : write.trucks) {
        // The result is dereferenced unchecked, so each truck in the write must be among the
        // documents that were read.
        const Document& old = *std::ranges::find(stored, DataStructure::truckDocument(truck), &Document::id);
        // One differing field is enough to send the truck. Fields that only the cloud has don't
        // count.
        if (std::ranges::any_of(fields, [&](const auto& field) { return old[field.first] != field.second; }))
            batch.merge(old.path, fields);
    }
    return batch;
}

}  // namespace

void FirebaseDataSave::DoFullSyncReadWrite(const std::string& saveId, Done done) {
    perform(&FirebaseDataSave::sync, {saveId}, std::move(done));
}
void FirebaseDataSave::WriteGlobalDataToServer(const std::string& saveId, Done done) {
    perform(&FirebaseDataSave::write, {saveId}, std::move(done));
}
void FirebaseDataSave::writeGlobalAndTruckDataToServer(const std::string& saveId, int truck, Done done) {
    // A truck number outside the table is dropped, and "GlobalData" is still written.
    const bool exists = truck >= 1 && truck <= device_.trucks().count();
    perform(&FirebaseDataSave::write, {saveId, exists ? std::optional(truck) : std::nullopt}, std::move(done));
}
void FirebaseDataSave::syncUnlessOnOtherDevice(const std::string& saveId, Done done) {
    perform(&FirebaseDataSave::checkAndSync, {saveId}, std::move(done));
}
void FirebaseDataSave::WriteDeviceID(const std::string& saveId, Done done) {
    perform(&FirebaseDataSave::claim, {saveId}, std::move(done));
}
void FirebaseDataSave::DeleteUserAllData(const std::string& saveId, Done done) {
    perform(&FirebaseDataSave::erase, {.saveId = saveId, .timeout = DeletionTimeout}, std::move(done));
}

// The operation and the callback are taken by value, so that they live in the coroutine while it
// waits. The work gets a reference to that same operation, and its result is read here afterwards.
Routine FirebaseDataSave::perform(Work work, Operation operation, Done done) {
    const double deadline = gameClock().realTime + operation.timeout;
    Outcome& outcome = operation.result.outcome;
    if (!saveDocuments(operation.saveId)) {
        outcome = Outcome::NoSaveId;
    } else if (!device_.isOnline()) {
        outcome = Outcome::Offline;
    } else {
        // The turn is a ticket: if two operations were called before, this one gets 2 and starts
        // when finished_ reaches 2. Each path that takes a ticket must also count it as finished,
        // or all later operations would wait forever.
        const int turn = called_++;  // the operations before this one have earlier deadlines
        co_await until([&] { return finished_ == turn; });
        co_await untilOrAtMost(deadline - gameClock().realTime, [&] { return device_.db() || !device_.isOnline(); });
        const bool isInTime = gameClock().realTime < deadline;
        // When the time ran out in the queue, the work isn't started at all.
        Routine working = isInTime ? (this->*work)(operation) : Routine();
        co_await untilOrAtMost(deadline - gameClock().realTime, [&] { return !working.running(); });
        if (!isInTime || working.running()) outcome = Outcome::TimedOut;
        // Must come before the next turn begins, so that work that has timed out can't go on
        // beside its successor.
        working.stop();
        finished_++;
    }
    if (outcome == Outcome::Denied) denied.raise(operation.saveId);
    if (done) done(operation.result);
}

// Leaves the outcome alone on success, so the caller still has to set Done. A Conflict counts as
// Failed here, which is why the loops test for it first.
bool FirebaseDataSave::Operation::failed(const Reply& reply) {
    if (reply) return false;
    result.outcome = reply.error == Reply::Error::Denied    ? Outcome::Denied
                     : reply.error == Reply::Error::Offline ? Outcome::Offline
                                                            : Outcome::Failed;
    return true;
}

bool FirebaseDataSave::merge(Operation& operation, const SaveContents& cloud, CloudHistory& history,
                             OfflineLedger& ledger) {
    // Asked right before the merge, with no wait in between, because a level may have started
    // while the documents were being read.
    if (device_.isLevelRunning()) {
        operation.result.outcome = Outcome::LevelRunning;
        return false;
    }
    mergeCloudSave(cloud, device_, history, ledger, device_.trucks(),
                   [this](int level) { return device_.keySubLevel(level); });
    operation.result.merged = true;
    device_.reload();
    return true;
}

// This is a transaction, but not one of Documents::transact, because it waits for the disk before it commits.
Routine FirebaseDataSave::exchange(Operation& operation, bool isFullSync) {
    const std::string& saveId = operation.saveId;
    const TruckTable& table = device_.trucks();
    // A full sync reads each truck in the table, not just the unlocked ones, since the cloud may
    // be further along than the device. A plain write reads at most the one truck that it was
    // given.
    std::vector<int> trucks = trucksUpTo(isFullSync ? table.count() : 0);
    if (operation.truck) trucks.push_back(*operation.truck);
    const std::vector<DocumentPath> paths = pathsOf(saveId, trucks);

    // Each attempt reads the documents, the history and the ledger again, because the one before
    // may have changed them all.
    for (int attempt = 0; attempt < Attempts; attempt++) {
        auto [reply, stored] = co_await read(paths);
        if (operation.failed(reply)) co_return;
        const SaveContents cloud = SaveContents::of(stored, table);
        CloudHistory history = CloudHistory::load(device_, saveId);
        OfflineLedger ledger(device_, keyForStore(saveId), device_.isAccountsSave(saveId));

        if (isFullSync) {
            if (!merge(operation, cloud, history, ledger)) co_return;
            // Taken after the merge, which may have raised the number: with 3 trucks here and 5 in
            // the cloud, trucks 1 to 5 are written. The table's size is the limit, so the list
            // stays within the documents read above.
            trucks = trucksUpTo(std::min(device_.number(DBKeys::LastTruckUnlocked).value_or(0), table.count()));
        }

        // Read after the merge, so that a full sync writes the merged values.
        const SaveContents local = SaveContents::of(device_, trucks, table);
        reportSkipped(device_, "cloud", cloud);
        reportSkipped(device_, "local", local);
        CloudWrite write = writeOver(cloud, local);
        // A plain write must not do this, as the device may never have seen the fields that it
        // would remove.
        if (isFullSync) removeOtherFields(write, stored.front(), cloud, local);
        if (!isFullSync) operation.result.isBehind = keepNewsInCloud(write, cloud, history);
        // A device that has never merged this save may have just been wiped, and have only the starting balances.
        if (!isFullSync && history.empty() && stored.front().exists()) keepOnlyProgress(write);

        // After a kill, the device must know that the cloud may hold this write.
        CloudHistory sending = history;
        // Done on a copy, so that after a conflict the history without this write can be stored
        // again.
        sending.sent(write.global);
        sending.store(device_, saveId);
        // The ledger has to be settled on disk before the cloud changes. Say the cloud has 100
        // coins and the ledger 30, and 70 is written. If the 30 survived a kill and another device
        // then raised the cloud to 120, the next merge would count it as 90.
        clearLedger(ledger, write);
        co_await device_.untilSaved();

        // Built first, because the documents are moved into the commit. They go along as the state
        // that must be unchanged, and if one has a newer version, the answer is Conflict.
        Batch batch = batchOf(write, stored);
        const Reply written = co_await commit(std::move(batch), std::move(stored));
        if (written) history.confirmed(write.global);
        // After any other error, the write may have happened although its answer was lost.
        if (written || written.error == Reply::Error::Conflict) history.store(device_, saveId);
        // Nothing was written, so the amounts return to the ledger and the next attempt merges
        // with them again.
        if (written.error == Reply::Error::Conflict) {
            ledger.putBack();
            continue;
        }
        if (!operation.failed(written))
            operation.result.outcome =
                cloud.rejected.empty() && local.rejected.empty() ? Outcome::Done : Outcome::Partial;
        co_return;
    }
    // Reached when the last attempt has also met a conflict. What was merged stays on the device.
    operation.result.outcome = Outcome::Failed;
}

// ---- the one-device check

Routine FirebaseDataSave::checkDevice(Operation& operation) {
    // A save that was once found to be this device's own isn't looked up again until the id is
    // cleared or another save is checked.
    if (LastCheckUserID != operation.saveId) {
        // Cleared before the request, so that a failed check leaves no old answer behind.
        LastCheckUserID.clear();
        const std::vector paths{deviceRecord(operation.saveId)};
        const auto [reply, stored] = co_await read(paths);
        if (operation.failed(reply)) co_return;
        const Data& holder = stored.front()[DataStructure::LogInDevice_Id];
        // Nobody holds the save. claim() sets the outcome and remembers the id itself.
        if (holder.isNull()) {
            co_await claim(operation);
            co_return;
        }
        if (holder != Data(device_.deviceId())) {
            operation.result.outcome = Outcome::OtherDevice;
            co_return;
        }
        LastCheckUserID = operation.saveId;
    }
    operation.result.outcome = Outcome::Done;
}

Routine FirebaseDataSave::checkAndSync(Operation& operation) {
    co_await checkDevice(operation);
    if (!operation.result) co_return;
    // Drops the Done of the check, so that the sync starts from Failed and can't inherit a
    // success.
    operation.result = {};
    co_await sync(operation);
}

Routine FirebaseDataSave::claim(Operation& operation) {
    Batch batch;
    // No document is required to be unchanged, so this also takes the save over from another
    // device.
    batch.set(deviceRecord(operation.saveId), {{DataStructure::LogInDevice_Id, device_.deviceId()}});
    if (operation.failed(co_await commit(std::move(batch)))) co_return;
    LastCheckUserID = operation.saveId;
    operation.result.outcome = Outcome::Done;
}

// ---- deleting

Routine FirebaseDataSave::erase(Operation& operation) {
    const std::string& saveId = operation.saveId;
    // Loops over a copy, because a step added during a wait could move the list. A step that fails
    // leaves the outcome at its default, Failed.
    for (const DeletionStep& step : std::vector(deletionSteps_))
        if (!co_await step(saveId)) co_return;
    // The device record is about to go, so the next check must ask the cloud.
    LastCheckUserID.clear();

    // The mapping gives the right to delete, so it goes last, and only if no device has written again meanwhile. If the
    // answer to that is lost, the player's public record shows whether it has happened, even to a game whose sign-in
    // has ended. So the record, without the player's data, exists until the same commit.
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(saveId);
    const std::vector<Document> stillAbsent{{saveDocuments(saveId) / DataStructure::GlobalData, {}, 0},
                                            {deviceRecord(saveId), {}, 0}};
    // If all attempts meet a conflict, the outcome stays Failed.
    for (int attempt = 0; attempt < Attempts; attempt++) {
        Documents* store = reachableStore();
        if (!store) {
            operation.failed(offline());
            co_return;
        }
        // Asks which documents exist instead of building their paths, so trucks outside the table
        // are deleted as well.
        const auto [reply, stored] = co_await store->find(Query(saveDocuments(saveId)));
        if (operation.failed(reply)) co_return;
        // Two commits, so that the mapping is still there while the documents are being deleted.
        Batch documents, mapping;
        documents.remove(stillAbsent.front().path);  // so that a caller who isn't a holder is denied
        for (const Document& document : stored) documents.remove(document.path);
        documents.merge(record, {{"TeamID", ""}});
        mapping.remove(saveMappings() / saveId).remove(record);

        Reply deleted = co_await commit(std::move(documents), stored);
        if (deleted) {
            // Noted once the documents are gone and before the request whose answer may get lost.
            device_.setText(keyForStore(AccountKeys::SaveInDeletion), saveId);
            deleted = co_await commit(std::move(mapping), stillAbsent);
        }
        // A conflict in either commit starts again from the listing, which then also finds what
        // was written meanwhile.
        if (deleted.error == Reply::Error::Conflict) continue;
        if (!operation.failed(deleted)) operation.result.outcome = Outcome::Done;
        co_return;
    }
}

// ---- requests. Their errors name the save id, so they are not logged.

Answer<ReadResult<std::vector<Document>>> FirebaseDataSave::read(const std::vector<DocumentPath>& paths) {
    // Looked up for each request, since the connection may have gone during an earlier wait. The
    // offline answer is ready at once, so callers handle it like any failed reply.
    Documents* store = reachableStore();
    if (!store) return Answer<ReadResult<std::vector<Document>>>({offline(), {}});
    DebugClass::debug(RequestType::Read, "FirebaseDataSave");
    return store->get(paths);
}

Answer<Reply> FirebaseDataSave::commit(Batch batch, std::vector<Document> unchanged) {
    Documents* store = reachableStore();
    if (!store) return Answer(offline());
    // The first write decides how the batch is logged, so a batch must not be empty.
    const bool deletes = batch.writes.front().kind == Batch::Kind::Remove;
    DebugClass::debug(deletes ? RequestType::Delete : RequestType::Update, "FirebaseDataSave");
    // The callback holds a copy of this answer, and giving a reply to the copy also completes the
    // one that the caller awaits.
    Answer<Reply> answer;
    store->commit(*this, std::move(batch), std::move(unchanged), [answer](const Reply& reply) { answer.give(reply); });
    return answer;
}

}  // namespace vantorel
