// Three small rewards beside the daily reward. Each costs an ad and then rests for ten minutes.
#pragma once
#include <array>
#include <string>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

struct DailyRewardExtra {
    std::string timer;  // the save key with the end of its rest
    RewardDataType reward;

    /// Returns 0 when the extra is available.
    Span rest() const;
};

class DailyRewardExtras {
public:
    static constexpr int TimeInMintues = 10;
    static const std::array<DailyRewardExtra, 3>& all();
    /// Starts an ad that pays the extra with this index, whatever happens to the popup in the meantime.
    static void WatchAdReward(int index);
};

}  // namespace vantorel
