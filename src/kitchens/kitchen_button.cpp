/*
 * Carries out what the kitchen's table says about a tap on one of its objects. onTap finds the
 * rule by the object's name, perform runs its operation on a station, and the outcome selects the
 * sounds and animations of a refusal. Serving goes through the machines around or below the button
 * instead of a single station. A failed attempt to plate cooked food can also call up the hint
 * hand.
 */
#include "kitchens/kitchen_button.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "leveldata/kitchen.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TruckKitchen)
DEFINE_COMPONENT(KitchenButton)

namespace {

void play(const std::string& clip) {
    if (!clip.empty()) SoundManager::PlayGameplayAudios(clip);
}

/// Applies the tap's plate flag to the plate that it changed. Returns whether there is such a plate.
bool finish(const KitchenTap& tap, const Animator* plate) {
    // Plates without a MoveToDestinationItem still count as changed; only the flag is skipped for
    // them.
    auto* dish = plate ? plate->object().get<MoveToDestinationItem>() : nullptr;
    if (dish && tap.IsPlatedisable) dish->ServingState = MoveToDestinationItem::SetServingState::NoPlate;
    return plate;
}

Animator* addToppingOf(const KitchenTap& tap, KitchenStation& station) {
    // A stove's two toppings have rules beyond their rows.
    auto* stove = dynamic_cast<NonAutoItemScript*>(&station);
    // Such a rule must list two codes, because at() throws if one is absent.
    if (stove && tap.does == KitchenOperation::AddStartTopings)
        return stove->AddStartTopings(tap.topping, tap.codes.at(0), tap.codes.at(1));
    return station.topPlate(tap.rowsOn(station));
}

/// True if a dish is in flight from the plate that `rows` would change, or from an earlier one.
bool isFlightInTheWay(const PlateRow& plates, const std::vector<ToppingRow>& rows) {
    // With plates A, B and C and B as the target, a flight from A or B is in the way and one from
    // C isn't. Without a target, every plate is checked.
    const Animator* target = plateFor(plates, rows);
    for (const auto& plate : plates) {
        const auto* dish = plate->object().get<MoveToDestinationItem>();
        if (dish && dish->IsItemMoving()) return true;
        if (plate == target) break;
    }
    return false;
}

}  // namespace

const KitchenTable& TruckKitchen::rules() const { return resource<KitchenTable>("kitchens/" + table); }

void TruckKitchen::onStart() {
    const TruckMenu* menu = state<Kitchen>().menu;
    // Without a menu there is nothing to check the rules against. Otherwise each rule is checked
    // under its own label, which names the table and the object.
    if (!menu) return;
    for (const KitchenTap& tap : rules().taps)
        guard("data/kitchens/" + table + ".xml: " + tap.object, [&] { tap.check(object(), *menu); });
}

const KitchenTap* KitchenButton::rule() const {
    const auto* kitchen = object().getInParents<TruckKitchen>();
    if (!kitchen) return nullptr;
    const auto& taps = kitchen->rules().taps;
    // If a name occurs twice in the table, the first rule applies.
    auto found = std::ranges::find(taps, object().name, &KitchenTap::object);
    return found == taps.end() ? nullptr : &*found;
}

KitchenStation* KitchenButton::stationFor(const KitchenTap& tap) const {
    // A rule without a station uses the one around the button. A named station must be active in
    // the scene, or the tap is refused. The kitchen isn't checked for null here, so a rule must
    // have been found through it before.
    if (tap.station.empty()) return object().getInParents<KitchenStation>();
    Object* station = object().getInParents<TruckKitchen>()->object().find(tap.station);
    return station && station->activeInTree() ? station->get<KitchenStation>() : nullptr;
}

