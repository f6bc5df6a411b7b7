#include "server/network.h"

#include <linux/sockios.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>

#include <array>
#include <boost/asio/signal_set.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/websocket.hpp>
#include <csignal>
#include <list>
#include <map>
#include <set>
#include <sstream>
#include <tuple>
#include <unordered_set>

#include "core/online/transport.h"
#include "core/store/cryptor.h"
#include "core/vantorel.h"
#include "engine/base/guard.h"
#include "records/documents/credentials.h"
#include "server/address_limits.h"
#include "server/workers.h"

namespace vantorel {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using boost::system::error_code;
using std::chrono::milliseconds;

namespace {

constexpr milliseconds TimeToClose(5000);
constexpr size_t MuchUnread = 256 << 10;  // of the answers; 2 s at 1 Mbit/s
constexpr size_t MuchOfLiveQuery = 16 << 10;
constexpr size_t LongestDebt = 64'000;  // bytes; after a playmate's long chat, the words of others come soon
constexpr size_t MostStreams = 1000;    // that have more to send; a client may stop live queries without reading them
// A ping must reach a slow client within seconds, so it overtakes the rest of a long message, and the system may keep
// only a little to send. Other clients' messages get in between, too. Hundreds of clients that read nothing also take
// so much of what the system has for all connections.
constexpr size_t LongestFrame = 64 << 10;
constexpr int SendBuffer = 64 << 10;
// The next part of a chat or leaderboard follows when the system has less than half of this left to send. An answer
// would wait behind all that it has taken.
constexpr int LittleUnsent = 16 << 10;
// The system keeps what the server has yet to read, too. Otherwise it lets this grow to megabytes for each connection.
constexpr int ReceiveBuffer = 128 << 10;
// What an account or the guests of an address may send on average, and at once. The server reads no faster, so that a
// few of them can't keep the network thread busy.
constexpr double BytesPerSecond = 2e6, BytesAtOnce = 32e6;
// Each connection may send so much in any case. Otherwise a guest could use up what all guests at the address may send.
constexpr double OwnBytesPerSecond = 20e3, OwnBytesAtOnce = 500e3;
constexpr size_t BytesOfMessage = 8'000, BytesOfRead = 1'000;  // which count in addition, as short ones are work too
// Beast goes on reading until there is content, so empty frames never wait for ReadPause. An honest client sends so
// many bytes without content only with the pings of several hours.
constexpr size_t MuchWithoutContent = 100'000;
// Games send a ping every 30 s. The library answers it, however many come at once.
constexpr double PingsPerSecond = 1, PingsAtOnce = 100;
constexpr int AcceptedAtOnce = 100;
constexpr milliseconds ReadPause(50);
// A message is read in pieces, and those of others get in between. Most messages take one, and thousands of connections
// wait for their next.
constexpr size_t FirstPiece = 2 << 10, NextPiece = 16 << 10;
// The first message says who the client is. Those who connect at one address share what they may send, so it is short.
constexpr size_t LongestFirstMessage = 64 << 10;

// An IPv6 site has 256 networks that each count as an address. Together, they may have the connections of this many.
constexpr int BusyNetworks = 8;

milliseconds fromSeconds(float seconds) { return milliseconds(int64_t(double(seconds) * 1000)); }

struct Outgoing {
    std::string text;
    std::shared_ptr<const std::string> rest;

