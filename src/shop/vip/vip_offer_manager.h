// The VIP pass. It pays a reward when it is bought, and another on each following day until it ends.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "leveldata/sheets/sheet_enums.h"
#include "rewards/claim.h"

namespace vantorel {

/// One of the passes that are for sale, from assets/data/shop/vip_offers.xml.
struct VIPOfferData {
    VipOfferType offerType = VipOfferType::None;
    std::string product;  // in the store
    int unlockAtLevel = 12;
    int offerLastDays = 0;  // including the day of the purchase
    bool IsAutoOpen = true;
    int autoOpenPopUpInMinutes = 30;  // how long the older panel waits before it opens by itself
    std::vector<RewardDataType> onPurchaseRewards, dailyRewards;
    RECORD(VIPOfferData, offerType, product, unlockAtLevel, offerLastDays, IsAutoOpen, autoOpenPopUpInMinutes,
           onPurchaseRewards, dailyRewards)

    // A downloaded settings sheet may replace either list.
    const std::vector<RewardDataType>& _onPurchaseRewards() const;
    const std::vector<RewardDataType>& _dailyRewards() const;
    std::vector<RewardDataType> firstDayRewards() const;  // what a purchase pays at once
};

/// The player's pass as the save stores it. The dates are empty while no pass is running.
struct VIPOfferPlayerData {
    std::string OfferType, VIPOfferPurchaseDay, lastDailyRewardCollectedDayTime;
    RECORD(VIPOfferPlayerData, OfferType, VIPOfferPurchaseDay, lastDailyRewardCollectedDayTime)
};

/// Get it with vip(). Days begin at midnight of the game's clock.
class VIPOfferManager {
public:
    /// Raised when a pass was bought or has ended, and at each arrival on the map.
    Signal<> onVIPOfferStateChanged;

    const std::vector<VIPOfferData>& VIPOfferDataList() const;
    const VIPOfferData* GetVIPOfferDataScriptable(VipOfferType) const;  // null if there is no such pass
    static VipOfferType GetOfferType(const std::string& name);

    bool IsOfferVisible() const;       // the player's level is high enough
    bool IsVIPOfferPurchased() const;  // a pass is running
    bool CanCollectTodayReward() const;
    Date offerPurchaseEndTime() const;  // 0 while no pass is running

    /// Returns the running pass, or else the last one that was bought or shown. May be null.
    const VIPOfferData* VipOfferData() const;
    void SetVIPOfferData(VipOfferType shown);  // does nothing while a pass is running

    /// Grants a bought pass: starts it and pays its first rewards.
    Shown OnVIPOfferPurcahsed(const VIPOfferData&, const RewardSource&);
    /// Pays today's rewards. Does nothing and returns null if they can't be collected.
    Shown collectTodayReward(const RewardSource&);
    /// Call it when another player signs in, who must not use up a day of the pass's owner.
    void forgetCollectedDay();
    /// Brings the mark that other players see up to date.
    void CheckForVIPOfferTimeOver();

private:
    struct Pass {
        const VIPOfferData* offer = nullptr;
        Date end;
        std::string lastCollected;
    };
    std::optional<Pass> storedPass() const;
    std::optional<Pass> runningPass() const;

    VipOfferType shown_ = VipOfferType::None;
};

inline VIPOfferManager& vip() { return state<VIPOfferManager>(); }

/// Registers the pass with the modules that show or ask for it.
void startVip();

}  // namespace vantorel
