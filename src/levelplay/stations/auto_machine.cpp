/*
 * Runs a machine through its batches: SpawnTimer starts an idle machine, the timer's cooked signal
 * leads to ItemIsReady, and that fills the free plates and makes the machine idle again. The
 * animators are the state: Idle means ready for a machine and empty for a plate, so playing
 * another animation also changes what the code may do next. Serving is left to the
 * MoveToDestinationItem on each plate.
 */
#include "levelplay/stations/auto_machine.h"

#include <algorithm>
#include <utility>

#include "core/service.h"
#include "engine/scene/routine.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/states.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(AutoMachine)

void AutoMachine::onWake() { opened_ = gameClock().time; }

void AutoMachine::onStart() {
    if (CookingPlatesData)
        KitchenStation::onStart();
    else
        useFirst(Plates, Machine);
    Timer->cooked.listen(*this, [this] { ItemIsReady(); });
    if (MachineType != AutoMachineType::AutoServeMachine) return;
    // The level's start and the check one second after onStart can both ask for the first run. The
    // flag in startFirstRun lets only the earlier one through.
    levelEvents().listen(*this, [this](const LevelEvent& event) {
        if (event.kind == LevelEvent::Started) startFirstRun();
    });
    after(*this, 1, [this] {  // a tutorial may need the machine's dishes before the level starts
        if (startsInIntro || service<TutorialState>().IsTutorialAvailable()) startFirstRun();
    });
}

void AutoMachine::startFirstRun() {
    if (!std::exchange(hasStarted_, true)) SpawnTimer();
}

std::string AutoMachine::runningState() const {
    // A missing item or a negative status counts as 0, while a status of 2 gives the MachineMaking
    // name followed by "2".
    return States::MachineMaking + std::to_string(Machine ? std::max(0, Machine->currentStatus) : 0);
}

bool AutoMachine::SpawnTimer() {
    if (!isIn(MachineAnim, States::Idle)) return false;
    const auto& level = GameController::instance;
    // hasMadeBatch_ is set on each start, with or without the booster. If the booster is activated
    // after the first batch, a FirstBatch machine therefore gains nothing from it.
    const bool isBoosted = level && level->InstaCookBooster, isFirst = !std::exchange(hasMadeBatch_, true);
    // An instant batch skips the timer and the running animation, so the plates are filled before
    // SpawnTimer returns.
    if (isBoosted && (instaCook == InstaCook::AtOnce || (instaCook == InstaCook::FirstBatch && isFirst)))
        ItemIsReady();
    else
        startTimer(isBoosted && instaCook == InstaCook::Hurry);
    return true;
}

void AutoMachine::startTimer(bool isHurried) {
    MachineAnim->play(runningState());
    MachineAnim->speed = isHurried ? 5 : 1;
    // The burn time of 0 isn't used up, because ItemIsReady stops the timer as soon as the food is
    // cooked.
    Timer->start(isHurried ? .5f : float(Machine ? Machine->CookTime : 0), 0);
    // With quietSeconds at 2, a batch that starts 1.5 seconds after the opening is silent, and one
    // that starts after exactly 2 seconds is heard.
    const bool isQuiet = gameClock().time - opened_ < quietSeconds;
    if (!MachineMakingSound.empty() && !isQuiet) SoundManager::PlayGameplayAudios(MachineMakingSound);
    // A hurried batch takes only .5 seconds, so it is normally over when this call comes, and
    // fillVisibly then finds the machine idle.
    if (IsPlateAnimation) after(*this, .8, [this] { fillVisibly(); });
}

void AutoMachine::fillVisibly() {
    if (isIn(MachineAnim, States::Idle)) return;  // the machine has already finished
    for (const auto& plate : Plates)
        if (isIn(plate, States::Idle)) put(*plate, States::ItemMakingPlate, {});
}

void AutoMachine::ItemIsReady() {
    Timer->stop();
    MachineAnim->speed = 1;
    // SpawnTimer refuses any machine that isn't idle, so without this state no further batch could
    // start.
    MachineAnim->play(States::Idle);
    if (!MachineMakingSound.empty()) SoundManager::StopGameplayAudio(MachineMakingSound);

    // TapToFirst fills only the last plate of the row. The other types fill each plate that is
    // empty or shown filling, and leave finished dishes alone.
    PlateRow filled = Plates;
    if (MachineType == AutoMachineType::TapToFirst && !Plates.empty()) filled = {Plates.back()};
    for (const auto& plate : filled)
        if (isIn(plate, States::Idle) || isIn(plate, States::ItemMakingPlate)) fill(*plate);
}

void AutoMachine::fill(Animator& plate) {
    Animator* bouncing =
        MachineType == AutoMachineType::TapToFirst ? plate.object().parent()->get<Animator>() : ParentAnim.get();
    // Must come before put, which changes the plate's state. A plate that was already shown
    // filling is no longer Idle, so it causes no bounce.
    if (bouncing && plate.is(States::Idle)) bouncing->play(States::ClickAnimation);
    put(plate, States::ItemInPlate, ItemServeCode);
    if (!ItemInPlateSound.empty()) SoundManager::PlayGameplayAudios(ItemInPlateSound);
}

bool AutoMachine::CanStartMachine() const { return !isAutoStart && isIn(MachineAnim, States::Idle); }

bool AutoMachine::hasFreePlate() const { return firstIn(Plates, States::Idle); }

void AutoMachine::tapOnMachine() {
    if (!allowSequentialServing || gameClock().stopped()) return;
    const auto* dish = object().getInChildren<MoveToDestinationItem>();
    if (!dish || !dish->isInteractable || serveFirstWanted()) return;
    pulsePlates();
    CustomerFoodServeHandle::InvalidClickPreafabSpawn(object());
}

// The search stops at the first plate whose dish is served, so one tap serves one dish at most, in
// the order of Plates.
bool AutoMachine::serveFirstWanted() {
    return std::ranges::any_of(Plates, [](const Ref<Animator>& plate) {
        auto* dish = plate->object().get<MoveToDestinationItem>();
        return dish && dish->FindAndServePlateItem();
    });
}

void AutoMachine::pulsePlates() const {
    for (const auto& plate : Plates)
        if (auto* dish = plate->object().get<MoveToDestinationItem>(); dish && dish->running() && !dish->IsItemMoving())
            dish->pulse();
}

bool AutoMachine::canBeThrown(const Animator& plate) const {
    return IsDusbinMove && !allowSequentialServing && !plate.is(States::Idle) && !plate.is(States::ItemInPlate);
}

}  // namespace vantorel
