// A customer: the order, the patience and the payment.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "levelplay/customers/total_coins_for_food.h"

namespace vantorel {

class Adjust_Character_Items;

class CustomerMaster : public Component {
    COMPONENT(CustomerMaster, FoodItemContainer)

    Ref<Object> FoodItemContainer;  // the order bubble, which holds a TotalCoinsForFood for each dish

    // ---- the order
    /// Adds a dish to the order (at most three). A customer without an order doesn't walk in.
    void AddToMyOrder(const std::string& code, const PictureName&, int price);
    std::vector<TotalCoinsForFood*> items() const;  // the dishes that are not served yet
    bool isDishInFlight() const;                    // true while a dish is on its way to the customer
    bool IsCustomerSatisfied = false;
    bool isForgiven = false;  // an extra chance covers that this customer leaves unserved
    /// True while the customer stands at the counter and can be served.
    bool isActive() const { return object().tag == "ActiveCustomer"; }
    enum class ServedBy {
        Player,      // a customer who is still calm tips
        InstaServe,  // nobody tips, but a level whose target is coins gets one coin more
        Magic,       // everybody tips, and stays until the booster sends them off
    };
    /// Call it when a dish arrives. The customer pays, and after the last dish may tip or give a like, and leaves.
    /// Returns false if the dish was already served.
    bool serve(TotalCoinsForFood&, ServedBy = ServedBy::Player);

    // ---- patience
    static constexpr float UsualWaitTime = 24;
    static constexpr float Calm = .55f, Angry = .15f;  // the bar is green from Calm up, and red below Angry
    static constexpr float LikesFrom = .5f;
    float CustomerWaitTime = UsualWaitTime;                // seconds
    float MyFillAmount = 1;                                // the remaining patience, from 1 to 0
    bool IsRunUpdate = false;                              // true while patience drains
    bool IsInTutorial = false, ApplyCandyBooster = false;  // either one pauses the draining
    void ResetFillers();                                   // refills the patience

    // ---- the figure, whose states are in assets/animations/customer.xml
    Object& figure() const;
    void show(const std::string& state) const;
    Vec2 counterPlace() const;  // a world position on the counter, where an effect hides neither faces nor orders

    // ---- called by CharacterMovement
    void arrive();
    void clearOrder();

    void onUpdate(float seconds) override;
    void onDisable() override;

private:
    Adjust_Character_Items& bubble() const;
    void leaveUnserved();
};

}  // namespace vantorel
