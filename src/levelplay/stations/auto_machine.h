// A machine that fills several plates at once.
#pragma once
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class AutoMachine : public KitchenStation {
    COMPONENT_FROM(AutoMachine, KitchenStation, MachineAnim, MachineType, Machine, Timer, ItemServeCode, isAutoStart,
                   startsInIntro, allowSequentialServing, IsDusbinMove, IsPlateAnimation, instaCook, MachineMakingSound,
                   ItemInPlateSound, quietSeconds, ParentAnim)
    ACTIONS(tapOnMachine)

    INNER_ENUM(AutoMachineType, AutoServeMachine = 0, TapToServeMachine = 1, TapToFirst = 2)
    /// What the instant-cook booster does to the machine.
    INNER_ENUM(InstaCook,
               Hurry,       // each batch takes half a second
               AtOnce,      // each batch takes no time
               FirstBatch)  // the first batch takes no time, and the others take as long as without the booster

    Ref<Animator> MachineAnim;
    AutoMachineType MachineType = AutoMachineType::TapToServeMachine;
    Ref<Item> Machine;  // gives the cooking time
    Ref<CookTimerScript> Timer;
    std::string ItemServeCode;
    bool isAutoStart = false;             // restarts when a dish is served or thrown away
    bool startsInIntro = false;           // for AutoServeMachine: makes its first batch before the level starts
    bool allowSequentialServing = false;  // a tap on the machine serves its plates
    bool IsDusbinMove = false;            // plates with a topping can be thrown away
    bool IsPlateAnimation = false;        // free plates are seen filling while it runs
    InstaCook instaCook = InstaCook::Hurry;
    std::string MachineMakingSound;
    float quietSeconds = 0;        // a batch that starts this soon after the kitchen opened makes no sound
    std::string ItemInPlateSound;  // played when a plate is filled
    Ref<Animator> ParentAnim;      // bounces when an empty plate is filled

    bool SpawnTimer();  // starts the machine; returns false if it is already running
    bool CanStartMachine() const;
    bool hasFreePlate() const;
    void tapOnMachine();      // serves one plate, if allowSequentialServing is set
    bool serveFirstWanted();  // returns false if no customer wants any of its dishes
    void pulsePlates() const;
    /// Fills the free plates and stops the machine.
    void ItemIsReady();
    bool canBeThrown(const Animator& plate) const override;

    void onWake() override;
    void onStart() override;

private:
    void startFirstRun();
    void startTimer(bool isHurried);
    void fillVisibly();
    void fill(Animator& plate);
    std::string runningState() const;  // the name of the animator's state while the machine runs

    bool hasStarted_ = false, hasMadeBatch_ = false;
    double opened_ = 0;  // the game time at which the kitchen opened
};

}  // namespace vantorel
