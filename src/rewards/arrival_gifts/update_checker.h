// Offers a newer version of the game, and gives rewards once it is installed.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "rewards/arrival_gifts/arrival_gift_popup.h"
#include "ui/language/label.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// Use state<UpdateCheckFirst>(). It decides on each arrival on the map whether UpdateChecker opens.
class UpdateCheckFirst : public Mortal {
public:
    /// Asks the store, for 3 s at most, and passes on whether to open the popup.
    Routine CheckForGameUpdate(std::function<void(bool)> isAvailable);
    /// True after an update whose rewards the player hasn't claimed yet.
    bool CheckIfNeedToInstantiatePanelForClaim();

    bool OpenStatus = false;  // the store has a newer version

    static void start();
};

class UpdateChecker : public ArrivalGiftPopup {
    COMPONENT_FROM(UpdateChecker, ArrivalGiftPopup, HeaderText, infoText, buttonText, giveRewards)

    static inline const PopupRef<UpdateChecker> instance;

    Ref<MultiLanguage_TextSet> HeaderText, infoText, buttonText;
    std::vector<RewardDataType> giveRewards;  // built in, unless a table was downloaded

    void ClaimReward() override;  // opens the store page while an update is offered

protected:
    std::shared_ptr<ArrivalGift> nextGift() override;
    bool offersAd() const override { return !isUpdateFound; }

private:
    bool isUpdateFound = false;
};

}  // namespace vantorel
