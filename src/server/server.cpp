/*
 * Builds the running server out of its parts and hands the calls of the public class on to the
 * network. Each new connection gets a session, and all sessions share one set of services: the
 * settings, the store, the account check, the live queries and the limits. Construction also
 * starts a timer that logs the activity once a minute.
 */
#include "server/server.h"

#include <malloc.h>

#include "engine/base/guard.h"
#include "server/session.h"

namespace vantorel {

constexpr int SavesThatAsk = 2;  // of an account in a day, because players may delete their data and begin again

// The members are constructed from top to bottom, and later ones take earlier ones: the live
// queries need the network and the store, the services need all of them. The network's callback
// uses members constructed after it, so it must not run before they exist.
struct Server::Inside {
    std::shared_ptr<ServerStore> store;
    std::shared_ptr<AccountCheck> accounts;
    Network network;
    LiveQueries liveQueries;
    SessionServices services;

    Inside(const ServerSettings& settings, std::shared_ptr<ServerStore> from, std::shared_ptr<AccountCheck> check)
        : store(std::move(from)),
          accounts(std::move(check)),
          network(settings,
                  [this](std::shared_ptr<Connection> connection) {
                      liveQueries.makeRoom();
                      return std::make_shared<Session>(services, std::move(connection));
                  }),
          liveQueries(network, store, settings.workers, settings.limits),
          services{settings,
                   network,
                   liveQueries,
                   *store,
                   *accounts,
                   NewSaveIds(*store),
                   AddressLimit(settings.limits.newDevicesPerHour, std::chrono::hours(1)),
                   AddressLimit(settings.limits.saveIdsPerHour, std::chrono::hours(1)),
                   AddressLimit(settings.limits.friendRequestsPerDay, std::chrono::days(1)),
                   AddressLimit(settings.limits.strangersAskedPerDay, std::chrono::days(1)),
                   AddressLimit(SavesThatAsk, std::chrono::days(1)),
                   ChangeLimit(settings.limits.changesPerSecond, settings.limits.changeBurst)} {
        logActivity();
    }
    void logActivity() {
        network.after(std::chrono::minutes(1), [this] {
            const std::string busiest = network.busiestAddress();
            log(services.activity.summary() + (busiest.empty() ? "" : ", " + busiest));
            // Otherwise each thread keeps what its largest request has needed.
            network.work({}, [] { malloc_trim(0); }, [] {});
            // Each round sets the timer for the next one.
            logActivity();
        });
    }
};

Server::Server(const ServerSettings& settings, std::shared_ptr<ServerStore> store,
               std::shared_ptr<AccountCheck> accounts)
    : inside_(std::make_unique<Inside>(settings, std::move(store), std::move(accounts))) {}
// Defined here because the unique_ptr can delete Inside only where that is a complete type.
Server::~Server() = default;

std::string Server::address() const { return inside_->network.address(); }
void Server::run() { inside_->network.run(); }
void Server::stop() { inside_->network.stop(); }
void Server::stopOnSignals() { inside_->network.stopOnSignals(); }

}  // namespace vantorel
