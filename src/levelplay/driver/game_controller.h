// Runs one level from start to end. The other components of the level read the rules from it.
#pragma once
#include <functional>
#include <string>

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "levelplay/boosters/select_booster_key.h"
#include "levelplay/driver/level_counters.h"
#include "levelplay/driver/level_end.h"

namespace vantorel {

class GameController : public Component, public LevelCounters {
    COMPONENT(GameController, CanCustomerLeave)
    ACTIONS(SetGameplayIntractable, OnTutorialSkip)

    static inline Ref<GameController> instance;

    // ---- the level's definition; state<Kitchen>() has the menu and the upgrades
    const LevelConfig* MyLevel = nullptr;
    MainConstraint mainConstraint = MainConstraint::CUSTOMERS;
    SpecialConstraint specialConstraint = SpecialConstraint::NO_CONSTRAINT;

    // ---- progress
    bool isTruckAwaited = true;    // keeps the loading screen up while the truck is built
    bool isGameStarted = false;    // true once the player can cook
    bool IsGameCompleted = false;  // true once the level is won or lost
    int mainconstraintvalue = 0;   // seconds left, or customers who have not left yet
    float gameTime = 0;            // played seconds
    int currentCustomerIndex = 0;  // the number of customers that a tutorial has already sent
    bool hasLastCustomerCome = false;
    bool isTimeLow() const { return mainConstraint == MainConstraint::TIME && mainconstraintvalue <= 10; }
    /// An English text such as "Hurry Up"; raised once, and again after an extra chance.
    Signal<const std::string&> warning;

    /// Enables the stations and starts the countdown. It is called when the intro is over.
    void StartGame();
    /// Ends the running level as won, whatever the result.
    void winNow();
    /// True if the level is won once the player declines an extra chance.
    bool isWonWithoutChance() const { return isTargetReached() && mainconstraintvalue <= 0; }
    /// Hold this while a hint is on the screen. It delays the level's end and the extra-chance offers.
    Holds hintShown;
    void SetGameplayIntractable(bool value);  // makes all stations tappable, or none
    /// A tutorial's skip event can call OnTutorialSkip, which runs the task once.
    std::function<void()> OnTutorialSkipTask;
    void OnTutorialSkip();

    bool CanCustomerLeave = false;  // despite its name, true makes customers stay when their patience runs out

    // ---- active boosters; TwoXBooster is in LevelCounters
    bool NoBurnBooster = false, InstaCookBooster = false, AutoServeBooster = false;
    Signal<> boostersChanged;
    void SetBooster(SelectBoosterKey, bool on);

    // ---- reports from stations and customers, each of which may break the special constraint
    void foodBurnt(Object& where);
    void foodThrown(Object& what);
    /// Call it once for each customer who leaves, served or not.
    void customerLeaves(CustomerMaster&);

    // ---- extra chances, which extend the level
    ExtraChanceType lastChance = ExtraChanceType::Time;  // the last one offered; after a loss, the reason for it
    void giveTime(int seconds);
    void giveCustomers(int count);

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

    bool isAboutToBeWon() const;
    bool isOutOfCustomers() const;
    Routine constraintBroken(Ref<Object> cause);
    Routine checkLastCustomer();
    Routine sendEverybodyHome();
    Routine offerChance(ExtraChanceType);
    Routine end(bool won);

    Routine counting_, checking_;  // the countdown, and the check after the last customer has left
    bool areCustomersComing_ = false, hasWarned_ = false;
};

}  // namespace vantorel
