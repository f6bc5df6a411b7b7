#include "social/data/document_changes.h"

#include <set>
#include <string>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "social/data/api_handler.h"

namespace vantorel {
namespace {

struct Progress {
    bool isSent = false;  // the change may have happened, and only the store's answer can say so
    bool isOverdue = false;
};

struct NothingToChange : std::runtime_error {
    using std::runtime_error::runtime_error;
};

using Paths = FirebaseDocumentPaths;

/// Returns the fields that decide about a change, whether it writes them or not.
std::set<std::string> decidingFields(const CollectionPath& collection) {
    if (collection == Paths::GetLBDataPath()) return {"TeamID"};
    if (collection == Paths::GetLBTeamPath()) return {"CoLeader", "Leader", "RequiredLevel", "TeamType", "TeamUserIDs"};
    if (collection == FriendDocuments::UserGameFriendDataBase()) return {FriendDocuments::DocumentGameFriendsData};
    return {};  // each life and each message of a team stands alone
}

/// A batch also depends on the fields that it writes, but not on those that it removes, and not on these. Others can
/// change them all the time, and the store adds up a team's score itself.
bool isFreelyChanged(const std::string& field) {
    return field == "LastUpdateTime" || field == "TeamScore" || field == "IsUserRemovedBytheLeader";
}

void addDependencies(Batch& batch, const std::vector<Document>& found) {
    for (const Document& document : found) {
        const DocumentPath& path = document.path;
        if (batch.dependencies.contains(path)) continue;  // the change has its own
        std::set<std::string> fields = decidingFields(path.collection());
        bool isWhole = path.collection() == FriendDocuments::UserGameFriendshipDataBase();
        for (const Batch::Write& write : batch.writes) {
            if (write.document != path) continue;
            if (write.kind == Batch::Kind::Set || write.kind == Batch::Kind::Remove) isWhole = true;
            for (const auto& [field, value] : write.fields)
                if (value.kind != FieldValue::Kind::Increment && value.kind != FieldValue::Kind::Removed &&
                    !isFreelyChanged(field))
                    fields.insert(field);
        }
        if (!isWhole) batch.dependsOn(path, std::move(fields));
    }
}

}  // namespace

Answer<bool> changeDocuments(const char* operation, std::vector<DocumentPath> paths, DecideChange decide,
                             std::vector<Document> known, std::shared_ptr<Reply> answer, double timeout) {
    if (isSocialOff() || !std::ranges::all_of(paths, [](const DocumentPath& path) { return bool(path); }))
        return Answer(false);
    Answer<bool> done;
    const auto progress = std::make_shared<Progress>();
    const auto decideInTime = [operation, progress, decide = std::move(decide)](const std::vector<Document>& found) {
        DebugClass::debug(RequestType::Read, operation);
        if (progress->isOverdue) throw NothingToChange("others have changed the documents all the time");
        auto batch = decide(found);
        if (!batch) throw NothingToChange("there is nothing to change");
        progress->isSent = true;
        addDependencies(*batch, found);
        return std::move(*batch);
    };
    run(lastingHost(), [=]() -> Routine {
        Reply reply{Reply::Error::Conflict, ""};
        if (known.size() == paths.size()) reply = co_await documents()->transact(known, decideInTime);
        while (reply.error == Reply::Error::Conflict && !progress->isOverdue)
            reply = co_await documents()->transact(paths, decideInTime);
        DebugClass::debug(RequestType::Update, operation);
        if (!reply) DebugClass::DebugErrorMessage(std::string(operation) + ": " + reply.text);
        if (answer) *answer = reply;
        done.give(bool(reply));
    });
    afterReal(lastingHost(), timeout, [done, progress] {
        progress->isOverdue = true;
        if (!progress->isSent) done.give(false);
    });
    return done;
}

int64_t freeSecond(const Document& document, int64_t time) {
    while (document.fields.has(std::to_string(time))) time++;
    return time;
}

}  // namespace vantorel
