/*
 * Runs a WebSocket client on one network thread and passes its events to the caller through a
 * locked list. connect() makes a new Connection current and posts its open(), which goes from name
 * lookup through TCP and, for a secure address, TLS to the WebSocket handshake, and then reads
 * until it fails or is closed. Its events pass through Network::report(), which ignores a
 * connection that is no longer current; takeEvents() empties the list. send() posts messages the
 * other way, so a Connection's own state needs no lock.
 */
#include "connection/web_socket.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <utility>

#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/beast/websocket.hpp>

#include "core/online/transport.h"

namespace vantorel {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
using beast::error_code;
using namespace std::chrono_literals;

// The opening limit applies once to TCP and TLS together, and afresh to the WebSocket handshake.
// After the name lookup, which it doesn't cover, an attempt can thus last about 20 seconds.
constexpr auto OpeningTimeout = 10s, SilenceTimeout = 20s;

class Connection;
using Report = std::function<bool(const Connection*, WebSocket::Event, size_t bytes)>;

asio::ssl::context& tlsContext() {
    static asio::ssl::context context = [] {
        asio::ssl::context made(asio::ssl::context::tls_client);
        made.set_default_verify_paths();  // SSL_CERT_FILE and SSL_CERT_DIR override them
        return made;
    }();
    return context;
}

/// One attempt to connect, and the connection that comes of it. Its functions run on the network thread.
class Connection : public std::enable_shared_from_this<Connection> {
    /// Returns a handler that keeps this connection alive, and goes on with the result unless there was an error.
    template <class Step>
    auto next(Step step) {
        // Steps capture a bare pointer to the connection, which self keeps valid. close() cancels
        // what is pending, but those handlers still run; isClosed_ turns them away, so a
        // connection reports Closed at most once.
        return [self = this->shared_from_this(), step](const error_code& error, const auto&... result) {
            if (self->isClosed_) return;
            if (error) return self->fail(self->reasonOf(error));
            step(result...);
        };
    }

public:
    Connection(asio::io_context& io, ServerAddress address, Report report)
        : address_(std::move(address)),
          report_(std::move(report)),
          resolver_(io),
          stream_(io, address_.isSecure ? &tlsContext() : nullptr) {}

    void open() {
        resolver_.async_resolve(address_.host, std::to_string(address_.port), next([this](const auto& found) {
                                    // A name such as "localhost" may lead anywhere.
                                    for (const auto& each : found)
                                        if (!address_.isSecure && !each.endpoint().address().is_loopback())
                                            return fail("without TLS, only this computer may be the server");
                                    tcp().expires_after(OpeningTimeout);
                                    tcp().async_connect(found, next([this](const auto&) { secure(); }));
                                }));
    }
    void send(std::string message) {
        // Beast allows one write at a time. Only a message that finds the queue empty starts one,
        // and write() then sends the others in turn. Before the connection is open they collect,
        // and upgrade() starts the first.
        outgoing_.push_back(std::move(message));
        if (outgoing_.size() == 1 && isOpen_) write();
    }
    void close() {
        isClosed_ = true;
        resolver_.cancel();
        tcp().close();
    }

private:
    Transport::Tcp& tcp() { return stream_.next_layer().tcp(); }

    /// Operators see this reason, so it says what is wrong with the server's certificate.
    std::string reasonOf(const error_code& error) {
        Transport::Tls* const tls = stream_.next_layer().tls();
        const long certificate = tls ? SSL_get_verify_result(tls->native_handle()) : X509_V_OK;
        return error.message() +
               (certificate == X509_V_OK ? "" : std::string(": ") + X509_verify_cert_error_string(certificate));
    }
    void fail(const std::string& reason) {
        report_(this, {WebSocket::Event::Kind::Closed, reason}, 0);
        close();
    }

    void secure() {
        Transport::Tls* const tls = stream_.next_layer().tls();
        if (!tls) return upgrade();
        tls->set_verify_mode(asio::ssl::verify_peer);
        tls->set_verify_callback([isForHost = asio::ssl::host_name_verification(address_.host)](
                                     bool isValid, asio::ssl::verify_context& certificate) {
            if (isForHost(isValid, certificate)) return true;
            // A valid certificate can still belong to another host. Recording that as the error
            // lets reasonOf() name it.
            if (isValid) X509_STORE_CTX_set_error(certificate.native_handle(), X509_V_ERR_HOSTNAME_MISMATCH);
            return false;
        });
        // TLS tells the server which host is wanted, but the standard allows only names there.
        // make_address() fails for "localhost", which sets isName, and succeeds for 127.0.0.1.
        error_code isName;
        asio::ip::make_address(address_.host, isName);
        if (isName) SSL_set_tlsext_host_name(tls->native_handle(), address_.host.c_str());
        tls->async_handshake(asio::ssl::stream_base::client, next([this] { upgrade(); }));
    }
    void upgrade() {
        // From here on the WebSocket stream has its own timeouts. The deadline set in open() would
        // otherwise end a working connection.
        tcp().expires_never();
        tcp().socket().set_option(asio::ip::tcp::no_delay(true));
        stream_.set_option(beast::websocket::stream_base::timeout{OpeningTimeout, SilenceTimeout, /*pings=*/true});
        stream_.read_message_max(WebSocket::LongestMessage);
        stream_.async_handshake(address_.authority(), "/", next([this] {
                                    isOpen_ = true;
                                    report_(this, {WebSocket::Event::Kind::Opened, ""}, 0);
                                    read();
                                    if (!outgoing_.empty()) write();
                                }));
    }
    void read() {
        stream_.async_read_some(
            incoming_, 0, next([this](size_t) {
                // A long message arrives in pieces, which gather in incoming_. Reporting them
                // shows the caller that something still arrives.
                if (!stream_.is_message_done()) {
                    report_(this, {WebSocket::Event::Kind::Part, ""}, 0);
                    return read();
                }
                Data message;
                try {
                    message = Data::fromJson(beast::buffers_to_string(incoming_.data()));
                } catch (const DataError& error) {
                    return fail(std::string("it sends invalid messages: ") + error.what());
                }
                if (!report_(this, {WebSocket::Event::Kind::Message, "", std::move(message)}, incoming_.size()))
                    return fail("it sends more than the game can read");
                incoming_.clear();
                read();
            }));
    }
    void write() {
        // The buffer only points at the string, so the message stays at the front until it is
        // written. Adding others at the end of a deque doesn't move it.
        stream_.async_write(asio::buffer(outgoing_.front()), next([this](size_t) {
                                outgoing_.pop_front();
                                if (!outgoing_.empty()) write();
                            }));
    }

