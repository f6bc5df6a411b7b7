// The texts of chat messages that carry data: requests for lives, and season pass gifts.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

/// "2/5/{1_A7:10},{2_B9:20}," is a request for 5 lives that A7 and B9 have answered, at these times in ticks.
struct LifeRequest {
    int total = 5;
    std::vector<std::pair<std::string, int64_t>> helps;

    static LifeRequest read(const std::string& text);  // skips an entry that is not valid
    static bool isValid(const std::string& text);      // asks for at least one life
    std::string text() const;
    int count() const { return int(helps.size()); }
    bool isFull() const { return count() >= total; }
    /// A team answers a request at most five times, whatever it asks for.
    bool isCompleteForTeam() const { return count() >= std::min(total, 5); }
    bool isHelpedBy(const std::string& playerId) const;
    bool isHelpedToday(const std::string& playerId, Date now) const;  // they may help again on another day
    void addHelp(const std::string& playerId, int64_t ticks);
    bool operator==(const LifeRequest&) const = default;
};

/// "Coin/250/A7,B9" is a gift of 250 coins for each member. A7 has posted it, and B9 has claimed it.
struct PassGift {
    static constexpr int MostCoins = 250;  // for each member; a purchase posts this amount

    RewardType type = RewardType::Coin;
    int amount = 100;
    std::vector<std::string> claimers;

    static PassGift read(const std::string& text);  // Coin, Diamond or InfiniteHeartTime
    std::string text() const;
    /// Returns the coins for each member. The message may have been forged, so it can't name more than the game posts.
    int claimable() const { return std::clamp(amount, 0, MostCoins); }
    bool operator==(const PassGift&) const = default;
};

}  // namespace vantorel
