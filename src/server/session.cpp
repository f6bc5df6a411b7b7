#include "server/session.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <utility>

#include "core/store/cryptor.h"
#include "engine/base/digest.h"
#include "engine/base/guard.h"
#include "records/access/save_access.h"
#include "records/access/social_rules.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "records/players/friends_records.h"
#include "server/database_documents.h"
#include "server/request_cost.h"

namespace vantorel {

namespace {

using Error = Reply::Error;
using std::chrono::steady_clock;
constexpr size_t NonceLength = 32;
constexpr size_t LongestQuery = 1'000;    // bytes of a "listen", because the server keeps the queries of all listeners
constexpr size_t LongestListen = 30'000;  // with the documents that the game knows; also the longest "find"
constexpr int MostEqualQueries = 10;      // of a client, because a leaderboard goes out less often to many listeners
constexpr std::chrono::seconds Postponed(1), SignInsStay(10);
// Who hasn't identified shares the turns of all who connect at the address, so nobody tries it again and again.
constexpr const char* NoIdentity = "an invalid identity";
constexpr const char* SignInEnded = "a sign-in has ended";  // the game finds out when it identifies again
struct ChangesTooOften {};
struct SignInHasEnded {};
const Reply ChangedTooOften{Error::Failed, "the player has changed this too often"};

std::string errorAnswer(int64_t id, const Reply& reply) {
    return Data(Data::Map{{"type", "answer"}, {"id", id}, {"error", nameOf(reply.error)}, {"text", reply.text}})
        .toJson();
}

LiveQueries::Form formFrom(const Data& request) {
    LiveQueries::Form form{request["inParts"].isBool() && request["inParts"].asBool()};
    if (!request.has("known")) return form;
    auto known = std::make_shared<KnownResult>();
    known->isClaimed = true;
    known->documents.reserve(request["known"].list().size());
    for (const Data& document : request["known"].list()) {
        const Data::List& parts = document.list();
        if (parts.size() != 2) throw DataError("a known document must have an id and a version");
        known->documents.push_back({parts[0].text(), parts[1].asInt(), nullptr});
        const Data& pieces = request["pieces"][parts[0].text()];
        if (!pieces.isList()) continue;
        for (const Data& piece : pieces.list())
            if (piece.list().size() != 2 || !piece.list()[0].isText() || !piece.list()[1].isText())
                throw DataError("a piece of a known document must have a field and a fingerprint");
        known->pieces.emplace(parts[0].text(), pieces);
    }
    form.known = std::move(known);
    return form;
}

/// Returns null when the text isn't a map in JSON, or has far more values than any message of the game.
Data parse(const std::string& text) {
    const RequestCost cost(RequestCost::MostInMessage);
    try {
        if (Data message = Data::fromJson(text); message.isMap()) return message;
    } catch (const DataError&) {
    } catch (const CostsTooMuch&) {
    }
    return {};
}

/// Returns what a message takes while it waits. Even an empty one takes some.
size_t bytesOf(const ReceivedMessage& message) { return message.size + 1000; }

}  // namespace

Session::Session(SessionServices& services, std::shared_ptr<Connection> connection)
    : services_(services),
      connection_(std::move(connection)),
      address_(connection_->address()),
      nonce_(Cryptor::randomText(NonceLength)),
      rate_(services.settings.limits.requestsPerSecond, services.settings.limits.requestBurst, steady_clock::now()) {
    Data::Map signIn;
    for (const auto& [platform, provider] : services.settings.signIn) signIn[platform] = toData<SignInIssuer>(provider);
    connection_->send(Data(Data::Map{{"type", "welcome"},
                                     {"protocol", ProtocolVersion},
                                     {"nonce", nonce_},
                                     {"signIn", std::move(signIn)},
                                     {"selectsFields", true}})
                          .toJson());
}

void Session::onMessage(ReceivedMessage message) {
    if (isEnding_) return;
    if (!rate_.allows(steady_clock::now())) return refuse("too many requests");
    waitingBytes_ += bytesOf(message);
    waiting_.push_back(std::move(message));
    connection_->setWaiting(waitingBytes_);
    handleNext();
}

void Session::onStopping() {
    isEnding_ = true;
    if (!request_ && connection_) connection_->close("the server is stopping");
}

void Session::onClosed() {
    if (caller_) services_.activity.addPlayers(-1);
    connection_ = nullptr;
    listeners_.clear();
    waiting_.clear();
    if (!request_) return;
    request_->isAbandoned = true;
    if (request_->isTaken.exchange(true)) return;
    request_->message = {};
}

void Session::refuse(const std::string& reason) {
    isEnding_ = true;
    listeners_.clear();
    connection_->close(reason);
}

void Session::handleNext() {
    if (request_ || !connection_) return;
    if (isEnding_) return onStopping();
    if (waiting_.empty() || waitsForClient()) return;
    const std::string device = caller_ ? caller_->device : "";
    request_ =
        std::make_shared<Request>(std::move(waiting_.front()), services_.activity.begin(caller_ ? device : address_));
    waiting_.pop_front();
    services_.network.work(
        connection_->sender(caller_.get()),
        [self = shared_from_this(), request = request_] {
            if (!request->isTaken.exchange(true)) request->outcome = self->handle(*request);
        },
        [self = shared_from_this()] { self->finish(*std::exchange(self->request_, nullptr)); });
}

/// A client that sends nothing, or only what is refused, would keep the live queries of an account from which others
/// have signed it out. So this waits neither for its requests nor until it has read its answers.
void Session::checkSignInLater() {
    const auto pause = std::chrono::duration<double>(services_.settings.limits.secondsWithoutAnswer);
    services_.network.after(std::chrono::duration_cast<std::chrono::milliseconds>(pause), [weak = weak_from_this()] {
        const auto self = weak.lock();
        if (!self || !self->connection_) return;
        const auto hasEnded = std::make_shared<bool>(false);
        self->services_.network.work(
            self->connection_->sender(self->caller_.get()),
            [self, caller = self->caller_, hasEnded] { *hasEnded = self->hasEndedSignIn(*caller); },
            [self, caller = self->caller_, hasEnded] {
                if (*hasEnded && self->connection_ && self->caller_ == caller) self->refuse(SignInEnded);
            });
        self->checkSignInLater();
    });
}

/// Answers take memory until the client has read them.
bool Session::waitsForClient() {
    if (isWaiting_ || !connection_->isBehind()) return isWaiting_;
    isWaiting_ = true;
    connection_->whenRead([weak = weak_from_this()] {
        const auto self = weak.lock();
        if (!self) return;
        self->isWaiting_ = false;
        self->handleNext();
    });
    return true;
}

void Session::finish(Request& request) {
    services_.activity.finish(request.activity, connection_ != nullptr);
    if (!connection_) return;
    Outcome& outcome = request.outcome;
    if (outcome.isPostponed) return postpone(std::move(request.message));
    waitingBytes_ -= bytesOf(request.message);
    connection_->setWaiting(waitingBytes_);
    if (const auto caller = outcome.identified;
        outcome.isNewDevice &&
        !services_.newDevices.allows(limitedAs(*caller, address_), caller->device, steady_clock::now())) {
        if (!caller->accounts.empty()) return refuse("too many new devices");
        // Anybody can make up as many devices. So the players at this address can still sign in, but a guest without a
        // device reads only what all may read.
        outcome.identified = std::make_shared<const Caller>(Caller{"", {}, "", false, caller->needsAccount});
    }
    if (outcome.identified) {
        if (!caller_) services_.activity.addPlayers(1);
        caller_ = std::move(outcome.identified);
        if (!connection_->confirm(*caller_)) return refuse("too many connections");
        if (!caller_->accounts.empty() && !std::exchange(checksSignIn_, true)) checkSignInLater();
        // checkSignInLater() looks only at the accounts of this identity, so earlier live queries keep no others.
        for (const auto& [id, listener] : listeners_) LiveQueries::endSignIns(listener, *caller_);
    }
    if (outcome.stopped) listeners_.erase(outcome.id);
    if (const auto listener = listeners_.find(outcome.id); outcome.asksForMore && listener != listeners_.end())
        services_.liveQueries.sendMore(listener->second);
    if (outcome.hasCommitted)
        for (const auto& [id, listener] : listeners_) services_.liveQueries.onOwnCommit(listener);
    if (outcome.listened && !listen(outcome))
        outcome.answer = errorAnswer(outcome.id, {Error::Failed, "too many listeners"});
    if (!outcome.answer.empty()) connection_->send(std::move(outcome.answer));
    if (!outcome.refusal.empty()) return refuse(outcome.refusal);
    handleNext();
}

/// The client's later requests wait too, so that all take effect in order.
void Session::postpone(ReceivedMessage message) {
    waiting_.push_front(std::move(message));
    isWaiting_ = true;
    services_.network.after(Postponed, [weak = weak_from_this()] {
        const auto self = weak.lock();
        if (!self) return;
        self->isWaiting_ = false;
        self->handleNext();
    });
}

bool Session::listen(const Outcome& outcome) {
    listeners_.erase(outcome.id);
    const auto same = services_.liveQueries.find(*outcome.listened);
    const auto isEqual = [&](const auto& entry) { return LiveQueries::listensTo(entry.second, *same); };
    if (listeners_.size() >= size_t(services_.settings.limits.listeners) ||
        (same && std::ranges::count_if(listeners_, isEqual) >= MostEqualQueries) ||
        !services_.liveQueries.mayStart(*outcome.listened, connection_->sender(caller_.get())))
        return false;
    listeners_[outcome.id] =
        services_.liveQueries.listen(outcome.listened, outcome.form, caller_, connection_, outcome.id);
    return true;
}

Session::Outcome Session::handle(const Request& received) {
    const std::string text = received.message.text();
    const RequestCost cost(RequestCost::aboutMostValues(), &received.isAbandoned);
    Data request = parse(text);
    if (!request["type"].isText() || !request["id"].isInt()) return {.refusal = "not a message of this protocol"};
    const std::string type = request["type"].text();
    const int64_t id = request["id"].asInt();
    try {
        if (!caller_ && type != "identify") return {.refusal = "a request before the identity"};
        const auto format = requestFormats().find(type);
        if (format == requestFormats().end()) throw DataError("unknown request");
        fit(request, format->second);
        if (type == "identify") return identify(id, request);
        if (hasEndedSignIn()) throw SignInHasEnded();
        if ((type == "listen" && request["query"].toJson().size() > LongestQuery) ||
            ((type == "listen" || type == "find") && text.size() > LongestListen))
            return {.answer = errorAnswer(id, {Error::Failed, "the query is too long"})};
        if (type == "listen")
            return {.listened = LiveQueries::prepare(queryFrom(request["query"])), .form = formFrom(request), .id = id};
        if (type == "more") return {.asksForMore = true, .id = id};
        if (type == "stop") return {.stopped = true, .id = id};
        std::string message = R"({"type":"answer","id":)" + std::to_string(id) + R"(,"documents":[)";
        if (const Reply reply = answer(type, request, message); !reply) return {.answer = errorAnswer(id, reply)};
        message += "]}";
        return {.answer = std::move(message), .hasCommitted = type == "commit"};
    } catch (const DataError& error) {  // not for the log, because it may quote secrets of the client
        return {.answer = errorAnswer(id, {Error::Failed, error.what()}), .refusal = caller_ ? "" : NoIdentity};
    } catch (const CostsTooMuch&) {
        return {.answer = errorAnswer(id, {Error::Failed, "the request costs too much"}),
                .refusal = caller_ ? "" : NoIdentity};
    } catch (const SignInHasEnded&) {
        return {.refusal = SignInEnded};
    } catch (const ChangesTooOften&) {
        return {.isPostponed = true};
    }
}

Session::Outcome Session::identify(int64_t id, const Data& request) {
    if (request["protocol"] != ProtocolVersion)
        return {.answer = errorAnswer(id, {Error::Failed, "the game and the server have different versions"}),
                .refusal = "another version of the protocol"};
    const Credentials credentials = credentialsFrom(request);
    Caller caller{deviceIdOf(credentials.deviceKey), {}, credentials.player, false};
    if (caller.device.empty()) return {.refusal = "a device without a key"};
    if (const Reply reply = findAccounts(credentials, caller); !reply) return {.answer = errorAnswer(id, reply)};
    caller.needsAccount = !services_.settings.signIn.empty();

    const bool isOtherDevice = !caller_ || caller_->device != caller.device;
    bool isNewDevice = isOtherDevice && address_ != Connection::Loopback;
    if (isNewDevice && caller.accounts.empty()) {
        Caller anybody;
        anybody.isOperator = true;
        std::vector<StoredDocument> saves;
        const Reply reply = services_.store.read()->find(
            anybody, Query(saveMappings()).equal(MappingDeviceField, caller.device).limit(1), saves);
        if (!reply) return {.answer = errorAnswer(id, reply)};
        isNewDevice = saves.empty();
    }
    run_ = request["run"].text();
    sender_ = caller.device;
    Data::List accepted;
    for (const auto& account : caller.accounts) accepted.emplace_back(account.first);
    return {.answer = Data(Data::Map{{"type", "answer"}, {"id", id}, {"accounts", std::move(accepted)}}).toJson(),
            .identified = std::make_shared<const Caller>(std::move(caller)),
            .isNewDevice = isNewDevice};
}

/// A provider's token proves an account, once. The device then keeps the account until it identifies without it, or the
/// player deletes the data on another device.
Reply Session::findAccounts(const Credentials& credentials, Caller& caller) {
    std::map<std::string, std::string> remembered;
    if (const Reply reply = services_.store.signIns(caller.device, remembered); !reply) return reply;
    for (const auto& [platform, id, token] : credentials.accounts) {
        if (id.empty()) continue;
        const std::string digest = sha256(token.substr(0, token.rfind('.')));  // the signature has several spellings
        if (!token.empty() && !usedTokens_.contains(digest) &&
            services_.accounts.verify(platform, token, nonce_) == id) {
            if (const Reply reply = services_.store.rememberSignIn(caller.device, platform, id); !reply) return reply;
            usedTokens_.insert(digest);
            caller.accounts[platform] = id;
        } else if (const auto known = remembered.find(platform); known != remembered.end() && known->second == id) {
            caller.accounts[platform] = id;
        }
    }
    for (const auto& [platform, id] : remembered)
        if (!caller.accounts.contains(platform))
            if (const Reply reply = services_.store.rememberSignIn(caller.device, platform, ""); !reply) return reply;
    return {};
}

/// The device may have signed out in another connection, or the sign-in is too old. Somebody with a copy of the
/// device's key could keep this connection open, and so the rights of the account.
bool Session::hasEndedSignIn() {
    const auto now = steady_clock::now();
    if (signInsChecked_ && now - *signInsChecked_ < SignInsStay) return false;
    const bool hasEnded = hasEndedSignIn(*caller_);
    if (!hasEnded) signInsChecked_ = now;
    return hasEnded;
}

bool Session::hasEndedSignIn(const Caller& caller) const {
    if (caller.accounts.empty()) return false;
    std::map<std::string, std::string> remembered;
    if (!services_.store.signIns(caller.device, remembered)) return false;
    return std::ranges::any_of(caller.accounts, [&](const auto& account) {
        const auto known = remembered.find(account.first);
        return known == remembered.end() || known->second != account.second;
    });
}

/// A player's devices are limited together. Who only claims to be the player must not use up what that one may do.
Reply Session::findSender() {
    if (caller_->claimedPlayer.empty()) return {};
    Caller anybody;
    anybody.isOperator = true;
    const std::set<DocumentPath> proofs = proofsOf(*caller_);
    std::vector<StoredDocument> found;
    const Reply reply = services_.store.read()->get(anybody, {proofs.begin(), proofs.end()}, found);
    const Document absent;
    const std::string player = provenPlayer(*caller_, [&](const DocumentPath& path) -> const Document& {
        const auto proof =
            std::ranges::find(found, path, [](const StoredDocument& document) { return document->path; });
        return proof == found.end() ? absent : **proof;
    });
    if (!player.empty()) sender_ = player;
    return reply;
}

const Reply TooMany{Error::Failed, "the request names too many documents"};

/// Whether the write leaves the player in the list of another one, as a playmate or with a request.
bool entersFriends(const Batch::Write& write, const std::string& player) {
    const auto list = write.fields.find(FriendDocuments::DocumentGameFriendsData);
    if (write.document.collection() != FriendDocuments::UserGameFriendDataBase() || write.document.id() == player ||
        list == write.fields.end())
        return false;
    const auto after = FriendDocuments::friends({write.document, Data::Map{{list->first, list->second.data}}});
    return after && (after->hasRequest({player, write.document.id()}) || after->friendOf(player));
}
/// Whether the write asks a private team to join. Its leader can refuse, but would be asked again at once.
bool asksToJoin(const Batch::Write& write, const std::string& player) {
    return write.document.id() == player && std::ranges::any_of(write.fields, [](const auto& field) {
               const auto message = StoredMessage::read(field.second.data);
               return message && message->type == MessageType::RequestToJoinTeamType;
           });
}
/// Returns as how many changes the write counts. Long words to a team count more, or its members could together fill
/// the lines of the others.
double countOf(const Batch::Write& write) {
    constexpr double BytesOfChange = 500;
    if (!matches(FirebaseDocumentPaths::GetChatUserDoc("*", "*").text(), write.document.text())) return 1;
    size_t bytes = 0;
    for (const auto& [field, value] : write.fields)
        if (value.data.isText()) bytes += value.data.text().size();
    return 1 + double(std::min(bytes, LongestMessage)) / BytesOfChange;
}
/// Returns the visitors of another player into which the write enters this one, or nothing.
DocumentPath visitorsChanged(const Batch::Write& write, const std::string& player) {
    const DocumentPath& path = write.document;
    const DocumentPath visitors = FirebaseDocumentPaths::getLBVisitors(path.id());
    const bool changesThem = path == visitors || (path == FirebaseDocumentPaths::GetLBUserData(path.id()) &&
                                                  write.fields.contains("ViewedUsers"));
    return changesThem && path.id() != player ? visitors : DocumentPath();
}
/// Returns the team that the player's own record names, or nothing. Whoever enters it changes its document, too.
DocumentPath teamNamedIn(const Batch& batch, const std::string& player) {
    DocumentPath team;
    for (const Batch::Write& write : batch.writes)
        if (const auto id = write.fields.find("TeamID"); id != write.fields.end() && id->second.data.isText() &&
                                                         write.document == FirebaseDocumentPaths::GetLBUserData(player))
            team = FirebaseDocumentPaths::GetLBTeamData(id->second.data.text());
    return team;
}

/// Limits what would disturb others: with a new save, a guest is another stranger, and each request opens a card in
/// another player's game, or is a message to a team. On a slow line, nobody could join or edit a public team that
/// strangers enter and leave all the time.
Reply Session::commit(const Data& request) {
    // Only now, because the save may be newer than the identity.
    if (sender_ == caller_->device)
        if (const Reply reply = findSender(); !reply) return reply;
    if (std::max(request["writes"].list().size(), request["unchanged"].list().size()) >
        size_t(services_.settings.documents.writes))
        return TooMany;
    Batch batch = batchFrom(request["writes"]);
    const std::vector<Document> unchanged = unchangedFrom(request["unchanged"], batch);
    const CommitNumber number{caller_->device, run_, request["number"].asInt(),
                              address_ == Connection::Loopback ? "" : siteOf(address_)};
    ChangeLimit::Changes documents;
    CommitCounts counts;
    const DocumentPath entered = teamNamedIn(batch, caller_->claimedPlayer);
    // Each attempt counts, even of the same commit: the store forgets the number after a hundred runs.
    const std::string attempt = std::to_string(++services_.commits);
    for (const Batch::Write& write : batch.writes) {
        const DocumentPath& path = write.document;
        if (!path) continue;
        documents[path] =
            std::max(documents[path], std::min(countOf(write), double(services_.settings.limits.changeBurst)));
        if (path == saveIdCounter()) {
            for (const std::string& player : eachLimitedAs(*caller_, number.device))
                counts.add(services_.saveIds, player, attempt);
            // Anybody can make up devices, so the guests at an address are limited together, too.
            if (caller_->accounts.empty() && address_ != Connection::Loopback)
                counts.add(services_.newDevices, "saves at " + address_, attempt);
        }
        const bool asksTeam = asksToJoin(write, caller_->claimedPlayer);
        const DocumentPath visitors = visitorsChanged(write, caller_->claimedPlayer);
        if (path != entered && !entersFriends(write, caller_->claimedPlayer) && !asksTeam && !visitors) continue;
        const DocumentPath& changes = visitors ? visitors : path;
        for (const std::string& player : eachLimitedAs(*caller_, sender_)) {
            const std::string asked = player + " " + (asksTeam ? path.collection().text() : changes.text());
            if (visitors) counts.add(services_.strangersAsked, "visits of " + player, visitors.text(), visitors);
            // Whoever deletes the data can begin again, but not be another stranger with an insulting name each time.
            counts.add(services_.savesThatAsk, asked, caller_->claimedPlayer, changes);
            if (visitors) continue;  // each one counts only once anyway
            counts.add(services_.friendRequests, asked, attempt, changes);
            counts.add(services_.strangersAsked, player, attempt + path.text(), changes);
        }
    }
    // Or a device that is signed out right now could make the account's next save before the player does, or fill it.
    if (std::ranges::any_of(documents | std::views::keys, belongsToSave)) {
        signInsChecked_.reset();
        if (hasEndedSignIn()) throw SignInHasEnded();
    }
    if (!services_.changes.allows(sender_, documents)) throw ChangesTooOften();
    const Reply reply = counts.areAllowed()
                            ? reservedSaveId_.commit(services_.store, *caller_, batch, unchanged, number)
                            : ChangedTooOften;
    if (reply.changed.empty()) services_.changes.forget(sender_, documents);
    if (reply) counts.onStored(reply.changed);
    return reply;
}

/// Refuses what names too many documents first, because the store locks or reads them all before it asks the rules.
Reply Session::answer(const std::string& type, const Data& request, std::string& message) {
    if (type == "commit") return commit(request);
    Reply reply;
    std::vector<StoredDocument> found;
    std::set<std::string> wanted;
    if (type == "get") {
        if (request["paths"].list().size() > size_t(services_.settings.documents.found)) return TooMany;
        std::vector<DocumentPath> paths;
        for (const Data& path : request["paths"].list()) paths.push_back(documentPath(path.text()));
        reply = services_.store.read()->get(*caller_, paths, found);
        for (StoredDocument& document : found)
            if (reply && document->path == saveIdCounter())
                reply = reservedSaveId_.reserve(services_.newSaveIds, document);
    } else {
        reply = services_.store.read()->find(*caller_, queryFrom(request["query"]), found);
        if (request.has("fields"))
            for (const Data& field : request["fields"].list()) wanted.insert(field.text());
    }
    const char* separator = "";
    std::map<StoredDocument, std::string> texts;  // a request may name a long document many times
    for (const StoredDocument& document : found) {
        std::string& text = texts[document];
        if (text.empty())
            text = (wanted.empty() ? toMessage(*document) : toMessage(withOnly(wanted, *document))).toJson();
        message += std::exchange(separator, ",");
        message += text;
        if (message.size() > size_t(services_.settings.limits.unsentBytes))
            return {Error::Failed, "the answer is too long"};
    }
    return reply;
}

}  // namespace vantorel
