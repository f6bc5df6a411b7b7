// The toggle that selects a pre-level booster, on the start popup and on the pause popup.
#pragma once
#include "core/service.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/boosters/booster_toggle.h"
#include "levelplay/boosters/select_booster_key.h"
#include "ui/hints/event_coming_soon_script.h"
#include "ui/time/event_button_timer.h"

namespace vantorel {

/// Reports which boosters an event lends to the player. The Booster Rush event provides it.
class LentBoosters {
public:
    virtual ~LentBoosters() = default;
    virtual bool CanApplyBooster(SelectBoosterKey) const { return false; }
};

/// True at the level that unlocks the booster. It is also true one level later, because early levels skip the start
/// popup.
bool isNewlyUnlocked(RewardType booster);

class MyBooterButton : public Component, public BoosterToggle {
    COMPONENT(MyBooterButton, BoosterType, BackImage, BoosterImage, GreenTickImage, PlusPurchaseImage, LockedImage,
              StateCounterObject, CounterText, UnlockedAtText, buttonTimer, Recommended, BoosterUnlockedParticle,
              EventComingSoonScriptObject)
    ACTIONS(SelectUnselectBooster, OnTimerRunsOutLevelP)
    INNER_ENUM(BoosterState, Locked, Available, NeedToPurchase)

    SelectBoosterKey BoosterType = SelectBoosterKey::NoBurnBoosterStorage;
    Ref<Image> BackImage, BoosterImage;
    Ref<Object> GreenTickImage, PlusPurchaseImage, LockedImage;
    Ref<Object> StateCounterObject;  // the badge around CounterText
    Ref<Text> CounterText, UnlockedAtText;
    Ref<EventButtonTimer> buttonTimer;  // shows how long the booster is unlimited
    Ref<Object> Recommended;
    Ref<Particles> BoosterUnlockedParticle;
    Ref<EventComingSoonScript> EventComingSoonScriptObject;  // answers a tap on the lock in a scene without toasts

    SelectBoosterKey key() const override { return BoosterType; }
    void Initialize(bool inForce) override;
    /// Selects the booster if it is lent or unlimited.
    void selectWhenFree();
    bool IsBoosterSelected() const override { return selected_ && !hasTimerJustEnded(); }
    /// True if the player adds a booster from the stock to a lent one, so that the effect lasts when the lent one ends.
    bool IsBoosterSelected_ForceFully() const { return forced_; }
    bool BoosterDeductCondition() const override;

    void SelectUnselectBooster();  // handles a tap
    /// Resets the toggle when unlimited use ends, because the booster is no longer free.
    void OnTimerRunsOutLevelP() { Initialize(inForce_); }
    BoosterState MyBoosterState() const;

    void onUpdate(float) override;

private:
    bool IsTimerActive() const;
    bool hasTimerJustEnded() const;  // true for up to a second, until OnTimerRunsOutLevelP is called
    bool IsBoosterHuntAvailable() const;
    void useLent();
    void buy();
    void ActiveUnlockedEffect();
    void show();

    bool selected_ = false, forced_ = false, inForce_ = false;
    int shownStock_ = 0;
    Tween unlocking_;
};

}  // namespace vantorel
