// Passes the game's downloads on to the real content server, and counts them.
#pragma once
#include <map>
#include <memory>

#include "leveldata/content/content_server.h"
#include "leveldata/content/curl_content_server.h"

namespace vantorel {

class WatchedServer : public ContentServer {
public:
    // Counts since construction; nothing here resets them, so a reader must compare with the
    // number it saw before, as DownloadWait does after each frame.
    std::map<Request::Kind, int> started;

    bool isReachable() const override { return server_->isReachable(); }

private:
    Transfer start(Request request) override {
        // Counting comes before the forwarding, so a request that fails counts too.
        started[request.kind]++;
        if (request.kind == Request::Text) return server_->getText(request.url, request.maxBytes);
        if (request.kind == Request::File) return server_->getFile(request.url, request.file, request.maxBytes);
        return server_->getSize(request.url);
    }

    std::unique_ptr<ContentServer> server_ = makeCurlContentServer();
};

}  // namespace vantorel
