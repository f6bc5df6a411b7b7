// A popup that greets the player on the map with rewards.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/services/ads_service.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "rewards/arrival_gifts/gift_report.h"
#include "rewards/widgets/reward_row.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

struct ArrivalGift {
    std::vector<RewardDataType> rewards{};
    const char* header;  // above the paid rewards
    WatchAdTypes ad;     // pays twice the rewards
    GiftReport report;
    int target = 0;                    // for the report
    std::function<void(bool)> mark{};  // saves that the gift was taken, and whether it was doubled
    std::vector<std::string> receipts{};
    bool isTaken = false;
};

class ArrivalGiftPopup : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(ArrivalGiftPopup, PopOpenCloseAnim, cards, ChestBox, ClaimButton, AdButton)
    ACTIONS(ClaimReward, WatchAds)

    Ref<RewardRow> cards;
    Ref<Object> ChestBox;  // replaces the cards when the number of rewards is unusual
    Ref<Object> ClaimButton, AdButton;

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    virtual void ClaimReward();
    void WatchAds();

    void onClosed() override;

protected:
    /// Returns what to offer at this opening, or null to stay closed.
    virtual std::shared_ptr<ArrivalGift> nextGift() = 0;
    virtual bool offersAd() const = 0;

private:
    static void take(const std::shared_ptr<ArrivalGift>&, bool doubled, Ref<ArrivalGiftPopup>);
    Routine offerAd();
    std::shared_ptr<ArrivalGift> gift_;
};

}  // namespace vantorel
