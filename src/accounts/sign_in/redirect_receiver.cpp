/*
 * Runs a small HTTP server on the loopback address with libmicrohttpd, without a thread of its
 * own. The constructor starts a daemon on the first port that works, and poll() lets it handle
 * what is ready, so the handler runs inside poll(), on the caller's thread. Each request goes
 * through answer(), which turns away other paths and other users before it gives the query to the
 * handler; send() makes the reply.
 */
#include "accounts/sign_in/redirect_receiver.h"

#include <microhttpd.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <optional>
#include <sstream>
#include <string>

#include "engine/base/guard.h"

namespace vantorel {

namespace {

constexpr unsigned MostConnections = 16, IdleSeconds = 10;

using Response = RedirectReceiver::Response;

MHD_Result send(MHD_Connection* connection, const Response& response) {
    // For a redirect, response.text is the target, which goes into the Location header, and the
    // body stays empty.
    const std::string& text = response.status == MHD_HTTP_FOUND ? std::string() : response.text;
    // The library must copy the text, which is gone when this function returns, perhaps before the
    // reply has been sent.
    MHD_Response* message =
        MHD_create_response_from_buffer(text.size(), const_cast<char*>(text.data()), MHD_RESPMEM_MUST_COPY);
    if (!message) return MHD_NO;
    MHD_add_response_header(message, MHD_HTTP_HEADER_CACHE_CONTROL, "no-store");
    if (response.status == MHD_HTTP_FOUND)
        MHD_add_response_header(message, MHD_HTTP_HEADER_LOCATION, response.text.c_str());
    else
        MHD_add_response_header(message, MHD_HTTP_HEADER_CONTENT_TYPE, "text/html; charset=utf-8");
    const MHD_Result queued = MHD_queue_response(connection, unsigned(response.status), message);
    // Queueing takes a reference of its own, so this gives up only ours, and the message lives
    // until it has been sent.
    MHD_destroy_response(message);
    return queued;
}

MHD_Result addField(void* fields, MHD_ValueKind, const char* name, const char* value) {
    // A field without '=' has a null value, and is stored as an empty text.
    static_cast<FormFields*>(fields)->emplace(name, value ? value : "");
    return MHD_YES;
}

/// Whether an entry such as "0100007F:1F90" is this port of 127.0.0.1.
bool isPort(const std::string& entry, int port) {
    const size_t colon = entry.find(':');
    return colon != entry.npos && entry.substr(0, colon).ends_with("0100007F") &&
           std::stoi(entry.substr(colon + 1), nullptr, 16) == port;
}

/// Returns the user whose socket has these two ports of this computer, if the system says so.
std::optional<uid_t> ownerOf(int port, int otherPort) {
    // A browser may reach an IPv4 address through an IPv6 socket, which is listed only in tcp6.
    for (const char* table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream lines(table);
        for (std::string line; std::getline(lines, line);) {
            // "0: 0100007F:9C40 0100007F:1F90 01 00000000:00000000 00:00000000 00000000 1000 ..."
            std::istringstream words(line);
            std::string number, from, to, skipped;
            uid_t user = 0;
            // The user id is the eighth word. In the table's heading that word is no number, so
            // the stream fails and the line is passed over.
            words >> number >> from >> to >> skipped >> skipped >> skipped >> skipped >> user;
            if (words && isPort(from, port) && isPort(to, otherPort)) return user;
        }
    }
    return {};
}

/// Every user of this computer can find the port, and in the list of processes the address that the browser opens.
bool isOfOtherUser(MHD_Connection* connection) {
    const auto* client = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS);
    if (!client) return true;
    const int port = ntohs(reinterpret_cast<const sockaddr_in*>(client->client_addr)->sin_port);
    const auto* socket =
        MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD);  // may replace `client`
    sockaddr_in own{};
    socklen_t length = sizeof own;
    if (!socket || getsockname(socket->connect_fd, reinterpret_cast<sockaddr*>(&own), &length)) return true;
    // The client's port goes first, to find the browser's end of the connection; the row of the
    // server's end has the ports the other way round.
    return ownerOf(port, ntohs(own.sin_port)).value_or(geteuid()) != geteuid();
}

MHD_Result answer(void* handler, MHD_Connection* connection, const char* url, const char* method, const char*,
                  const char*, size_t*, void**) {
    // Browsers also ask for pages such as /favicon.ico by themselves, and those requests must not
    // reach the handler.
    if (method != std::string_view("GET") || url != std::string_view("/"))
        return send(connection, {MHD_HTTP_NOT_FOUND, ""});
    if (isOfOtherUser(connection)) return send(connection, {MHD_HTTP_FORBIDDEN, ""});
    // The status 500 stays unless the handler returns a response.
    Response response{MHD_HTTP_INTERNAL_SERVER_ERROR, ""};
    guard("the answer to a browser", [&] {
        FormFields query;
        MHD_get_connection_values(connection, MHD_GET_ARGUMENT_KIND, addField, &query);
        response = (*static_cast<const RedirectReceiver::Handler*>(handler))(query);
    });
    return send(connection, response);
}

}  // namespace

struct RedirectReceiver::Server {
    Handler handler;
    // Declared after handler and so destroyed first: the daemon stops while the handler that it
    // calls still exists.
    std::unique_ptr<MHD_Daemon, decltype(&MHD_stop_daemon)> daemon{nullptr, MHD_stop_daemon};
};

RedirectReceiver::RedirectReceiver(const std::vector<int>& ports, Handler handler)
    : server_(std::make_unique<Server>(std::move(handler))) {
    for (const int port : ports) {
        sockaddr_in loopback{};
        loopback.sin_family = AF_INET;
        loopback.sin_port = htons(uint16_t(port));
        loopback.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // Without a flag for threads, the daemon works only when MHD_run is called. It keeps the
        // pointer to handler, which must not move while it runs. A failed start gives null, and
        // the loop goes on to the next port.
        server_->daemon.reset(MHD_start_daemon(
            MHD_NO_FLAG, 0, nullptr, nullptr, answer, &server_->handler, MHD_OPTION_SOCK_ADDR, &loopback,
            MHD_OPTION_CONNECTION_LIMIT, MostConnections, MHD_OPTION_CONNECTION_TIMEOUT, IdleSeconds, MHD_OPTION_END));
        if (server_->daemon) return;
    }
}

// Defined here because unique_ptr needs the complete Server to delete it.
RedirectReceiver::~RedirectReceiver() = default;

std::string RedirectReceiver::address() const {
    if (!server_->daemon) return "";
    // Asks the daemon for its port, because the system picks one when the list says 0.
    const MHD_DaemonInfo* info = MHD_get_daemon_info(server_->daemon.get(), MHD_DAEMON_INFO_BIND_PORT);
    return "http://127.0.0.1:" + std::to_string(info->port) + "/";
}

void RedirectReceiver::poll() {
    if (server_->daemon) MHD_run(server_->daemon.get());
}

}  // namespace vantorel
