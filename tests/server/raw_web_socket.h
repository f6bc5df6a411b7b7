// A WebSocket client without rules of its own, for tests that break the protocol. It blocks for 20 seconds at most.
#pragma once
#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/data/data.h"

/// What a proxy adds to a connection, with line breaks, and its own address.
struct ProxyWords {
    std::string line = {}, header = {}, address = "127.0.0.1";
};
/// The line that names the client's address.
inline ProxyWords proxyLine(const std::string& client) {
    const std::string protocol = client.find(':') == client.npos ? "TCP4 " : "TCP6 ";
    return {"PROXY " + protocol + client + " " + client + " 9 9\r\n"};
}

class RawWebSocket {
public:
    /// `address` is like "ws://127.0.0.1:4321".
    explicit RawWebSocket(const std::string& address, const ProxyWords& proxy = {})
        : RawWebSocket(address, NoHandshake{}, proxy.address) {
        sendBytes(proxy.line + "GET / HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n" +
                  proxy.header + "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
        std::string header;
        for (std::string next; !header.ends_with("\r\n\r\n"); header += next)
            if (next = readBytes(1); next.empty()) throw std::runtime_error("no handshake");
        if (!header.starts_with("HTTP/1.1 101")) throw std::runtime_error(header);
    }
    struct NoHandshake {};
    RawWebSocket(const std::string& address, NoHandshake, const std::string& from = "127.0.0.1")
        : socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in to{}, own{};
        own.sin_family = AF_INET;
        inet_pton(AF_INET, from.c_str(), &own.sin_addr);
        if (bind(socket_, reinterpret_cast<sockaddr*>(&own), sizeof own)) throw std::runtime_error("can't bind");
        to.sin_family = AF_INET;
        to.sin_port = htons(uint16_t(std::stoi(address.substr(address.rfind(':') + 1))));
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const timeval longest{20, 0};
        setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &longest, sizeof longest);
        setsockopt(socket_, SOL_SOCKET, SO_SNDTIMEO, &longest, sizeof longest);
        if (connect(socket_, reinterpret_cast<sockaddr*>(&to), sizeof to)) throw std::runtime_error("can't connect");
    }
    ~RawWebSocket() { close(socket_); }
    RawWebSocket(const RawWebSocket&) = delete;

    /// Returns false when the server has disconnected.
    bool send(std::string_view text, int kind = 1) {
        std::string frame(1, char(0x80 | kind));
        const auto number = [&](int bytes) {
            while (bytes--) frame += char(text.size() >> (8 * bytes));
        };
        if (text.size() < 126)
            frame += char(0x80 | text.size());
        else if (text.size() < 65536)
            frame += char(0x80 | 126), number(2);
        else
            frame += char(0x80 | 127), number(8);
        return sendBytes(frame + std::string(4, '\0') + std::string(text));  // a mask of zeros changes nothing
    }
    bool sendBytes(std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t sent = ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0) return false;
            bytes.remove_prefix(size_t(sent));
        }
        return true;
    }

    /// Returns the next message, or an empty text when the server has disconnected; `closeReason` then says why.
    std::string read() {
        std::optional<std::string> message;
        while (!message) message = readFrame();
        return *message;
    }
    /// The same, but it returns nothing after a frame that doesn't end a message.
    std::optional<std::string> readFrame() {
        const std::string head = readBytes(2);
        if (head.empty()) return "";
        size_t size = uint8_t(head[1]) & 127;
        if (size >= 126) {
            const std::string digits = readBytes(size == 126 ? 2 : 8);
            size = 0;
            for (const char digit : digits) size = size << 8 | uint8_t(digit);
        }
        const std::string body = size ? readBytes(size) : "";
        const int kind = head[0] & 15;
        if (kind <= 1) message_ += body;
        if (kind <= 1 && head[0] & 0x80) return std::exchange(message_, {});
        if (kind == 9) send(body, 10);
        if (kind == 8) return closeReason = body.size() > 2 ? body.substr(2) : "none", "";
        return {};
    }
    engine::Data readMessage() {
        const std::string text = read();
        return text.empty() ? engine::Data() : engine::Data::fromJson(text);
    }
    engine::Data ask(engine::Data::Map request) {
        send(engine::Data(std::move(request)).toJson());
        return readMessage();
    }

    /// Waits so long for a message or the end of the connection.
    bool canRead(int milliseconds) const {
        pollfd wanted{socket_, POLLIN, 0};
        return poll(&wanted, 1, milliseconds) > 0;
    }

    /// Reads only so much from now on, like a client on a slow link.
    void slowDown(int bytesPerSecond) {
        const int buffer = 65'536;
        setsockopt(socket_, SOL_SOCKET, SO_RCVBUF, &buffer, sizeof buffer);
        bytesPerSecond_ = bytesPerSecond;
    }

    std::string closeReason;

private:
    std::string readBytes(size_t count) {
        std::string bytes(count, '\0');
        for (size_t had = 0; had < count;) {
            const size_t wanted = std::min(count - had, bytesPerSecond_ ? size_t(32'768) : count);
            const ssize_t got = recv(socket_, &bytes[had], wanted, 0);
            if (got < 0 && (errno == EAGAIN || errno == EWOULDBLOCK)) throw std::runtime_error("no answer");
            if (got <= 0) return "";
            had += size_t(got);
            if (bytesPerSecond_) usleep(useconds_t(got * 1'000'000 / bytesPerSecond_));
        }
        return bytes;
    }

    const int socket_;
    int bytesPerSecond_ = 0;  // no limit
    std::string message_;     // the first parts of one
};
