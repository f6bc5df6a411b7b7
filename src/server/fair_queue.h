// A queue in which the clients take turns, so that nobody waits long because somebody else asks for much.
#pragma once
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <deque>
#include <functional>
#include <limits>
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
    bool isForOthers = false;  // others wait for the work too, so it never waits for the sender's own
};

/// It gives a player one turn at a time, and an address a few. Among those who may have one, whoever has used the least
/// time comes first (start-time fair queuing). Nobody pays for earlier turns for long: everybody may use a tenth of the
/// time, even while thousands of others come who have used none.
///
/// A turn can't be interrupted, so whoever has had more long ones lately than most shares a part of the places. The
/// others then find a free place at once. An address gets a further place only while few are taken, so that a few
/// addresses can't take all of them. But whoever has used little time may be somebody else at the same address, so one
/// such turn may begin in any case. It leaves the last place free. So does work for several clients, unless none of it
/// is running.
template <class Work>
class FairQueue {
public:
    using IsOver = std::function<bool(const Work&)>;  // whether nobody needs the work any more

    /// How many turns there may be at a time.
    struct Places {
        int ofAddress;
        int ofSlow = std::numeric_limits<int>::max(), all = ofSlow;
    };
    explicit FairQueue(const Places& most, IsOver isOver = {})
        : most_{1, most.ofAddress},
          mostSlow_(most.ofSlow),
          allButLast_(std::max(2, most.all - 1)),
          isOver_(std::move(isOver)) {}

    struct Turn {
        Work work;
        std::array<std::string, 2> names = {};  // of the sender
        size_t entered = 0;                     // how many of their accounts count it as running
        double begin = 0;
        bool isForOthers = false, isSlow = false;
        bool wasOldest = false;  // of those who waited at its address
        bool isFurther = false;  // at its address, because the player has used little time
        bool isException = false;
    };
    /// With a handicap, the work lets others go first as if the sender had used so many seconds more.
    void push(Sender sender, Work work, double handicap = 0) {
        size_++;
        forgive();
        enter({std::move(work),
               {std::move(sender.player), std::move(sender.address)},
               0,
               now_ + handicap,
               sender.isForOthers});
    }
    /// Returns nothing when nobody may have a turn. That can change when another turn is finished.
    std::optional<Turn> take() {
        forgive();
        if (ready_.empty()) {
            now_ = std::max(now_, latest_);  // nobody waits, so nobody has to make up for earlier turns
            return {};
        }
        const auto next = std::ranges::find_if(
            ready_, [&](const auto& entry) { return hasPlace(entry.second) || isException(entry.second); });
        if (next == ready_.end()) return {};
        Turn turn = std::move(ready_.extract(next).mapped());
        turn.isException = !hasPlace(turn);
        hasException_ |= turn.isException;
        turn.isSlow = isSlow(turn);
        runningSlow_ += int(turn.isSlow);
        running_++;
        if (turn.isForOthers)
            runningForOthers_++;
        else
            places_++, accounts_[turn.names[1]].places++;
        now_ = std::max(now_, turn.begin);
        size_--;
        return turn;
    }
    void finish(const Turn& turn, double seconds) {
        runningSlow_ -= int(turn.isSlow);
        running_--;
        if (turn.isException) hasException_ = false;
        if (turn.isForOthers)
            runningForOthers_--;
        else
            places_--, accounts_[turn.names[1]].places--;
        if (seconds > LongTurn) allSlow_.add(seconds);
        for (size_t i = 0; i < turn.names.size(); i++) {
            if (turn.names[i].empty()) continue;
            Account& account = accounts_[turn.names[i]];
            if (seconds > LongTurn) account.slow.add(seconds);
            account.lately.add(seconds);
            if (turn.isForOthers) continue;
            const bool isAddress = i == 1, isFurther = isAddress && turn.isFurther;
            if (isFurther)
                account.hasFurther = false;
            else
                account.running--;
            if (isAddress && turn.wasOldest) account.servesOldest = false;
            account.used = std::max(account.used, turn.begin) + seconds;
            latest_ = std::max(latest_, account.used);
            if (account.waiting.empty()) continue;
            // At an address, somebody may have made up many devices. So one place is for whoever has waited longest,
            // and the others are for those who have used the least time lately. A single place is for both in turn.
            const bool isForOldest =
                isAddress && !isFurther && !account.servesOldest && !(most_[i] == 1 && turn.wasOldest);
            const auto first = !isAddress || isForOldest
                                   ? account.waiting.begin()
                                   : std::ranges::min_element(account.waiting, {}, [&](const Turn& waiting) {
                                         return usedLately(waiting.names[0]);
                                     });
            if (isFurther && !isModest(*first)) continue;
            Turn next = std::move(*first);
            account.waiting.erase(first);
            if (isForOldest) next.wasOldest = account.servesOldest = true;
            enter(std::move(next));
        }
        if (accounts_.size() > 2 * kept_ + 100) forgetIdle();
    }

    /// How busy the sender is. With 0, its next turn comes first.
    double loadOf(const Sender& sender) const {
        double load = 0;
        const std::array names = {&sender.player, &sender.address};
        for (size_t i = 0; i < names.size(); i++) {
            const auto found = accounts_.find(*names[i]);
            if (found == accounts_.end()) continue;
            const Account& account = found->second;
            load += double(account.waiting.size()) + double(account.running == most_[i]);
            load += std::max(0., account.used - now_);
        }
        return load;
    }

