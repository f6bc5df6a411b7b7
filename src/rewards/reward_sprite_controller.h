// How features call for rewards by name. All of it is claim().
#pragma once
#include "rewards/claim.h"

namespace vantorel {

class RewardSpriteController {
public:
    // `hasSetInplayerPrefs`: they are to be stored. False: the caller has done that, in this frame.
    static Shown GenerateSpecifieRewardsList(RewardBoxType box, const std::vector<RewardDataType>& rewards,
                                             bool hasSetInplayerPrefs, const std::string& RewardHeader) {
        return pay({.header = RewardHeader, .box = box}, rewards, hasSetInplayerPrefs);
    }
    static Shown GenerateSpecificReward(RewardBoxType box, const RewardDataType& reward, bool hasSetInplayerPrefs,
                                        const std::string& RewardHeader) {
        return pay({.header = RewardHeader, .box = box}, {reward}, hasSetInplayerPrefs);
    }
    /// Without a box, from there into their counters.
    static Shown AutoMoveRewardAnimation(Ref<Object> startPos, const std::vector<RewardDataType>& rewards,
                                         bool hasSetInplayerPrefs, const std::string& RewardHeader) {
        return pay({.header = RewardHeader, .box = RewardBoxType::None, .flyFrom = startPos}, rewards,
                   hasSetInplayerPrefs);
    }

private:
    static Shown pay(const RewardSource& source, const std::vector<RewardDataType>& rewards, bool store) {
        return store ? claim(source, rewards) : showStored(source, rewards);
    }
};

}  // namespace vantorel
