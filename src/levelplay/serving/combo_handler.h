// Dishes served in quick succession.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class ComboHandler : public Component {
    COMPONENT(ComboHandler, isForTutorial)

    static inline Ref<ComboHandler> instance;

    static constexpr float ComboSpeed = 3;  // seconds until the chain breaks
    static constexpr int Combo3Prize = 10, Combo4Prize = 15, Combo5Prize = 15;

    int boostCount = 0;          // dishes in the chain, 0 to 5
    float progressValue = 0;     // seconds left
    bool isForTutorial = false;  // the chain doesn't break
    Signal<> changed;            // the count
    /// Of 3, 4 or 5 dishes, the coins, and the place in an order that got the last one.
    Signal<int, int, Object&> prizePaid;

    /// A dish goes to this place in an order. The prize follows in the next frame.
    void StartBooster(Object& place);
    /// Pays the prize of 3, 4 or 5 dishes together with the smaller ones.
    void GiveComboPrize(int dishes, Object& place);

    // ---- in this level
    int TotalComboCoins = 0;  // without the double-coins booster
    int total3XComboCreated = 0, total4XComboCreated = 0, total5XComboCreated = 0;

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    void payWhatIsDue();
    bool isPrizeDue_ = false;
    Ref<Object> place_;  // that got the last dish
};

}  // namespace vantorel
