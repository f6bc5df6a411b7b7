// Counts how many play and how long they wait for answers, for one line of the log each minute.
#pragma once
#include <chrono>
#include <string>
#include <unordered_map>
#include <vector>

namespace vantorel {

class Activity {
public:
    void addPlayers(int change) { players_ += change; }

    struct Request {
        std::string player;  // or the address, before the player is known
        std::chrono::steady_clock::time_point begin;
        bool isOnly;  // the player waits for no other answer
    };
    Request begin(const std::string& player);
    /// Counts how long an answer took, except when the player's own other requests have delayed it.
    void finish(const Request&, bool isAnswered);

    /// Describes the time since the last call, such as "9812 players, 17640 requests answered, 99 % within 35 ms".
    std::string summary();

private:
    int players_ = 0, answers_ = 0;
    std::vector<double> seconds_;                // that answers took
    std::unordered_map<std::string, int> open_;  // requests of each player
};

}  // namespace vantorel
