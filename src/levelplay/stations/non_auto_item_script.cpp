#include "levelplay/stations/non_auto_item_script.h"

#include <algorithm>
#include <iterator>

#include "core/session/always_alive_script.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(NonAutoItemScript)

namespace {

CookTimerScript& timerOf(const Animator& slot) {
    if (auto* timer = slot.object().getInChildren<CookTimerScript>(true)) return *timer;
    throw DataError(slot.object().path() + " has no CookTimerScript");
}

void play(const std::string& clip) {
    if (!clip.empty()) SoundManager::PlayGameplayAudios(clip);
}

/// Returns the tapped slot, or null if it is inactive or its food is being thrown away.
Animator* slotAt(const PlateRow& slots, const Object& tapped) {
    auto found = std::ranges::find_if(slots, [&](const auto& slot) { return slot && &slot->object() == &tapped; });
    bool inUse = found != slots.end() && isIn(*found, (*found)->playing());
    return inUse ? found->get() : nullptr;
}

}  // namespace

void NonAutoItemScript::onStart() {
    KitchenStation::onStart();
    useFirst(Fryers, CookingMachineData);
    for (const auto& slot : Fryers) {
        CookTimerScript& timer = timerOf(*slot);
        timer.SetNoBurn(IsNoBurn);
        timer.smokes.listen(*this, [slot] { slot->play(States::Burn); });
        timer.burnt.listen(*this, [slot] {
            if (GameController::instance) GameController::instance->FoodBurnt(slot->object());
        });
    }
}

bool NonAutoItemScript::ItemOnFryer() {
    Animator* slot = firstIn(Fryers, States::Idle);
    if (!slot) return false;
    int level = CookingMachineData ? std::max(0, CookingMachineData->currentStatus) : 0;
    slot->play(States::Frying + std::to_string(level));
    play(FryerSound);
    timerOf(*slot).start(float(CookingMachineData ? CookingMachineData->CookTime : 0),
                         float(CookingMachineData ? CookingMachineData->BurnTime : 0));
    return true;
}

bool NonAutoItemScript::ItemOnPlate(Object& slot, const std::string& plateState) {
    if (!IsWorkingOn(slot)) return false;
    Animator* plate = firstIn(Plates, plateState);
    if (!plate) return false;
    Animator& from = *slotAt(Fryers, slot);
    timerOf(from).stop();
    from.play(States::Idle);
    if (!FryerSound.empty()) SoundManager::StopGameplayAudio(FryerSound);
    play(MainItemInPlateSound);
    put(*plate, States::RawItemOnPlate, RawItemCode);
    plated.raise(slot, *plate);
    return true;
}

bool NonAutoItemScript::RemoveToDustbinStoveItems(Object& tapped, std::function<void()> thrown) {
    Animator* slot = slotAt(Fryers, tapped);
    auto* mover = tapped.get<Dustbin_Mover>();
    if (!slot || !mover || !timerOf(*slot).IsBurned) return false;
    mover->MoveToDustbinCall(std::move(thrown));
    return true;
}

bool NonAutoItemScript::AddStartTopings(const std::string& ToppingType, const std::string& ItemCode,
                                        const std::string& ItemCodeFinal) {
    using namespace States;
    PlateRow plates;
    std::ranges::copy_if(Plates, std::back_inserter(plates), [](const auto& plate) {
        const auto* dish = plate->object().template get<MoveToDestinationItem>();
        return !dish || !dish->IsItemMoving();
    });
    if (!AlwaysAliveScript::instance || AlwaysAliveScript::instance->CurrentTruckIndex != 1)
        return addTopping(plates, oneOfTwoToppings(ToppingType, RawItemOnPlate, ItemCode, ItemCodeFinal));

    // The first truck has its own topping rules, and the search stops at the first empty plate.
    std::vector<ToppingRow> rows;
    if (ToppingType == ToppingOne || ToppingType == ToppingThree)
        rows.push_back({{RawItemOnPlate}, ToppingType, ItemCode, {}});
    if (ToppingType != ToppingOne) rows.push_back({{ToppingOne}, ToppingOneFinal, ItemCodeFinal, {}});
    if (ToppingType != ToppingOne && ToppingType != ToppingThree)
        rows.push_back({{ToppingThree}, ToppingThreeFinal, ItemCodeFinal, {}});
    auto empty = std::ranges::find_if(plates, [](const auto& plate) { return isIn(plate, Idle); });
    return addTopping(PlateRow(plates.begin(), empty), rows);
}

bool NonAutoItemScript::ThreeToppings(const std::string& ToppingType, const std::string& ItemCode,
                                      const std::string& AddOne, const std::string& AddTwo,
                                      const std::string& ItemCodeFinal) {
    return AddTopping(oneOfThreeToppings(ToppingType, States::RawItemOnPlate, ItemCode, AddOne, AddTwo, ItemCodeFinal));
}

bool NonAutoItemScript::IsWorkingOn(Object& slot) const {
    const Animator* found = slotAt(Fryers, slot);
    return found && timerOf(*found).isCooked();
}

bool NonAutoItemScript::CanPutOnFryer() const { return firstIn(Fryers, States::Idle); }

void NonAutoItemScript::OnTutorial_AddItemInPlate(const std::string& state, const std::string& code) {
    put(*Plates.at(0), state, code);
}

}  // namespace vantorel
