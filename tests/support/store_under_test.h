// The two kinds of document store, which must behave alike: the one on the player's device, and two server processes
// that share a database. Each test runs with both:
//
//     INSTANTIATE_TEST_SUITE_P(, MyTest, BothStores, nameOfStore);
#pragma once
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <optional>

#include "connection/document_store.h"
#include "connection/server_documents.h"
#include "server/database.h"
#include "server/operator_client.h"
#include "server/server.h"
#include "support/postgres.h"

enum class StoreKind { Embedded, Servers };
inline const auto BothStores = testing::Values(StoreKind::Embedded, StoreKind::Servers);
inline std::string nameOfStore(const testing::TestParamInfo<StoreKind>& info) {
    return info.param == StoreKind::Embedded ? "Embedded" : "Servers";
}

/// A server in a process of its own, which has the access rules of the tests too. It believes every account.
class ForkedServer {
public:
    explicit ForkedServer(const std::string& database) {
        int address[2];
        if (pipe(address)) throw std::runtime_error("no pipe");
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            serve(database, address[1]);
            _exit(0);
        }
        close(address[1]);
        for (char next; read(address[0], &next, 1) == 1;) address_ += next;
        close(address[0]);
        if (address_.empty()) throw std::runtime_error("the server did not start");
    }
    ForkedServer(const ForkedServer&) = delete;
    ~ForkedServer() {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
    const std::string& address() const { return address_; }

private:
    struct TrustingCheck : vantorel::AccountCheck {
        std::string verify(const std::string&, const std::string& token, const std::string&) override { return token; }
    };
    static void serve(const std::string& database, int output) {
        try {
            vantorel::ServerSettings settings;
            settings.limits.requestBurst = 1'000'000;
            settings.limits.saveIdsPerHour = settings.limits.friendRequestsPerDay =
                settings.limits.strangersAskedPerDay = 1'000'000;
            settings.limits.changeBurst = 1'000'000;
            vantorel::Server server(settings, vantorel::openServerStore({.database = database}),
                                    std::make_shared<TrustingCheck>());
            const std::string address = server.address();
            if (write(output, address.data(), address.size()) != ssize_t(address.size())) return;
            close(output);
            server.run();
        } catch (const std::exception& error) {
            engine::log(error.what());
        }
    }

    pid_t process_ = 0;
    std::string address_;
};

struct TwoServers {
    Postgres postgres;
    ForkedServer processes[2] = {ForkedServer(postgres.connection), ForkedServer(postgres.connection)};
    std::shared_ptr<vantorel::ServerStore> store;  // for operators
    int clients = 0;
};

/// Create it before the Game, whose threads a server must not inherit.
class StoreUnderTest {
public:
    explicit StoreUnderTest(StoreKind kind) {
        if (kind == StoreKind::Servers) servers_.emplace();
    }

    /// A player's connection. With servers, each client gets the next one.
    std::unique_ptr<vantorel::Documents> client() {
        if (!servers_) return clientOf(embedded_);
        const auto& server = servers_->processes[servers_->clients++ % 2];
        return std::make_unique<vantorel::ServerDocuments>(*vantorel::ServerAddress::parse(server.address()));
    }
    std::unique_ptr<vantorel::Documents> operatorClient() {
        if (!servers_) return operatorOf(embedded_);
        if (!servers_->store) servers_->store = vantorel::openServerStore({.database = servers_->postgres.connection});
        return operatorOf(servers_->store);
    }
    /// Deletes all documents.
    void clear() {
        if (servers_)
            vantorel::Database(servers_->postgres.connection).runScript("DELETE FROM documents");
        else
            embedded_ = vantorel::openDocumentStore();
    }
    /// Steps the current game until the function returns true. Returns false when that takes too long.
    bool stepUntil(const std::function<bool()>& isDone) const {
        for (int frame = 0; frame < 20'000 && !isDone(); frame++) {
            engine::game().step(servers_ ? .001 : 1. / 60);
            if (servers_) usleep(500);  // their answers take real time
        }
        return isDone();
    }
    bool isEmbedded() const { return !servers_; }
    engine::Date time() const { return servers_ ? engine::Date::now() : engine::game().clock.utc; }

private:
    std::optional<TwoServers> servers_;
    std::shared_ptr<vantorel::DocumentStore> embedded_ = vantorel::openDocumentStore();
};

/// Derive from this first, and then from a fixture with a Game.
struct WithBothStores : testing::WithParamInterface<StoreKind> {
    StoreUnderTest bothStores{GetParam()};
};
