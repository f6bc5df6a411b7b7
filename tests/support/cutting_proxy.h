// Forwards connections to servers on the loopback address, as a TCP balancer does. A test can cut them at any point, or
// make the line slow.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "connection/server_address.h"

/// It runs on a thread of its own. Any thread may call its functions.
class CuttingProxy {
public:
    CuttingProxy();
    ~CuttingProxy();

    vantorel::ServerAddress address() const;
    /// Sends new connections to one of these after the other, such as "ws://127.0.0.1:7443".
    void forwardTo(const std::vector<std::string>& servers);
    void cut();
    /// Bytes take so many seconds in each direction, and those after them wait.
    void slowDown(double bytesPerSecond, double delay);
    /// Cuts so many connections when the server has stored a commit, before the client gets the answer.
    void loseAnswers(int count);
    int lostAnswers() const;  // so far

private:
    struct Network;
    const std::unique_ptr<Network> network_;
};
