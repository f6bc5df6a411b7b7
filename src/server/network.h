// WebSocket connections, and the two kinds of thread that serve them. Only network.cpp uses the network library.
#pragma once
#include <chrono>
#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "server/fair_queue.h"
#include "server/server_settings.h"

namespace vantorel {

struct Caller;

/// Messages to a client that stay in order. Answers go out first. Then those with the same share take turns, such as
/// all private chats, and so do the shares. So nothing waits until all that others have written elsewhere is there,
/// however many they are.
struct MessageStream {
    static constexpr size_t Answers = 0;
    size_t share = Answers;
    int64_t id = 0;
    auto operator<=>(const MessageStream&) const = default;
};

/// The connection of one game. Only the network thread may use it.
class Connection {
public:
    virtual ~Connection() = default;
    /// Sends one message, whose second half may be shared by many players.
    virtual void send(std::string text, std::shared_ptr<const std::string> rest = {}, MessageStream = {}) = 0;
    /// Whether the client has yet to read much of the stream. Then don't send more than is under way, but wait.
    virtual bool isBehind(MessageStream = {}) const = 0;
    /// Calls back once, or never when the client disconnects first. A stream has one callback, and null removes it.
    virtual void whenRead(std::function<void()>, MessageStream = {}) = 0;
    /// Says how many bytes of the client's requests wait. While they are too many, it reads no further ones.
    virtual void setWaiting(size_t bytes) = 0;
    /// Ends the time limit that runs from the connection's start. What the client sends then counts against the
    /// caller's account, if there is one, and not against the network address. Returns false when the address has too
    /// many connections and this one has to go.
    virtual bool confirm(const Caller&) = 0;
    /// Sends what is waiting and then the reason, and disconnects.
    virtual void close(const std::string& reason) = 0;
    /// For the log and the limits: an IPv4 address, the first 7 bytes of an IPv6 address, or Loopback.
    virtual const std::string& address() const = 0;
    static constexpr const char* Loopback = "loopback";
    static constexpr size_t Bytes = 75'000;  // that each takes in memory, most of it for TLS

    /// Whom requests and queries of the caller, or of somebody who hasn't identified, count against. Players on this
    /// computer have no address in common, because a proxy may hide theirs. Who has signed in, or is about to, doesn't
    /// wait for guests at the same address, who can make up any number of devices.
    Sender sender(const Caller*) const;
};

/// Returns the address, but only the first 6 bytes of an IPv6 address. Somebody may have all networks that begin with
/// them, so these share the time, the memory and the disk. They have the connections of a few addresses, because a
/// mobile carrier has thousands of phones there.
std::string siteOf(const std::string& address);

/// A client's message in the pieces in which it was read. Joining a long one takes milliseconds, so that is work for
/// another thread.
struct ReceivedMessage {
    std::vector<std::string> pieces = {};
    size_t size = 0;

    std::string text() const;
};

/// Receives the messages of one connection, on the network thread.
class ConnectionHandler {
public:
    virtual ~ConnectionHandler() = default;
    virtual void onMessage(ReceivedMessage) = 0;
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

    /// Runs `work` on a worker thread when it's the sender's turn, and then `then` on the network thread.
    void work(Sender, std::function<void()> work, std::function<void()> then);
    /// Describes the address whose requests and live queries have taken the most time since the last call, such as
    /// "203.0.113.7 took 41 s of the workers' time". Returns an empty text if it was less than a second.
    std::string busiestAddress();
    int connections() const;
    /// Disconnects those with the most bytes, of the addresses and accounts with the most, until so many are free or
    /// none has more than it needs. One attacker may have many connections, and an honest player takes some, too.
    /// Only the network thread may call it. Returns false when nobody has more.
    bool disconnectLargest(const std::function<size_t(const Connection&)>& bytes, size_t needed, size_t toFree,
                           const std::string& reason);
    // These call back on the network thread. Any thread may call post().
    void post(std::function<void()>);
    void after(std::chrono::milliseconds, std::function<void()>);

private:
    std::unique_ptr<NetworkState> state_;
};

}  // namespace vantorel
