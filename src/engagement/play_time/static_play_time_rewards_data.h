// The rewards for playing: they are reached after some minutes of active play in one run of the game. The table starts
// over with each run, which first pays what the previous one left. The popup is PlayTimeRewardController.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "rewards/claim.h"

namespace vantorel {

ENUM(RewardStatus, None, Claimed, ReadyToClaim)  // None: not reached yet

class StaticPlayTimeRewardsData {
public:
    static constexpr int unlockLevel = 1;
    static bool PlayTimeRewardUnlocked();
    static bool IsFirstTimeUnlocked();  // the popup hasn't opened by itself yet
    static void noteOpenedByItself();

    // ---- the table. An index may exceed the length of the list, which then repeats.
    static int totalCount();
    static int GetTime(int index);         // the minutes to play
    static int GetDisplayTime(int index);  // the minutes on the card
    static const std::vector<RewardDataType>& rewardsOf(int index);

    // ---- this run
    static void startCounting();  // from the first arrival on the map; later calls do nothing
    static int countedSeconds();
    static RewardStatus statusOf(int index);
    static bool isRewardReady();
    static int GetNextRewardTimeInSeconds();  // 0 when all are reached
    static int mileStone();                   // the next unclaimed reward after whole hours, or -1
    static int streakTime();                  // the minutes of the highest reward ever claimed
    /// Pays a ready reward. Returns null, and changes nothing, if it isn't ready.
    static Shown Claim(int index, Ref<Object> flyFrom);
    /// Pays all ready rewards together, or returns null.
    static Shown claimAll(Ref<Object> flyFrom);

    // ---- previous runs
    static std::vector<int> pendingRewards();
    /// Returns whether they have left something to pay. Otherwise it forgets them.
    static bool settlePreviousRuns();
    /// Pays them together, and lets this run count from now on. Returns null if there are none.
    static Shown GivePendingRewards();

    static void start();  // stores what the previous run left
    static void reportStart();
};

}  // namespace vantorel
