// The program vantorel-server, without its command line. See docs/server.md.
#pragma once
#include <memory>
#include <string>

#include "server/account_check.h"
#include "server/server_settings.h"
#include "server/server_store.h"

namespace vantorel {

class Server {
public:
    /// Starts to listen. Throws when the address or the certificate can't be used.
    Server(const ServerSettings&, std::shared_ptr<ServerStore>, std::shared_ptr<AccountCheck>);
    ~Server();

    std::string address() const;  // "wss://127.0.0.1:7443"
    void run();                   // until stop()
    void stop();                  // any thread may call this
    void stopOnSignals();         // SIGINT and SIGTERM

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace vantorel
