/*
 * Relays bytes between clients and servers on the loopback address, and delays, cuts or drops them
 * on demand. The sockets and settings belong to one thread that runs `io`: the public functions
 * post their changes to it, except for those that only read the constant port or the atomic
 * counter. An accepted connection becomes a Link, which connects to the next port in turn and then
 * runs two loops of read, wait and write, one for each direction. Closing its sockets makes the
 * pending operations fail, and with the last handler the Link goes too.
 */
#include "support/cutting_proxy.h"

#include <array>
#include <atomic>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <chrono>
#include <set>
#include <thread>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

struct CuttingProxy::Network {
    // Nothing but its pending handlers owns a Link. Each handler therefore holds `self`, and
    // `links` has plain pointers that the destructor removes.
    struct Link : std::enable_shared_from_this<Link> {
        Link(Network& owner, tcp::socket from)
            : network(owner), client(std::move(from)), server(owner.io), up(owner.io), down(owner.io) {}
        ~Link() { network.links.erase(this); }

        void start(uint16_t serverPort) {
            network.links.insert(this);
            server.async_connect({asio::ip::address_v4::loopback(), serverPort},
                                 [self = shared_from_this()](const error_code& error) {
                                     if (error) return self->cut();
                                     self->forward(self->client, self->server, self->requests);
                                     self->forward(self->server, self->client, self->answers);
                                 });
        }
        // Both directions may get here, one after the other. Closing with an error code makes the
        // second call harmless instead of throwing.
        void cut() {
            error_code ignored;
            client.close(ignored);
            server.close(ignored);
        }

        using Buffer = std::array<char, 1 << 16>;
        // Reads again only after the write has ended, so one buffer per direction is enough, the
        // bytes keep their order, and a slow line holds up what follows. The captured references
        // point into the Link, which `self` keeps alive.
        void forward(tcp::socket& from, tcp::socket& to, Buffer& buffer) {
            from.async_read_some(
                asio::buffer(buffer), [&, self = shared_from_this()](const error_code& error, size_t size) {
                    // Only what comes from the server can be lost. The whole piece is dropped, and
                    // both sides are cut before the client sees any of it.
                    if (error || (&from == &server && network.loses({buffer.data(), size}))) return cut();
                    asio::steady_timer& travel = &from == &client ? up : down;
                    travel.expires_after(network.travelTime(size));
                    travel.async_wait([&, self, size](const error_code&) {
                        asio::async_write(to, asio::buffer(buffer, size), [&, self](const error_code& failed, size_t) {
                            if (failed) return cut();
                            forward(from, to, buffer);
                        });
                    });
                });
        }

        Network& network;
        tcp::socket client, server;
        asio::steady_timer up, down;
        Buffer requests, answers;
    };

    // Accepting comes first: without pending work, run() would return at once and the thread would
    // end.
    Network() {
        accept();
        thread = std::thread([this] { io.run(); });
    }
    // run() returns only when no work is left, so the acceptor and the links must be closed before
    // join(). An idle connection would otherwise keep it waiting. Closing happens on the thread
    // that uses the sockets.
    ~Network() {
        asio::post(io, [this] {
            acceptor.close();
            for (Link* link : links) link->cut();
        });
        thread.join();
    }

    void accept() {
        acceptor.async_accept([this](const error_code& error, tcp::socket client) {
            if (error) return;
            // With two ports the connections go to the first, the second, the first again. Without
            // ports, the client's socket is closed as it goes out of scope, and accepting goes on.
            if (!ports.empty()) std::make_shared<Link>(*this, std::move(client))->start(ports[next++ % ports.size()]);
            accept();
        });
    }
    std::chrono::microseconds travelTime(size_t bytes) const {
        // At 1000 bytes per second and a delay of 0.1, a piece of 500 bytes takes 0.1 + 500 *
        // 0.001 = 0.6 seconds, or 600000 microseconds.
        return std::chrono::microseconds(int64_t(1e6 * (delay + double(bytes) * secondsPerByte)));
    }
    // Looks at the raw bytes of one read, so it recognizes an answer only if its text lies within
    // that read. A match uses up one of `toLose`, so call it once per piece.
    bool loses(std::string_view bytes) {
        const auto has = [&](std::string_view text) { return bytes.find(text) != bytes.npos; };
        const bool isStoredCommit = has(R"("type":"answer")") && !has(R"("path")") && !has(R"("error")") &&
                                    !has(R"("accounts")");  // as in the answers to other requests
        if (toLose == 0 || !isStoredCommit) return false;
        toLose--;
        lost++;
        return true;
    }

    // Declared before `io` and so destroyed after it: handlers that go with `io` may release a
    // Link, whose destructor still erases itself here.
    std::set<Link*> links;
    std::vector<uint16_t> ports;
    size_t next = 0;
    double delay = 0, secondsPerByte = 0;
    int toLose = 0;
    std::atomic<int> lost = 0;
    asio::io_context io{1};
    // Port 0 lets the system choose a free one, so proxies that run at the same time don't
    // collide.
    tcp::acceptor acceptor{io, {asio::ip::address_v4::loopback(), 0}};
    const uint16_t port = acceptor.local_endpoint().port();
    std::thread thread;
};

CuttingProxy::CuttingProxy() : network_(std::make_unique<Network>()) {}
CuttingProxy::~CuttingProxy() = default;

vantorel::ServerAddress CuttingProxy::address() const {
    return {.host = "127.0.0.1", .port = network_->port, .isSecure = false};
}
void CuttingProxy::forwardTo(const std::vector<std::string>& servers) {
    std::vector<uint16_t> ports;
    for (const std::string& server : servers)
        ports.push_back(uint16_t(std::stoi(server.substr(server.rfind(':') + 1))));
    asio::post(network_->io, [this, ports = std::move(ports)] { network_->ports = ports; });
}
void CuttingProxy::cut() {
    asio::post(network_->io, [this] {
        // Closing only queues the handlers' errors, so no Link is destroyed, and `links` doesn't
        // change, during this loop. New connections are still accepted.
        for (Network::Link* link : network_->links) link->cut();
    });
}
void CuttingProxy::slowDown(double bytesPerSecond, double delay) {
    asio::post(network_->io, [this, bytesPerSecond, delay] {
        network_->secondsPerByte = 1 / bytesPerSecond;
        network_->delay = delay;
    });
}
// Replaces what is left of an earlier count, and doesn't reset lostAnswers().
void CuttingProxy::loseAnswers(int count) {
    asio::post(network_->io, [this, count] { network_->toLose = count; });
}
int CuttingProxy::lostAnswers() const { return network_->lost; }
