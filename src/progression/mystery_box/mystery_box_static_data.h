// The mystery box. It takes the keys that are won from level 34 on, and opens with three of them.
#pragma once
#include <string>
#include <vector>

#include "engine/base/signal.h"
#include "rewards/claim.h"

namespace vantorel {

class MysteryBoxStaticData {
public:
    static constexpr int totalKeyStorageValue = 3;

    static bool MysteryBoxUnlocked();
    static int GetKeyCount();
    static bool isFull() { return GetKeyCount() >= totalKeyStorageValue; }
    /// Raised when the number of keys has changed.
    static Signal<>& keysChanged();
    /// Puts a key into the box, unless it is locked or full.
    static void IncreaseCounter();

    /// What the player has to do, for the box's popup and for its tab among the free rewards.
    static std::string textInPanel();
    static std::string textInTab();

    static const std::vector<RewardDataType>& RandomRewardList();  // the box holds one of these
    static const std::vector<RewardDataType>& FixedRewardList();   // and all of these
    /// Pays the rewards and empties the box, however many keys it holds.
    static Shown GiveReward();

    /// True if the popup should open by itself on arrival at the map: the box is full, the player hasn't seen it yet,
    /// and more than one level has been started since the last time.
    static bool CheckMysteryBoxAvailability();
    static void noteOpened();  // the player has seen the popup

    static void start();  // counts keys and levels
};

}  // namespace vantorel
