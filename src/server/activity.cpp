/*
 * Counts requests from begin() to finish(), and lets summary() turn the figures since its last
 * call into one line and start again.
 */
#include "server/activity.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vantorel {

using std::chrono::steady_clock;

Activity::Request Activity::begin(const std::string& player) {
    return {player, steady_clock::now(), open_[player]++ == 0};
}

void Activity::finish(const Request& request, bool isAnswered) {
    // Each Request must be finished exactly once, answered or not, because its player has to be
    // found here.
    if (const auto open = open_.find(request.player); --open->second == 0) open_.erase(open);
    if (!isAnswered) return;
    answers_++;
    if (request.isOnly) seconds_.push_back(std::chrono::duration<double>(steady_clock::now() - request.begin).count());
}

std::string Activity::summary() {
    std::string text =
        std::to_string(players_) + " players, " + std::to_string(std::exchange(answers_, 0)) + " requests answered";
    if (!seconds_.empty()) {
        // Of 200 times this is index 198, the 199th shortest; of 100 or fewer, it is the longest.
        const auto slow = seconds_.begin() + int64_t(seconds_.size() * 99 / 100);
        std::ranges::nth_element(seconds_, slow);
        text += ", 99 % within " + std::to_string(int64_t(std::ceil(*slow * 1000))) + " ms";
    }
    seconds_.clear();
    return text;
}

}  // namespace vantorel
