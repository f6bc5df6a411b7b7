#include "social/data/document_changes.h"

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "social/data/api_handler.h"

namespace vantorel {
namespace {

constexpr double Timeout = 10;

struct Progress {
    bool isSent = false;  // the change may have happened, and only the store's answer can say so
    bool isOverdue = false;
};

struct NothingToChange : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace

Answer<bool> changeDocuments(const char* operation, std::vector<DocumentPath> paths, DecideChange decide,
                             std::vector<Document> known, std::shared_ptr<Reply> answer) {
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
    afterReal(lastingHost(), Timeout, [done, progress] {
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
