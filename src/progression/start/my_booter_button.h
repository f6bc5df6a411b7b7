// A switch for one of the boosters that are chosen before a level. It stands on the start panel, and on the pause panel
// for what was forgotten.
#pragma once
#include "core/service.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/boosters/booster_toggle.h"
#include "ui/time/event_button_timer.h"

namespace vantorel {

/// Provided by the Booster Rush, which lends boosters.
class LentBoosters {
public:
    virtual ~LentBoosters() = default;
    virtual bool CanApplyBooster(SelectBoosterKey) const { return false; }
};

class MyBooterButton : public Component, public BoosterToggle {
    COMPONENT(MyBooterButton, BoosterType, BackImage, BoosterImage, GreenTickImage, PlusPurchaseImage, LockedImage,
              StateCounterObject, CounterText, UnlockedAtText, buttonTimer, Recommended, BoosterUnlockedParticle)
    ACTIONS(SelectUnselectBooster, OnTimerRunsOutLevelP)
    INNER_ENUM(BoosterState, Locked, Available, NeedToPurchase)

    SelectBoosterKey BoosterType = SelectBoosterKey::NoBurnBoosterStorage;
    Ref<Image> BackImage, BoosterImage;
    Ref<Object> GreenTickImage, PlusPurchaseImage, LockedImage;
    Ref<Object> StateCounterObject;  // around CounterText
    Ref<Text> CounterText, UnlockedAtText;
    Ref<EventButtonTimer> buttonTimer;  // of the booster without limit
    Ref<Object> Recommended;
    Ref<Particles> BoosterUnlockedParticle;

    SelectBoosterKey key() const override { return BoosterType; }
    void Initialize(bool inForce) override;
    /// Chooses it unless it would cost one.
    void SelectWhenFree();
    bool IsBoosterSelected() const override { return selected_ && !HasTimerJustEnded(); }
    /// It is lent, and the player's own is spent as well: it goes on when the lent one ends.
    bool IsBoosterSelected_ForceFully() const { return forced_; }
    bool BoosterDeductCondition() const override;

    void SelectUnselectBooster();  // a tap
    /// The booster without limit has ended: from now on one would cost, so the player chooses again.
    void OnTimerRunsOutLevelP() { Initialize(inForce_); }
    BoosterState MyBoosterState() const;
    bool CanBeHad() const;  // it is there, or for sale

private:
    bool IsTimerActive() const;
    bool HasTimerJustEnded() const;  // and the toggle will hear of it within a second
    bool IsBoosterHuntAvailable() const;
    void useLent();
    void buy();
    void ActiveUnlockedEffect();
    void show();

    bool selected_ = false, forced_ = false, inForce_ = false;
    Tween unlocking_;
};

}  // namespace vantorel
