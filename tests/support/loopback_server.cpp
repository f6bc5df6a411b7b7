/*
 * Serves a document store over real WebSocket connections on the loopback address, without a
 * thread of its own: a task that keeps posting itself to the ThreadPool polls the network. Each
 * connection gets a Session with its own client of the store. What it reads goes to answer(),
 * which turns the JSON request into a call of the store, and the reply returns through the
 * session's queue of outgoing texts. Tests can slow it down, silence it, or make it lose requests
 * and answers. Receipts belong to the server, so they outlast the connections.
 */
#include "support/loopback_server.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <list>

#include "engine/base/thread_pool.h"
#include "engine/scene/game.h"
#include "records/documents/messages.h"

using namespace vantorel;
namespace beast = boost::beast;
using boost::asio::ip::tcp;
using boost::system::error_code;

namespace {

Data::List toMessages(const std::vector<Document>& documents) {
    Data::List list;
    for (const Document& document : documents) list.push_back(toMessage(document));
    return list;
}

}  // namespace

// Shared by `sessions` and the pending handlers, so a session that leaves the list isn't destroyed
// in the middle of an operation.
struct LoopbackServer::Session : Mortal, std::enable_shared_from_this<Session> {
    Session(tcp::socket socket, LoopbackServer& owner)
        : server(owner), stream(std::move(socket)), documents(clientOf(owner.store_)) {}

    // `change` applies only to messages that are sent this way. sendToAll() uses sendText(), so
    // its text goes out as it is.
    void send(const Data& message) { sendText(server.change ? server.change(message.toJson()) : message.toJson()); }
    void sendText(std::string text) {
        if (outgoing.size() > 100) return close();  // the client doesn't read them
        outgoing.push_back(std::move(text));
        // Starts writing only if the queue was empty. Otherwise a write or a pause is under way
        // and onWritten() goes on with the queue; a WebSocket stream allows just one write at a
        // time.
        if (outgoing.size() == 1) write();
    }
    // Sends the first text in parts if there is a limit. At 1000 bytes per second a part has at
    // most 1000 / 20 = 50 bytes and the pause is 1000 / 20 = 50 milliseconds, so 120 bytes go out
    // as 50, 50 and 20. Only the last part is marked as final, so the client still gets one
    // message. A limit of 0 means none.
    void write() {
        constexpr int PartsPerSecond = 20;
        const size_t left = outgoing.front().size() - written;
        const size_t part =
            server.bytesPerSecond ? std::min<size_t>(left, server.bytesPerSecond / PartsPerSecond) : left;
        // The buffer points into the first text, which must stay in the queue until the write has
        // ended. Adding texts at the end of a deque doesn't move it.
        stream.async_write_some(part == left, boost::asio::buffer(outgoing.front().data() + written, part),
                                [self = shared_from_this(), isLast = part == left](error_code error, size_t sent) {
                                    if (!error) self->onWritten(sent, isLast);
                                });
        // The time runs from the start of the write, so the write itself is part of the pause.
        pause.expires_after(std::chrono::milliseconds(server.bytesPerSecond ? 1000 / PartsPerSecond : 0));
    }
    void onWritten(size_t sent, bool isLast) {
        written += sent;
        if (isLast) {
            outgoing.pop_front();
            written = 0;
        }
        if (outgoing.empty()) return;
        pause.async_wait([self = shared_from_this()](error_code error) {
            if (!error) self->write();
        });
    }
    // Closes the TCP connection without the closing handshake of WebSocket, so to the client it
    // looks like a broken line.
    void close() { beast::get_lowest_layer(stream).close(); }

    LoopbackServer& server;
    beast::websocket::stream<beast::tcp_stream> stream;
    std::unique_ptr<Documents> documents;
    beast::flat_buffer incoming;
    std::deque<std::string> outgoing;
    size_t written = 0;  // of the first
    boost::asio::steady_timer pause{stream.get_executor()};
    std::string run;
    std::map<int64_t, Listening> listeners;
};

