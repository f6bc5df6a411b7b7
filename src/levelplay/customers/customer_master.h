// A customer: an order, patience, and thanks.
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
    /// One to three dishes, before the customer walks in. Whoever has ordered nothing waits.
    void AddToMyOrder(const std::string& code, const PictureName&, int price);
    std::vector<TotalCoinsForFood*> items() const;  // not yet served
    bool IsCustomerSatisfied = false;
    /// Stands at the counter and can be served: the object is tagged "ActiveCustomer".
    bool isActive() const { return object().tag == "ActiveCustomer"; }
    /// A dish has arrived, by hand or by a booster: the customer pays, perhaps tips or likes it, and leaves after the
    /// last one. Whom a booster served always tips. Each dish and each customer counts once; false: it had been served.
    bool serve(TotalCoinsForFood&, bool byBooster = false);

    // ---- patience
    static constexpr float UsualWaitTime = 24;
    static constexpr float Calm = .55f, Angry = .15f;  // from which on the bar is green, and yellow
    static constexpr float LikesFrom = .5f;
    float CustomerWaitTime = UsualWaitTime;                // seconds
    float MyFillAmount = 1;                                // what is left: 1 to 0
    bool IsRunUpdate = false;                              // it drains
    bool IsInTutorial = false, ApplyCandyBooster = false;  // but not now
    void ResetFillers();                                   // full again

    // ---- the figure, whose states are those of assets/animations/customer.xml
    Object& figure() const;
    void show(const std::string& state) const;
    Vec2 chest() const;  // what is shown there hides neither faces nor orders

    // ---- the way leads here
    void arrive();
    void clearOrder();

    void onUpdate(float seconds) override;
    void onDisable() override;

private:
    Adjust_Character_Items& bubble() const;
    void leaveUnserved();
};

}  // namespace vantorel