Animator* KitchenButton::portionFor(const KitchenTap& tap) const {
    const auto* machine = object().getInParents<AutoMachine>();
    if (!machine) return nullptr;
    Animator* found = nullptr;
    for (const auto& plate : machine->Plates) {
        if (!isIn(plate, States::ItemInPlate)) continue;
        // If the first and third holders are filled, First takes the first and Last ends up with
        // the third. Any other setting takes only the holder that was tapped, and only if it is
        // filled.
        if (tap.portion == Portion::First) return plate.get();
        if (tap.portion == Portion::Last || &plate->object() == &object()) found = plate.get();
    }
    return found;
}

std::vector<AutoMachine*> KitchenButton::servingMachines() const {
    // A button inside a machine serves that one; a button above several machines serves them all.
    if (auto* machine = object().getInParents<AutoMachine>()) return {machine};
    return object().allInChildren<AutoMachine>();
}

void KitchenButton::onTap() {
    const KitchenTap* tap = rule();
    if (!tap) return;

    // The press sound and the tap animation don't depend on the outcome, so a refused tap gets
    // them too, in addition to its refusal.
    if (tap->effect == TapEffect::Before) showTap();
    play(tap->pressSound);
    const Outcome outcome = perform(*tap);
    if (tap->effect == TapEffect::After) showTap();
    if (outcome != Outcome::Done) refuse(*tap, outcome);
}

KitchenButton::Outcome KitchenButton::perform(const KitchenTap& tap) {
    if (tap.does == KitchenOperation::Nothing) return Outcome::Done;
    // Comes before the station lookup, since serving finds its own machines and must not fail for
    // lack of a station.
    if (tap.does == KitchenOperation::Serve) return serve(tap);
    KitchenStation* station = stationFor(tap);
    if (!station) return Outcome::Refused;

    auto* stove = dynamic_cast<NonAutoItemScript*>(station);
    auto* machine = dynamic_cast<AutoMachine*>(station);
    bool done = false;
    switch (tap.does) {
        case KitchenOperation::Plate:
            return plateFood(tap, *station);
        case KitchenOperation::MovePortion:
            return movePortion(tap, *station);
        case KitchenOperation::Fry:
            done = stove && stove->ItemOnFryer();
            break;
        case KitchenOperation::StartMachine:
            // SpawnTimer has to be last, as it acts on the machine and may run only when the
            // rule's condition on free plates is met.
            done = machine && (!tap.needsFreePlate || machine->hasFreePlate()) && machine->SpawnTimer();
            break;
        default:
            done = finish(tap, addToppingOf(tap, *station));
    }
    // Plate and MovePortion have returned by now, and movePortion plays the sound itself.
    if (done && tap.does != KitchenOperation::Top) play(tap.sound);
    return done ? Outcome::Done : Outcome::Refused;
}

KitchenButton::Outcome KitchenButton::plateFood(const KitchenTap& tap, KitchenStation& station) {
    auto* stove = dynamic_cast<NonAutoItemScript*>(&station);
    const auto* timer = object().getInChildren<CookTimerScript>(true);
    // The checks go from the general to the specific: no running timer means Empty, a stove that
    // isn't working on this object means NotReady, and food that no plate takes means Refused.
    if (!stove || !timer || !timer->isRunning()) return Outcome::Empty;
    if (!stove->IsWorkingOn(object())) return Outcome::NotReady;
    if (finish(tap, stove->ItemOnPlate(object(), tap.rowsOn(station)))) return Outcome::Done;

    // The id is the stove's, not the button's, because the hint compares it with the stations of
    // the recipes.
    if (const auto& hint = GameplayHintIndicator::instance; hint && tap.showsHint)
        hint->ShowGameplayTapConditionHintFor(stove->object().id(), RecepieStepType::COOKING_TOOL);
    return Outcome::Refused;
}

KitchenButton::Outcome KitchenButton::movePortion(const KitchenTap& tap, KitchenStation& station) const {
    // Checked before the portion, so a flight gives NotReady even if there is nothing to move.
    if (tap.flights == FlightRule::Wait && isFlightInTheWay(station.Plates, tap.rows)) return Outcome::NotReady;
    const PlateRow plates = tap.flights == FlightRule::Skip ? landed(station.Plates) : station.Plates;
    Animator* portion = portionFor(tap);
    if (!portion) return Outcome::Empty;
    // The portion is cleared only after a plate has taken the food, so a refused tap leaves it in
    // its holder.
    if (!finish(tap, addFoodFrom(portion->object(), plates, tap.rows))) return Outcome::Refused;
    portion->play(States::Idle);  // keeps the holder's name, which the table looks up
    play(tap.sound);
    return Outcome::Done;
}