struct LoopbackServer::Network : Mortal {
    explicit Network(LoopbackServer& owner) : server(owner) {
        listen({boost::asio::ip::address_v4::loopback(), 0});
        everyFrame();
    }
    // Lets the cancelled handlers run while the sessions and the server that they refer to still
    // exist.
    ~Network() override {
        stop();
        io.poll();
    }

    // The first call passes port 0 and gets a free port. `endpoint` keeps the real one, so
    // setRunning(true) listens where clients already look for the server.
    void listen(const tcp::endpoint& at) {
        acceptor = tcp::acceptor(io, at);
        endpoint = acceptor.local_endpoint();
        accept();
    }
    void stop() {
        acceptor.close();
        // Empties the list first, so openConnections() is 0 at once and not only when the reads
        // have failed.
        for (const auto& session : std::exchange(sessions, {})) session->close();
    }
    void accept() {
        acceptor.async_accept([this](error_code error, tcp::socket socket) {
            if (error) return;
            auto session = std::make_shared<Session>(std::move(socket), server);
            // The handler alone keeps the session until the handshake succeeds; only then is it
            // counted and listed. Meanwhile the next connection can already be accepted.
            session->stream.async_accept([this, session](error_code failed) {
                if (failed) return;
                server.connections++;
                sessions.push_back(session);
                session->send(Data::Map{{"type", "welcome"},
                                        {"protocol", ProtocolVersion},
                                        {"nonce", "n" + std::to_string(server.connections)},
                                        {"signIn", Data::Map()}});
                read(session);
            });
            accept();
        });
    }
    // Starts the next read after the request was handed on, so requests of a session are taken up
    // in their order. A failed read removes the session, which does nothing if cut() or stop()
    // already took it out.
    void read(const std::shared_ptr<Session>& session) {
        session->stream.async_read(session->incoming, [this, session](error_code error, size_t) {
            if (error) return void(std::erase(sessions, session));
            const std::string text = beast::buffers_to_string(session->incoming.data());
            // A read appends to the buffer, so without this the next text would begin with the old
            // one.
            session->incoming.clear();
            // A silent server still reads and drops the requests, so the connection stays open
            // while the client waits.
            if (!server.isSilent) server.answer(session, text);
            read(session);
        });
    }
    // The Ref tells the task whether the network still exists, which ends the chain of tasks after
    // its destruction.
    void everyFrame() {
        state<ThreadPool>().post([self = Ref(this)] {
            if (!self) return;
            self->everyFrame();
            // poll() leaves the context stopped when it runs out of work, as after stop(), and
            // would then do nothing until a restart.
            self->io.restart();
            self->io.poll();
        });
    }

    LoopbackServer& server;
    boost::asio::io_context io{1};
    tcp::acceptor acceptor{io};
    tcp::endpoint endpoint;
    std::vector<std::shared_ptr<Session>> sessions;
};

LoopbackServer::LoopbackServer(std::shared_ptr<DocumentStore> store)
    : store_(std::move(store)), network_(std::make_unique<Network>(*this)) {}
LoopbackServer::~LoopbackServer() = default;

ServerAddress LoopbackServer::address() const {
    return {.host = "127.0.0.1", .port = network_->endpoint.port(), .isSecure = false};
}

// Goes on listening, unlike setRunning(false), so clients can connect again at once.
void LoopbackServer::cut() {
    for (const auto& session : std::exchange(network_->sessions, {})) session->close();
}

void LoopbackServer::sendToAll(const std::string& message) {
    for (const auto& session : network_->sessions) session->sendText(message);
}

int LoopbackServer::openConnections() const { return int(network_->sessions.size()); }

void LoopbackServer::setRunning(bool on) {
    if (on)
        network_->listen(network_->endpoint);
    else
        network_->stop();
}

