#include "levelplay/serving/customer_food_serve_handle.h"

#include <algorithm>

#include "core/diagnostics/crashlytics_initializer.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "leveldata/kitchen.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/serving_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerFoodServeHandle)

void CustomerFoodServeHandle::onWake() { firstWins(instance, *this); }

void CustomerFoodServeHandle::SpawnItemsInCustomerBox(CustomerMaster& customer, const Order& order) {
    const Kitchen& kitchen = state<Kitchen>();
    for (const OrderItem& item : order.orderItems) {
        const FoodItem* dish = kitchen.menu->dish(item.code());
        if (!dish) {
            CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::TruckSpec,
                                                             "The truck has no dish " + item.code());
            dish = &kitchen.menu->dishes.at(0);
        }
        customer.AddToMyOrder(dish->ItemCode, dish->picture, kitchen.menu->price(*dish, kitchen.upgradeLevels));
    }
}

std::vector<TotalCoinsForFood*> CustomerFoodServeHandle::MissingItems(const CustomerMaster& customer) {
    auto missing = customer.items();
    std::erase_if(missing, [](const TotalCoinsForFood* entry) { return entry->isClaimed(); });
    return missing;
}

TotalCoinsForFood* CustomerFoodServeHandle::FindItemWhoNeedsIT(const std::string& code) {
    TotalCoinsForFood* found = nullptr;
    float patience = 0;
    for (const auto& customer : ActiveCustomers) {
        if (found && customer->MyFillAmount >= patience) continue;
        const auto entries = MissingItems(*customer);
        auto entry = std::ranges::find(entries, code, &TotalCoinsForFood::code);
        if (entry == entries.end()) continue;
        found = *entry;
        patience = customer->MyFillAmount;
    }
    if (!found) return nullptr;
    found->claim();
    ComboHandler::instance->StartBooster();
    return found;
}

CustomerMaster* CustomerFoodServeHandle::GetCustomerWithLowestFillAmount() const {
    CustomerMaster* found = nullptr;
    for (const auto& customer : ActiveCustomers)
        if (!MissingItems(*customer).empty() && (!found || customer->MyFillAmount < found->MyFillAmount))
            found = customer.get();
    return found;
}

void CustomerFoodServeHandle::InvalidClickPreafabSpawn(Object& tapped) {
    SoundManager::PlayGameplayAudios(ServingSounds::common_empty_tap);
    if (!instance) return;
    instance->refusal_.complete();  // otherwise the previous object would stay displaced
    instance->refusal_ = punch(tapped, tapped.position, Vec2{10, 0} / pixelsPerUnit(tapped), .25f, 4);
}

}  // namespace vantorel
