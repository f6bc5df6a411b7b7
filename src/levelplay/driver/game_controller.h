// The level driver: it runs one level from its definition to its end, and everything in the level asks it for the
// rules.
#pragma once
#include <string>

#include "core/store/db_keys.h"
#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "levelplay/driver/level_counters.h"
#include "levelplay/driver/level_end.h"

namespace vantorel {

class GameController : public Component, public LevelCounters {
    COMPONENT(GameController, CanCustomerLeave)

    static inline Ref<GameController> instance;

    // ---- what is played; with what, tells state<Kitchen>()
    const LevelConfig* MyLevel = nullptr;
    MainConstraint mainConstraint = MainConstraint::CUSTOMERS;
    SpecialConstraint specialConstraint = SpecialConstraint::NO_CONSTRAINT;

    // ---- how it goes
    bool isTruckAwaited = true;    // behind the loading screen
    bool isGameStarted = false;    // the player cooks
    bool IsGameCompleted = false;  // won or lost: nothing counts any more
    int mainconstraintvalue = 0;   // seconds left, or customers who have still to leave
    float gameTime = 0;            // played seconds
    int currentCustomerIndex = 0;  // customers whom a tutorial sent before the level began
    bool hasLastCustomerCome = false;
    bool isTimeLow() const { return mainConstraint == MainConstraint::TIME && mainconstraintvalue <= 10; }
    Signal<const std::string&> warning;  // "Hurry Up": in English, once until an extra chance is taken

    /// The intro is over.
    void StartGame();
    /// A hint is on the screen: the level's end and its offers wait while somebody holds this.
    Holds hintShown;

    bool CanCustomerLeave = false;  // set by a scene, customers stay when their patience is at an end

    // ---- boosters in force; TwoXBooster is one of them
    bool NoBurnBooster = false, InstaCookBooster = false, AutoServeBooster = false;
    Signal<> boostersChanged;
    void SetBooster(SelectBoosterKey, bool on);

    // ---- what stations and customers report. Here it is judged whether that breaks the special constraint.
    void FoodBurnt(Object& where);
    void FoodThrown(Object& what);
    /// Once for each customer who turns to go, served or not.
    void CustomerLeaves(CustomerMaster&);

    // ---- extra chances: the level goes on with this much
    void GiveTime(int seconds);
    void GiveCustomers(int count);

    void onWake() override;
    void onStart() override;
    void onUpdate(float seconds) override;

private:
    void readLevel();
    void recordAttempt() const;
    Routine begin();
    Routine openKitchen();
    void TurnOnBoostersIfSelected();

    void letCustomersCome();
    Routine sendCustomers();
    Routine LoadCustomers(int first, int end);
    Routine MainConstraintTimeCount();
    void warn(const std::string& text);

    Routine constraintBroken(Ref<Object> cause);
    Routine checkLastCustomer();
    Routine sendEverybodyHome();
    Routine offerChance(ExtraChanceType);
    Routine end(bool won);

    Routine counting_, checking_;  // the countdown; the look at whether the last customer has gone
    bool areCustomersComing_ = false, hasWarned_ = false;
};

}  // namespace vantorel
