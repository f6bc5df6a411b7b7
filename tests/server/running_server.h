// A server on a free port of the loopback address, on threads of this process.
#pragma once
#include <thread>

#include "server/server.h"

namespace vantorel {

class RunningServer {
public:
    explicit RunningServer(std::shared_ptr<ServerStore> store, const ServerSettings& settings = {},
                           std::shared_ptr<AccountCheck> accounts = makeAccountCheck({}))
        : server_(settings, std::move(store), std::move(accounts)), thread_([this] { server_.run(); }) {}
    ~RunningServer() {
        server_.stop();
        thread_.join();
    }

    std::string address() const { return server_.address(); }

private:
    Server server_;
    std::thread thread_;
};

}  // namespace vantorel
