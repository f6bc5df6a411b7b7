#include "guests.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <random>

#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "records/documents/messages.h"
#include "server/player_client.h"

using namespace vantorel;

namespace {

constexpr size_t Remembered = 2000;  // requests
constexpr double Slow = .2;          // seconds

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}  // namespace

/// It plays short scenes: some connections send a few requests again and again, and then leave.
class Guests::Guest {
public:
    Guest(Guests& all, GuestIdentity identity, int index, int count)
        : all_(all),
          identity_(std::move(identity)),
          random_(all.options_.seed * 1000 + uint64_t(index)),
          next_(index),
          step_(count),
          proxy_{"PROXY TCP4 203.0.113." + std::to_string(1 + index / 2) + " 192.0.2.1 9 9\r\n", "",
                 GuestsOptions::Proxy} {
        identity_.versionOf = [this](const std::string& path) { return versions_[path]; };
    }

    void run() {
        // Other people's computers don't take the processor from the server. On Linux, this is for the thread only.
        if (nice(10) == -1) log("The guests may delay the server.");
        while (!all_.isEnding_) {
            try {
                playScene();
            } catch (const std::exception&) {  // refused, or without an answer for 20 s
                std::this_thread::sleep_for(std::chrono::milliseconds(500));
            }
        }
    }

private:
    struct Client {
        explicit Client(const Guest& of)
            : connection(of.all_.options_.server, of.identity_.deviceKey, of.identity_.id, of.proxy_) {
            Data identity = toMessage(Credentials{of.identity_.deviceKey, {}, of.identity_.id});
            identity["protocol"] = ProtocolVersion;
            identity["run"] = run;
            connection.post("identify", identity.map());
            connection.readMessage();
        }
        ~Client() {
            for (const auto& [id, request] : running) request->end = now();
        }
        PlayerClient connection;
        const std::string run = std::to_string(std::random_device()());
        std::map<int64_t, std::shared_ptr<Request>> running = {};
        size_t bytes = 0;  // of these
        int64_t lastId = 1000, lastCommit = 0;
        bool isClosed = false;
    };

    struct Message {
        int number;
        RandomRequest request;
    };

    void playScene() {
        std::vector<std::unique_ptr<Client>> clients;
        const auto count = size_t(random_.pick(std::vector{1, 1, 1, 4, 30}));
        while (clients.size() < count) clients.push_back(std::make_unique<Client>(*this));
        std::vector<Message> messages;
        for (int i = random_.range(1, 20); i > 0; i--) {
            const int number = nextNumber();
            messages.push_back({number, drawRequest(all_.options_.seed, number, identity_)});
        }
        const int times = random_.pick(std::vector{1, 1, 1, 20});
        const double end = now() + 20;
        for (int i = 0; i < times * int(messages.size()) && !all_.isEnding_ && now() < end; i++) {
            Client& client = *clients[size_t(i) % clients.size()];
            // The server reads no more than a message ahead, and disconnects whoever sends more than 20 a second.
            while (!client.isClosed && (client.bytes > 1'000'000 || client.running.size() > 50) && now() < end)
                readAnswers(client, 20);
            if (!client.isClosed) send(client, messages[size_t(i) % messages.size()]);
            readAnswers(client, 0);
        }
        if (random_.chance(.3f)) return;  // without waiting
        const double lastAnswer = now() + 5;
        for (const auto& client : clients)
            while (!client->isClosed && !client->running.empty() && now() < lastAnswer && !all_.isEnding_)
                readAnswers(*client, 20);
    }

    /// A request that took long is often repeated.
    int nextNumber() {
        const auto& only = all_.options_.numbers;
        if (!only.empty()) return random_.pick(only);
        if (!slow_.empty() && random_.chance(.3f)) return random_.pick(slow_);
        return next_ += step_;
    }

    void send(Client& client, const Message& message) {
        // The server stores commits of a run only in the order of their numbers.
        const std::string text = "{\"id\":" + std::to_string(++client.lastId) +
                                 ",\"number\":" + std::to_string(++client.lastCommit) + ",\"run\":\"" + client.run +
                                 "\"," + message.request.rest;
        const bool isAnswered = message.request.type != "stop";
        const auto running = std::make_shared<Request>(message.number, client.running.empty() && isAnswered ? now() : 0,
                                                       0, text.substr(0, 200));
        running->beginning += " (" + std::to_string(text.size()) + " bytes)";
        {
            const std::lock_guard lock(all_.mutex_);
            all_.requests_.push_back(running);
            if (all_.requests_.size() > Remembered) all_.requests_.pop_front();
        }
        all_.sent_++;
        if (isAnswered) client.running[client.lastId] = running;
        client.bytes += text.size();
        client.isClosed = !client.connection.send(text);
    }

    void readAnswers(Client& client, int milliseconds) {
        while (!client.isClosed && client.connection.canRead(milliseconds)) {
            milliseconds = 0;
            const std::string text = client.connection.read();
            client.isClosed = text.empty();
            if (text.size() > 1'000'000 || client.isClosed) continue;
            const Data answer = Data::fromJson(text);

            for (const Data& document : answer["documents"].list())
                if (document["path"].isText()) versions_[document["path"].text()] = document["version"].asInt();
            finish(client, answer["id"].asInt());
        }
    }
    void finish(Client& client, int64_t id) {
        // Requests are answered in their order, except for live queries, whose first answer may come later.
        while (!client.running.empty() && client.running.begin()->first <= id) {
            const auto request = client.running.extract(client.running.begin()).mapped();
            request->end = now();
            if (client.running.empty())
                client.bytes = 0;
            else
                client.running.begin()->second->begin = request->end.load();
            if (request->end - request->begin < Slow || slow_.size() > 20) continue;
            if (std::ranges::find(slow_, request->number) == slow_.end()) slow_.push_back(request->number);
        }
    }

    Guests& all_;
    GuestIdentity identity_;
    engine::Random random_;
    int next_;
    const int step_;
    const ProxyWords proxy_;
    std::vector<int> slow_;
    std::map<std::string, int64_t> versions_;  // of the documents that it has read
};

Guests::Guests(const GuestsOptions& options, std::vector<GuestIdentity> identities) : options_(options) {
    const int count = int(identities.size());
    for (int i = 0; i < count; i++)
        threads_.emplace_back(
            [guest = std::make_shared<Guest>(*this, std::move(identities[size_t(i)]), i, count)] { guest->run(); });
}

Guests::~Guests() {
    isEnding_ = true;
    for (std::thread& thread : threads_) thread.join();
}

std::string Guests::describeRunning() const {
    const std::lock_guard lock(mutex_);
    std::map<int, std::pair<double, std::string>> longest;  // by number, with the seconds
    const double time = now();
    for (const auto& request : requests_) {
        const double end = request->end > 0 ? request->end.load() : time;
        if (request->begin == 0 || end < time - 3) continue;
        auto& known = longest[request->number];
        known = std::max(known, std::pair(end - request->begin, request->beginning));
    }
    std::multimap<double, std::string, std::greater<>> found;
    for (const auto& [number, each] : longest)
        found.emplace(each.first, "request " + std::to_string(number) + ": " + each.second);
    std::string text;
    for (int count = 0; const auto& [seconds, description] : found)
        if (count++ < 5) text += "    " + std::to_string(seconds).substr(0, 5) + " s for " + description + "\n";
    return text;
}
