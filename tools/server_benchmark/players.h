// Many simulated players on the servers, each with a connection of its own. They send what the game sends, but parse
// only what they must, so that thousands of them fit on a few threads.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "community.h"

struct PlayersOptions {
    std::vector<std::string> ports;  // of the servers on 127.0.0.1
    int first = 1, count = 0;
    /// Whether they follow all live queries of the game, and read what they are about to change. Otherwise they only
    /// commit.
    bool listen = true;
    bool isEncrypted = true;
    std::function<void(double seconds)> onAnswer = {};  // after each request, on any thread
    /// If it is set, players open a leaderboard after a won level. It gets how long they had to wait.
    std::function<void(double seconds)> onLeaderboard = {};
    /// When a team-mate has got a message, and when the own change is in the list of the team's members.
    std::function<void(double seconds)> onChat = {}, onMembers = {};
};

/// Times in seconds.
struct LoadResult {
    std::vector<double> answers, chats;
    double commits = 0, seconds = 0;
    double bytesReceived = 0;
    int failures = 0, missedChats = 0;

    double commitsPerSecond() const { return commits / seconds; }
};
/// Returns the value below which this part of them lies.
double quantile(std::vector<double>, double part);

class Players {
public:
    /// Returns when all are connected and have the first results of their queries. Throws after a refused request.
    Players(const Community&, const PlayersOptions&);
    ~Players();

    /// Lets random players win levels, chat and save. With a rate of 0, each sends its next commit at once. It ends
    /// early when `isOver` returns true.
    LoadResult play(double seconds, double commitsPerSecond, const std::function<bool()>& isOver = {});

private:
    struct Thread;
    std::vector<std::unique_ptr<Thread>> threads_;
};
