// A small vantorel-server on the loopback address, in the test's own process. It runs in the frames of the current game
// and serves a store in memory. The test can cut its connections at any point.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "connection/document_store.h"
#include "connection/server_address.h"

class LoopbackServer {
public:
    explicit LoopbackServer(std::shared_ptr<vantorel::DocumentStore>);
    ~LoopbackServer();

    vantorel::ServerAddress address() const;
    void cut();  // ends all connections; clients may connect again
    void sendToAll(const std::string& message);
    int openConnections() const;
    void setRunning(bool on);  // while it is off, connections are refused

    int lostRequests = 0;  // so many of the next commits are lost with their connection
    int lostAnswers = 0;   // so many of the next commits are stored, but their answers are lost with the connection
    bool keepsReceipts = true;
    bool isSilent = false;                                  // it reads, but answers nothing
    int bytesPerSecond = 0;                                 // of its answers; 0 for no limit
    std::function<std::string(const std::string&)> change;  // if set, it changes each message to the clients

    int connections = 0, commits = 0;  // so many were accepted or carried out

private:
    struct Network;
    struct Session;
    void answer(const std::shared_ptr<Session>&, const std::string& text);

    const std::shared_ptr<vantorel::DocumentStore> store_;
    std::map<std::string, std::pair<int64_t, vantorel::Reply>> receipts_;  // by device and run
    std::unique_ptr<Network> network_;
};
