// The popup of the grocery market, with its shelf, its trolley and its orders.
#pragma once
#include <functional>
#include <vector>

#include "engine/ui/button.h"
#include "events/solo/grocery/grocery_event.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// A compartment of the shelf: template events/grocery/shelf.
class GroceryShelf : public Component {
    COMPONENT(GroceryShelf, pictures, count)

    std::vector<Ref<Image>> pictures;  // the first one also stands for a food that is out of stock
    Ref<Text> count;

    void show(FoodType);
    /// Shakes the food that an order lacks.
    void AnimateFoodNotAvailable();
};

/// An order: template events/grocery/order.
class GrossaryEventOrderScript : public Component {
    COMPONENT(GrossaryEventOrderScript, card, comboImg, icons)
    ACTIONS(PickOrder)

    Ref<Image> card, comboImg;
    std::vector<Ref<Object>> icons;
    Signal<> picked;

    void show(const GroceryOrder&, const std::vector<FoodType>& missing);
    /// The same, for an order that has replaced the last one.
    void ResetOrder(const GroceryOrder&, const std::vector<FoodType>& missing);
    void PickOrder() { picked.raise(); }
};

/// The trolley: template events/grocery/trolley.
class GrossaryTrollyScript : public Component {
    COMPONENT(GrossaryTrollyScript, foods, flying)

    std::vector<Ref<Object>> foods;  // inside the trolley, one for each FoodType
    Ref<Object> flying;

    /// Carries the foods to the order. `taken` is called when a food leaves the shelf, and `arrived` at the order.
    Routine StartAnimation(std::vector<FoodType>, std::vector<Ref<GroceryShelf>> shelf, Ref<Object> order,
                           std::function<void(FoodType)> taken, std::function<void()> arrived);
    /// Empties the trolley and parks it.
    void ResetFoodItems();

    void onWake() override { home_ = object().position; }

private:
    Routine DoJumpAnimation(FoodType, Ref<Object> from);
    Vec2 home_;
};

class GrossaryEventPlayScript : public PopOpenCloseAnim {
    COMPONENT_FROM(GrossaryEventPlayScript, PopOpenCloseAnim, market, introduction, shelf, grossaryEventOrders, trolley,
                   bar)
    ACTIONS(CloseStartPanel, Play, ResetEvent, TestAddItem)

    Ref<Object> market, introduction;
    std::vector<Ref<GroceryShelf>> shelf;  // one for each FoodType
    std::vector<Ref<GrossaryEventOrderScript>> grossaryEventOrders;
    Ref<GrossaryTrollyScript> trolley;
    Ref<MilestoneBar> bar;

    /// Leaves the introduction, either towards the market or back to the map.
    void CloseStartPanel(bool openEventPanel);
    void Play();  // leaves for the next level, whose customers bring groceries
    void ResetEvent();
    void TestAddItem(int foodType);

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    static GroceryEvent& event() { return *state<StartChecks>().find<GroceryEvent>(); }
    void showMarket();
    void showOrders();
    void pick(size_t card);
    Routine BuyOrder(size_t card, GroceryEvent::Sale);
};

}  // namespace vantorel
