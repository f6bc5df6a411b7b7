// Handles the messages of one connection. See core/online/messages.h.
#pragma once
#include <deque>
#include <memory>
#include <string>

#include "core/online/credentials.h"
#include "server/network.h"
#include "server/rate_limit.h"
#include "server/server_store.h"

namespace vantorel {

/// What all sessions use.
struct SessionServices {
    Network* network = nullptr;
    std::shared_ptr<ServerStore> store;
    std::shared_ptr<AccountCheck> accounts;
    ServerSettings settings;
};

/// Requests run on worker threads, one at a time, so that they take effect in their order.
class Session : public ConnectionHandler, public std::enable_shared_from_this<Session> {
public:
    Session(SessionServices&, std::shared_ptr<Connection>);

    void onMessage(std::string text) override;
    void onStopping() override;
    void onClosed() override;

private:
    struct Outcome {
        Data::Map answer;
        std::string refusal;  // disconnects the client
    };
    void handleNext();
    void finish(const Outcome&);

    // A worker thread runs these, while the network thread leaves the fields below them alone.
    Outcome handle(const std::string& text);
    Outcome identify(const Data& request);
    Reply answer(const Data& request, Data::Map& answer);
    std::string nonce_, device_, run_;
    Caller caller_;

    SessionServices& services_;
    std::shared_ptr<Connection> connection_;  // null when closed
    RateLimit rate_;
    std::deque<std::string> waiting_;
    size_t waitingBytes_ = 0;
    bool busy_ = false, stopping_ = false;
};

}  // namespace vantorel
