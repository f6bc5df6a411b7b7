// Shorthands for `claim` and `showStored`.
#pragma once
#include "core/store/sprefs.h"
#include "rewards/claim.h"

namespace vantorel {

class RewardSpriteController {
public:
    // If `hasSetInplayerPrefs` is false, the rewards are only shown: the caller stores them, usually in `mark`.
    static Shown GenerateSpecifieRewardsList(RewardBoxType box, const std::vector<RewardDataType>& rewards,
                                             bool hasSetInplayerPrefs, const std::string& RewardHeader,
                                             const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = box}, rewards, hasSetInplayerPrefs, mark);
    }
    static Shown GenerateSpecificReward(RewardBoxType box, const RewardDataType& reward, bool hasSetInplayerPrefs,
                                        const std::string& RewardHeader, const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = box}, {reward}, hasSetInplayerPrefs, mark);
    }
    /// Lets the rewards fly from `startPos` to their counters, without a box.
    static Shown AutoMoveRewardAnimation(Ref<Object> startPos, const std::vector<RewardDataType>& rewards,
                                         bool hasSetInplayerPrefs, const std::string& RewardHeader,
                                         const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = RewardBoxType::None, .flyFrom = startPos}, rewards,
                   hasSetInplayerPrefs, mark);
    }

private:
    static Shown pay(const RewardSource& source, const std::vector<RewardDataType>& rewards, bool store,
                     const ClaimMark& mark) {
        if (store) return claim(source, rewards, mark);
        if (mark) SPrefs::transaction(mark);
        return showStored(source, rewards);
    }
};

}  // namespace vantorel
