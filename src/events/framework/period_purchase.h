// Sells something that holds for one period of an event, such as a second board with prizes. Each purchase counts for
// the period that runs when the store delivers it, or else for the next one:
//
//     const PeriodPurchase GemBoard{.product = "fortune_gems",
//                                   .isUnlocked = [] { return event().isUnlocked(SidePanels::Gem); },
//                                   .unlock = [] { return event().unlock(SidePanels::Gem); }};
//     sellForPeriods(GemBoard);                                                  // in the module's start function
//     record.GemBuy = takePrepaidPeriod("fortune_gems");                         // when a period begins
//
// The template events/period_offer shows the price and how long the purchase would hold.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

class TimedEvent;

struct PeriodPurchase {
    std::string product;
    std::function<bool()> isUnlocked;
    /// Stores that it is unlocked in the running period. Returns false, and changes nothing, when no period runs or
    /// when it is unlocked already.
    std::function<bool()> unlock;
};
void sellForPeriods(const PeriodPurchase&);

/// Returns whether a purchase waits for the period that begins, and uses it up.
bool takePrepaidPeriod(const std::string& product);

/// The offer to unlock it, on the event's popup.
class PeriodOffer : public Component {
    COMPONENT(PeriodOffer, product, time)
    ACTIONS(Buy)

    std::string product;
    Ref<Text> time;

    void Buy();

    void onWake() override;
    void onUpdate(float) override;

private:
    Ref<TimedEvent> event_;
};

}  // namespace vantorel
