// Handles the messages of one connection. See records/documents/messages.h.
#pragma once
#include <atomic>
#include <chrono>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "records/documents/credentials.h"
#include "server/activity.h"
#include "server/address_limits.h"
#include "server/live_queries.h"
#include "server/network.h"
#include "server/new_save_ids.h"
#include "server/rate_limit.h"
#include "server/server_store.h"

namespace vantorel {

/// What the sessions of a process share.
struct SessionServices {
    const ServerSettings settings;
    Network& network;
    LiveQueries& liveQueries;
    ServerStore& store;
    AccountCheck& accounts;
    NewSaveIds newSaveIds;
    AddressLimit newDevices;
    AddressLimit saveIds;         // drawn by each device or account
    AddressLimit friendRequests;  // from each player to each other one, or to a team
    AddressLimit strangersAsked;  // by each player
    AddressLimit savesThatAsk;    // of each account, the same player or team
    ChangeLimit changes;
    Activity activity = {};
    std::atomic<int64_t> commits = 0;  // that were attempted
};

/// Its requests run on worker threads, one at a time, so that they take effect in order.
class Session : public ConnectionHandler, public std::enable_shared_from_this<Session> {
public:
    Session(SessionServices&, std::shared_ptr<Connection>);

    void onMessage(ReceivedMessage) override;
    void onStopping() override;
    void onClosed() override;

private:
    /// What a request leads to.
    struct Outcome {
        std::string answer = {};   // empty for none
        std::string refusal = {};  // a reason to disconnect the client
        std::shared_ptr<const Caller> identified = {};
        bool isNewDevice = false;
        std::shared_ptr<LiveQueries::LiveQuery> listened = {};  // with the request's id, as for the next ones
        LiveQueries::Form form = {};
        bool asksForMore = false, stopped = false, hasCommitted = false;
        int64_t id = 0;
        bool isPostponed = false;  // until the client may change the same document again
    };
    /// The request that runs or waits for the player's turn.
    struct Request {
        ReceivedMessage message;
        const Activity::Request activity;
        Outcome outcome = {};
        std::atomic<bool> isTaken = false;      // by the worker thread, or by onClosed() so that it never runs
        std::atomic<bool> isAbandoned = false;  // the client has left while it runs
    };
    void handleNext();
    void finish(Request&);
    void checkSignInLater();
    bool waitsForClient();
    void postpone(ReceivedMessage);
    void refuse(const std::string& reason);
    bool listen(const Outcome&);

    // These run on a worker thread. They change only `run_`, `sender_`, `reservedSaveId_`, `signInsChecked_` and
    // `usedTokens_`.
    Outcome handle(const Request&);
    Outcome identify(int64_t id, const Data& request);
    Reply findAccounts(const Credentials&, Caller&);
    bool hasEndedSignIn();
    bool hasEndedSignIn(const Caller&) const;
    Reply findSender();
    Reply answer(const std::string& type, const Data& request, std::string& message);
    Reply commit(const Data& request);

    SessionServices& services_;
    std::shared_ptr<Connection> connection_;  // null when closed
    const std::string address_, nonce_;
    std::shared_ptr<const Caller> caller_;  // null until the client has identified
    std::string run_;
    std::string sender_;  // the player whose changes are limited, or the device of somebody who only claims to be one
    ReservedSaveId reservedSaveId_;
    std::optional<std::chrono::steady_clock::time_point> signInsChecked_;
    std::set<std::string> usedTokens_;  // their digests
    std::map<int64_t, std::shared_ptr<void>> listeners_;

    RateLimit rate_;
    std::deque<ReceivedMessage> waiting_;
    std::shared_ptr<Request> request_;  // null when none is under way
    size_t waitingBytes_ = 0;           // with those of `request_`
    bool isWaiting_ = false, isEnding_ = false, checksSignIn_ = false;
};

}  // namespace vantorel
