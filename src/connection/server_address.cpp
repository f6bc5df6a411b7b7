#include "connection/server_address.h"

#include <arpa/inet.h>

#include <algorithm>
#include <array>

#include "engine/data/data.h"

namespace vantorel {

namespace {

constexpr std::string_view Secure = "wss://", Plain = "ws://";

char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

bool isHostName(const std::string& host) {
    return !host.empty() && host.size() <= 253 && host.front() != '.' && host.front() != '-' &&
           std::ranges::all_of(
               host, [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '.'; });
}

bool isIPv6(const std::string& host) {
    std::array<unsigned char, sizeof(in6_addr)> bytes{};
    return inet_pton(AF_INET6, host.c_str(), bytes.data()) == 1;
}

bool isLoopback(const std::string& host) {
    in_addr address{};
    if (inet_pton(AF_INET, host.c_str(), &address) == 1) return ntohl(address.s_addr) >> 24 == 127;
    return host == "localhost" || host == "::1";
}

}  // namespace

std::optional<ServerAddress> ServerAddress::parse(std::string_view text) {
    std::string all(trimmed(text));
    std::ranges::transform(all, all.begin(), lower);
    ServerAddress address;
    std::string_view rest = all;
    if (rest.starts_with(Secure)) {
        rest.remove_prefix(Secure.size());
    } else if (rest.starts_with(Plain)) {
        rest.remove_prefix(Plain.size());
        address.isSecure = false;
        address.port = 80;
    } else {
        return std::nullopt;
    }
    if (rest.ends_with('/')) rest.remove_suffix(1);

    const bool hasBrackets = rest.starts_with('[');
    const size_t hostEnd = hasBrackets ? rest.find(']') : rest.find(':');
    if (hasBrackets && hostEnd == rest.npos) return std::nullopt;
    // hasBrackets counts as 0 or 1 here. In "[::1]:8080" the bracket ends at 4, so the host is the
    // 3 characters from 1 on, and the rest from 5 on is ":8080".
    address.host = rest.substr(hasBrackets, hostEnd == rest.npos ? rest.npos : hostEnd - hasBrackets);
    rest = hostEnd == rest.npos ? "" : rest.substr(hostEnd + hasBrackets);
    if (!rest.empty()) {
        const auto port = rest.front() == ':' ? numberIn<uint16_t>(rest.substr(1)) : std::nullopt;
        if (port.value_or(0) == 0) return std::nullopt;
        address.port = *port;
    }
    const bool isValid = hasBrackets ? isIPv6(address.host) : isHostName(address.host);
    if (!isValid || (!address.isSecure && !isLoopback(address.host))) return std::nullopt;
    return address;
}

std::string ServerAddress::text() const { return std::string(isSecure ? Secure : Plain) + authority(); }

std::string ServerAddress::authority() const {
    // Only an IPv6 host contains a colon. Without brackets, its end couldn't be told from the
    // port.
    return (host.find(':') == host.npos ? host : "[" + host + "]") + ":" + std::to_string(port);
}

}  // namespace vantorel
