#include "kitchens/kitchen_button.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TruckKitchen)
DEFINE_COMPONENT(KitchenButton)

const KitchenTap* TruckKitchen::findTap(const std::string& object) const {
    const auto& taps = resource<KitchenTable>("kitchens/" + table).taps;
    auto found = std::ranges::find(taps, object, &KitchenTap::object);
    return found == taps.end() ? nullptr : &*found;
}

void KitchenButton::OnTap() {
    const auto* kitchen = object().getInParents<TruckKitchen>();
    const KitchenTap* tap = kitchen ? kitchen->findTap(object().name) : nullptr;
    if (!tap) return;

    if (tap->effect == TapEffect::Before) showTap();
    if (!tap->pressSound.empty()) SoundManager::PlayGameplayAudios(tap->pressSound);
    KitchenStation* station = stationFor(*tap);
    bool done = station && perform(*tap, *station);
    if (tap->effect == TapEffect::After || (tap->effect == TapEffect::WhenDone && done)) showTap();
    if (done) return;
    if (tap->refused == Refusal::Feedback) CustomerFoodServeHandle::InvalidClickPreafabSpawn(object());
    if (tap->refused == Refusal::TapSound) SoundManager::PlayGameplayAudios(tap->sound);
}

KitchenStation* KitchenButton::stationFor(const KitchenTap& tap) const {
    if (tap.station.empty()) return object().getInParents<KitchenStation>();
    Object* station = object().getInParents<TruckKitchen>()->object().find(tap.station);
    return station ? station->get<KitchenStation>() : nullptr;
}

bool KitchenButton::perform(const KitchenTap& tap, KitchenStation& station) {
    auto* stove = dynamic_cast<NonAutoItemScript*>(&station);
    auto* machine = dynamic_cast<AutoMachine*>(&station);
    auto code = [&](size_t i) { return tap.codes.at(i); };
    bool done = false;
    switch (tap.does) {
        case KitchenOperation::Plate:
            return stove && stove->ItemOnPlate(object(), tap.onto);
        case KitchenOperation::Top:
            return station.AddTopping(tap.rows);
        case KitchenOperation::Fry:
            done = stove && stove->ItemOnFryer();
            break;
        case KitchenOperation::AddStartTopings:
            done = machine ? machine->AddStartTopings(tap.topping, code(0), code(1))
                           : stove && stove->AddStartTopings(tap.topping, code(0), code(1));
            break;
        case KitchenOperation::ThreeToppings:
            done = stove && stove->ThreeToppings(tap.topping, code(0), code(1), code(2), code(3));
            break;
        case KitchenOperation::StartMachine:
            done = machine && machine->HasFreePlate() && machine->SpawnTimer();
            break;
    }
    if (done && !tap.sound.empty()) SoundManager::PlayGameplayAudios(tap.sound);
    return done;
}

void KitchenButton::showTap() {
    if (CommanClickAnime) CommanClickAnime->playFrom(States::ClickAnimation, 0);
}

void KitchenButton::onRelease(const Touch& touch) {
    Ref<KitchenButton> self = this;
    InputButton::onRelease(touch);
    if (!self) return;
    taps_.count(*this, [this] {
        auto* stove = object().getInParents<NonAutoItemScript>();
        if (isInteractable && stove) stove->RemoveToDustbinStoveItems(object(), [this] { MultipleClicked(); });
    });
}

}  // namespace vantorel
