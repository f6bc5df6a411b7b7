#include "social/data/document_changes.h"

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "social/data/api_handler.h"

namespace vantorel {
namespace {

constexpr double Timeout = 10;

struct NothingToChange : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace

Answer<bool> changeDocuments(const char* operation, std::vector<DocumentPath> paths, DecideChange decide) {
    if (isSocialOff() || !std::ranges::all_of(paths, [](const DocumentPath& path) { return bool(path); }))
        return Answer(false);
    Answer<bool> done;
    // After the timeout there is no owner, so that a change that was reported as failed doesn't happen later.
    const auto owner = std::make_shared<Mortal>();
    documents()->transact(
        *owner, std::move(paths),
        [operation, decide = std::move(decide)](const std::vector<Document>& found) {
            DebugClass::debug(RequestType::Read, operation);
            if (auto batch = decide(found)) return std::move(*batch);
            throw NothingToChange("there is nothing to change");
        },
        [operation, done](const Reply& reply) {
            DebugClass::debug(RequestType::Update, operation);
            if (!reply) DebugClass::DebugErrorMessage(std::string(operation) + ": " + reply.text);
            done.give(bool(reply));
        });
    afterReal(lastingHost(), Timeout, [done, owner] { done.give(false); });
    return done;
}

int64_t freeSecond(const Document& document, int64_t time) {
    while (document.fields.has(std::to_string(time))) time++;
    return time;
}

}  // namespace vantorel
