/*
 * Completes transfers and holds the run's content server, which is created on first use.
 */
#include "leveldata/content/content_server.h"

#include <utility>

#include "engine/scene/game.h"
#include "leveldata/content/curl_content_server.h"

namespace vantorel {

Routine Transfer::then(const Mortal& owner, std::function<void(const TransferResult&)> callback) const {
    return run(owner, [transfer = *this, callback = std::move(callback)]() -> Routine { callback(co_await transfer); });
}

void Transfer::finish(TransferResult result) const {
    // An abort after the end, or a result after an abort, changes nothing.
    if (done()) return;
    // A transfer of unknown length has stayed at 0 until here.
    if (result) setProgress(1);
    state_->result = std::move(result);
}

ContentServer& contentServer() {
    auto& server = state<std::unique_ptr<ContentServer>>();
    // Setting a null server therefore brings back the default on the next call.
    if (!server) server = makeCurlContentServer();
    return *server;
}

void setContentServer(std::unique_ptr<ContentServer> server) {
    state<std::unique_ptr<ContentServer>>() = std::move(server);
}

}  // namespace vantorel
