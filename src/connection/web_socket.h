// Exchanges JSON messages with a server over a WebSocket, on a thread of its own. Call its functions on one thread;
// they never wait for the network, except waitForEvent().
//
//     WebSocket socket(address);
//     socket.connect();
//     for (const WebSocket::Event& event : socket.takeEvents()) ...    // once in each frame
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "connection/server_address.h"
#include "engine/data/data.h"

namespace vantorel {

class WebSocket {
public:
    /// Messages of the server that are longer end the connection.
    static constexpr size_t LongestMessage = 16 << 20;

    explicit WebSocket(ServerAddress);
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;

    /// Opens a new connection and drops the current one, whose events are then no longer reported. With TLS, it opens
    /// only when the certificate is valid for the host. Pings find out when the other end has disappeared.
    void connect();
    void disconnect();
    void send(std::string message);

    struct Event {
        enum class Kind { Opened, Part, Message, Closed };  // Part: a message is on its way
        Kind kind;
        std::string reason;  // why the connection has ended or failed
        Data message = {};   // parsed on the other thread, because a leaderboard is long
    };
    std::vector<Event> takeEvents();  // since the last call, in order
    void waitForEvent(double seconds) const;

private:
    struct Network;
    std::shared_ptr<Network> network_;
};

}  // namespace vantorel
