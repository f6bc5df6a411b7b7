// A TCP connection with or without TLS, below a WebSocket of Boost.Beast. Beast's many templates are compiled for this
// type only, in a third of the time that they take for both kinds of connection.
//
//     beast::websocket::stream<Transport, /*deflateSupported=*/false> stream(io, isSecure ? &tlsContext : nullptr);
//
// It is slow to compile itself, so only the few files that open or accept WebSockets include it.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>

namespace vantorel {

/// Beast calls it after each read from the network, also when the data turns out to have no content.
struct ReadCounter : boost::beast::unlimited_rate_policy {
    std::function<void(size_t bytes)> onRead;  // may be empty
    void transfer_read_bytes(size_t bytes) const {
        if (onRead) onRead(bytes);
    }
};

class Transport {
public:
    using executor_type = boost::asio::io_context::executor_type;
    using Tcp = boost::beast::basic_stream<boost::asio::ip::tcp, executor_type, ReadCounter>;
    using Tls = boost::asio::ssl::stream<Tcp&>;

    /// The source is an accepted socket, or the context in which a new one will connect. Without TLS, the other is
    /// null.
    template <class Source>
    Transport(Source&& source, boost::asio::ssl::context* context) : tcp_(std::forward<Source>(source)) {
        if (context) tls_.emplace(tcp_, *context);
    }
    Transport(const Transport&) = delete;

    Tcp& tcp() { return tcp_; }
    Tls* tls() { return tls_ ? &tls_->next_layer() : nullptr; }

    /// Called whenever the connection is closed on this side, also by Beast. It may be empty.
    std::function<void(Tcp::socket_type&)> beforeClose;
    void close() {
        if (beforeClose && tcp_.socket().is_open()) beforeClose(tcp_.socket());
        tcp_.close();
    }

    // What Beast needs.
    executor_type get_executor() { return tcp_.get_executor(); }
    template <class Buffers, class Operation>
    void async_read_some(const Buffers& to, Operation&& operation) {
        const auto buffers = list<boost::asio::mutable_buffer>(to);
        tls_ ? tls_->async_read_some(buffers, handler(operation)) : tcp_.async_read_some(buffers, handler(operation));
    }
    template <class Buffers, class Operation>
    void async_write_some(const Buffers& from, Operation&& operation) {
        const auto buffers = list<boost::asio::const_buffer>(from);
        tls_ ? tls_->async_write_some(buffers, handler(operation)) : tcp_.async_write_some(buffers, handler(operation));
    }
    friend void beast_close_socket(Transport& transport) { transport.close(); }
    template <class Operation>
    friend void async_teardown(boost::beast::role_type, Transport& transport, Operation&& operation) {
        transport.close();
        boost::asio::post(transport.get_executor(), boost::beast::bind_front_handler(std::forward<Operation>(operation),
                                                                                     boost::system::error_code()));
    }

private:
    template <class Buffer, class Buffers>
    static std::vector<Buffer> list(const Buffers& buffers) {
        return {boost::asio::buffer_sequence_begin(buffers), boost::asio::buffer_sequence_end(buffers)};
    }
    /// An operation can't be copied, but a std::function has to be.
    template <class Operation>
    static std::function<void(const boost::system::error_code&, size_t)> handler(Operation& operation) {
        return [moved = std::make_shared<Operation>(std::move(operation))](const auto& error, size_t size) {
            (*moved)(error, size);
        };
    }

    Tcp tcp_;
    std::optional<boost::beast::flat_stream<Tls>> tls_;  // joins small buffers, which would be encrypted one by one
};

}  // namespace vantorel
