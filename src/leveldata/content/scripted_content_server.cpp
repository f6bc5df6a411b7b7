/*
 * Answers requests from memory or from the local content folder, and imitates slow and failing
 * connections. The caller gets a Transfer at once, and a routine advances it frame by frame until
 * it fails, is ended from outside or gets its answer. The body is looked up only at the end, so
 * files may still change while a transfer runs.
 */
#include "leveldata/content/scripted_content_server.h"

#include <utility>

#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {

Transfer ScriptedContentServer::start(Request request) {
    requested.push_back(request.url);
    Transfer transfer;
    serve(std::move(request), transfer);
    return transfer;
}

Routine ScriptedContentServer::serve(Request request, Transfer transfer) {
    // Destroying a suspended routine runs this destructor, so the caller's transfer doesn't wait
    // forever.
    struct AbortOnExit {  // for when the server is replaced
        Transfer transfer;
        ~AbortOnExit() { transfer.abort(); }
    } const abortOnExit{transfer};

    for (float progress = 0; progress < 1;) {
        transfer.setProgress(progress);
        co_await nextFrame();
        if (transfer.done()) co_return;
        // With a duration of 2 and frames of 0.1 s each step adds 0.05, so a cut file fails after
        // about one second.
        progress += duration > 0 ? gameClock().realDelta / duration : 1;
        if (offline || (cutsFiles && request.kind == Request::File && progress >= .5f))
            co_return transfer.finish({TransferError::Connection});
    }
    transfer.finish(answer(request));
}

TransferResult ScriptedContentServer::answer(const Request& request) const {
    std::string body;
    if (const auto given = files.find(request.url); given != files.end())
        body = given->second;
    else if (const auto file = localContentFile(request.url); !file || !readFile(*file, body))
        return {TransferError::NotFound};

    const int64_t size = std::ssize(body);
    if (request.kind == Request::Size) return {.size = size};
    if (size > request.maxBytes) return {TransferError::TooLarge};
    if (request.kind == Request::Text) return {.text = std::move(body), .size = size};
    if (isDiskFull || !writeFile(request.file, body)) return {TransferError::Disk};
    return {.size = size};
}

ScriptedContentServer& scriptedContentServer() {
    if (!dynamic_cast<ScriptedContentServer*>(&contentServer()))
        setContentServer(std::make_unique<ScriptedContentServer>());
    return static_cast<ScriptedContentServer&>(contentServer());
}

}  // namespace vantorel