void LoopbackServer::answer(const std::shared_ptr<Session>& session, const std::string& text) {
    const Data request = Data::fromJson(text);
    const std::string& type = request["type"].text();
    const int64_t id = request["id"].asInt();
    // An answer of the store may come after the end of the session, and even of the server.
    const std::weak_ptr weak = session;
    // Keeps only the weak pointer and the id, so an answer for a session that is gone is dropped.
    const auto send = [weak, id](const Reply& reply, Data::Map more = {}) {
        more.insert({{"type", "answer"}, {"id", id}, {"error", nameOf(reply.error)}, {"text", reply.text}});
        if (const auto asking = weak.lock()) asking->send(std::move(more));
    };
    const auto sendDocuments = [send](const Reply& reply, const std::vector<Document>& documents) {
        send(reply, {{"documents", toMessages(documents)}});
    };

    if (type == "identify") {
        const Credentials credentials = credentialsFrom(request);
        session->documents->actAs(credentials);
        // The same device and run give the same key on a new connection, which is how a repeated
        // commit finds its receipt.
        session->run = credentials.deviceKey + request["run"].text();
        Data::List accepted;
        // An account with the id "refused" is left out of the answer, which lets a test play a
        // sign-in that fails.
        for (const auto& account : credentials.accounts)
            if (account.id != "refused") accepted.emplace_back(account.platform);
        send({}, {{"accounts", std::move(accepted)}});
    } else if (type == "get") {
        std::vector<DocumentPath> paths;
        for (const Data& path : request["paths"].list()) paths.push_back(documentPath(path.text()));
        session->documents->get(*session, paths, sendDocuments);
    } else if (type == "find" && request.has("fields")) {
        send({Reply::Error::Failed, "its welcome doesn't promise that"});
    } else if (type == "find") {
        session->documents->find(*session, queryFrom(request["query"]), sendDocuments);
    } else if (type == "listen") {
        // The callback holds the session weakly: the session owns its listeners, so a strong
        // pointer would keep both alive forever.
        session->listeners[id] = session->documents->listen(
            queryFrom(request["query"]), [weak = session->weak_from_this(), id](const Snapshot& snapshot) {
                // Only new or changed documents are sent whole, while `order` names all that are
                // in the result. If b is removed from a, b and c, no document is sent and the
                // order is a, c, from which the client can tell what went away.
                Data::List changed, order;
                for (const DocumentChange& change : snapshot.changes)
                    if (change.kind != DocumentChange::Kind::Removed) changed.push_back(toMessage(change.document));
                for (const Document& document : snapshot.documents) order.emplace_back(document.id());
                if (const auto listening = weak.lock())
                    listening->send(Data::Map{{"type", "snapshot"},
                                              {"id", id},
                                              {"documents", std::move(changed)},
                                              {"order", std::move(order)}});
            });
    } else if (type == "stop") {
        session->listeners.erase(id);
    } else if (type == "commit") {
        // The request is lost before it reaches the store, so nothing is written and `commits`
        // stays the same. With `lostAnswers` the commit is carried out and only its answer is
        // missing.
        if (lostRequests > 0) return lostRequests--, session->close();
        const int64_t number = request["number"].asInt();
        // Answers a repeated commit without carrying it out again. If the answer to number 5 was
        // lost and the client sends 5 once more in the same run, it gets the noted reply. Only the
        // latest reply of a run is kept, so a late 4 would get that of 5.
        if (const auto receipt = receipts_.find(session->run); keepsReceipts && receipt != receipts_.end())
            if (number <= receipt->second.first) return send(receipt->second.second);
        Batch batch = batchFrom(request["writes"]);
        const std::vector<Document> unchanged = unchangedFrom(request["unchanged"], batch);
        // Counts what is passed to the store, even if the store then refuses it, but not the
        // repeats answered above.
        commits++;
        // The network is the owner here, not the session, so that the receipt is noted even if the
        // connection ends before the store replies.
        session->documents->commit(*network_, std::move(batch), unchanged,
                                   [this, weak, run = session->run, send, number](const Reply& reply) {
                                       // Must come before the answer can be lost, or the client's
                                       // next attempt would find no receipt.
                                       receipts_[run] = {number, reply};
                                       if (lostAnswers == 0) return send(reply);
                                       lostAnswers--;
                                       if (const auto asking = weak.lock()) asking->close();
                                   });
    }
}
