// WebSocket connections, and the two kinds of thread that serve them. Only network.cpp uses the network library.
#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <string>

#include "server/server_settings.h"

namespace vantorel {

/// The connection of one game. Only the network thread may use it.
class Connection {
public:
    virtual ~Connection() = default;
    /// Sends one message, whose second half may be shared by many players. Disconnects a client that doesn't read.
    virtual void send(std::string text, std::shared_ptr<const std::string> rest = {}) = 0;
    /// Stops reading until the client's earlier requests have been answered.
    virtual void pauseReading(bool) = 0;
    /// Ends the time limit that runs from the connection's start.
    virtual void confirm() = 0;
    /// Sends what is waiting and then the reason, and disconnects.
    virtual void close(const std::string& reason) = 0;
    /// For the log and the limits: an IPv4 address, the first half of an IPv6 address, or Loopback.
    virtual const std::string& address() const = 0;
    static constexpr const char* Loopback = "loopback";
};

/// Receives the messages of one connection, on the network thread.
class ConnectionHandler {
public:
    virtual ~ConnectionHandler() = default;
    virtual void onMessage(std::string text) = 0;
    /// The server stops. Close the connection once the running request has been answered.
    virtual void onStopping() = 0;
    virtual void onClosed() = 0;  // the last call
};

struct NetworkState;

class Network {
public:
    using Accept = std::function<std::shared_ptr<ConnectionHandler>(std::shared_ptr<Connection>)>;

    /// Starts to listen. Throws when the address or the certificate can't be used.
    Network(const ServerSettings&, Accept);
    ~Network();

    std::string address() const;  // "wss://127.0.0.1:7443"

    /// Serves the connections on this thread, which becomes the network thread, until stop(). Requests that have
    /// started are still answered.
    void run();
    void stop();           // any thread may call this
    void stopOnSignals();  // SIGINT and SIGTERM

    /// Runs `work` on a worker thread, and then `then` on the network thread.
    void work(std::function<void()> work, std::function<void()> then);
    // These call back on the network thread. Any thread may call post().
    void post(std::function<void()>);
    void after(std::chrono::milliseconds, std::function<void()>);

private:
    std::unique_ptr<NetworkState> state_;
};

}  // namespace vantorel
