/*
 * Runs a stove: raw food goes into a free slot, its timer cooks it, and cooked food moves to a
 * plate that accepts it or burnt food to the dustbin. A slot's animator state tells whether it is
 * free, and its CookTimerScript tells whether the food is raw, cooked or burnt, so the two must
 * change together. The actions test everything first and change the slot afterwards, so a refused
 * tap leaves the food as it was.
 */
#include "levelplay/stations/non_auto_item_script.h"

#include <algorithm>

#include "engine/scene/routine.h"
#include "levelplay/driver/game_controller.h"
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
    return found != slots.end() && isUsable(*found) ? found->get() : nullptr;
}

Animator* firstFreeSlot(const NonAutoItemScript& stove) {
    for (int i = 0; i < int(stove.Fryers.size()); i++)
        if (stove.CanPutOnFryer(i)) return stove.Fryers[size_t(i)].get();
    return nullptr;
}

}  // namespace

void NonAutoItemScript::onStart() {
    KitchenStation::onStart();
    useFirst(Fryers, CookingMachineData);
    // Includes the slots that useFirst has just deactivated, so each of them needs a timer too, or
    // timerOf throws.
    for (const auto& slot : Fryers) {
        CookTimerScript& timer = timerOf(*slot);
        timer.SetNoBurn(IsNoBurn);
        timer.smokes.listen(*this, [slot] { slot->play(States::Burn); });
        timer.burnt.listen(*this, [slot] {
            if (GameController::instance) GameController::instance->foodBurnt(slot->object());
        });
    }
}

bool NonAutoItemScript::ItemOnFryer() {
    Animator* slot = firstFreeSlot(*this);
    if (!slot) return false;
    // A missing item and the level -1 both use the animation of level 0, "Frying0".
    int level = CookingMachineData ? std::max(0, CookingMachineData->currentStatus) : 0;
    slot->play(States::Frying + std::to_string(level));
    if (FryerSoundDelay == 0) sizzle();
    timerOf(*slot).start(float(CookingMachineData ? CookingMachineData->CookTime : 0),
                         float(CookingMachineData ? CookingMachineData->BurnTime : 0));
    if (FryerSoundDelay > 0)
        after(*this, FryerSoundDelay, [this, slot] {
            // The food may have left the slot during the delay, and then there is nothing to
            // sizzle.
            if (timerOf(*slot).isRunning()) sizzle();
        });
    return true;
}

void NonAutoItemScript::sizzle() {
    if (FryerSound.empty()) return;
    // A loud sound at time 10 sets the limit to 11. Sounds up to then play at repeatVolume and
    // don't move the limit, so steady tapping still gives a loud one about once a second.
    const bool isLoud = gameClock().time > LastFryAudioTime;
    if (isLoud) LastFryAudioTime = gameClock().time + 1;
    SoundManager::PlayGameplayAudios(FryerSound, isLoud ? 1 : repeatVolume);
}

Animator* NonAutoItemScript::ItemOnPlate(Object& slot, const std::vector<ToppingRow>& rows) {
    // The plate is looked for before the timer stops. Otherwise food without a matching plate
    // would vanish from the slot.
    if (!IsWorkingOn(slot) || !plateFor(Plates, rows)) return nullptr;
    // slotAt can't return null here, because IsWorkingOn has just found the same slot.
    Animator& from = *slotAt(Fryers, slot);
    timerOf(from).stop();
    from.play(States::Idle);
    // Must follow the stop of the timer, or this slot would still count as frying.
    stopSizzlingWhenEmpty();
    play(MainItemInPlateSound);
    return addFoodFrom(slot, Plates, rows);
}

void NonAutoItemScript::stopSizzlingWhenEmpty() const {
    // Burnt food keeps its timer running but no longer sizzles, so it is left out.
    auto fries = [](const auto& slot) { return timerOf(*slot).isRunning() && !timerOf(*slot).IsBurned; };
    if (std::ranges::any_of(Fryers, fries)) return;
    for (size_t i = 0; i < Fryers.size(); i++) SoundManager::StopGameplayAudio(FryerSound);  // each slot plays its own
}

bool NonAutoItemScript::RemoveToDustbinStoveItems(Object& tapped, std::function<void()> thrown) {
    Animator* slot = slotAt(Fryers, tapped);
    auto* mover = tapped.get<Dustbin_Mover>();
    // Food that is raw or just cooked is refused, as is a slot without a Dustbin_Mover.
    if (!slot || !mover || !timerOf(*slot).IsBurned) return false;
    mover->MoveToDustbinCall(std::move(thrown));
    return true;
}

Animator* NonAutoItemScript::AddStartTopings(const std::string& ToppingType, const std::string& ItemCode,
                                             const std::string& ItemCodeFinal) {
    // Plates whose dish is in flight are filtered out first, so the topping goes to the next match
    // or nowhere.
    return addTopping(landed(Plates), oneOfTwoToppings(ToppingType, States::RawItemOnPlate, ItemCode, ItemCodeFinal));
}

Animator* NonAutoItemScript::AddOptionalToppings(const std::string& ToppingType, const std::string& ItemCode,
                                                 const std::string& ItemCodeFinal) {
    return addTopping(Plates, oneOfTwoToppings(ToppingType, States::RawItemOnPlate, ItemCode, ItemCodeFinal));
}

bool NonAutoItemScript::IsWorkingOn(Object& slot) const {
    const Animator* found = slotAt(Fryers, slot);
    return found && timerOf(*found).isCooked();
}

bool NonAutoItemScript::CanPutOnFryer() const { return firstFreeSlot(*this); }

bool NonAutoItemScript::CanPutOnFryer(int index) const {
    if (index < 0 || index >= int(Fryers.size())) return false;
    const auto& slot = Fryers[size_t(index)];
    // A slot with food plays a state other than Idle, so this also refuses a slot whose burnt food
    // was not cleared yet.
    return isIn(slot, States::Idle) && !isTakenByOther(slot->object());
}

bool NonAutoItemScript::isTakenByOther(const Object& slot) const {
    if (!sharesRowWith) return false;
    const PlateRow& others = sharesRowWith->Fryers;
    // Places are paired by index: slot 2 here shares its place with slot 2 there. Where the other
    // row is shorter, the place counts as free.
    for (size_t i = 0; i < std::min(Fryers.size(), others.size()); i++)
        if (&Fryers[i]->object() == &slot) return others[i]->running() && !others[i]->is(States::Idle);
    return false;
}

int NonAutoItemScript::portions() const {
    return int(std::ranges::count_if(Fryers, [](const auto& slot) {
        return isUsable(slot) && timerOf(*slot).isRunning() && !timerOf(*slot).IsBurned;
    }));
}

void NonAutoItemScript::OnTutorial_AddItemInPlate(const std::string& state, const std::string& code) {
    // Skips the usual checks and overwrites whatever is on the first plate. at() throws if there
    // are no plates.
    put(*Plates.at(0), state, code);
}

}  // namespace vantorel