    size_t size() const { return text.size() + (rest ? rest->size() : 0); }
    std::array<asio::const_buffer, 2> buffers() const {
        return {asio::buffer(text), rest ? asio::buffer(*rest) : asio::const_buffer()};
    }
};

/// What a client has yet to get of a stream.
struct Unsent {
    std::list<Outgoing> messages = {};
    size_t bytes = 0;
    size_t turn = 0;  // rises by the bytes of each message; whoever has the lowest after its next one comes first
};

using AllUnsent = std::map<MessageStream, Unsent>;

/// A socket for both versions of the protocol says ::ffff:192.0.2.1 for an IPv4 address.
asio::ip::address withoutMapping(const asio::ip::address& address) {
    if (!address.is_v6() || !address.to_v6().is_v4_mapped()) return address;
    return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6());
}

/// Many homes have 256 IPv6 networks, which have the first 7 bytes in common.
std::string nameOf(const asio::ip::address& given) {
    const asio::ip::address address = withoutMapping(given);
    if (address.is_loopback()) return Connection::Loopback;
    if (address.is_v4()) return address.to_string();
    auto bytes = address.to_v6().to_bytes();
    std::fill(bytes.begin() + 7, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

/// For the TLS handshake, a client lists what it knows. Real ones name a few dozen groups and algorithms, and send less
/// than 2.5 KB, or twice that if their first guess of a key exchange was wrong. OpenSSL takes up to 100 ms for
/// thousands.
int refuseLongLists(SSL* tls, int* alert, void*) {
    constexpr uint64_t Longest = 6000;   // bytes of all that the client has sent
    constexpr size_t LongestList = 200;  // bytes
    bool isShort = BIO_number_read(SSL_get_rbio(tls)) <= Longest;
    for (const int kind :
         {TLSEXT_TYPE_supported_groups, TLSEXT_TYPE_signature_algorithms, TLSEXT_TYPE_signature_algorithms_cert,
          TLSEXT_TYPE_certificate_authorities, TLSEXT_TYPE_status_request}) {
        const unsigned char* list = nullptr;
        size_t size = 0;
        if (SSL_client_hello_get0_ext(tls, unsigned(kind), &list, &size) && size > LongestList) isShort = false;
    }
    if (isShort) return SSL_CLIENT_HELLO_SUCCESS;
    *alert = SSL_AD_ILLEGAL_PARAMETER;
    return SSL_CLIENT_HELLO_ERROR;
}

/// The system keeps for minutes what a client hasn't read when the connection ends. Whoever connects again and again
/// would fill its memory.
void forgetUnread(Transport::Tcp::socket_type& socket) {
    constexpr int Little = 16 << 10;  // bytes that may still arrive, such as the reason
    int unread = 0;
    error_code ignored;
    if (ioctl(socket.native_handle(), SIOCOUTQ, &unread) == 0 && unread > Little)
        socket.set_option(asio::socket_base::linger(true, 0), ignored);
}

/// What the network needs of each connection.
class AnyPeer : public Connection {
public:
    virtual void onStopping() = 0;
    virtual void disconnect(const std::string& reason) = 0;  // without a reason, it isn't logged
    virtual size_t bytes() const = 0;                        // of its requests and of what it has yet to read
    virtual const std::string& payer() const = 0;            // of these: the address, or an account there

    struct Holder {
        std::string name = {};  // of the account or device; empty until the client has identified, and after the end
        bool isGuest = true;
        std::chrono::steady_clock::time_point since = {};
        std::string device = {};
    };
    virtual const Holder& holder() const = 0;
    virtual const std::string& site() const = 0;  // the name under which its connections count
};

}  // namespace

struct NetworkState {
    const ClientLimits limits;
    const Network::Accept accept;
    const bool hasProxyProtocol;
    std::set<asio::ip::address> proxies;
    struct Connections {
        int arriving = 0, identified = 0;
    };
    std::unordered_map<std::string, Connections> connections;      // by address, and by the names of sites
    AddressRate newConnections, newAtSite;                         // each costs the network thread a few milliseconds
    AddressRate received{BytesPerSecond, BytesAtOnce};             // bytes, by sender
    std::unordered_map<const std::string*, int> readers;           // of shared messages that some have yet to read
    size_t bytes = 0;                                              // of all clients; a shared message counts once
    RateLimit logging{1, 1000, std::chrono::steady_clock::now()};  // so that strangers can't fill the disk
    std::unordered_set<AnyPeer*> peers;  // outlives the context, which may own the last connections
    asio::io_context context{1};
    Workers workers;
    asio::ssl::context tls{asio::ssl::context::tls_server};
    const bool isEncrypted;
    asio::basic_socket_acceptor<asio::ip::tcp, Transport::executor_type> acceptor{context};
    asio::signal_set signals{context};
    asio::steady_timer acceptPause{context}, stopDeadline{context};
    bool stopping = false;

    NetworkState(const ServerSettings& settings, Network::Accept onAccept)
        : limits(settings.limits),
          accept(std::move(onAccept)),
          hasProxyProtocol(settings.proxyProtocol),
          newConnections(settings.limits.connectionsPerMinute / 60., settings.limits.connectionsPerMinute),
          newAtSite(settings.limits.connectionsPerMinute / 60. * BusyNetworks,
                    settings.limits.connectionsPerMinute * BusyNetworks),
          workers(settings.workers),
          isEncrypted(!settings.certificate.empty()) {}

    void acceptNext();
    void start(Transport::Tcp::socket_type);
    void stop();
    bool isProxy(const asio::ip::address&) const;
    void keep(const Outgoing&);
    void release(const Outgoing&);
    void add(size_t more) {
        bytes += more;
        if (bytes > size_t(limits.waitingBytes)) asio::post(context, [this] { makeRoom(); });
    }
    void makeRoom();
    bool disconnectLargest(const std::function<size_t(const AnyPeer&)>& bytesOf, size_t needed, size_t toFree,
                           const std::string& reason);
    AnyPeer* leastNeededAt(const std::string& place) const;
    void remove(AnyPeer& peer) {
        peers.erase(&peer);
        if (stopping && peers.empty()) context.stop();
    }
};

namespace {

class Peer final : public AnyPeer, public std::enable_shared_from_this<Peer> {
public:
    Peer(NetworkState& network, Transport::Tcp::socket_type socket)
        : network_(network),
          stream_(std::move(socket), network.isEncrypted ? &network.tls : nullptr),
          deadline_(network.context),
          readPause_(network.context) {
        stream_.next_layer().beforeClose = forgetUnread;
        stream_.next_layer().tcp().rate_policy().onRead = [this](size_t bytes) { countRead(bytes); };
        network_.peers.insert(this);
    }
    ~Peer() override {
        leaveAddress();
        network_.remove(*this);
    }

    void start(const asio::ip::address& from) {
        disconnectAfter(fromSeconds(network_.limits.secondsToIdentify), "it hasn't said in time who it is");
        if (!network_.isProxy(from))
            greet(from);
        else if (network_.hasProxyProtocol)
            readProxyLine();
        else
            secure();  // the request names the client
    }

    void send(std::string text, std::shared_ptr<const std::string> rest, MessageStream stream) override {
        if (closing_) return;
        Unsent& unsent = unsent_[stream];
        if (unsent.messages.empty()) {
            Share& share = shares_[stream.share];
            if (share.streams++ == 0) share.turn = std::max(share.turn, lastTurn_);
            unsent.turn = std::max(unsent.turn, share.lastTurn);
        }
        unsent.messages.push_back({std::move(text), std::move(rest)});
        unsent.bytes += unsent.messages.back().size();
        unsentBytes_ += unsent.messages.back().size();
        network_.keep(unsent.messages.back());
        writeNext();
    }
    bool isBehind(MessageStream stream) const override {
        const auto unsent = unsent_.find(stream);
        const size_t bytes = unsent == unsent_.end() ? 0 : unsent->second.bytes;
        if (stream == MessageStream()) return bytes > MuchUnread;
        return bytes > MuchOfLiveQuery || unsentBytes_ > size_t(network_.limits.unsentBytes) ||
               unsent_.size() > MostStreams;
    }
    void whenRead(std::function<void()> call, MessageStream stream) override {
        if (call)
            whenRead_[stream] = std::move(call);
        else
            whenRead_.erase(stream);
    }
    void setWaiting(size_t bytes) override {
        waitingBytes_ = bytes;
        countRequests();
        readNext();
    }
    bool confirm(const Caller& caller) override {
        sender_ = sender(&caller).address;
        if (closing_) return true;
        deadline_.cancel();
        const bool isKnown = !holder_.name.empty();
        holder_ = {limitedAs(caller, "device " + caller.device), caller.accounts.empty(),
                   std::chrono::steady_clock::now(), caller.device};
        if (isKnown || address_ == Loopback) return true;
        for (const auto& [place, most] : places()) {
            network_.connections[place].arriving--;
            network_.connections[place].identified++;
        }
        for (const auto& [place, most] : places()) {
            if (network_.connections[place].identified <= most) continue;
            AnyPeer* const leastNeeded = network_.leastNeededAt(place);
            if (leastNeeded != this) {
                leastNeeded->disconnect("too many connections");
                continue;
            }
            leaveAddress();  // it may take a while to close
            return false;
        }
        return true;
    }
    void close(const std::string& reason) override {
        if (std::exchange(closing_, true)) return;
        logEnd(reason);
        reason_ = reason;
        disconnectAfter(TimeToClose, "");
        writeNext();
    }
    const std::string& address() const override { return address_; }

    void onStopping() override {
        if (handler_)
            handler_->onStopping();
        else
            disconnect("");
    }
    void disconnect(const std::string& reason) override {
        if (std::exchange(isGone_, true)) return;
        if (!reason.empty() && !closing_) logEnd(reason);
        closing_ = true;
        deadline_.cancel();
        readPause_.cancel();
        stream_.next_layer().close();
        whenRead_.clear();
        for (const auto& [stream, unsent] : unsent_)
            for (const Outgoing& message : unsent.messages)
                network_.release(message);  // they may still be in use, but not for long
        unsentBytes_ = 0;
        waitingBytes_ = message_.size = 0;
        countRequests();
        leaveAddress();
        if (const auto handler = std::exchange(handler_, nullptr)) handler->onClosed();
    }
    size_t bytes() const override { return requestBytes_ + unsentBytes_; }
    const std::string& payer() const override { return sender_; }
    const Holder& holder() const override { return holder_; }
    const std::string& site() const override { return site_; }

private:
    /// Disconnects after an error, and otherwise calls the function.
    auto whenDone(void (Peer::*next)()) {
        return [self = this->shared_from_this(), next](const error_code& error, auto...) {
            if (error)
                self->disconnect(reasonOf(error));
            else if (!self->isGone_)
                (*self.*next)();
        };
    }
    /// Returns nothing when the client has left.
    static std::string reasonOf(const error_code& error) {
        if (error == beast::error::timeout) return "it doesn't answer pings";
        if (error == websocket::error::message_too_big) return "a message over the limit";
        return "";
    }
    void logEnd(const std::string& reason) {
        if (network_.stopping || !network_.logging.allows(std::chrono::steady_clock::now())) return;
        log("Disconnected " + (address_.empty() ? "a client" : address_) + ": " + reason);
    }
    void disconnectAfter(milliseconds time, const std::string& reason) {
        deadline_.expires_after(time);
        deadline_.async_wait([weak = this->weak_from_this(), reason](const error_code& cancelled) {
            if (const auto self = weak.lock(); self && !cancelled) self->disconnect(reason);
        });
    }

    /// "PROXY TCP4 198.51.100.22 203.0.113.7 35646 443". What follows it is for the next layer, so it stays in the
    /// socket.
    void readProxyLine() {
        stream_.next_layer().tcp().socket().async_wait(asio::socket_base::wait_read, whenDone(&Peer::onProxyText));
    }
    void onProxyText() {
        constexpr size_t LongestProxyLine = 107;
        auto& socket = stream_.next_layer().tcp().socket();
        std::array<char, LongestProxyLine> text;
        error_code error;
        size_t size = socket.receive(asio::buffer(text, LongestProxyLine - proxyLine_.size()),
                                     asio::socket_base::message_peek, error);
        if (error) return disconnect("");
        const size_t end = std::string_view(text.data(), size).find('\n');
        if (end < size) size = end + 1;
        socket.receive(asio::buffer(text, size), 0, error);
        proxyLine_.append(text.data(), size);
        if (!proxyLine_.ends_with('\n'))
            return proxyLine_.size() < LongestProxyLine ? readProxyLine() : disconnect("it sends no PROXY line");
        std::istringstream words(std::exchange(proxyLine_, {}));
        std::string protocol, family, client;
        words >> protocol >> family >> client;
        error_code invalid;
        const auto address = asio::ip::make_address(client, invalid);
        if (protocol != "PROXY") return disconnect("it sends no PROXY line");  // such as one in the binary format
        if (invalid) return disconnect("");                                    // a balancer checks the server
        greet(address);
    }
    void greet(const asio::ip::address& address) {
        if (enter(address)) secure();
    }
    /// Returns false when the address has too many connections.
    bool enter(const asio::ip::address& address) {
        address_ = nameOf(address);
        sender_ = sender(nullptr).address;
        if (address_ == Loopback) return true;
        site_ = "site " + siteOf(address_);
        bool hasRoom = true;
        for (const auto& [place, most] : places()) hasRoom &= ++network_.connections[place].arriving <= most;
        const auto now = std::chrono::steady_clock::now();
        if (network_.newConnections.allows(address_, now) && network_.newAtSite.allows(siteOf(address_), now) &&
            hasRoom)
            return true;
        disconnect(hasRoom ? "too many new connections" : "too many connections");
        return false;
    }

    /// Where the connection counts, and how many there may be.
    std::array<std::pair<const std::string&, int>, 2> places() const {
        const int most = network_.limits.connectionsPerAddress;
        return {{{address_, most}, {site_, BusyNetworks * most}}};
    }
    void leaveAddress() {
        if (address_.empty() || address_ == Loopback || std::exchange(hasLeftAddress_, true)) return;
        for (const auto& [place, most] : places()) {
            const auto entry = network_.connections.find(place);
            auto& [arriving, identified] = entry->second;
            (holder_.name.empty() ? arriving : identified)--;
            if (arriving + identified == 0) network_.connections.erase(entry);
        }
        holder_ = {};
    }

    void secure() {
        const auto tls = stream_.next_layer().tls();
        if (!tls) return acceptWebSocket();
        SSL_set_msg_callback(tls->native_handle(), countTlsMessage);
        SSL_set_msg_callback_arg(tls->native_handle(), this);
        tls->async_handshake(asio::ssl::stream_base::server, whenDone(&Peer::acceptWebSocket));
    }
    /// A client can ask for new keys again and again. Each costs as much time as a request, and counts as none. OpenSSL
    /// would read all that has come before anybody else gets a turn, so it must take the client for gone at once.
    static void countTlsMessage(int, int, int kind, const void*, size_t, SSL* tls, void* peer) {
        constexpr int Most = 30;  // beside the game's own messages; a handshake has about ten
        Peer& self = *static_cast<Peer*>(peer);
        if ((kind != SSL3_RT_HANDSHAKE && kind != SSL3_RT_ALERT) || ++self.tlsMessages_ != Most) return;
        self.logEnd("too many TLS handshakes");
        SSL_set_shutdown(tls, SSL_RECEIVED_SHUTDOWN);
    }
    void acceptWebSocket() {
        websocket::stream_base::timeout timeout;
        timeout.handshake_timeout = websocket::stream_base::none();  // the deadline includes it
        timeout.idle_timeout = fromSeconds(network_.limits.secondsWithoutAnswer);
        timeout.keep_alive_pings = true;
        stream_.set_option(timeout);
        stream_.read_message_max(std::min(LongestFirstMessage, size_t(network_.limits.messageBytes)));
        stream_.write_buffer_bytes(LongestFrame);
        stream_.text(true);
        stream_.control_callback([this](websocket::frame_type, std::string_view) {
            if (!pings_.allows(std::chrono::steady_clock::now())) disconnect("too many pings");
        });
        if (address_.empty()) return readRequest();
        stream_.async_accept(whenDone(&Peer::begin));
    }
    /// A proxy for HTTP adds the client's address after those that the client itself may have sent.
    void readRequest() {
        const auto request = std::make_shared<websocket::request_type>();
        beast::http::async_read(stream_.next_layer(), buffer_, *request,
                                [self = this->shared_from_this(), request](const error_code& error, size_t) {
                                    if (error) return self->disconnect("");
                                    std::string addresses;
                                    for (const auto& field : *request)
                                        if (beast::iequals(field.name_string(), "X-Forwarded-For"))
                                            addresses = field.value();
                                    error_code invalid;
                                    const auto address = asio::ip::make_address(
                                        addresses.substr(addresses.find_last_of(", ") + 1), invalid);
                                    if (invalid) return self->disconnect("its proxy sends no X-Forwarded-For");
                                    if (self->enter(address))
                                        self->stream_.async_accept(*request, self->whenDone(&Peer::begin));
                                });
    }
    void begin() {
        if (network_.stopping) return disconnect("");
        handler_ = network_.accept(this->shared_from_this());
        readNext();
    }

    void readNext() {
        if (reading_ || closing_ || waitingBytes_ > size_t(network_.limits.messageBytes)) return;
        reading_ = true;
        const auto now = std::chrono::steady_clock::now();
        if (address_ != Loopback && !own_.allows(now, double(lastRead_)) &&
            !network_.received.allows(sender_, now, double(lastRead_))) {
            readPause_.expires_after(ReadPause);
            readPause_.async_wait([self = this->shared_from_this()](const error_code& cancelled) {
                self->reading_ = false;
                if (!cancelled) self->readNext();
            });
            return;
        }
        lastRead_ = 0;
        auto& pieces = message_.pieces;
        if (room_ == 0) {
            room_ = pieces.empty() ? FirstPiece : NextPiece;
            pieces.emplace_back(room_, '\0');
        }
        stream_.async_read_some(asio::buffer(pieces.back()) + (pieces.back().size() - room_),
                                [self = this->shared_from_this()](const error_code& error, size_t size) {
                                    self->reading_ = false;
                                    self->lastRead_ += BytesOfRead;
                                    if (error && !self->closing_)
                                        self->disconnect(reasonOf(error));
                                    else if (!self->closing_)
                                        self->onRead(size);
                                });
    }
    void countRead(size_t bytes) {
        lastRead_ += bytes;
        if (lastRead_ <= MuchWithoutContent) return;
        if (!own_.allows(std::chrono::steady_clock::now(), double(lastRead_))) disconnect("too much without content");
        lastRead_ = 0;
    }
    void onRead(size_t size) {
        message_.size += size;
        room_ -= size;
        countRequests();
        if (!stream_.is_message_done()) return readNext();
        std::string& last = message_.pieces.back();
        last.resize(last.size() - std::exchange(room_, 0));
        last.shrink_to_fit();  // thousands may wait
        stream_.read_message_max(size_t(network_.limits.messageBytes));
        lastRead_ += BytesOfMessage;
        const auto handler = handler_;  // it may disconnect
        handler->onMessage(std::exchange(message_, {}));
        readNext();
    }
    void countRequests() {
        network_.bytes -= std::exchange(requestBytes_, waitingBytes_ + message_.size);
        network_.add(requestBytes_);
    }

    void writeNext() {
        if (isWriting_) return;
        const auto next = nextUnsent();
        if (next != unsent_.end() && next->first == MessageStream()) {
            write(next);
        } else if (closing_) {
            isWriting_ = true;
            stream_.async_close({websocket::close_code::policy_error, reason_}, whenDone(&Peer::end));
        } else if (next != unsent_.end() && !std::exchange(waitsForRoom_, true)) {
            stream_.next_layer().tcp().socket().async_wait(asio::socket_base::wait_write, whenDone(&Peer::onRoom));
        }
    }
    /// Returns the stream whose first message comes next, or the end. Streams with the same share are neighbours, and
    /// the answers come first.
    AllUnsent::iterator nextUnsent() {
        auto best = unsent_.end();
        size_t least = 0;
        for (auto stream = unsent_.begin(); stream != unsent_.end();) {
            const size_t share = stream->first.share;
            auto next = unsent_.end();
            for (; stream != unsent_.end() && stream->first.share == share; ++stream)
                if (!stream->second.messages.empty() &&
                    (next == unsent_.end() || turnAfterNext(stream->second) < turnAfterNext(next->second)))
                    next = stream;
            if (next == unsent_.end()) continue;
            if (share == MessageStream::Answers) return next;
            const size_t turn = shares_.at(share).turn + next->second.messages.front().size();
            if (best == unsent_.end() || turn < least) best = next, least = turn;
        }
        return best;
    }
    static size_t turnAfterNext(const Unsent& unsent) { return unsent.turn + unsent.messages.front().size(); }
    void write(AllUnsent::iterator next) {
        isWriting_ = true;
        writing_ = next;
        stream_.async_write(next->second.messages.front().buffers(), whenDone(&Peer::onWritten));
    }
    void onRoom() {
        waitsForRoom_ = false;
        if (!isWriting_ && !closing_) write(nextUnsent());
    }
    void onWritten() {
        isWriting_ = false;
        Unsent& written = writing_->second;
        const size_t size = written.messages.front().size();
        Share& share = shares_[writing_->first.share];
        share.lastTurn = std::max(share.lastTurn, written.turn);
        written.turn = turnAfterNext(written);
        if (writing_->first != MessageStream()) {
            lastTurn_ = std::max(lastTurn_, share.turn);
            share.turn = std::min(share.turn + size, lastTurn_ + LongestDebt);
        }
        written.bytes -= size;
        unsentBytes_ -= size;
        network_.release(written.messages.front());
        written.messages.pop_front();
        if (written.messages.empty()) share.streams--;
        if (unsentBytes_ == 0 || unsent_.size() > MostStreams) {
            std::erase_if(unsent_, [](const auto& entry) { return entry.second.messages.empty(); });
            std::erase_if(shares_, [](const auto& entry) { return entry.second.streams == 0; });
        }
        writeNext();
        std::vector<std::function<void()>> ready;
        std::erase_if(whenRead_, [&](auto& entry) {
            if (isBehind(entry.first)) return false;
            ready.push_back(std::move(entry.second));
            return true;
        });
        for (const auto& call : ready) call();
    }
    void end() { disconnect(""); }

    NetworkState& network_;
    websocket::stream<Transport, /*deflateSupported=*/false> stream_;
    asio::steady_timer deadline_, readPause_;
    std::string address_, site_;  // empty until they are known
    std::string sender_;          // the address, or an account there
    Holder holder_;
    std::string proxyLine_;
    std::shared_ptr<ConnectionHandler> handler_;  // null before the handshake and after the end
    beast::flat_buffer buffer_;                   // of the proxy's request
    ReceivedMessage message_;                     // that is being read
    size_t room_ = 0;                             // for it in its last piece
    AllUnsent unsent_;
    AllUnsent::iterator writing_;  // whose first message is under way if isWriting_
    struct Share {
        int streams = 0;      // that have more to send
        size_t turn = 0;      // rises by the bytes of each message; whichever has the lowest comes next
        size_t lastTurn = 0;  // of its streams; one that comes later has no credit
    };
    std::unordered_map<size_t, Share> shares_;  // by their numbers
    size_t lastTurn_ = 0;
    size_t unsentBytes_ = 0;
    std::map<MessageStream, std::function<void()>> whenRead_;
    bool isWriting_ = false, waitsForRoom_ = false;  // for the next result of a live query
    size_t waitingBytes_ = 0, requestBytes_ = 0;
    size_t lastRead_ = 0;  // bytes that count against the address before the next ones are read
    std::string reason_;
    bool reading_ = false, closing_ = false, isGone_ = false, hasLeftAddress_ = false;
    int tlsMessages_ = 0;  // beside the requests
    RateLimit own_{OwnBytesPerSecond, OwnBytesAtOnce, std::chrono::steady_clock::now()};
    RateLimit pings_{PingsPerSecond, PingsAtOnce, std::chrono::steady_clock::now()};
};

}  // namespace

std::string ReceivedMessage::text() const {
    std::string all;
    all.reserve(size);
    for (const std::string& piece : pieces) all += piece;
    return all;
}

bool NetworkState::isProxy(const asio::ip::address& address) const {
    return proxies.empty() ? hasProxyProtocol : proxies.contains(withoutMapping(address));
}

void NetworkState::keep(const Outgoing& message) {
    const bool isNew = message.rest && readers[message.rest.get()]++ == 0;
    add(message.text.size() + (isNew ? message.rest->size() : 0));
}
void NetworkState::release(const Outgoing& message) {
    bytes -= message.text.size();
    if (!message.rest || --readers[message.rest.get()] > 0) return;
    readers.erase(message.rest.get());
    bytes -= message.rest->size();
}

void NetworkState::makeRoom() {
    if (bytes > size_t(limits.waitingBytes))
        disconnectLargest(&AnyPeer::bytes, 0, 1, "too much is waiting for slow clients, and most of it for this one");
}

bool NetworkState::disconnectLargest(const std::function<size_t(const AnyPeer&)>& bytesOf, size_t needed, size_t toFree,
                                     const std::string& reason) {
    struct Payer {
        size_t bytes = 0;
        std::vector<AnyPeer*> peers = {};
    };
    std::unordered_map<std::string, Payer> payers;
    for (AnyPeer* peer : peers) {
        Payer& payer = payers[peer->payer().empty() ? std::to_string(uintptr_t(peer)) : peer->payer()];
        payer.bytes += bytesOf(*peer);
        payer.peers.push_back(peer);
    }
    std::vector<Payer*> largest;
    for (auto& [name, payer] : payers)
        if (payer.bytes > needed) largest.push_back(&payer);
    std::ranges::sort(largest, std::greater(), &Payer::bytes);
    size_t freed = 0;
    for (Payer* const payer : largest) {
        if (freed >= toFree) break;
        std::ranges::sort(payer->peers, std::greater(), [&](const AnyPeer* peer) { return bytesOf(*peer); });
        for (AnyPeer* peer : payer->peers) {
            if (payer->bytes <= needed || freed >= toFree) break;
            const size_t own = bytesOf(*peer);
            payer->bytes -= own;
            freed += own;
            peer->disconnect(reason);
        }
    }
    return freed > 0;
}

/// Chooses who goes when an address or a site has too many connections: a guest before a player with an account, and
/// whoever has the most of them. Among equals, the last one to come finds no room. An account with very many doesn't
/// end those of guests.
AnyPeer* NetworkState::leastNeededAt(const std::string& place) const {
    constexpr int MostDevices = 10;  // of an account, at one address
    std::vector<AnyPeer*> there;
    std::unordered_map<std::string, int> held;
    for (AnyPeer* peer : peers) {
        if ((peer->address() != place && peer->site() != place) || peer->holder().name.empty()) continue;
        there.push_back(peer);
        held[peer->holder().name]++;
    }
    AnyPeer* const chosen = *std::ranges::max_element(there, {}, [&](const AnyPeer* peer) {
        const AnyPeer::Holder& holder = peer->holder();
        const int connections = held[holder.name];
        return std::tuple(holder.isGuest || connections > MostDevices, connections, holder.since);
    });
    // After an interruption, the device's old connection still looks alive for a minute.
    const std::string& device = chosen->holder().device;
    if (device.empty()) return chosen;
    return *std::ranges::min_element(there, {}, [&](const AnyPeer* peer) {
        return std::pair(peer->holder().device != device, peer->holder().since);
    });
}

void NetworkState::acceptNext() {
    acceptor.async_accept([this](const error_code& error, Transport::Tcp::socket_type socket) {
        if (stopping || error == asio::error::operation_aborted) return;
        if (error) {  // such as too many open files: wait until some are closed
            log("Can't accept a connection: " + error.message());
            acceptPause.expires_after(milliseconds(200));
            return acceptPause.async_wait([this](const error_code& cancelled) {
                if (!cancelled) acceptNext();
            });
        }
        guard("a new connection", [&] {
            start(std::move(socket));
            // Until the next turn, busy clients may keep the thread. So it takes others who wait along.
            for (int i = 0; i < AcceptedAtOnce; i++) {
                error_code nobodyWaits;
                Transport::Tcp::socket_type next = acceptor.accept(nobodyWaits);
                if (nobodyWaits) break;
                start(std::move(next));
            }
        });
        acceptNext();
    });
}
void NetworkState::start(Transport::Tcp::socket_type socket) {
    error_code gone;
    const auto from = socket.remote_endpoint(gone);
    if (gone) return;
    socket.set_option(asio::ip::tcp::no_delay(true), gone);
    socket.set_option(asio::socket_base::send_buffer_size(SendBuffer), gone);
    socket.set_option(asio::socket_base::receive_buffer_size(ReceiveBuffer), gone);
    socket.set_option(asio::detail::socket_option::integer<IPPROTO_TCP, TCP_NOTSENT_LOWAT>(LittleUnsent), gone);
    std::make_shared<Peer>(*this, std::move(socket))->start(from.address());
}

void NetworkState::stop() {
    if (std::exchange(stopping, true)) return;
    error_code ignored;
    acceptor.close(ignored);
    stopDeadline.expires_after(2 * TimeToClose);
    stopDeadline.async_wait([this](const error_code&) {
        for (AnyPeer* peer : std::vector(peers.begin(), peers.end())) peer->disconnect("");
        context.stop();
    });
    for (AnyPeer* peer : std::vector(peers.begin(), peers.end())) peer->onStopping();
    if (peers.empty()) context.stop();
}

std::string siteOf(const std::string& address) {
    error_code isOther;
    const auto parsed = asio::ip::make_address_v6(address, isOther);
    if (isOther) return address;
    auto bytes = parsed.to_bytes();
    std::fill(bytes.begin() + 6, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

Sender Connection::sender(const Caller* caller) const {
    Sender sender{caller ? caller->device : "", address() == Loopback ? "" : siteOf(address())};
    if (sender.address.empty()) return sender;
    // The log shows the name, so it hides the account's id.
    if (!caller)
        sender.address += " while connecting";
    else if (!caller->accounts.empty())
        sender.address += " account " + Cryptor::Hash(limitedAs(*caller, ""));
    else if (caller->device.empty())  // beyond the limit of new devices
        sender.player = sender.address + " without a device";
    return sender;
}

Network::Network(const ServerSettings& settings, Accept accept)
    : state_(std::make_unique<NetworkState>(settings, std::move(accept))) {
    error_code error;
    const auto address = asio::ip::make_address(settings.address, error);
    if (error) throw std::runtime_error("'" + settings.address + "' is no IP address, such as 127.0.0.1 or 0.0.0.0");
    for (const std::string& proxy : settings.trustedProxies) {
        state_->proxies.insert(asio::ip::make_address(proxy, error));
        if (error) throw std::runtime_error("'" + proxy + "' in 'trustedProxies' is no IP address");
    }
    if (state_->isEncrypted) {
        state_->tls.set_options(asio::ssl::context::default_workarounds | asio::ssl::context::no_tlsv1 |
                                asio::ssl::context::no_tlsv1_1);
        state_->tls.use_certificate_chain_file(settings.certificate, error);
        if (error) throw std::runtime_error(settings.certificate + ": " + error.message());
        state_->tls.use_private_key_file(settings.key, asio::ssl::context::pem, error);
        if (error) throw std::runtime_error(settings.key + ": " + error.message());
        SSL_CTX_set_mode(state_->tls.native_handle(), SSL_MODE_RELEASE_BUFFERS);  // thousands of idle connections
        SSL_CTX_set_client_hello_cb(state_->tls.native_handle(), refuseLongLists, nullptr);
        // By default, a client may choose a key exchange that takes the network thread 100 ms. Even P-384 takes 3 ms.
        for (const char* const groups : {"X25519MLKEM768:X25519:P-256", "X25519:P-256"})
            if (SSL_CTX_set1_groups_list(state_->tls.native_handle(), groups)) break;  // the first needs OpenSSL 3.5
    } else if (!address.is_loopback()) {
        throw std::runtime_error("Without a certificate, the server listens on the loopback address only.");
    }
    auto& acceptor = state_->acceptor;
    const asio::ip::tcp::endpoint endpoint(address, settings.port);
    acceptor.open(endpoint.protocol());
    acceptor.set_option(asio::socket_base::reuse_address(true));
    acceptor.bind(endpoint, error);
    if (!error) acceptor.listen(asio::socket_base::max_listen_connections, error);
    if (!error) acceptor.non_blocking(true, error);
    if (error)
        throw std::runtime_error("Can't listen on port " + std::to_string(settings.port) + " of " + settings.address +
                                 ": " + error.message());
}
Network::~Network() {
    state_->workers.finish();
    state_->stopping = false;  // the context must not be stopped while it is destroyed
}

std::string Network::address() const {
    std::ostringstream text;
    text << (state_->isEncrypted ? "wss://" : "ws://") << state_->acceptor.local_endpoint();
    return text.str();
}

void Network::run() {
    state_->acceptNext();
    while (!guard("a connection", [&] { state_->context.run(); })) {
    }
    state_->workers.finish();
}
void Network::stop() {
    asio::post(state_->context, [this] { state_->stop(); });
}
void Network::stopOnSignals() {
    state_->signals.add(SIGINT);
    state_->signals.add(SIGTERM);
    state_->signals.async_wait([this](const error_code& cancelled, int) {
        if (!cancelled) state_->stop();
    });
}

void Network::work(Sender sender, std::function<void()> work, std::function<void()> then) {
    state_->workers.run(std::move(sender), [this, work = std::move(work), then = std::move(then)]() mutable {
        guard("a request", work);
        asio::post(state_->context, std::move(then));
    });
}

std::string Network::busiestAddress() {
    const auto [address, seconds] = state_->workers.takeBusiest();
    if (seconds < 1) return "";
    return address + " took " + std::to_string(int64_t(seconds)) + " s of the workers' time";
}

int Network::connections() const { return int(state_->peers.size()); }
bool Network::disconnectLargest(const std::function<size_t(const Connection&)>& bytes, size_t needed, size_t toFree,
                                const std::string& reason) {
    return state_->disconnectLargest(bytes, needed, toFree, reason);
}

void Network::post(std::function<void()> call) { asio::post(state_->context, std::move(call)); }
void Network::after(milliseconds time, std::function<void()> call) {
    auto timer = std::make_shared<asio::steady_timer>(state_->context, time);
    timer->async_wait([timer, call = std::move(call)](const error_code& cancelled) {
        if (!cancelled) call();
    });
}

}  // namespace vantorel
