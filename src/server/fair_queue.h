// A queue in which the clients take turns, so that nobody waits long because somebody else asks for much.
#pragma once
#include <algorithm>
#include <array>
#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

namespace vantorel {

/// Whom work counts against: a player, on all connections of its device, and a network address. An empty name counts
/// against nobody.
struct Sender {
    std::string player, address;
};

/// It gives a player one turn at a time, and an address a few. Among those who may have one, whoever has used the least
/// time comes first (start-time fair queuing). Nobody pays for earlier turns for long: everybody may use a tenth of the
/// time, even while thousands of others come who have used none.
template <class Work>
class FairQueue {
public:
    explicit FairQueue(int mostPerAddress) : most_{1, mostPerAddress} {}

    struct Turn {
        Work work;
        std::array<std::string, 2> names = {};  // of the sender
        size_t entered = 0;                     // how many of their accounts count it as running
        double begin = 0;
    };
    /// With a handicap, the work lets others go first as if the sender had used so many seconds more.
    void push(Sender sender, Work work, double handicap = 0) {
        size_++;
        forgive();
        enter({std::move(work), {std::move(sender.player), std::move(sender.address)}, 0, now_ + handicap});
    }
    /// Returns nothing when nobody may have a turn. That can change when another turn is finished.
    std::optional<Turn> take() {
        forgive();
        if (ready_.empty()) {
            now_ = std::max(now_, latest_);  // nobody waits, so nobody has to make up for earlier turns
            return {};
        }
        Turn turn = std::move(ready_.extract(ready_.begin()).mapped());
        now_ = std::max(now_, turn.begin);
        size_--;
        return turn;
    }
    void finish(const Turn& turn, double seconds) {
        for (const std::string& name : turn.names) {
            if (name.empty()) continue;
            Account& account = accounts_[name];
            account.running--;
            account.used = std::max(account.used, turn.begin) + seconds;
            latest_ = std::max(latest_, account.used);
            if (account.waiting.empty()) continue;
            Turn next = std::move(account.waiting.front());
            account.waiting.pop_front();
            enter(std::move(next));
        }
        if (accounts_.size() > 2 * kept_ + 100) forgetIdle();
    }

    bool hasTurn() const { return !ready_.empty(); }
    bool isEmpty() const { return size_ == 0; }

private:
    struct Account {
        int running = 0;
        double used = 0;
        std::deque<Turn> waiting = {};
    };
    void enter(Turn turn) {
        for (; turn.entered < turn.names.size(); turn.entered++) {
            if (turn.names[turn.entered].empty()) continue;
            Account& account = accounts_[turn.names[turn.entered]];
            if (account.running == most_[turn.entered]) return account.waiting.push_back(std::move(turn));
            account.running++;
            turn.begin = std::max(turn.begin, account.used);
        }
        turn.begin = std::max(turn.begin, now_);
        ready_.emplace(turn.begin, std::move(turn));
    }
    void forgive() {
        constexpr double Share = .1;
        const auto time = std::chrono::steady_clock::now();
        now_ += Share * std::chrono::duration<double>(time - forgiven_).count();
        forgiven_ = time;
    }
    void forgetIdle() {
        std::erase_if(accounts_, [&](const auto& entry) {
            const Account& account = entry.second;
            return account.running == 0 && account.waiting.empty() && account.used <= now_;
        });
        kept_ = accounts_.size();
    }

    const std::array<int, 2> most_;  // turns at a time, of a player and of an address
    std::unordered_map<std::string, Account> accounts_;
    std::multimap<double, Turn> ready_;  // by the begin of the turn
    size_t size_ = 0, kept_ = 0;
    // Times are those that somebody has used, in seconds. Whoever comes back after a pause begins at the time of the
    // others, without a credit.
    double now_ = 0, latest_ = 0;
    std::chrono::steady_clock::time_point forgiven_ = std::chrono::steady_clock::now();
};

}  // namespace vantorel
