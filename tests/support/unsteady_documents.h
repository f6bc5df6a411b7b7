// Wraps Documents, and simulates a slow, failing or offline connection.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <utility>

#include "engine/base/thread_pool.h"
#include "engine/scene/game.h"
#include "records/documents/documents.h"
#include "records/documents/stored_documents.h"
#include "support/commit_log.h"

// Stands between the game and another Documents, and decides when and whether each call gets
// through. Gets, finds and commits go to send(), which lets them fail or puts them in a queue that
// work() empties in order; snapshots take their own path in listen(). Both rely on later(), so
// answers and snapshots come in the device's frames and not inside the call that asked. Tests
// steer this through the public fields, which they can change while calls are under way.
class UnsteadyDocuments : public vantorel::Documents {
public:
    explicit UnsteadyDocuments(std::unique_ptr<Documents> steady) : steady_(std::move(steady)) {}

    // Added to the clock's realTime when a call is sent. A call with a short delay still waits for
    // those queued before it. Snapshots are not delayed by this.
    double delay = 0;                         // seconds until a call reaches the store
    // With 2 successes and 1 failure, two calls pass, the third fails and the fourth passes. Calls
    // made while offline use these up too.
    int successes = 0;                        // this many of the next calls reach the store before the failures begin
    int failures = 0;                         // this many calls fail without effect
    bool offline = false;                     // writes are queued, other calls fail, and listeners are not called
    bool losesAnswers = false;                // commits reach the store, but the game doesn't hear of it
    bool hasLateSnapshots = false;            // listeners are not called
    bool hasLateLeaderboards = false;         // those of leaderboards are not called
    int reads = 0, queries = 0, commits = 0;  // so many were asked for
    /// Whether the store denies a commit.
    std::function<bool(const vantorel::Batch&)> refuses = [](const auto&) { return false; };

    void actAs(const vantorel::Credentials& credentials) override {
        // Replaces the whole caller, so that no account of the previous player remains. It serves
        // the commit log; the wrapped store gets the credentials themselves.
        caller_ = {vantorel::deviceIdOf(credentials.deviceKey), {}, credentials.player, false};
        for (const auto& account : credentials.accounts) caller_.accounts[account.platform] = account.id;
        steady_->actAs(credentials);
    }

