// The hand that shows an idle player the next useful tap in the kitchen.
#pragma once
#include <memory>
#include <optional>
#include <string>

#include "core/store/save_key.h"
#include "engine/motion/ease.h"
#include "engine/scene/routine.h"
#include "kitchens/hint/food_recepies.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

/// It also leads a player who comes back after a day through one dish.
class GameplayHintIndicator : public Component {
    COMPONENT(GameplayHintIndicator, hintHandObject, showAfterTapTime, customerFillPriorityForMoreThanOneSteps,
              comeBackTutorialShowAfterHours, showComeBackTutorialForDays, target)
    ACTIONS(DeactiveHandHintObject, LockPointerUpForTime)

    static inline Ref<GameplayHintIndicator> instance;
    SAVE_KEYS(ComeBackTutorialShownAtTime, TotalGameOpenedDayCount)

    Ref<Object> hintHandObject;
    float showAfterTapTime = 6;  // game seconds without a touch; 1.5 while only the first truck is open
    /// Maps a customer's impatience, from 0 to 1, to the priority of the order.
    Curve customerFillPriorityForMoreThanOneSteps;
    float comeBackTutorialShowAfterHours = 24;
    int showComeBackTutorialForDays = 2;  // it runs only while the game was opened on at most this many days
    Ref<Object> target;                   // what the hand points at; null while it is hidden

    void OnGameStart();
    void ResetHintController();
    /// Hides the hand and restarts the wait, unless the hand is locked.
    void OnPointerUp();
    /// Points at the bun that this stove's cooked food needs, or at this machine if it can start. The hand outlasts the
    /// release of the current tap.
    void ShowGameplayTapConditionHintFor(const std::string& elementID, RecepieStepType);
    void CheckForComebackTutorial();
    bool IsComebackTutorialOn() const { return comeback_.running(); }
    void DeactiveHandHintObject();
    void LockPointerUpForTime(float time);

    void onWake() override;
    void onUpdate(float) override;
    void onLateUpdate(float) override;

private:
    struct CustomerServableHintInfo {
        Ref<CustomerMaster> customer;
        Ref<Object> hintTransform;
        float priority;
        int remainingSteps;
    };
    const FoodReceipiesCreationData& recipes();
    bool CanShowGameplayHint() const;
    Routine waitForIdlePlayer();
    void StartCalculationForHint();
    void considerOrderOf(CustomerMaster&);
    Object* findUnwantedDish();
    void ShowHintHandObjectAt(Object&, const std::string& clip = "animation");
    Routine leadThroughDish();
    bool ShowGameplayHintFor(const RecepieStep&, const FoodRecepiesInfo&);

    std::unique_ptr<FoodReceipiesCreationData> recipes_;
    std::optional<CustomerServableHintInfo> hintTarget;  // the most urgent tap of the last calculation
    Ref<Object> unwantedDish_;                           // what the hand last advised to throw away
    Routine idle_, comeback_;
    float lastCalculatedHintTime = 0;  // seconds since the last touch
    bool isPointerUpLocked = false, isWaitingForTap = false, ignoresThisFramesTouch_ = false;
};

}  // namespace vantorel
