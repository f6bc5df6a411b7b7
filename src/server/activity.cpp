#include "server/activity.h"

#include <algorithm>
#include <cmath>

namespace vantorel {

std::string Activity::summary() {
    std::string text = std::to_string(players_) + " players, " + std::to_string(answers_.size()) + " requests answered";
    if (!answers_.empty()) {
        const auto slow = answers_.begin() + int64_t(answers_.size() * 99 / 100);
        std::ranges::nth_element(answers_, slow);
        text += ", 99 % within " + std::to_string(int64_t(std::ceil(*slow * 1000))) + " ms";
    }
    answers_.clear();
    return text;
}

}  // namespace vantorel
