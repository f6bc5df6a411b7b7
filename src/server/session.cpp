#include "server/session.h"

#include "core/online/messages.h"
#include "core/store/cryptor.h"
#include "engine/base/guard.h"

namespace vantorel {

namespace {

constexpr size_t NonceLength = 32;

Data::Map answerTo(const Data& request, const Reply& reply = {}) {
    Data::Map answer{{"type", "answer"}, {"id", request["id"]}};
    if (!reply) answer["error"] = nameOf(reply.error), answer["text"] = reply.text;
    return answer;
}

Data::List toMessages(const std::vector<Document>& documents) {
    Data::List list;
    for (const Document& document : documents) list.push_back(toMessage(document));
    return list;
}

}  // namespace

Session::Session(SessionServices& services, std::shared_ptr<Connection> connection)
    : nonce_(Cryptor::RandomText(NonceLength)),
      services_(services),
      connection_(std::move(connection)),
      rate_(services.settings.limits.requestsPerSecond, services.settings.limits.requestBurst,
            std::chrono::steady_clock::now()) {
    Data::Map signIn;
    for (const auto& [platform, provider] : services.settings.signIn)
        signIn[platform] =
            Data::Map{{"issuer", provider.issuer}, {"clientId", provider.clientId}, {"ports", toData(provider.ports)}};
    connection_->send(
        Data(Data::Map{
                 {"type", "welcome"}, {"protocol", ProtocolVersion}, {"nonce", nonce_}, {"signIn", std::move(signIn)}})
            .toJson());
}

void Session::onMessage(std::string text) {
    if (stopping_) return;
    if (!rate_.allows(std::chrono::steady_clock::now())) {
        log("Disconnected " + connection_->address() + " for too many requests");
        stopping_ = true;
        return connection_->close("too many requests");
    }
    waitingBytes_ += text.size();
    waiting_.push_back(std::move(text));
    handleNext();
}

void Session::onStopping() {
    stopping_ = true;
    if (!busy_ && connection_) connection_->close("the server is stopping");
}

void Session::onClosed() {
    connection_ = nullptr;
    waiting_.clear();
}

void Session::handleNext() {
    if (busy_ || !connection_) return;
    if (stopping_) return onStopping();
    connection_->pauseReading(waitingBytes_ > size_t(services_.settings.limits.messageBytes));
    if (waiting_.empty()) return;
    busy_ = true;
    auto text = std::make_shared<std::string>(std::move(waiting_.front()));
    waiting_.pop_front();
    waitingBytes_ -= text->size();
    auto outcome = std::make_shared<Outcome>();
    services_.network->work([self = shared_from_this(), text, outcome] { *outcome = self->handle(*text); },
                            [self = shared_from_this(), outcome] { self->finish(*outcome); });
}

void Session::finish(const Outcome& outcome) {
    busy_ = false;
    if (!connection_) return;
    if (!outcome.answer.empty()) connection_->send(Data(outcome.answer).toJson());
    if (!connection_) return;
    if (!outcome.refusal.empty()) {
        stopping_ = true;
        return connection_->close(outcome.refusal);
    }
    if (!device_.empty()) connection_->confirm();
    handleNext();
}

Session::Outcome Session::handle(const std::string& text) {
    Data request;
    try {
        request = Data::fromJson(text);
    } catch (const DataError&) {
    }
    if (!request["type"].isText() || !request["id"].isInt()) return {{}, "not a message of this protocol"};
    try {
        if (request["type"] == "identify") return identify(request);
        if (device_.empty()) return {{}, "identify first"};
        Data::Map answered = answerTo(request);
        if (const Reply reply = answer(request, answered); !reply) return {answerTo(request, reply), ""};
        return {std::move(answered), ""};
    } catch (const DataError& error) {  // its text may contain secrets of the client, so it isn't logged
        return {answerTo(request, {Reply::Error::Failed, error.what()}), ""};
    }
}

Session::Outcome Session::identify(const Data& request) {
    if (request["protocol"] != ProtocolVersion)
        return {answerTo(request, {Reply::Error::Failed, "the game and the server have different versions"}),
                "different versions"};
    const Credentials credentials = credentialsFrom(request);
    const std::string device = deviceIdOf(credentials.deviceKey);
    if (device.empty()) return {answerTo(request, {Reply::Error::Denied, "the device has no key"}), "no device key"};

    Caller caller{device, {}, credentials.player, false};
    auto remembered = services_.store->signIns(device);
    for (const auto& account : credentials.accounts) {
        const std::string verified =
            account.token.empty() ? "" : services_.accounts->verify(account.platform, account.token, nonce_);
        if (!verified.empty() ? verified == account.id : remembered[account.platform] == account.id)
            caller.accounts[account.platform] = account.id;
    }
    if (!services_.store->rememberSignIns(device, {caller.accounts.begin(), caller.accounts.end()}))
        return {answerTo(request, {Reply::Error::Offline, "the sign-ins can't be stored"}), ""};

    device_ = device;
    run_ = request["run"].text();
    caller_ = std::move(caller);
    Data::List accepted;
    for (const auto& account : caller_.accounts) accepted.emplace_back(account.first);
    Data::Map answered = answerTo(request);
    answered["accounts"] = std::move(accepted);
    return {std::move(answered), ""};
}

Reply Session::answer(const Data& request, Data::Map& answer) {
    const std::string& type = request["type"].text();
    std::vector<Document> found;
    if (type == "get") {
        std::vector<DocumentPath> paths;
        for (const Data& path : request["paths"].list()) paths.push_back(documentPath(path.text()));
        const Reply reply = services_.store->read()->get(caller_, paths, found);
        answer["documents"] = toMessages(found);
        return reply;
    }
    if (type == "find") {
        const Reply reply = services_.store->read()->find(caller_, queryFrom(request["query"]), found);
        answer["documents"] = toMessages(found);
        return reply;
    }
    if (type == "commit") {
        std::vector<Document> unchanged;
        for (const Data& document : request["unchanged"].list()) unchanged.push_back(documentFrom(document));
        const CommitNumber number{device_, run_, request["number"].asInt()};
        return services_.store->commit(caller_, batchFrom(request["writes"]), unchanged, &number);
    }
    return {Reply::Error::Failed, "unknown request"};
}

}  // namespace vantorel
