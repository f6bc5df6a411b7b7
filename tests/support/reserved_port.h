// Finds a free port of the loopback address for a server that a test starts.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

/// The port stays reserved as long as this exists: other tests don't get it, but a server can listen on it.
class ReservedPort {
public:
    ReservedPort() {
        const int yes = 1;
        setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        auto* generic = reinterpret_cast<sockaddr*>(&address);
        socklen_t size = sizeof address;
        if (bind(socket_, generic, size) || getsockname(socket_, generic, &size))
            throw std::runtime_error("no free port");
        number = ntohs(address.sin_port);
    }
    ReservedPort(const ReservedPort&) = delete;
    ~ReservedPort() { close(socket_); }

    int number = 0;

private:
    int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);  // it never listens
};
