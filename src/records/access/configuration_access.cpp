// Who may access the remote configuration, and the documents with which devices ask for the server's time.
#include "core/vantorel.h"
#include "records/documents/document_rules.h"

namespace vantorel {
namespace {

const DocumentRule configuration("RemoteConfiguration/*", [](const Access& access) { return !access.writes; });
const DocumentRule serverTimes("TestTime/*", [](const Access& access) {
    return !access.caller.device.empty() && access.caller.device == access.names[0];
});

}  // namespace
}  // namespace vantorel
