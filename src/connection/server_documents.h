// The document store of a vantorel-server. It answers at once and connects in the background, so the game starts and
// runs on while the server can't be reached:
//
// - Reads and transactions wait for the end of a short interruption. Otherwise they fail with Offline within 10
// seconds. On a slow line they last as long as something arrives. A commit that was sent may have happened, so it is
// repeated for a minute until the server says so.
// - Other writes wait in memory, in order and with the identity that made them: at most 1,000, and for a day.
// - Listeners continue after an interruption, and receive what has changed meanwhile. One that a busy server refuses is
// asked for again.
#pragma once
#include <deque>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "connection/web_socket.h"
#include "engine/base/thread_pool.h"
#include "engine/scene/setting.h"
#include "records/documents/documents.h"

namespace vantorel {

class SaveFiles;

inline const Setting<float> LongestServerPause("server.longestPause", 30,
                                               "Seconds between two attempts to reach the server, at most.");

inline const Setting<bool> PlaysInRealTime("server.realTime", false,
                                           "Slows a script that plays on a server down to real time.");

class ServerDocuments : public Documents {
public:
    explicit ServerDocuments(const ServerAddress&);
    /// Gives unanswered writes two seconds to arrive.
    ~ServerDocuments() override;

    void actAs(const Credentials&) override;
    [[nodiscard]] Listening listen(const Query&, OnSnapshot) override;
    bool isAway() const override;

    /// True until the server has answered everything or can't be reached.
    bool isWaitingForAnswers() const;
    /// Slows frames down to real time while an answer is outstanding. Without it, a script's clock runs so fast that
    /// the game's timeouts pass before the server can answer.
    bool slowsFrames = false;

private:
    struct Identity {
        Credentials credentials;
        bool isAccepted = false;  // the server remembers the sign-ins, so their tokens aren't sent again
    };
    struct Listener {
        Query query;
        OnSnapshot onSnapshot;
        std::shared_ptr<Identity> identity;
        bool isSent = false;                            // on this connection
        std::map<std::string, Document> received = {};  // by id
        std::vector<std::string> order = {};            // the ids of the query's result
        bool isPart = false;                            // the server has older fields
        bool mayAskForMore = false;                     // of them, because the server has said so on this connection
        int64_t wantsOlder = 0;  // the game's wish for them, by which lower numbers come first, or 0
        bool goesOn = false;     // further documents of a long list are on their way
        bool isDue = false;      // it will be called in this frame, even if the connection breaks
        bool wasCalled = false;
        bool wasPart = false;              // in the last call
        std::vector<Document> known = {};  // as of the last call
    };
    struct Refused {
        int64_t id;
        std::weak_ptr<Listener> listener;
        double askAgainAt;
    };
    using Answered = std::function<void(const Reply&, const std::vector<Document>&)>;
    struct Request {
        enum class Kind { Read, Transaction, Write, Listen };
        Kind kind;
        int64_t id;
        Data::Map message;
        std::shared_ptr<Identity> identity;
        double madeAt;
        Answered answered;
        bool isSent = false;  // on this connection

        bool isCommit() const { return kind == Kind::Transaction || kind == Kind::Write; }
    };

    void sendGet(const std::vector<DocumentPath>&, FoundAll) override;
    void sendFind(const Query&, FoundAll) override;
    void sendCommit(Batch, std::vector<Document> unchanged, Done) override;
    void add(Request::Kind, Data::Map message, Answered);

    void workEveryFrame();
    void work();
    void connect();
    void lose(const std::string& reason);
    void endOverdueRequests();
    void stopUnusedListeners();
    void askAgain();
    void sendDueRequests();
    void identify(const std::shared_ptr<Identity>&);
    bool send(Request&);
    void sendListen(int64_t id, Listener&);
    void requestNextPart();
    static Data piecesOf(const Listener&);
    void takeKnown(Listener&) const;

    void receive(const WebSocket::Event&);
    void receiveMessage(const Data&);
    void receiveWelcome(const Data&);
    void receiveIdentity(const Data& answer);
    void receiveAnswer(const Data&);
    void receiveSnapshot(const Data&);
    void call(const std::shared_ptr<Listener>&);

    const std::string address_, run_;  // commits are numbered within the run
    ThreadPool& pool_;
    const SaveFiles& save_;
    WebSocket socket_;
    enum class Stage { Paused, Connecting, Welcomed };
    Stage stage_ = Stage::Paused;
    bool isOnline_ = false;       // the server has accepted an identity on this connection
    bool selectsFields_ = false;  // see Query::only()
    double awayFrom_;             // when an interruption counts as more than a short one
    double retryAt_ = 0;          // when Paused
    double heardAt_ = 0;          // when the server last sent something, or owed nothing
    int failures_ = 0;            // in a row
    double allowance_ = 0;        // how many requests may be sent now
    double allowedAt_ = 0;        // when that was computed
    std::mt19937 random_{std::random_device()()};

    int64_t lastId_ = 0, lastCommit_ = 0;
    std::deque<Request> requests_;  // unanswered, in the order of the calls
    std::map<int64_t, std::weak_ptr<Listener>> listeners_;
    std::deque<Refused> refused_;                                        // because the server was busy
    int64_t partOf_ = 0;                                                 // the listener whose next part is on its way
    int64_t lastWish_ = 0;                                               // for an older part
    std::shared_ptr<Identity> identity_ = std::make_shared<Identity>();  // of new requests
    std::shared_ptr<Identity> sentIdentity_;                             // of what is sent now
    int64_t identifying_ = 0;                                            // the id of an unanswered "identify", or 0
    std::vector<std::function<void()>> calls_;                           // callbacks that are due in this frame
};

}  // namespace vantorel
