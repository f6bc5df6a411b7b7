// The three boosters that serve or calm customers. Each use takes one from the player's stock.
#pragma once
#include "core/session/level_progress.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

/// Called when the player taps a serve booster that is out of stock. The rewards module provides it, and offers to sell
/// one.
class OutOfBooster {
public:
    virtual ~OutOfBooster() = default;
    virtual void OpenPanel(RewardType) {}
};

class ServeBoosters : public Component {
    COMPONENT(ServeBoosters, InstaServeOBJ, MagicBoosterOBJ, CandyStartPos)
    ACTIONS(InstaServeBooster, MagicBooster, CandyBooster)

    static inline Ref<ServeBoosters> instance;

    void InstaServeBooster();  // serves the least patient customer
    void MagicBooster();       // serves everyone at the counter
    void CandyBooster();       // calms the least patient customer

    int useOfInstaServeBooster = 0, useOfMagicServeBooster = 0, useOfCandyBooster = 0;
    Ref<Object> InstaServeOBJ, MagicBoosterOBJ, CandyStartPos;  // where each booster's picture starts its flight

    void onWake() override;

private:
    bool isPlayOn() const;
    bool BoosterTapValidation();
    void spend(RewardType, int& uses, int LevelProgress::* counted);
    Routine refill(Ref<CustomerMaster>);
    double tapTime_ = 0;  // game time until which taps are ignored
};

}  // namespace vantorel
