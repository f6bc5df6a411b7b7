#include "guests.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <random>
#include <ranges>
#include <utility>

#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "records/documents/messages.h"
#include "server/player_client.h"

using namespace vantorel;

namespace {

constexpr size_t Remembered = 2000, RememberedCosts = 10;  // requests, and of each type
constexpr size_t BytesInScene = 10'000'000;                // a server reads 2 MB a second from a guest
constexpr int64_t FirstId = 1000;
constexpr double SecondsOnLeaderboard = 20, BetweenSwarms = 150;

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}  // namespace

/// It plays short scenes: some connections send a few requests again and again, and then leave.
class Guests::Guest {
public:
    Guest(Guests& all, const std::vector<GuestIdentity>& identities, int index, int count)
        : all_(all),
          identity_(identities[size_t(index)]),
          random_(all.options_.seed * 1000 + uint64_t(index)),
          next_(index),
          step_(count),
          proxy_{"PROXY TCP4 203.0.113." + std::to_string(1 + index / 2) + " 192.0.2.1 9 9\r\n", "",
                 GuestsOptions::Proxy} {
        identity_.versionOf = [this](const std::string& path) { return versions_[path]; };
        for (size_t i = size_t(index); i < identities.size(); i += size_t(count)) players_.push_back(identities[i]);
    }

    void run() {
        // Other people's computers don't take the processor from the server. On Linux, this is for the thread only.
        if (nice(10) == -1) log("The guests may delay the server.");
        while (!all_.isEnding_) {
            try {
                if (const auto plan = all_.beginningSwarm(); plan && plan->end > lastSwarm_)
                    joinSwarm(*plan);
                else
                    playScene();
            } catch (const std::exception&) {  // refused, or without an answer for 20 s
                std::this_thread::sleep_for(std::chrono::seconds(2));
            }
        }
    }

private:
    struct Client {
        explicit Client(const Guest& of)
            : connection(of.all_.options_.server, of.identity_.deviceKey, of.identity_.id, of.proxy_) {
            connection.identify({of.identity_.deviceKey, {}, of.identity_.id}, run);
        }
        ~Client() {
            for (const auto& [id, request] : running) request->end = now();
        }
        PlayerClient connection;
        const std::string run = std::to_string(std::random_device()());
        std::map<int64_t, std::shared_ptr<Request>> running = {};
        size_t bytes = 0;                                        // of these
        std::vector<std::pair<std::string, int>> requests = {};  // types and numbers, by the id after FirstId
        int64_t lastCommit = 0;
        bool isClosed = false;
    };

    struct Message {
        int number;
        RandomRequest request;
        int variedPart;  // which is drawn anew each time, or 0
        int refusals = 0;
        bool isRefused() const { return refusals >= (variedPart > 0 ? 10 : 1); }
    };

    void joinSwarm(const SwarmPlan& plan) {
        lastSwarm_ = plan.end;
        clients_.clear();
        const auto running = std::make_shared<Request>(-1, now(), 0, plan.describe(identity_));
        all_.show(running);
        playSwarm(plan, players_, all_.options_.server, proxy_, [this] { return all_.isEnding_.load(); });
        running->end = now();
    }