    void sendGet(const std::vector<vantorel::DocumentPath>& paths, FoundAll found) override {
        reads++;
        // Such a get counts as a read but never reaches send(), so it uses up no success or
        // failure.
        if (paths.size() > size_t(vantorel::StoreLimits().found))
            return later([found] { return found({vantorel::Reply::Error::Failed, "a server refuses it"}, {}), true; });
        send(
            false, [this, paths, found] { steady_->get(*this, paths, found); },
            [found](const vantorel::Reply& error) { found(error, {}); });
    }
    void sendFind(const vantorel::Query& query, FoundAll found) override {
        queries++;
        send(
            false, [this, query, found] { steady_->find(*this, query, found); },
            [found](const vantorel::Reply& error) { found(error, {}); });
    }
    void sendCommit(vantorel::Batch batch, std::vector<vantorel::Document> unchanged, Done done) override {
        commits++;
        // The caller and losesAnswers are copied now, because both can change before the store
        // answers.
        const auto logged = [caller = caller_, batch, unchanged, done,
                             isLost = losesAnswers](const vantorel::Reply& reply) {
            // Logged before the game hears of the commit, and also when its answer is lost.
            if (reply && commitLog) {
                commitLog->push_back({caller, engine::game().clock.utc, {}, batch});
                for (const auto& document : unchanged) commitLog->back().unchanged.push_back(document.path);
            }
            if (!isLost) done(reply);
        };
        send(
            unchanged.empty(),
            [this, batch, unchanged, logged] {
                // Asked when the commit reaches the store, not when it is sent. losesAnswers hides
                // this denial too, but not the errors of send(), which go straight to done.
                if (refuses(batch)) return logged({vantorel::Reply::Error::Denied, "refused"});
                steady_->commit(*this, batch, unchanged, logged);
            },
            done);
    }
    vantorel::Listening listen(const vantorel::Query& query, OnSnapshot onSnapshot) override {
        struct Listener {
            vantorel::Listening steady;
            // The documents at the last delivery, and the newest ones from the store.
            std::vector<vantorel::Document> known, now;
            bool calledOnce = false, waits = false;
        };
        auto listener = std::make_shared<Listener>();
        // The listener owns this listening, so its callback holds only a weak pointer. A strong
        // one could keep both alive for good.
        listener->steady = steady_->listen(query, [this, onSnapshot, isLeaderboard = query.maxResults > 0,
                                                   weak = std::weak_ptr(listener)](const vantorel::Snapshot& snapshot) {
            auto listening = weak.lock();
            listening->now = snapshot.documents;
            // While a delivery waits, newer snapshots only replace the documents. If three arrive
            // before it, onSnapshot is called once, with the third.
            if (std::exchange(listening->waits, true)) return;
            later([this, onSnapshot, isLeaderboard, weak] {
                auto still = weak.lock();
                // The game has dropped the listening, so true ends the attempts.
                if (!still) return true;
                // False means another try in the next frame, so a snapshot that is held back
                // arrives once the field is reset.
                if (offline || hasLateSnapshots || (hasLateLeaderboards && isLeaderboard)) return false;
                // Reset before onSnapshot runs, so that a snapshot which it causes gets a delivery
                // of its own.
                still->waits = false;
                auto changes = vantorel::changesBetween(still->known, still->now);
                still->known = still->now;
                // The first call is made even without documents, which tells the game that the
                // query found nothing. After that, a state without changes is not reported.
                if (!std::exchange(still->calledOnce, true) || !changes.empty()) onSnapshot({still->now, changes});
                return true;
            });
        });
        return vantorel::Listening(listener);
    }

private:
    void send(bool canWait, std::function<void()> call, std::function<void(const vantorel::Reply&)> fail) {
        using Error = vantorel::Reply::Error;
        // Decided when the call is sent, and before looking at offline: a call that is due to fail
        // gets Failed, not Offline.
        const bool fails = failures > 0 && successes == 0;
        if (successes > 0) successes--;
        if (fails) {
            failures--;
            later([fail] { return fail({Error::Failed, "the line broke"}), true; });
        } else if (offline && !canWait) {
            later([fail] { return fail({Error::Offline, "offline"}), true; });
        } else {
            calls_.emplace_back(engine::game().clock.realTime + delay, std::move(call));
            // The first call in an empty queue starts work(), which repeats each frame until the
            // queue is empty, so calls added meanwhile need no start.
            if (calls_.size() == 1) later([this] { return work(); });
        }
    }
    bool work() {  // makes the due calls in order; returns whether none is left
        while (!calls_.empty() && !offline && calls_.front().first <= engine::game().clock.realTime) {
            // Taken off the queue before it runs, since it may send further calls and so change
            // the queue.
            auto call = std::move(calls_.front().second);
            calls_.pop_front();
            call();
        }
        return calls_.empty();
    }
    /// Calls `attempt` once per frame until it returns true.
    void later(std::function<bool()> attempt) {
        // The Ref turns empty when this object is destroyed. Whatever is still pending is then
        // dropped without an answer.
        pool_.post([self = engine::Ref<UnsteadyDocuments>(this), attempt = std::move(attempt)] {
            if (self && !attempt()) self->later(attempt);
        });
    }

    // Snapshots arrive in this device's frames, whichever device has caused them.
    engine::ThreadPool& pool_ = engine::state<engine::ThreadPool>();
    std::unique_ptr<Documents> steady_;
    vantorel::Caller caller_;
    std::deque<std::pair<double, std::function<void()>>> calls_;
};
