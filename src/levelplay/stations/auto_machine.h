// A machine that fills several plates at once.
#pragma once
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class AutoMachine : public KitchenStation {
    COMPONENT_FROM(AutoMachine, KitchenStation, MachineAnim, MachineType, Machine, Timer, ItemServeCode, isAutoStart,
                   allowSequentialServing, IsDusbinMove, IsPlateAnimation, MachineMakingSound)
    ACTIONS(TapOnMachine)

    INNER_ENUM(AutoMachineType, AutoServeMachine = 0, TapToServeMachine = 1, TapToFirst = 2)

    Ref<Animator> MachineAnim;
    AutoMachineType MachineType = AutoMachineType::TapToServeMachine;
    Ref<Item> Machine;  // how long it takes
    Ref<CookTimerScript> Timer;
    std::string ItemServeCode;
    bool isAutoStart = false;             // begins again when a dish was served or thrown away
    bool allowSequentialServing = false;  // a tap on the machine serves its plates
    bool IsDusbinMove = false;            // its topped plates can be thrown away
    bool IsPlateAnimation = false;        // free plates fill visibly while it works
    std::string MachineMakingSound;

    bool SpawnTimer();  // starts a run; false while one goes on
    bool CanStartMachine() const;
    bool HasFreePlate() const;
    void TapOnMachine();  // for machines that serve their plates
    /// One of two toppings, as NonAutoItemScript has it.
    bool AddStartTopings(const std::string& ToppingType, const std::string& ItemCode, const std::string& ItemCodeFinal);
    bool canBeThrown(const Animator& plate) const override;

    void onStart() override;

private:
    void fillVisibly();
    void ItemIsReady();
    std::string making() const;  // the state's name
};

}  // namespace vantorel
