// Counts dishes that are served in quick succession, and pays the combo prizes.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

class ComboHandler : public Component {
    COMPONENT(ComboHandler, isForTutorial)

    static inline Ref<ComboHandler> instance;

    static constexpr float ComboSpeed = 3;  // seconds until the chain breaks
    static constexpr int Combo3Prize = 10, Combo4Prize = 15, Combo5Prize = 15;

    int boostCount = 0;          // dishes in the chain, 0 to 5
    float progressValue = 0;     // seconds left until the chain breaks
    bool isForTutorial = false;  // keeps the chain from breaking
    Signal<> changed;            // raised when boostCount changes
    int MaxComboReach = 0;       // the dishes of the last prize that was paid, 3 to 5
    Signal<int> prizePaid;       // raised with the coins

    /// Adds a dish to the chain. A prize is paid in the next frame.
    void StartBooster();
    /// Pays the prize for 3, 4 or 5 dishes, plus the prizes of the smaller combos. The prize for 5 completes the chain.
    void giveComboPrize(int dishes);

    // ---- totals for this level
    int TotalComboCoins = 0;  // without the double-coins booster
    int total3XComboCreated = 0, total4XComboCreated = 0, total5XComboCreated = 0;

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    void payWhatIsDue();
    bool isPrizeDue_ = false;
};

}  // namespace vantorel