    const ServerAddress address_;
    const Report report_;
    asio::ip::basic_resolver<asio::ip::tcp, Transport::executor_type> resolver_;
    beast::websocket::stream<Transport, /*deflateSupported=*/false> stream_;
    beast::flat_buffer incoming_;
    std::deque<std::string> outgoing_;
    bool isOpen_ = false, isClosed_ = false;
};

}  // namespace

struct WebSocket::Network {
    explicit Network(ServerAddress to) : address(std::move(to)) {}

    /// Returns false for a message that would make too many wait for the game. `bytes` is its length.
    bool report(const Connection* from, Event event, size_t bytes) {
        {
            const std::lock_guard guarded(lock);
            // A dropped connection may still be running on the network thread. Returning true
            // keeps it from failing over an ignored event.
            if (from != current.get()) return true;
            // Counts the event itself too, so that many tiny messages also reach the limit of 32
            // MiB. One message of 16 MiB fits; a second one before takeEvents() exceeds the limit
            // by the size of the two events and is refused. Closed still gets through, so the
            // caller learns the reason.
            if (event.kind == Event::Kind::Message) waitingBytes += sizeof event + bytes;
            if (waitingBytes > 2 * LongestMessage && event.kind == Event::Kind::Message) return false;
            // Parts in a row become one event: Part, Part, Message are taken as Part, Message.
            const bool isKnown = event.kind == Event::Kind::Part && !events.empty() && events.back().kind == event.kind;
            if (!isKnown) events.push_back(std::move(event));
        }
        arrived.notify_all();
        return true;
    }

    const ServerAddress address;
    asio::io_context io{1};
    asio::executor_work_guard<asio::io_context::executor_type> work = asio::make_work_guard(io);
    std::thread thread;
    // A std::thread can't be joined with a time limit, so the destructor waits for this instead.
    std::future<void> ended;

    mutable std::mutex lock;  // guards all below
    mutable std::condition_variable arrived;
    std::vector<Event> events;
    size_t waitingBytes = 0;  // of the messages in `events`
    std::shared_ptr<Connection> current;
};

WebSocket::WebSocket(ServerAddress address) : network_(std::make_shared<Network>(std::move(address))) {
    std::promise<void> end;
    network_->ended = end.get_future();
    // The thread shares ownership of the network, which therefore outlives the WebSocket if the
    // destructor has to detach the thread.
    network_->thread = std::thread([network = network_, done = std::move(end)]() mutable {
        network->io.run();
        done.set_value();
    });
}

WebSocket::~WebSocket() {
    disconnect();
    asio::post(network_->io, [network = network_.get()] { network->io.stop(); });
    std::thread thread = std::move(network_->thread);
    if (network_->ended.wait_for(1s) == std::future_status::ready)
        thread.join();
    else
        thread.detach();
}

void WebSocket::connect() {
    disconnect();
    Network* const network = network_.get();
    // A shared pointer to the network would make a cycle here through network->current.
    const Report report = [network](const Connection* from, Event event, size_t bytes) {
        return network->report(from, std::move(event), bytes);
    };
    const auto made = std::make_shared<Connection>(network->io, network->address, report);
    {
        // Set before open() is posted, or report() would ignore the first events.
        const std::lock_guard guarded(network->lock);
        network->current = made;
    }
    asio::post(network->io, [made] { made->open(); });
}

void WebSocket::disconnect() {
    // One lock covers both the list and current, so no event of the old connection can slip in
    // after the list is emptied.
    const std::lock_guard guarded(network_->lock);
    network_->events.clear();
    network_->waitingBytes = 0;
    if (network_->current) asio::post(network_->io, [old = std::move(network_->current)] { old->close(); });
    network_->current = nullptr;
}

void WebSocket::send(std::string message) {
    const std::lock_guard guarded(network_->lock);
    // Without a connection the message is dropped, not kept for the next one.
    if (!network_->current) return;
    asio::post(network_->io, [connection = network_->current, message = std::move(message)]() mutable {
        connection->send(std::move(message));
    });
}

std::vector<WebSocket::Event> WebSocket::takeEvents() {
    const std::lock_guard guarded(network_->lock);
    network_->waitingBytes = 0;
    return std::exchange(network_->events, {});
}

void WebSocket::waitForEvent(double seconds) const {
    std::unique_lock held(network_->lock);
    network_->arrived.wait_for(held, std::chrono::duration<double>(seconds),
                               [this] { return !network_->events.empty(); });
}

}  // namespace vantorel
