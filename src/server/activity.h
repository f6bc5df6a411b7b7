// Counts how many play and how long they wait for answers, for one line of the log each minute.
#pragma once
#include <string>
#include <vector>

namespace vantorel {

class Activity {
public:
    void addPlayers(int change) { players_ += change; }
    void addAnswer(double seconds) { answers_.push_back(float(seconds)); }

    /// Describes the time since the last call, such as "9812 players, 17640 requests answered, 99 % within 35 ms".
    std::string summary();

private:
    int players_ = 0;
    std::vector<float> answers_;  // how long each took
};

}  // namespace vantorel