    bool hasTurn() const { return !ready_.empty(); }
    bool isEmpty() const { return size_ == 0; }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr double LongTurn = .05;  // seconds
    // What a player and an address may have of long turns, in about a minute: seconds, and their part of all such
    // turns. On a busy computer everybody's turns are long.
    static constexpr std::array<double, 2> MostSeconds{1, 4}, MostOfAll{.04, .1};

    /// The seconds of turns, which are forgotten little by little.
    class RecentTime {
    public:
        void add(double seconds) { seconds_ = now() + seconds, at_ = Clock::now(); }
        double now() const {
            if (seconds_ == 0) return 0;
            return seconds_ * std::exp(-std::chrono::duration<double>(Clock::now() - at_).count() / 60);
        }

    private:
        double seconds_ = 0;
        Clock::time_point at_;
    };
    struct Account {
        int running = 0, places = 0;  // turns that it may have next count as running, but take no place yet
        double used = 0;
        RecentTime slow = {}, lately = {};  // of long turns, and of all
        std::deque<Turn> waiting = {};
        size_t needed = 0;          // of these, when they were last searched
        bool servesOldest = false;  // one of the running turns was the oldest of these
        bool hasFurther = false;    // beside the running turns, somebody who has used little time has one
    };
    double usedLately(const std::string& player) const {
        const auto account = accounts_.find(player);
        return account == accounts_.end() ? 0 : account->second.lately.now();
    }
    bool isModest(const Turn& turn) const {
        constexpr double Little = .3;  // seconds in about a minute
        return !turn.names[0].empty() && usedLately(turn.names[0]) < Little;
    }
    bool hasPlace(const Turn& turn) const {
        if (runningSlow_ >= mostSlow_ && isSlow(turn)) return false;
        // Requests take all places for as long as there are many of them. Live queries go on even then.
        if (turn.isForOthers) return running_ < allButLast_ || runningForOthers_ == 0;
        if (turn.names[1].empty() || places_ < most_[1]) return true;
        const auto address = accounts_.find(turn.names[1]);
        return address == accounts_.end() || address->second.places == 0;
    }
    /// Only one at a time, because devices that somebody has made up have used little time, too.
    bool isException(const Turn& turn) const {
        return !hasException_ && !turn.isForOthers && running_ < allButLast_ && isModest(turn);
    }
    bool isSlow(const Turn& turn) const {
        const double all = allSlow_.now();
        for (size_t i = 0; i < turn.names.size(); i++)
            if (const auto account = accounts_.find(turn.names[i]);
                account != accounts_.end() && account->second.slow.now() > std::max(MostSeconds[i], MostOfAll[i] * all))
                return true;
        return false;
    }
    void enter(Turn turn) {
        for (; !turn.isForOthers && turn.entered < turn.names.size(); turn.entered++) {
            if (turn.names[turn.entered].empty()) continue;
            Account& account = accounts_[turn.names[turn.entered]];
            const bool isFull = account.running == most_[turn.entered],
                       isFurther = isFull && turn.entered == 1 && !account.hasFurther && isModest(turn);
            if (isFull && !isFurther) {
                if (turn.entered == 0) forgetWaiting(account);
                return account.waiting.push_back(std::move(turn));
            }
            if (isFurther)
                turn.isFurther = account.hasFurther = true;
            else
                account.running++;
            turn.begin = std::max(turn.begin, account.used);
        }
        turn.begin = std::max(turn.begin, now_);
        ready_.emplace(turn.begin, std::move(turn));
    }
    /// A player may ask for one thing after the other and wait for none.
    void forgetWaiting(Account& player) {
        if (!isOver_ || player.waiting.size() < 2 * player.needed + 100) return;
        size_ -= std::erase_if(player.waiting, [this](const Turn& turn) { return isOver_(turn.work); });
        player.needed = player.waiting.size();
    }
    void forgive() {
        constexpr double Share = .1;
        const auto time = Clock::now();
        now_ += Share * std::chrono::duration<double>(time - forgiven_).count();
        forgiven_ = time;
    }
    void forgetIdle() {
        std::erase_if(accounts_, [&](const auto& entry) {
            const Account& account = entry.second;
            return account.running == 0 && account.places == 0 && account.waiting.empty() && account.used <= now_ &&
                   account.lately.now() < .1;
        });
        kept_ = accounts_.size();
    }

    const std::array<int, 2> most_;  // turns at a time, of a player and of an address
    const int mostSlow_;             // of all whose turns are long
    const int allButLast_;
    const IsOver isOver_;
    // All turns, those that nobody else waits for, those of whoever is slow, and those for several clients.
    int running_ = 0, places_ = 0, runningSlow_ = 0, runningForOthers_ = 0;
    bool hasException_ = false;  // among the running turns
    RecentTime allSlow_;
    std::unordered_map<std::string, Account> accounts_;
    std::multimap<double, Turn> ready_;  // by the begin of the turn
    size_t size_ = 0, kept_ = 0;
    // Times are those that somebody has used, in seconds. Whoever comes back after a pause begins at the time of the
    // others, without a credit.
    double now_ = 0, latest_ = 0;
    Clock::time_point forgiven_ = Clock::now();
};

}  // namespace vantorel
