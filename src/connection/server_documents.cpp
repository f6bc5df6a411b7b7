/*
 * Carries out reads, commits and listeners over one WebSocket, and carries on after interruptions.
 * Calls from the game only queue a Request; at the end of a frame, sendDueRequests() sends what
 * the connection, the identity and the allowance permit. work() takes in the events and matches
 * answers to requests and listeners by id. Each connection needs a welcome and then an accepted
 * identity before requests may go out; lose() puts what was sent back into the queue for the next
 * one. Results gather in calls_ and reach their callers at the end of work().
 */
#include "connection/server_documents.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <iterator>
#include <utility>

#include "connection/server_outage.h"
#include "core/online/server_sign_in.h"
#include "core/store/cryptor.h"
#include "core/store/save_files.h"
#include "engine/scene/game.h"
#include "records/documents/document_index.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"

namespace vantorel {

namespace {

using Error = Reply::Error;

// In real seconds.
constexpr double ReadTimeout = 9.5;  // while nothing arrives
// Counted from when a request was made, not from when it was sent.
constexpr double LongestAnswer = 60;
constexpr double ShortInterruption = 5;
constexpr double AnswerTimeout = 20;  // while an answer is due
constexpr double BusyPause = 10;      // before a listener is asked for again that was refused
constexpr double LongestWait = 24 * 60 * 60;
constexpr double QuitTimeout = 2;

// The server disconnects a game that sends more than 20 requests a second after a burst of 500.
constexpr double RequestsPerSecond = 18, RequestBurst = 450;

constexpr int MostWaitingWrites = 1000;
// In a "listen". Servers refuse more.
constexpr size_t MostKnown = 300, LongestKnownId = 100, LongestKnown = 14'000;  // documents, and bytes of each list
constexpr size_t LongestRequest = 4'000'000;  // bytes; the server would end the connection

/// Returns seconds that also pass while the computer sleeps.
double now() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// The server forgets a sign-in that an identity doesn't list. An earlier identity therefore gets today's accounts too.
Credentials withCurrentAccounts(Credentials earlier, const Credentials& current) {
    // Accounts are replaced by platform. An earlier account on a platform that the current
    // identity lacks stays.
    for (const auto& account : current.accounts) {
        std::erase_if(earlier.accounts, [&](const auto& old) { return old.platform == account.platform; });
        earlier.accounts.push_back(account);
    }
    return earlier;
}

}  // namespace

ServerDocuments::ServerDocuments(const ServerAddress& address)
    : address_(address.text()),
      run_(Cryptor::randomText(24)),
      pool_(state<ThreadPool>()),
      save_(state<SaveFiles>()),  // listens first: a kill must never leave the server ahead of the save
      socket_(address),
      awayFrom_(now() + ShortInterruption) {
    connect();
    workEveryFrame();
    game().frameEnded.listen(*this, [this] { sendDueRequests(); });
}

ServerDocuments::~ServerDocuments() {
    const double end = now() + QuitTimeout;
    // Only commits hold up the end, as nobody is left to use the answer to a read. Their answers
    // are taken in, but calls_ doesn't run any more, so no callback is called. A lost connection
    // ends the loop early, because lose() clears isOnline_.
    while (isOnline_ && now() < end && std::ranges::any_of(requests_, &Request::isCommit)) {
        sendDueRequests();
        socket_.waitForEvent(.1);
        for (const auto& event : socket_.takeEvents()) receive(event);
    }
}

void ServerDocuments::workEveryFrame() {
    pool_.post([self = Ref(this)] {
        if (!self) return;
        // Posts the next round before working, because work() may end with this object destroyed.
        // The next round then finds self empty and the chain stops.
        self->workEveryFrame();
        self->work();
    });
}

void ServerDocuments::work() {
    if (slowsFrames && (isWaitingForAnswers() || PlaysInRealTime.get())) socket_.waitForEvent(1. / 60);
    for (const auto& event : socket_.takeEvents()) receive(event);
    if (stage_ == Stage::Paused && now() >= retryAt_) connect();
    // While no answer is due, the silence starts anew each frame. Otherwise the first request
    // after a quiet minute would find AnswerTimeout already exceeded and lose a working
    // connection.
    if (!isWaitingForAnswers()) heardAt_ = now();
    if (stage_ != Stage::Paused && now() - heardAt_ > AnswerTimeout) lose("it doesn't answer");
    endOverdueRequests();
    stopUnusedListeners();
    askAgain();
    // A callback may destroy this object, so nothing may follow.
    for (const auto& call : std::exchange(calls_, {})) guard("an answer of the server", call);
}

void ServerDocuments::connect() {
    stage_ = Stage::Connecting;
    heardAt_ = now();
    socket_.connect();
}

void ServerDocuments::lose(const std::string& reason) {
    // failures_ stays above 0 until an answer or a snapshot arrives, so failed attempts in a row
    // are logged once.
    if (isOnline_ || failures_ == 0) log("The server " + address_ + " can't be reached: " + reason);
    // An interruption may be short, but a server that was never there has been away from the start.
    if (isOnline_)
        awayFrom_ = now() + ShortInterruption;
    else if (failures_ == 0)
        awayFrom_ = std::min(awayFrom_, now());
    // The upper limit doubles with each failure: 1, 2, 4 seconds and so on up to 1024, or
    // LongestServerPause if that is less. The pause is drawn at random below it, so that games
    // which lost the server together don't all return at the same moment.
    const double longest = std::min<double>(LongestServerPause.get(), std::exp2(std::min(failures_++, 10)));
    retryAt_ = now() + std::uniform_real_distribution<>(0, longest)(random_);
    stage_ = Stage::Paused;
    isOnline_ = false;
    identifying_ = 0;
    // No identity equals nullptr, so the next connection has to identify before it sends anything
    // else.
    sentIdentity_ = nullptr;
    socket_.disconnect();
    partOf_ = 0;
    state<ServerSignIn>().nonce.clear();

    // Sent requests have stayed in the queue until their answer. They go out again with the same
    // id, and commits with the same number.
    for (Request& request : requests_) request.isSent = false;
    std::deque<Request> again;
    for (const auto& [id, weak] : listeners_) {
        const auto listener = weak.lock();
        // A listener that wasn't sent still has its Listen request in the queue, so a second one
        // would ask twice.
        if (!listener || !std::exchange(listener->isSent, false)) continue;
        listener->mayAskForMore = false;
        again.push_back({Request::Kind::Listen, id, {}, listener->identity, now(), {}});
    }
    // They go to the front, because sendDueRequests() stops at a commit that can't be sent yet,
    // and that would hold up the listeners behind it.
    requests_.insert(requests_.begin(), again.begin(), again.end());
}

// Between losing the connection and awayFrom_, the server is neither online nor away. Requests
// made in that time wait instead of failing at once.
bool ServerDocuments::isAway() const { return !isOnline_ && now() >= awayFrom_; }

// Waiting covers an identity that isn't sent or accepted yet, queued and sent requests, and
// listeners without a complete first snapshot. When the server is away it is false even with
// writes in the queue, as these may wait for a day.
bool ServerDocuments::isWaitingForAnswers() const {
    if (isAway()) return false;
    return sentIdentity_ != identity_ || identifying_ || !requests_.empty() ||
           std::ranges::any_of(listeners_, [](const auto& entry) {
               const auto listener = entry.second.lock();
               return listener && !listener->wasCalled;
           });
}

// ---- requests

void ServerDocuments::actAs(const Credentials& credentials) {
    // Requests point to the identity they were made under, and sendDueRequests() compares these
    // pointers to decide whether to identify again. Equal credentials must therefore keep the same
    // object.
    if (toMessage(credentials) != toMessage(identity_->credentials))
        identity_ = std::make_shared<Identity>(Identity{credentials});
}

void ServerDocuments::add(Request::Kind kind, Data::Map message, Answered answered) {
    requests_.push_back({kind, ++lastId_, std::move(message), identity_, now(), std::move(answered)});
}

void ServerDocuments::sendGet(const std::vector<DocumentPath>& paths, FoundAll found) {
    Data::List names;
    for (const DocumentPath& path : paths) names.emplace_back(path.text());
    add(Request::Kind::Read, {{"type", "get"}, {"paths", std::move(names)}},
        [count = paths.size(), found = std::move(found)](const Reply& reply, const std::vector<Document>& documents) {
            // The caller can match documents to paths only if there is one for each, so another
            // number becomes an error.
            if (reply && documents.size() != count)
                found({Error::Failed, "the server has sent too few or too many documents"}, {});
            else
                found(reply, documents);
        });
}

void ServerDocuments::sendFind(const Query& query, FoundAll found) {
    Data::Map message{{"type", "find"}, {"query", toMessage(query)}};
    if (!query.fields.empty()) message["fields"] = Data::List(query.fields.begin(), query.fields.end());
    add(Request::Kind::Read, std::move(message), std::move(found));
}

void ServerDocuments::sendCommit(Batch batch, std::vector<Document> unchanged, Done done) {
    // A write that depends on no earlier read may wait a long time for the server. A commit with
    // unchanged documents is a Transaction, which fails soon if it can't be sent.
    add(unchanged.empty() ? Request::Kind::Write : Request::Kind::Transaction,
        {{"type", "commit"}, {"writes", toMessage(batch)}, {"unchanged", toMessage(unchanged, batch)}},
        [done = std::move(done)](const Reply& reply, const std::vector<Document>&) { done(reply); });
}

Listening ServerDocuments::listen(const Query& query, OnSnapshot onSnapshot) {
    auto listener = std::make_shared<Listener>(Listener{query, std::move(onSnapshot), identity_});
    add(Request::Kind::Listen, {}, {});
    // add() has just made lastId_ the id of the request, and the server's messages about the
    // listener carry the same id. The map holds a weak reference; the returned Listening owns the
    // listener, and stopUnusedListeners() notices when it is gone.
    listeners_[lastId_] = listener;
    return Listening(std::move(listener));
}

void ServerDocuments::endOverdueRequests() {
    int writes = 0;
    std::erase_if(requests_, [&](const Request& request) {
        const double age = now() - request.madeAt;
        switch (request.kind) {
            case Request::Kind::Listen:
                return false;
            case Request::Kind::Write:
                // The queue is counted from its front, so the oldest 1000 writes keep waiting, for
                // up to a day. The 1001st is answered as offline although it is newer.
                if (++writes <= MostWaitingWrites && age < LongestWait) return false;
                break;
            case Request::Kind::Transaction:
                // A commit that was sent may have happened. It is repeated until the server says so.
                if (request.message.contains("number") && age < LongestAnswer) return false;
                [[fallthrough]];
            case Request::Kind::Read:
                // Its answer may be long, or come after one that is.
                if (request.isSent && now() - heardAt_ < ReadTimeout && age < LongestAnswer) return false;
                // A read made 3 seconds ago survives a short interruption, but ends at once when
                // the server counts as away.
                if (!isAway() && age < ReadTimeout) return false;
        }
        // The answer is queued, because a callback that makes a new request would change requests_
        // while erase_if goes through it.
        calls_.push_back(
            [answered = request.answered] { answered({Error::Offline, "the server doesn't answer"}, {}); });
        return true;
    });
}

void ServerDocuments::stopUnusedListeners() {
    std::erase_if(listeners_, [this](const auto& entry) {
        if (!entry.second.expired()) return false;
        // A Listen request leaves the queue when it is sent. If one is still there, this
        // connection hasn't told the server of the listener, and removing it is enough; otherwise
        // the server has to be told to stop.
        if (std::erase_if(requests_, [&](const Request& request) { return request.id == entry.first; }) == 0)
            socket_.send(Data(Data::Map{{"type", "stop"}, {"id", entry.first}}).toJson());
        return true;
    });
}

/// Others may have used up what the players at an address may listen to.
void ServerDocuments::askAgain() {
    // Each refusal waits equally long, so refused_ is in order of time and looking at its front is
    // enough.
    for (; !refused_.empty() && refused_.front().askAgainAt <= now(); refused_.pop_front()) {
        const auto listener = refused_.front().listener.lock();
        if (!listener) continue;
        const int64_t id = refused_.front().id;
        listeners_[id] = listener;
        requests_.push_back({Request::Kind::Listen, id, {}, listener->identity, now(), {}});
    }
}

// ---- sending

void ServerDocuments::sendDueRequests() {
    if (stage_ != Stage::Welcomed || identifying_ || identity_->credentials.deviceKey.empty()) return;
    // The allowance grows by 18 a second up to 450. After 10 quiet seconds, 180 more messages may
    // go out.
    allowance_ = std::min(RequestBurst, allowance_ + (now() - std::exchange(allowedAt_, now())) * RequestsPerSecond);
    requestNextPart();
    bool isCommitting = std::ranges::any_of(requests_, [](const auto& r) { return r.isSent && r.isCommit(); });
    for (auto request = requests_.begin(); request != requests_.end();) {
        if (!request->isSent) {
            if (allowance_ < 1) return;
            // A request goes out under the identity it was made with. Changing the identity ends
            // this round, and the check of identifying_ above holds back the rest until the server
            // has accepted it.
            if (request->identity != sentIdentity_) return identify(request->identity);
            // The server keeps its answer only to the last commit, so there is never a second one on its way.
            if (request->isCommit() && (!save_.isSaved() || std::exchange(isCommitting, true))) return;
            if (!send(*request)) {
                request = requests_.erase(request);
                continue;
            }
        }
        ++request;
    }
    // Once the queue is through, the connection returns to the current identity, even if no
    // request needs it.
    if (identity_ != sentIdentity_) identify(identity_);
}

/// Only one part is on its way at a time, so that answers come in between on a slow line.
void ServerDocuments::requestNextPart() {
    // partOf_ is the listener whose part is on its way. If that listener is dropped meanwhile, its
    // id is no longer in listeners_, and another may ask.
    if (listeners_.contains(partOf_) || allowance_ < 1) return;
    std::shared_ptr<Listener> next;
    for (const auto& [id, weak] : listeners_) {
        const auto listener = weak.lock();
        if (!listener || !listener->mayAskForMore || !listener->wantsOlder) continue;
        // The smallest wish wins. Of the wishes 7 and 3, 3 was made earlier and goes first; wishes
        // for what isn't shown have Later added and come last.
        if (next && next->wantsOlder < listener->wantsOlder) continue;
        next = listener;
        partOf_ = id;
    }
    if (!next) return;
    allowance_--;
    socket_.send(Data(Data::Map{{"type", "more"}, {"id", partOf_}}).toJson());
}

void ServerDocuments::identify(const std::shared_ptr<Identity>& identity) {
    Credentials credentials = identity == identity_
                                  ? identity->credentials
                                  : withCurrentAccounts(identity->credentials, identity_->credentials);
    // After the identity was accepted once, its accounts are named without their tokens when it is
    // sent again. This changes only the copy.
    if (identity->isAccepted)
        for (auto& account : credentials.accounts) account.token.clear();
    Data message = toMessage(credentials);
    message["type"] = "identify";
    // The id comes from the same counter as those of requests, so receiveAnswer() can tell the
    // answer to an identity from the others.
    message["id"] = identifying_ = ++lastId_;
    message["protocol"] = ProtocolVersion;
    message["run"] = run_;
    sentIdentity_ = identity;
    allowance_--;
    socket_.send(message.toJson());
}

/// Returns false when the request has come to its end.
bool ServerDocuments::send(Request& request) {
    allowance_--;
    // A Listen request ends with its sending. From then on, isSent of the listener records that
    // the server knows of it.
    if (request.kind == Request::Kind::Listen) {
        if (const auto listener = listeners_[request.id].lock()) sendListen(request.id, *listener);
        return false;
    }
    request.message["id"] = request.id;
    if (!selectsFields_) request.message.erase("fields");
    // The number is given once and kept, so that the server can recognise a repeated commit
    // instead of carrying it out twice.
    if (request.isCommit() && !request.message.contains("number")) request.message["number"] = ++lastCommit_;
    std::string text = Data(request.message).toJson();
    if (text.size() > LongestRequest) {
        calls_.push_back([answered = request.answered] { answered({Error::Failed, "the request is too large"}, {}); });
        return false;
    }
    socket_.send(std::move(text));
    return request.isSent = true;
}

/// Others go on writing in a long chat, and all that they have written before would hold up their new words.
Data ServerDocuments::piecesOf(const Listener& listener) {
    constexpr size_t Short = 2'000;  // bytes; the server sends it again
    Data::Map pieces;
    size_t bytes = 0;
    for (const std::string& name : listener.order) {
        const Document& document = listener.received.at(name);
        if (document.fields.toJson().size() <= Short) continue;
        Data known = vantorel::piecesOf(document);
        // The 4 bytes are the two quotation marks, the colon and the comma around an entry in
        // JSON.
        const size_t size = name.size() + known.toJson().size() + 4;
        // Skips a document that doesn't fit but goes on, as a smaller one behind it may still fit.
        if (bytes + size > LongestKnown) continue;
        bytes += size;
        pieces.emplace(name, std::move(known));
    }
    return pieces;
}

/// After an interruption, the server sends only what has changed since.
void ServerDocuments::sendListen(int64_t id, Listener& listener) {
    Data message = Data::Map{{"type", "listen"}, {"id", id}, {"query", toMessage(listener.query)}, {"inParts", true}};
    const bool isList = listener.query.id.empty() && isIndexed(listener.query.collection);
    if (!listener.wasCalled && isList) takeKnown(listener);
    if ((listener.order.empty() && !isList) || listener.order.size() > MostKnown) {
        listener.received.clear();
    } else {
        Data::List known;
        size_t bytes = 0;
        // Rebuilds the order from the entries that are really sent, so that afterwards it names
        // just the documents the server was told of.
        for (const std::string& name : std::exchange(listener.order, {})) {
            Data entry = Data::List{name, listener.received[name].version};
            const size_t size = entry.toJson().size() + 1;
            if (name.size() > LongestKnownId || bytes + size > LongestKnown) continue;  // the server sends it again
            bytes += size;
            known.push_back(std::move(entry));
            listener.order.push_back(name);
        }
        message["known"] = std::move(known);
        if (!isList && selectsFields_) message["pieces"] = piecesOf(listener);  // earlier servers refuse long messages
    }
    listener.isSent = true;
    socket_.send(message.toJson());
}

/// The same players are on several leaderboards. So the server sends those who are on an earlier one only once.
void ServerDocuments::takeKnown(Listener& listener) const {
    listener.received.clear();
    listener.order.clear();
    for (const auto& [id, weak] : listeners_) {
        const auto other = weak.lock();
        // Only listeners of the same identity and collection can help. What doesn't belong to this
        // query drops out when the server sends its order, because receiveSnapshot() keeps only
        // the documents listed there.
        if (!other || other->identity != listener.identity || other->query.collection != listener.query.collection)
            continue;
        for (const auto& [name, document] : other->received)
            if (listener.order.size() < MostKnown && listener.received.emplace(name, document).second)
                listener.order.push_back(name);
    }
}

// ---- receiving

void ServerDocuments::receive(const WebSocket::Event& event) {
    if (stage_ == Stage::Paused) return;  // an earlier event has ended the connection
    // Any event counts as a sign of life, even one without a message, so a long answer on a slow
    // line doesn't look like silence.
    heardAt_ = now();
    if (event.kind == WebSocket::Event::Kind::Closed) return lose(event.reason);
    if (event.kind != WebSocket::Event::Kind::Message) return;
    try {
        receiveMessage(event.message);
    } catch (const DataError& error) {
        lose(std::string("it sends invalid messages: ") + error.what());
    }
}

void ServerDocuments::receiveMessage(const Data& message) {
    const std::string& type = message["type"].text();
    if (type == "welcome")
        receiveWelcome(message);
    else if (type == "snapshot")
        receiveSnapshot(message);
    else if (type == "answer")
        receiveAnswer(message);
}

void ServerDocuments::receiveWelcome(const Data& message) {
    if (message["protocol"].asInt() != ProtocolVersion) return lose("it is made for another version of the game");
    auto& signIn = state<ServerSignIn>();
    signIn.issuers = fromData<std::map<std::string, SignInIssuer>>(message["signIn"]);
    signIn.nonce = message["nonce"].text();
    calls_.push_back([&signIn] { signIn.onWelcome.raise(); });
    selectsFields_ = message.has("selectsFields");
    stage_ = Stage::Welcomed;
    allowance_ = RequestBurst;  // it counts each connection on its own
}

void ServerDocuments::receiveIdentity(const Data& answer) {
    identifying_ = 0;
    if (!isOnline_) log("Connected to the server " + address_);
    // This has to come before isOnline_ is set, because isAway() is false from then on and the end
    // of the outage would go unnoticed.
    if (isAway()) calls_.push_back([] { state<ServerOutage>().ended.raise(); });
    isOnline_ = true;
    sentIdentity_->isAccepted = true;
    // The answer to an earlier identity isn't used to report refused accounts, as the current
    // identity will get an answer of its own.
    if (sentIdentity_ != identity_) return;
    // An answer without a list counts as an empty list, so each account is reported as refused.
    const Data::List accepted = answer["accounts"].isList() ? answer["accounts"].list() : Data::List();
    for (const auto& account : identity_->credentials.accounts)
        if (std::ranges::find(accepted, Data(account.platform)) == accepted.end())
            calls_.push_back([account] { state<ServerSignIn>().onAccountRefused.raise(account.platform, account.id); });
}

void ServerDocuments::receiveAnswer(const Data& message) {
    const int64_t id = message["id"].asInt();
    const Reply reply{errorNamed(message["error"].isNull() ? "" : message["error"].text()),
                      message["text"].isNull() ? "" : message["text"].text()};
    // The server can't tell whether a commit has happened. It finds out when the commit is repeated.
    if (reply.error == Error::Offline) return lose(reply.text);
    if (identifying_ && id == identifying_) return reply ? receiveIdentity(message) : lose(reply.text);
    // Accepting an identity doesn't reset this. A server that accepts players but breaks down
    // before answering anything is thus still tried at growing intervals.
    failures_ = 0;
    // A listener that works gets snapshots, so an answer with its id is a refusal. Only after the
    // error Failed is it asked for again, under the same id; other errors end it.
    if (const auto listener = listeners_.find(id); listener != listeners_.end()) {
        log("A listener was refused: " + reply.text);
        if (const auto refused = listener->second.lock(); refused && reply.error == Error::Failed) {
            refused->isSent = refused->mayAskForMore = false;  // or lose() would ask for it, too
            refused_.push_back({id, refused, now() + BusyPause});
        }
        listeners_.erase(listener);
        return;
    }
    const auto request = std::ranges::find(requests_, id, &Request::id);
    if (request == requests_.end()) return;  // it has timed out
    std::vector<Document> documents;
    if (message["documents"].isList())
        for (const Data& document : message["documents"].list()) documents.push_back(documentFrom(document));
    calls_.push_back([answered = std::move(request->answered), reply, documents = std::move(documents)] {
        answered(reply, documents);
    });
    requests_.erase(request);
}

void ServerDocuments::receiveSnapshot(const Data& message) {
    const auto found = listeners_.find(message["id"].asInt());
    const auto listener = found == listeners_.end() ? nullptr : found->second.lock();
    if (!listener) return;
    failures_ = 0;
    for (const Data& changed : message["documents"].list()) {
        // An id that wasn't known starts from an empty document; otherwise the new state is read
        // with the known document at hand.
        Document& known = listener->received[documentPath(changed["path"].text()).id()];
        known = documentFrom(changed, known);
    }
    if (message["order"].isList()) {
        listener->order.clear();
        for (const Data& id : message["order"].list()) listener->order.push_back(id.text());
    }
    std::map<std::string, Document> current;
    for (const std::string& id : listener->order) {
        // Moves the listed documents over without copying them, and leaves behind those that are
        // no longer in the order. An id that was never sent, or that is listed twice, finds
        // nothing here; the error makes receive() end the connection.
        auto document = listener->received.extract(id);
        if (document.empty()) throw DataError("a document is missing");
        current.insert(std::move(document));
    }
    listener->received = std::move(current);
    listener->goesOn = message.has("goesOn");
    if (!listener->goesOn) {
        // The part is complete, so the wish for it is met and requestNextPart() may ask for the
        // next one.
        if (partOf_ == found->first) partOf_ = listener->wantsOlder = 0;
        listener->isPart = listener->mayAskForMore = message.has("isPart");
    }
    // A call is already queued and will read the newest state, so further snapshots until then
    // need none of their own.
    if (std::exchange(listener->isDue, true)) return;
    calls_.push_back([self = Ref(this), weak = std::weak_ptr(listener)] {
        if (const auto due = weak.lock(); self && due) self->call(due);
    });
}

/// Others may change a long chat many times within a frame. The listener gets one snapshot of all that, and only the
/// changed documents are copied for it.
void ServerDocuments::call(const std::shared_ptr<Listener>& listener) {
    listener->isDue = false;
    // On a slow line, answers would stand below other questions until everybody's words are there.
    if (listener->goesOn && newestOf(listener->query.collection)) return;
    // Suppose the listener knew a and b, and the order is now b, c with a new version of b. Then b
    // is Modified, c is Added, and a, which stays behind in before, is Removed. Removals come
    // first in the changes.
    std::map<std::string, Document> before;
    for (Document& document : listener->known) before.emplace(document.id(), std::move(document));
    Snapshot snapshot;
    std::vector<DocumentChange> changes;
    for (const std::string& id : listener->order) {
        const Document& now = listener->received.at(id);
        auto known = before.extract(id);
        if (known && known.mapped().version == now.version) {
            snapshot.documents.push_back(std::move(known.mapped()));
            continue;
        }
        snapshot.documents.push_back(now);
        changes.push_back({known ? DocumentChange::Kind::Modified : DocumentChange::Kind::Added, now});
    }
    for (auto& [id, gone] : before) snapshot.changes.push_back({DocumentChange::Kind::Removed, std::move(gone)});
    std::ranges::move(changes, std::back_inserter(snapshot.changes));
    if (listener->isPart)
        snapshot.loadOlder = [self = Ref(this), weak = std::weak_ptr(listener)](bool isShown) {
            constexpr int64_t Later = int64_t(1) << 40;
            const auto asking = weak.lock();
            // Asking again keeps the earlier place. The exception is a wish made while not shown:
            // once shown, it gets a number without Later and overtakes all that aren't shown.
            if (self && asking && (!asking->wantsOlder || (isShown && asking->wantsOlder > Later)))
                asking->wantsOlder = ++self->lastWish_ + (isShown ? 0 : Later);
        };
    snapshot.goesOn = listener->goesOn;
    // A connection may break before the listener hears of older fields.
    const bool wasPart = std::exchange(listener->wasPart, listener->isPart), hasOlder = listener->isPart && !wasPart;
    // The first snapshot is passed on even if it is empty, so that the listener learns there is
    // nothing. wasCalled stays false while more is to come, and isWaitingForAnswers() goes on
    // waiting.
    if (!std::exchange(listener->wasCalled, !snapshot.goesOn) || !snapshot.changes.empty() || hasOlder)
        guard("an answer of the server", [&] { listener->onSnapshot(snapshot); });  // which may destroy this object
    // This touches only the listener, which the caller's shared pointer keeps alive. The documents
    // become the base for the next comparison.
    listener->known = std::move(snapshot.documents);
}

}  // namespace vantorel
