/*
 * Fills the bubbles of arriving customers and decides who gets a finished dish.
 * spawnItemsInCustomerBox turns an order into entries, replacing dishes that the kitchen can't
 * make. FindItemWhoNeedsIT later picks an entry and claims it, and missingItems leaves claimed
 * entries out, so a dish on its way isn't promised twice.
 */
#include "levelplay/serving/customer_food_serve_handle.h"

#include <algorithm>

#include "core/diagnostics/crashlytics_initializer.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "leveldata/kitchen.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/serving_sounds.h"
#include "levelplay/stations/item.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerFoodServeHandle)

void CustomerFoodServeHandle::onWake() { firstWins(instance, *this); }

namespace {

/// Returns the dish, or the most similar one that the kitchen can make. The pack of a truck may be older than the
/// levels, and unlock an item later.
const FoodItem& servable(const FoodItem& wanted, const TruckMenu& menu) {
    const auto canMake = [](const FoodItem& dish) { return std::ranges::all_of(dish.items, isUnlocked); };
    // Counts the ingredients that a dish shares with the wanted one. If cheese is locked and bun,
    // patty and cheese are wanted, a dish of bun and patty scores 2 and beats a plain bun with 1.
    const auto likeness = [&](const FoodItem& dish) {
        const auto isWanted = [&](const std::string& item) { return std::ranges::count(wanted.items, item) > 0; };
        return std::ranges::count_if(dish.items, isWanted);
    };
    const FoodItem* best = canMake(wanted) ? &wanted : nullptr;
    // The loop changes nothing if the wanted dish can be made. Among equals, the first on the menu
    // wins.
    for (const FoodItem& dish : menu.dishes)
        if (best != &wanted && canMake(dish) && (!best || likeness(dish) > likeness(*best))) best = &dish;
    // If the kitchen can make nothing at all, the wanted dish is returned unchanged.
    return best ? *best : wanted;
}

}  // namespace

void CustomerFoodServeHandle::spawnItemsInCustomerBox(CustomerMaster& customer, const Order& order) {
    const Kitchen& kitchen = state<Kitchen>();
    for (const OrderItem& item : order.orderItems) {
        const FoodItem* dish = kitchen.menu->dish(item.code());
        // An unknown code is reported, and the order goes on with the first dish of the menu,
        // which therefore must not be empty.
        if (!dish) {
            CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::TruckSpec,
                                                             "The truck has no dish " + item.code());
            dish = &kitchen.menu->dishes.at(0);
        }
        dish = &servable(*dish, *kitchen.menu);
        // Code, picture and price all come from the replacement, so the customer waits for a dish
        // that can be served.
        customer.AddToMyOrder(dish->ItemCode, dish->picture, kitchen.menu->price(*dish, kitchen.upgradeLevels));
    }
}

std::vector<TotalCoinsForFood*> CustomerFoodServeHandle::missingItems(const CustomerMaster& customer) {
    auto missing = customer.items();
    std::erase_if(missing, [](const TotalCoinsForFood* entry) { return entry->isClaimed(); });
    return missing;
}

TotalCoinsForFood* CustomerFoodServeHandle::FindItemWhoNeedsIT(const std::string& code) {
    TotalCoinsForFood* found = nullptr;
    float patience = 0;
    for (const auto& customer : ActiveCustomers) {
        // Customers with equal patience are served in order of arrival: with fill amounts of .6,
        // .3 and .3, the second one gets the dish. The check also avoids searching orders that
        // can't win.
        if (found && customer->MyFillAmount >= patience) continue;
        const auto entries = missingItems(*customer);
        // Takes the first match, so a customer who wants the same dish twice needs two calls.
        auto entry = std::ranges::find(entries, code, &TotalCoinsForFood::code);
        if (entry == entries.end()) continue;
        found = *entry;
        patience = customer->MyFillAmount;
    }
    if (!found) return nullptr;
    // The claim happens before the dish has arrived, and the combo counts from this moment too. A
    // caller must be ready to deliver.
    found->claim();
    ComboHandler::instance->StartBooster();
    return found;
}

CustomerMaster* CustomerFoodServeHandle::GetCustomerWithLowestFillAmount() const {
    CustomerMaster* found = nullptr;
    for (const auto& customer : ActiveCustomers)
        if (!missingItems(*customer).empty() && (!found || customer->MyFillAmount < found->MyFillAmount))
            found = customer.get();
    return found;
}

void CustomerFoodServeHandle::InvalidClickPreafabSpawn(Object& tapped) {
    SoundManager::PlayGameplayAudios(ServingSounds::common_empty_tap);
    // The sound plays even without an instance; the shake needs one, because the tween is kept
    // there.
    if (!instance) return;
    instance->refusal_.complete();  // otherwise the previous object would stay displaced
    // Dividing by the pixels per unit gives a shake of 10 pixels whatever the object's scale.
    instance->refusal_ = punch(tapped, tapped.position, Vec2{10, 0} / pixelsPerUnit(tapped), .25f, 4);
}

}  // namespace vantorel
