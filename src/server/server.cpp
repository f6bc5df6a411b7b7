#include "server/server.h"

#include "server/network.h"
#include "server/session.h"

namespace vantorel {

struct Server::Inside {
    SessionServices services;
    Network network;

    Inside(const ServerSettings& settings, std::shared_ptr<ServerStore> store, std::shared_ptr<AccountCheck> accounts)
        : services{&network, std::move(store), std::move(accounts), settings},
          network(settings, [this](std::shared_ptr<Connection> connection) {
              return std::make_shared<Session>(services, std::move(connection));
          }) {}
};

Server::Server(const ServerSettings& settings, std::shared_ptr<ServerStore> store,
               std::shared_ptr<AccountCheck> accounts)
    : inside_(std::make_unique<Inside>(settings, std::move(store), std::move(accounts))) {}
Server::~Server() = default;

std::string Server::address() const { return inside_->network.address(); }
void Server::run() { inside_->network.run(); }
void Server::stop() { inside_->network.stop(); }
void Server::stopOnSignals() { inside_->network.stopOnSignals(); }

}  // namespace vantorel