    void playScene() {
        // A crowd listens to a leaderboard, and sends much of one kind at once. It may stay for the next scene, with
        // its live queries.
        const bool isCrowd = random_.chance(.5f);
        const auto count = size_t(isCrowd ? 30 : random_.pick(std::vector{1, 1, 4}));
        std::vector<std::unique_ptr<Client>> clients = std::exchange(clients_, {});
        std::erase_if(clients, [](const auto& client) { return client->isClosed; });
        if (clients.size() > count || random_.chance(.5f)) clients.clear();
        while (clients.size() < count) clients.push_back(std::make_unique<Client>(*this));

        messages_.clear();
        for (int i = random_.range(1, isCrowd ? 4 : 20); i > 0; i--) {
            const int number = isCrowd && messages_.empty() ? leaderboard() : nextNumber();
            RandomRequest request = drawRequest(all_.options_.seed, number, identity_);
            const int variedPart = random_.chance(isCrowd ? .8f : .4f) ? random_.range(1, request.parts + 1) : 0;
            messages_.push_back({number, std::move(request), variedPart});
        }
        const int times = isCrowd ? 300 : random_.pick(std::vector{1, 1, 20});
        const bool repeatsRefused = random_.chance(.2f);
        size_t bytes = 0;
        const double end = now() + 10;
        for (int i = 0; i < times * int(messages_.size()) && !all_.isEnding_ && now() < end; i++) {
            Client& client = *clients[size_t(i) % clients.size()];
            Message& message = messages_[size_t(i) / clients.size() % messages_.size()];
            if (message.isRefused() && !repeatsRefused) continue;
            // The server reads no more than a message ahead, and disconnects whoever sends more than 20 a second.
            while (!client.isClosed && (client.bytes > 1'000'000 || client.running.size() > 50) && now() < end)
                readAnswers(client, 20);
            bytes += message.request.rest.size();
            if (bytes > BytesInScene && i >= int(messages_.size())) break;
            if (message.variedPart > 0)
                message.request =
                    drawRequest(all_.options_.seed, message.number, identity_, {message.variedPart, random_.bits()});
            if (!client.isClosed) send(client, message);
            readAnswers(client, 0);
        }
        if (random_.chance(.3f)) return;  // without waiting
        const double lastAnswer = now() + 5;
        for (const auto& client : clients)
            while (!client->isClosed && !client->running.empty() && now() < lastAnswer && !all_.isEnding_)
                readAnswers(*client, 20);
        clients_ = std::move(clients);
    }

    /// Returns the same one for all guests for a while, because only thousands of listeners can delay it for others.
    int leaderboard() {
        if (!all_.options_.numbers.empty()) return nextNumber();
        constexpr int Step = 3;  // because neighbours are similar, and a short run has only a few
        return int(now() / SecondsOnLeaderboard) * Step % int(identity_.leaderboards.size());
    }
    int nextNumber() {
        const auto& only = all_.options_.numbers;
        if (!only.empty()) return random_.pick(only);
        if (const auto costly = all_.costlyRequests(); !costly.empty() && random_.chance(.6f))
            return random_.pick(random_.pick(costly));
        return next_ += step_;
    }

    void send(Client& client, const Message& message) {
        // A live query ends, continues or replaces an earlier one if it has the same id.
        const std::string& type = message.request.type;
        const bool isAboutEarlier = type == "stop" || type == "more" || (type == "listen" && random_.chance(.3f));
        if (!isAboutEarlier || client.requests.empty()) client.requests.emplace_back(type, message.number);
        const int last = int(client.requests.size()) - 1;
        const int64_t id = FirstId + (isAboutEarlier ? random_.range(0, last + 1) : last);
        // The server stores commits of a run only in the order of their numbers.
        const std::string text = "{\"id\":" + std::to_string(id) +
                                 ",\"number\":" + std::to_string(++client.lastCommit) + ",\"run\":\"" + client.run +
                                 "\"," + message.request.rest;
        const auto running = std::make_shared<Request>(
            message.number, client.running.empty() && !isAboutEarlier ? now() : 0, 0, text.substr(0, 200));
        running->beginning += " (" + std::to_string(text.size()) + " bytes)";
        all_.show(running);
        all_.sent_++;
        if (!isAboutEarlier) client.running[id] = running;
        client.bytes += text.size();
        client.isClosed = !client.connection.send(text);
    }

