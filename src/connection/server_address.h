// The address of a vantorel-server, such as wss://play.example.org or ws://127.0.0.1:8080.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace vantorel {

struct ServerAddress {
    std::string host;  // in lower case; an IPv6 address has no brackets
    uint16_t port = 443;
    bool isSecure = true;  // uses TLS

    /// Returns nullopt unless the text is wss://HOST[:PORT], or ws://HOST[:PORT] with a loopback host.
    static std::optional<ServerAddress> parse(std::string_view text);
    /// Returns the same text for all spellings of the address.
    std::string text() const;
    std::string authority() const;  // "play.example.org:443"
};

}  // namespace vantorel