KitchenButton::Outcome KitchenButton::serve(const KitchenTap& tap) {
    const auto machines = servingMachines();
    // The search itself serves: it calls serveFirstWanted on one machine after another and stops
    // at the first success.
    if (auto served = std::ranges::find_if(machines, &AutoMachine::serveFirstWanted); served != machines.end()) {
        if (served != machines.begin()) refuse(tap, Outcome::Refused);  // the machines before it had nothing to serve
        return Outcome::Done;
    }
    const auto hasDish = [](const AutoMachine* machine) { return machine->CanServeOnPlate(States::ItemInPlate); };
    // A dish that is there but went unserved gives Refused; no dish at all gives Empty.
    return std::ranges::any_of(machines, hasDish) ? Outcome::Refused : Outcome::Empty;
}

void KitchenButton::refuse(const KitchenTap& tap, Outcome outcome) {
    const auto& special = outcome == Outcome::Empty      ? tap.whenEmpty
                          : outcome == Outcome::NotReady ? tap.whenNotReady
                                                         : tap.refused;
    // An empty list for Empty or NotReady falls back to the general one. To keep such a case
    // quiet, the table has to list Nothing.
    for (Refusal refusal : special.empty() ? tap.refused : special) {
        switch (refusal) {
            case Refusal::Feedback:
                CustomerFoodServeHandle::InvalidClickPreafabSpawn(object());
                break;
            case Refusal::TapSound:
                SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
                break;
            case Refusal::Pulse:
                if (auto* parent = object().parent()->get<Animator>()) parent->playFrom(States::ClickAnimation, 0);
                break;
            case Refusal::PlatePulse:
                for (const AutoMachine* machine : servingMachines()) machine->pulsePlates();
                break;
            case Refusal::Topping:
                play(soundWithoutPortion(tap));
                break;
            case Refusal::Nothing:
                break;
        }
    }
}

std::string KitchenButton::soundWithoutPortion(const KitchenTap& tap) const {
    const KitchenStation* station = stationFor(tap);
    const Animator* plate = station ? plateFor(station->Plates, tap.rows) : nullptr;
    if (!plate) return SoundManager::CommonTap;
    // The rule's sound is heard only if the plate's present state belongs to the first row; for a
    // later row the result is empty and play stays silent.
    return rowFor(tap.rows, plate->playing()) == &tap.rows.front() ? tap.sound : std::string();
}

void KitchenButton::showTap() {
    for (const auto& animator : CommanClickAnime) animator->playFrom(States::ClickAnimation, 0);
}

void KitchenButton::onRelease(const Touch& touch) {
    // The base class may run code that destroys this button. The reference then turns null, and no
    // member may be touched after that.
    Ref<KitchenButton> self = this;
    InputButton::onRelease(touch);
    if (!self) return;
    taps_.count(*this, [this] {
        auto* stove = object().getInParents<NonAutoItemScript>();
        // The stove and the interactable flag are read when the taps have been counted, not when
        // the finger was lifted.
        if (isInteractable && stove) stove->RemoveToDustbinStoveItems(object(), [this] { MultipleClicked(); });
    });
}

/// In a shared row, the slot that has the food takes the taps.
void KitchenButton::draw(Drawing& drawing) {
    // Only the pass that collects touches is affected; in other passes the stove stays null and
    // the slot is drawn as usual.
    const auto* stove = drawing.touches ? object().getInParents<NonAutoItemScript>() : nullptr;
    if (!stove || !stove->isTakenByOther(object())) InputButton::draw(drawing);
}

}  // namespace vantorel