    void readAnswers(Client& client, int milliseconds) {
        while (!client.isClosed && client.connection.canRead(milliseconds)) {
            milliseconds = 0;
            const std::optional<std::string> frame = client.connection.readFrame();
            client.isClosed = frame && frame->empty();
            if (!frame || client.isClosed) continue;
            const std::string& text = *frame;
            const bool isLong = text.size() > 1'000'000;  // only its beginning matters, with the type and the id
            const Data answer =
                Data::fromJson(isLong ? text.substr(0, text.find(',', text.find("\"id\":"))) + "}" : text);

            for (const Data& document : answer["documents"].list())
                if (document["path"].isText()) versions_[document["path"].text()] = document["version"].asInt();
            const int64_t id = answer["id"].asInt();
            const double seconds = finish(client, id);
            if (id < FirstId || id >= FirstId + int64_t(client.requests.size())) continue;
            const auto& [type, number] = client.requests[size_t(id - FirstId)];
            if (answer.has("error"))
                for (Message& message : messages_) message.refusals += message.number == number ? 1 : 0;
            else
                all_.remember(type, number, seconds + double(text.size()) / 1e6);
        }
    }
    /// Returns how long the server has worked on the request, in seconds.
    double finish(Client& client, int64_t id) {
        double seconds = 0;
        // Requests are answered in their order, except for live queries, whose first answer may come later.
        while (!client.running.empty() && client.running.begin()->first <= id) {
            const auto request = client.running.extract(client.running.begin()).mapped();
            request->end = now();
            seconds = request->end - request->begin;
            if (client.running.empty())
                client.bytes = 0;
            else
                client.running.begin()->second->begin = request->end.load();
        }
        return seconds;
    }

    Guests& all_;
    GuestIdentity identity_;
    engine::Random random_;
    int next_;
    const int step_;
    const ProxyWords proxy_;
    std::vector<GuestIdentity> players_;            // who join a swarm with it, and itself
    double lastSwarm_ = 0;                          // when it ended
    std::vector<std::unique_ptr<Client>> clients_;  // of the last scene
    std::vector<Message> messages_;                 // of the scene
    std::map<std::string, int64_t> versions_;       // of the documents that it has read
};

Guests::Guests(const GuestsOptions& options, const std::vector<GuestIdentity>& identities, int count)
    : options_(options), start_(now()) {
    for (int i = 0; i < count; i++)
        threads_.emplace_back([guest = std::make_shared<Guest>(*this, identities, i, count)] { guest->run(); });
}

Guests::~Guests() {
    isEnding_ = true;
    for (std::thread& thread : threads_) thread.join();
}

/// Returns a plan in the first seconds of each swarm.
std::optional<SwarmPlan> Guests::beginningSwarm() const {
    if (!options_.numbers.empty()) return {};
    const double period = options_.isSample ? 10 : BetweenSwarms;
    const int number = int((now() - start_) / period);
    const double begin = start_ + period * number;
    if (now() > begin + period / 8) return {};
    SwarmPlan plan{engine::Random(options_.seed * 1000 + uint64_t(number))};
    plan.changesAt = begin + period * .35;
    plan.end = begin + period * .5;
    if (options_.isSample) plan.connections = 5, plan.queries = 20;
    return plan;
}

void Guests::show(const std::shared_ptr<Request>& request) {
    const std::lock_guard lock(mutex_);
    requests_.push_back(request);
    if (requests_.size() > Remembered) requests_.pop_front();
}
void Guests::remember(const std::string& type, int number, double cost) {
    const std::lock_guard lock(mutex_);
    std::map<int, double>& costs = costs_[type];
    double& most = costs[number];
    most = std::max(most, cost);
    if (costs.size() > RememberedCosts)
        costs.erase(std::ranges::min_element(costs, {}, [](const auto& each) { return each.second; }));
}
std::vector<std::vector<int>> Guests::costlyRequests() const {
    const std::lock_guard lock(mutex_);
    std::vector<std::vector<int>> all;
    for (const auto& [type, costs] : costs_) {
        const auto numbers = std::views::keys(costs);
        all.emplace_back(numbers.begin(), numbers.end());
    }
    return all;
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
        found.emplace(each.first, (number < 0 ? "" : "request " + std::to_string(number) + ": ") + each.second);
    std::string text;
    for (int count = 0; const auto& [seconds, description] : found)
        if (count++ < 5) text += "    " + std::to_string(seconds).substr(0, 5) + " s for " + description + "\n";
    return text;
}
